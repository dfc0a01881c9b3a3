/*
 * Checks saving to and opening from real files: two databases at odds over one file, locks, links,
 * permissions, long paths and content altered through sqlite3. The File fixture saves "a" with the
 * segments things and others, each with one object named old, and opens it in first and second.
 * Tests rename the object in things, save, and read the result with Names, which opens the file
 * anew. "new old " thus means that the change arrived and the other segment came along unharmed.
 */
#include <gtest/gtest.h>
#include <sqlite3.h>

#include <chrono>
#include <fstream>
#include <thread>

#include "Things.h"
#include "hwx/HWxText.h"
#include "ulo/UloFile.h"

namespace {
constexpr uint32_t kNotOurs = 0xE04BF011, kInUse = 0xE04BF014, kChanged = 0xE04BF015, kProtected = 0xE04BF016,
                   kOwnName = 0xE04BF018;

// A file "a" with two segments, and databases that were opened from it.
struct File : testing::Test {
  File() {
    UloDatabase database;
    for (const wchar_t* segment : {L"things", L"others"}) {
      Ulo::New<Thing>(database.CreateSegment(segment, nullptr), L"old");
    }
    EXPECT_TRUE(database.Save(Path("a")).IsOk());
    // Both start from the same state of the file, so a save by one makes the other out of date.
    for (UloDatabase* opened : {&first, &second}) EXPECT_TRUE(opened->Open(Path("a")).IsOk());
  }

  std::wstring Path(const char* name) const { return files.File(name); }
  std::string Bytes(const char* name) const {
    std::ifstream stream(folder / name, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
  }
  void Write(const char* name, const std::string& bytes) const {
    std::ofstream(folder / name, std::ios::binary) << bytes;
  }
  // Loads the segment when first asked for it. The object made by the constructor is found under
  // id 0; a segment that does not load gives an empty reference.
  static UloRef<Thing> ThingIn(UloDatabase& database, const wchar_t* segment) {
    UloSegment* things = database.LoadSegment(segment);
    return things ? UloRef<Thing>(things->Find(0)) : nullptr;
  }
  // Touches things alone; others stays unread in this database, and a save has to carry it over
  // all the same.
  static void Rename(UloDatabase& database, const wchar_t* name) { ThingIn(database, L"things")->name = name; }
  // The names in both segments
  std::wstring Names(const char* name) const {
    UloDatabase database;
    std::wstring names;
    // An empty result means that the file did not open, a "?" that a segment in it did not load.
    if (!database.Open(Path(name)).IsOk()) return names;
    for (const wchar_t* segment : {L"things", L"others"}) {
      const UloRef<Thing> thing = ThingIn(database, segment);
      names += (thing ? thing->name.Get() : L"?") + L' ';
    }
    return names;
  }
  // With open given, the connection stays open, along with a transaction begun in sql, and the
  // caller has to close it. Otherwise it is closed here.
  void Run(const char* sql, sqlite3** open = nullptr) const {
    sqlite3* db = nullptr;
    EXPECT_EQ(sqlite3_open((folder / "a").c_str(), &db), SQLITE_OK);
    EXPECT_EQ(sqlite3_exec(db, sql, nullptr, nullptr, nullptr), SQLITE_OK) << sqlite3_errmsg(db);
    // Both branches are cast to void because their types, a pointer and an int, do not match.
    open ? void(*open = db) : void(sqlite3_close(db));
  }

  // Stands ahead of folder, which refers into it, and of the databases, so that it is destroyed
  // after them.
  TestFolder files;
  const std::filesystem::path& folder = files.path;
  UloDatabase first, second;
};
}  // namespace

TEST_F(File, IsNotSavedOverTheWorkOfAnother) {
  std::filesystem::create_symlink("a", folder / "link");
  std::filesystem::create_directory(folder / "sub");
  Rename(first, L"first");
  Rename(second, L"second");
  ASSERT_TRUE(first.Save(Path("a")).IsOk());
  // All four ways lead to the same file, which first has replaced since second opened it.
  for (const char* way : {"a", "./a", "sub/../a", "link"}) EXPECT_EQ(second.Save(Path(way)).Code(), kChanged) << way;
  EXPECT_EQ(Names("a"), L"first old ");
  ASSERT_TRUE(second.Save(Path("b")).IsOk()) << "under another name";
  EXPECT_EQ(Names("b"), L"second old ");
  for (const char* way : {"./b", "b"}) EXPECT_TRUE(second.Save(Path(way)).IsOk()) << "its own now";
  EXPECT_TRUE(first.Save(Path("link")).IsOk());
  // The save went to the file behind the link and did not put a file in place of the link.
  EXPECT_TRUE(std::filesystem::is_symlink(folder / "link"));
}

TEST_F(File, ThatIsGoneOrChangedLosesNothing) {
  const std::string backup = Bytes("a");
  // Four bytes differ and the length stays the same, so comparing sizes would not reveal the
  // change.
  const std::string other = backup.substr(0, 60) + "else" + backup.substr(64);
  Rename(first, L"new");
  ASSERT_TRUE(first.Save(Path("a")).IsOk());
  for (const std::string& content : {backup, std::string(), std::string("text"), other}) {
    UloDatabase opened;
    ASSERT_TRUE(opened.Open(Path("a")).IsOk());
    const std::string saved = Bytes("a");
    Write("a", content);  // the same file still, as a copy program leaves it
    EXPECT_EQ(opened.Save(Path("a")).Code(), kChanged);
    EXPECT_EQ(Bytes("a"), content);
    ASSERT_TRUE(opened.Save(Path("b")).IsOk());
    // opened had loaded no segment when "a" was overwritten, yet it can still write the content it
    // was opened with.
    EXPECT_EQ(Names("b"), L"new old ") << "though nothing was read";
    // Puts the good file back for the Open of the next round.
    Write("a", saved);
  }
  std::filesystem::remove(folder / "a");
  // With the file gone there is no work of another to lose, so the save goes through.
  EXPECT_TRUE(first.Save(Path("a")).IsOk());
  EXPECT_EQ(Names("a"), L"new old ");
}

TEST_F(File, InUseIsWaitedForAndNotCalledDamaged) {
  sqlite3* busy = nullptr;
  // The exclusive transaction locks the file against other connections until busy is closed.
  Run("BEGIN EXCLUSIVE", &busy);
  UloDatabase opened;
  EXPECT_EQ(opened.Open(Path("a")).Code(), kInUse);
  sqlite3_close(busy);
  // The first round opens, the second saves. In both the lock goes away after 100 milliseconds,
  // and the call has to wait that long instead of failing.
  for (const bool saves : {false, true}) {
    Run("BEGIN EXCLUSIVE", &busy);
    std::thread other([busy] {
      std::this_thread::sleep_for(std::chrono::milliseconds(100));
      sqlite3_close(busy);
    });
    EXPECT_TRUE((saves ? first.Save(Path("a")) : opened.Open(Path("a"))).IsOk());
    other.join();
  }
}

TEST_F(File, LeavesItsNeighboursAndRightsAlone) {
  // Names close to those that a save or SQLite itself may use beside "a"; their content has to
  // survive.
  const std::vector<const char*> neighbours = {"a.new", "a-journal", "a-wal", "a.tmp", ".kelvo-", ".kelvo-1a"};
  for (const char* name : neighbours) Write(name, "somebody's");
  Write(".kelvo-12", "left by a program that was killed");
  // A name of the kind that saving keeps for itself is refused as a target.
  EXPECT_EQ(first.Save(Path(".kelvo-12"), true).Code(), kOwnName);
  // The link leads to a file that does not exist yet; saving through it creates "later".
  std::filesystem::create_symlink("later", folder / "link");
  const auto rights = std::filesystem::perms(0640);
  std::filesystem::permissions(folder / "a", rights);
  Rename(first, L"new");
  ASSERT_TRUE(first.Save(Path("a")).IsOk());
  EXPECT_EQ(Names("a"), L"new old ");
  EXPECT_EQ(std::filesystem::status(folder / "a").permissions(), rights);
  EXPECT_TRUE(first.Save(Path("link"), true).IsOk());
  EXPECT_EQ(Names("later"), L"new old ") << "where the link leads";
  for (const char* name : neighbours) EXPECT_EQ(Bytes(name), "somebody's") << name;
  const std::filesystem::directory_iterator all(folder), end;
  // The nine are "a", the six neighbours, "link" and "later". The leftover .kelvo-12 has been
  // cleared away, while .kelvo- and .kelvo-1a, which lack a plain number at the end, remain.
  EXPECT_EQ(std::distance(all, end), 9) << "nothing else is left";

  std::filesystem::permissions(folder / "a", std::filesystem::perms(0444));
  EXPECT_EQ(first.Save(Path("a")).Code(), kProtected);
  EXPECT_EQ(second.Save(Path("a"), true).Code(), kProtected);
  EXPECT_FALSE(first.Save(folder.wstring()).IsOk()) << "a folder";
}

TEST_F(File, MayHaveANameAndAPathOfAnyLength) {
  std::filesystem::path deep = folder;
  for (int i = 0; i < 4; ++i) deep /= std::string(200, 'd');
  std::filesystem::create_directories(deep);
  // 251 + 4 makes 255 characters, the usual limit for a file name on Linux, so a longer name
  // derived from it could not be created.
  const std::wstring path = (deep / (std::string(251, 'n') + ".vqe")).wstring();
  // The first save creates the file, the second replaces it.
  for (int time = 0; time < 2; ++time) EXPECT_TRUE(first.Save(path).IsOk());
  UloDatabase opened;
  EXPECT_TRUE(opened.Open(path).IsOk());
}

TEST_F(File, IsDataAndNeverRuns) {
  // The triggers would empty the segment table as soon as a property is inserted or deleted, and
  // the view has no end for whoever reads it. Opening and saving must set off neither.
  Run("CREATE TRIGGER clear AFTER INSERT ON property BEGIN DELETE FROM segment; END;"
      "CREATE TRIGGER clear2 AFTER DELETE ON property BEGIN DELETE FROM segment; END;"
      "CREATE VIEW endless AS WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n) SELECT i FROM n;");
  UloDatabase opened;
  ASSERT_TRUE(opened.Open(Path("a")).IsOk());
  Rename(opened, L"new");
  ASSERT_TRUE(opened.Save(Path("a")).IsOk());
  EXPECT_EQ(Names("a"), L"new old ");

  // Each round puts an endless view in the place of one table. Open has to refuse the file rather
  // than read on for ever.
  for (const char* table : {"segment", "property"}) {
    Run((std::string("ALTER TABLE ") + table + " RENAME TO kept; CREATE VIEW " + table +
         " AS WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n) SELECT 'a' AS name, 'b' AS type,"
         " i AS version, x'00' AS content, x'00' AS value FROM n;")
            .c_str());
    const HWxResult refused = opened.Open(Path("a"));
    EXPECT_EQ(refused.Code(), kNotOurs);
    EXPECT_NE(refused.Text().find(Path("a")), std::wstring::npos) << "which file it was";
    // Makes a good file again from first, which was opened before the changes, and moves it over
    // "a" for the next round.
    ASSERT_TRUE(first.Save(Path("b")).IsOk());
    std::filesystem::rename(folder / "b", folder / "a");
  }
}

TEST_F(File, WithSwappedRowsIsDamaged) {
  // Swaps the names of the two segments by way of a "!" suffix, so that the two never share a name
  // in between.
  Run("UPDATE segment SET name = name || '!'; UPDATE segment SET name = 'others' WHERE name = 'things!';"
      "UPDATE segment SET name = 'things' WHERE name = 'others!';");
  // The file still opens, or the result would be empty, but neither segment loads under the name
  // of the other.
  EXPECT_EQ(Names("a"), L"? ? ");
}
