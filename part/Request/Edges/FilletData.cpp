/*
 * Carries the inputs of a fillet to and from a command line and the states of its feature. Edges
 * of constant radius and edges of changing radius are two lists, and a changing edge has a list of
 * its own for the radii in between. Keys and States walk the same nesting. On an edit, parameter
 * names link an item to the row that it changes.
 */
#include "Request/Edges/FilletData.h"

#include <algorithm>

#include "qn/feature/QNxStatePositions.h"
#include "qn/units/QNxReal.h"

using namespace QNxFilletState;

namespace {
constexpr HWxSource Fail{"Request\\FilletRequest"};
constexpr uint32_t kNoEdges = 0xE04BF2E2;

// An edit names the parameter by which it finds the row that it changes.
template <std::size_t Position>
constexpr auto kIsOf = [](const auto& item, const QNxStateRow& row) {
  // An item without a name matches no row. An item named "rim" matches the row whose parameter at
  // this position is called "rim", wherever that row stands in the list.
  const auto parameter = row.State<QNxReal>(Position);
  return parameter && !item.name.empty() && parameter->GetName() == item.name;
};

// A list that lines lack when nothing is in it
template <class Items, class Pass>
void ListIfAny(YLxLine& line, const wchar_t* countKey, Items& items, Pass pass, const wchar_t* between = L"") {
  // Reading has no items to go by yet, so it looks for the count key instead. Writing leaves out
  // the key of an empty list, and reading takes a missing key as no list.
  if (line.IsReading() ? line.Has(countKey) : !items.empty()) line.List(countKey, items, pass, between);
}
}  // namespace

std::vector<std::size_t> FilletData::GetFamilyParameters() const { return {kRadii, kChanging}; }

void FilletData::Keys(YLxLine& line, bool creates) {
  line.List(L"Radii", radii_, [&](FilletSet& set, YLxLine& own) {
    own(L"Edges", set.edges);
    own(L"Radius", set.radius);
    own.Later(L"Smooth", set.isSmooth);
    // A new fillet has no parameters yet that could be named, so names are passed only for edits.
    if (!creates) own.Later(L"RadiusName", set.name);
  });
  ListIfAny(line, L"Changing", changing_, [&](ChangingFillet& one, YLxLine& own) {
    own(L"Edge", one.edge);
    own(L"Start", one.start);
    own(L"End", one.end);
    if (!creates) own.Later(L"StartName", one.name);
    ListIfAny(
        own, L"Between", one.between,
        [&](ChangingFillet::Between& at, YLxLine& inner) {
          inner(L"Place", at.place);
          inner(L"There", at.radius);
          if (!creates) inner.Later(L"ThereName", at.name);
        },
        L"_");
  });
}

void FilletData::States(FeatureStates& states) {
  // These point into the two lists, so they must be used before the Rows calls below, which may
  // resize the lists on reading.
  std::vector<const PickList*> picks;
  for (const FilletSet& set : radii_) picks.push_back(&set.edges);
  for (const ChangingFillet& one : changing_) picks.push_back(&one.edge);
  const auto isEmpty = [](const PickList* edges) { return edges->IsEmpty(); };
  // One item without edges refuses the whole fillet, even if others have some. Either list may be
  // empty, but not both.
  if (!states.IsReading() && (picks.empty() || std::ranges::any_of(picks, isEmpty))) {
    return states.Try(Fail(kNoEdges, 57));
  }
  states.BodiesOf(kBodies, picks);
  // The radius also passes the name by which kIsOf finds the row. Changing edges use the start
  // radius for this, and the places between use the radius there.
  states.Rows<QNxEdgeRadSet>(kRadii, radii_, kIsOf<kRadius>, [](FilletSet& set, FeatureStates& own) {
    own.Edges(kEdges, set.edges);
    own.Parameter(kRadius, set.radius, QNxUnitMeter(), &set.name);
    own.Value<QNxBool>(kSmooth, set.isSmooth);
  });
  states.Rows<QNxEdgePointSet>(kChanging, changing_, kIsOf<kStart>, [](ChangingFillet& one, FeatureStates& own) {
    own.Edges(kEdge, one.edge);
    own.Parameter(kStart, one.start, QNxUnitMeter(), &one.name);
    own.Parameter(kEnd, one.end, QNxUnitMeter());
    own.Rows(kBetween, one.between, kIsOf<kRadiusThere>, [](ChangingFillet::Between& at, FeatureStates& inner) {
      inner.Parameter(kPlace, at.place, QNxUnitConstant());
      inner.Parameter(kRadiusThere, at.radius, QNxUnitMeter(), &at.name);
    });
  });
  states.Dimensions(kDimensions, {kRadii, kChanging});
}
