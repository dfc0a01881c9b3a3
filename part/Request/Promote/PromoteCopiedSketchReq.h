#pragma once

#include "qn/sketch/QNxSketch.h"
#include "yl/feature/NamedRequest.h"

// Sketches that a feature had copied for itself become independent ones, where they lie.
class RQxPromoteCopiedSketchRequest final : public NamedRequest {
  KVX_REQUEST(RQxPromoteCopiedSketchRequest, GZxChangeRequest)
 public:
  RQxPromoteCopiedSketchRequest() = default;
  explicit RQxPromoteCopiedSketchRequest(std::vector<UloRef<QNxPlanarSketch>> sketches)
      : sketches_(std::move(sketches)) {}
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  void DropMissing();
  HWxResult Promote(GZxSceneDoc* document, const UloRef<QNxPlanarSketch>& sketch) const;

  std::vector<UloRef<QNxPlanarSketch>> sketches_;
};
