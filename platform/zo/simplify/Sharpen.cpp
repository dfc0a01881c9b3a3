/*
 * Takes small features off a solid: cuts are filled first, then blends are removed so that their
 * sides meet again. WithoutFeatures goes from the quick and broad to the slow and narrow, trying
 * many features at once and then fewer, and RemoveFaces for blends only where GrowSides gave no
 * sound result. Each step works on a result of its own and replaces the current body only after
 * its checks pass, so a failure leaves the feature in place and is counted. Features are carried
 * by face name, as indices don't hold from one body to the next.
 */
#include "zo/simplify/Sharpen.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/body/WireOfLoop.h"
#include "zo/simplify/RemoveFaces.h"
#include "zo/simplify/Soundness.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Sharpen"};

// Removes blends without the kernel's healing, which is tried first.
bool RemoveDirectly(FeatureName feature, TopologyPtr& body, const SmallBlends& blends) {
  TopologyPtr made;
  // The result is checked against the body as it was, which is why body is replaced only
  // afterwards.
  const bool removed = Attempt([&]() -> HWxResult {
    HWX_TRY(GrowSides(feature, body, blends, made));
    return IsSound(*body, *made, blends) ? HWxResult() : Fail(E_InvalidResult, 381);
  });
  if (removed) body = std::move(made);
  return removed;
}

bool RemoveByKernel(FeatureName feature, TopologyPtr& body, const SmallBlends& blends) {
  constexpr double kLeast = 1e-4;  // else the rest of a round in two parts has grown over the other one
  std::vector<EntityName> faces;
  for (const SmallBlend& blend : blends) faces.push_back(blend.face);
  // Corners go along with the blends between which they lie, and so must be known before the faces
  // around are looked up.
  for (const std::uint32_t corner : CornersBetween(*body, blends)) faces.push_back(body->Faces()[corner].name);
  const std::vector<bool> around = FacesAround(*body, faces);
  // The kernel is not asked where splines had to grow: it takes seconds, mostly in vain.
  for (std::uint32_t i = 0; i < around.size(); ++i) {
    const Face& face = body->Faces()[i];
    if (around[i] && face.kind == SurfaceKind::Spline && std::ranges::find(faces, face.name) == faces.end())
      return false;
  }
  TopologyPtr made;
  const bool removed = Attempt([&]() -> HWxResult {
    HWX_TRY(RemoveFaces(feature, *body, faces, made));
    if (!KeepsTheRest(*body, *made, faces)) return Fail(E_InvalidResult, 412);
    Measures before, after;
    HWX_TRY(Measure(*body, before));
    HWX_TRY(Measure(*made, after));
    // Bounds the change from both sides: if the blends can account for a volume of 2 at most, a
    // change above 2 or below 0.0002 is refused.
    const double most = MostVolumeBehind(*body, faces, blends), change = std::abs(after.volume - before.volume);
    if (change > most || change < kLeast * most) return Fail(E_InvalidResult, 418);
    const auto isCut = [](const SmallBlend& blend) { return blend.isCut; };
    // The sign of the change is checked as well: a group of cut blends may not lose volume, and
    // one without any may not gain it. In a mixed group either can happen.
    if (std::ranges::all_of(blends, isCut) && after.volume < before.volume) return Fail(E_InvalidResult, 419);
    if (std::ranges::none_of(blends, isCut) && after.volume > before.volume) return Fail(E_InvalidResult, 420);
    return IsSound(*body, *made, blends) ? HWxResult() : Fail(E_InvalidResult, 415);
  });
  if (removed) body = std::move(made);
  return removed;
}

// Groups blends that hang together, by themselves or by the corners between them.
std::vector<SmallBlends> GroupsOf(const Topology& body, const SmallBlends& blends) {
  // A forest over all faces, in which each face starts as its own root. Faces that border on each
  // other and both go are joined: if blends 4 and 7 both touch corner 9, the three get one root,
  // and so 4 and 7 share a group though they don't touch.
  std::vector<std::uint32_t> parent(body.Faces().size());
  for (std::uint32_t i = 0; i < parent.size(); ++i) parent[i] = i;
  const auto root = [&](std::uint32_t face) {
    while (parent[face] != face) face = parent[face] = parent[parent[face]];
    return face;
  };
  std::vector<bool> goes(parent.size());
  // Find is not checked here, so the blends must still be in this body; WithoutFeatures drops the
  // others beforehand.
  for (const SmallBlend& blend : blends) goes[body.Find(EntityKind::Face, blend.face)] = true;
  for (const std::uint32_t corner : CornersBetween(body, blends)) goes[corner] = true;
  for (const Coedge& coedge : body.Coedges()) {
    if (coedge.partner == kNoIndex) continue;
    const std::uint32_t face = body.Links()->FaceOf(coedge),
                        other = body.Links()->FaceOf(body.Coedges()[coedge.partner]);
    if (goes[face] && goes[other]) parent[root(face)] = root(other);
  }
  // Corners take part in the joining but are not listed in the groups; RemoveByKernel finds them
  // anew. The map orders groups by their root.
  std::map<std::uint32_t, SmallBlends> groups;
  for (const SmallBlend& blend : blends) groups[root(body.Find(EntityKind::Face, blend.face))].push_back(blend);
  std::vector<SmallBlends> all;
  for (auto& [_, members] : groups) all.push_back(std::move(members));
  return all;
}

// Fills cuts of the body, as far as they are still in what was made of it.
bool Fill(FeatureName feature, const Topology& body, std::span<const SmallFeature* const> cuts, bool isHealed,
          TopologyPtr& made) {
  std::vector<EntityName> faces;
  for (const SmallFeature* cut : cuts) {
    for (const std::uint32_t face : cut->faces) {
      const EntityName name = body.Name(EntityKind::Face, face);
      // Earlier fillings may have taken some of these faces already. When none is left, the cuts
      // count as filled.
      if (made->Find(EntityKind::Face, name) != kNoIndex) faces.push_back(name);
    }
  }
  if (faces.empty()) return true;
  return Attempt([&]() -> HWxResult {
    TopologyPtr filled;
    HWX_TRY(RemoveFaces(feature, *made, faces, filled));
    // Soundness is judged against the first body, but these further checks against the one just
    // before this filling. SpaceOf sees the front cut alone, so with isHealed a call should bring
    // a single cut.
    if (isHealed && !KeepsTheRest(*made, *filled, faces)) return Fail(E_InvalidResult, 583);
    if (!IsSound(body, *filled, cuts)) return Fail(E_InvalidResult, 584);
    if (isHealed) HWX_TRY(CheckFilling(*made, *filled, SpaceOf(body, *cuts.front())));
    made = std::move(filled);
    return {};
  });
}

// Fills all cuts and answers how many stay. Those over a seam take the kernel's healing, and longer with each face that
// goes along.
std::size_t FillAll(FeatureName feature, const Topology& body, std::vector<const SmallFeature*>& cuts,
                    TopologyPtr& made) {
  // Puts the cuts whose rims all give a wire first, which reorders the caller's list; overSeam is
  // the rest of it.
  const auto overSeam = std::ranges::partition(cuts, [&](const SmallFeature* cut) {
    return std::ranges::all_of(cut->rims, [&](auto rim) { return !WireOfLoop(body, body.Loops()[rim]).IsNull(); });
  });
  const std::span plain(cuts.begin(), overSeam.begin());
  std::size_t left = 0;
  // One bad cut fails the whole lot, so then they are tried singly: of five with one that can't be
  // filled, four go and left is 1.
  if (!Fill(feature, body, plain, false, made)) {
    for (const SmallFeature* const& cut : plain) left += !Fill(feature, body, {&cut, 1}, false, made);
  }
  for (const SmallFeature* const& cut : overSeam) left += !Fill(feature, body, {&cut, 1}, true, made);
  return left;
}

}  // namespace

HWxResult WithoutFeatures(FeatureName feature, const TopologyPtr& body, std::span<const SmallFeature> features,
                          TopologyPtr& simplified, std::size_t& left) {
  constexpr std::size_t kMostByKernel = 3;  // larger groups never came out
  if (!body || !body->IsSolid()) return Fail(E_BadInput, 456);
  TopologyPtr made = body;
  std::vector<const SmallFeature*> cuts;
  SmallBlends blends;
  const auto id = [&](std::uint32_t face) { return body->Name(EntityKind::Face, face); };
  for (const SmallFeature& small : features) {
    if (small.IsBlend()) {
      blends.push_back({id(small.faces.front()),
                        {id(small.sides[0]), id(small.sides[1])},
                        small.isCut,
                        std::max(small.size, small.other)});
    } else {
      cuts.push_back(&small);
    }
  }
  left = FillAll(feature, *body, cuts, made);
  // A blend may have gone along with a filled cut. It is then done, and not counted in left.
  std::erase_if(blends, [&](const SmallBlend& blend) { return made->Find(EntityKind::Face, blend.face) == kNoIndex; });
  if (!blends.empty() && !RemoveDirectly(feature, made, blends)) {
    for (const SmallBlends& group : GroupsOf(*made, blends)) {
      if (RemoveDirectly(feature, made, group)) continue;
      // Left counts blends, not groups: a group of 5 that RemoveDirectly can't do adds 5, without
      // a call of the kernel's healing.
      if (group.size() > kMostByKernel || !RemoveByKernel(feature, made, group)) left += group.size();
    }
  }
  // Features that stay are no error: the caller has to look at left. If nothing could be removed,
  // simplified is the same object as body.
  simplified = std::move(made);
  return {};
}

}  // namespace zox
