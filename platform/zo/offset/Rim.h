#pragma once

#include <Geom2d_Curve.hxx>
#include <Geom_Curve.hxx>
#include <TopoDS_Edge.hxx>
#include <array>
#include <cstdint>

#include "hwx/HWxResult.h"
#include "zo/body/Entity.h"
#include "zo/offset/MovedSurface.h"

namespace zox {

// An edge between two faces that move, the free edge of one, or the seam of a face. It keeps its parameters, and goes
// on beyond its ends as it does there.
struct Rim {
  struct Side {
    std::uint32_t face = kNoIndex;
    const MovedSurface* surface = nullptr;
    Handle(Geom2d_Curve) way;
  };
  struct Place {
    gp_Pnt point;
    std::array<gp_Pnt2d, 2> sides;
  };

  bool IsBeside(std::uint32_t face) const { return sides[0].face == face || sides[1].face == face; }
  bool IsSeam() const { return sides[0].face == sides[1].face; }
  bool IsFree() const { return !sides[1].surface; }

  double Precision() const;
  gp_Pnt Old(double at, gp_Vec& along) const;
  // The place to which a point of the edge comes, in the plane across it; of a free edge, along the normal of its face.
  // Throws where the faces no longer meet.
  Place At(double at) const;

  // Makes the moved edge, without its corners: along the faces, or as a straight line. One that would run back has
  // vanished before.
  HWxResult Follow();
  HWxResult Straighten(const gp_Pnt& first, const gp_Pnt& last);
  bool Joins(const gp_Pnt& first, const gp_Pnt& last) const;  // whether the moved edge does

  // Adds the places where it crosses lines of its faces along which these bend.
  void AddBends(Breaks& breaks) const;

  std::uint32_t start, end;  // its corners
  TopoDS_Edge edge;
  Handle(Geom_Curve) curve;
  double from, to;  // the range of its parameter; afterwards that of the moved edge
  std::array<Side, 2> sides;
  std::array<gp_XY, 2> slips{};  // by how much the ends of a free one go aside on the face
  bool isTurned = false;         // the first side is that of the reversed edge
  TopoDS_Edge moved{};
};

}  // namespace zox
