/*
 * Pairs edges with faces beside them, by comparing the faces that meet at an edge with those known
 * or picked.
 */
#include "qn/feature/QNxRuledSurfaceUtil.h"

#include <algorithm>

#include "zo/entities/Entities.h"

namespace {
std::vector<ZOxFACE> FacesBeside(const ZOxEDGE& edge) {
  std::vector<ZOxFACE> faces;
  zox::get_ordered_faces_on_edge(edge, faces);
  return faces;
}
}  // namespace

ZOxFACE QNxRuledSurfaceUtil::FindFace(const ZOxEDGE& edge, const QNxEdgeFaces& known) {
  const std::vector<ZOxFACE> beside = FacesBeside(edge);
  for (const auto& [other, face] : known) {
    // The earliest pair wins when several known faces lie beside the edge.
    if (face && std::ranges::find(beside, face) != beside.end()) return face;
  }
  return {};
}

void QNxRuledSurfaceUtil::Add(const ZOxEDGE& edge, const std::vector<ZOxENTITY>& faces, QNxEdgeFaces& known) {
  if (std::ranges::find(known, edge, &QNxEdgeFaces::value_type::first) != known.end()) return;
  const std::vector<ZOxFACE> beside = FacesBeside(edge);
  const auto isBeside = [&](const ZOxENTITY& face) { return std::ranges::find(beside, face) != beside.end(); };
  const auto found = std::ranges::find_if(faces, isBeside);
  // If none lies beside the edge, the first face is stored all the same, so faces must not be
  // empty; CombineEdgeFacesToMap sees to that.
  known.emplace_back(edge, ZOxFACE(found == faces.end() ? faces.front() : *found));
}
