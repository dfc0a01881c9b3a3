/*
 * Defines a saved record of the outline of one feature, plus a display list item that holds rows
 * of points. The record pairs a reference to the feature with a bounding box and two sets of rows,
 * one for curves and one for points, in the same Lines type that the item uses. It has getters but
 * no setters, so its parts are given once, in the public constructor.
 */
#pragma once

#include <vector>

#include "tq/TQxDisplayList.h"

class QNxFeature;

// Lines through points, as an item of a display list
class TQxPolylineItem final : public TQxDisplayListItem {
  ULO_PERSISTENT(TQxPolylineItem, TQxDisplayListItem, 0)

 public:
  using Lines = std::vector<std::vector<WrgPoint3d>>;

  explicit TQxPolylineItem(Lines lines = {}) : lines_(std::move(lines)) {}

  BBox BoundingBox(TQxDLContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<TQxDisplayListItem>(this);
    a(lines_);
  }

 private:
  UloField<Lines> lines_;
};

// The outline of a feature by itself: its curves and, where it has none, rows of points.
class KVxSingleFeatureOutline final : public UloIDed {
  ULO_PERSISTENT(KVxSingleFeatureOutline, UloIDed, 0)

 public:
  using Lines = TQxPolylineItem::Lines;

  KVxSingleFeatureOutline(const UloRef<QNxFeature>& feature, const BBox& box, Lines curves, Lines points);

  const UloRef<QNxFeature>& GetFeature() const { return feature_; }
  const BBox& GetBox() const { return box_; }
  const Lines& GetCurves() const { return curves_; }
  const Lines& GetPoints() const { return points_; }
  void AddTo(const UloRef<TQxDisplayList>& list, const WrgMatrix3d& matrix) const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(feature_);
    a(box_);
    a(curves_);
    a(points_);
  }

 private:
  // Private, so that outside callers must give all four parts.
  KVxSingleFeatureOutline() = default;

  UloField<UloRef<QNxFeature>> feature_;
  UloField<BBox> box_;
  UloField<Lines> curves_;
  UloField<Lines> points_;
};
