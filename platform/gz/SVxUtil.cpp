/*
 * Makes the transcript manager, the preferences and the document manager, each on the first call
 * for it, and hands out the same object from then on. The checks on requests compare a document's
 * locks with the kind of the request, and SVxApp passes its questions about transcripts on to the
 * transcript manager.
 */
#include "gz/SVxUtil.h"

#include "gz/GZxChangeRequest.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxPreferences.h"
#include "gz/GZxSceneDoc.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxApp.h"

static constexpr HWxSource Fail{"gz\\SVxUtil"};

// These outlive every static object, for documents may still close then.

GZxTranscriptMgr* SVxUtil::GetTranscriptMgr() {
  static auto* manager = new GZxTranscriptMgr;
  return manager;
}

GZxPreferences* SVxUtil::GetPreferences() {
  static auto* preferences = new GZxPreferences;
  return preferences;
}

GZxDocManager* SVxUtil::GetDocManager() {
  static auto* manager = new GZxDocManager;
  return manager;
}

GZxDocTemplate* SVxUtil::GetDocTemplate(const HWxGUID& guid, bool) { return GetDocManager()->GetDocTemplate(guid); }

bool SVxUtil::CanExecuteRequest(GZxSceneDoc* document, GZxChangeRequest* request) {
  // One common bit is enough: 6 & 2 is 2, so the request may run; 4 & 2 is 0, so it may not.
  return (document->GetLockInfo() & request->ChooseClassification()) != 0;
}

HWxResult SVxUtil::CannotExecuteRequest(GZxSceneDoc* document, GZxChangeRequest*) {
  return Fail(0xE04BF027, 37, document->GetTitle());
}

SVxApp* SVxApp::Get() {
  static SVxApp app;
  return &app;
}

bool SVxApp::TranscriptingOn() const { return SVxUtil::GetTranscriptMgr()->IsRecording(); }

bool SVxApp::IsReplayingTranscript() const { return SVxUtil::GetTranscriptMgr()->IsReplaying(); }

std::wstring SVxUtil::ConvertStringToDisplayOnlyValue(const std::wstring& text) {
  // In "wall = 2 cm" the '=' is at 5, so the search starts at 6 and finds the value at 7. Without
  // '=' npos + 1 wraps to 0, and the whole text counts, less its leading blanks.
  const std::size_t value = text.find_first_not_of(L" \t", text.find(L'=') + 1);
  return value == text.npos ? std::wstring() : text.substr(value);
}
