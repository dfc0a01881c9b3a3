#pragma once

#include <Geom_BSplineSurface.hxx>
#include <TopoDS_Wire.hxx>
#include <array>
#include <optional>
#include <vector>

#include "zo/body/Kernel.h"
#include "zo/loft/Outline.h"

namespace zox {

// A side of a loft: a spline that goes round the section, and on from the first section to the last one.
struct LoftSide {
  // The side as a surface that is no spline, with two opposite corners. Their first coordinate goes round the section.
  struct Simple {
    Handle(Geom_Surface) surface;
    gp_Pnt2d from{}, to{};
    bool isSwapped = false;  // the second parameter of the surface goes round the section
  };
  Handle(Geom_BSplineSurface) spline;
  std::vector<double> corners;  // where corners of the section lie on the spline, with both ends
  Simple simple{};
};

// An end of the sides: along an outline, in a point, or wherever they come out
struct SkinEnd {
  const Outline* outline = nullptr;
  std::optional<gp_Pnt> point{};
};

// The faces of a loft. They share their edges, which are lines and circles where they can be.
class Skin {
 public:
  // When `isRing`, the sides go round and meet again; when `isClosed`, the last section is the first.
  Skin(const std::vector<LoftSide>& sides, const std::array<SkinEnd, 2>& ends, bool isRing, bool isClosed);

  const std::vector<TopoDS_Face>& Sides() const { return faces_; }
  TopoDS_Wire BorderAt(int end) const;  // 0: the first section, 1: the last one

 private:
  // The vertices and edges at an end, in the order in which the loft runs through them
  struct End {
    std::vector<TopoDS_Vertex> corners;
    std::vector<TopoDS_Edge> edges;
  };
  End MakeEnd(const SkinEnd& end, int at) const;
  TopoDS_Face MakeFace(std::size_t side, std::size_t place) const;

  // The place of a face: on a side, between two corners of the section
  struct Place {
    std::size_t side;
    double from, to;
  };

  const std::vector<LoftSide>& sides_;
  std::vector<Place> places_;
  std::array<End, 2> ends_;
  std::vector<TopoDS_Edge> borders_;  // between the sides, with those at the ends of an open outline
  bool isRing_;
  std::vector<TopoDS_Face> faces_;
};

}  // namespace zox
