/*
 * Decides which small features a shrink-wrap removes, by type and size. ApplySizeWindows or
 * SetMeasureFilter first fills the validator with types and their windows; IsValidFeature then
 * only reads them, so threads can share it once it is filled. Blends are measured by radius or
 * distance, holes by diameter, and other cuts by the perimeters of the loops around them.
 */
#include "Main/ShrinkWrap/KVxShrinkWrapFeatureValidator.h"

#include <algorithm>

#include "others/ifx/IFxShrinkWrapUtil.h"
#include "zo/entities/Geometry.h"

namespace {
using Validator = KVxShrinkWrapFeatureValidator;
using Window = std::optional<Validator::SizeWindow>;
using zox::SmallFeature;

// One limit covers these types together; holes have their own.
constexpr Validator::EFeatureType kCutLoopTypes[] = {SmallFeature::Revolved, SmallFeature::Pocket,
                                                     SmallFeature::Tunnel};

Window WindowUpTo(const ShrinkWrapOptions::Limit& limit) {
  // The bounds of a window are open, so the tolerance lets the limit itself through: with a limit
  // of 2 and a tolerance of 0.001, 2 passes and 2.001 does not.
  return limit.isAnySize ? Window() : Validator::SizeWindow{0, limit.most + zox::get_resabs()};
}

// The loops that the edges of its faces belong to: inner ones, or without any the longest.
std::vector<std::uint32_t> CollectFeatureLoops(const zox::Topology& body, const SmallFeature& feature) {
  std::vector<std::uint32_t> inner, outer;
  const auto add = [&](std::uint32_t loop) {
    std::vector<std::uint32_t>& loops = body.Loops()[loop].external ? outer : inner;
    if (std::ranges::find(loops, loop) == loops.end()) loops.push_back(loop);
  };
  for (const std::uint32_t face : feature.faces) {
    const zox::IndexRange loops = body.Faces()[face].loops;
    for (std::uint32_t l = loops.first; l < loops.End(); ++l) {
      add(l);
      const zox::IndexRange coedges = body.Loops()[l].coedges;
      for (std::uint32_t c = coedges.first; c < coedges.End(); ++c) {
        const std::uint32_t partner = body.Coedges()[c].partner;
        // The rim of a cut is often an inner loop of the neighbouring face, which is reached
        // through the partner. An edge without a partner has no such neighbour.
        if (partner != zox::kNoIndex) add(body.Coedges()[partner].loop);
      }
    }
  }
  if (!inner.empty() || outer.empty()) return inner;
  return {std::ranges::max(outer, {}, [&](std::uint32_t loop) { return zox::GetLoopPerimeter(body, loop); })};
}

// One loop outside the window is enough to refuse the feature; with no loops at all the answer is
// true.
bool AreLoopsInsideWindow(const zox::Topology& body, const SmallFeature& feature, const Validator::SizeWindow& window) {
  return std::ranges::all_of(CollectFeatureLoops(body, feature),
                             [&](std::uint32_t loop) { return window.Contains(zox::GetLoopPerimeter(body, loop)); });
}
}  // namespace

bool KVxShrinkWrapFeatureValidator::IsValidFeature(const zox::Topology& body, const SmallFeature& feature) const {
  // The first entry of a type counts, so setting the same type again later has no effect. A type
  // without an entry is refused.
  const auto info = std::ranges::find(infos_, feature.kind, &FilterFeatureInfo::type);
  if (info == infos_.end() || (!feature.isCut && !feature.IsBlend())) return false;
  if (!info->window) return true;
  if (feature.IsBlend()) return info->window->Contains(std::max(feature.size, feature.other));
  // The size of a hole is its radius, but the window is in diameters: limits of 1 to 3 let a
  // radius of 1.5 pass.
  if (feature.kind == SmallFeature::Hole) return info->window->Contains(2 * feature.size);
  return AreLoopsInsideWindow(body, feature, *info->window);
}

Window GetHoleWindow(const ShrinkWrapOptions& options) {
  const ShrinkWrapOptions::Limit& holes = options.holes;
  if (holes.isAnySize) return {};
  // Widened at both ends, so that holes of exactly the least or the most diameter pass.
  return Validator::SizeWindow{holes.least - zox::get_resabs(), holes.most + zox::get_resabs()};
}

void ApplySizeWindows(const ShrinkWrapOptions& options, Validator& validator) {
  if (options.holes.isOn) validator.SetFeatureInfo(SmallFeature::Hole, GetHoleWindow(options));
  if (options.rounds.isOn) validator.SetFeatureInfo(SmallFeature::Round, WindowUpTo(options.rounds));
  if (options.chamfers.isOn) validator.SetFeatureInfo(SmallFeature::Chamfer, WindowUpTo(options.chamfers));
  if (!options.cutLoops.isOn) return;
  for (const Validator::EFeatureType type : kCutLoopTypes) validator.SetFeatureInfo(type, WindowUpTo(options.cutLoops));
}

void SetMeasureFilter(std::uint32_t kindBits, bool includeHoles, Validator& validator) {
  using Util = IFxShrinkWrapUtil;
  // The order decides when several bits are set: a hole comes before a round, a round before a
  // chamfer, and cut loops come last. No windows are set, so any size passes.
  if (kindBits & Util::kOneHole) return validator.SetFeatureInfo(SmallFeature::Hole);
  if (kindBits & Util::kOneRound) return validator.SetFeatureInfo(SmallFeature::Round);
  if (kindBits & Util::kOneChamfer) return validator.SetFeatureInfo(SmallFeature::Chamfer);
  if (!(kindBits & Util::kOneCutLoop)) return;
  for (const Validator::EFeatureType type : kCutLoopTypes) validator.SetFeatureInfo(type);
  if (includeHoles) validator.SetFeatureInfo(SmallFeature::Hole);
}
