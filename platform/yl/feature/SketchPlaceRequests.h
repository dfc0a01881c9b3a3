#pragma once

#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "yl/YLxChildRequest.h"
#include "zo/entities/GeomId.h"
#include "zo/handles/ZOxENTITY.h"

// A sketch lies on another plane or face from now on. What is drawn in it stays as it is.
//   [{…}#1] RQxReattachPartSketchRequest | Sketch = UloRef 12.1 | Plane = UloRef 14.1 |;
class RQxReattachPartSketchRequest final : public YLxChildRequest {
  GZX_REQUEST(RQxReattachPartSketchRequest, YLxChildRequest, L"RQxReattachPartSketchRequest")

 public:
  RQxReattachPartSketchRequest() = default;
  RQxReattachPartSketchRequest(const UloRef<QNxPart>& part, const UloRef<QNxBody>& body,
                               const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxPlane>& plane,
                               const ZOxFACE& face, bool, const UloRef<QNxNode>&, bool, bool, bool);

  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  UloRef<QNxPlanarSketch> sketch_;
  UloRef<QNxPlane> plane_;
  _GeomId face_;
};

// The X axis of a sketch on a face runs along an edge. The caller updates the part.
class RQxEditCoordAxisReq final : public YLxChildRequest {
  GZX_REQUEST(RQxEditCoordAxisReq, YLxChildRequest, L"RQxEditCoordAxisReq")

 public:
  RQxEditCoordAxisReq() = default;
  RQxEditCoordAxisReq(const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxBody>& body, const ZOxEDGE& edge, bool,
                      bool reversed, bool, int, const UloRef<QNxFeature>&, std::nullptr_t);

  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  UloRef<QNxPlanarSketch> sketch_;
  _GeomId edge_;
  bool reversed_ = false;
};
