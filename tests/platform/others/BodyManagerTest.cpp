/*
 * Checks the record of which features made or changed which bodies. SetBody and SetFeature fill
 * it, the getters read it from either side, and a transaction must be able to roll it back.
 */
#include <gtest/gtest.h>

#include "others/xt/XTxBodyManager.h"
#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloTransaction.h"

using Ids = XTxBodyManager::Ids;

namespace {
struct BodyManager : testing::Test {
  // Must stay before the manager, whose initialiser creates a segment in it.
  UloDatabase database;
  XTxBodyManager& manager = *Ulo::New<XTxBodyManager>(database.CreateSegment(L"KvResultSegment", nullptr));
  static constexpr XTxBodyManager::Body kSolid{.originallySolid = true}, kSurface{.surface = true};
};
}  // namespace

TEST_F(BodyManager, KnowsBodiesByTheirFeatures) {
  EXPECT_TRUE(manager.IsEmptyBodyManager());
  manager.SetBody(2, kSolid);
  manager.SetBody(9, kSurface);
  manager.SetFeature(5, true, {2, 9});
  manager.SetFeature(7, false, {2});

  EXPECT_EQ(manager.GetFeatures(2), (Ids{5, 7}));
  EXPECT_EQ(manager.GetAffectedStaticBodies(7), Ids{2}) << "changed, but made by feature 5";
  EXPECT_EQ(manager.GetAffectedStaticBodies(5), Ids{});
  // Starts with 1 to show that the call adds to the set instead of replacing it.
  Ids solids{1};
  manager.GetCurrentSolidBodies(solids);
  EXPECT_EQ(solids, (Ids{1, 2}));

  // The new list replaces the old one, so feature 7 no longer belongs to body 2.
  manager.SetFeature(7, false, {9});
  EXPECT_EQ(manager.GetFeatures(2), Ids{5}) << "the feature has left the body";
  manager.RemoveFeature(5);
  EXPECT_FALSE(manager.HasFeatures(2));
  manager.RemoveBody(9);
  EXPECT_EQ(manager.GetAllBodies(), Ids{2});
}

TEST_F(BodyManager, IsRestoredByAnUndo) {
  manager.SetBody(2, kSolid);
  manager.SetFeature(5, true, {2});
  // Transacting starts after the setup, which is the state to return to.
  database.StartTransacting();
  {
    UloTransaction change(L"change");
    manager.RemoveBody(2);
    manager.SetSketchVisible(3, false);
    manager.SetBody(4, kSurface);
  }
  EXPECT_EQ(manager.GetAllBodies(), Ids{2});
  EXPECT_EQ(manager.GetFeatures(2), Ids{5});
  UloTransaction nothing(L"the same again");
  manager.SetBody(2, kSolid);
  manager.SetFeature(5, true, {2});
  EXPECT_FALSE(nothing.HasChanges());
}
