/*
 * Answers the kernel's modifier for each face, edge and vertex with the old geometry, and with
 * true, so that new topology is built even where nothing changes. Curves and surfaces keep their
 * handles and take the move through their location; points have it worked into their coordinates.
 */
#include "zo/cut/PlainCopy.h"

#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_Curve.hxx>
#include <Geom_Surface.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Vertex.hxx>

namespace zox {

bool PlainCopy::NewSurface(const TopoDS_Face& face, Handle(Geom_Surface) & surface, TopLoc_Location& location,
                           double& tolerance, bool& turnsWires, bool& turnsFace) {
  surface = BRep_Tool::Surface(face, location);
  // The move stands in front, so it acts after the face's own location; the other way round it
  // would act within the face's own frame.
  location = move_ * location;
  tolerance = BRep_Tool::Tolerance(face);
  turnsWires = turnsFace = false;
  return true;
}

bool PlainCopy::NewCurve(const TopoDS_Edge& edge, Handle(Geom_Curve) & curve, TopLoc_Location& location,
                         double& tolerance) {
  double from, to;
  curve = BRep_Tool::Curve(edge, location, from, to);
  location = move_ * location;
  tolerance = BRep_Tool::Tolerance(edge);
  return true;
}

bool PlainCopy::NewPoint(const TopoDS_Vertex& vertex, gp_Pnt& point, double& tolerance) {
  point = BRep_Tool::Pnt(vertex).Transformed(move_);
  tolerance = BRep_Tool::Tolerance(vertex);
  return true;
}

// A curve in the parameters of its surface stays valid when both move together, so move_ plays no
// part here or in NewParameter.
bool PlainCopy::NewCurve2d(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Edge&, const TopoDS_Face&,
                           Handle(Geom2d_Curve) & curve, double& tolerance) {
  double from, to;
  curve = BRep_Tool::CurveOnSurface(edge, face, from, to);
  tolerance = BRep_Tool::Tolerance(edge);
  return true;
}

bool PlainCopy::NewParameter(const TopoDS_Vertex& vertex, const TopoDS_Edge& edge, double& place, double& tolerance) {
  // An edge without an end has no vertex there, and so no parameter to hand on.
  if (vertex.IsNull()) return false;
  place = BRep_Tool::Parameter(vertex, edge);
  tolerance = BRep_Tool::Tolerance(vertex);
  return true;
}

GeomAbs_Shape PlainCopy::Continuity(const TopoDS_Edge& edge, const TopoDS_Face& first, const TopoDS_Face& second,
                                    const TopoDS_Edge&, const TopoDS_Face&, const TopoDS_Face&) {
  return BRep_Tool::Continuity(edge, first, second);
}

}  // namespace zox
