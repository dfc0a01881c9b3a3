#pragma once

class UloDatabase;

namespace TSWrapper {
// The notice that a database closes, for a cache of free-form bodies. There is none, for they are kept like all others:
// only the calls are counted.
class CacheCurrentTSpline {
 public:
  static void DeleteTSplinesOnCloseDb(const UloDatabase*) { ++calls_; }
  static int Calls() { return calls_; }

 private:
  inline static thread_local int calls_ = 0;
};
}  // namespace TSWrapper
