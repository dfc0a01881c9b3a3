#pragma once

#include "gz/GZxChangeRequest.h"
#include "gz/GZxOpenFileOptions.h"

// Records that a file was opened, and opens it again when the line is replayed.
class GZxOpenDocumentRequest : public GZxNoTxnRequest {
  AFX_RUNTIME_CLASS(GZxOpenDocumentRequest, GZxNoTxnRequest)

 public:
  static constexpr const wchar_t* kName = L"Open Document";

  GZxOpenDocumentRequest(std::wstring path, const GZxOpenFileOptions* options)
      : path_(std::move(path)), options_(options) {}
  ~GZxOpenDocumentRequest() override;

  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  GZxOpenDocumentRequest() = default;

  std::wstring path_;
  const GZxOpenFileOptions* options_ = nullptr;
  std::unique_ptr<GZxOpenFileOptions> replayedOptions_;
  bool replayed_ = false;
};
