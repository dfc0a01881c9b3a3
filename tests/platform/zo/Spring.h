#pragma once

#include <gtest/gtest.h>

#include "wrg/WrgMatrix3d.h"
#include "zo/sweep/Coil.h"
#include "zo/sweep/Profiles.h"

// Winds a triangle, 0.4 wide and high and 2 from the Z axis. Each turn has three faces.
inline zox::TopologyPtr Spring(double pitch, double turns) {
  using namespace zox;
  const WrgPoint2d corners[] = {{2, 0}, {2.4, 0}, {2, 0.4}};
  std::vector<PlaneCurve> curves;
  for (std::size_t i = 0; i < 3; ++i) {
    curves.push_back({.source = i + 1, .start = corners[i], .end = corners[(i + 1) % 3]});
  }
  TopologyPtr wire, spring;
  const WrgMatrix3d plane({}, WrgVector3d::kXAxis, WrgVector3d::kZAxis, WrgVector3d::kYAxis * -1);
  EXPECT_TRUE(MakeWire(7, curves, plane, wire).IsOk());
  const CoilPath path{.axis = WrgVector3d::kZAxis, .pitch = pitch, .turns = turns};
  EXPECT_TRUE(Coil(8, {&wire, 1}, path, ECoil::Solid, spring).IsOk());
  return spring;
}
