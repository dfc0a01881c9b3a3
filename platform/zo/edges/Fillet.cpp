/*
 * Rounds sets of edges by handing them to BreakEdges with a Rounding, which supplies what is
 * special to fillets: the kernel operation, its reach, its section and the last step for even
 * ones. Sets with impossible radii or places are refused before anything is built. A set has the
 * same index in `edges`, in `sets_` and in the calls of the breaker, so the order must stay as
 * given. Rounding only refers to the caller's sets, which must outlive it.
 */
#include "zo/edges/Fillet.h"

#include <BRepFilletAPI_MakeFillet.hxx>
#include <TColgp_Array1OfPnt2d.hxx>
#include <TopExp.hxx>
#include <algorithm>
#include <cmath>

#include "zo/body/Reach.h"
#include "zo/edges/BreakEdges.h"
#include "zo/edges/EvenBand.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Fillet"};

double GreatestRadius(const FilletEdges& set) {
  double greatest = set.radius;
  for (const RadiusAt& at : set.radii) greatest = std::max(greatest, at.radius);
  return greatest;
}

double LeastRadius(std::span<const FilletEdges> sets) {
  double least = kFarthest;
  for (const FilletEdges& set : sets) {
    // Where radii are given the single radius is left out: it is 0 unless set, and would win.
    if (set.radii.empty()) least = std::min(least, set.radius);
    for (const RadiusAt& at : set.radii) least = std::min(least, at.radius);
  }
  return least;
}

// The radius at a share of the way. It changes evenly, and stands still at each of the places.
double RadiusAlong(const std::vector<RadiusAt>& radii, double share) {
  // Finds the first place beyond the share. The one before it is at or below the share, so the
  // divisor below is above zero.
  const auto after = std::ranges::upper_bound(radii, share, {}, &RadiusAt::share);
  if (after == radii.begin()) return radii.front().radius;
  if (after == radii.end()) return radii.back().radius;
  const RadiusAt& before = *(after - 1);
  const double t = (share - before.share) / (after->share - before.share);
  // The factor t * t * (3 - 2 * t) has no slope at 0 and 1. From radius 2 at share 0 to 4 at share
  // 1, a share of 0.25 gives 0.15625, thus 2.3125.
  return before.radius + (after->radius - before.radius) * t * t * (3 - 2 * t);
}

class Rounding : public EdgeBreaker {
 public:
  explicit Rounding(std::span<const FilletEdges> sets) : sets_(sets) {}

  std::unique_ptr<BRepFilletAPI_LocalOperation> On(const Topology& body,
                                                   std::span<const EdgePlaces> edges) const override {
    auto fillet = std::make_unique<BRepFilletAPI_MakeFillet>(body.Kernel().shape);
    SetPrecision(*fillet, LeastRadius(sets_));
    for (std::size_t set = 0; set < edges.size(); ++set) {
      for (const std::uint32_t place : edges[set]) {
        const TopoDS_Edge& edge = body.Kernel().edges[place];
        if (!sets_[set].radii.empty()) {
          AddChanging(edge, sets_[set].radii, 1 + kApart * static_cast<double>(set + 1), *fillet);
        } else if (IsNew(edge, edges.subspan(set, 1), body, *fillet)) {
          fillet->Add(sets_[set].radius, edge);
        }
      }
    }
    return fillet;
  }

  bool MayTake(std::size_t set, const Topology&, std::uint32_t) const override { return sets_[set].radii.empty(); }

  // How far from the edge the fillet meets a face, for faces that turn by the angle: radius 5
  // reaches 5 at 90° and 2.887 at 60°. With a changing radius the greatest one counts, so this is
  // an upper bound.
  double Reach(std::size_t set, double angle) const override {
    return GreatestRadius(sets_[set]) * std::tan(angle / 2);
  }

  std::optional<Section> SectionAt(std::size_t set, const Topology&, std::uint32_t, double angle) const override {
    const FilletEdges& edges = sets_[set];
    // A changing radius has no single section, and an even band is not an arc.
    if (!edges.radii.empty() || edges.isEven) return std::nullopt;
    const double reach = Reach(set, angle);
    return Section{{reach, reach}, edges.radius};
  }

  HWxResult Finish(FeatureName feature, std::size_t set, const std::vector<EntityName>& made,
                   TopologyPtr& body) const override {
    return sets_[set].isEven ? MakeBandEven(feature, made, sets_[set].radius, body) : HWxResult();
  }

 private:
  // Whether an edge isn't rounded yet with one of the same set: a second call would start a radius of its own.
  static bool IsNew(const TopoDS_Edge& edge, std::span<const EdgePlaces> set, const Topology& body,
                    BRepFilletAPI_MakeFillet& fillet) {
    const int chain = fillet.Contour(edge);
    // Contour gives 0 for an edge in no chain. If edges 4 and 7 go on smoothly in each other,
    // adding 4 takes 7 into its chain, and 7 is then not added again.
    if (chain == 0) return true;
    return std::ranges::none_of(set.front(), [&](std::uint32_t other) {
      const TopoDS_Edge& shape = body.Kernel().edges[other];
      return !shape.IsSame(edge) && fillet.Contour(shape) == chain;
    });
  }

  // The kernel may not find the corner of two fillets that reach it with the very same radius when one of them changes:
  // a factor keeps them apart.
  static constexpr double kApart = 1e-9;
  static void AddChanging(const TopoDS_Edge& edge, const std::vector<RadiusAt>& radii, double factor,
                          BRepFilletAPI_MakeFillet& fillet) {
    // Added without a radius, since the kernel first has to find the chain; each edge of it gets
    // its own law below.
    fillet.Add(edge);
    const int chain = fillet.Contour(edge);
    bool isBefore = true;
    for (int i = 1; i <= fillet.NbEdges(chain); ++i) {
      const bool isIt = fillet.Edge(chain, i).IsSame(edge);
      // Edges ahead of the picked one in the chain keep the radius at share 0 over their length,
      // those behind it the one at share 1.
      if (isIt) isBefore = false;
      // The radius is told at many points: the kernel's own laws are not even, and overshoot between few.
      constexpr int kPoints = 21;
      TColgp_Array1OfPnt2d law(1, kPoints);
      for (int p = 0; p < kPoints; ++p) {
        // Runs 0, 0.05, 0.1 and so on to 1, with both ends included.
        const double share = p / (kPoints - 1.0);
        law(p + 1) = {share, factor * RadiusAlong(radii, isIt ? share : isBefore ? 0 : 1)};
      }
      fillet.SetRadius(law, chain, i);
    }
  }

  std::span<const FilletEdges> sets_;
};

bool IsPossible(const FilletEdges& set) {
  if (set.radii.empty()) return IsLength(set.radius);
  const auto isPossible = [](const RadiusAt& at) { return at.share >= 0 && at.share <= 1 && IsLength(at.radius); };
  // Shares are measured along one edge, so radii go with exactly one. Comparing with less_equal
  // also refuses two equal shares, between which RadiusAlong would have no way to go.
  return set.edges.size() == 1 && std::ranges::all_of(set.radii, isPossible) &&
         std::ranges::is_sorted(set.radii, std::ranges::less_equal(), &RadiusAt::share);
}

}  // namespace

HWxResult Fillet(FeatureName feature, const Topology& body, std::span<const FilletEdges> sets, TopologyPtr& rounded) {
  if (!std::ranges::all_of(sets, IsPossible)) return Fail(E_BadInput, 99);
  std::vector<EdgePlaces> edges;
  std::vector<EntityName> picked;
  for (const FilletEdges& set : sets) {
    edges.push_back(set.edges);
    picked.insert(picked.end(), set.names.begin(), set.names.end());
  }
  return BreakEdges(feature, body, std::move(edges), picked, Rounding(sets), rounded);
}

}  // namespace zox
