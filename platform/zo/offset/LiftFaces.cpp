/*
 * Moves some faces of a sheet by way of a solid block that Thicken raises on them. From the block
 * come the moved faces and those upright walls that lead to faces that stay; from the sheet come
 * the faces that stay. TakeFaces turns each group into a sheet of its own with the names wanted in
 * the end, and Stitch joins them. The lookups depend on NameOf and MovedName giving the same names
 * as Thicken does.
 */
#include "zo/offset/LiftFaces.h"

#include <algorithm>
#include <unordered_set>

#include "zo/body/EdgeFrame.h"
#include "zo/body/Kernel.h"
#include "zo/cut/Operations.h"
#include "zo/offset/Thicken.h"
#include "zo/surface/Stitch.h"
#include "zo/surface/Strips.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\LiftFaces"};

EntityName NameOf(FeatureName feature, EntityName source, EntityKind kind) {
  return Mix(feature, source, static_cast<std::uint64_t>(kind));
}
EntityName MovedName(FeatureName feature, EntityName face) { return NameOf(feature, Mix(face, 1), EntityKind::Face); }

// Takes some faces of a body as a sheet of their own: {name there, name in the sheet}.
HWxResult TakeFaces(FeatureName feature, const Topology& body, const NewNames& faces, TopologyPtr& sheet) {
  std::vector<FaceDistance> unmoved;
  NewNames names;
  for (const auto& [id, name] : faces) {
    unmoved.push_back({id, 0});
    names.emplace(MovedName(feature, id), name);
  }
  // Makes the order independent of how the map iterates.
  std::ranges::sort(unmoved, {}, &FaceDistance::face);
  TopologyPtr copy;
  HWX_TRY(Thicken(feature, body, unmoved, EThick::Sheet, copy));
  sheet = WithNames(*copy, names);
  return {};
}

// Whether a face moves down along a neighbour that stays: the wall between them would lie on it.
bool FoldsBack(const Topology& sheet, std::span<const FaceDistance> faces) {
  // At the middle of an edge the way of the moving face is compared with the way out of the one
  // that stays. If the top of a box moves down, these are (0, 0, -1) and (0, 0, 1): their product
  // is -1, so the wall would fold onto the side. Moving up gives 1.
  bool folds = false;
  const auto distanceOf = [&](std::uint32_t face) {
    const auto found = std::ranges::find(faces, sheet.Faces()[face].name, &FaceDistance::face);
    return found == faces.end() ? 0 : found->distance;
  };
  const auto isChecked = Attempt([&]() -> HWxResult {
    for (const Coedge& coedge : sheet.Coedges()) {
      const std::uint32_t face = sheet.Links()->FaceOf(coedge);
      const double distance = distanceOf(face);
      if (distance == 0 || coedge.partner == kNoIndex) continue;
      const std::uint32_t other = sheet.Links()->FaceOf(sheet.Coedges()[coedge.partner]);
      if (distanceOf(other) != 0) continue;
      const EdgeFrame moves(EdgeInFace(sheet, {coedge.edge, face}), sheet.Kernel().faces[face], 0.5);
      const EdgeFrame stays(EdgeInFace(sheet, {coedge.edge, other}), sheet.Kernel().faces[other], 0.5);
      folds |= (moves.normal * (distance > 0 ? 1 : -1)).Dot(stays.out) < -1 + 1e-6;
    }
    return {};
  });
  // If the check itself fails, that counts as folding, so the caller gives up rather than stitch
  // faces that overlap.
  return folds || !isChecked;
}

}  // namespace

HWxResult LiftFaces(FeatureName feature, const Topology& sheet, std::span<const FaceDistance> faces,
                    TopologyPtr& lifted) {
  if (sheet.IsSolid()) return Fail(E_BadInput, 43);
  TopologyPtr block;
  HWX_TRY(Thicken(feature, sheet, faces, EThick::Solid, block));
  NewNames moved, rest;
  for (const Face& face : sheet.Faces()) rest.emplace(face.name, face.name);
  for (const FaceDistance& face : faces) {
    rest.erase(face.face);
    // The key is the name in the block, the value the one in the result, which gives the moved
    // face its old name back.
    moved.emplace(MovedName(feature, face.face), face.face);
  }
  if (FoldsBack(sheet, faces)) return Fail(E_InvalidResult, 58);
  // The block has a wall on each edge round the faces. One that leads to a face that stays is needed.
  for (const Edge& edge : sheet.Edges()) {
    std::size_t stay = 0, all = 0;
    // Goes round all uses of the edge, until the ring closes or ends at an open border. The test
    // for all == 0 lets the first use through.
    for (std::uint32_t use = edge.coedge; use != kNoIndex && (all == 0 || use != edge.coedge); ++all) {
      const Coedge& coedge = sheet.Coedges()[use];
      stay += rest.contains(sheet.Faces()[sheet.Links()->FaceOf(coedge)].name);
      use = coedge.partner;
    }
    const EntityName wall = NameOf(feature, edge.name, EntityKind::Edge);
    // With one face that stays and one that moves, 1 of 2, the wall is taken. At an open border of
    // a moved face it is 0 of 1, and between two moved faces 0 of 2, so none is.
    if (stay > 0 && stay < all) moved.emplace(wall, wall);
  }
  std::vector<TopologyPtr> parts(rest.empty() ? 1 : 2);
  if (!rest.empty()) HWX_TRY(TakeFaces(Mix(feature, 1), sheet, rest, parts.front()));
  HWX_TRY(TakeFaces(Mix(feature, 2), *block, moved, parts.back()));
  return Stitch(feature, parts, 1e-5, true, lifted);
}

}  // namespace zox
