/*
 * Keeps the curves and points of a feature as polylines and turns them into display items on
 * request. Each call wraps them in a new list that carries the matrix, so one outline can be shown
 * at several places while its own points stay unchanged.
 */
#include "tq/KVxSingleFeatureOutline.h"

#include "ulo/Ulo.h"
#include "ulo/UloGeometry.h"

ULO_REGISTER(TQxPolylineItem)
ULO_REGISTER(KVxSingleFeatureOutline)

BBox TQxPolylineItem::BoundingBox(TQxDLContext*) {
  BBox box;
  for (const std::vector<WrgPoint3d>& line : lines_) {
    for (const WrgPoint3d& point : line) box.AddPoint(point);
  }
  return box;
}

KVxSingleFeatureOutline::KVxSingleFeatureOutline(const UloRef<QNxFeature>& feature, const BBox& box, Lines curves,
                                                 Lines points)
    : feature_(feature), box_(box), curves_(std::move(curves)), points_(std::move(points)) {}

void KVxSingleFeatureOutline::AddTo(const UloRef<TQxDisplayList>& list, const WrgMatrix3d& matrix) const {
  if (!list) return;
  UloSegment* segment = Ulo::SegmentOf(list);
  UloRef<TQxDisplayList> placed(Ulo::New<TQxDisplayList>(segment));
  placed->SetXform(matrix);
  // Curves and points become separate items, and an empty set gets none.
  for (const UloField<Lines>* lines : {&curves_, &points_}) {
    if (!lines->empty()) placed->Add(UloRef<TQxPolylineItem>(Ulo::New<TQxPolylineItem>(segment, lines->Get())));
  }
  list->Add(placed);
}
