#include "Main/ShrinkWrap/KVxShrinkWrapFeatureValidator.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "zo/Geometry.h"

namespace {
using Limit = ShrinkWrapOptions::Limit;
using zox::SmallFeature;

// Both bounds are open, and a little wider than the user's.
bool IsWithin(double size, double least, double most) {
  return least - zox::get_resabs() < size && size < most + zox::get_resabs();
}

// Without a lower bound: it only needs a size at all.
bool IsBelow(double size, const Limit& limit, double most) {
  return limit.isAnySize || (size > 0 && size < most + zox::get_resabs());
}

bool HasOneOf(const zox::Topology& body, const SmallFeature& feature, std::span<const zox::EntityId> kept) {
  return !kept.empty() && std::ranges::any_of(feature.faces, [&](std::uint32_t face) {
    return std::ranges::find(kept, body.Id(zox::EntityKind::Face, face)) != kept.end();
  });
}

// A hole ends in circles; any other loop is that of a cut.
bool IsHoleLoop(const zox::Topology& body, const zox::Loop& loop) {
  return std::ranges::all_of(
      std::span(body.Coedges()).subspan(loop.coedges.first, loop.coedges.count),
      [&](const zox::Coedge& coedge) { return body.Edges()[coedge.edge].kind == zox::CurveKind::Circle; });
}
}  // namespace

const Limit& KVxShrinkWrapFeatureValidator::LimitOf(SmallFeature::EKind kind) const {
  switch (kind) {
    case SmallFeature::Round:
      return options_.rounds;
    case SmallFeature::Chamfer:
      return options_.chamfers;
    case SmallFeature::Hole:
      return options_.holes;
    default:
      return options_.cutLoops;
  }
}

bool KVxShrinkWrapFeatureValidator::IsValidFeature(const zox::Topology& body, const SmallFeature& feature,
                                                   std::span<const zox::EntityId> kept) const {
  const Limit& limit = LimitOf(feature.kind);
  if (!limit.isOn || (!feature.isCut && !feature.IsBlend()) || HasOneOf(body, feature, kept)) return false;
  if (limit.isAnySize) return true;
  if (feature.kind == SmallFeature::Hole) return IsWithin(2 * feature.size, limit.least, limit.most);
  if (feature.IsBlend()) return IsBelow(std::max(feature.size, feature.other), limit, limit.most);
  return std::ranges::all_of(
      feature.rims, [&](std::uint32_t rim) { return IsBelow(zox::LengthOfLoop(body, rim), limit, limit.most); });
}

bool KVxShrinkWrapFeatureValidator::IsPatched(const zox::Topology& body, const SmallFeature& feature,
                                              std::span<const zox::EntityId> kept) const {
  return feature.isCut && !feature.IsBlend() && !HasOneOf(body, feature, kept) &&
         std::ranges::all_of(feature.rims, [&](std::uint32_t rim) { return IsPatched(body, rim); });
}

bool KVxShrinkWrapFeatureValidator::IsPatched(const zox::Topology& body, std::uint32_t loop) const {
  const double length = zox::LengthOfLoop(body, loop);
  const Limit& holes = options_.holes;
  if (!options_.removesFeatures) {
    return holes.isOn && (holes.isAnySize || IsWithin(length, holes.least, holes.most));
  }
  const bool isHole = IsHoleLoop(body, body.Loops()[loop]);
  const Limit& limit = isHole ? holes : options_.cutLoops;
  return limit.isOn && IsBelow(length, limit, isHole ? limit.most * M_PI : limit.most);
}
