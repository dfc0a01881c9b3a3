/*
 * Reports long computations on stderr from a thread that runs only when stderr is a terminal.
 * Begins changes the work and its number under the mutex and wakes Watch, which compares numbers,
 * so the same text begun twice still counts as new work.
 */
#include "Progress.h"

#include <unistd.h>

#include <iostream>

#include "hwx/HWxProgress.h"

Progress::Progress() {
  if (isatty(STDERR_FILENO)) watcher_ = std::jthread([this](const std::stop_token& end) { Watch(end); });
}

void Progress::Begins(const std::string& work) {
  const std::lock_guard lock(mutex_);
  work_ = work;
  ++number_;
  changed_.notify_all();
}

void Progress::Watch(const std::stop_token& end) {
  constexpr std::chrono::seconds kLong{2};
  constexpr int kStep = 10;  // percent between two lines
  std::unique_lock lock(mutex_);
  while (!end.stop_requested()) {
    const std::size_t watched = number_;
    const auto isOther = [&] { return number_ != watched; };
    int next = 0;
    // A timeout returns false and leads to a line; new work returns true and ends the loop.
    for (bool isFirst = true; !work_.empty() && !changed_.wait_for(lock, end, kLong, isOther); isFirst = false) {
      if (end.stop_requested()) return;
      const int percent = static_cast<int>(100 * HWxProgress::Now());
      if (percent >= next) {
        std::cerr << work_ << ": " << percent << " % are done …\n";
        // After a line at 37 % the next comes at 47 % or later.
        next = percent + kStep;
      } else if (isFirst) {
        std::cerr << work_ << ": this takes a while …\n";
      }
    }
    changed_.wait(lock, end, isOther);
  }
}
