/*
 * Finds the faces that make up a pocket or boss, and moves such parts off a body and back onto it
 * by boolean operations. TakeAside subtracts the body from its healed form to get the pockets, and
 * the healed form from the body to get the bosses. PutBack does the reverse on a healed body, so
 * it needs a SetAside that TakeAside has filled without failing.
 */
#include "zo/simplify/Pockets.h"

#include <algorithm>
#include <cmath>

#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/cut/Operations.h"
#include "zo/surface/Strips.h"

namespace zox {
namespace {
constexpr HWxSource Fail{"zo\\Pockets"};
}

std::vector<std::uint32_t> PartWithin(const Topology& body, std::uint32_t face, EMeeting rim,
                                      const std::vector<bool>& stays) {
  std::vector<std::uint32_t> part{face};
  // The part grows while it is walked, so the loop goes by index: push_back may move the elements.
  for (std::size_t i = 0; i < part.size(); ++i) {
    if (stays[part[i]]) return {};
    for (const Border& border : BordersOf(body, part[i])) {
      const bool isIn = std::ranges::find(part, border.face) != part.end();
      if (!isIn && MeetingAt(body, border.edge).kind != rim) part.push_back(border.face);
    }
  }
  return part;
}

HWxResult TakeAside(FeatureName feature, const Topology& body, const Topology& healed, SetAside& parts) {
  constexpr std::uint64_t kSkin = 1;
  parts.skin = Mix(feature, kSkin);
  const TopologyPtr whole = std::make_shared<const Topology>(body, body.SharedKernel(), body.SharedMarks());
  const TopologyPtr skin = Renamed(healed, parts.skin);
  HWX_TRY(Combine(feature, EBoolean::Subtract, *skin, {&whole, 1}, parts.pockets));
  HWX_TRY(Combine(feature, EBoolean::Subtract, body, {&skin, 1}, parts.bosses));
  // The volumes are compared, for the kernel may lose a piece and not tell.
  const Topology* all[] = {&body, parts.pockets.get(), &healed, parts.bosses.get()};
  Measures measures[std::size(all)];
  for (std::size_t i = 0; i < std::size(all); ++i) HWX_TRY(Measure(*all[i], measures[i]));
  // Both sums are the volume of body and healed body together: a body of 100 with a pocket of 10
  // and a boss of 5 heals to 105, and 100 + 10 equals 105 + 5.
  const double before = measures[0].volume + measures[1].volume, after = measures[2].volume + measures[3].volume;
  return std::abs(after - before) > 1e-5 ? Fail(E_InvalidResult, 69) : HWxResult();
}

HWxResult PutBack(FeatureName feature, const Topology& healed, const SetAside& parts, TopologyPtr& whole) {
  TopologyPtr made = std::make_shared<const Topology>(healed, healed.SharedKernel(), healed.SharedMarks());
  if (!parts.bosses->Faces().empty()) HWX_TRY(Combine(feature, EBoolean::Unite, *made, {&parts.bosses, 1}, made));
  if (!parts.pockets->Faces().empty()) HWX_TRY(Combine(feature, EBoolean::Subtract, *made, {&parts.pockets, 1}, made));
  // Set last, so that a failed step leaves whole as it was.
  whole = std::move(made);
  return {};
}

}  // namespace zox
