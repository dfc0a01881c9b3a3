/*
 * Breaks straight edges between planes by Boolean operations: a solid wedge is built for each line
 * of edges, then those at convex edges are subtracted and those at concave ones united with the
 * body. One Prisms object goes through all steps and gathers the wedges, the names of the new
 * faces and the expected change of volume. The cut must come before the search for bosses, which
 * goes by the faces that the cut leaves, and the final check needs all that was gathered before.
 * An edge that doesn't suit makes the whole call fail, and `broken` is set only after the check.
 */
#include "zo/edges/EdgePrisms.h"

#include <BRepPrimAPI_MakePrism.hxx>
#include <BRep_Tool.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "wrg/WrgMatrix3d.h"
#include "zo/body/EdgeFrame.h"
#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/cut/Operations.h"
#include "zo/names/Naming.h"
#include "zo/simplify/Pockets.h"
#include "zo/surface/Strips.h"
#include "zo/sweep/Profiles.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\EdgePrisms"};

// The prisms to add and to take away, by the way in which the faces beside their edges meet
struct Prisms {
  struct Prism {
    TopologyPtr shape;
    std::uint32_t face;                  // the new one
    std::array<std::uint32_t, 2> sides;  // on the faces beside the edge
    double reach;                        // from the edge
  };
  std::vector<Prism> convex, concave;
  std::vector<EntityName> names;  // of the new faces, as they go into the body
  double volume = 0;              // that the body is to gain
};

WrgVector3d ToWrg(const gp_Vec& v) { return {v.X(), v.Y(), v.Z()}; }

// Sorts edges into lines: what only touches an edge has parted it, and its prism must not end there.
std::vector<EdgePlaces> LinesOf(FeatureName feature, const Topology& body, const EdgePlaces& edges) {
  // Edges belong to one line if they share a vertex and their new faces would have the same name.
  // The line grows while it is walked, so that pieces are found which touch only a later piece;
  // hence the loop by index, as inserting may move the elements.
  std::vector<EdgePlaces> lines;
  EdgePlaces left = edges;
  const auto goesOn = [&](std::uint32_t a, std::uint32_t b) {
    const Edge &one = body.Edges()[a], &other = body.Edges()[b];
    const bool meet =
        one.start == other.start || one.start == other.end || one.end == other.start || one.end == other.end;
    return meet && NameOfBroken(feature, body, a) == NameOfBroken(feature, body, b);
  };
  while (!left.empty()) {
    EdgePlaces& line = lines.emplace_back(1, left.front());
    left.erase(left.begin());
    for (std::size_t i = 0; i < line.size(); ++i) {
      const auto next = std::ranges::stable_partition(left, [&](std::uint32_t edge) { return !goesOn(line[i], edge); });
      line.insert(line.end(), next.begin(), next.end());
      left.erase(next.begin(), next.end());
    }
  }
  return lines;
}

// Makes the way along the first edge of a line as long as the whole line.
void Lengthen(const Topology& body, const EdgePlaces& line, gp_Pnt& start, gp_Vec& way) {
  // Positions are measured in lengths of the first edge, which itself runs from 0 to 1. If it is
  // 10 long and the line goes on 5 before it and 15 behind it, they end at -0.5 and 2.5: the start
  // moves back by 5 and the way becomes 30 long.
  double first = 0, last = 1;
  for (const std::uint32_t edge : line) {
    for (const std::uint32_t corner : {body.Edges()[edge].start, body.Edges()[edge].end}) {
      const double at = gp_Vec(start, BRep_Tool::Pnt(body.Kernel().vertices[corner])).Dot(way) / way.SquareMagnitude();
      first = std::min(first, at);
      last = std::max(last, at);
    }
  }
  // The start has to move first, while `way` still has the length in which `first` is measured.
  start.Translate(way * first);
  way *= last - first;
}

// Builds the wedge for one line and books it as convex or concave. Angle, section and names come
// from the first edge alone; the other edges only make it longer.
HWxResult AddPrism(FeatureName feature, const Topology& body, const EdgePlaces& line, std::size_t set,
                   const EdgeBreaker& breaker, Prisms& prisms) {
  const std::uint32_t edge = line.front();
  const Coedge& use = body.Coedges()[body.Edges()[edge].coedge];
  if (body.Edges()[edge].kind != CurveKind::Line || use.partner == kNoIndex) return Fail(E_EdgeTooWide, 34);
  const std::uint32_t faces[] = {body.Links()->FaceOf(use), body.Links()->FaceOf(body.Coedges()[use.partner])};
  if (body.Faces()[faces[0]].kind != SurfaceKind::Plane || body.Faces()[faces[1]].kind != SurfaceKind::Plane) {
    return Fail(E_EdgeTooWide, 37);
  }
  Meeting meeting;
  WrgPoint3d at;
  WrgVector3d along, on[2];  // from the edge over each face
  HWX_TRY(KernelCall([&]() -> HWxResult {
    meeting = MeetingAt(body, edge);
    for (const int side : {0, 1}) {
      const EdgeFrame start(EdgeInFace(body, {edge, faces[side]}), body.Kernel().faces[faces[side]], 0);
      const EdgeFrame end(EdgeInFace(body, {edge, faces[side]}), body.Kernel().faces[faces[side]], 1);
      gp_Pnt begin = start.point;
      gp_Vec way(begin, end.point);
      Lengthen(body, line, begin, way);
      at = {begin.X(), begin.Y(), begin.Z()};
      along = ToWrg(way);
      on[side] = ToWrg(-start.out);
    }
    return {};
  }));
  const std::optional<EdgeBreaker::Section> section = breaker.SectionAt(set, body, edge, meeting.angle);
  if (!section || meeting.kind == EMeeting::Smooth) return Fail(E_EdgeTooWide, 54);

  enum ESide : std::uint64_t { kFirst = 1, kSecond, kNew };
  // The normals enclose meeting.angle, so the directions over the two faces enclose the rest of a
  // half turn. For normals 60 degrees apart and a reach of 2, that is 120 degrees, and `second`
  // lies at (-1, 1.73).
  const double between = std::numbers::pi - meeting.angle;
  const WrgPoint2d first(section->reach[0], 0),
      second(section->reach[1] * std::cos(between), section->reach[1] * std::sin(between));
  // The section has its corner on the edge and its first side on the x axis. An arc has its centre
  // straight above `first`, at the height of the radius, so it touches the first face there. At a
  // right angle with radius 3, the centre is (3, 3) and the arc runs from (0, 3) to (3, 0).
  const PlaneCurve curves[] = {
      {kFirst, {}, first},
      {kNew, second, first, section->radius > 0, {section->reach[0], section->radius}},
      {kSecond, second, {}},
  };
  // Taken from the two directions and not from `along`, so that the second face lies on the side
  // of positive y, as `second` assumes.
  const WrgVector3d axis = on[0].cross(on[1]).normal();
  const FeatureName own = Mix(feature, body.Edges()[edge].name);
  TopologyPtr wire, prism;
  HWX_TRY(MakeWire(own, curves, WrgMatrix3d(at, on[0], axis.cross(on[0]), axis), wire));
  HWX_TRY(Extrude(own, {&wire, 1}, along, 0, prism));
  constexpr auto kEdge = static_cast<std::uint64_t>(EntityKind::Edge);
  const EntityName name = NameOfBroken(feature, body, edge);
  // Gives the new face the name that it is to have in the body. The two sides keep the names from
  // the extrusion, by which they are found below.
  prism = WithNames(*prism, {{Mix(own, Mix(own, kNew, kEdge), kEdge), name}});
  Measures measures;
  HWX_TRY(Measure(*prism, measures));
  const bool isConvex = meeting.kind == EMeeting::Convex;
  const auto sideOf = [&](ESide side) { return prism->Find(EntityKind::Face, Mix(own, Mix(own, side, kEdge), kEdge)); };
  (isConvex ? prisms.convex : prisms.concave)
      .push_back({prism,
                  prism->Find(EntityKind::Face, name),
                  {sideOf(kFirst), sideOf(kSecond)},
                  std::max(section->reach[0], section->reach[1])});
  // A sum over single wedges: where two overlap, it is more than the body really changes, and
  // IsBroken then refuses the result.
  prisms.volume += isConvex ? -measures.volume : measures.volume;
  return {};
}

// Edges between the same two faces, as at the ends of a fork, give faces of one name: they are told apart beforehand.
HWxResult Take(FeatureName feature, EBoolean operation, const std::vector<Prisms::Prism>& taken,
               std::vector<EntityName>& names, TopologyPtr& made) {
  if (taken.empty()) return {};
  std::vector<TopologyPtr> tools;
  for (const Prisms::Prism& prism : taken) tools.push_back(prism.shape);
  tools = WithDistinctNames(feature, *made, tools);
  // The names are taken after they were made distinct, since IsBroken looks for them in the
  // finished body.
  for (std::size_t i = 0; i < tools.size(); ++i) names.push_back(tools[i]->Faces()[taken[i].face].name);
  return Combine(feature, operation, *made, tools, made);
}

// Has bosses stand on the new faces, where they would hang over them: makes the space below solid again.
HWxResult LetBossesStand(FeatureName feature, Prisms& prisms, TopologyPtr& made) {
  // The sides of a wedge lie on the faces beside the edge, so the cut leaves a face from such a
  // side where something stood on it. That face is the base from which a column is built.
  const TopologyPtr cut = made;
  std::vector<TopologyPtr> all, feet;
  for (const Prisms::Prism& prism : prisms.convex) all.push_back(prism.shape);
  for (std::size_t face = 0; face < cut->Faces().size(); ++face) {
    const EntityName name = cut->Faces()[face].name;
    const auto isOn = [&](const Prisms::Prism& prism) {
      const auto isSide = [&](std::uint32_t side) { return cut->ComesFrom(name, prism.shape->Faces()[side].name); };
      return std::ranges::any_of(prism.sides, isSide);
    };
    const auto prism = std::ranges::find_if(prisms.convex, isOn);
    if (prism == prisms.convex.end()) continue;
    TopologyPtr below;
    HWX_TRY(KernelCall([&] {
      const TopoDS_Face& base = cut->Kernel().faces[face];
      // The normal leads out of the material into the space that was cut away. `reach` is the
      // larger of the two distances, and no point of the wedge lies deeper below its side than
      // that.
      const TopoDS_Shape column = BRepPrimAPI_MakePrism(base, MiddleOf(base).normal * prism->reach).Shape();
      return Naming(Mix(feature, name)).Publish(column, below);
    }));
    // Only the part of the column within the wedges is kept, so the foot ends at the new face.
    HWX_TRY(Combine(feature, EBoolean::Intersect, *below, all, below));
    Measures measures;
    HWX_TRY(Measure(*below, measures));
    // The foot gives back some of what was booked as lost: with -10 for the wedge and a foot of 2,
    // the body is to change by -8.
    prisms.volume += measures.volume;
    feet.push_back(below);
  }
  return feet.empty() ? HWxResult() : Combine(feature, EBoolean::Unite, *made, feet, made);
}

// The prisms fitted: no more and no less has changed, and no other side of them is left.
bool IsBroken(const Topology& body, const Prisms& prisms, const Topology& made) {
  Measures before, after;
  if (!Measure(body, before).IsOk() || !Measure(made, after).IsOk()) return false;
  const auto isKnown = [&](const Face& face) {
    const auto isIt = [&](EntityName name) { return made.ComesFrom(face.name, name); };
    return std::ranges::any_of(prisms.names, isIt) || std::ranges::any_of(body.Faces(), isIt, &Face::name);
  };
  // Less than a millionth of the expected change may be missing, or 1e-6 where that change is
  // below 1. For a change of 250, this allows 0.00025.
  const double off = after.volume - before.volume - prisms.volume;
  return made.IsSolid() && std::abs(off) < 1e-6 * std::max(1.0, std::abs(prisms.volume)) &&
         std::ranges::all_of(made.Faces(), isKnown);
}

}  // namespace

HWxResult BreakByPrisms(FeatureName feature, const Topology& body, std::span<const EdgePlaces> edges,
                        const EdgeBreaker& breaker, TopologyPtr& broken) {
  Prisms prisms;
  for (std::size_t set = 0; set < edges.size(); ++set) {
    for (const EdgePlaces& line : LinesOf(feature, body, edges[set])) {
      HWX_TRY(AddPrism(feature, body, line, set, breaker, prisms));
    }
  }
  TopologyPtr made = std::make_shared<const Topology>(body, body.SharedKernel(), body.SharedMarks());
  HWX_TRY(Take(feature, EBoolean::Subtract, prisms.convex, prisms.names, made));
  HWX_TRY(LetBossesStand(feature, prisms, made));
  HWX_TRY(Take(feature, EBoolean::Unite, prisms.concave, prisms.names, made));
  if (!IsBroken(body, prisms, *made)) return Fail(E_EdgeTooWide, 106);
  broken = std::move(made);
  return {};
}

}  // namespace zox
