/*
 * Gives display lists two kinds of curve, a straight line and an arc, each a thin holder of saved
 * geometry. The geometry is passed to the public constructor, and there are getters but no setters
 * for it.
 */
#pragma once

#include "tq/TQxDisplayList.h"

class TQxDisplayLine final : public TQxDisplayListItem {
  ULO_PERSISTENT(TQxDisplayLine, TQxDisplayListItem, 0)

 public:
  TQxDisplayLine(const WrgPoint3d& start, const WrgPoint3d& end) : start_(start), end_(end) {}

  const WrgPoint3d& GetStart() const { return start_; }
  const WrgPoint3d& GetEnd() const { return end_; }
  BBox BoundingBox(TQxDLContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<TQxDisplayListItem>(this);
    a(start_);
    a(end_);
  }

 private:
  /* Private, so that other code has to give both ends. */
  TQxDisplayLine() = default;

  UloField<WrgPoint3d> start_;
  UloField<WrgPoint3d> end_;
};

class TQxDisplayOpenArc final : public TQxDisplayListItem {
  ULO_PERSISTENT(TQxDisplayOpenArc, TQxDisplayListItem, 0)

 public:
  explicit TQxDisplayOpenArc(const WrgCircArc3d& arc) : arc_(arc) {}

  const WrgCircArc3d& GetArc() const { return arc_; }
  /* Found from points along the arc, not just its two ends. */
  BBox BoundingBox(TQxDLContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<TQxDisplayListItem>(this);
    a(arc_);
  }

 private:
  TQxDisplayOpenArc() = default;

  UloField<WrgCircArc3d> arc_;
};
