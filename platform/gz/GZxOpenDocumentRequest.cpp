/*
 * Records the opening of a file as a transcript line and repeats it on replay. In a live run
 * Script does the work, as the file is open already; once InitFromTranscript has set replayed_,
 * _Execute does it instead. Options to be written are only pointed to and must outlive Script,
 * while those read from a line are owned here until the document manager takes them.
 */
#include "gz/GZxOpenDocumentRequest.h"

#include "gz/GZxDocManager.h"
#include "gz/GZxOpenFileOptions.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"

static constexpr HWxSource Fail{"gz\\GZxOpenDocumentRequest"};
static const wchar_t* const kAsTemplate = L"As Template";

GZxOpenDocumentRequest::~GZxOpenDocumentRequest() = default;

HWxResult GZxOpenDocumentRequest::Script(GZxSceneDoc* document) {
  if (replayed_) return {};
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  // Only a document that is now the active one is assigned to ActiveDocument; for another the line
  // starts with the request.
  std::wstring line = SVxUtil::GetDocManager()->GetActiveDocument() == document ? L"Set ActiveDocument = " : L"";
  HWX_TRY(transcript->BeginAppRequest(line));
  HWX_TRY(transcript->PutAppRequestName(line, kName));
  HWX_TRY(transcript->PutString(line, L"Path", path_));
  HWX_TRY(transcript->PutOcd(line, L"Document", document));
  if (asTemplate_) HWX_TRY(transcript->PutBool(line, kAsTemplate, true));
  if (options_) HWX_TRY(options_->Script(transcript, line));
  HWX_TRY(transcript->EndAppRequest(line));
  return transcript->WriteLine(line);
}

HWxResult GZxOpenDocumentRequest::InitFromTranscript(GZxSceneDoc*, const std::wstring& line) {
  replayed_ = true;
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  HWX_TRY(transcript->GetString(line, L"Path", path_));
  // Presence is enough, because Script writes this argument only when it is true.
  asTemplate_ = transcript->ArgumentExists(line, kAsTemplate);
  GZxDocTemplate* docTemplate = SVxUtil::GetDocManager()->TemplateOfFile(path_);
  GZxDocTemplateAppletBridge* bridge = docTemplate ? docTemplate->GetBridge() : nullptr;
  if (!bridge) return {};
  GZxOpenFileOptions* options = nullptr;
  HWxResult read = bridge->CreateOpenFileOptions(transcript, line, &options);
  // Owned before the result is looked at, so options made by a failing call are freed too.
  replayedOptions_.reset(options);
  return read;
}

HWxResult GZxOpenDocumentRequest::_Execute(GZxSceneDoc*) {
  if (!replayed_) return {};
  GZxDocManager& documents = *SVxUtil::GetDocManager();
  GZxDocTemplate* kind = asTemplate_ ? documents.TemplateOfFile(path_) : nullptr;
  GZxSceneDoc* document =
      kind ? documents.NewDocument(kind, path_) : documents.OpenDocument(path_, std::move(replayedOptions_));
  if (!document) return Fail(0xE04BF028, 50, path_);
  SVxUtil::GetTranscriptMgr()->DocumentReplayed(document);
  return {};
}
