#pragma once

#include <string>

#include "hwx/HWxResult.h"

class GZxTranscriptMgr;

// How a document is to be opened.
class GZxOpenFileOptions {
 public:
  virtual ~GZxOpenFileOptions() = default;

  const std::wstring& GetDesignView() const { return designView_; }
  void SetDesignView(std::wstring name) { designView_ = std::move(name); }

  // Reads options from the line that is replayed; `found` tells whether it holds any.
  virtual HWxResult InitFromTranscript(GZxTranscriptMgr* transcript, const std::wstring& key, bool& found);
  // As a value for a transcript line.
  virtual HWxResult Script(GZxTranscriptMgr* transcript, std::wstring& line, const std::wstring& key) const;

 private:
  std::wstring designView_;
};

class GZxPartAssemblyFileOptions : public GZxOpenFileOptions {
 public:
  // Whether updates of the flat pattern wait until they are asked for.
  bool GetDeferFPUpdate() const { return deferFPUpdate_; }
  void SetDeferFPUpdate(bool defer) { deferFPUpdate_ = defer; }

  HWxResult InitFromTranscript(GZxTranscriptMgr* transcript, const std::wstring& key, bool& found) override;
  HWxResult Script(GZxTranscriptMgr* transcript, std::wstring& line, const std::wstring& key) const override;

 private:
  bool deferFPUpdate_ = false;
};
