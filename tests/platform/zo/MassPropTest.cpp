/*
 * Checks that mass properties can be summed and transformed as plain states, with the same outcome
 * as uniting the bodies and transforming the result. A second test takes one stored object through
 * calculating, a mass set by the user, invalidating and clearing, and follows which values survive
 * each step.
 */
#include <gtest/gtest.h>

#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/ZOxMassProp.h"

namespace {

ZOxMassPropState Calculated(const ZOxBODY& body, double density) {
  ZOxMassPropState state;
  EXPECT_TRUE(state.Calculate(body, density, {}).IsOk());
  return state;
}

void ExpectSame(const ZOxMassPropState& a, const ZOxMassPropState& b) {
  EXPECT_NEAR(a.volume, b.volume, 1e-9);
  EXPECT_NEAR(a.mass, b.mass, 1e-9);
  EXPECT_NEAR(a.area, b.area, 1e-9);
  EXPECT_LT(a.centre.distanceTo(b.centre), 1e-9);
  for (int i = 0; i < 9; ++i) EXPECT_NEAR(a.inertia(i / 3, i % 3), b.inertia(i / 3, i % 3), 1e-8) << i;
}

}  // namespace

// The cuboids have volumes 24 and 5 and stand apart in x, so together they give 29 and, at density
// 2, a mass of 58. If they overlapped, the sum would count the shared part twice and differ from
// the united body.
TEST(MassProp, SumsAndTransformsAreThoseOfTheBodies) {
  ZOxBODY one, two;
  ASSERT_TRUE(zox::make_cuboid(2, 3, 4, one).IsOk());
  ASSERT_TRUE(zox::make_cuboid(1, 1, 5, two).IsOk());
  ASSERT_TRUE(zox::translate_body(two, {10, 1, 2}).IsOk());
  ZOxMassPropState sum;
  sum += Calculated(one, 2);
  sum += Calculated(two, 2);
  const WrgMatrix3d matrix = WrgMatrix3d::rotation(1, {1, 2, 3}, {4, 5, 6}) * WrgMatrix3d::scaling(1.5);
  ZOxMassPropState moved = sum;
  moved.TransformBy(matrix);

  ASSERT_TRUE(zox::unite(two, one).IsOk());
  ExpectSame(sum, Calculated(one, 2));
  ASSERT_TRUE(zox::transform_body(matrix, one).IsOk());
  ExpectSame(moved, Calculated(one, 2));
  ExpectSame(Calculated({}, 2), {});
}

TEST(MassProp, WhatTheUserSetStays) {
  UloDatabase database;
  auto* stored = Ulo::New<ZOxMassProp>(database.CreateSegment(L"s", nullptr));
  ZOxBODY body;
  ASSERT_TRUE(zox::make_cuboid(1, 1, 3, body).IsOk());
  EXPECT_TRUE(stored->RecalcRequired({}, 1));
  ASSERT_TRUE(stored->Calculate(body, 1, {}).IsOk());
  EXPECT_FALSE(stored->RecalcRequired({}, 1));
  EXPECT_TRUE(stored->RecalcRequired({}, 7));

  ZOxMassPropState state = stored->GetState();
  state.mass = 0.7;
  state.massOverride = ZOxMassPropState::eByUser;
  state.SetDensity(0.7 / state.volume);
  stored->SetState(state);
  // Only the mass stays valid here, so calculating at density 5 has to keep 0.7.
  stored->Invalidate();
  EXPECT_EQ(stored->GetState().valid, ZOxMassPropState::eMass);
  ASSERT_TRUE(stored->Calculate(body, 5, {}).IsOk());
  EXPECT_EQ(stored->GetState().mass, 0.7);
  stored->ClearOverrides(false, true);
  EXPECT_EQ(stored->GetState().massOverride, ZOxMassPropState::eByUser);
  // Clearing the mass override makes the volume of 3 count again: 3 * 5 = 15.
  stored->ClearOverrides(true, false);
  EXPECT_TRUE(stored->RecalcRequired({}, 5));
  ASSERT_TRUE(stored->Calculate(body, 5, {}).IsOk());
  EXPECT_NEAR(stored->GetState().mass, 15, 1e-9);
}
