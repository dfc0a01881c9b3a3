/*
 * Tests the services around a database: interface sets, transacted pointers, bulletins, migration
 * packets and cloning. What they share is a question of lifetime and identity: an entry has to
 * vanish with its object, and undo or redo must not bring back what was destroyed. The small
 * classes here register themselves when constructed, so a test only makes or destroys them and
 * looks at what can be found. The fixture starts transacting before each test, and what a test
 * changes outside a transaction leaves no record.
 */
#include <gtest/gtest.h>

#include "Things.h"
#include "ulo/UloCloneCommander.h"
#include "ulo/UloInterface.h"
#include "ulo/UloMigrationPacket.h"
#include "ulo/UloTransactedPtr.h"
#include "ulo/UloTxnBulletin.h"

namespace {
struct Services : testing::Test {
  Services() { database.StartTransacting(); }

  // Has to stay above the database: a bulletin that still belongs to a committed record is
  // destroyed with the database and writes its last sign here.
  std::string log;
  UloDatabase database;
  UloSegment* segment = database.CreateSegment(L"things", nullptr);
};

constexpr HWxGUID kCounter = HWxGUID::FromName("counter");
struct IFxCounter : IFxInterface {
  virtual int Next() = 0;
};
struct Counter : IFxCounter, UloInterface {
  // The set is looked up from the address of the object itself, so a counter has to be made with
  // Ulo::New in a segment of a database. In a transient segment there would be no set to register
  // with.
  Counter() : UloInterface(Ulo::InterfaceSet(this), kCounter) {}
  HWxGUID VirtualGuid() override { return kCounter; }
  IFxInterfaceSet* InterfaceSet() override { return DatabaseInterfaces(); }
  const IFxInterfaceSet* InterfaceSet() const override { return DatabaseInterfaces(); }
  int Next() override { return ++count; }
  int count = 0;
};
struct StaticCounter : IFxStaticInterface, UloStaticInterface {
  StaticCounter() : UloStaticInterface(kCounter) {}
  HWxGUID VirtualGuid() override { return kCounter; }
  IFxInterfaceSet* InterfaceSet() override { return Interfaces(); }
  const IFxInterfaceSet* InterfaceSet() const override { return Interfaces(); }
};
}  // namespace

TEST_F(Services, InterfacesAreFoundAsLongAsTheirObjectsLive) {
  auto* thing = Ulo::New<Thing>(segment);
  IFxInterfaceSet* set = Ulo::InterfaceSet(thing);
  EXPECT_EQ(Ulo::InterfaceSet(&database), set);
  EXPECT_EQ(Ulo::InterfaceSet(Ulo::New<Thing>(Ulo::TransientSegment())), nullptr);
  EXPECT_EQ(set->Find(kCounter), nullptr);

  auto* counter = Ulo::New<Counter>(Ulo::SegmentOf(&database));
  EXPECT_EQ(set->Find<IFxCounter>(kCounter)->Next(), 1);
  // Registering leads both ways: the set finds the counter, and the counter knows its set.
  EXPECT_EQ(counter->InterfaceSet(), set);
  { Counter copy(*counter); }
  EXPECT_EQ(set->Find(kCounter), counter) << "a copy is not registered";
  Ulo::Destroy(counter);
  EXPECT_EQ(set->Find(kCounter), nullptr);
  {
    // Lives on the stack and belongs to no database, since the static set is one for the program.
    // Leaving the block takes it out again.
    StaticCounter shared;
    EXPECT_EQ(Ulo::StaticInterfaceSet()->Find(kCounter), &shared);
  }
  EXPECT_EQ(Ulo::StaticInterfaceSet()->Find(kCounter), nullptr);
}

TEST_F(Services, TransactedPointersComeBackAsLongAsTheirObjectsLive) {
  UloTransactedPtr<int> number;
  UloTransactedPtr<Thing> thing;
  // A pointer outside a database must be told whose transactions are to record its changes.
  number.DbPointee(&database);
  thing.DbPointee(&database);
  int* one = Ulo::New<int>(Ulo::TransientSegment(), 1);
  int* two = Ulo::New<int>(Ulo::TransientSegment(), 2);
  // Set outside a transaction and therefore not recorded; it is the value that undo returns to.
  number.Set(one);
  {
    UloTransaction transaction(L"");
    number.Set(two);
    thing.Set(Ulo::New<Thing>(segment, L"thing"));
    transaction.Commit();
  }
  UloTransaction::Undo(&database);
  EXPECT_EQ(number.Get(), one);
  EXPECT_FALSE(thing);
  UloTransaction::Redo(&database);
  // Taking the pointer out after the redo does not disturb the record: the undo below can still be
  // called.
  EXPECT_EQ(number.Take(), two);
  EXPECT_EQ(thing->name.Get(), L"thing");
  // The record still leads to this object. Undo must notice that it is gone and give null instead
  // of the old address.
  Ulo::Destroy(one);
  UloTransaction::Undo(&database);
  EXPECT_EQ(number.Get(), nullptr) << "its object is gone for good";
  Ulo::Destroy(two);
}

namespace {
struct Bulletin : UloTxnBulletin {
  // Made with plain new and never deleted by the tests: the record of the running transaction
  // takes it over, or the database itself if there is none.
  Bulletin(UloDatabase* database, std::string& log) : UloTxnBulletin(database, Ulo::SegmentOf(database)), log(log) {}
  ~Bulletin() override { log += "~"; }
  void Undo() override { log += "u"; }
  void Redo() override { log += "r"; }
  std::string& log;
};
}  // namespace

TEST_F(Services, BulletinsLiveWithTheRecordOfTheirTransaction) {
  {
    UloDatabase other;
    new Bulletin(&other, log);
    EXPECT_EQ(log, "");
  }
  EXPECT_EQ(log, "~");
  {
    UloTransaction transaction(L"");
    new Bulletin(&database, log);
    transaction.Commit();
  }
  // No destructor sign appears in these three turns, because the record stays alive whether it is
  // done or undone.
  UloTransaction::Undo(&database);
  UloTransaction::Redo(&database);
  UloTransaction::Undo(&database);
  EXPECT_EQ(log, "~uru");
  UloTransaction transaction(L"");
  new Bulletin(&database, log);
  // Adds "u~": an abort first undoes the bulletin and then destroys it. The older one has been
  // undone but not destroyed, so there is no second "~".
  transaction.Abort();
  EXPECT_EQ(log, "~uruu~") << "what is aborted can't be redone, what is undone still can";
}

TEST_F(Services, PacketsAreFoundByTheirOwner) {
  auto* thing = Ulo::New<Thing>(segment);
  auto* first = Ulo::New<UloMigrationPacket>(Ulo::TransientSegment(), UloRefBase(thing));
  auto* second = Ulo::New<UloMigrationPacket>(Ulo::TransientSegment(), UloRefBase(thing));
  // The packets lie in a transient segment, not in that of their owner, and are still found
  // through it, in the order they were made.
  EXPECT_EQ(UloMigrationPacket::PacketsOf(UloRefBase(thing)), (std::vector{first, second}));
  Ulo::Destroy(first);
  EXPECT_EQ(UloMigrationPacket::PacketsOf(UloRefBase(thing)), (std::vector{second}));
  Ulo::Destroy(second);
}

TEST_F(Services, ClonesReferToEachOther) {
  UloSegment* other = database.CreateSegment(L"other", nullptr);
  auto* outside = Ulo::New<Thing>(segment, L"outside");
  auto* mapped = Ulo::New<Thing>(segment, L"mapped");
  auto* target = Ulo::New<Thing>(other, L"target");
  auto* source = Ulo::New<Thing>(segment, L"source", 7);
  auto* box = Ulo::New<Box>(segment, 2.5);
  box->owner = source;
  // The same target as owner, but declared as shared in the fields of Box, so the clone must keep
  // pointing to the source.
  box->shared = source;
  for (Thing* each : {static_cast<Thing*>(box), outside, mapped}) source->friends.Append(each);
  source->weights.Put(1, 0.5);

  UloTransaction transaction(L"");
  UloCloneCommander commander;
  commander.MapSegment(segment, other);
  commander.MapObject(UloRefBase(mapped), UloRefBase(target));
  // The box comes before the source that it refers to. References must thus be redirected whatever
  // the order of adding.
  commander.Add(UloRefBase(box));
  commander.Add(UloRefBase(source));
  ASSERT_TRUE(commander.CloneObjects(0, 3).IsOk());
  ASSERT_EQ(commander.Clones().size(), 2u);
  UloRef<Thing> clone = commander.CloneOf(UloRef<Thing>(source));
  UloRef<Box> boxClone = commander.CloneOf(UloRef<Box>(box));
  EXPECT_EQ(clone->Segment(), other);
  EXPECT_EQ(clone->number.Get(), 7);
  EXPECT_EQ(clone->weights.Get(), source->weights.Get());
  // One friend for each case: a cloned object gives its clone, one that is neither cloned nor
  // mapped stays as it is, and a mapped one gives its target.
  EXPECT_EQ(clone->friends.Get(), (std::vector<UloRef<Thing>>{boxClone, outside, target}));
  EXPECT_EQ(boxClone->owner.Get(), clone);
  EXPECT_EQ(boxClone->shared.Get(), UloRef<Thing>(source));
  EXPECT_EQ(commander.SourceOfClone(boxClone), UloRefBase(box));
  transaction.Abort();
  // Only the target is left, which was there before the transaction; the two clones are gone.
  EXPECT_EQ(other->CountObjects(), 1u);
}
