#pragma once

#include <gtest/gtest.h>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include <numbers>

#include "Shapes.h"
#include "zo/body/Measure.h"
#include "zo/cut/Operations.h"
#include "zo/names/Naming.h"

// Bodies for the tests of operations, and what is asked of their results.
inline constexpr double kPi = std::numbers::pi;

inline zox::TopologyPtr Published(zox::FeatureName feature, const TopoDS_Shape& shape) {
  zox::TopologyPtr body;
  const auto publish = [&] { return zox::Naming(feature).Publish(shape, body); };
  EXPECT_TRUE(zox::KernelCall(publish).IsOk());
  return body;
}

inline zox::Measures Measured(const zox::TopologyPtr& body) {
  zox::Measures measures;
  EXPECT_TRUE(body && zox::Measure(*body, measures).IsOk());
  return measures;
}

inline zox::TopologyPtr Cut(zox::EBoolean operation, const zox::TopologyPtr& blank, const zox::TopologyPtr& tool) {
  zox::TopologyPtr result;
  const HWxResult cut = zox::Combine(9, operation, *blank, {&tool, 1}, result);
  EXPECT_TRUE(cut.IsOk()) << cut.Source() << ' ' << cut.Line();
  return result;
}

// A block with a corner at the point
inline TopoDS_Shape Block(double x, double y, double z, const gp_Pnt& at = {}) {
  return BRepPrimAPI_MakeBox(at, x, y, z).Solid();
}
// A cylinder along z
inline TopoDS_Shape Rod(double radius, double height, const gp_Pnt& at = {}) {
  return BRepPrimAPI_MakeCylinder(gp_Ax2(at, gp::DZ()), radius, height).Solid();
}

// The body with all edges rounded
inline TopoDS_Shape Rounded(const TopoDS_Shape& body, double radius) {
  BRepFilletAPI_MakeFillet fillet(body);
  for (TopExp_Explorer edge(body, TopAbs_EDGE); edge.More(); edge.Next()) {
    fillet.Add(radius, TopoDS::Edge(edge.Current()));
  }
  return fillet.Shape();
}

// The face nearest to the point
inline zox::EntityName FaceAt(const zox::Topology& body, double x, double y, double z) {
  const TopoDS_Vertex point = BRepBuilderAPI_MakeVertex(gp_Pnt(x, y, z));
  std::size_t nearest = 0;
  double least = 1e9;
  for (std::size_t i = 0; i < body.Faces().size(); ++i) {
    const double distance = BRepExtrema_DistShapeShape(point, body.Kernel().faces[i]).Value();
    if (distance < least - 1e-7) nearest = i, least = distance;
  }
  return body.Faces()[nearest].name;
}

// Counts the names of faces that one body has and the other one lacks.
inline std::size_t CountLost(const zox::Topology& before, const zox::Topology& after) {
  return std::ranges::count_if(before.Faces(), [&](const zox::Face& face) {
    return after.Find(zox::EntityKind::Face, face.name) == zox::kNoIndex;
  });
}
