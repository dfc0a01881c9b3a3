#pragma once

#include "yl/select/KVxPartSelection.h"

class QNxCurve3;
class QNxSketch3d;

// A curve of a 3D sketch
class H4xCurveSelection : public KVxNodeSelection {
  AFX_RUNTIME_CLASS(H4xCurveSelection, KVxNodeSelection)

 public:
  H4xCurveSelection(const UloRef<QNxSketch3d>& sketch, const UloRef<QNxCurve3>& curve, const TQxScenePath& path,
                    const WrgPoint3d& point)
      : KVxNodeSelection(curve, path, point), sketch_(sketch) {}
  const UloRef<QNxSketch3d>& GetSketch() const { return sketch_; }
  UloRef<QNxCurve3> GetCurve() const { return UloRef<QNxCurve3>::Trusted(Node()); }

 private:
  UloRef<QNxSketch3d> sketch_;
};
