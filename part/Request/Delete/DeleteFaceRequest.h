#pragma once

#include <vector>

#include "yl/YLxChildRequest.h"
#include "zo/entities/GeomId.h"
#include "zo/handles/ZOxENTITY.h"

// Deletes faces of the feature that is edited as a solid; their neighbours close the gap.
class KVxDeleteFaceRequest final : public YLxChildRequest {
  GZX_REQUEST(KVxDeleteFaceRequest, GZxChangeRequest, L"Delete Face")
 public:
  KVxDeleteFaceRequest() : YLxChildRequest(kName, 0x604B5D4B) {}
  explicit KVxDeleteFaceRequest(const std::vector<ZOxENTITY>& faces) : KVxDeleteFaceRequest() {
    for (const ZOxENTITY& face : faces) faces_.push_back(zox::NameOf(face));
  }

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _PreExecute(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override { line(L"Deleted Faces", faces_); }

 private:
  std::vector<_GeomId> faces_;
};
