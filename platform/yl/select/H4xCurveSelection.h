#pragma once

#include "yl/select/KVxDrawnSelection.h"

class QNxCurve3;
class QNxPoint3;
class QNxSketch3d;

// Selections of the objects in 3D sketches
KVX_DRAWN_SELECTION(H4xCurveSelection, QNxSketch3d, QNxCurve3, GetCurve)
KVX_DRAWN_SELECTION(H4xCurvePointSelection, QNxSketch3d, QNxCurve3, GetCurve)  // anywhere on the curve
KVX_DRAWN_SELECTION(H4xPointSelection, QNxSketch3d, QNxPoint3, GetPoint)

class H4xSketch3dObjectSelection : public KVxNodeSelection {
  AFX_RUNTIME_CLASS(H4xSketch3dObjectSelection, KVxNodeSelection)

 public:
  H4xSketch3dObjectSelection(const UloRef<QNxSketch3d>& sketch, const TQxScenePath& path, const WrgPoint3d& point = {})
      : KVxNodeSelection(sketch, path, point) {}
  UloRef<QNxSketch3d> GetSketch3d() const { return UloRef<QNxSketch3d>::Trusted(Node()); }
};
