#pragma once

#include <vector>

#include "Request/BoundaryPatch/BP3dData.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "zo/patch/Patch.h"

// Edges of a boundary by place, for a patch that is a body without a feature.
struct PatchedEdges {
  std::vector<ZOxCOEDGE> coedges;  // one of each edge; the patch goes on with the faces on one side of them
  std::vector<std::int32_t> conditions;
  std::vector<double> weights;

  // A weight that is no number counts as 0.
  void Add(const BP3dData& data, const BP3dSet& set, const ZOxEDGE& edge);
  bool FitTogether() const { return conditions.size() == coedges.size() && weights.size() == coedges.size(); }
  HWxResult Fill(const std::vector<zox::TopologyPtr>& wires, bool closesGaps, ZOxBODY& patch) const;
};

// Picks of one class in the sets of all boundaries
template <class Selection, class Use>
void ForEachPick(const BP3dData& data, Use use) {
  for (const BP3dBoundary* boundary : data.GetBoundaries()) {
    for (const BP3dBoundarySelectionSet* set : boundary->GetBoundarySegments()) {
      for (const SmartPtr<GZxSelection>& pick : set->GetSelectionSet()->Selections()) {
        if (const auto* one = dynamic_cast<const Selection*>(pick.Get())) use(*set, *one);
      }
    }
  }
}
