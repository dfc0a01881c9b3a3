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

// What the client's libraries are told while a document changes. They keep nothing that a document needs, so there is
// nothing to do here.
struct YLxLinkedParamUtil {
  static void Update(GZxSceneDoc*, int item, const UloRef<QNxDesignUnit>&) {}
};
struct YLxFeatureDimUtil {
  static void DeleteFeatureDimNode(const UloRef<QNxPart>&) {}
};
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
  static void MarkPictureAsEdited(GZxSceneDoc*, int item, const UloRef<QNxDesignUnit>&) {}
};

class YLxFaceColorReq {
 public:
  static constexpr const wchar_t* c_strRotateStyleSuffix = L" (rotated)";
  static void InvalidateSceneBody(const UloRef<KVxPartNode>& part, const std::vector<ZOxENTITY>& faces);
};

// Longer names for features, by what they do. Without the library that makes them, features have none.
class JUxFeatureAutonameUtil {
 public:
  static JUxFeatureAutonameUtil* Get();
  std::wstring GetExtendedName(const UloRef<QNxFeature>&) const { return {}; }
};
