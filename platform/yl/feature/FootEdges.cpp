/*
 * Keeps the names of edges and vertices in step when the faces around them are replaced by others.
 * The constructor goes through the users of the given features, and Read rebuilds each record's
 * name from the faces around it; only records whose name can be rebuilt are kept. Follow then
 * exchanges the face names by a map and renames the records concerned. Construction must therefore
 * come before the records or their faces get new names.
 */
#include "yl/feature/FootEdges.h"

#include <algorithm>
#include <unordered_set>

#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxFeature.h"
#include "zo/body/NameLog.h"
#include "zo/names/Names.h"

namespace {
using zox::EntityKind;
using zox::EntityName;

// Numbers 0 to 63 are tried; an entity with a higher one is not followed.
constexpr std::uint64_t kMostNumbers = 64;

// The shape of the body when the entity was last there
zox::TopologyPtr ShapeWith(const UloRef<QNxBody>& body, EntityKind kind, EntityName id) {
  const auto& steps = body->GetChangers();
  // Newest step first, since a later feature may have removed the entity: an edge that was rounded
  // off is found in the shape before the rounding.
  for (auto step = steps.rbegin(); step != steps.rend(); ++step) {
    zox::TopologyPtr shape = body->After(*step);
    if (shape && shape->Find(kind, id) != zox::kNoIndex) return shape;
  }
  return nullptr;
}
}  // namespace

// An edge is named from the faces beside it and those at its ends, a vertex only from those round
// it. Number 0 leaves that name as it is, while number 2 mixes a 2 into it. Read depends on this
// giving exactly the names that the shapes carry.
EntityName FootEdges::NameOf(const Foot& foot, std::uint64_t number) {
  const std::uint64_t sum = zox::SumOfNames(foot.beside);
  const bool isEdge = foot.record->GetKind() == EntityKind::Edge;
  const EntityName first = isEdge ? zox::Mix(sum, zox::SumOfNames(foot.ends)) : zox::NameOfVertex(sum);
  return number ? zox::Mix(first, number) : first;
}

bool FootEdges::Read(Foot& foot) {
  const EntityKind kind = foot.record->GetKind();
  const zox::TopologyPtr shape = ShapeWith(foot.record->GetBody(), kind, foot.record->GetName());
  if (!shape) return false;
  const std::uint32_t at = shape->Find(kind, foot.record->GetName());
  if (kind == EntityKind::Edge) {
    foot.beside = zox::FacesBeside(*shape, at);
    for (const std::uint32_t end : {shape->Edges()[at].start, shape->Edges()[at].end}) {
      // An edge may lack an end vertex. If both ends are the same vertex, its faces are added
      // twice.
      if (end != zox::kNoIndex) std::ranges::copy(zox::FacesRound(*shape, end), std::back_inserter(foot.ends));
    }
  } else {
    foot.beside = zox::FacesRound(*shape, at);
  }
  // The record does not tell its number, so it is found by trial: a name that fits at 2 fails at 0
  // and 1, and 2 is kept for Follow.
  for (foot.number = 0; foot.number < kMostNumbers; ++foot.number) {
    if (NameOf(foot, foot.number) == foot.record->GetName()) return true;
  }
  return false;
}

FootEdges::FootEdges(const std::vector<UloRef<UloIDed>>& features) {
  const std::unordered_set<UloRef<UloIDed>> own(features.begin(), features.end());
  for (const UloRef<UloIDed>& one : features) {
    const UloRef<QNxFeature> feature(one);
    for (const UloRef<QNxNode>& user : feature ? feature->Users() : std::vector<UloRef<QNxNode>>()) {
      Foot foot{UloRef<QNxBrepId>(user), {}, {}, 0};
      // Skips users that are no entity records, records without a body, and those that are
      // themselves among the given features.
      if (!foot.record || !foot.record->GetBody() || own.contains(UloRef<UloIDed>(user))) continue;
      const EntityKind kind = foot.record->GetKind();
      if ((kind == EntityKind::Edge || kind == EntityKind::Vertex) && Read(foot)) feet_.push_back(std::move(foot));
    }
  }
}

void FootEdges::Follow(const Faces& faces) const {
  // A copy, so the names read at construction stay and each call starts from them.
  for (Foot foot : feet_) {
    bool follows = false;
    for (std::vector<EntityName>* around : {&foot.beside, &foot.ends}) {
      for (EntityName& face : *around) {
        // Each name is looked up once: with A to B and B to C in the map, A becomes B and not C.
        const auto now = faces.find(face);
        if (now == faces.end()) continue;
        face = now->second;
        follows = true;
      }
    }
    if (follows) foot.record->Rename(NameOf(foot, foot.number), foot.record->GetBody());
  }
}
