#include "zo/cut/MissedTools.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <unordered_set>

#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"

namespace zox {
namespace {

// Whether some point on an edge lies inside the solid, and not only on it
bool RunsInto(const Topology& edges, const Topology& solid) {
  constexpr double kInside = 1e-5;
  const BBox around = BoxOf(solid);
  std::vector<gp_Pnt> points;
  for (TopExp_Explorer at(edges.Kernel().shape, TopAbs_EDGE); at.More(); at.Next()) {
    const TopoDS_Edge& edge = TopoDS::Edge(at.Current());
    if (BRep_Tool::Degenerated(edge)) continue;
    const BRepAdaptor_Curve curve(edge);
    for (const double share : {0.03, 0.21, 0.37, 0.52, 0.68, 0.83, 0.97}) {
      const gp_Pnt point = curve.Value(curve.FirstParameter() * (1 - share) + curve.LastParameter() * share);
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

}  // namespace

bool MissesTool(EBoolean operation, const Topology& blank, std::span<const TopologyPtr> tools, const Topology& made) {
  const auto isSolid = [](const TopologyPtr& tool) { return tool->IsSolid(); };
  if (!blank.IsSolid() || !std::ranges::all_of(tools, isSolid)) return false;
  const auto runsIntoBlank = [&](const TopologyPtr& tool) { return RunsInto(*tool, blank) || RunsInto(blank, *tool); };
  if (operation == EBoolean::Intersect) return made.Faces().empty() && std::ranges::any_of(tools, runsIntoBlank);
  if (operation == EBoolean::Unite) {
    std::size_t lumps = blank.Lumps().size();
    for (const TopologyPtr& tool : tools) lumps += tool->Lumps().size();
    return made.Lumps().size() == lumps && std::ranges::any_of(tools, runsIntoBlank);
  }
  std::unordered_set<EntityName> left;
  for (const Face& face : made.Faces()) {
    for (EntityName name = face.name; name && left.insert(name).second; name = made.Origin(name)) {
    }
  }
  for (const auto& [face, whole] : made.Links()->joined) left.insert(face);
  return std::ranges::any_of(tools, [&](const TopologyPtr& tool) {
    const auto isLeft = [&](const Face& face) { return left.contains(face.name); };
    return std::ranges::none_of(tool->Faces(), isLeft) && !made.Faces().empty() && RunsInto(*tool, made);
  });
}

}  // namespace zox
