#pragma once

#include "afx/Bitmap.h"
#include "yl/YLxChildRequest.h"

// Gives the feature of a catalog-feature document a new icon. The bitmap is not recorded, so a replay can't do it.
class KVxChangeIconRequest final : public YLxChildRequest {
  GZX_REQUEST(KVxChangeIconRequest, GZxChangeRequest, L"ChangeIcon")

 public:
  explicit KVxChangeIconRequest(const HBITMAP& bitmap = {}) : YLxChildRequest(kName, 0x604B5D65, 64), bitmap_(bitmap) {}
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  HBITMAP bitmap_;
};
