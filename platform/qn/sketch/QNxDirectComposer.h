#pragma once

#include "qn/sketch/QNxMoves.h"
#include "zo/handles/ZOxENTITY.h"

class QNx3DPrinterDevice;

// The origin and axes of a direct edit: those of the part unless geometry is given. An axis runs along a line, stands
// on a plane, or runs to a point. For the Z axis an origin that is a line or a plane will do.
struct QNxTriad {
  UloRef<QNxGeometry3> origin, zAxis, alignment;
  bool isAlignedToX = true;  // else it is the Y axis that runs along the alignment
  bool isLocal = true;       // else the axes are those of the part all the same
};

// Drives the transform of a direct edit, by values along the axes of a triad and by what they are measured from. The
// values and references have fixed places; there may be none at a place.
class QNxDirectComposer : public QNxMoveDriver {
  ULO_PERSISTENT(QNxDirectComposer, QNxMoveDriver, 1)
 public:
  using Values = std::vector<UloRef<QNxReal>>;
  using References = std::vector<UloRef<QNxGeometry3>>;

  // The composer that drives a transform or a thickness; null when it is something else.
  static UloRef<QNxDirectComposer> Of(const UloRef<QNxNode>& driven);

  QNxTriad GetTriad() const { return {origin_, zAxis_, alignment_, alignedToX_, local_}; }
  const Values& GetValues() const { return values_; }
  const References& GetReferences() const { return references_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxMoveDriver>(this);
    a(origin_);
    a(alignment_);
    a(alignedToX_);
    a(local_);
    a(values_);
    a(references_);
    a.Since(1, zAxis_, UloRef<QNxGeometry3>());
  }

 protected:
  struct Frame {
    WrgPoint3d origin;
    WrgVector3d axes[3];
  };

  QNxDirectComposer() = default;
  QNxDirectComposer(const UloRef<QNxFragment>& fragment, const QNxTriad& triad, const Values& values,
                    const References& references, const UloRef<QNxTransform>& transform);
  Frame GetFrame() const;
  double ValueAt(size_t place, double missing) const;

 private:
  UloField<UloRef<QNxGeometry3>> origin_, zAxis_, alignment_;
  UloField<bool> alignedToX_, local_;
  UloField<Values> values_;
  UloField<References> references_;
};

// Moves by a distance along each axis.
class QNxMoveComposer : public QNxDirectComposer {
  ULO_PERSISTENT(QNxMoveComposer, QNxDirectComposer, 0)
 public:
  enum EReferenceType : uint32_t { kFromHere, kFromReference, kToReference };  // the last one needs no distance
  struct Axis {
    uint32_t referenceType = kFromHere;
    uint32_t orderType = 0;  // kept for the dialog
  };

  QNxMoveComposer(const UloRef<QNxFragment>& fragment, const QNxTriad& triad, const Values& distances,
                  const References& references, const std::vector<Axis>& axes, const UloRef<QNxTransform>& transform);
  Axis GetAxis(size_t place) const { return {axes_.Get()[2 * place], axes_.Get()[2 * place + 1]}; }
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectComposer>(this);
    a(axes_);
  }

 protected:
  QNxMoveComposer() = default;

 private:
  UloField<std::vector<uint32_t>> axes_;  // both types of each axis
};

// Rotates by an angle about one of the axes, or until the Z axis runs along a reference.
class QNxRotateComposer : public QNxDirectComposer {
  ULO_PERSISTENT(QNxRotateComposer, QNxDirectComposer, 0)
 public:
  enum EWhichAxis : uint32_t { kX, kY, kZ, kParallel };

  QNxRotateComposer(const UloRef<QNxFragment>& fragment, const QNxTriad& triad, const UloRef<QNxReal>& angle,
                    const UloRef<QNxGeometry3>& reference, uint32_t axis, const UloRef<QNxTransform>& transform)
      : QNxDirectComposer(fragment, triad, {angle}, {reference}, transform), axis_(axis) {}
  uint32_t GetWhichAxisType() const { return axis_; }
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectComposer>(this);
    a(axis_);
  }

 protected:
  QNxRotateComposer() = default;

 private:
  UloField<uint32_t> axis_;
};

// Scales by a factor for each axis; that of X counts for all when the body keeps its proportions.
class QNxScaleComposer : public QNxDirectComposer {
  ULO_PERSISTENT(QNxScaleComposer, QNxDirectComposer, 0)
 public:
  QNxScaleComposer(const UloRef<QNxFragment>& fragment, const QNxTriad& triad, const Values& factors, bool uniform,
                   const UloRef<QNxTransform>& transform)
      : QNxDirectComposer(fragment, triad, factors, {}, transform), uniform_(uniform) {}
  bool IsUniform() const { return uniform_; }
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectComposer>(this);
    a(uniform_);
  }

 protected:
  QNxScaleComposer() = default;

 private:
  UloField<bool> uniform_;
};

// Drives how thick a flat face becomes, when that is measured from something: it then reaches as far as that does.
class QNxThickenComposer : public QNxDirectComposer {
  ULO_PERSISTENT(QNxThickenComposer, QNxDirectComposer, 0)
 public:
  QNxThickenComposer(const UloRef<QNxFragment>& fragment, const QNxTriad& triad, const UloRef<QNxGeometry3>& face,
                     const UloRef<QNxGeometry3>& match, const UloRef<QNxReal>& thickness);
  const UloRef<QNxGeometry3>& GetMatch() const { return GetReferences()[1]; }
  HWxResult Compute(QNxComputeContext* context) override;

 protected:
  QNxThickenComposer() = default;
};

// Turns and moves a body until a flat face of it lies on the bed of the printer.
class QNxDirectSnapToBedComposer : public QNxDirectComposer {
  ULO_PERSISTENT(QNxDirectSnapToBedComposer, QNxDirectComposer, 0)
 public:
  QNxDirectSnapToBedComposer(const UloRef<QNxFragment>& fragment, const UloRef<QNxPlane>& face,
                             const UloRef<QNxPlane>& bed, const UloRef<QNxTransform>& transform)
      : QNxDirectComposer(fragment, {}, {}, {face, bed}, transform) {}
  // Finds the transform for a preview; false without a flat face or a printer.
  static bool CalcTransf(const UloRef<QNx3DPrinterDevice>& device, const ZOxFACE& face, WrgMatrix3d& matrix);
  HWxResult Compute(QNxComputeContext* context) override;

 protected:
  QNxDirectSnapToBedComposer() = default;
};
