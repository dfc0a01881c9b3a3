#pragma once

#include <optional>
#include <utility>

// Numbers the requests that make objects. A replay counts as the recording did, though failed runs, previews and
// queries draw numbers too: the first line of an outermost run holds the number from which the run began.
class GZxTranscriptCounter {
 public:
  int Next() { return ++last_; }
  int Last() const { return last_; }
  void GoOnFrom(int number) { last_ = number; }

  void RunBegins() {
    runStart_ = last_;
    runHasLine_ = false;
  }
  void RunFails() { last_ = runStart_; }
  // The count for the first line of a run.
  std::optional<int> TakeRunStart() {
    return std::exchange(runHasLine_, true) ? std::nullopt : std::optional<int>(runStart_);
  }

 private:
  int last_ = 0;
  int runStart_ = 0;
  bool runHasLine_ = true;
};
