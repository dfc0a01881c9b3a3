#include <gtest/gtest.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include "Things.h"

// Counts the changes of a file. Functions below stand before those of the system, and end the process in the middle of
// the n-th one.
static int changesLeft = 0;

extern "C" ssize_t pwrite(int file, const void* data, size_t size, off_t at) {
  const bool dies = --changesLeft == 0;
  const ssize_t written = syscall(SYS_pwrite64, file, data, dies ? size / 2 : size, at);
  if (dies) _exit(9);
  return written;
}
extern "C" int fsync(int file) {
  if (--changesLeft == 0) _exit(9);
  return static_cast<int>(syscall(SYS_fsync, file));
}
extern "C" int rename(const char* from, const char* to) noexcept {
  if (--changesLeft == 0) _exit(9);
  return static_cast<int>(syscall(SYS_rename, from, to));
}

namespace {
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

// The save goes to the same file or to another one. What is left of it does no harm to a file that comes later.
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
        changesLeft = changes;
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
      const std::wstring name = NameIn(folder.File(target));
      ASSERT_TRUE(name == L"new" || (!finished && name == L"name 7")) << "at change " << changes;
      ASSERT_TRUE(later.Save(folder.File(target), true).IsOk());
      ASSERT_EQ(NameIn(folder.File(target)), L"later 7") << "at change " << changes;
    }
    EXPECT_GT(changes, 5);
  }
}
