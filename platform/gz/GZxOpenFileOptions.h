#pragma once

#include <string>

#include "hwx/HWxResult.h"

class GZxTranscriptMgr;

// Options for opening a document
class GZxOpenFileOptions {
 public:
  virtual ~GZxOpenFileOptions() = default;

  const std::wstring& GetDesignView() const { return designView_; }
  void SetDesignView(std::wstring name) { designView_ = std::move(name); }

  // Writes the options as values of a line, and reads them from there; `found` tells whether the line holds any.
  virtual HWxResult Script(GZxTranscriptMgr* transcript, std::wstring& line) const;
  virtual HWxResult InitFromTranscript(GZxTranscriptMgr* transcript, const std::wstring& line, bool& found);

 private:
  std::wstring designView_;
};

class GZxPartAssemblyFileOptions : public GZxOpenFileOptions {
 public:
  // Whether updates of the flat pattern wait until they are asked for.
  bool GetDeferFPUpdate() const { return deferFPUpdate_; }
  void SetDeferFPUpdate(bool defer) { deferFPUpdate_ = defer; }

  HWxResult Script(GZxTranscriptMgr* transcript, std::wstring& line) const override;
  HWxResult InitFromTranscript(GZxTranscriptMgr* transcript, const std::wstring& line, bool& found) override;

 private:
  bool deferFPUpdate_ = false;
};
