#include <gtest/gtest.h>
#include <sqlite3.h>
#include <sys/wait.h>

#include <cstring>

#include "Things.h"

namespace {
// Stands before the real files and ends the process in the middle of the n-th change of one.
int changesLeft = 0;
sqlite3_vfs* realFiles = nullptr;
const sqlite3_io_methods* realMethods = nullptr;

int WriteOrDie(sqlite3_file* file, const void* data, int size, sqlite3_int64 at) {
  if (--changesLeft == 0) {
    realMethods->xWrite(file, data, size / 2, at);
    _exit(9);
  }
  return realMethods->xWrite(file, data, size, at);
}
int TruncateOrDie(sqlite3_file* file, sqlite3_int64 size) {
  if (--changesLeft == 0) _exit(9);
  return realMethods->xTruncate(file, size);
}
int SyncOrDie(sqlite3_file* file, int flags) {
  if (--changesLeft == 0) _exit(9);
  return realMethods->xSync(file, flags);
}
int DeleteOrDie(sqlite3_vfs*, const char* name, int sync) {
  if (--changesLeft == 0) _exit(9);
  return realFiles->xDelete(realFiles, name, sync);
}
int Open(sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* outFlags) {
  int answer = realFiles->xOpen(realFiles, name, file, flags, outFlags);
  if (!file->pMethods) return answer;
  static sqlite3_io_methods methods;
  realMethods = file->pMethods;
  methods = *realMethods;
  methods.xWrite = WriteOrDie;
  methods.xTruncate = TruncateOrDie;
  methods.xSync = SyncOrDie;
  file->pMethods = &methods;
  return answer;
}

void DieAtChange(int number) {
  static sqlite3_vfs files;
  realFiles = sqlite3_vfs_find(nullptr);
  files = *realFiles;
  files.zName = "dying";
  files.xOpen = Open;
  files.xDelete = DeleteOrDie;
  sqlite3_vfs_register(&files, 1);
  changesLeft = number;
}

std::wstring NameIn(const std::wstring& path) {
  UloDatabase database;
  UloSegment* things = database.Open(path).IsOk() ? database.LoadSegment(L"things") : nullptr;
  UloRef<Thing> root(things ? things->GetRoot(0) : UloRef<UloIDed>());
  return root && things->CountObjects() == 700 ? root->name.Get() : L"damaged";
}

void Fill(UloDatabase& database, const std::wstring& name) {
  UloSegment* things = database.CreateSegment(L"things", nullptr);
  for (int i = 0; i < 700; ++i) Ulo::New<Thing>(things, name + std::to_wstring(i), i);
  things->SetRoot(0, things->Find(7));
}
}  // namespace

// In place and as a new file in place of another. What is left of the save does no harm to a file that comes later.
TEST(Crash, ASaveThatIsCutOffLeavesTheOldFileOrTheNewOne) {
  TestFolder start;
  UloDatabase old, later;
  Fill(old, L"name ");
  Fill(later, L"later ");
  ASSERT_TRUE(old.Save(start.File("a")).IsOk());
  for (const char* target : {"a", "b"}) {
    int changes = 0;
    for (bool finished = false; !finished;) {
      TestFolder folder;
      for (const char* name : {"a", "b"}) std::filesystem::copy_file(start.File("a"), folder.File(name));
      ++changes;
      pid_t child = fork();
      if (child == 0) {
        DieAtChange(changes);
        UloDatabase database;
        if (!database.Open(folder.File("a")).IsOk()) _exit(1);
        for (const auto& object : database.LoadSegment(L"things")->Objects()) UloRef<Thing>(object)->name = L"new";
        _exit(database.Save(folder.File(target)).IsOk() ? 0 : 1);
      }
      int status = 0;
      waitpid(child, &status, 0);
      ASSERT_TRUE(WIFEXITED(status));
      ASSERT_NE(WEXITSTATUS(status), 1);
      finished = WEXITSTATUS(status) == 0;
      for (const std::string end : {"", "-journal"}) {
        const std::wstring left = folder.File((target + end).c_str());
        if (std::filesystem::exists(left)) std::filesystem::copy_file(left, folder.File(("c" + end).c_str()));
      }
      ASSERT_TRUE(later.Save(folder.File("c"), true).IsOk());
      ASSERT_EQ(NameIn(folder.File("c")), L"later 7") << "at change " << changes;
      const std::wstring name = NameIn(folder.File(target));
      ASSERT_TRUE(name == L"new" || (!finished && name == L"name 7")) << "at change " << changes;
    }
    EXPECT_GT(changes, 5);
  }
}
