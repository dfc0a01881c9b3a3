/*
 * Models what a planar sketch consists of: points, lines, arcs, circles and placed blocks, each
 * with a link back to its sketch. Points hold the coordinates, and curves refer to points, so
 * moving a point changes the curves that end there without touching them. An arc adds a centre and
 * a stored radius. Code that reads the ends of a curve should ask IsWhole first, because a lost
 * point yields a default position and no error. QNxReferenceWorkPointId is no geometry but a
 * constraint that drives a point from space.
 */
#pragma once

#include <vector>

#include "qn/sketch/QNxConstraint.h"
#include "qn/sketch/QNxGeometry.h"
#include "ulo/UloGeometry.h"

class QNxPlanarSketch;
class QNxPoint3;
class QNxSketchRigidSetDef;

// Geometry of a planar sketch, in its coordinates. It is made with the sketch and deleted with it.
class QNxGeometry2 : public QNxGeometry {
  ULO_PERSISTENT(QNxGeometry2, QNxGeometry, 0)
 public:
  UloRef<QNxPlanarSketch> GetPlanarSketch() const { return sketch_; }
  // Sketch geometry stays when the last thing that used it goes; its life is bound to the sketch.
  bool EndsWithUsers() const override { return false; }

  template <class Archive>
  void Fields(Archive& a) {
    // The archive visits the base's fields before the ones declared here, and the classes below
    // keep the same order. A field that is not passed on here is unknown to the archive.
    a.template Base<QNxGeometry>(this);
    a(sketch_);
  }

 protected:
  // Unlike the constructor below, this one enters the object in no sketch; sketch_ gets its value
  // through Fields.
  QNxGeometry2() = default;
  explicit QNxGeometry2(const UloRef<QNxPlanarSketch>& sketch);
  void OnDelete() override;

 private:
  UloField<UloRef<QNxPlanarSketch>> sketch_;
};

// A position that several curves can share as their common corner.
class QNxPoint2 : public QNxGeometry2 {
  ULO_PERSISTENT(QNxPoint2, QNxGeometry2, 0)
 public:
  QNxPoint2(const UloRef<QNxPlanarSketch>& sketch, const WrgPoint2d& position)
      : QNxGeometry2(sketch), position_(position) {}

  GeomEnum GetGeomType() const override { return E_Point; }
  const WrgPoint2d& GetPosition() const { return position_; }
  // Stores the position and nothing else: an arc that ends here keeps its own radius_, which
  // SetRadius changes together with the ends.
  void SetPosition(const WrgPoint2d& position) { position_ = position; }
  WrgPoint3d GetPosition3d() const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxGeometry2>(this);
    a(position_);
  }

 protected:
  QNxPoint2() = default;

 private:
  UloField<WrgPoint2d> position_;
};

// A curve between two points, on which it depends; a closed one has none.
class QNxCurve2 : public QNxGeometry2 {
  ULO_PERSISTENT(QNxCurve2, QNxGeometry2, 1)
 public:
  UloRef<QNxPoint2> GetStartPoint() const { return start_; }
  UloRef<QNxPoint2> GetEndPoint() const { return end_; }
  // The ends of the curve. A circle starts and ends at its rightmost point.
  virtual WrgPoint2d GetStartPosition() const { return start_.Get() ? start_->GetPosition() : WrgPoint2d(); }
  // The default position stands for a missing point and cannot be told from a real one at the same
  // place, hence IsWhole.
  virtual WrgPoint2d GetEndPosition() const { return end_.Get() ? end_->GetPosition() : WrgPoint2d(); }
  // A curve that has no end points by design fails this test, so such a kind has to override it,
  // as QNxArc2 does.
  virtual bool IsWhole() const { return start_.Get() && end_.Get(); }  // no point of it is gone

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxGeometry2>(this);
    a(start_);
    a(end_);
  }

 protected:
  QNxCurve2() = default;
  QNxCurve2(const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxPoint2>& start, const UloRef<QNxPoint2>& end);

 private:
  UloField<UloRef<QNxPoint2>> start_;
  UloField<UloRef<QNxPoint2>> end_;
};

// Adds no data of its own: the ends come from the points, and the inherited Fields covers them.
class QNxLine2 : public QNxCurve2 {
  ULO_PERSISTENT(QNxLine2, QNxCurve2, 0)
 public:
  QNxLine2(const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxPoint2>& start, const UloRef<QNxPoint2>& end)
      : QNxCurve2(sketch, start, end) {}
  GeomEnum GetGeomType() const override { return E_Line; }

 protected:
  QNxLine2() = default;
};

// An arc, counter-clockwise from start to end; a circle has neither.
class QNxArc2 : public QNxCurve2 {
  ULO_PERSISTENT(QNxArc2, QNxCurve2, 0)
 public:
  // Leaving out both end points makes a circle.
  QNxArc2(const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxPoint2>& centre, double radius,
          const UloRef<QNxPoint2>& start = {}, const UloRef<QNxPoint2>& end = {});

  GeomEnum GetGeomType() const override { return E_Arc; }
  UloRef<QNxPoint2> GetCenter() const { return centre_; }
  double GetRadius() const { return radius_; }
  void SetRadius(double radius);  // its ends move with it
  WrgPoint2d GetStartPosition() const override;
  WrgPoint2d GetEndPosition() const override;
  // Looks at the centre alone, because a circle has no end points and the base's test would reject
  // it.
  bool IsWhole() const override { return static_cast<bool>(centre_.Get()); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxCurve2>(this);
    a(centre_);
    a(radius_);
  }

 protected:
  QNxArc2() = default;

 private:
  UloField<UloRef<QNxPoint2>> centre_;
  // Stored on its own and not worked out from the ends, since a circle has none to measure from.
  UloField<double> radius_;
};

// A sketch block as it is placed in a sketch.
class QNxRigidSetInstance2 : public QNxGeometry2 {
  ULO_PERSISTENT(QNxRigidSetInstance2, QNxGeometry2, 0)
 public:
  QNxRigidSetInstance2(const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxSketchRigidSetDef>& definition,
                       const WrgMatrix2d& placement = {});

  GeomEnum GetGeomType() const override { return E_BlockInstance; }
  // Reads a flag of QNxState, not one of the geometry flags.
  bool IsAdaptive() const { return IsFlagOn(kAdaptive); }
  UloRef<QNxSketchRigidSetDef> GetDefinition() const { return definition_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxGeometry2>(this);
    a(definition_);
    a(placement_);
  }

 protected:
  QNxRigidSetInstance2() = default;

 private:
  UloField<UloRef<QNxSketchRigidSetDef>> definition_;
  // Planar, because a block lies in the coordinates of the sketch that holds it.
  UloField<WrgMatrix2d> placement_;
};

// Keeps a point of a sketch at the foot of a work point.
class QNxReferenceWorkPointId : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxReferenceWorkPointId, QNxDirectedConstraint, 1)
 public:
  QNxReferenceWorkPointId(const UloRef<QNxFragment>& fragment, const UloRef<QNxPoint3>& source,
                          const UloRef<QNxPoint2>& projected);
  UloRef<QNxPoint3> GetSource() const { return source_; }
  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(source_);
    a(projected_);
  }

 protected:
  QNxReferenceWorkPointId() = default;

 private:
  // Kept beside the inputs and outputs given to the base, so that Compute can tell at once whether
  // either of the two is gone.
  UloField<UloRef<QNxPoint3>> source_;
  UloField<UloRef<QNxPoint2>> projected_;
};
