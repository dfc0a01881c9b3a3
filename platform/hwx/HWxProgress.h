#pragma once

#include <cstddef>

// How far long work has come, for whoever waits for it in another thread. The work opens a scope for the whole and one
// for each of its parts; whatever runs within that tells how much of the part is done. What is tried again doesn't lead
// back.
class HWxProgress {
 public:
  HWxProgress();                        // the whole, from 0 to 1
  HWxProgress(double from, double to);  // of the part that this thread is at; nothing when it is at none
  HWxProgress(const HWxProgress&) = delete;
  HWxProgress& operator=(const HWxProgress&) = delete;
  ~HWxProgress();

  // One of several steps in this part of the work
  static HWxProgress Step(std::size_t step, std::size_t steps, double from = 0, double to = 1) {
    const double each = (to - from) / static_cast<double>(steps), start = from + each * static_cast<double>(step);
    return {start, start + each};
  }

  static void Reach(double share);  // of the part that this thread is at, if it is at any
  static double Now();              // of the whole; below zero while nobody tells

 private:
  static double OfWhole(double share);

  const HWxProgress* outer_;
  double from_ = 0, to_ = 1;  // of the whole
};
