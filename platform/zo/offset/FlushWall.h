#pragma once

#include <TopoDS_Face.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>
#include <span>
#include <vector>

#include "zo/offset/OffsetBody.h"

namespace zox {

// The wall on a flat face of a solid to which it is joined, or from which it is cut. It stands square on the face. But
// a side of the solid that does so almost, too, would leave a crack or a fin beside the wall, too thin to see: there
// the wall goes on in the plane of that side.
class FlushWall {
 public:
  // `moved` are all faces that get walls: those beside each other don't follow each other.
  FlushWall(const Topology& body, const FaceDistance& face, std::span<const FaceDistance> moved);

  bool IsNeeded() const { return isNeeded_; }  // else a square wall is right
  HWxResult Make(TopoDS_Shape& solid);

  struct Side {
    std::uint32_t edge;  // on which it stands
    TopoDS_Shape face;
  };
  TopoDS_Shape near, far;  // once it is made, with the sides
  std::vector<Side> sides;

 private:
  struct Corner {
    std::uint32_t edge;  // that begins here
    gp_Pnt point;
    gp_Vec normal;  // of the wall on the edge
  };

  const Topology& body_;
  const TopoDS_Face& face_;
  gp_Vec up_;  // as far as the face moves
  std::vector<Corner> corners_;
  bool isNeeded_ = false;
};

}  // namespace zox
