#pragma once

#include <string>
#include <vector>

#include "ulo/UloRef.h"

class GZxOleClientItem;
class GZxSceneDoc;
class KVxPartNode;
class QNxDesignUnit;
class QNxFeature;
class QNxNode;
class QNxPart;
class ZOxENTITY;

// Calls at which libraries of a host act. Each says what is to be done there; the platform has no objects of the kind.
struct YLxLinkedParamUtil {
  // Reads the parameters again that are linked to the spreadsheet of a client item.
  static void Update(GZxSceneDoc*, int item, const UloRef<QNxDesignUnit>&) {}
};
struct YLxFeatureDimUtil {
  // Takes the dimensions out of the scene that a command shows on the feature it edits.
  static void DeleteFeatureDimNode(const UloRef<QNxPart>&) {}
};
// Begins, moves to another part and ends the watch that keeps the user's own folders of the browser in order.
struct SrvYLxBrowserFolderUtil {
  static void InitializeBrowserObservers(GZxSceneDoc*) {}
  static void ResetBrowserObservers(const UloRef<QNxPart>& now, const UloRef<QNxPart>& before) {}
  static void CleanupBrowserObservers(GZxSceneDoc*) {}
};

class YLxUtil {
 public:
  // Computes the mass properties of a part and shows them to those who read the document's.
  static void UpdateMassProps(GZxSceneDoc* document, GZxSceneDoc* editing);
  static std::wstring GetBrowserName(const UloRef<QNxNode>& node);
};

class YLxSketchUtil {
 public:
  // Has the pictures loaded anew that show the file of a client item.
  static void MarkPictureAsEdited(GZxSceneDoc*, int item, const UloRef<QNxDesignUnit>&) {}
};

class YLxFaceColorReq {
 public:
  static constexpr const wchar_t* c_strRotateStyleSuffix = L" (rotated)";
  static void InvalidateSceneBody(const UloRef<KVxPartNode>& part, const std::vector<ZOxENTITY>& faces);
};

// Longer names for features, by what they do
class JUxFeatureAutonameUtil {
 public:
  static JUxFeatureAutonameUtil* Get();
  // The dimensions of a feature, to follow its name: " (30.000 mm x 5.00 deg)". Empty for a feature without any.
  std::wstring GetExtendedName(const UloRef<QNxFeature>& feature) const;
};
