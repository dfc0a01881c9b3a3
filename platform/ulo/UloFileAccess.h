#pragma once

#include <string>
#include <utility>

// SQLite works on files that are open already, by this name of its file system and the number of the file in place of a
// path. It looks for no journal, leaves none, and locks nothing.
const char* UloOpenFiles();

// A file as long as it is open. The locks are those of SQLite, so that any program that works in the file knows of
// them.
class UloFileAccess {
 public:
  enum ELock { E_Read, E_Write };  // everybody reads while one writes the file that will take its place

  UloFileAccess() = default;
  UloFileAccess(const std::string& path, int flags);
  UloFileAccess(const UloFileAccess&) = delete;
  UloFileAccess& operator=(const UloFileAccess&) = delete;
  ~UloFileAccess();

  bool IsOpen() const { return file_ >= 0; }
  int Number() const { return file_; }
  bool IsAt(const std::string& path) const;
  bool Lock(ELock kind) const;  // waits a moment for others
  bool IsAbandoned() const;     // nobody writes it, as far as this disk can tell

  void swap(UloFileAccess& other) noexcept { std::swap(file_, other.file_); }

 private:
  int file_ = -1;
};
