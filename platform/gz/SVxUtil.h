#pragma once

#include <string>

#include "hwx/HWxResult.h"

class GZxChangeRequest;
class GZxDocManager;
class GZxDocTemplate;
class GZxPreferences;
class GZxSceneDoc;
class GZxTranscriptMgr;
class HWxGUID;

// The one object of each kind in a process. They are there from the first call, static initialisers included.
class SVxUtil {
 public:
  static GZxTranscriptMgr* GetTranscriptMgr();
  static GZxPreferences* GetPreferences();
  static GZxDocManager* GetDocManager();
  static GZxDocTemplate* GetDocTemplate(const HWxGUID& guid, bool = true);

  static bool CanExecuteRequest(GZxSceneDoc* document, GZxChangeRequest* request);
  // What a request that may not run answers.
  static HWxResult CannotExecuteRequest(GZxSceneDoc* document, GZxChangeRequest* request);

  static std::wstring ConvertStringToDisplayOnlyValue(const std::wstring& text) { return text; }
};
