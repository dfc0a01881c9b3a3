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
  // The error of a request that may not run.
  static HWxResult CannotExecuteRequest(GZxSceneDoc* document, GZxChangeRequest* request);

  // "2 cm" of "wall = 2 cm": a text that several parameters are made from can name only one of them.
  static std::wstring ConvertStringToDisplayOnlyValue(const std::wstring& text);
};
