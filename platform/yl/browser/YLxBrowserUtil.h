#pragma once

#include "lh/YLxBrowserIcons.h"

class GZxSceneDoc;

namespace YLxBrowserUtil {
enum EPartIconType { E_PlainPart = 0, E_SeveralSolids = 1, E_SurfacesOnly = 2 };
// The icon of the document's part, by the bodies that it has now.
int GetPartIconType(GZxSceneDoc* document);
}  // namespace YLxBrowserUtil
