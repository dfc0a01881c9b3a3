/*
 * Collects picked edges as three parallel lists and turns them, with extra wires, into a patch
 * body. Add must extend all three lists together, because Fill reads them by one index.
 */
#include "Request/BoundaryPatch/PatchedEdges.h"

#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/entities/SmoothEdges.h"

void PatchedEdges::Add(const BP3dData& data, const BP3dSet& set, const ZOxEDGE& edge) {
  ZOxFACE first, second;
  zox::get_manifold_adjacent_faces(edge, first, second);
  const ZOxCOEDGE coedge = zox::find_coedge(edge, first);
  // Leaving before the first push keeps the lists equal in length.
  if (!coedge) return;
  const int condition = set.GetBoundaryCondition();
  coedges.push_back(coedge);
  // 1 and 2 pass through and other values become 0, so 3 is stored as 0.
  conditions.push_back(condition == 1 || condition == 2 ? condition : 0);
  (void)data.GetWeightDoubleFromString(set.GetWeightValue(), weights.emplace_back());
}

HWxResult PatchedEdges::Fill(const std::vector<zox::TopologyPtr>& wires, bool closesGaps, ZOxBODY& patch) const {
  zox::PatchBoundary boundary;
  std::vector<ZOxEDGE> edges;
  for (const ZOxCOEDGE& coedge : coedges) edges.push_back(zox::get_edge(coedge));
  const std::vector<ZOxCOEDGE> beside = zox::coedges_on_one_side(edges, false);
  for (std::size_t i = 0; i < edges.size(); ++i) {
    boundary.push_back({edges[i].Topology(), edges[i].Index(), zox::get_face(beside[i]).Index(),
                        static_cast<zox::PatchEdge::EWay>(conditions[i]), weights[i]});
  }
  for (const zox::TopologyPtr& wire : wires) {
    // Wire edges carry no face, condition or weight: a wire of four edges adds four bare entries.
    for (std::uint32_t edge = 0; edge < wire->Edges().size(); ++edge) boundary.push_back({wire, edge});
  }
  zox::TopologyPtr made;
  HWX_TRY(zox::Patch(0, {&boundary, 1}, {.closesGaps = closesGaps}, made));
  patch = zox::make_body(made);
  return {};
}
