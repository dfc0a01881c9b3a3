#include "hwx/HWxProgress.h"

#include <algorithm>
#include <atomic>

namespace {
constexpr double kUnknown = -1;
std::atomic<double> now = kUnknown;
thread_local const HWxProgress* current = nullptr;
}  // namespace

HWxProgress::HWxProgress(double from, double to) : outer_(current), from_(OfWhole(from)), to_(OfWhole(to)) {
  current = this;
  now = outer_ ? std::max<double>(now, from_) : from_;
}

HWxProgress::~HWxProgress() {
  current = outer_;
  now = outer_ ? std::max<double>(now, to_) : kUnknown;
}

void HWxProgress::Reach(double share) {
  if (current) now = std::max<double>(now, OfWhole(share));
}

double HWxProgress::OfWhole(double share) {
  return current ? current->from_ + (current->to_ - current->from_) * share : share;
}

double HWxProgress::Now() { return now; }
