#pragma once

#include <utility>

// A value that holds for a scope: the innermost one counts, and its end brings the former back.
// class OWxPropertySuspendDirty : HWxScopedValue<OWxPropertySuspendDirty, bool> …
template <class Scope, class Value>
class [[nodiscard]] HWxScopedValue {
 public:
  explicit HWxScopedValue(Value value) : before_(std::exchange(current_, std::move(value))) {}
  ~HWxScopedValue() { current_ = std::move(before_); }
  HWxScopedValue(const HWxScopedValue&) = delete;
  HWxScopedValue& operator=(const HWxScopedValue&) = delete;

  static const Value& Current() { return current_; }

 private:
  static inline Value current_{};
  Value before_;
};
