#pragma once

#include "ulo/UloIDed.h"

class GZxSceneDoc;
class HWxPathLocation;

// The document for 3D printing that a part holds embedded. Only the client can make one.
class JUx3DPrintMgr : public UloIDed {
  ULO_PERSISTENT(JUx3DPrintMgr, UloIDed, 0)

 public:
  GZxSceneDoc* OpenEmbeddedDoc(const HWxPathLocation& partFile) { return nullptr; }
  GZxSceneDoc* FindPrintDoc(bool) { return nullptr; }
};

struct JUx3DPrintObject {
  static void OnPreSave(GZxSceneDoc*) {}
};
struct JUx3DPrintSrvUtils {
  static void ShowMeshFeature(GZxSceneDoc*) {}
};
