#include "qn/sketch/QNxCurves3.h"

ULO_REGISTER(QNxArc3)
ULO_REGISTER(QNxSpline3)
ULO_REGISTER(QNxHelix3)

using zox::SpaceCurve;

// The centre is at one distance from all three points; points on one line have none, and the modeler refuses them.
SpaceCurve QNxArc3::GetShape() const {
  SpaceCurve shape = QNxCurve3::GetShape();
  const WrgPoint3d start = shape.points[0], middle = shape.points[1], end = shape.points[2];
  const WrgVector3d a = middle - start, b = end - start, normal = a.cross(b);
  shape.kind = SpaceCurve::Kind::Arc;
  shape.axis = normal;
  const double square = normal.dot(normal);
  if (square > 0) shape.centre = start + (normal.cross(a) * b.dot(b) + b.cross(normal) * a.dot(a)) / (2 * square);
  shape.points = {start, circle_ ? start : end};
  return shape;
}

SpaceCurve QNxSpline3::GetShape() const {
  SpaceCurve shape = QNxCurve3::GetShape();
  shape.kind = SpaceCurve::Kind::Spline;
  return shape;
}

SpaceCurve QNxHelix3::GetShape() const {
  SpaceCurve shape = QNxCurve3::GetShape();
  shape.kind = SpaceCurve::Kind::Helix;
  shape.centre = axis_->point;
  shape.axis = axis_->direction;
  shape.pitch = pitch_;
  shape.turns = turns_;
  return shape;
}
