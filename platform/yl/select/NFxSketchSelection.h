#pragma once

#include "yl/select/KVxPartSelection.h"

class QNxGeometry2;
class QNxPlanarSketch;
class QNxPoint2;

// A curve of a planar sketch
class NFxCurveSelection : public KVxNodeSelection {
  AFX_RUNTIME_CLASS(NFxCurveSelection, KVxNodeSelection)

 public:
  NFxCurveSelection(const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxGeometry2>& curve, const TQxScenePath& path,
                    const WrgPoint3d& point)
      : KVxNodeSelection(curve, path, point), sketch_(sketch) {}
  const UloRef<QNxPlanarSketch>& GetSketch() const { return sketch_; }
  UloRef<QNxGeometry2> GetCurve() const { return UloRef<QNxGeometry2>::Trusted(Node()); }

 private:
  UloRef<QNxPlanarSketch> sketch_;
};

class NFxPointSelection : public KVxNodeSelection {
  AFX_RUNTIME_CLASS(NFxPointSelection, KVxNodeSelection)

 public:
  NFxPointSelection(const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxPoint2>& geometry, const TQxScenePath& path,
                    const WrgPoint3d& point)
      : KVxNodeSelection(geometry, path, point), sketch_(sketch) {}
  const UloRef<QNxPlanarSketch>& GetSketch() const { return sketch_; }
  UloRef<QNxPoint2> GetSketchPoint() const { return UloRef<QNxPoint2>::Trusted(Node()); }

 private:
  UloRef<QNxPlanarSketch> sketch_;
};
