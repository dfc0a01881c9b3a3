/*
 * Keeps the open edges of a stitch by name and finds them in the result body when asked.
 */
#include "qn/feature/QNxKnitBadEdgesAttrib.h"

#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxKnitBadEdgesAttrib)

UloRef<QNxKnitBadEdgesAttrib> QNxKnitBadEdgesAttrib::CreateQNxKnitBadEdgesAttrib(const UloRef<QNxFeature>& feature) {
  return Ulo::New<QNxKnitBadEdgesAttrib>(Ulo::SegmentOf(feature), UloRef<QNxObject>(feature), std::vector<uint64_t>(),
                                         std::vector<double>());
}

std::vector<ZOxEDGE> QNxKnitBadEdgesAttrib::GetEdges(const ZOxBODY& result) const {
  std::vector<ZOxEDGE> edges;
  // Keeps the stored order, so edges 2i and 2i+1 belong to gap i.
  for (const uint64_t id : Get<0>()) edges.emplace_back(ZOxENTITY::Named(result, zox::EntityKind::Edge, id));
  return edges;
}

void QNxKnitBadEdgesAttrib::SetPairs(std::vector<uint64_t> edges, std::vector<double> gaps) {
  // Sets only what differs, so an equal outcome leaves the attribute untouched.
  if (Get<0>() != edges) Set<0>(std::move(edges));
  if (Get<1>() != gaps) Set<1>(std::move(gaps));
}
