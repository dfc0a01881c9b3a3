#pragma once

#include "qn/sketch/QNxGeometry3.h"

// Curves of 3D sketches beside the line.

// An arc through three points, from the first to the last, or the whole circle through them
class QNxArc3 : public QNxCurve3 {
  ULO_PERSISTENT(QNxArc3, QNxCurve3, 0)
 public:
  QNxArc3(const UloRef<QNxFragment>& fragment, const UloRef<QNxPoint3>& start, const UloRef<QNxPoint3>& middle,
          const UloRef<QNxPoint3>& end, bool circle = false)
      : QNxCurve3(fragment, {start, middle, end}), circle_(circle) {}

  GeomEnum GetGeomType() const override { return E_Arc; }
  bool IsCircle() const { return circle_; }
  zox::SpaceCurve GetShape() const override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxCurve3>(this);
    a(circle_);
  }

 protected:
  QNxArc3() = default;

 private:
  UloField<bool> circle_;
};

// A smooth curve through all its points; closed when the last one is the first.
class QNxSpline3 : public QNxCurve3 {
  ULO_PERSISTENT(QNxSpline3, QNxCurve3, 3)
 public:
  QNxSpline3(const UloRef<QNxFragment>& fragment, const Points& points) : QNxCurve3(fragment, points) {}
  zox::SpaceCurve GetShape() const override;

 protected:
  QNxSpline3() = default;
};

// A curve that winds about an axis, counter-clockwise when that points at the viewer, and rises along it.
class QNxHelix3 : public QNxCurve3 {
  ULO_PERSISTENT(QNxHelix3, QNxCurve3, 0)
 public:
  QNxHelix3(const UloRef<QNxFragment>& fragment, const UloRef<QNxPoint3>& start, const WrgLine3d& axis, double pitch,
            double turns)
      : QNxCurve3(fragment, {start}), axis_(axis), pitch_(pitch), turns_(turns) {}

  const WrgLine3d& GetAxis() const { return axis_; }
  zox::SpaceCurve GetShape() const override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxCurve3>(this);
    a(axis_);
    a(pitch_);
    a(turns_);
  }

 protected:
  QNxHelix3() = default;

 private:
  UloField<WrgLine3d> axis_;
  UloField<double> pitch_;
  UloField<double> turns_;
};
