#pragma once

#include <memory>
#include <string>
#include <vector>

#include "ulo/UloJournal.h"
#include "ulo/UloSegment.h"

// A committed transaction that can be undone and redone.
class UloUndoStep {
 public:
  UloUndoStep(std::wstring name, std::unique_ptr<UloJournal> journal, std::vector<UloDatabase*> databases)
      : name(std::move(name)), journal(std::move(journal)), databases(std::move(databases)) {}

  static inline uint64_t count = 0;
  static inline size_t mostBytes = size_t{256} << 20;  // of a database's steps; the newest always stays

  const uint64_t number = ++count;
  std::wstring name;
  std::unique_ptr<UloJournal> journal;
  std::vector<UloDatabase*> databases;
};
