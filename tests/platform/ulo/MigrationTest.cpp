/*
 * Runs the migrations of stored segments and compares the exact log of what ran, on which segment
 * and with how many objects. The fixture saves two segments before their types know any migration,
 * then adds the migrations and opens the file, so the segments are behind. Recorders write the log
 * and may then run a hook that feeds another migration or throws. A segment migrates when it is
 * read, but while the document opens this waits for RunMigrations. The last test follows
 * initializers and terminators through loading, clearing and closing.
 */
#include <gtest/gtest.h>

#include "Things.h"
#include "ulo/UloException.h"
#include "ulo/UloInitializer.h"
#include "ulo/UloSegmentMigrator.h"
#include "ulo/UloSegmentType.h"

namespace {
using Log = std::vector<std::wstring>;
// Shared by the recorders, so it shows their order across segments. It outlives a single test,
// which is why the fixture empties it first.
Log ran;

struct Recorder : UloSegmentMigrator {
  using UloSegmentMigrator::UloSegmentMigrator;
  void Migrate(UloSegmentMigrationContext* context) override {
    auto* objects = static_cast<UloSegmentMigrationContextUloRef*>(context);
    // The count is logged before the hook runs, so a migration that throws still leaves its entry,
    // and objects that the hook adds don't show.
    ran.push_back(Name() + L" " + context->Segment()->GetName() + L" " + std::to_wstring(objects->Objects()));
    if (then) then(objects);
  }
  std::function<void(UloSegmentMigrationContextUloRef*)> then;
};

struct Migrations : testing::Test {
  Migrations() {
    ran.clear();
    UloDatabase old;
    for (auto [name, type] : {std::pair(L"entries", &entries), std::pair(L"core", &core)}) {
      UloSegment* segment = old.CreateSegment(name, type);
      segment->SetRoot(0, UloRef<Thing>(Ulo::New<Thing>(segment, L"old")));
      Ulo::New<Thing>(segment, L"second");
    }
    EXPECT_TRUE(old.Save(path).IsOk());

    entries.AddMigrationInfo(100, "", "", L"fill", 0);
    core.MarkAsRV();
    // No recorder here bears this name, yet the stored version must still reach 102.
    core.AddMigrationInfo(102, "", "", L"nobody", 0);
    core.AddMigrationInfo(0, "", "", L"onRequest", 0);
    core.AddMetaType("Box", 1);
    core.AddMigrationInfo(101, "", "", L"fed", 0);
    // A type belongs to the migration added before it: asking for Thing and 1 leads to fed.
    core.AddMetaType("Thing", 1, true);
    core.AddMetaType("Thing", 0);
    // Added last but for version 100, so it has to run before fed, which is for 101.
    core.AddMigrationInfo(100, "", "", &all, 0);
    EXPECT_TRUE(database.Open(path).IsOk());
  }
  TestFolder folder;
  std::wstring path = folder.File("a");
  UloSegmentType entries{L"entries", 0}, core{L"core", 0};
  Recorder fill{L"fill"}, onRequest{L"onRequest"}, fed{L"fed"}, all{L"all"};
  // Declared last and so destroyed first, before the types, the recorders and the folder with its
  // file.
  UloDatabase database;
};
}  // namespace

TEST_F(Migrations, RunOnceTheDocumentIsCompleteInTheirOrder) {
  UloSegment* core = database.FindSegment(L"core");
  UloSegment* entries = database.FindSegment(L"entries");
  EXPECT_TRUE(core->IsOutdated());
  // An entry that is migrated feeds the design core, which nobody has read yet.
  fill.then = [&](UloSegmentMigrationContextUloRef* context) {
    EXPECT_FALSE(core->IsLoaded());
    Ulo::SegmentMigrationContextUloRef(core, Thing::Meta(), 1)->Add(context->Object(0));
    EXPECT_EQ(UloSegmentType::FindRVSegment(context->Object(0).Get()), core);
  };
  fed.then = [](UloSegmentMigrationContextUloRef* context) {
    // Adding to the context that is just being handled must not start fed a second time: the log
    // has it once, with 1.
    if (context->Objects() < 3) context->Add(context->Object(0));
  };
  entries->GetRoot(0);
  EXPECT_TRUE(ran.empty()) << "held back while the document opens";
  Log told;
  // Only entries has been read, so only it is migrated and told. The callback is kept: reading
  // core further down still appends to told, which has to be alive by then.
  database.RunMigrations({&this->entries, &this->core},
                         [&](UloSegment* segment) { told.push_back(segment->GetName()); });
  EXPECT_EQ(ran, (Log{L"fill entries 2"}));
  EXPECT_EQ(told, (Log{L"entries"}));

  EXPECT_TRUE(Ulo::SegmentMigrationContextUloRef(core, &onRequest)) << "left empty";
  core->GetRoot(0);  // read later: at once
  EXPECT_EQ(told, (Log{L"entries", L"core"}));
  EXPECT_EQ(ran, (Log{L"fill entries 2", L"all core 2", L"fed core 1"}));
  EXPECT_FALSE(core->IsOutdated());
  EXPECT_EQ(core->StoredVersion(), 102u);
  EXPECT_EQ(Ulo::SegmentMigrationContextUloRef(core, Thing::Meta(), 1), nullptr) << "too late";

  ASSERT_TRUE(database.Save(path).IsOk());
  UloDatabase again;
  ASSERT_TRUE(again.Open(path).IsOk());
  ran.clear();
  UloSegment* stored = again.FindSegment(L"core");
  EXPECT_EQ(Ulo::SegmentMigrationContextUloRef(stored, Thing::Meta(), 1), nullptr) << "up to date";
  // Asked for by its recorder, a migration runs even on a segment that is up to date, while all
  // and fed don't run again.
  Ulo::SegmentMigrationContextUloRef(stored, &onRequest)->Add(stored->GetRoot(0));
  again.RunMigrations();
  EXPECT_EQ(ran, (Log{L"onRequest core 1"}));
}

TEST_F(Migrations, OneThatFailsDoesNotKeepTheOthersFromTheirs) {
  all.then = fill.then = [](UloSegmentMigrationContextUloRef*) { throw UloException(0xE04BF003, "MigrationTest", 92); };
  database.FindSegment(L"entries")->GetRoot(0);
  database.RunMigrations();
  UloSegment* core = database.FindSegment(L"core");
  Ulo::SegmentMigrationContextUloRef(core, &fed)->Add(database.FindSegment(L"entries")->GetRoot(0));
  // The migration all throws during this read, yet the root comes back, fed still runs and the
  // version moves on to 102.
  EXPECT_TRUE(core->GetRoot(0)) << "read later";
  EXPECT_EQ(ran, (Log{L"fill entries 2", L"all core 2", L"fed core 1"}));
  EXPECT_EQ(core->StoredVersion(), 102u);
}

TEST_F(Migrations, SavingDoesNotLoseWhatWaitsForOne) {
  UloSegment* core = database.FindSegment(L"core");
  database.RunMigrations();
  Ulo::SegmentMigrationContextUloRef(core, &fed)->Add(database.FindSegment(L"entries")->GetRoot(0));
  // Nothing in this test reads core, so saving itself has to read and migrate it for the object
  // that waits for fed.
  ASSERT_TRUE(database.Save(path).IsOk());
  EXPECT_EQ(ran, (Log{L"fill entries 2", L"all core 2", L"fed core 1"}));
}

namespace {
struct Table : UloInitializer {
  explicit Table(Log& log) : UloInitializer(0), log(log) {}
  void Initialize(UloSegment* segment) override { log.push_back(L"made in " + segment->GetName()); }
  Log& log;
};
struct EndOfTable : UloTerminator {
  EndOfTable(UloSegment* segment, Log& log) : UloTerminator(segment, 3), log(log) {}
  void Terminate(int reason) override { log.push_back(L"ended by " + std::to_wstring(reason)); }
  Log& log;
};
}  // namespace

TEST_F(Migrations, InitializersAndTerminatorsFollowTheSegment) {
  // Outlives the database below, whose closing still writes to it.
  Log log;
  {
    UloDatabase opened;
    ASSERT_TRUE(opened.Open(path).IsOk());
    UloSegment* segment = opened.FindSegment(L"core");
    Ulo::New<Table>(segment, log)->Attach(segment);
    Ulo::New<EndOfTable>(segment, segment, log);
    EXPECT_TRUE(log.empty());
    segment->GetRoot(0);
    Ulo::New<Table>(segment, log)->Attach(segment);
    // Ends the first terminator with 1, and for good: closing the database adds one entry only,
    // the 6 of the terminator made after this.
    opened.Clear(segment);
    Ulo::New<EndOfTable>(segment, segment, log);
  }
  EXPECT_EQ(log, (Log{L"made in core", L"made in core", L"ended by 1", L"ended by 6"}));
}
