#pragma once

#include <array>
#include <gp_Pnt.hxx>
#include <vector>

class TopoDS_Shape;

namespace zox {

// Triangles that stand for surfaces. Those that have a corner in common only touch.
class Triangles {
 public:
  Triangles() = default;
  Triangles(const TopoDS_Shape& faces, double fineness);  // as a share of their size

  void Add(const std::array<gp_Pnt, 3>& corners);
  bool CrossEachOther();

 private:
  struct Triangle {
    bool IsBeside(const Triangle& other) const;
    bool IsCutBy(const Triangle& other) const;  // by one of its borders

    std::array<gp_Pnt, 3> corners;
    gp_XYZ least, most;
  };

  std::vector<Triangle> all_;
};

// Whether faces run through each other anywhere. Those that lie so far apart must be told from each other: too near
// ones always seem sound.
bool FacesCross(const TopoDS_Shape& faces, double apart);

}  // namespace zox
