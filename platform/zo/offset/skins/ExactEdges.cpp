/*
 * Replaces the curves of vague edges by ones that follow both of their faces. MakeEdgesExact picks
 * the edges, and MakeExact hands the old curve and the two surfaces to a Rim, fits its ends to the
 * vertices and lets it follow. The result is written into the edge itself, so the shape changes in
 * place.
 */
#include "zo/offset/skins/ExactEdges.h"

#include <BRep_Builder.hxx>
#include <BRep_TEdge.hxx>
#include <BRep_Tool.hxx>
#include <TopExp.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <array>

#include "zo/body/KernelCall.h"
#include "zo/offset/skins/Rim.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\ExactEdges"};
constexpr double kExact = 1e-7;
constexpr double kVague = 2e-4;  // fillets may be half as far off where they go over into other faces

// Goes on with an edge, or ends it earlier, so that it reaches the point.
void Reach(const gp_Pnt& point, const Rim& rim, double& end) {
  gp_Vec along;
  const gp_Pnt now = rim.Old(end, along);
  // One step along the tangent, exact to first order: a gap of 0.002 along a tangent of length 2
  // shifts the parameter by 0.004 / 4 = 0.001.
  end += gp_Vec(now, point).Dot(along) / along.SquareMagnitude();
}

HWxResult MakeExact(const TopoDS_Edge& edge, const TopoDS_Shape& one, const TopoDS_Shape& other) {
  const std::array faces{TopoDS::Face(one.Oriented(TopAbs_FORWARD)), TopoDS::Face(other.Oriented(TopAbs_FORWARD))};
  // With a distance of 0 these are the faces where they are now.
  const std::array surfaces{MovedSurface(faces[0], 0), MovedSurface(faces[1], 0)};
  Rim rim{0, 0, edge, {}, 0, 0, {}};
  rim.curve = BRep_Tool::Curve(edge, rim.from, rim.to);
  for (const std::uint32_t i : {0, 1}) {
    double from, to;
    rim.sides[i] = {i, &surfaces[i], BRep_Tool::CurveOnSurface(edge, faces[i], from, to)};
  }
  const gp_Pnt start = BRep_Tool::Pnt(TopExp::FirstVertex(edge)), end = BRep_Tool::Pnt(TopExp::LastVertex(edge));
  Reach(start, rim, rim.from);
  Reach(end, rim, rim.to);
  HWX_TRY(rim.Follow());
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(rim.moved, rim.from, rim.to);
  // The vertices stay where they are, so a curve that ends elsewhere is refused. The edge is still
  // untouched here.
  if (std::max(curve->Value(rim.from).Distance(start), curve->Value(rim.to).Distance(end)) > kVague) {
    return Fail(E_NoEffect, 45);
  }
  BRep_Builder builder;
  // All faces that share the edge see this change. Clearing removes the old curves on the faces as
  // well, so both are added again, and the range is set once all curves are there.
  Handle(BRep_TEdge)::DownCast(edge.TShape())->ChangeCurves().Clear();
  builder.UpdateEdge(edge, curve, kExact);
  for (const std::size_t i : {0, 1}) builder.UpdateEdge(edge, rim.sides[i].way, faces[i], kExact);
  builder.Range(edge, rim.from, rim.to);
  return {};
}

}  // namespace

void MakeEdgesExact(const TopoDS_Shape& shape) {
  TopTools_IndexedDataMapOfShapeListOfShape faces;
  TopExp::MapShapesAndAncestors(shape, TopAbs_EDGE, TopAbs_FACE, faces);
  for (int i = 1; i <= faces.Extent(); ++i) {
    const TopoDS_Edge edge = TopoDS::Edge(faces.FindKey(i).Oriented(TopAbs_FORWARD));
    const TopTools_ListOfShape& beside = faces(i);
    const bool isBetweenTwo = beside.Extent() == 2 && !beside.First().IsSame(beside.Last());
    // A seam has the same face on both sides and gives nothing to intersect. Edges more precise
    // than kVague are left alone, and one that fails keeps its old curve while the loop goes on.
    if (!isBetweenTwo || BRep_Tool::Degenerated(edge) || BRep_Tool::Tolerance(edge) < kVague) continue;
    (void)Attempt([&] { return MakeExact(edge, beside.First(), beside.Last()); });
  }
}

}  // namespace zox
