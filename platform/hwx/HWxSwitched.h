#pragma once

#include <utility>

// Gives a process-wide switch another value and puts the old one back at the end of the scope:
// HWxSwitched inside(HWxUtil::GetInAPICall, HWxUtil::SetInAPICall, false);
template <class Get, class Set>
class [[nodiscard]] HWxSwitched {
 public:
  using Value = decltype(std::declval<Get&>()());

  template <class NewValue>
  HWxSwitched(Get get, Set set, NewValue&& value) : set_(set), before_(get()) {
    set_(std::forward<NewValue>(value));
  }
  ~HWxSwitched() { set_(std::move(before_)); }
  HWxSwitched(const HWxSwitched&) = delete;
  HWxSwitched& operator=(const HWxSwitched&) = delete;

 private:
  Set set_;
  std::decay_t<Value> before_;
};
