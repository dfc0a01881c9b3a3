/*
 * Works out the bounding boxes of lines and arcs in a display list.
 */
#include "tq/TQxDisplayCurves.h"

#include "ulo/UloGeometry.h"

ULO_REGISTER(TQxDisplayLine)
ULO_REGISTER(TQxDisplayOpenArc)

BBox TQxDisplayLine::BoundingBox(TQxDLContext*) {
  BBox box;
  box.AddPoint(start_);
  box.AddPoint(end_);
  return box;
}

BBox TQxDisplayOpenArc::BoundingBox(TQxDLContext*) {
  constexpr int kSteps = 16;
  BBox box;
  WrgCircArc3d part = arc_;
  for (int i = 0; i <= kSteps; ++i) {
    // With a shorter angle, endPoint() lies along the arc: an angle of 1.6 is sampled every 0.1.
    part.angle = arc_->angle * i / kSteps;
    box.AddPoint(part.endPoint());
  }
  return box;
}
