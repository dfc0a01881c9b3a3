/*
 * Shrinks two solids to the region where their edges differ. Edges without an equal partner in the
 * other solid span one common box, and both solids are intersected with it. The pointers are
 * written only at the end, so a failure leaves the caller's bodies as they were.
 */
#include "zo/cut/KeepDiffering.h"

#include "zo/body/KernelCall.h"
#include "zo/body/Measure.h"
#include "zo/cut/Operations.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\KeepDiffering"};
constexpr double kAround = 0.1;  // so that the sides of the box keep clear of what has changed

void AddOwnEdges(const Topology& body, const Topology& other, BBox& space) {
  for (std::uint32_t edge = 0; edge < body.Edges().size(); ++edge) {
    const BBox box = BoxOf(body, EntityKind::Edge, edge);
    const std::uint32_t same = other.Find(EntityKind::Edge, body.Edges()[edge].name);
    // An edge of the same name still counts as changed when its box differs, say after a hole has
    // moved.
    if (same == kNoIndex || !(BoxOf(other, EntityKind::Edge, same) == box)) space.AddBox(box);
  }
}

}  // namespace

HWxResult KeepDiffering(FeatureName feature, TopologyPtr& one, TopologyPtr& other) {
  if (!one || !other || !one->IsSolid() || !other->IsSolid()) return Fail(E_BadInput, 27);
  BBox space;
  AddOwnEdges(*one, *other, space);
  AddOwnEdges(*other, *one, space);
  TopologyPtr ofOne, ofOther;
  // When no edge differs, the cuts are skipped and both pointers end up null.
  if (!space.IsEmpty()) {
    space = space.GrownBy(kAround);
    const WrgVector3d size = space.Max() - space.Min();
    TopologyPtr box;
    HWX_TRY(MakeCuboid(feature, size.x, size.y, size.z, box, space.Min() + size * 0.5));
    HWX_TRY(Combine(feature, EBoolean::Intersect, *one, {&box, 1}, ofOne));
    HWX_TRY(Combine(feature, EBoolean::Intersect, *other, {&box, 1}, ofOther));
    if (ofOne->Faces().empty()) ofOne = nullptr;
    if (ofOther->Faces().empty()) ofOther = nullptr;
  }
  one = ofOne;
  other = ofOther;
  return {};
}

}  // namespace zox
