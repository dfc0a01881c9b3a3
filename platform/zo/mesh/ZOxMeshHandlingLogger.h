/*
 * Keeps one record per thread of the mesh handled last: DumpSeparatedData begins it, and the
 * start, finish and dump calls set marks on it.
 */
#pragma once

#include <cstddef>
#include <string>

struct ZOxMeshHandlingRecord {
  std::wstring label;
  std::size_t triangles = 0;
  bool started = false;
  bool finished = false;
  bool dumped = false;
};

// Notes for support what became of an imported mesh.
class ZOxMeshHandlingLogger {
 public:
  using Record = ZOxMeshHandlingRecord;

  static void DumpSeparatedData(std::wstring label, std::size_t triangles) {
    // The flags not given here fall back to false, so marks of an earlier mesh are dropped.
    last_ = Record{std::move(label), triangles};
  }
  static void StartSeparation() { last_.started = true; }
  static void FinishSeparation() { last_.finished = true; }
  static void Dump() { last_.dumped = true; }

  static const Record& Last() { return last_; }

 private:
  inline static thread_local Record last_;
};
