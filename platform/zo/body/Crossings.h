#pragma once

#include <BRepTopAdaptor_FClass2d.hxx>
#include <Bnd_Box.hxx>
#include <IntCurvesFace_Intersector.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Pln.hxx>
#include <memory>
#include <vector>

namespace zox {

// Counts how often lines cross the faces of a shape. Faces are made ready for it when a line first may cross them.
class Crossings {
 public:
  explicit Crossings(const TopoDS_Shape& shape);

  // From the start of the line on; throws the kernel's failure for a line that passes a pole.
  int Count(const gp_Lin& line);

 private:
  struct Side {
    TopoDS_Face face;
    Bnd_Box box;
    std::unique_ptr<BRepTopAdaptor_FClass2d> flat;  // of a plane
    gp_Pln plane;
    std::unique_ptr<IntCurvesFace_Intersector> curved;
  };

  static int Count(const gp_Lin& line, Side& side);

  std::vector<Side> sides_;
};

}  // namespace zox
