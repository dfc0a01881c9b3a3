#include "hwx/HWxProgress.h"

#include <atomic>

namespace {
constexpr double kUnknown = -1;
std::atomic<double> now = kUnknown;
thread_local const HWxProgress* current = nullptr;
}  // namespace

HWxProgress::HWxProgress(double from, double to) : from_(from), to_(to) {
  current = this;
  now = from;
}

HWxProgress::~HWxProgress() {
  current = nullptr;
  now = kUnknown;
}

void HWxProgress::Reach(double share) {
  if (current) now = current->from_ + (current->to_ - current->from_) * share;
}

double HWxProgress::Now() { return now; }
