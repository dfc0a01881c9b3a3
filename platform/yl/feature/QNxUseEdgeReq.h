#pragma once

#include "yl/YLxChildRequest.h"

class QNxPart;
class QNxPlanarSketch;
class QNxPoint3;

// Projects a point of the part into a sketch, where it follows its source.
class QNxUseEdgeReq : public YLxChildRequest {
  GZX_REQUEST(QNxUseEdgeReq, YLxChildRequest, L"QNxUseEdgeReq")

 public:
  QNxUseEdgeReq() = default;
  QNxUseEdgeReq(const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxPart>& part, const UloRef<QNxPoint3>& point,
                int = 0)
      : sketch_(sketch), part_(part), point_(point) {}

  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  UloRef<QNxPlanarSketch> sketch_;
  UloRef<QNxPart> part_;
  UloRef<QNxPoint3> point_;
};
