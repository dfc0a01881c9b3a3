/*
 * Gives the picks in a sketch classes of their own, so that a curve, a point and the sketch as a
 * whole can be told apart by class. The two classes written out here add no data: they hand
 * sketch, path and point to the base class and read the sketch back from its node.
 */
#pragma once

#include "yl/select/KVxDrawnSelection.h"

class QNxCurve2;
class QNxGeometry2;
class QNxLine2;
class QNxPlanarSketch;
class QNxPoint2;

// Selections of the objects in planar sketches. Points are those in space.
KVX_DRAWN_SELECTION(NFxCurveSelection, QNxPlanarSketch, QNxGeometry2, GetCurve)
KVX_DRAWN_SELECTION(NFxCurvePointSelection, QNxPlanarSketch, QNxCurve2, GetCurve)  // anywhere on the curve
KVX_DRAWN_SELECTION(NFxPointSelection, QNxPlanarSketch, QNxPoint2, GetSketchPoint)
KVX_DRAWN_SELECTION(NFxMidPointSelection, QNxPlanarSketch, QNxLine2, GetCurve)

class NFxSketchObjectSelection : public KVxNodeSelection {
  AFX_RUNTIME_CLASS(NFxSketchObjectSelection, KVxNodeSelection)

 public:
  NFxSketchObjectSelection(const UloRef<QNxPlanarSketch>& sketch, const TQxScenePath& path,
                           const WrgPoint3d& point = {})
      : KVxNodeSelection(sketch, path, point) {}
  // The constructor takes nothing but a sketch, which is what turning the base's node back into
  // one rests on.
  UloRef<QNxPlanarSketch> GetSketch() const { return UloRef<QNxPlanarSketch>::Trusted(Node()); }
};

// A region that the curves of a sketch enclose
class NFxProfileBodySelection : public KVxNodeSelection {
  AFX_RUNTIME_CLASS(NFxProfileBodySelection, KVxNodeSelection)

 public:
  NFxProfileBodySelection(const UloRef<QNxPlanarSketch>& sketch, const TQxScenePath& path, const WrgPoint3d& point)
      : KVxNodeSelection(sketch, path, point) {}
  UloRef<QNxPlanarSketch> GetSketch() const { return UloRef<QNxPlanarSketch>::Trusted(Node()); }
};
