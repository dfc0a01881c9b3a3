/*
 * Tests how segments are written to a file and read back, including old revisions, removed base
 * classes, damaged bytes and saves that fail. Most tests build a small model, save it, open it in
 * a second database and compare. Segments are read one by one when something in them is needed, so
 * several tests check that a segment stays unread and still survives the next save. Others skip
 * the file and pass the bytes of one segment from UloLoader::Save or SaveAs straight to Load. Load
 * reports in two ways: its result says whether the segment could be read, and partial tells of
 * single objects that could not be restored properly.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <fstream>
#include <random>

#include "Things.h"
#include "ulo/UloDump.h"
#include "ulo/UloLoader.h"
#include "ulo/UloStream.h"

namespace {
struct Storage : testing::Test {
  std::wstring Path(const char* name) const { return files.File(name); }

  TestFolder files;
  // A reference into files, so it must be declared after it.
  const std::filesystem::path& folder = files.path;
};

// Makes two segments that refer to each other: the last thing is the root and has the box as its
// friend, and the box has that thing as its owner. The things are numbered from 0 to count - 1.
// The count must be at least 1, since the last thing is used without a test.
void Fill(UloDatabase& database, const std::wstring& name, int count = 3) {
  UloSegment* things = database.CreateSegment(L"things", nullptr);
  UloSegment* boxes = database.CreateSegment(L"boxes", nullptr);
  Thing* thing = nullptr;
  for (int i = 0; i < count; ++i) thing = Ulo::New<Thing>(things, name, i);
  auto* box = Ulo::New<Box>(boxes, 1.5);
  box->owner = thing;
  thing->friends.Append(box);
  thing->weights.Put(2, 0.25);
  things->SetRoot(0, UloRef<Thing>(thing));
}

UloRef<Thing> RootOf(UloDatabase& database) {
  UloSegment* things = database.LoadSegment(L"things");
  // Gives a null reference when the segment can't be loaded, so callers that expect failure must
  // test it before use.
  return things ? UloRef<Thing>(things->GetRoot(0)) : nullptr;
}
}  // namespace

TEST_F(Storage, OpensAsItWasSaved) {
  UloDatabase database;
  // One character lies beyond the first 65536 code points, so a text encoding that knows only
  // 16-bit units without pairs would lose it.
  Fill(database, L"päper \U0001F4C4");
  ASSERT_TRUE(database.Save(Path("a")).IsOk());

  UloDatabase opened;
  ASSERT_TRUE(opened.Open(Path("a")).IsOk());
  EXPECT_EQ(opened.GetGuid(), database.GetGuid());
  UloRef<Thing> root = RootOf(opened);
  ASSERT_TRUE(root);
  EXPECT_EQ(root->name.Get(), L"päper \U0001F4C4");
  EXPECT_FALSE(opened.FindSegment(L"boxes")->IsLoaded());
  EXPECT_TRUE(UloRef<Box>(root->friends->front())) << "the class is known before the object is read";
  EXPECT_FALSE(opened.FindSegment(L"boxes")->IsLoaded());
  // Going through the reference reads the boxes; up to here only the things were loaded.
  EXPECT_EQ(UloRef<Box>(root->friends->front())->owner.Get(), root);
  for (const wchar_t* name : {L"things", L"boxes"}) {
    // Compares whole stored forms, byte by byte, which also covers ids, roots and fields that
    // aren't looked at above.
    EXPECT_EQ(UloLoader::Save(*opened.FindSegment(name)), UloLoader::Save(*database.FindSegment(name)));
  }
}

TEST_F(Storage, SavingAgainKeepsWhatWasNotRead) {
  UloDatabase database;
  Fill(database, L"old");
  ASSERT_TRUE(database.Save(Path("a")).IsOk());
  UloDatabase opened;
  ASSERT_TRUE(opened.Open(Path("a")).IsOk());
  RootOf(opened)->name = L"new";
  // Written over the file that it was opened from, while the boxes are still only in there. Their
  // bytes have to be carried over unread, and once more for the new file b.
  ASSERT_TRUE(opened.Save(Path("a")).IsOk());
  ASSERT_TRUE(opened.Save(Path("b")).IsOk());
  EXPECT_FALSE(opened.FindSegment(L"boxes")->IsLoaded());
  for (const char* name : {"a", "b"}) {
    UloDatabase again;
    ASSERT_TRUE(again.Open(Path(name)).IsOk());
    EXPECT_EQ(RootOf(again)->name.Get(), L"new");
    EXPECT_EQ(UloRef<Box>(RootOf(again)->friends->front())->size.Get(), 1.5);
  }
}

TEST_F(Storage, WhatIsUndoneAndRedoneAfterASaveIsSavedAgain) {
  UloDatabase database;
  database.StartTransacting();
  Fill(database, L"old");
  UloTransaction change(L"change");
  RootOf(database)->name = L"new";
  change.Commit();
  // Each round saves first and turns afterwards, so the files hold "new", "old" and "new". Undo
  // and redo must therefore mark the segment as changed, or the second save would leave the file
  // as it was.
  for (const auto& turn : {&UloTransaction::Undo, &UloTransaction::Redo, &UloTransaction::Undo}) {
    ASSERT_TRUE(database.Save(Path("a")).IsOk());
    UloDatabase opened;
    ASSERT_TRUE(opened.Open(Path("a")).IsOk());
    EXPECT_EQ(RootOf(opened)->name.Get(), RootOf(database)->name.Get());
    EXPECT_TRUE(turn(&database));
  }
}

TEST_F(Storage, OlderRevisionsAreReadAndNewerOnesRefused) {
  UloDatabase database;
  Fill(database, L"old");
  UloSegment* things = database.FindSegment(L"things");
  auto load = [&](uint16_t revision) {
    UloDatabase fresh;
    UloSegment* segment = fresh.CreateSegment(L"things", nullptr);
    // SaveAs writes the thing as if its class had the given revision. Weights came with revision
    // 2: for 1 they are not in the bytes and the default {1: 1.0} is filled in, for 2 the stored
    // 0.25 comes back, and 3 is newer than the class and fails, which gives -1.0.
    HWxResult partial, loaded = UloLoader::Load(*segment, UloLoader::SaveAs(*things, {{"Thing", revision}}), partial);
    EXPECT_EQ(segment->IsChanged(), revision != 2) << "to be saved anew";
    return loaded.IsOk() ? UloRef<Thing>(segment->GetRoot(0))->weights->begin()->second : -1.0;
  };
  EXPECT_EQ(load(1), 1.0) << "the default of a field that came later";
  EXPECT_EQ(load(2), 0.25);
  EXPECT_EQ(load(3), -1.0);
}

TEST_F(Storage, AClassWithoutFieldsIsStoredAsItsBase) {
  UloDatabase database, fresh;
  UloSegment* things = database.CreateSegment(L"things", nullptr);
  // Neither Sealed nor Crate has a Fields of its own, so the one of Box describes them. The object
  // must still come back as a Sealed, with weights from Thing and size from Box.
  auto* sealed = Ulo::New<Sealed>(things);
  sealed->weights.Put(2, 0.25);
  sealed->size = 1.5;
  things->SetRoot(0, UloRef<Thing>(sealed));
  HWxResult partial;
  UloSegment* segment = fresh.CreateSegment(L"things", nullptr);
  ASSERT_TRUE(UloLoader::Load(*segment, UloLoader::Save(*things), partial).IsOk());
  UloRef<Sealed> loaded(segment->GetRoot(0));
  ASSERT_TRUE(loaded);
  EXPECT_EQ(loaded->weights->begin()->second, 0.25);
  EXPECT_EQ(loaded->size.Get(), 1.5);
}

TEST_F(Storage, TransientObjectsAreLeftOut) {
  UloDatabase database, fresh;
  UloSegment* things = database.CreateSegment(L"things", nullptr);
  auto* thing = Ulo::New<Thing>(things, L"thing");
  // Two objects that are not stored, for different reasons: a Ghost calls itself transient
  // although its segment is stored, and the other is an ordinary thing in a transient segment.
  thing->friends.Append(Ulo::New<Ghost>(things));
  thing->friends.Append(Ulo::New<Thing>(Ulo::TransientSegment(1), L"elsewhere"));
  thing->friends.Append(Ulo::New<Thing>(things, L"friend"));
  things->SetRoot(0, UloRef<Thing>(thing));
  HWxResult partial;
  UloSegment* segment = fresh.CreateSegment(L"things", nullptr);
  ASSERT_TRUE(UloLoader::Load(*segment, UloLoader::Save(*things), partial).IsOk());
  EXPECT_EQ(segment->CountObjects(), 2);
  UloRef<Thing> loaded(segment->GetRoot(0));
  // The places in the list stay: references to what was left out become null, so the friend is
  // still the third.
  ASSERT_EQ(loaded->friends.size(), 3);
  EXPECT_TRUE(loaded->friends->at(0).IsNull());
  EXPECT_TRUE(loaded->friends->at(1).IsNull());
  EXPECT_EQ(loaded->friends->at(2)->name.Get(), L"friend");
}

namespace {
// A class that was once derived from another one, Elder, which is no more; it has lost a field and won one.
class Younger : public Thing {
  ULO_PERSISTENT(Younger, Thing, 2)
 public:
  template <class Archive>
  void Fields(Archive& a) {
    // Describes the data of the removed base only so that it can be read past. The numbers bound
    // the revisions that had the field, so an Elder of revision 0 brings the text and one of
    // revision 3 the number.
    a.Removed("Elder", [](auto& elder) {
      elder.Dropped(0, 0, std::wstring(L"a name"));
      elder.Dropped(1, 9, uint64_t{8});
    });
    // Found in revisions 0 and 1 of Younger only. Writing and reading share this function, so the
    // order of the calls must not differ between them.
    a.Dropped(0, 1, std::string("lost"));
    a(size);
    a.template Base<Thing>(this);
  }
  UloField<double> size;
  // Not a field and never stored. It keeps the revisions that PostRestore was told, for the test
  // to look at.
  std::vector<int> restored;

 protected:
  HWxResult PostRestore(uint16_t stored) override {
    // The argument is the revision of this class alone; that of a base has to be asked for by its
    // type.
    restored = {stored, StoredRevision(Thing::Meta())};
    return PostRestoreBase<Thing>();
  }
};
}  // namespace

ULO_REGISTER(Younger)

TEST_F(Storage, RemovedBaseClassesAreReadAndDropped) {
  UloDatabase database;
  UloSegment* segment = database.CreateSegment(L"things", nullptr);
  auto* stored = Ulo::New<Younger>(segment);
  stored->size = 2.5;
  stored->name = L"younger";
  for (const UloRevisions& older :
       {UloRevisions{}, UloRevisions{{"Elder", 0}, {"Younger", 0}}, UloRevisions{{"Elder", 3}, {"Younger", 1}}}) {
    UloDatabase fresh;
    UloSegment* loaded = fresh.CreateSegment(L"things", nullptr);
    HWxResult partial;
    ASSERT_TRUE(UloLoader::Load(*loaded, UloLoader::SaveAs(*segment, older), partial).IsOk());
    UloRef<Younger> read(loaded->Find(0));
    EXPECT_EQ(read->size.Get(), 2.5);
    EXPECT_EQ(read->name.Get(), L"younger");
    // A class that older does not name is written in its present revision: the empty list gives
    // {2, 2}, the others {0, 2} and {1, 2}. Thing is never named, so its part is 2 throughout.
    EXPECT_EQ(read->restored, (std::vector<int>{older.Find("Younger", 2), 2}));
  }
}

namespace {
class Stranger final : public UloIDed {
  ULO_PERSISTENT(Stranger, UloIDed, 0)
};
}  // namespace

ULO_REGISTER(Stranger)

TEST_F(Storage, AReferenceLeadsToItsClassOnly) {
  UloDatabase database, other;
  UloSegment* boxes = database.CreateSegment(L"boxes", nullptr);
  auto* box = Ulo::New<Box>(boxes, 1.5);
  box->owner = Ulo::New<Thing>(boxes, L"thing");
  const auto* stranger = Ulo::New<Stranger>(boxes);
  UloOutline outline;
  std::vector<std::byte> bytes = UloLoader::Save(*boxes, &outline);
  // References within a segment are stored as the object id plus one. The box is 0, the thing 1
  // and the stranger 2, so 3 makes the owner a stranger.
  const uint32_t wrong = stranger->GetObjectId() + 1;
  // The last two fields of a Box are owner and shared, so two before the end is the owner. Adding
  // a field to Box behind it would move this place.
  std::memcpy(bytes.data() + outline.fields[outline.objects[0].endOfFields - 2].from, &wrong, sizeof wrong);
  // Without a new seal the changed bytes would be refused as a whole, and the test of the single
  // reference would never be reached.
  UloLoader::Seal(bytes);
  HWxResult partial;
  UloDatabase fresh;
  UloSegment* loaded = fresh.CreateSegment(L"boxes", nullptr);
  EXPECT_TRUE(UloLoader::Load(*loaded, bytes, partial).IsOk());
  EXPECT_FALSE(partial.IsOk());
  EXPECT_TRUE(loaded->Find(0).IsTargetBogus());

  // What another segment took for a thing turns out to be something else when it is read.
  box->owner = Ulo::New<Thing>(database.CreateSegment(L"things", nullptr), L"thing");
  // The first object of its segment, just like the thing that the box refers to. When both
  // contents meet in one database, the reference finds an object with the right id but of the
  // wrong class, and must give null.
  Ulo::New<Stranger>(other.CreateSegment(L"things", nullptr));
  UloDatabase mixed;
  UloSegment *reader = mixed.CreateSegment(L"boxes", nullptr), *read = mixed.CreateSegment(L"things", nullptr);
  ASSERT_TRUE(UloLoader::Load(*reader, UloLoader::Save(*boxes), partial).IsOk());
  ASSERT_TRUE(UloLoader::Load(*read, UloLoader::Save(*other.FindSegment(L"things")), partial).IsOk());
  EXPECT_EQ(UloRef<Box>(reader->Find(0))->owner.Get().Get(), nullptr);
}

namespace {
// A class that needs something, once it is read, that may be missing
class Dependent : public Thing {
  ULO_PERSISTENT(Dependent, Thing, 0)
 public:
  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<Thing>(this);
  }

 protected:
  HWxResult PostRestore(uint16_t) override {
    // Throws when the first friend is null. The loader has to catch that for this one object and
    // go on with the next.
    name = friends->front()->name.Get();
    return {};
  }
};
}  // namespace

ULO_REGISTER(Dependent)

TEST_F(Storage, AnObjectThatMissesSomethingStaysAndIsReported) {
  UloDatabase database;
  UloSegment* things = database.CreateSegment(L"things", nullptr);
  // The list is built before the loop starts, so the needed thing gets id 0. The dependent with a
  // null friend is 1 and the one that can be restored is 2.
  for (const Thing* needed : {static_cast<Thing*>(nullptr), Ulo::New<Thing>(things, L"needed")}) {
    Ulo::New<Dependent>(things)->friends.Append(needed);
  }
  ASSERT_TRUE(database.Save(Path("a")).IsOk());
  UloDatabase opened;
  ASSERT_TRUE(opened.Open(Path("a")).IsOk());
  UloSegment* read = opened.LoadSegment(L"things");
  ASSERT_TRUE(read);
  EXPECT_EQ(read->LoadResult().Code(), 0xE04BF003u);
  // The object that failed is counted too: it is kept, and only the load result tells of the
  // error.
  EXPECT_EQ(read->CountObjects(), 3u);
  EXPECT_EQ(UloRef<Thing>(read->Find(2))->name.Get(), L"needed");
}

TEST_F(Storage, ObjectsKeepTheirOrder) {
  UloDatabase database;
  UloSegment* users = database.CreateSegment(L"users", nullptr);
  UloSegment* things = database.CreateSegment(L"things", nullptr);
  Thing* user = Ulo::New<Thing>(users, L"user");
  // Each one goes to the front, so the list runs 2, 1, 0 and only sorting can put it in the order
  // in which the objects were made.
  for (int i = 0; i < 3; ++i) user->friends.Insert(0, Ulo::New<Thing>(things, L"friend", i));
  ASSERT_TRUE(database.Save(Path("a")).IsOk());
  UloDatabase opened;
  ASSERT_TRUE(opened.Open(Path("a")).IsOk());
  auto friends = UloRef<Thing>(opened.FindSegment(L"users")->Find(0))->friends.Get();
  // A new one comes behind those that nobody has read yet.
  friends.push_back(Ulo::New<Thing>(opened.FindSegment(L"things"), L"new", 3));
  std::sort(friends.begin(), friends.end());
  for (int i = 0; i < 4; ++i) EXPECT_EQ(friends[i]->number, i);
}

TEST_F(Storage, AFileThatWasTakenAwayIsWrittenAnew) {
  UloDatabase database;
  Fill(database, L"old");
  ASSERT_TRUE(database.Save(Path("a")).IsOk());
  UloDatabase opened;
  ASSERT_TRUE(opened.Open(Path("a")).IsOk());
  RootOf(opened)->name = L"new";
  // The boxes have not been read and the path no longer leads to them, so they have to come from
  // what the database has kept since opening.
  std::filesystem::remove(folder / "a");
  ASSERT_TRUE(opened.Save(Path("a")).IsOk());
  UloDatabase again;
  ASSERT_TRUE(again.Open(Path("a")).IsOk());
  EXPECT_EQ(RootOf(again)->name.Get(), L"new");
  EXPECT_EQ(UloRef<Box>(RootOf(again)->friends->front())->size.Get(), 1.5) << "though it was not read";
}

TEST_F(Storage, DamagedFilesAreRefused) {
  UloDatabase database;
  Fill(database, L"name", 300);
  ASSERT_TRUE(database.Save(Path("a")).IsOk());
  std::ifstream stream(folder / "a", std::ios::binary);
  const std::string whole((std::istreambuf_iterator<char>(stream)), {});
  // Refusing the file is fine, and so is refusing a segment. What does load must consist of
  // objects with a class, and nothing may crash on the way.
  auto use = [&](const std::string& bytes) {
    // The temporary stream is closed at the end of this statement, so the file is complete before
    // it is opened below.
    std::ofstream(folder / "b", std::ios::binary) << bytes;
    UloDatabase damaged;
    if (!damaged.Open(Path("b")).IsOk()) return;
    for (UloSegment* segment : damaged.Segments()) {
      if (segment->Load().IsOk()) segment->ForEach([](UloIDed& object) { EXPECT_TRUE(object.GetMeta()); });
    }
  };
  // A fixed seed, so that a failure can be repeated with the same bytes.
  std::mt19937 random(1);
  for (int i = 0; i < 40; ++i) {
    // The remainder is less than the size, so at least the last byte is always cut off.
    use(whole.substr(0, random() % whole.size()));
    std::string noisy = whole;
    for (int n = 0; n < 20; ++n) noisy[random() % noisy.size()] = static_cast<char>(random());
    use(noisy);
  }

  // Past the checksum too, every count and index is tested against what is there.
  auto content = UloLoader::Save(*database.FindSegment(L"things"));
  for (int i = 0; i < 2000; ++i) {
    auto bytes = content;
    // Leaves the first 12 bytes alone. The round has no expectation, as a changed byte may still
    // give valid content; it only has to return.
    bytes[12 + random() % (bytes.size() - 12)] = static_cast<std::byte>(random());
    UloLoader::Seal(bytes);
    UloDatabase fresh;
    HWxResult partial;
    (void)UloLoader::Load(*fresh.CreateSegment(L"things", nullptr), bytes, partial);
  }
}

// A disk can be full at every size, in place and as a new file.
TEST_F(Storage, AFailedSaveLeavesTheOldFile) {
  // Writing past the limit raises this signal, which would end the process. Ignored, it lets the
  // write fail with an error that Save can report.
  signal(SIGXFSZ, SIG_IGN);
  UloDatabase database;
  Fill(database, L"old");
  ASSERT_TRUE(database.Save(Path("a")).IsOk());
  RootOf(database)->name = std::wstring(60000, L'x');
  rlimit free{};
  getrlimit(RLIMIT_FSIZE, &free);
  int failed = 0;
  for (rlim_t limit = 0; limit < 160000; limit += 8000) {
    // Lowers only the soft limit and keeps the hard one, so that the process may raise it again
    // without special rights.
    rlimit full{limit, free.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    bool saved = database.Save(Path("a")).IsOk();
    bool copied = database.Save(Path("b"), true).IsOk();
    // The limit holds for every file of the process, so it is lifted before anything else is
    // written or checked.
    setrlimit(RLIMIT_FSIZE, &free);
    failed += !saved;
    UloDatabase opened;
    ASSERT_TRUE(opened.Open(Path("a")).IsOk());
    // After a failed save the file must still open and hold "old", which has 3 characters. The
    // long name stays in memory, so the next round tries it again with 8000 bytes more.
    EXPECT_EQ(RootOf(opened)->name->size(), saved ? 60000 : 3) << limit;
    // A failed copy must not leave part of a file behind. As the limit only grows, a copy that
    // worked once works in later rounds too.
    EXPECT_EQ(std::filesystem::exists(folder / "b"), copied);
    if (saved) break;
  }
  // Makes sure that the limits really bit: at least the rounds with 0, 8000, 16000 and 24000 bytes
  // have to fail.
  EXPECT_GT(failed, 3);
  EXPECT_TRUE(database.Save(Path("a")).IsOk());
}
