/*
 * Rounds edges with a constant radius or with one that changes along the edge. ComputeFillet reads
 * the rows of both kinds, and Take spreads the edges of each row over the bodies they belong to,
 * collecting them in one list of Rounded entries. Only when all rows are read is each body
 * filleted, once, with all its sets. The order of reading matters, since an edge stays with the
 * first set that claims it.
 */
#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateRow.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxValueState.h"
#include "zo/edges/Fillet.h"

using namespace QNxFilletState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeFillet"};
constexpr uint32_t E_NoEdges = 0xE00D0300, E_NoRadius = 0xE00D0301;

// A missing value reads as 0, which the check on a constant radius then rejects.
double ValueOf(const UloRef<QNxStateRow>& row, size_t position) {
  const auto value = row->State<QNxReal>(position);
  return value ? value->GetValue() : 0;
}

template <class Rows>
std::vector<UloRef<QNxStateRow>> RowsOf(const QNxFeatureStep& step, size_t position) {
  const auto rows = step.State<Rows>(position);
  return rows ? rows->template MembersOf<QNxStateRow>() : std::vector<UloRef<QNxStateRow>>();
}

// A body with its own share of the edges
struct Rounded {
  UloRef<QNxBody> body;
  zox::TopologyPtr shape;
  std::vector<zox::FilletEdges> sets;
};

HWxResult Take(QNxFeatureStep& step, const UloRef<QNxStateRow>& row, const zox::FilletEdges& form,
               std::vector<Rounded>& all) {
  std::vector<QNxFeatureStep::Place> places;
  HWX_TRY(step.FindByBody(row->State<QNxEdgeSet>(kEdges), places));
  for (const QNxFeatureStep::Place& place : places) {
    // A body gets one entry however many rows touch it, so that later rows can see which edges
    // earlier ones took.
    auto known = std::ranges::find(all, place.body, &Rounded::body);
    if (known == all.end()) known = all.insert(known, {place.body, place.shape, {}});
    // An edge that stands in two sets has the radius of the first, where the dialog shows it.
    zox::FilletEdges own = form;
    own.names = place.names;
    std::ranges::copy_if(place.entities, std::back_inserter(own.edges), [&](std::uint32_t edge) {
      return std::ranges::none_of(known->sets, [edge](const zox::FilletEdges& set) {
        return std::ranges::find(set.edges, edge) != set.edges.end();
      });
    });
    // If one row has edges 4 and 7 and the next has 7 and 9, the second set keeps only 9. A row
    // left with no edges adds no set, but that is no error: only a row for which no place is found
    // fails.
    if (!own.edges.empty()) known->sets.push_back(std::move(own));
  }
  return places.empty() ? Fail(E_NoEdges, 42) : HWxResult();
}

std::vector<zox::RadiusAt> RadiiOf(const UloRef<QNxStateRow>& row) {
  // Places are shares of the way along the edge, with 0 at the start and 1 at the end.
  std::vector<zox::RadiusAt> radii{{0, ValueOf(row, kStart)}, {1, ValueOf(row, kEnd)}};
  const auto between = row->State<QNxStateRowSet>(kBetween);
  for (const auto& one : between ? between->GetRows() : std::vector<UloRef<QNxStateRow>>()) {
    radii.push_back({ValueOf(one, kPlace), ValueOf(one, kRadiusThere)});
  }
  // Points between may be stored in any order. With radius 2 at the start, 4 at the end and 3 at
  // share 0.5, the list becomes (0, 2), (0.5, 3), (1, 4).
  std::ranges::sort(radii, {}, &zox::RadiusAt::share);
  return radii;
}
}  // namespace

HWxResult ComputeFillet(QNxFeatureStep& step) {
  std::vector<Rounded> all;
  for (const UloRef<QNxStateRow>& row : RowsOf<QNxEdgeRadSet>(step, kRadii)) {
    zox::FilletEdges form;
    form.radius = ValueOf(row, kRadius);
    // Written as a negation so that NaN fails along with zero and negative values.
    if (!(form.radius > 0)) return Fail(E_NoRadius, 61);
    const auto isSmooth = row->State<QNxBool>(kSmooth);
    form.isEven = isSmooth && isSmooth->GetValue();
    HWX_TRY(Take(step, row, form, all));
  }
  // These rows come after the constant ones, so an edge in both keeps its constant radius.
  for (const UloRef<QNxStateRow>& row : RowsOf<QNxEdgePointSet>(step, kChanging)) {
    zox::FilletEdges form;
    form.radii = RadiiOf(row);
    HWX_TRY(Take(step, row, form, all));
  }
  if (all.empty()) return Fail(E_NoEdges, 69);
  for (const Rounded& one : all) {
    zox::TopologyPtr rounded;
    // Edge numbers refer to the shape as it was found, so all sets of a body must go into a single
    // call. After a first fillet the numbers could no longer be relied on.
    HWX_TRY(zox::Fillet(step.Name(), *one.shape, one.sets, rounded));
    step.Leave(one.body, rounded);
  }
  return {};
}
