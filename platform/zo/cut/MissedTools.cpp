/*
 * Looks for signs that the kernel got a boolean operation wrong. IsContradicted compares volumes
 * and then asks at sample points whether inside and outside agree with the operation; MissesTool
 * looks for tools that had no effect although edges run into the other body. Both answer false
 * when the blank or a tool is not a solid, and false means only that no contradiction was found.
 */
#include "zo/cut/MissedTools.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>
#include <optional>
#include <unordered_set>

#include "zo/body/Inside.h"
#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/body/Moments.h"
#include "zo/body/Touch.h"

namespace zox {
namespace {

// Whether some point on an edge lies inside the solid, and not only on it
bool RunsInto(const Topology& edges, const Topology& solid) {
  // A point closer than this to a face counts as on it, so bodies that merely touch do not run
  // into each other.
  constexpr double kInside = 1e-5;
  const BBox around = BoxOf(solid);
  std::vector<gp_Pnt> points;
  for (TopExp_Explorer at(edges.Kernel().shape, TopAbs_EDGE); at.More(); at.Next()) {
    const TopoDS_Edge& edge = TopoDS::Edge(at.Current());
    // A degenerated edge has no curve in space to take points from.
    if (BRep_Tool::Degenerated(edge)) continue;
    const BRepAdaptor_Curve curve(edge);
    for (const double share : {0.03, 0.21, 0.37, 0.52, 0.68, 0.83, 0.97}) {
      const gp_Pnt point = curve.Value(curve.FirstParameter() * (1 - share) + curve.LastParameter() * share);
      // The box test spares the classifier points that cannot be inside.
      if (around.Contains({point.X(), point.Y(), point.Z()})) points.push_back(point);
    }
  }
  if (points.empty()) return false;
  for (TopExp_Explorer one(solid.Kernel().shape, TopAbs_SOLID); one.More(); one.Next()) {
    BRepClass3d_SolidClassifier place(one.Current());
    const auto isInside = [&](const gp_Pnt& point) {
      place.Perform(point, kInside);
      return place.State() == TopAbs_IN;
    };
    if (std::ranges::any_of(points, isInside)) return true;
  }
  return false;
}

// Whether the body has a whole ball or ring in it, or is a pointed cone: most of the kernel's faults happen there.
bool HasRoundPart(const Topology& body) {
  const auto isPointed = [](const Face& face) { return face.kind == SurfaceKind::Cone && face.loops.count == 1; };
  if (body.Faces().size() == 2 && std::ranges::any_of(body.Faces(), isPointed)) return true;
  constexpr double kWhole = 2 * std::numbers::pi - 1e-6;
  for (std::size_t i = 0; i < body.Faces().size(); ++i) {
    const SurfaceKind kind = body.Faces()[i].kind;
    if (kind != SurfaceKind::Sphere && kind != SurfaceKind::Torus) continue;
    const BRepAdaptor_Surface surface(body.Kernel().faces[i]);
    if (surface.LastUParameter() - surface.FirstUParameter() < kWhole) continue;
    // A sphere needs only the full turn in U, a torus the full turn in V as well, so a ring split
    // along its length does not count.
    if (kind == SurfaceKind::Sphere || surface.LastVParameter() - surface.FirstVParameter() > kWhole) return true;
  }
  return false;
}

bool IsCurved(const Face& face) { return face.kind != SurfaceKind::Plane; }

// Whether a curved face of the blank comes near a tool that has one, too. In a body of many faces the points would take
// longer than the cut.
bool AreCurvedTogether(const Topology& blank, std::span<const TopologyPtr> tools) {
  constexpr std::size_t kMostFaces = 100;
  if (blank.Faces().size() > kMostFaces) return false;
  std::vector<Bnd_Box> boxes;
  for (const TopologyPtr& tool : tools) {
    if (std::ranges::any_of(tool->Faces(), IsCurved)) BRepBndLib::Add(tool->Kernel().shape, boxes.emplace_back());
  }
  for (std::uint32_t i = 0; i < blank.Faces().size() && !boxes.empty(); ++i) {
    if (!IsCurved(blank.Faces()[i])) continue;
    Bnd_Box face;
    AddAround(blank, i, face);
    if (std::ranges::any_of(boxes, [&](const Bnd_Box& box) { return !box.IsOut(face); })) return true;
  }
  return false;
}

// The point with this number of those that spread evenly over the space that two boxes share; none when they
// only touch
std::optional<gp_Pnt> SharedPoint(const BBox& a, const BBox& b, int number) {
  constexpr double kTouching = 1e-5;
  const auto between = [&](double WrgPoint3d::*axis, double step) {
    const double low = std::max(a.Min().*axis, b.Min().*axis), high = std::min(a.Max().*axis, b.Max().*axis);
    // Number 0 takes the middle and each next one moves on by the step, wrapping round: with
    // 0.8191725134, number 1 falls at about 0.319 of the range. Boxes that lie apart make high
    // less than low, which gives no point either.
    return high - low < kTouching ? std::nan("") : low + (high - low) * std::fmod(0.5 + number * step, 1);
  };
  const gp_Pnt point(between(&WrgPoint3d::x, 0.8191725134), between(&WrgPoint3d::y, 0.6710436067),
                     between(&WrgPoint3d::z, 0.5497004779));
  return std::isnan(point.X() + point.Y() + point.Z()) ? std::nullopt : std::optional(point);
}

// Whether the result is larger than it can be.
bool HasTooMuch(EBoolean operation, const Topology& blank, std::span<const TopologyPtr> tools, const Topology& made) {
  constexpr double kInexact = 1e-3;
  const double before = VolumeIn(blank.Kernel().shape);
  double added = 0;
  for (const TopologyPtr& tool : tools) added += VolumeIn(tool->Kernel().shape);
  // Overlaps only make a result smaller, so these are upper bounds: a blank of 10 with tools of 3
  // and 4 gives at most 17 united, 10 subtracted and 7 intersected. kInexact allows 0.1 percent
  // more.
  const double most = operation == EBoolean::Unite      ? before + added
                      : operation == EBoolean::Subtract ? before
                                                        : std::min(before, added);
  return !made.Faces().empty() && VolumeIn(made.Kernel().shape) > most * (1 + kInexact);
}

}  // namespace

bool IsContradicted(EBoolean operation, const Topology& blank, std::span<const TopologyPtr> tools,
                    const Topology& made) {
  const auto isRound = [](const TopologyPtr& tool) { return HasRoundPart(*tool); };
  const auto isSolid = [](const TopologyPtr& tool) { return tool->IsSolid(); };
  if (!blank.IsSolid() || !std::ranges::all_of(tools, isSolid)) return false;
  // An intersection of solids goes on in any case; the other operations are sampled only where a
  // round part is present or curved faces come near each other.
  if (operation != EBoolean::Intersect && !HasRoundPart(blank) && std::ranges::none_of(tools, isRound) &&
      !AreCurvedTogether(blank, tools)) {
    return false;
  }
  if (HasTooMuch(operation, blank, tools, made)) return true;
  Inside inBlank(blank.Kernel().shape), inMade(made.Kernel().shape);
  std::vector<std::unique_ptr<Inside>> inTools;
  for (const TopologyPtr& tool : tools) inTools.push_back(std::make_unique<Inside>(tool->Kernel().shape));
  int wrong = 0, points = 120;
  for (int i = 0; i < points && wrong < 2; ++i) {
    // Tools take turns, so there must be at least one. A tool whose box does not overlap the
    // blank's uses up its turn without a point.
    const std::optional<gp_Pnt> point = SharedPoint(inBlank.Box(), inTools[i % inTools.size()]->Box(), i);
    if (!point) continue;
    const auto isContradicted = [&](auto isIn) {
      const bool isInBlank = isIn(inBlank);
      const bool isInTool = std::ranges::any_of(inTools, [&](const auto& inTool) { return isIn(*inTool); });
      const bool belongs = operation == EBoolean::Unite      ? isInBlank || isInTool
                           : operation == EBoolean::Subtract ? isInBlank && !isInTool
                                                             : isInBlank && isInTool;
      return belongs != isIn(inMade);
    };
    // IsLikely only filters: where it finds a contradiction, the full test decides, and only that
    // one counts. The first confirmed point raises the limit from 120 to 600 to look for a second,
    // without which the answer is false.
    if (!isContradicted([&](Inside& solid) { return solid.IsLikely(*point); })) continue;
    if (isContradicted([&](Inside& solid) { return solid(*point); })) ++wrong, points = 600;  // one may lie on a face
  }
  return wrong > 1;
}

bool MissesTool(EBoolean operation, const Topology& blank, std::span<const TopologyPtr> tools, const Topology& made) {
  const auto isSolid = [](const TopologyPtr& tool) { return tool->IsSolid(); };
  if (!blank.IsSolid() || !std::ranges::all_of(tools, isSolid)) return false;
  // Both ways are needed: a thin bar through a large block has edges inside the block, but the
  // block has none inside the bar.
  const auto runsIntoBlank = [&](const TopologyPtr& tool) { return RunsInto(*tool, blank) || RunsInto(blank, *tool); };
  if (operation == EBoolean::Intersect) return made.Faces().empty() && std::ranges::any_of(tools, runsIntoBlank);
  if (operation == EBoolean::Unite) {
    std::size_t lumps = blank.Lumps().size();
    for (const TopologyPtr& tool : tools) lumps += tool->Lumps().size();
    // A blank and two tools of one lump each that come back as three lumps were not joined. A
    // single join lowers the count, and then this reports nothing.
    return made.Lumps().size() == lumps && std::ranges::any_of(tools, runsIntoBlank);
  }
  std::unordered_set<EntityName> left;
  for (const Face& face : made.Faces()) {
    // Walks from each name back through its origins. A name seen before ends the walk, as its own
    // origins have been followed already.
    for (EntityName name = face.name; name && left.insert(name).second; name = made.Origin(name)) {
    }
  }
  for (const auto& [face, whole] : made.Links()->joined) left.insert(face);
  return std::ranges::any_of(tools, [&](const TopologyPtr& tool) {
    const auto isLeft = [&](const Face& face) { return left.contains(face.name); };
    // A tool clear of the blank leaves no face either, so its edges must also run into the result,
    // where a subtraction should have removed everything inside the tool.
    return std::ranges::none_of(tool->Faces(), isLeft) && !made.Faces().empty() && RunsInto(*tool, made);
  });
}

}  // namespace zox
