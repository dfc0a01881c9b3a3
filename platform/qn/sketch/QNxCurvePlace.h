#pragma once

#include "qn/sketch/QNxLoop.h"
#include "wrg/WrgPoint2d.h"

// A place on a curve of a planar sketch, and how a loop runs there. Both are in the coordinates of the sketch.
struct QNxCurvePlace {
  WrgPoint2d point;
  WrgVector2d along;  // of length 1

  // The place at a share of the way from the start of the piece to its end
  static QNxCurvePlace On(const QNxCurve2Traversal& piece, double share);

  // The point and the direction in space, for a sketch that lies there
  WrgPoint3d PointIn(const WrgMatrix3d& sketch) const { return sketch * WrgPoint3d(point.x, point.y, 0); }
  WrgVector3d AlongIn(const WrgMatrix3d& sketch) const { return sketch * WrgVector3d(along.x, along.y, 0); }
};
