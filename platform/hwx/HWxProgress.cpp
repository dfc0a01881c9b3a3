/*
 * Maps nested shares of work onto one figure for the whole process, while a thread-local chain of
 * scopes tells which stretch of it a share belongs to.
 */
#include "hwx/HWxProgress.h"

#include <algorithm>
#include <atomic>

namespace {
constexpr double kUnknown = -1;
std::atomic<double> now = kUnknown;
thread_local const HWxProgress* current = nullptr;
}  // namespace

HWxProgress::HWxProgress() : outer_(current) {
  if (outer_) from_ = outer_->from_, to_ = outer_->to_;
  if (!outer_) now = from_;
  current = this;
}

HWxProgress::HWxProgress(double from, double to) : outer_(current) {
  if (!outer_) return;
  // The outer scope is still current here: within 0.5 to 1, a part from 0 to 0.5 becomes 0.5 to
  // 0.75.
  from_ = OfWhole(from);
  to_ = OfWhole(to);
  now = std::max<double>(now, from_);
  current = this;
}

HWxProgress::~HWxProgress() {
  if (current != this) return;
  current = outer_;
  now = outer_ ? std::max<double>(now, to_) : kUnknown;
}

void HWxProgress::Reach(double share) {
  if (current) now = std::max<double>(now, OfWhole(share));
}

double HWxProgress::OfWhole(double share) { return current->from_ + (current->to_ - current->from_) * share; }

double HWxProgress::Now() { return now; }
