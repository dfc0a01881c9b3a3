#pragma once

#include "ulo/UloIDed.h"

class GZxSceneDoc;
class HWxPathLocation;

// The document for 3D printing that a part holds embedded. Only the client can make one.
class JUx3DPrintMgr : public UloIDed {
  ULO_PERSISTENT(JUx3DPrintMgr, UloIDed, 0)

 public:
  GZxSceneDoc* OpenEmbeddedDoc(const HWxPathLocation& partFile) { return nullptr; }  // opens it out of the part's file
  GZxSceneDoc* FindPrintDoc(bool) { return nullptr; }                                // the same when it is open
};

struct JUx3DPrintObject {
  static void OnPreSave(GZxSceneDoc*) {}  // writes the open print document into the part that holds it
};
struct JUx3DPrintSrvUtils {
  static void ShowMeshFeature(GZxSceneDoc*) {}  // shows the meshes that were made for the printer
};
