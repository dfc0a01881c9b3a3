#include <BRepAlgoAPI_Cut.hxx>
#include <BRepAlgoAPI_Fuse.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <gtest/gtest.h>
#include <chrono>
#include <iostream>

#include "zo/Kernel.h"
#include "zo/Operations.h"

namespace {

gp_Ax2 Axis(double x, double y, double z, double dx, double dy, double dz) {
  return {gp_Pnt(x, y, z), gp_Dir(dx, dy, dz)};
}

struct Case {
  const char* name;
  std::function<TopoDS_Shape()> shape;
  std::array<std::size_t, 4> counts;  // faces, loops, edges, vertices
  std::size_t external;               // loops
};

TopoDS_Shape Box() { return BRepPrimAPI_MakeBox(10, 10, 10).Solid(); }
TopoDS_Shape Rod() { return BRepPrimAPI_MakeCylinder(5, 20).Solid(); }  // its seam is at y = 0, x > 0
TopoDS_Shape Cut(const TopoDS_Shape& a, const TopoDS_Shape& b) {
  BRepAlgoAPI_Cut cut(a, b);
  cut.SimplifyResult();
  return cut.Shape();
}

const Case kCases[] = {
    {"box", Box, {6, 6, 12, 8}, 6},
    {"cylinder", Rod, {3, 4, 2, 2}, 4},
    {"sphere", [] { return BRepPrimAPI_MakeSphere(5).Solid(); }, {1, 0, 0, 0}, 0},
    {"torus", [] { return BRepPrimAPI_MakeTorus(5, 2).Solid(); }, {1, 0, 0, 0}, 0},
    {"cone with a tip", [] { return BRepPrimAPI_MakeCone(5, 0, 5).Solid(); }, {2, 2, 1, 1}, 2},
    {"box with a hole", [] { return Cut(Box(), BRepPrimAPI_MakeCylinder(Axis(5, 5, -1, 0, 0, 1), 2, 20)); },
     {7, 10, 14, 10}, 8},
    {"hole across a rod", [] { return Cut(Rod(), BRepPrimAPI_MakeCylinder(Axis(0, -10, 10, 0, 1, 0), 2, 20)); },
     {4, 8, 4, 4}, 6},
    {"hole over the seam", [] { return Cut(Rod(), BRepPrimAPI_MakeCylinder(Axis(0, 0, 10, 1, 0, 0), 2, 20)); },
     {5, 8, 4, 4}, 6},
    {"notch on the seam", [] { return Cut(Rod(), BRepPrimAPI_MakeBox(gp_Pnt(0, 0, 15), 10, 10, 10)); },
     {6, 7, 9, 7}, 6},
    {"part of a sphere", [] { return Cut(BRepPrimAPI_MakeSphere(5), BRepPrimAPI_MakeBox(gp_Pnt(-9, -9, 2), 18, 18, 9)); },
     {2, 2, 1, 1}, 2},
};

TEST(Topology, Try) {
  for (auto& c : kCases) {
    zox::TopologyPtr a;
    auto s = c.shape();
    HWxResult r = zox::Naming(1).Publish(s, a);
    std::cout << c.name << " ok=" << r.IsOk() << " line=" << r.Line();
    if (a) {
      std::size_t ext = 0;
      for (auto& l : a->Loops()) ext += l.external;
      std::cout << " f" << a->Faces().size() << " l" << a->Loops().size() << " e" << a->Edges().size() << " v"
                << a->Vertices().size() << " ext" << ext << " solid" << a->IsSolid();
    }
    std::cout << "\n";
  }
}

}  // namespace
