#pragma once

#include <atomic>

#include "afx/CObject.h"
#include "afx/SmartPtr.h"

// Base of objects held by SmartPtr. The count belongs to the object, not to its value: a copy starts at 0.
class CountedCObj : public CObject {
  AFX_RUNTIME_CLASS(CountedCObj, CObject)

 public:
  void AddRef() const { count_.fetch_add(1, std::memory_order_relaxed); }
  void Release() const {
    if (count_.fetch_sub(1, std::memory_order_acq_rel) == 1) delete this;
  }
  int RefCount() const { return count_.load(std::memory_order_relaxed); }

 protected:
  CountedCObj() = default;
  CountedCObj(const CountedCObj& other) : CObject(other) {}
  CountedCObj& operator=(const CountedCObj&) { return *this; }

 private:
  mutable std::atomic<int> count_{0};
};
