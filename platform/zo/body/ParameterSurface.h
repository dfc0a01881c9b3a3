#pragma once

#include <GeomAdaptor_Surface.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Pln.hxx>
#include <vector>

class Adaptor3d_Curve;

namespace zox {

// Places where a curve or a surface goes on with another formula, in one direction of its parameters
class Knots {
 public:
  Knots() = default;
  explicit Knots(const Adaptor3d_Curve& curve);
  Knots(const TColStd_Array1OfReal& knots, double period);
  static Knots OfTurn();  // at each quarter

  std::vector<double> Between(double from, double to) const;  // in the order of the way; without the ends

 private:
  std::vector<double> at_;
  double period_ = 0;
};

// The surface below a face, as a function of its parameters. It keeps what it prepared for the last field between
// knots, so ask for the points of one field after the other.
class ParameterSurface {
 public:
  struct Spot {
    gp_XYZ at, alongU, alongV;
    bool isFolded = false;  // an offset by more than the surface is bent: it looks the other way there
  };

  explicit ParameterSurface(const TopoDS_Face& face);

  GeomAbs_SurfaceType Kind() const { return kind_; }
  const gp_Pln& Plane() const { return plane_; }
  Spot At(double u, double v) const;
  const Knots& KnotsInU() const { return knots_[0]; }
  const Knots& KnotsInV() const { return knots_[1]; }

 private:
  void FindKnots(const Adaptor3d_Surface& surface);
  Spot OffsetAt(double u, double v) const;

  GeomAdaptor_Surface surface_;
  Handle(Adaptor3d_Surface) below_;  // an offset surface
  GeomAbs_SurfaceType kind_;
  gp_Trsf place_;
  bool isMoved_;
  gp_Pln plane_;
  Knots knots_[2];
};

}  // namespace zox
