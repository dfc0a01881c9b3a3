/*
 * Writes a transcript line for a document that was just made and, on replay, makes one of the same
 * template. In replay InitFromTranscript has to come before _Execute: it sets the flag that turns
 * Script off and _Execute on, and keeps the recorded GUID.
 */
#include "gz/GZxNewDocumentRequest.h"

#include "gz/GZxDocManager.h"
#include "gz/GZxSceneDoc.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "ulo/UloDatabase.h"

static const wchar_t* const kDbGuid = L"DbGuid";

GZxNewDocumentRequest::GZxNewDocumentRequest(const Facts& facts)
    : GZxNoTxnRequest(UloDBCommandClassificationStates{4}), facts_(facts) {}

HWxResult GZxNewDocumentRequest::Script(GZxSceneDoc* document) {
  if (replayed_) return {};
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  std::wstring line = L"Set ActiveDocument = ";
  HWX_TRY(transcript.BeginAppRequest(line));
  HWX_TRY(transcript.PutAppRequestName(line, facts_.name));
  HWX_TRY(transcript.PutGuid(line, kDbGuid, document->GetUloDb()->GetGuid()));
  HWX_TRY(transcript.EndAppRequest(line));
  return transcript.WriteLine(line);
}

HWxResult GZxNewDocumentRequest::InitFromTranscript(GZxSceneDoc*, const std::wstring& line) {
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  replayed_ = true;
  databaseGuid_.reset();
  // A line without a GUID is accepted; the document is then made with no GUID set beforehand.
  if (!transcript.ArgumentExists(line, kDbGuid)) return {};
  HWxGUID guid;
  HWX_TRY(transcript.GetGuid(line, kDbGuid, guid));
  databaseGuid_ = guid;
  return {};
}

HWxResult GZxNewDocumentRequest::_Execute(GZxSceneDoc*) {
  if (!replayed_) return {};  // the document is there already
  GZxDocManager& documents = *SVxUtil::GetDocManager();
  // Set just before the document is made and cleared right after, even when none was made, so that
  // a later document does not get the same GUID.
  if (databaseGuid_) documents.SetNextGuid(*databaseGuid_);
  // A document made of a template file has a line of its own.
  GZxDocTemplate* kind = documents.GetDocTemplate(facts_.docTemplate);
  GZxSceneDoc* document = kind ? documents.NewDocument(kind, {}) : nullptr;
  if (databaseGuid_) documents.SetNextGuid({});
  if (!document) return facts_.source(facts_.notMade, facts_.line);
  SVxUtil::GetTranscriptMgr()->DocumentReplayed(document);
  return {};
}
