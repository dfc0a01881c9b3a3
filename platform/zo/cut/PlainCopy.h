#pragma once

#include <BRepTools_Modification.hxx>
#include <TopLoc_Location.hxx>

namespace zox {

// Has the kernel copy a shape that keeps its curves and surfaces, as they are or in another place: edges are known by
// their curves.
class PlainCopy : public BRepTools_Modification {
 public:
  explicit PlainCopy(TopLoc_Location move = {}) : move_(std::move(move)) {}

  bool NewSurface(const TopoDS_Face& face, Handle(Geom_Surface) & surface, TopLoc_Location& location, double& tolerance,
                  bool& turnsWires, bool& turnsFace) override;
  bool NewCurve(const TopoDS_Edge& edge, Handle(Geom_Curve) & curve, TopLoc_Location& location,
                double& tolerance) override;
  bool NewPoint(const TopoDS_Vertex& vertex, gp_Pnt& point, double& tolerance) override;
  bool NewCurve2d(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Edge& newEdge,
                  const TopoDS_Face& newFace, Handle(Geom2d_Curve) & curve, double& tolerance) override;
  bool NewParameter(const TopoDS_Vertex& vertex, const TopoDS_Edge& edge, double& place, double& tolerance) override;
  GeomAbs_Shape Continuity(const TopoDS_Edge& edge, const TopoDS_Face& first, const TopoDS_Face& second,
                           const TopoDS_Edge& newEdge, const TopoDS_Face& newFirst,
                           const TopoDS_Face& newSecond) override;

 private:
  TopLoc_Location move_;
};

}  // namespace zox
