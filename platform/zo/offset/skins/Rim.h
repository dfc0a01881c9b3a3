#pragma once

#include <Geom2d_Curve.hxx>
#include <Geom_Curve.hxx>
#include <TopoDS_Edge.hxx>
#include <array>
#include <cstdint>

#include "hwx/HWxResult.h"
#include "zo/body/Entity.h"
#include "zo/offset/skins/Foot.h"

namespace zox {

// An edge between two faces that move, the free edge of one, or the seam of a face. It keeps its parameters, and goes
// on beyond its ends as it does there.
struct Rim {
  struct Side {
    std::uint32_t face = kNoIndex;
    const MovedSurface* surface = nullptr;
    Handle(Geom2d_Curve) way;

    gp_Pnt2d At(double at) const;
  };
  struct Place {
    gp_Pnt point;
    std::array<gp_Pnt2d, 2> sides;
  };

  bool IsBeside(std::uint32_t face) const { return sides[0].face == face || sides[1].face == face; }
  bool IsSeam() const { return sides[0].face == sides[1].face; }
  bool IsFree() const { return !sides[1].surface; }

  void FindTear();
  double Precision() const;
  gp_Pnt Old(double at, gp_Vec& along) const;
  // The place to which a point of the edge comes, in the plane across it; of a free edge, along the normal of its face.
  // Throws where the faces no longer meet.
  Place At(double at) const;

  // For an edge that is to be one with this: whether it runs the other way, and its way on a face with the parameters
  // of this one.
  bool RunsAgainst(const TopoDS_Edge& other) const;
  Handle(Geom2d_Curve) InStep(const Geom2d_Curve& way, double first, double last, bool turns) const;

  // Makes the moved edge, without its corners: along the faces, or as a straight line. One that would run back has
  // vanished before.
  HWxResult Follow();
  HWxResult Follow(const gp_Pnt& first, const gp_Pnt& last);  // from corner to corner
  HWxResult Straighten(const gp_Pnt& first, const gp_Pnt& last);
  bool Joins(const gp_Pnt& first, const gp_Pnt& last) const;  // whether the moved edge does

  bool MeetAcross(gp_Pnt old, gp_Vec along, std::array<Foot, 2>& feet, gp_Pnt& point) const;
  double PlaceBefore(const gp_Pnt& point, double at) const;
  // Adds the places where it crosses lines of its faces along which these bend.
  void AddBends(Breaks& breaks) const;

  std::uint32_t start, end;  // its corners
  TopoDS_Edge edge;
  Handle(Geom_Curve) curve;
  double from, to;  // the range of its parameter; afterwards that of the moved edge
  std::array<Side, 2> sides;
  std::array<gp_XY, 2> slips{};  // by how much the ends of a free one go aside on the face
  int stages = 1;                // in which it moves
  double tear = 0;               // by which faces part that bend a little where they go over into each other
  bool isTurned = false;         // the first side is that of the reversed edge
  TopoDS_Edge moved{};
};

}  // namespace zox
