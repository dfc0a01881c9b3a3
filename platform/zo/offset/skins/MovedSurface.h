#pragma once

#include <Bnd_Box2d.hxx>
#include <Geom_Surface.hxx>
#include <gp_Pnt2d.hxx>
#include <gp_Vec.hxx>

#include "zo/offset/skins/Breaks.h"

class TopoDS_Edge;
class TopoDS_Face;

namespace zox {

// The surface of a face that moves along its normals. It keeps its parameters, and goes on beyond its border as it does
// there.
class MovedSurface {
 public:
  // The surface at one pair of parameters
  struct Place {
    gp_Pnt point;
    gp_Vec u, v;    // derivatives
    gp_Vec before;  // the normal that the surface has without the move

    gp_Vec Normal() const { return u.Crossed(v); }
    bool IsFolded() const { return Normal().Dot(before) <= 0; }
  };

  MovedSurface(const TopoDS_Face& face, double distance);

  bool IsSpline() const { return isSpline_; }
  Place At(const gp_Pnt2d& parameters, double share = 1) const;  // the share: how much of its way it has moved
  // Whether it has passed the centre of its bends at a share of the way along an edge of the face.
  bool IsFoldedOn(const TopoDS_Edge& edge, const TopoDS_Face& face, double way) const;
  // The surface as the kernel knows it, at least where these parameters are; null when it folds there, or can't be
  // followed.
  Handle(Geom_Surface) Within(const Bnd_Box2d& parameters) const;
  // The lines of one parameter (1 or 2) between which it is smooth
  Breaks LinesBetween(int parameter, double from, double to) const;

 private:
  Place AtPole(const gp_Pnt2d& parameters, double share) const;

  Handle(Geom_Surface) surface_;
  double shift_;  // along its own normals
  bool isSpline_ = true;
};

}  // namespace zox
