#pragma once

#include <string>

#include "ulo/UloRef.h"

class GZxSceneDoc;
class GZxStyle;

class YLxVelmorUtil {
 public:
  // A style of the document by its name, or by the name that it keeps when it is renamed.
  static UloRef<GZxStyle> GetStyleByAnyName(GZxSceneDoc* document, const std::wstring& collection,
                                            const std::wstring& name);
};
