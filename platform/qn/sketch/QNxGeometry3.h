/*
 * Holds geometry in space: points, planes, lines, axes, directions and transforms. A curve refers
 * to its points, so it follows when one of them moves, while an axis has no points and stores its
 * own segment. Flags tell work features, origin geometry and coordinate systems apart, and
 * together with the owning sketch they decide what may go when its users go. QNxPlaneAligner joins
 * two of the kinds, reading a plane and writing transforms, such as the one that places a planar
 * sketch.
 */
#pragma once

#include <vector>

#include "qn/sketch/QNxConstraint.h"
#include "qn/sketch/QNxGeometry.h"
#include "qn/units/QNxValueState.h"
#include "zo/wires/Wires.h"

class QNxSketch3d;

// Geometry in space: work features, and what a 3D sketch consists of.
class QNxGeometry3 : public QNxGeometry {
  ULO_PERSISTENT(QNxGeometry3, QNxGeometry, 0)
 public:
  bool IsWorkPoint() const { return IsGeomFlagOn(kWorkPoint); }
  // The mask covers several bits and one of them is enough: a work point has 0x2000, and 0x1E000 &
  // 0x2000 is not zero.
  bool IsWorkGeometry() const { return IsGeomFlagOn(kWorkGeometry); }
  bool IsUCSGeometry() const { return IsGeomFlagOn(kCoordinateSystem); }
  // True if either of the two flags is set, not just when both are.
  bool IsBaseOrUCSGeometry() const { return IsGeomFlagOn(kBase | kCoordinateSystem); }
  bool IsZekGeometry() const { return IsGeomFlagOn(kUnderlay); }
  void MarkAsBaseGeometry(bool base) { SetGeomFlag(kBase, base); }
  bool IsGrounded() const { return IsGeomFlagOn(kGrounded); }
  void SetGrounded(bool grounded) { SetGeomFlag(kGrounded, grounded); }

  bool IsAdaptive() const { return IsFlagOn(kAdaptive); }
  // Goes to the flags of QNxState, whereas SetGrounded goes to the geometry flags; the two words
  // must not be mixed up.
  void SetAdaptive(bool adaptive) { adaptive ? SetFlag(kAdaptive) : ClearFlag(kAdaptive); }
  // Whether it follows the size of the part in the display.
  bool IsAutoResizable() const { return autoResizable_; }
  void SetAutoResizable(bool resizable) { autoResizable_ = resizable; }
  UloRef<QNxSketch3d> GetSketch3d() const { return sketch_; }  // null for what belongs to the part itself
  // Only plain helper geometry goes with its users. A work feature, the origin, a coordinate
  // system or a part of a 3D sketch has a reason to stay without them.
  bool EndsWithUsers() const override { return !IsWorkGeometry() && !IsBaseOrUCSGeometry() && !GetSketch3d(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxGeometry>(this);
    a(autoResizable_);
    a(sketch_);
  }

 protected:
  QNxGeometry3() = default;
  explicit QNxGeometry3(const UloRef<QNxFragment>& fragment) : QNxGeometry(fragment) {}
  // Shared by the public MarkAs methods below, which differ only in the flag they pass.
  void MarkAs(EGeomFlag kind, bool marked, const UloRef<QNxSketch3d>& sketch);

 private:
  // There is no setter for sketch_, so the sketch needs this access to enter itself there.
  friend class QNxSketch3d;

  UloField<bool> autoResizable_;
  UloField<UloRef<QNxSketch3d>> sketch_;
};

class QNxPlane : public QNxGeometry3 {
  ULO_PERSISTENT(QNxPlane, QNxGeometry3, 3)
 public:
  QNxPlane(const UloRef<QNxFragment>& fragment, const WrgPlane& plane) : QNxGeometry3(fragment), plane_(plane) {}

  // The unnamed flag has no effect; the same goes for the other getters here that take one.
  const WrgPlane& GetPlane(bool = false) const { return plane_; }
  void SetPlane(const WrgPlane& plane) { plane_ = plane; }
  void MarkAsWorkPlane(bool marked, const UloRef<QNxSketch3d>& sketch) { MarkAs(kWorkPlane, marked, sketch); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxGeometry3>(this);
    a(plane_);
  }

 protected:
  QNxPlane() = default;

 private:
  UloField<WrgPlane> plane_;
};

class QNxPoint3 : public QNxGeometry3 {
  ULO_PERSISTENT(QNxPoint3, QNxGeometry3, 4)
 public:
  QNxPoint3(const UloRef<QNxFragment>& fragment, const WrgPoint3d& point) : QNxGeometry3(fragment), point_(point) {}

  GeomEnum GetGeomType() const override { return E_Point; }
  const WrgPoint3d& GetPoint(bool = false) const { return point_; }
  // Stores the coordinates and nothing else. Lines through this point show the change when
  // GetLine3 next reads them.
  void SetPoint(const WrgPoint3d& point) { point_ = point; }
  void MarkAsWorkPoint(bool marked, const UloRef<QNxSketch3d>& sketch) { MarkAs(kWorkPoint, marked, sketch); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxGeometry3>(this);
    a(point_);
  }

 protected:
  QNxPoint3() = default;

 private:
  UloField<WrgPoint3d> point_;
};

// A curve of a 3D sketch, through points of that sketch, or a work axis, which has none.
class QNxCurve3 : public QNxGeometry3 {
  ULO_PERSISTENT(QNxCurve3, QNxGeometry3, 0)
 public:
  using Points = std::vector<UloRef<QNxPoint3>>;

  const Points& GetPoints() const { return points_; }
  // Null for a work axis, so callers have to test the result before using it.
  UloRef<QNxPoint3> GetStartPoint() const { return points_->empty() ? UloRef<QNxPoint3>() : points_->front(); }
  UloRef<QNxPoint3> GetEndPoint() const { return points_->empty() ? UloRef<QNxPoint3>() : points_->back(); }
  bool IsWhole() const;  // no point of it is gone
  // The curve as its points lie now
  virtual zox::SpaceCurve GetShape() const;
  // Goes through the virtual GetShape, so an axis answers from its stored segment although it has
  // no points.
  WrgPoint3d GetStartPosition() const { return GetShape().Start(); }
  WrgPoint3d GetEndPosition() const { return GetShape().End(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxGeometry3>(this);
    a(points_);
  }

 protected:
  QNxCurve3() = default;
  // The default, an empty list, is what makes an axis.
  explicit QNxCurve3(const UloRef<QNxFragment>& fragment, const Points& points = {});

 private:
  UloField<Points> points_;
};

// A line of a 3D sketch, or an axis: a segment that shows where it lies and which way it points.
class QNxLine3 : public QNxCurve3 {
  ULO_PERSISTENT(QNxLine3, QNxCurve3, 5)
 public:
  // Makes an axis: the list of points stays empty, and GetLine3 returns the segment given here.
  QNxLine3(const UloRef<QNxFragment>& fragment, const WrgLineSeg3d& line)
      : QNxCurve3(fragment), start_(line.startPoint()), end_(line.endPoint()) {}
  // For an axis whose place is not known yet; the ends keep their defaults until SetLine3 is
  // called, for instance by a constraint that drives it.
  QNxLine3(const UloRef<QNxFragment>& fragment, std::nullptr_t) : QNxCurve3(fragment) {}
  QNxLine3(const UloRef<QNxFragment>& fragment, const UloRef<QNxPoint3>& start, const UloRef<QNxPoint3>& end);

  GeomEnum GetGeomType() const override { return E_Line; }
  WrgLineSeg3d GetLine3(bool = false) const;
  void SetLine3(const WrgLineSeg3d& line);  // moves the points with it
  // A unit vector, whatever the length of the segment: from (1, 0, 0) to (4, 0, 0) it is (1, 0,
  // 0). Ask IsNull first if the ends may coincide.
  WrgVector3d GetDirection(bool = false) const { return (GetLine3().endPoint() - GetLine3().startPoint()).normal(); }
  void SetRootPosition(const WrgPoint3d& start);    // moves it
  void SetDirection(const WrgVector3d& direction);  // turns it about its start
  zox::SpaceCurve GetShape() const override;

  void MarkAsWorkAxis(bool marked, const UloRef<QNxSketch3d>& sketch) { MarkAs(kWorkAxis, marked, sketch); }
  // Uses GetLine3 and not the stored ends, since those of a line through points may be out of
  // date.
  bool IsNull() const override { return GetLine3().startPoint() == GetLine3().endPoint(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxCurve3>(this);
    a(start_);
    a(end_);
  }

 protected:
  QNxLine3() = default;

 private:
  // Also the last segment set for a line through points, used when one of the points is gone.
  UloField<WrgPoint3d> start_;  // the ends of an axis
  UloField<WrgPoint3d> end_;
};

// A direction. Its first input, if it has one, decides whether it ends with its users; without
// inputs it stays.
class QNxVector3 : public QNxValueState<WrgVector3d> {
  ULO_PERSISTENT(QNxVector3, QNxState, 0)
 public:
  explicit QNxVector3(const UloRef<QNxFragment>& fragment, const WrgVector3d& vector = {})
      : QNxValueState(fragment, vector) {}
  const WrgVector3d& GetVector(bool = false) const { return GetValue(); }
  void SetVector(const WrgVector3d& vector) { SetValue(vector); }
  // Whether it was picked and ends with its users; that of a sketch is the sketch's.
  bool EndsWithUsers() const override { return !Inputs().empty() && Inputs().front()->EndsWithUsers(); }
  bool IsNull() const override { return GetValue() == WrgVector3d(); }

 protected:
  QNxVector3() = default;
};

// A placement that others write: the aligner below, or a move driver, sets it from its own
// Compute.
class QNxTransform : public QNxValueState<WrgMatrix3d> {
  ULO_PERSISTENT(QNxTransform, QNxState, 1)
 public:
  explicit QNxTransform(const UloRef<QNxFragment>& fragment, const WrgMatrix3d& matrix = {})
      : QNxValueState(fragment, matrix) {}
  const WrgMatrix3d& GetTransform(bool = false) const { return GetValue(); }
  void SetTransform(const WrgMatrix3d& matrix) { SetValue(matrix); }

 protected:
  QNxTransform() = default;
};

// A coordinate system of the user
class QNxUCS : public QNxValueState<WrgMatrix3d> {
  ULO_PERSISTENT(QNxUCS, QNxState, 0)
 public:
  explicit QNxUCS(const UloRef<QNxFragment>& fragment, const WrgMatrix3d& matrix = {})
      : QNxValueState(fragment, matrix) {}
  // Made by the user for its own sake, so it stays when nothing refers to it.
  bool EndsWithUsers() const override { return false; }

 protected:
  QNxUCS() = default;
};

// Keeps a transform at the origin and axes of a plane.
class QNxPlaneAligner : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxPlaneAligner, QNxDirectedConstraint, 0)
 public:
  // The unnamed parameters are accepted and ignored. The plane has to be the first input, because
  // GetPlane takes the front one.
  QNxPlaneAligner(const UloRef<QNxFragment>& fragment, const UloRef<QNxPlane>& plane,
                  const UloRef<QNxTransform>& transform, std::nullptr_t = nullptr, std::nullptr_t = nullptr,
                  bool = true, bool = false, std::nullptr_t = nullptr)
      : QNxDirectedConstraint(fragment, {plane}, {transform}) {}

  UloRef<QNxPlane> GetPlane() const;
  // Writes to the transforms among its users, and leaves them as they are if the plane is gone.
  HWxResult Compute(QNxComputeContext* context) override;

 protected:
  QNxPlaneAligner() = default;
};
