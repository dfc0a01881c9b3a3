#include "gz/GZxOpenDocumentRequest.h"

#include "gz/GZxDocManager.h"
#include "gz/GZxOpenFileOptions.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"

static constexpr HWxSource Fail{"gz\\GZxOpenDocumentRequest"};

GZxOpenDocumentRequest::~GZxOpenDocumentRequest() = default;

HWxResult GZxOpenDocumentRequest::Script(GZxSceneDoc*) {
  if (replayed_) return {};
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  std::wstring line;
  HWX_TRY(transcript->BeginAppRequest(line));
  HWX_TRY(transcript->PutAppRequestName(line, kName));
  HWX_TRY(transcript->PutString(line, L"Path", path_));
  if (options_) HWX_TRY(options_->Script(transcript, line));
  HWX_TRY(transcript->EndAppRequest(line));
  return transcript->WriteLine(line);
}

HWxResult GZxOpenDocumentRequest::InitFromTranscript(GZxSceneDoc*, const std::wstring& line) {
  replayed_ = true;
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  HWX_TRY(transcript->GetString(line, L"Path", path_));
  GZxDocTemplate* docTemplate = SVxUtil::GetDocManager()->TemplateOfFile(path_);
  GZxDocTemplateAppletBridge* bridge = docTemplate ? docTemplate->GetBridge() : nullptr;
  if (!bridge) return {};
  GZxOpenFileOptions* options = nullptr;
  HWxResult read = bridge->CreateOpenFileOptions(transcript, line, &options);
  replayedOptions_.reset(options);
  return read;
}

HWxResult GZxOpenDocumentRequest::_Execute(GZxSceneDoc*) {
  if (!replayed_) return {};
  if (SVxUtil::GetDocManager()->OpenDocument(path_, std::move(replayedOptions_))) return {};
  return Fail(0xE04BF028, 50, path_);
}
