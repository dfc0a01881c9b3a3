#pragma once

#include <utility>
#include <vector>

#include "gz/GZxSelectionSet.h"
#include "wrg/WrgPoint3d.h"

// Points of the sections that belong together, one on each. They are picks: a place on a curve or edge, or the point of
// a section that is one.
class LoftMapCurve {
 public:
  const SmartPtr<GZxSelectionSet>& GetMapPointSelectionSet() const { return picks_; }

  // A point next to a section, by the place of that, where nothing was picked
  void Set(const WrgPoint3d& point, int section) { points_.emplace_back(point, section); }
  const std::vector<std::pair<WrgPoint3d, int>>& GetPoints() const { return points_; }

 private:
  SmartPtr<GZxSelectionSet> picks_{new GZxSelectionSet};
  std::vector<std::pair<WrgPoint3d, int>> points_;
};
