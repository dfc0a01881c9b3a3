/*
 * Works out a point of an edge with the directions of edge and face there, and finds an edge with
 * the orientation that a given face uses. EdgeInFace supplies the oriented edge that EdgeFrame
 * expects: the orientation decides where the share starts and to which side the frame points.
 */
#include "zo/body/EdgeFrame.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepGProp_Face.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_Plane.hxx>
#include <TopoDS.hxx>

#include "zo/body/Kernel.h"

namespace zox {

// The normal of a plane face, which needs neither a place on it nor how far it reaches.
static bool HasOneNormal(const TopoDS_Face& face, gp_Vec& normal) {
  TopLoc_Location place;
  const auto plane = Handle(Geom_Plane)::DownCast(BRep_Tool::Surface(face, place));
  if (plane.IsNull()) return false;
  const gp_Ax3& axes = plane->Position();
  // X crossed with Y also holds for left-handed axes, where the main direction points the other
  // way.
  normal = gp_Vec(axes.XDirection()).Crossed(axes.YDirection()).Transformed(place.Transformation());
  if (face.Orientation() == TopAbs_REVERSED) normal.Reverse();
  return true;
}

EdgeFrame::EdgeFrame(const TopoDS_Edge& edge, const TopoDS_Face& face, double share) {
  double first, last;
  const bool isPlane = HasOneNormal(face, normal);
  Handle(Geom2d_Curve) curve;
  // A plane needs no curve in its parameters, so the range of the edge is enough.
  isPlane ? BRep_Tool::Range(edge, first, last) : void(curve = BRep_Tool::CurveOnSurface(edge, face, first, last));
  const bool isReversed = edge.Orientation() == TopAbs_REVERSED;
  // With a range from 0 to 10, a share of 0.25 gives 2.5, or 7.5 on a reversed edge.
  const double at = isReversed ? last + (first - last) * share : first + (last - first) * share;
  BRepAdaptor_Curve(edge).D1(at, point, along);
  if (isReversed) along.Reverse();
  along.Normalize();
  if (!isPlane) {
    const gp_Pnt2d parameters = curve->Value(at);
    gp_Pnt same;
    BRepGProp_Face(face).Normal(parameters.X(), parameters.Y(), same, normal);
  }
  normal.Normalize();
  // The face lies to the left of its edge: with along = x and normal = z the face is towards +y,
  // and out is -y.
  out = along.Crossed(normal);
}

TopoDS_Edge EdgeInFace(const Topology& body, std::uint32_t edge, std::uint32_t face) {
  const std::uint32_t first = body.Edges()[edge].coedge;
  for (std::uint32_t at = first; at != kNoIndex;) {
    const Coedge& use = body.Coedges()[at];
    if (body.Links()->FaceOf(use) == face) {
      return TopoDS::Edge(body.Kernel().edges[edge].Oriented(use.reversed ? TopAbs_REVERSED : TopAbs_FORWARD));
    }
    // Partners form a ring or end with kNoIndex; coming back to the first one must end the walk,
    // too.
    at = use.partner == first ? kNoIndex : use.partner;
  }
  return {};
}

}  // namespace zox
