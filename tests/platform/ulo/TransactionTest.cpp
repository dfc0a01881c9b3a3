/*
 * Tests transactions and their records: abort, undo, redo, children, steps shared by databases,
 * and the limit on what is kept. The main measure is the stored form of a segment, which must be
 * the same byte for byte after going back or forth. Steps that touch two databases are undone and
 * redone as one, so several tests look at what happens when one database goes on, closes or drops
 * its redo. The counter in Thing checks alongside that objects are told of appearing and vanishing
 * equally often.
 */
#include <gtest/gtest.h>

#include <map>
#include <set>

#include "Things.h"
#include "support/StoredForm.h"
#include "ulo/UloException.h"
#include "ulo/UloUndoStep.h"

namespace {
struct Transactions : testing::Test {
  // Runs after the members below are made, so the two things exist before transacting starts and
  // no undo can remove them.
  Transactions() { database.StartTransacting(); }
  std::vector<std::byte> Stored() { return UloLoader::Save(*segment); }

  UloDatabase database;
  UloSegment* segment = database.CreateSegment(L"things", nullptr);
  Thing* first = Ulo::New<Thing>(segment, L"first", 1);
  Thing* second = Ulo::New<Thing>(segment, L"second", 2);
};

// Makes one change of every kind, some of them on the same value.
void ChangeEverything(UloSegment* segment, Thing* first, Thing* second) {
  first->name = L"changed";
  first->name = L"changed again";
  first->number = 7;
  first->friends.Append(second);
  first->friends.Append(first);
  // The list goes from second, first to first, second, first; Replace makes the middle one first
  // and Erase drops the front, which leaves first twice. Undo must take these steps back in
  // reverse, since each index holds only for the list at that moment.
  first->friends.Insert(0, first);
  first->friends.Replace(1, first);
  first->friends.Erase(0);
  first->weights.Put(3, 0.5);
  first->weights.Put(3, 0.7);
  first->weights.Drop(3);
  // Edit hands out the whole value for change, unlike Put and Drop, which name a single entry.
  // After the dropped 3 the map holds 9 and 10.
  first->weights.Edit()[9] = 1;
  first->weights.Edit()[10] = 2;
  first->SetFlagWord(0x10);
  auto* box = Ulo::New<Box>(segment, 2.5);
  box->owner = second;
  segment->SetRoot(0, UloRef<Box>(box));
  for (int i = 0; i < 2; ++i) Ulo::New<Hen>(segment, segment);
  segment->RootIndex(HWxGUID::FromName("key"), true);
  // Still the owner of the box above, so undo has to bring back an object that others refer to.
  Ulo::Delete(UloRef<Thing>(second));
  // Made and deleted in the same transaction: it must show neither after the commit nor after undo
  // or redo.
  Ulo::Delete(UloRef<Box>(Ulo::New<Box>(segment, 1.0)));
}
}  // namespace

TEST_F(Transactions, AbortUndoAndRedoRestoreTheStoredForm) {
  const auto before = Stored();
  const int appeared = Thing::appeared;
  {
    UloTransaction aborted(L"aborted");
    ChangeEverything(segment, first, second);
    EXPECT_NE(Stored(), before);
    aborted.Abort();
  }
  EXPECT_EQ(Stored(), before);
  EXPECT_EQ(Thing::appeared, appeared);

  UloTransaction committed(L"committed");
  ChangeEverything(segment, first, second);
  committed.Commit();
  const auto after = Stored();
  // Twice, because a record must not be used up by being played.
  for (int i = 0; i < 2; ++i) {
    EXPECT_TRUE(UloTransaction::Undo(&database));
    EXPECT_EQ(Stored(), before);
    EXPECT_EQ(Thing::appeared, appeared);
    EXPECT_TRUE(UloTransaction::Redo(&database));
    EXPECT_EQ(Stored(), after);
  }
  EXPECT_FALSE(UloTransaction::Redo(&database));
}

TEST_F(Transactions, ReferencesFollowTheirTarget) {
  const UloRef<Thing> ref(second);
  {
    UloTransaction deletion(L"delete");
    Ulo::Delete(ref);
    EXPECT_FALSE(ref);
    // A reference to a deleted object is not a null reference. It keeps its target in mind and
    // only gives nothing for now.
    EXPECT_FALSE(ref.IsNull());
    EXPECT_EQ(ref.Get(), nullptr);
    deletion.Commit();
  }
  UloTransaction::Undo(&database);
  // The same address as before, so plain pointers to the object are good again after the undo.
  EXPECT_EQ(ref.Get(), second);

  UloRef<Thing> made;
  {
    UloTransaction aborted(L"make");
    made = Ulo::New<Thing>(segment, L"made");
    aborted.Abort();
  }
  Thing* next = Ulo::New<Thing>(segment, L"next");
  EXPECT_EQ(made.Get(), nullptr);
  // Both references carry the same id, as the abort gave it back and the next object took it. The
  // id alone can't decide whether a reference still holds.
  EXPECT_NE(made, UloRef<Thing>(next));
  EXPECT_EQ(next->GetObjectId(), second->GetObjectId() + 1) << "an abort gives ids back";

  EXPECT_FALSE(UloRef<Box>(UloRef<Thing>(next))) << "narrowed to a class that it is not of";
  EXPECT_TRUE(UloRef<Thing>(UloRef<UloIDed>(next)));
}

TEST_F(Transactions, AnObjectMayMakeOthersBeforeItIsOneItself) {
  // The egg is made while the arguments for the base of Nest are worked out, when the nest has its
  // place but no constructor has run. The inner New must not take over the state of the outer one.
  const UloRef<Nest> nest(Ulo::New<Nest>(segment, segment));
  EXPECT_EQ(nest.TypeOf(), Nest::Meta());
  EXPECT_EQ(nest->size, 3);
}

TEST_F(Transactions, AnObjectWhoseConstructorThrowsWasNeverThere) {
  const auto before = Stored();
  EXPECT_THROW(Ulo::New<Picky>(segment, UloRef<Thing>()), UloException);
  // The first call throws before the base is constructed, this one after it, when there is already
  // an object that has to be taken apart.
  EXPECT_THROW(Ulo::New<Picky>(segment, 1.0, UloRef<Thing>()), UloException);
  EXPECT_EQ(Stored(), before);
  EXPECT_EQ(segment->CountObjects(), 2u);
  // Shows that the two failures left nothing behind that would disturb the next New.
  EXPECT_TRUE(Ulo::New<Box>(segment, 1.0));
}

TEST_F(Transactions, AChildIsTakenBackAlone) {
  UloTransaction parent(L"parent");
  first->number = 10;
  {
    UloTransaction::Child kept;
    first->number = 11;
    kept.Commit();
  }
  {
    // Never committed, so leaving the block takes its changes back: the number returns to 11, not
    // to 10, because the first child stays.
    UloTransaction::Child dropped;
    first->number = 12;
    first->name = L"dropped";
  }
  EXPECT_EQ(first->number.Get(), 11);
  EXPECT_EQ(first->name.Get(), L"first");
  // Takes back the committed child as well, down to the 1 from before the parent.
  parent.Abort();
  EXPECT_EQ(first->number.Get(), 1);
}

TEST_F(Transactions, WhatTwoDatabasesShareIsUndoneAsOne) {
  UloDatabase other;
  other.StartTransacting();
  auto* guest = Ulo::New<Thing>(other.CreateSegment(L"things", nullptr), L"guest");
  UloTransaction both(L"both");
  guest->number = 5;
  first->number = 5;
  both.Commit();
  {
    UloTransaction alone(L"alone");
    guest->number = 6;
    alone.Commit();
  }
  // The shared step is the last one here, but the other database has a newer step on top of it.
  // Undoing it now would set the guest back beneath that step.
  EXPECT_FALSE(UloTransaction::Undo(&database)) << "the other database has gone on";
  EXPECT_TRUE(UloTransaction::Undo(&other));
  // Undoes the shared step in both databases, so the guest goes from 5 to 0 although only this one
  // was asked.
  EXPECT_TRUE(UloTransaction::Undo(&database));
  EXPECT_EQ(guest->number.Get(), 0);
  EXPECT_EQ(first->number.Get(), 1);
}

TEST_F(Transactions, ADatabaseMayCloseWhileRecordsLeadToIt) {
  const int appeared = Thing::appeared;
  for (bool cleared : {false, true}) {
    for (bool committed : {false, true}) {
      // Declared before the other database and so alive after it closes, with records that lead to
      // objects no longer there.
      UloTransaction both(L"both");
      UloRef<Thing> guest, deleted;
      {
        UloDatabase other;
        other.StartTransacting();
        UloSegment* things = other.CreateSegment(L"things", nullptr);
        guest = Ulo::New<Thing>(things, L"guest");
        deleted = Ulo::New<Thing>(things, L"deleted");
        Ulo::Delete(deleted);
        guest->number = 5;
        first->number = 5;
        if (cleared) other.Clear(things);
        // Only the guest counts; the other thing is deleted already, although the record may still
        // hold it.
        EXPECT_EQ(other.FindSegment(L"things")->CountObjects(), cleared ? 0u : 1u);
        if (committed) both.Commit();
      }
      EXPECT_FALSE(guest);
      if (!committed) {
        both.Abort();
      } else {
        // The part in this database is still undone. It also sets the number back to 1 for the
        // next of the four rounds.
        EXPECT_TRUE(UloTransaction::Undo(&database)) << "what is left of it";
      }
      EXPECT_EQ(first->number.Get(), 1);
      EXPECT_FALSE(deleted);
      // Closing has already told the objects of the other database that they vanish. Neither abort
      // nor undo may tell them again.
      EXPECT_EQ(Thing::appeared, appeared);
    }
  }
}

// A step that is dropped takes along what needs it: here the redo of the other database.
TEST_F(Transactions, NothingIsRedoneOutOfOrder) {
  UloDatabase other;
  other.StartTransacting();
  auto* guest = Ulo::New<Thing>(other.CreateSegment(L"things", nullptr), L"guest");
  auto change = [](std::vector<Thing*> things) {
    UloTransaction transaction(L"");
    for (Thing* thing : things) thing->friends.Append(thing);
    transaction.Commit();
  };
  change({first, guest});
  change({guest});
  UloTransaction::Undo(&other);
  UloTransaction::Undo(&other);
  // A new step here drops the redo of the shared one. The second step of the guest was made on top
  // of that, so its redo has to go too, or it would append to a list without the first entry.
  change({first});
  EXPECT_FALSE(UloTransaction::Redo(&other));
  EXPECT_TRUE(guest->friends.empty());
}

// What is loaded or migrated in between is final and may have changed or deleted what the records are about.
TEST_F(Transactions, RecordsSurviveFinalChanges) {
  {
    UloTransaction recorded(L"");
    for (int i = 0; i < 9; ++i) first->friends.Append(second);
    first->friends.Replace(8, first);
    second->name = std::wstring(100, L'x');
    recorded.Commit();
  }
  const UloRef<Thing> ref(second);
  {
    UloJournal::Pause pause;
    // Empties the list that the record knows with nine entries. Undo and redo must check their
    // indexes against what is there now.
    first->friends.Edit().clear();
    Ulo::Delete(second);
  }
  EXPECT_TRUE(UloTransaction::Undo(&database));
  EXPECT_TRUE(UloTransaction::Redo(&database));
  // The deletion was not recorded, so nothing in the steps may bring the object back.
  EXPECT_FALSE(ref);
}

TEST_F(Transactions, ObjectsWithoutARecordLeaveRoomForThoseThatComeBack) {
  UloTransaction recorded(L"");
  const UloRef<Thing> third(Ulo::New<Thing>(segment, L"third"));
  recorded.Commit();
  // Made outside a transaction and therefore without a record. It gets id 3 behind the third with
  // 2, and stays when the third is undone.
  const UloRef<Thing> late(Ulo::New<Thing>(segment, L"late"));
  const auto expectStored = [&](size_t count) {
    UloDatabase fresh;
    UloSegment* read = fresh.CreateSegment(L"things", nullptr);
    HWxResult partial;
    EXPECT_TRUE(UloLoader::Load(*read, Stored(), partial).IsOk());
    EXPECT_EQ(read->CountObjects(), count);
  };
  expectStored(4);
  EXPECT_TRUE(UloTransaction::Undo(&database));
  expectStored(3);
  // Must not get the free id 2, since the redo below returns the third object to it.
  const UloRef<Thing> later(Ulo::New<Thing>(segment, L"later"));
  EXPECT_TRUE(UloTransaction::Redo(&database));
  expectStored(5);
  for (const UloRef<Thing>& thing : {third, late, later}) EXPECT_EQ(segment->Find(thing.Id()), thing);
}

TEST_F(Transactions, ADifferenceOfStoredFormsIsNamed) {
  second->friends.Append(first);
  const StoredForm before(database);
  database.CreateSegment(L"empty", nullptr);
  // A segment without objects makes no difference, although only one of the two forms has it.
  EXPECT_TRUE(SameForm(before, StoredForm(database)));
  auto difference = [&] { return std::string(SameForm(before, StoredForm(database)).message()); };

  first->number = 7;
  // Fields count in the order of Fields in Thing: name is 1, number 2 and friends 3. Each change
  // is taken back before the next, so that only one difference is there to be named.
  EXPECT_EQ(difference(), "segment things: Thing 0, field Thing 2: 1 and 7");
  first->number = 1;
  second->friends.Append(second);
  EXPECT_EQ(difference(), "segment things: Thing 1, field Thing 3: object 0 and object 0, object 1");
  second->friends.Erase(1);
  Ulo::New<Box>(segment, 1.0);
  EXPECT_EQ(difference(), "segment things: only the second has Box 2");
}

TEST_F(Transactions, TheOldestGoWhenAllHoldTooMuch) {
  // Static and thus shared with the other tests, so the old limit is put back at the end. The
  // checks up to there use EXPECT, which goes on after a failure.
  const size_t limit = std::exchange(UloUndoStep::mostBytes, 2000);
  constexpr int kSteps = 200;
  for (int i = 1; i <= kSteps; ++i) {
    UloTransaction transaction(L"count");
    first->number = i;
    transaction.Commit();
  }
  int undone = 0;
  while (UloTransaction::Undo(&database)) ++undone;
  EXPECT_GT(undone, 5);
  EXPECT_LT(undone, 100);
  // The newest steps are the ones kept: with 40 undone, for example, the number is back at 160,
  // and the first 160 steps can't be undone any more.
  EXPECT_EQ(first->number, kSteps - undone);

  UloUndoStep::mostBytes = 1;
  UloTransaction transaction(L"large");
  first->number = -1;
  transaction.Commit();
  EXPECT_TRUE(UloTransaction::Undo(&database)) << "the newest always stays";
  UloUndoStep::mostBytes = limit;
}

TEST_F(Transactions, AreToldToObservers) {
  struct Observer : UloTxnObserver {
    HWxResult PreCommit(UloTransaction& transaction) override { return Note("commit", transaction.Databases().size()); }
    HWxResult PostCommit(const std::vector<UloDatabase*>& databases) override {
      return Note("committed", databases.size());
    }
    HWxResult PreUndo(UloDatabase* database) override { return Note("undo", names.at(database)); }
    HWxResult PostUndo(UloDatabase* database) override { return Note("undone", names.at(database)); }
    HWxResult PreRedo(UloDatabase* database) override { return Note("redo", names.at(database)); }
    HWxResult PostRedo(UloDatabase* database) override { return Note("redone", names.at(database)); }
    HWxResult Note(const char* what, size_t number) {
      // The inner parentheses matter: a pointer plus a character would move the pointer instead of
      // joining texts.
      told.insert(what + (' ' + std::to_string(number)));
      return {};
    }
    std::map<UloDatabase*, size_t> names;
    // A multiset, because the order in which the databases are told is not part of the test. The
    // number is a count of databases for commits and a name from the map for undo and redo.
    std::multiset<std::string> told;
  } observer;
  UloDatabase other;
  other.StartTransacting();
  Thing* third = Ulo::New<Thing>(other.CreateSegment(L"things", nullptr), L"third", 3);
  observer.names = {{&database, 1}, {&other, 2}};
  UloTransaction both(L"both");
  first->number = third->number = 7;
  both.Commit();
  UloTransaction joined(L"");
  second->number = 8;
  // Joins the step of the transaction before, though it touched only one of its two databases. The
  // single undo below therefore reaches both.
  joined.CommitToLastStep();
  using Told = std::multiset<std::string>;
  EXPECT_EQ(std::exchange(observer.told, {}), (Told{"commit 2", "committed 2", "commit 1", "committed 1"}));
  EXPECT_TRUE(UloTransaction::Undo(&database));
  EXPECT_TRUE(UloTransaction::Redo(&other));
  EXPECT_EQ(observer.told,
            (Told{"undo 1", "undo 2", "undone 1", "undone 2", "redo 1", "redo 2", "redone 1", "redone 2"}));
}
