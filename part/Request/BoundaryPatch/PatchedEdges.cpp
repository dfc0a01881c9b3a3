#include "Request/BoundaryPatch/PatchedEdges.h"

#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"

void PatchedEdges::Add(const BP3dData& data, const BP3dSet& set, const ZOxEDGE& edge) {
  ZOxFACE first, second;
  zox::get_manifold_adjacent_faces(edge, first, second);
  const ZOxCOEDGE coedge = zox::find_coedge(edge, first);
  if (!coedge) return;
  const int condition = set.GetBoundaryCondition();
  coedges.push_back(coedge);
  conditions.push_back(condition == 1 || condition == 2 ? condition : 0);
  (void)data.GetWeightDoubleFromString(set.GetWeightValue(), weights.emplace_back());
}

HWxResult PatchedEdges::Fill(const std::vector<zox::TopologyPtr>& wires, bool closesGaps, ZOxBODY& patch) const {
  zox::PatchBoundary boundary;
  for (std::size_t i = 0; i < coedges.size(); ++i) {
    const ZOxEDGE edge = zox::get_edge(coedges[i]);
    boundary.push_back({edge.Topology(), edge.Index(), zox::get_face(coedges[i]).Index(),
                        static_cast<zox::PatchEdge::EWay>(conditions[i]), weights[i]});
  }
  for (const zox::TopologyPtr& wire : wires) {
    for (std::uint32_t edge = 0; edge < wire->Edges().size(); ++edge) boundary.push_back({wire, edge});
  }
  zox::TopologyPtr made;
  HWX_TRY(zox::Patch(0, {&boundary, 1}, {.closesGaps = closesGaps}, made));
  patch = zox::make_body(made);
  return {};
}
