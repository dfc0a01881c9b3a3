#pragma once

#include "gz/GZxChangeRequest.h"
#include "gz/GZxOpenFileOptions.h"

// Records that a file was opened, as a document or as the template of a new one, and opens it again when the line is
// replayed.
class GZxOpenDocumentRequest : public GZxNoTxnRequest {
  GZX_REQUEST(GZxOpenDocumentRequest, GZxNoTxnRequest, L"Open Document")

 public:
  GZxOpenDocumentRequest(std::wstring path, const GZxOpenFileOptions* options, bool asTemplate = false)
      : path_(std::move(path)), options_(options), asTemplate_(asTemplate) {}
  ~GZxOpenDocumentRequest() override;

  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  GZxOpenDocumentRequest() = default;

  std::wstring path_;
  const GZxOpenFileOptions* options_ = nullptr;
  std::unique_ptr<GZxOpenFileOptions> replayedOptions_;
  bool asTemplate_ = false;
  bool replayed_ = false;
};
