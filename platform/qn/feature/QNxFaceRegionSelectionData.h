/*
 * Keeps a list of sheet regions as a persistent state. The constructor copies the list in, readers
 * get it by reference, and no public setter changes it.
 */
#pragma once

#include <vector>

#include "qn/feature/QNxState.h"
#include "ulo/UloGeometry.h"
#include "zo/cut/Split.h"

// The parts of a sheet that a trim takes away.
class QNxFaceRegionSelectionData : public QNxState {
  ULO_PERSISTENT(QNxFaceRegionSelectionData, QNxState, 2)
 public:
  using Regions = std::vector<zox::SheetRegion>;

  QNxFaceRegionSelectionData(const UloRef<QNxFragment>& fragment, const Regions& regions)
      : QNxState(fragment), regions_(regions) {}

  const Regions& GetRegions() const { return regions_; }
  // An empty list counts as no selection at all.
  bool IsNull() const override { return regions_->empty(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxState>(this);
    a(regions_);
  }

 private:
  QNxFaceRegionSelectionData() = default;

  UloField<Regions> regions_;
};
