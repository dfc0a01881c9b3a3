#pragma once

#include <gtest/gtest.h>

#include "qn/body/QNxBody.h"
#include "zo/Bodies.h"
#include "zo/Measure.h"

// Centred on the origin, outside every document.
inline ZOxBODY Block(double x, double y, double z) {
  ZOxBODY block;
  EXPECT_TRUE(zox::make_cuboid(x, y, z, block).IsOk());
  return block;
}

// At the present step; a body without a shape measures nothing.
inline zox::Measures MeasuresOf(const UloRef<QNxBody>& body) {
  zox::Measures measures;
  if (body && body->Present()) {
    EXPECT_TRUE(zox::Measure(*body->Present(), measures).IsOk());
  }
  return measures;
}
