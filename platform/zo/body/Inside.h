#pragma once

#include "wrg/BBox.h"
#include "zo/body/Crossings.h"

namespace zox {

// Tells whether points lie in a solid. The kernel's own answer is wrong beside rings, and now and then beside other
// round faces.
class Inside {
 public:
  explicit Inside(const TopoDS_Shape& solid);

  const BBox& Box() const { return box_; }
  bool operator()(const gp_Pnt& point) { return Ask(point, 3); }
  bool IsLikely(const gp_Pnt& point) { return Ask(point, 1); }  // a third of the work

 private:
  bool Ask(const gp_Pnt& point, int most);

  BBox box_;
  Crossings crossings_;
};

}  // namespace zox
