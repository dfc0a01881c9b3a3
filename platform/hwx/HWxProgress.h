#pragma once

// How far long work has come, for whoever waits for it in another thread. The work opens a scope for each of its parts;
// whatever runs within that tells how much of the part is done. What is tried again doesn't lead back.
class HWxProgress {
 public:
  HWxProgress(double from, double to);  // of the part that this thread is at, or of the whole: from 0 to 1
  HWxProgress(const HWxProgress&) = delete;
  HWxProgress& operator=(const HWxProgress&) = delete;
  ~HWxProgress();

  static void Reach(double share);  // of the part that this thread is at, if it is at any
  static double Now();              // of the whole; below zero while nobody tells

 private:
  static double OfWhole(double share);

  const HWxProgress* outer_;
  double from_, to_;  // of the whole
};
