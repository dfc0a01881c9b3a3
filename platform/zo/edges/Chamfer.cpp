#include "zo/edges/Chamfer.h"

#include <BRepFilletAPI_MakeChamfer.hxx>
#include <algorithm>
#include <cmath>
#include <numbers>

#include "zo/body/Meeting.h"
#include "zo/body/Reach.h"
#include "zo/edges/BreakEdges.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Chamfer"};

// Whether an edge ends in a corner in which all others are convex while it is concave, or the other way round.
bool IsOddAtEnd(const Topology& body, std::uint32_t edge) {
  const EMeeting kind = MeetingAt(body, edge).kind;
  const TopologyLinks& links = *body.Links();
  const auto isOdd = [&](std::uint32_t vertex) {
    std::size_t others = 0;
    for (const Coedge& use : body.Coedges()) {
      if (use.edge == edge || use.partner == kNoIndex || links.StartOf(use) != vertex) continue;
      const EMeeting other = MeetingAt(body, use.edge).kind;
      if (other == kind) return false;
      others += other == EMeeting::Smooth ? 0 : 1;
    }
    return others > 1;
  };
  return kind != EMeeting::Smooth && (isOdd(body.Edges()[edge].start) || isOdd(body.Edges()[edge].end));
}

class Bevelling : public EdgeBreaker {
 public:
  explicit Bevelling(std::span<const ChamferEdges> sets) : sets_(sets) {}

  std::unique_ptr<BRepFilletAPI_LocalOperation> On(const Topology& body,
                                                   std::span<const EdgePlaces> edges) const override {
    auto chamfer = std::make_unique<BRepFilletAPI_MakeChamfer>(body.Kernel().shape);
    for (std::size_t i = 0; i < edges.size(); ++i) {
      const ChamferEdges& set = sets_[i];
      for (const std::uint32_t place : edges[i]) {
        const TopoDS_Edge& edge = body.Kernel().edges[place];
        const double apart = IsOddAtEnd(body, place) ? kApart : 0;
        if (chamfer->Contour(edge) != 0) continue;
        if (set.face == 0) {
          chamfer->Add(set.distance + apart, edge);
          continue;
        }
        const std::uint32_t side = SideOf(body, place, set.face);
        if (side == kNoIndex) continue;  // the edge has no chain then
        const TopoDS_Face& face = body.Kernel().faces[side];
        if (set.angle > 0) {
          chamfer->AddDA(set.distance + apart, set.angle, edge, face);
        } else {
          chamfer->Add(set.distance + apart, (set.other > 0 ? set.other : set.distance) + apart, edge, face);
        }
      }
    }
    return chamfer;
  }

  bool MayTake(std::size_t set, const Topology& body, std::uint32_t edge) const override {
    return sets_[set].face == 0 || SideOf(body, edge, sets_[set].face) != kNoIndex;
  }

  double Reach(std::size_t set, double angle) const override {
    return std::max(sets_[set].distance, OtherDistance(sets_[set], angle));
  }

  std::optional<Section> SectionAt(std::size_t set, const Topology& body, std::uint32_t edge,
                                   double angle) const override {
    const ChamferEdges& edges = sets_[set];
    const double other = OtherDistance(edges, angle);
    if (other == 0) return std::nullopt;
    const std::uint32_t first = body.Links()->FaceOf(body.Coedges()[body.Edges()[edge].coedge]);
    const std::uint32_t side = edges.face == 0 ? first : SideOf(body, edge, edges.face);
    if (side == kNoIndex) return std::nullopt;
    return side == first ? Section{{edges.distance, other}} : Section{{other, edges.distance}};
  }

 private:
  // In a corner where one edge is convex and the others are concave, or the other way round, the kernel often bevels
  // one that wasn't picked if all have the very same distance.
  static constexpr double kApart = 1e-9;

  // The distance on the face that wasn't picked; 0: the angle misses it.
  static double OtherDistance(const ChamferEdges& edges, double angle) {
    if (!(edges.angle > 0)) return edges.other > 0 ? edges.other : edges.distance;
    const double third = std::sin(angle - edges.angle);  // of the triangle that is cut off
    return third > 0 ? edges.distance * std::sin(edges.angle) / third : 0;
  }

  // The place of the face, or of a piece of it, beside the edge
  static std::uint32_t SideOf(const Topology& body, std::uint32_t edge, EntityName whole) {
    const Coedge& use = body.Coedges()[body.Edges()[edge].coedge];
    if (use.partner == kNoIndex) return kNoIndex;
    for (const Coedge* coedge : {&use, &body.Coedges()[use.partner]}) {
      const std::uint32_t face = body.Links()->FaceOf(*coedge);
      if (body.ComesFrom(body.Faces()[face].name, whole)) return face;
    }
    return kNoIndex;
  }

  std::span<const ChamferEdges> sets_;
};

bool IsPossible(const ChamferEdges& set) {
  const bool differs = set.other != 0 || set.angle != 0;
  return IsLength(set.distance) && (set.other == 0 || IsLength(set.other)) && set.angle >= 0 &&
         set.angle < std::numbers::pi && (!differs || set.face != 0);
}

}  // namespace

HWxResult Chamfer(FeatureName feature, const Topology& body, std::span<const ChamferEdges> sets,
                  TopologyPtr& bevelled) {
  if (!std::ranges::all_of(sets, IsPossible)) return Fail(E_BadInput, 78);
  std::vector<EdgePlaces> edges;
  std::vector<EntityName> picked;
  for (const ChamferEdges& set : sets) {
    edges.push_back(set.edges);
    picked.insert(picked.end(), set.names.begin(), set.names.end());
  }
  TopologyPtr made;  // `bevelled` may hold the body itself
  HWX_TRY(BreakEdges(feature, body, std::move(edges), picked, Bevelling(sets), made));
  Marks marks = made->GetMarks();
  for (const Vertex& corner : body.Vertices()) {
    const EntityName name = Mix(feature, corner.name, static_cast<std::uint64_t>(EntityKind::Vertex));
    const std::uint32_t face = made->Find(EntityKind::Face, name);
    if (face != kNoIndex) marks.Set({EntityKind::Face, face, Mark::Chamfer, L"Vertex", {}});
  }
  bevelled = made->WithMarks(std::move(marks));
  return {};
}

}  // namespace zox
