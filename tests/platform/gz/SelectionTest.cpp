/*
 * Checks selection sets: comparison by content, set operations, notification of observers and
 * named sets kept by a manager. Picks are plain numbers, and a helper turns a set back into a
 * vector so that order and duplicates can be compared. The observer test is the delicate one, as
 * its observer changes and releases the set from within the notification.
 */
#include <gtest/gtest.h>

#include "gz/GZxSelectionSetMgr.h"

namespace {
struct Pick : GZxSelection {
  explicit Pick(int what) : what(what) {}
  // Two separate objects with the same number count as equal, which is why the tests can ask with
  // freshly made picks.
  bool IsEqual(const GZxSelection& other) const override {
    auto* pick = dynamic_cast<const Pick*>(&other);
    return pick && pick->what == what;
  }
  int what;
};

SmartPtr<GZxSelectionSet> Set(std::initializer_list<int> picks) {
  SmartPtr<GZxSelectionSet> set = new GZxSelectionSet;
  for (int what : picks) set->Add(new Pick(what));
  return set;
}

std::vector<int> Picks(const GZxSelectionSet& set) {
  std::vector<int> picks;
  for (const auto& selection : set.Selections()) picks.push_back(static_cast<Pick*>(selection.Get())->what);
  return picks;
}

// Lets go of the set, of itself and of another observer as soon as it hears of anything.
struct Leaver : GZxSelectionSetObserver {
  void OnRemoved(const SmartPtr<GZxSelectionSet>& removed) override {
    heard = Picks(*removed);
    observed->RemoveObserver(this);
    // The other observer is still waiting for the same notification and must no longer get it.
    observed->RemoveObserver(other);
    // Both observers are gone by now, so this addition must reach neither.
    observed->Add(new Pick(9));
    // Drops the last reference while RemoveAll is still at work on the set.
    observed = nullptr;
  }
  void OnAdded(const SmartPtr<GZxSelectionSet>&) override { FAIL() << "has left"; }
  void OnSetDeleted() override { FAIL() << "has left"; }

  SmartPtr<GZxSelectionSet> observed;
  GZxSelectionSetObserver* other = nullptr;
  std::vector<int> heard;
};
}  // namespace

TEST(Selection, SetsCompareByWhatIsPicked) {
  using Change = void (GZxSelectionSet::*)(const GZxSelectionSet&);
  const struct {
    Change change;
    std::vector<int> result;
  } cases[] = {
      {&GZxSelectionSet::Union, {1, 2, 2, 3, 4}},
      {&GZxSelectionSet::Subtract, {1}},
      {&GZxSelectionSet::Intersect, {2, 2, 3}},
      {&GZxSelectionSet::SetSelections, {4, 3, 2}},
  };
  for (const auto& c : cases) {
    // With {1, 2, 2, 3} and {4, 3, 2}, union adds just the 4, subtract takes both 2s away, and
    // intersect keeps both.
    SmartPtr<GZxSelectionSet> set = Set({1, 2, 2, 3}), other = Set({4, 3, 2});
    (set.Get()->*c.change)(*other);
    EXPECT_EQ(Picks(*set), c.result);
    (set.Get()->*c.change)(*set);
    EXPECT_EQ(Picks(*set), c.change == &GZxSelectionSet::Subtract ? std::vector<int>() : c.result) << "with itself";
  }
  SmartPtr<GZxSelectionSet> set = Set({1, 2, 2});
  EXPECT_TRUE(set->Contains(new Pick(2)));
  EXPECT_TRUE(set->Contains(*Set({2, 1})));
  EXPECT_FALSE(set->Contains(*Set({2, 3})));
  // Takes away one of the two equal picks, not both.
  EXPECT_TRUE(set->Remove(new Pick(2)));
  EXPECT_FALSE(set->Remove(new Pick(3)));
  EXPECT_EQ(Picks(*set), (std::vector<int>{1, 2}));
}

TEST(Selection, ObserversMayChangeTheSetAndLeaveIt) {
  Leaver leaver, never;
  leaver.observed = Set({1, 2});
  leaver.other = &never;
  leaver.observed->AddObserver(&leaver);
  leaver.observed->AddObserver(&never);
  GZxSelectionSet* set = leaver.observed.Get();
  set->RemoveAll();  // the leaver holds the last reference
  EXPECT_EQ(leaver.heard, (std::vector<int>{1, 2}));
  EXPECT_TRUE(never.heard.empty());
}

TEST(Selection, NamedSetsAreMadeOnDemand) {
  GZxSelectionSetMgr sets;
  EXPECT_FALSE(sets.Get(L"faces", false));
  SmartPtr<GZxSelectionSet> faces = sets.Get(L"faces", true);
  EXPECT_EQ(sets.Get(L"faces", false), faces);
  sets.Remove(L"edges");
  sets.Remove(L"faces");
  EXPECT_FALSE(sets.Get(L"faces", false));
}
