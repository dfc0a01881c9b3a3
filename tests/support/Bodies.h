#pragma once

#include <gtest/gtest.h>

#include <array>
#include <string>
#include <vector>

#include "qn/body/QNxBody.h"
#include "zo/body/Measure.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Geometry.h"

class KVxPartDoc;

// A block centred on the origin, outside every document
inline ZOxBODY Block(double x, double y, double z) {
  ZOxBODY block;
  EXPECT_TRUE(zox::make_cuboid(x, y, z, block).IsOk());
  return block;
}

// The measures of a body at the present step; one without a shape has none.
inline zox::Measures MeasuresOf(const UloRef<QNxBody>& body) {
  zox::Measures measures;
  if (body && body->Present()) {
    EXPECT_TRUE(zox::Measure(*body->Present(), measures).IsOk());
  }
  return measures;
}

// The volumes of the bodies that have a shape, in the order of the part.
std::vector<double> Volumes(KVxPartDoc* document);
void ExpectVolumes(KVxPartDoc* document, const std::vector<double>& expected, double tolerance = 1e-6);
// Volume, area and centre of those bodies, rounded and sorted: equal for two parts that look the same.
std::vector<std::array<double, 5>> ShapesOf(KVxPartDoc* document);

// The entity of a body at a point; the test fails when there is none.
ZOxFACE FaceAt(const ZOxBODY& body, const WrgPoint3d& point);
ZOxEDGE EdgeAt(const ZOxBODY& body, const WrgPoint3d& point);
inline ZOxFACE FaceAt(const UloRef<QNxBody>& body, const WrgPoint3d& at) { return FaceAt(body->GetModelerBody(), at); }
inline ZOxEDGE EdgeAt(const UloRef<QNxBody>& body, const WrgPoint3d& at) { return EdgeAt(body->GetModelerBody(), at); }
