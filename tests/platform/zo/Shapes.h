/*
 * Supplies shapes built straight with the kernel, the counts of parts expected of them as bodies,
 * and a check that the links and names of a body hold together. The table keeps functions and not
 * shapes, so a shape is built when its make is called and not when the table is set up.
 */
#pragma once

#include <gtest/gtest.h>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <array>
#include <functional>
#include <gp_Ax2.hxx>

#include "zo/body/Kernel.h"

// A body whose make-up is known, made with the kernel itself
struct KnownShape {
  const char* name;
  std::function<TopoDS_Shape()> make;
  // The seam of a round face is no edge here: the cylinder has 2, its circles, where the kernel
  // has 3. A full sphere or torus is one face with no loops at all.
  std::array<std::size_t, 4> counts;  // faces, loops, edges, vertices
  std::size_t external;               // loops
};

inline gp_Ax2 Axis(double x, double y, double z, double dx, double dy, double dz) {
  return {gp_Pnt(x, y, z), gp_Dir(dx, dy, dz)};
}
inline TopoDS_Shape Box() { return BRepPrimAPI_MakeBox(10, 10, 10).Solid(); }
inline TopoDS_Shape Rod() { return BRepPrimAPI_MakeCylinder(5, 20).Solid(); }  // the seam lies at x = 5
// SimplifyResult merges neighbouring faces and edges that lie on the same surface or curve.
// Without it a cut could leave them in pieces, and the counts in the table would not hold.
inline TopoDS_Shape Without(const TopoDS_Shape& blank, const TopoDS_Shape& tool) {
  BRepAlgoAPI_Cut cut(blank, tool);
  cut.SimplifyResult();
  return cut.Shape();
}

// In the box with a hole, the 4 sides have one loop each, top and bottom 2 each and the wall of
// the hole 2, which makes 10. The loops around the hole in top and bottom are not external, so 8
// are; both loops of the wall count as external.
inline const KnownShape kKnownShapes[] = {
    {"box", Box, {6, 6, 12, 8}, 6},
    {"cylinder", Rod, {3, 4, 2, 2}, 4},
    {"sphere", [] { return BRepPrimAPI_MakeSphere(5).Solid(); }, {1, 0, 0, 0}, 0},
    {"torus", [] { return BRepPrimAPI_MakeTorus(5, 2).Solid(); }, {1, 0, 0, 0}, 0},
    {"cone with a tip", [] { return BRepPrimAPI_MakeCone(5, 0, 5).Solid(); }, {2, 2, 1, 1}, 2},
    {"cap of a sphere",
     [] { return Without(BRepPrimAPI_MakeSphere(5), BRepPrimAPI_MakeBox(gp_Pnt(-9, -9, -9), 18, 18, 11)); },
     {2, 2, 1, 1},
     2},
    {"box with a hole",
     [] { return Without(Box(), BRepPrimAPI_MakeCylinder(Axis(5, 5, -1, 0, 0, 1), 2, 20)); },
     {7, 10, 14, 10},
     8},
    {"rod with a hole across",
     [] { return Without(Rod(), BRepPrimAPI_MakeCylinder(Axis(0, -10, 10, 0, 1, 0), 2, 20)); },
     {4, 8, 4, 4},
     6},
    {"rod with a blind hole over the seam",
     [] { return Without(Rod(), BRepPrimAPI_MakeCylinder(Axis(0, 0, 10, 1, 0, 0), 2, 20)); },
     {5, 8, 5, 5},
     7},
    {"rod with a notch along the seam",
     [] { return Without(Rod(), BRepPrimAPI_MakeBox(gp_Pnt(0, 0, 15), 10, 10, 10)); },
     {6, 7, 10, 7},
     7},
    {"open wire",
     [] {
       // Both edges bring an end point of their own at (1, 0, 0). Joined to a wire they share one
       // vertex, hence 3 and not 4.
       return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Pnt(0, 0, 0), gp_Pnt(1, 0, 0)),
                                      BRepBuilderAPI_MakeEdge(gp_Pnt(1, 0, 0), gp_Pnt(1, 1, 0)))
           .Wire();
     },
     {0, 0, 2, 3},
     0},
};

// Expects that the links of a body agree with each other, and that every entity is found by its name.
inline void ExpectLinked(const zox::Topology& body) {
  for (std::uint32_t i = 0; i < body.Loops().size(); ++i) {
    const zox::IndexRange coedges = body.Loops()[i].coedges;
    for (std::uint32_t c = coedges.first; c < coedges.End(); ++c) {
      const zox::Coedge& coedge = body.Coedges()[c];
      // After the last coedge comes the first again, so a loop has to close as well as hang
      // together.
      const zox::Coedge& next = body.Coedges()[c + 1 < coedges.End() ? c + 1 : coedges.first];
      EXPECT_EQ(coedge.loop, i);
      EXPECT_EQ(body.Links()->EndOf(coedge), body.Links()->StartOf(next));
      if (coedge.partner != zox::kNoIndex) {
        EXPECT_EQ(body.Coedges()[coedge.partner].edge, coedge.edge);
      }
    }
  }
  // Find gives one index for a name, so two entities of a kind that share a name fail here, too.
  const auto expectFound = [&](zox::EntityKind kind, const auto& entities) {
    for (std::uint32_t i = 0; i < entities.size(); ++i) EXPECT_EQ(body.Find(kind, entities[i].name), i);
  };
  expectFound(zox::EntityKind::Lump, body.Lumps());
  expectFound(zox::EntityKind::Face, body.Faces());
  expectFound(zox::EntityKind::Loop, body.Loops());
  expectFound(zox::EntityKind::Coedge, body.Coedges());
  expectFound(zox::EntityKind::Edge, body.Edges());
  expectFound(zox::EntityKind::Vertex, body.Vertices());
  expectFound(zox::EntityKind::Wire, body.Wires());
}
