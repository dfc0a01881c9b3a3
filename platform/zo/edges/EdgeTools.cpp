#include "zo/edges/EdgeTools.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "wrg/WrgMatrix3d.h"
#include "zo/body/EdgeFrame.h"
#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/body/Meeting.h"
#include "zo/body/Parts.h"
#include "zo/body/Reach.h"
#include "zo/body/Touch.h"
#include "zo/cut/Operations.h"
#include "zo/cut/Pieces.h"
#include "zo/cut/Sheets.h"
#include "zo/cut/Split.h"
#include "zo/cut/WholeSurface.h"
#include "zo/names/Naming.h"
#include "zo/offset/OffsetBody.h"
#include "zo/offset/PlainSurface.h"
#include "zo/simplify/Pockets.h"
#include "zo/surface/Strips.h"
#include "zo/sweep/Profiles.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\EdgeTools"};

// The tools to add and to take away, by the way in which the faces beside their edges meet
struct Tools {
  struct Tool {
    TopologyPtr shape;
    std::uint32_t face;                  // the new one
    std::array<std::uint32_t, 2> sides;  // on the faces beside the edge
    double reach;                        // from the edge
    std::array<FaceDistance, 2> beside;  // how far it takes the faces beside the edge
    EdgePlaces line, crossed;            // its edges, and those whose tools it runs into at its ends
  };
  std::vector<Tool> convex, concave;
  std::vector<EntityName> names;  // of the new faces, as they go into the body
  double volume = 0;              // that the body is to gain
};

WrgVector3d ToWrg(const gp_Vec& v) { return {v.X(), v.Y(), v.Z()}; }
WrgPoint3d ToWrg(const gp_Pnt& p) { return {p.X(), p.Y(), p.Z()}; }

// Sorts edges into lines: what only touches an edge has parted it, and its tool must not end there.
std::vector<EdgePlaces> LinesOf(FeatureName feature, const Topology& body, const EdgePlaces& edges) {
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

// The way of a tool along the edges of a line: straight, or round an axis
class Way {
 public:
  Way(const Topology& body, const EdgePlaces& line) : curve_(body.Kernel().edges[line.front()]) {
    from_ = curve_.FirstParameter(), to_ = curve_.LastParameter();
    middle_ = (from_ + to_) / 2;
    for (const std::uint32_t edge : std::span(line).subspan(1)) {
      const BRepAdaptor_Curve next(body.Kernel().edges[edge]);
      const double length = next.LastParameter() - next.FirstParameter();
      const double start = ParameterOf(next.Value((next.FirstParameter() + next.LastParameter()) / 2)) - length / 2;
      const double gap = IsRound() ? std::remainder(start - to_, kTurn) : start - to_;
      (std::abs(gap) < kNearest ? to_ : from_) += std::abs(gap) < kNearest ? length : -length;
    }
  }

  bool IsRound() const { return curve_.GetType() == GeomAbs_Circle; }
  bool IsClosed() const { return IsRound() && to_ - from_ > kTurn - kNearest; }
  bool IsOnAxis(const gp_Pnt& point) const {
    return IsRound() && gp_Lin(curve_.Circle().Axis()).Distance(point) < kNearest;
  }
  gp_Pnt End(bool isLast) const { return curve_.Value(isLast ? to_ : from_); }
  gp_Pnt Middle() const { return curve_.Value(middle_); }  // of the first edge
  gp_Vec Out(bool isLast) const {                          // ahead at an end
    gp_Pnt point;
    gp_Vec along;
    curve_.D1(isLast ? to_ : from_, point, along);
    return along.Normalized() * (isLast ? 1 : -1);
  }
  // Goes on past an end, by this length also where a tool comes nearest to the axis.
  void Lengthen(bool isLast, double length, double reach) {
    if (IsRound()) length /= std::max(curve_.Circle().Radius() - reach, 0.1 * reach);
    isLast ? to_ += length : from_ -= length;
  }

  // From the middle of the first edge to the start
  gp_Trsf ToStart() const {
    gp_Trsf move;
    if (IsRound()) {
      move.SetRotation(curve_.Circle().Axis(), from_ - middle_);
    } else {
      move.SetTranslation(gp_Vec(curve_.Line().Direction()) * (from_ - middle_));
    }
    return move;
  }
  HWxResult Sweep(FeatureName feature, const TopologyPtr& wire, TopologyPtr& tool) const {
    if (!IsRound()) {
      return Extrude(feature, {&wire, 1}, ToWrg(gp_Vec(curve_.Line().Direction()) * (to_ - from_)), 0, tool);
    }
    const gp_Ax1 axis = curve_.Circle().Axis();
    const double angle = IsClosed() ? kTurn : to_ - from_;
    return Revolve(feature, {&wire, 1}, ToWrg(axis.Location()), ToWrg(gp_Vec(axis.Direction())), angle, tool);
  }

 private:
  static constexpr double kTurn = 2 * std::numbers::pi;

  double ParameterOf(const gp_Pnt& point) const {
    return IsRound() ? ElCLib::Parameter(curve_.Circle(), point) : ElCLib::Parameter(curve_.Line(), point);
  }

  BRepAdaptor_Curve curve_;
  double from_, to_, middle_;
};

// The end of a tool
struct End {
  std::uint32_t cutter = kNoIndex;  // the face that ends it, unless it ends right there as it is
  std::uint32_t corner = kNoIndex;  // another broken edge that begins there, with a bend
  std::optional<gp_Vec> mitre{};    // across the plane in which the tools of both meet, where they would part otherwise
};

// Finds out how the tools of two edges meet in a corner of a face. Within it they run into each other. Round it, as at
// the foot of a boss, they end where they meet, which is a plane when one is the other's image.
HWxResult FindMitre(const Topology& body, std::uint32_t edge, const gp_Pnt& at, End& end) {
  struct Side {
    gp_Vec ahead, into, normal;
  };
  const auto facesOf = [&](std::uint32_t one) {
    const Coedge& use = body.Coedges()[body.Edges()[one].coedge];
    return std::array{body.Links()->FaceOf(use), body.Links()->FaceOf(body.Coedges()[use.partner])};
  };
  const auto sideAt = [&](std::uint32_t one, std::uint32_t face) {
    const EdgeFrame start(EdgeInFace(body, one, face), body.Kernel().faces[face], 0);
    if (start.point.Distance(at) < kNearest) return Side{start.along, -start.out, start.normal};
    const EdgeFrame last(EdgeInFace(body, one, face), body.Kernel().faces[face], 1);
    return Side{-last.along, -last.out, last.normal};
  };
  if (MeetingAt(body, edge).kind != MeetingAt(body, end.corner).kind) return Fail(E_EdgeTooWide, 62);
  const std::array own = facesOf(edge), others = facesOf(end.corner);
  for (const int i : {0, 1}) {
    const auto common = std::ranges::find(others, own[i]);
    if (common == others.end()) continue;
    const Side one = sideAt(edge, *common), other = sideAt(end.corner, *common);
    if (one.into.Dot(other.ahead) > 0) return {};
    const gp_Vec across = (one.ahead - other.ahead).Normalized(), normal = sideAt(edge, own[1 - i]).normal,
                 image = normal - across * (2 * normal.Dot(across));
    const bool areStraight =
        body.Edges()[edge].kind == CurveKind::Line && body.Edges()[end.corner].kind == CurveKind::Line;
    if (!areStraight || image.Angle(sideAt(end.corner, others[common == others.begin()]).normal) > kSmoothCurves) break;
    end.mitre = across;
    return {};
  }
  return Fail(E_EdgeTooWide, 61);
}

// Lengthens the way to where the whole tool has passed what ends it.
HWxResult FindEnd(const Topology& body, const std::vector<EdgePlaces>& lines, const EdgePlaces& line, bool isLast,
                  double reach, Way& way, End& found) {
  const gp_Pnt end = way.End(isLast);
  const gp_Vec out = way.Out(isLast);
  const TopologyLinks& links = *body.Links();
  const auto isAt = [&](std::uint32_t vertex) {
    return BRep_Tool::Pnt(body.Kernel().vertices[vertex]).Distance(end) < kNearest;
  };
  const auto isBeside = [&](std::uint32_t face) {
    const Coedge& use = body.Coedges()[body.Edges()[line.front()].coedge];
    const EntityName name = WholeOf(body, body.Faces()[face].name);
    return name == WholeOf(body, body.Faces()[links.FaceOf(use)].name) ||
           name == WholeOf(body, body.Faces()[links.FaceOf(body.Coedges()[use.partner])].name);
  };
  // The wall of a boss may go on below the edge in a face of its own.
  const auto goesOn = [&](std::uint32_t face) {
    const auto surface = PlainSurface::Of(body.Kernel().faces[face]);
    return surface && std::abs(surface->HeightOf(way.Middle())) < kNearest;
  };
  double most = -1;
  std::uint32_t cutter = kNoIndex, last = line.front();
  for (const Coedge& use : body.Coedges()) {
    if (use.partner == kNoIndex || !isAt(links.StartOf(use))) continue;
    const std::uint32_t face = links.FaceOf(use);
    const EdgeFrame frame(EdgeInFace(body, use.edge, face), body.Kernel().faces[face], 0);
    const auto has = [&](const EdgePlaces& other) { return std::ranges::find(other, use.edge) != other.end(); };
    if (has(line)) {
      last = use.edge;
    } else if (std::ranges::any_of(lines, has)) {
      if (frame.along.Angle(out) < kSmoothCurves) return {};
      if (found.corner != kNoIndex) return Fail(E_EdgeTooWide, 63);  // the kernel makes a ball there
      found.corner = use.edge;
    }
    const double across = std::abs(frame.normal.Dot(out));
    if (!isBeside(face) && !goesOn(face) && across > most) most = across, cutter = face;
  }
  if (found.corner != kNoIndex) HWX_TRY(FindMitre(body, last, end, found));
  if (found.mitre) {
    const double sine = std::abs(found.mitre->Dot(out));
    way.Lengthen(isLast, reach * (1 + std::sqrt(1 - sine * sine) / sine), reach);
    return {};
  }
  constexpr double kFlattest = 0.2;  // a face that the tool would meet at a smaller angle takes too long a tool
  const bool isFlat = cutter != kNoIndex && body.Faces()[cutter].kind == SurfaceKind::Plane;
  // A boss as wide as its plate touches the sides of that, which leave less and less of the tool up to the end.
  if (cutter != kNoIndex && most < kSmoothCurves) {
    found.cutter = cutter;
    return {};
  }
  if (most < kFlattest) return Fail(E_EdgeTooWide, 68);
  if (isFlat && most > 1 - 1e-12) return {};
  found.cutter = cutter;
  way.Lengthen(isLast, 1.1 * reach * std::sqrt(1 - most * most) / most + (isFlat && !way.IsRound() ? 0 : reach), reach);
  return {};
}

// Takes off a tool what lies past its end. What ends the other one may have cut it there already.
HWxResult CutAt(FeatureName feature, const Topology& body, const End& end, const gp_Pnt& at, const gp_Pnt& past,
                const gp_Pnt& within, TopologyPtr& tool) {
  if (end.cutter == kNoIndex && !end.mitre) return {};
  TopologyPtr sheet, whole, parts[2];
  if (end.mitre) {
    HWX_TRY(PlaneSheet(feature, ToWrg(at), ToWrg(*end.mitre), BoxOf(*tool), whole));
  } else {
    HWX_TRY(FaceSheet(feature, body, end.cutter, sheet));
    HWX_TRY(WholeSurface(feature, *sheet, BoxOf(*tool), ToWrg(within), whole));
  }
  const HWxResult split = Split(feature, *tool, *whole, &parts[0], &parts[1]);
  if (!split.IsOk()) return split == E_NoEffect ? HWxResult() : split;
  const auto hasPoint = [](const gp_Pnt& point) {
    return [vertex = TopoDS_Vertex(BRepBuilderAPI_MakeVertex(point))](const TopologyPtr& part) {
      return Touch(vertex, part->Kernel().shape, kNearest);
    };
  };
  std::vector<TopologyPtr> lumps;
  for (const TopologyPtr& part : parts) HWX_TRY(Divide(*part, lumps));
  const auto left = std::ranges::find_if(lumps, hasPoint(within)), gone = std::ranges::find_if(lumps, hasPoint(past));
  if (left == lumps.end()) return Fail(E_EdgeTooWide, 90);
  if (lumps.size() == 2) {
    tool = *left;
    return {};
  }
  // The surface of a wall may meet a way round an axis twice.
  if (gone == lumps.end() || gone == left) return Fail(E_EdgeTooWide, 88);
  HWX_TRY(Combine(feature, EBoolean::Subtract, *tool, {&*gone, 1}, tool));
  return tool->Lumps().size() == 1 ? HWxResult() : Fail(E_EdgeTooWide, 89);
}

// Places where the new face of a tool meets one of its sides
std::vector<gp_Pnt> BorderOf(const Tools::Tool& tool, std::uint32_t side) {
  std::vector<gp_Pnt> points;
  for (const Border& border : BordersOf(*tool.shape, tool.face)) {
    if (border.face != side) continue;
    const BRepAdaptor_Curve curve(tool.shape->Kernel().edges[border.edge]);
    constexpr int kPoints = 32;
    for (int i = 0; i < kPoints; ++i) {
      points.push_back(curve.Value(std::lerp(curve.FirstParameter(), curve.LastParameter(), (i + 0.5) / kPoints)));
    }
  }
  return points;
}

// Whether the new face of a tool ends on a face beside the edge. That may go on below what stands there.
bool EndsOn(const Topology& body, std::uint32_t beside, const Tools::Tool& tool, std::uint32_t side) {
  bool isOn = false;
  for (const gp_Pnt& at : BorderOf(tool, side)) {
    const TopoDS_Vertex point = BRepBuilderAPI_MakeVertex(at);
    const bool isHere = Touch(point, body.Kernel().faces[beside], kNearest);
    isOn |= isHere;
    if (!isHere && !Touch(point, body.Kernel().shape, kNearest)) return false;
  }
  return isOn;
}

// Whether two tools take the same place of a face. Those that meet in a corner may.
bool Overlap(const Topology& body, const Tools::Tool& one, const Tools::Tool& other) {
  const auto meets = [&](std::uint32_t a) {
    return std::ranges::any_of(other.line, [&](std::uint32_t b) {
      const Edge &first = body.Edges()[a], &second = body.Edges()[b];
      return first.start == second.start || first.start == second.end || first.end == second.start ||
             first.end == second.end;
    });
  };
  if (std::ranges::any_of(one.line, meets)) return false;
  for (const int side : {0, 1}) {
    const auto same = std::ranges::find(other.beside, one.beside[side].face, &FaceDistance::face);
    if (same == other.beside.end()) continue;
    for (const gp_Pnt& at : BorderOf(one, one.sides[side])) {
      const TopoDS_Vertex point = BRepBuilderAPI_MakeVertex(at);
      const auto isNear = [&](std::uint32_t edge) {
        return Touch(point, body.Kernel().edges[edge], same->distance - kNearest);
      };
      if (std::ranges::any_of(other.line, isNear)) return true;
    }
  }
  return false;
}

HWxResult CheckApart(const Topology& body, const Tools& tools) {
  std::vector<const Tools::Tool*> all;
  for (const auto* kind : {&tools.convex, &tools.concave}) {
    for (const Tools::Tool& tool : *kind) {
      const auto overlaps = [&](const Tools::Tool* other) { return Overlap(body, tool, *other); };
      if (std::ranges::any_of(all, overlaps)) return Fail(E_EdgeTooWide, 107);
      all.push_back(&tool);
    }
  }
  return {};
}

// Whether a tool would also take an edge between the same faces that is to stay sharp: it has gone on past its end
// until there.
bool TakesOthers(FeatureName feature, const Topology& body, const std::vector<EdgePlaces>& lines, std::uint32_t edge,
                 const Topology& tool) {
  const EntityName name = NameOfBroken(feature, body, edge);
  for (std::uint32_t other = 0; other < body.Edges().size(); ++other) {
    const auto has = [&](const EdgePlaces& line) { return std::ranges::find(line, other) != line.end(); };
    if (std::ranges::any_of(lines, has) || NameOfBroken(feature, body, other) != name) continue;
    if (Touch(body.Kernel().edges[other], tool.Kernel().shape, kNearest)) return true;
  }
  return false;
}

bool IsPossible(const Topology& body, std::uint32_t edge, std::uint32_t face) {
  const SurfaceKind kind = body.Faces()[face].kind;
  const bool isRound = body.Edges()[edge].kind == CurveKind::Circle;
  return kind == SurfaceKind::Plane || (isRound && (kind == SurfaceKind::Cylinder || kind == SurfaceKind::Cone));
}

HWxResult AddTool(FeatureName feature, const Topology& body, const std::vector<EdgePlaces>& lines,
                  const EdgePlaces& line, std::size_t set, const EdgeBreaker& breaker, Tools& tools) {
  const std::uint32_t edge = line.front();
  const Coedge& use = body.Coedges()[body.Edges()[edge].coedge];
  const CurveKind kind = body.Edges()[edge].kind;
  if ((kind != CurveKind::Line && kind != CurveKind::Circle) || use.partner == kNoIndex) return Fail(E_EdgeTooWide, 34);
  const std::uint32_t faces[] = {body.Links()->FaceOf(use), body.Links()->FaceOf(body.Coedges()[use.partner])};
  if (!IsPossible(body, edge, faces[0]) || !IsPossible(body, edge, faces[1])) return Fail(E_EdgeTooWide, 37);
  const Meeting meeting = MeetingAt(body, edge);
  const std::optional<EdgeBreaker::Section> section = breaker.SectionAt(set, body, edge, meeting.angle);
  if (!section || meeting.kind == EMeeting::Smooth) return Fail(E_EdgeTooWide, 54);
  const double reach = std::max(section->reach[0], section->reach[1]);

  Way way(body, line);
  End ends[2];
  const gp_Pnt corners[] = {way.End(false), way.End(true)};
  EdgePlaces crossed;
  for (const bool isLast : {false, true}) {
    if (way.IsClosed()) break;
    HWX_TRY(FindEnd(body, lines, line, isLast, reach, way, ends[isLast]));
    if (!ends[isLast].mitre && ends[isLast].corner != kNoIndex) crossed.push_back(ends[isLast].corner);
  }
  gp_Pnt middle;
  gp_Vec into[2];  // from there over each face
  for (const int side : {0, 1}) {
    const EdgeFrame frame(EdgeInFace(body, edge, faces[side]), body.Kernel().faces[faces[side]], 0.5);
    middle = frame.point;
    into[side] = -frame.out;
  }

  enum ESide : std::uint64_t { kFirst = 1, kSecond, kNew };
  const double between = std::numbers::pi - meeting.angle;
  const WrgPoint2d first(section->reach[0], 0),
      second(section->reach[1] * std::cos(between), section->reach[1] * std::sin(between));
  const PlaneCurve curves[] = {
      {kFirst, {}, first},
      {kNew, second, first, section->radius > 0, {section->reach[0], section->radius}},
      {kSecond, second, {}},
  };
  const gp_Trsf toStart = way.ToStart();
  const WrgVector3d on = ToWrg(into[0].Transformed(toStart)),
                    axis = on.cross(ToWrg(into[1].Transformed(toStart))).normal();
  const WrgMatrix3d plane(ToWrg(middle.Transformed(toStart)), on, axis.cross(on), axis);
  const FeatureName own = Mix(feature, body.Edges()[edge].name);
  TopologyPtr wire, tool;
  HWX_TRY(MakeWire(own, curves, plane, wire));
  HWX_TRY(way.Sweep(own, wire, tool));
  for (const bool isLast : {false, true})
    HWX_TRY(CutAt(own, body, ends[isLast], corners[isLast], way.End(isLast), middle, tool));
  if (TakesOthers(feature, body, lines, edge, *tool)) return Fail(E_EdgeTooWide, 98);
  constexpr auto kEdge = static_cast<std::uint64_t>(EntityKind::Edge);
  const EntityName name = NameOfBroken(feature, body, edge);
  tool = WithNames(*tool, {{Mix(own, Mix(own, kNew, kEdge), kEdge), name}});
  const auto sideOf = [&](ESide side) { return tool->Find(EntityKind::Face, Mix(own, Mix(own, side, kEdge), kEdge)); };
  Tools::Tool& made = (meeting.kind == EMeeting::Convex ? tools.convex : tools.concave).emplace_back();
  const auto besideAt = [&](int side) { return FaceDistance{body.Faces()[faces[side]].name, section->reach[side]}; };
  made = {tool,   tool->Find(EntityKind::Face, name), {sideOf(kFirst), sideOf(kSecond)},
          reach,  {besideAt(0), besideAt(1)},         line,
          crossed};
  for (const int side : {0, 1}) {
    if (made.face == kNoIndex || made.sides[side] == kNoIndex) return Fail(E_EdgeTooWide, 96);
    const gp_Pnt end = middle.Translated(into[side] * section->reach[side]);
    if (!way.IsOnAxis(end) && !EndsOn(body, faces[side], made, made.sides[side])) return Fail(E_EdgeTooWide, 97);
  }
  return {};
}

// Edges between the same two faces, as at the ends of a fork, give faces of one name: they are told apart beforehand.
// Tools may reach into each other, and those that fill a concave edge into other parts of the body.
HWxResult Take(FeatureName feature, EBoolean operation, const std::vector<Tools::Tool>& taken, Tools& tools,
               TopologyPtr& made) {
  std::vector<TopologyPtr> shapes;
  for (const Tools::Tool& tool : taken) shapes.push_back(tool.shape);
  if (!shapes.empty()) shapes = WithDistinctNames(feature, *made, shapes);
  const TopologyPtr before = made;
  const auto count = [&](const TopologyPtr& shape, double sign) -> HWxResult {
    TopologyPtr common;
    HWX_TRY(Combine(feature, EBoolean::Intersect, *before, {&shape, 1}, common));
    Measures whole, within;
    HWX_TRY(Measure(*shape, whole));
    HWX_TRY(Measure(*common, within));
    tools.volume += sign * ((operation == EBoolean::Unite ? whole.volume : 0) - within.volume);
    return {};
  };
  for (std::size_t i = 0; i < shapes.size(); ++i) {
    tools.names.push_back(shapes[i]->Faces()[taken[i].face].name);
    // A round wall at which a tool ends goes on in a face of its own: the kernel doesn't always unite such.
    for (std::uint32_t face = 0; face < shapes[i]->Faces().size(); ++face) {
      const bool isSide = std::ranges::find(taken[i].sides, face) != taken[i].sides.end();
      if (!isSide && shapes[i]->Faces()[face].kind != SurfaceKind::Plane)
        tools.names.push_back(shapes[i]->Faces()[face].name);
    }
    HWX_TRY(count(shapes[i], 1));
    // What two tools share counts once in a corner. Elsewhere those that run into each other don't fit.
    for (std::size_t other = 0; other < i; ++other) {
      const auto isOther = [&](std::uint32_t edge) {
        return std::ranges::find(taken[other].line, edge) != taken[other].line.end();
      };
      if (std::ranges::none_of(taken[i].crossed, isOther)) continue;
      TopologyPtr shared;
      HWX_TRY(Combine(feature, EBoolean::Intersect, *shapes[i], {&shapes[other], 1}, shared));
      HWX_TRY(count(shared, -1));
    }
    HWX_TRY(Combine(feature, operation, *made, {&shapes[i], 1}, made));
  }
  return {};
}

// Has bosses stand on the new faces, where they would hang over them: makes the space below solid again.
HWxResult LetBossesStand(FeatureName feature, Tools& tools, TopologyPtr& made) {
  const TopologyPtr cut = made;
  std::vector<TopologyPtr> all, feet;
  for (const Tools::Tool& tool : tools.convex) all.push_back(tool.shape);
  for (std::size_t face = 0; face < cut->Faces().size(); ++face) {
    const EntityName name = cut->Faces()[face].name;
    const auto isOn = [&](const Tools::Tool& tool) {
      const auto isSide = [&](std::uint32_t side) { return cut->ComesFrom(name, tool.shape->Faces()[side].name); };
      return std::ranges::any_of(tool.sides, isSide);
    };
    const auto tool = std::ranges::find_if(tools.convex, isOn);
    if (tool == tools.convex.end()) continue;
    if (cut->Faces()[face].kind != SurfaceKind::Plane) return Fail(E_EdgeTooWide, 171);
    TopologyPtr below;
    HWX_TRY(KernelCall([&] {
      const TopoDS_Face& base = cut->Kernel().faces[face];
      const TopoDS_Shape column = BRepPrimAPI_MakePrism(base, MiddleOf(base).normal * tool->reach).Shape();
      return Naming(Mix(feature, name)).Publish(column, below);
    }));
    HWX_TRY(Combine(feature, EBoolean::Intersect, *below, all, below));
    Measures measures;
    HWX_TRY(Measure(*below, measures));
    tools.volume += measures.volume;
    feet.push_back(below);
  }
  return feet.empty() ? HWxResult() : Combine(feature, EBoolean::Unite, *made, feet, made);
}

// The tools fitted: no more and no less has changed, and no other side of them is left.
bool IsBroken(const Topology& body, const Tools& tools, const Topology& made) {
  Measures before, after;
  if (!Measure(body, before).IsOk() || !Measure(made, after).IsOk()) return false;
  const auto isKnown = [&](const Face& face) {
    const auto isIt = [&](EntityName name) { return made.ComesFrom(face.name, name); };
    return std::ranges::any_of(tools.names, isIt) || std::ranges::any_of(body.Faces(), isIt, &Face::name);
  };
  const double off = after.volume - before.volume - tools.volume;
  return made.IsSolid() && std::abs(off) < 1e-6 + 1e-3 * std::abs(tools.volume) &&
         std::ranges::all_of(made.Faces(), isKnown);
}

}  // namespace

HWxResult BreakByTools(FeatureName feature, const Topology& body, std::span<const EdgePlaces> edges,
                       const EdgeBreaker& breaker, TopologyPtr& broken) {
  std::vector<EdgePlaces> lines;
  std::vector<std::size_t> sets;  // of the lines
  for (std::size_t set = 0; set < edges.size(); ++set) {
    for (EdgePlaces& line : LinesOf(feature, body, edges[set])) {
      lines.push_back(std::move(line));
      sets.push_back(set);
    }
  }
  Tools tools;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    HWX_TRY(KernelCall([&] { return AddTool(feature, body, lines, lines[i], sets[i], breaker, tools); }));
  }
  HWX_TRY(KernelCall([&] { return CheckApart(body, tools); }));
  TopologyPtr made = std::make_shared<const Topology>(body, body.SharedKernel(), body.SharedMarks());
  HWX_TRY(Take(feature, EBoolean::Subtract, tools.convex, tools, made));
  HWX_TRY(LetBossesStand(feature, tools, made));
  HWX_TRY(Take(feature, EBoolean::Unite, tools.concave, tools, made));
  if (!IsBroken(body, tools, *made)) return Fail(E_EdgeTooWide, 106);
  broken = std::move(made);
  return {};
}

}  // namespace zox
