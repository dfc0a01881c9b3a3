#include "zo/loft/PairHoles.h"

#include <algorithm>

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\loft\\PairHoles"};

// The place of a hole in its outline, told by the start of that and by the point a quarter of the way round it, which
// lie alike on all sections
gp_XY PlaceIn(const Outline& outline, const Topology& hole) {
  const gp_Pnt centre = outline.Centre();
  const gp_Vec start(centre, outline.At(0)), side(centre, outline.At(outline.Length() / 4));
  return SharesOf(gp_Vec(centre, Outline(hole).Centre()), start, side);
}

}  // namespace

HWxResult PairHoles(const LoftForm& form, const Lofting& outlines, std::vector<LoftForm>& holes) {
  const auto hasWire = [](const LoftSection& section) { return section.wire != nullptr; };
  const std::size_t count = std::ranges::find_if(form.sections, hasWire)->holes.size();
  LoftForm alone{form.sections, {}, form.path, {}, {}, form.isClosed, form.mergesFaces};
  for (LoftSection& section : alone.sections) section.holes.clear();
  holes.assign(count, alone);
  std::vector<gp_XY> last;  // where the holes were on the section before
  for (std::size_t i = 0; i < form.sections.size(); ++i) {
    std::vector<TopologyPtr> wires = form.sections[i].holes;
    if (!form.sections[i].wire) continue;
    if (wires.size() != count) return Fail(E_LoftSections, 36);
    std::vector<gp_XY> places;
    for (std::size_t hole = 0; hole < count; ++hole) {
      const auto apart = [&](const TopologyPtr& wire) {
        const gp_XY place = PlaceIn(*outlines.Sections()[i].outline, *wire);
        return last.empty() ? 0 : (place - last[hole]).SquareModulus();
      };
      const auto nearest = std::ranges::min_element(wires, {}, apart);
      places.push_back(PlaceIn(*outlines.Sections()[i].outline, **nearest));
      holes[hole].sections[i].wire = *nearest;
      wires.erase(nearest);
    }
    last = places;
  }
  // Rails and areas lead the outlines alone.
  const bool isLed = !form.rails.empty() || !form.areas.empty();
  return count > 0 && (isLed || form.isSheet) ? Fail(E_LoftSections, 53) : HWxResult();
}

}  // namespace zox
