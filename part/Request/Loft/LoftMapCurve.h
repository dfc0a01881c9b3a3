#pragma once

#include <utility>
#include <vector>

#include "gz/GZxSelectionSet.h"
#include "qn/feature/QNxState.h"
#include "wrg/WrgPoint3d.h"
#include "zo/entities/GeomId.h"

class LoftSet;

// A point that belongs to one of each other section, for the feature
struct LoftMapPoint {
  UloRef<QNxState> on;  // a curve, or the point of the section
  _GeomId edge{};       // or an edge of a body
  double share = 0;     // of the way along it
};

// Points of the sections that belong together, one on each. They are picks: a place on a curve or edge, or the point of
// a section that is one.
class LoftMapCurve {
 public:
  const SmartPtr<GZxSelectionSet>& GetMapPointSelectionSet() const { return picks_; }

  // A point next to a section, by the place of that, where nothing was picked
  void Set(const WrgPoint3d& point, int section) { points_.emplace_back(point, section); }
  const std::vector<std::pair<WrgPoint3d, int>>& GetPoints() const { return points_; }

  // What the feature has for a section, as long as its pick stays as it is. Later steps may have left nothing to pick.
  struct Stored {
    const LoftSet* section;
    LoftMapPoint place;
    SmartPtr<GZxSelection> pick;
    WrgPoint3d at{};
  };
  void Store(const Stored& stored) { stored_.push_back(stored); }
  const LoftMapPoint* FindStored(const LoftSet* section, const SmartPtr<GZxSelection>& pick,
                                 const WrgPoint3d& at) const;

 private:
  SmartPtr<GZxSelectionSet> picks_{new GZxSelectionSet};
  std::vector<std::pair<WrgPoint3d, int>> points_;
  std::vector<Stored> stored_;
};
