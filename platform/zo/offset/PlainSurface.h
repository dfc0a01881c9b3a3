#pragma once

#include <Bnd_Box2d.hxx>
#include <GeomAbs_SurfaceType.hxx>
#include <Geom_Surface.hxx>
#include <gp_Ax3.hxx>
#include <gp_Pnt2d.hxx>
#include <gp_Vec.hxx>
#include <optional>

class TopoDS_Face;

namespace zox {

// The whole surface of a flat or round face: a plane, cylinder, cone, ball or ring. All answers are formulas.
class PlainSurface {
 public:
  static std::optional<PlainSurface> Of(const TopoDS_Face& face);  // of other faces none

  // How far a point lies off the surface, on the side to which the face looks, and the way off it there
  double HeightOf(const gp_Pnt& point) const;
  gp_Vec UpAt(const gp_Pnt& point) const;
  gp_Pnt2d ParametersOf(const gp_Pnt& point) const;  // past the tip of a cone, of its sides as they would go on
  gp_Pnt2d FootOf(const gp_Pnt& point) const;        // past the tip of a cone, that of the tip
  std::optional<gp_Pnt> TipOf(const TopoDS_Face& face, double height) const;  // where a cone's is when it has risen
  bool IsRoundByU() const { return type_ != GeomAbs_Plane; }
  bool IsRoundByV() const { return type_ == GeomAbs_Torus; }

  bool Vanishes(double height) const;  // when it rises
  // A piece of what it becomes when it rises, at least as large as these parameters. Null when nothing of it is left.
  TopoDS_Face Risen(double height, const Bnd_Box2d& parameters) const;

 private:
  // A point in the half plane that the axis borders
  struct Spot {
    gp_Vec radial;
    double out, up;
  };
  Spot SpotOf(const gp_Pnt& point) const;

  GeomAbs_SurfaceType type_ = GeomAbs_Plane;
  gp_Ax3 axes_;
  double radius_ = 0, minor_ = 0, slope_ = 0;
  double sign_ = 1;  // of the height, from what the kernel takes for outside
};

}  // namespace zox
