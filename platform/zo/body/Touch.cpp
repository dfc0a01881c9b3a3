/*
 * Finds out whether shapes come near each other and what they share, doing cheap work before dear.
 * Boxes round faces are put together from their edges where these are sure to enclose the face,
 * and otherwise come from the kernel. Touch measures the true distance of two shapes once their
 * boxes have met.
 */
#include "zo/body/Touch.h"

#include <BRepAlgoAPI_Common.hxx>
#include <BRepBndLib.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Tool.hxx>
#include <BndLib.hxx>
#include <Bnd_Box.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Line.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS_Edge.hxx>
#include <gp_Circ.hxx>

#include "zo/body/Kernel.h"

namespace zox {
namespace {

void AddEdge(const Topology& body, std::uint32_t edge, Bnd_Box& box) {
  const Edge& ends = body.Edges()[edge];
  if (ends.kind != CurveKind::Line) return AddAround(body.Kernel().edges[edge], box);
  box.Add(BRep_Tool::Pnt(body.Kernel().vertices[ends.start]));
  box.Add(BRep_Tool::Pnt(body.Kernel().vertices[ends.end]));
}

}  // namespace

void AddAround(const TopoDS_Edge& edge, Bnd_Box& box) {
  TopLoc_Location location;
  double first, last;
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, location, first, last);
  // The circle is stored without the location, so one that was moved is left to the kernel below.
  // An arc gets the box of its own range from first to last, not that of the full circle.
  if (const auto circle = Handle(Geom_Circle)::DownCast(curve); !circle.IsNull() && location.IsIdentity()) {
    BndLib::Add(circle->Circ(), first, last, 0, box);
  } else if (!curve.IsNull() && curve->IsKind(STANDARD_TYPE(Geom_Line))) {
    for (const double end : {first, last}) box.Add(curve->Value(end).Transformed(location));
  } else {
    BRepBndLib::Add(edge, box, false);
  }
}

void AddAround(const Topology& body, std::uint32_t face, Bnd_Box& box) {
  const Face& one = body.Faces()[face];
  // A cone with one loop may run up to its apex, where no edge is: with the base circle at z = 0
  // and the apex at z = 5, the edges alone would give a flat box.
  const bool isRound = one.kind == SurfaceKind::Cylinder || (one.kind == SurfaceKind::Cone && one.loops.count == 2);
  // Kept apart from box, so that edges gathered before the kernel is asked after all don't count.
  Bnd_Box edges;
  for (std::uint32_t l = one.loops.first; l < one.loops.End(); ++l) {
    const IndexRange coedges = body.Loops()[l].coedges;
    for (std::uint32_t c = coedges.first; c < coedges.End(); ++c) {
      const std::uint32_t edge = body.Coedges()[c].edge;
      const CurveKind kind = body.Edges()[edge].kind;
      const bool isPlain = kind == CurveKind::Line || kind == CurveKind::Circle;
      if (one.kind != SurfaceKind::Plane && !(isRound && isPlain))
        return BRepBndLib::Add(body.Kernel().faces[face], box, false);
      AddEdge(body, edge, edges);
    }
  }
  // No edges at all means a face without loops, such as a whole sphere.
  edges.IsVoid() ? BRepBndLib::Add(body.Kernel().faces[face], box, false) : box.Add(edges);
}

bool BoxesTouch(const TopoDS_Shape& a, const TopoDS_Shape& b, double within) {
  Bnd_Box boxes[2];
  BRepBndLib::Add(a, boxes[0]);
  BRepBndLib::Add(b, boxes[1]);
  // Widening one box is enough; with both widened, gaps of up to twice the distance would pass.
  boxes[0].Enlarge(within);
  return !boxes[0].IsOut(boxes[1]);
}

bool Touch(const TopoDS_Shape& a, const TopoDS_Shape& b, double within) {
  return BoxesTouch(a, b, within) && BRepExtrema_DistShapeShape(a, b).Value() < within;
}

// The explorer keeps the result alive after the operation is gone. Where nothing is shared, its
// More() is false from the start.
TopExp_Explorer Common(const TopoDS_Face& a, const TopoDS_Shape& b) {
  TopTools_ListOfShape first, second;
  first.Append(a);
  second.Append(b);
  BRepAlgoAPI_Common common;
  common.SetArguments(first);
  common.SetTools(second);
  common.SetNonDestructive(true);  // the kernel must not write on the edges of either
  common.Build();
  return {common.Shape(), b.ShapeType() == TopAbs_FACE ? TopAbs_FACE : TopAbs_EDGE};  // an edge comes in a compound
}

}  // namespace zox
