/*
 * Checks matrices, vectors, planes, boxes, segments and arcs against values that can be worked out
 * by hand. Points are compared with a tolerance, under which 1e-11 apart is equal and 1e-9 is not.
 * This lets a result built from rounded sines and cosines be compared with whole numbers. The
 * tests share only the constants for pi and the three axes, so they can run in any order.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "wrg/BBox.h"
#include "wrg/WrgLineSeg3d.h"
#include "wrg/WrgPlane.h"
#include "wrg/WrgPoint2d.h"

namespace {

constexpr double pi = std::numbers::pi;
const WrgVector3d x = WrgVector3d::kXAxis, y = WrgVector3d::kYAxis, z = WrgVector3d::kZAxis;

TEST(WrgMatrix3d, TheRightMatrixActsFirst) {
  const WrgMatrix3d turn = WrgMatrix3d::rotation(pi / 2, z);
  const WrgMatrix3d move = WrgMatrix3d::translation({1, 0, 0});
  // The move comes first, to (2, 0, 0), and the turn takes that to (0, 2, 0). In the other order
  // the point goes to (0, 1, 0) and then to (1, 1, 0).
  EXPECT_EQ(turn * move * WrgPoint3d(1, 0, 0), WrgPoint3d(0, 2, 0));
  EXPECT_EQ(move * turn * WrgPoint3d(1, 0, 0), WrgPoint3d(1, 1, 0));
  // A vector has no place, so the move leaves it alone.
  EXPECT_EQ(move * turn * x, y);
  WrgMatrix3d later = turn;
  EXPECT_EQ(later.preMultBy(move), move * turn);
  EXPECT_EQ(move(0, 3), 1);
}

TEST(WrgMatrix3d, InverseUndoesAnyTransform) {
  // The last factor has slanted axes and the determinant -1, so transposing its axes would not
  // give the inverse.
  const WrgMatrix3d m = WrgMatrix3d::scaling(3, {1, 2, 3}) * WrgMatrix3d::rotation(0.7, {1, 2, -1}, {4, 0, 1}) *
                        WrgMatrix3d({5, 6, 7}, {1, 0, 0}, {0.5, 1, 0}, {0, 0, -1});
  EXPECT_EQ(m * m.inverse(), WrgMatrix3d());
  EXPECT_EQ(m.inverse() * m, WrgMatrix3d());
  // Scaled about (1, 2, 3): x becomes 1 + 3 * (2 - 1) = 4, while y and z already lie at the
  // centre's values.
  EXPECT_EQ(WrgMatrix3d::scaling(3, {1, 2, 3}) * WrgPoint3d(2, 2, 3), WrgPoint3d(4, 2, 3));
}

TEST(WrgVector3d, RotateToReachesEveryDirection) {
  for (const WrgVector3d& from : {x, y, z, WrgVector3d(1, -2, 3)}) {
    // For -from the cross product is zero and gives no axis to turn about. The last vector is
    // almost opposite to (1, -2, 3), where the cross product is tiny but not zero.
    for (const WrgVector3d& to : {x, -x, y, -y, z, -z, from, -from, WrgVector3d(-1, 2, -3.0000001)}) {
      const WrgMatrix3d turn = from.rotateTo(to);
      EXPECT_EQ((turn * from).normal(), to.normal());
      EXPECT_EQ(turn * turn.inverse(), WrgMatrix3d());
      // A mirror could also take one direction to another, but it would give -1 here.
      EXPECT_NEAR((turn * x).cross(turn * y).dot(turn * z), 1, 1e-12);
    }
  }
}

TEST(WrgVector3d, AnglesAndComparisons) {
  EXPECT_NEAR(x.angleTo(-x), pi, 1e-15);
  EXPECT_NEAR(x.angleTo(y, z), pi / 2, 1e-15);
  EXPECT_NEAR(x.angleTo(y, -z), 3 * pi / 2, 1e-15);
  // The exact angle is less than 2 * pi by so little that a double rounds it to 2 * pi, which must
  // not come out.
  EXPECT_LT(x.angleTo({1, -1e-300, 0}, z), 2 * pi);
  EXPECT_FALSE(x.isEqualTo(-x));
  EXPECT_TRUE(x.isParallelTo(-x * 5));
  EXPECT_FALSE(x.isParallelTo(WrgVector3d()));
  // What is shorter than the tolerance becomes the zero vector, not a unit vector in a chance
  // direction.
  EXPECT_EQ(WrgVector3d(0, 1e-11, 0).normal().length(), 0);
  EXPECT_EQ(WrgPoint3d(1, 1, 1), WrgPoint3d(1, 1, 1 + 1e-11));
  EXPECT_NE(WrgPoint3d(1, 1, 1), WrgPoint3d(1, 1, 1 + 1e-9));
  // The difference is exactly 0.5, so the tolerance includes its limit.
  EXPECT_TRUE(WrgPoint3d(1, 1, 1).isEqualTo({1, 1, 1.5}, WrgTol(0.5)));
}

TEST(WrgPlane, AxesFollowFromTheNormal) {
  EXPECT_EQ(WrgPlane().normal(), z);
  for (const WrgVector3d& normal : {x, y, z, -z, WrgVector3d(1e-3, 0, 1), WrgVector3d(3, 4, 5)}) {
    const WrgPlane plane({1, 2, 3}, normal);
    WrgPoint3d origin;
    WrgVector3d px, py;
    plane.getCoordSystem(origin, px, py);
    EXPECT_EQ(px.cross(py), normal.normal());
    EXPECT_NEAR(px.length(), 1, 1e-15);
    // 7 along the plane and 4 behind it: the distance comes out positive, and the closest point
    // loses only the part along the normal.
    const WrgPoint3d away = WrgPoint3d(1, 2, 3) + px * 7 + normal.normal() * -4;
    EXPECT_NEAR(plane.distanceTo(away), 4, 1e-12);
    EXPECT_EQ(plane.closestPointTo(away), WrgPoint3d(1, 2, 3) + px * 7);
    WrgPlane moved = plane;
    moved.transformBy(WrgMatrix3d::scaling(2) * WrgMatrix3d::rotation(1, y));
    EXPECT_EQ(moved.normal(), (WrgMatrix3d::rotation(1, y) * normal).normal());
  }
}

TEST(BBox, AnEmptyBoxStaysEmptyAndAddsNothing) {
  BBox box;
  EXPECT_TRUE(box.TransformedBy(WrgMatrix3d::scaling(2)).IsEmpty());
  EXPECT_TRUE(box.GrownBy(1).IsEmpty());
  const BBox some({3, 0, 5}, {1, 2, 4});
  EXPECT_EQ(some.Min(), WrgPoint3d(1, 0, 4));
  box.AddBox(some);
  box.AddBox(BBox());
  EXPECT_EQ(box, some);
  EXPECT_TRUE(box.Contains({3, 2, 5}));
  EXPECT_FALSE(box.Contains({3, 2.1, 5}));
  // A quarter turn takes (x, y) to (-y, x), so x from 1 to 3 and y from 0 to 2 become x from -2 to
  // 0 and y from 1 to 3.
  const BBox turned = some.TransformedBy(WrgMatrix3d::rotation(pi / 2, z));
  EXPECT_EQ(turned, BBox({-2, 1, 4}, {0, 3, 5}));
}

TEST(WrgLineSeg3d, StaysBetweenItsEnds) {
  const WrgLineSeg3d segment({0, 0, 0}, {10, 0, 0});
  EXPECT_EQ(segment.closestPointTo({12, 5, 0}), WrgPoint3d(10, 0, 0));
  EXPECT_TRUE(segment.isOn({10, 0, 0}));
  EXPECT_FALSE(segment.isOn({10.1, 0, 0}));
  // The line has no ends: it is met at y = 0 although its point lies at y = 9 and its direction
  // leads away.
  EXPECT_EQ(segment.intersectWith({{4, 9, 0}, y}), WrgPoint3d(4, 0, 0));
  EXPECT_FALSE(segment.intersectWith({{4, 9, 0.1}, y}));
  EXPECT_TRUE(segment.intersectWith({{4, 9, 0.1}, y}, WrgTol(0.2)));
  EXPECT_FALSE(segment.intersectWith({{11, 0, 0}, y}));
  // A line along the segment shares more than one point with it, which counts as no intersection.
  EXPECT_FALSE(segment.intersectWith({{0, 0, 0}, x}));
  const WrgCircArc3d arc{{1, 0, 0}, x, y, 2, x, pi / 2};
  EXPECT_EQ(arc.endPoint(), WrgPoint3d(1, 2, 0));
}

TEST(WrgMatrix2d, InverseUndoesIt) {
  const WrgMatrix2d m{{0, 2}, {-1, 1}, {3, 4}};
  // The first two pairs are the images of the axes and the third is the shift: (0 - 1 + 3, 2 + 1 +
  // 4) = (2, 7).
  EXPECT_EQ(m * WrgPoint2d({1, 1}), (WrgPoint2d{2, 7}));
  EXPECT_EQ(m.inverse() * (m * WrgPoint2d{5, -6}), (WrgPoint2d{5, -6}));
  EXPECT_EQ((m * m.inverse()) * WrgPoint2d({5, -6}), (WrgPoint2d{5, -6}));
}

}  // namespace
