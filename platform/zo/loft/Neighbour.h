#pragma once

#include <ShapeAnalysis_Surface.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

namespace zox {

// A face beside a section or a rail, with which the loft goes on.
class Neighbour {
 public:
  explicit Neighbour(const TopoDS_Face& face);

  // Finds the direction that leads out of the face, at the border that passes the point this way; false when none does.
  bool FindWayOut(const gp_Pnt& point, const gp_Vec& along, gp_Vec& out) const;
  gp_Vec NormalAt(const gp_Pnt& point) const;
  // How far the surface bends off its tangent when one goes along a vector in it.
  double BendAlong(const gp_Pnt& point, const gp_Vec& way) const;

 private:
  struct Derivatives {
    gp_Vec u, v, uu, vv, uv;
  };
  Derivatives DerivativesAt(const gp_Pnt& point) const;

  TopoDS_Face face_;
  Handle(Geom_Surface) surface_;
  Handle(ShapeAnalysis_Surface) finder_;
};

}  // namespace zox
