#pragma once

#include <TopTools_ListOfShape.hxx>
#include <TopoDS_Face.hxx>
#include <functional>
#include <gp_Pln.hxx>
#include <vector>

#include "hwx/HWxResult.h"

namespace zox {

enum ETaperError : std::uint32_t { E_RoundVanishes = 0xE00C0080 };  // a rounded corner, or the end of a slot

// The solid that an area leaves when it moves along a path
struct Raised {
  Raised(const TopoDS_Face& area, const gp_Vec& path);

  struct Face {
    TopoDS_Shape face, source;  // an edge of the area, or the area itself where it sets out; null where it ends
  };
  TopoDS_Shape shape;
  std::vector<Face> faces;
};

// The same with sides that lean outwards by an angle. Those that lean inwards may meet on the way; where all of them
// do, the solid ends in a ridge or a point.
HWxResult RaiseLeaning(const TopoDS_Face& area, const gp_Pln& plane, const gp_Vec& path, double angle, Raised& raised);

}  // namespace zox
