#pragma once

#include <BRepBuilderAPI_ModifyShape.hxx>

namespace zox {

// A copy of a shape in which cylinders and cones that go on over an edge run the same way round and along their axis,
// and cones begin at the same place. The kernel only unites such: it never comes back, or tears the body open, where a
// left-handed surface meets a right-handed one, where axes run against each other, or where parameters are a turn
// apart, and leaves edges beside a cone that begins elsewhere.
class AlikeCopy : public BRepBuilderAPI_ModifyShape {
 public:
  explicit AlikeCopy(const TopoDS_Shape& shape);
};

}  // namespace zox
