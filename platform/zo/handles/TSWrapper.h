#pragma once

class UloDatabase;

namespace TSWrapper {
// Free-form bodies are kept like all others, so no cache has to follow a database. Only the calls are counted.
class CacheCurrentTSpline {
 public:
  static void DeleteTSplinesOnCloseDb(const UloDatabase*) { ++calls_; }
  static int Calls() { return calls_; }

 private:
  inline static thread_local int calls_ = 0;
};
}  // namespace TSWrapper
