#pragma once

#include <vector>

#include "qn/sketch/QNxSketch.h"
#include "yl/YLxChildRequest.h"
#include "yl/feature/PickList.h"

// Draws edges of bodies in a 3D sketch as curves of its own:
//   [{…}#1] RQxIncludeWireBodiesReq | Sketch = UloRef 21.1 | Edges = ENTITYVect … | Fixed = Bool false |;
class RQxIncludeWireBodiesReq final : public YLxChildRequest {
  GZX_REQUEST(RQxIncludeWireBodiesReq, YLxChildRequest, L"RQxIncludeWireBodiesReq")

 public:
  RQxIncludeWireBodiesReq() = default;
  // All edges of the entities. Fixed curves stay where they are when the sketch is solved.
  RQxIncludeWireBodiesReq(const UloRef<QNxSketch3d>& sketch, const std::vector<ZOxENTITY>& entities, bool fixed);

  HWxStringResource GetRequestIdentity() const override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  UloRef<QNxSketch3d> sketch_;
  PickList edges_{zox::EntityKind::Edge};
  bool fixed_ = false;
};
