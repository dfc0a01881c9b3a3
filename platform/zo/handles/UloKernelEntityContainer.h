/*
 * Keeps the ordered list of a part's body wrappers and finds them by id or by being solid. The
 * list is read through const access and changed through AddWrapper and RemoveWrapper.
 */
#pragma once

#include "zo/handles/UloKernelEntityWrapper.h"

// The bodies of a part, in order.
class UloKernelEntityContainer : public UloIDed {
  ULO_PERSISTENT(UloKernelEntityContainer, UloIDed, 1)
 public:
  using Wrappers = std::vector<UloRef<UloKernelEntityWrapper>>;

  UloKernelEntityContainer() = default;

  const Wrappers& GetWrappers() const { return wrappers_; }
  Wrappers GetSolidWrappers() const;
  UloRef<UloKernelEntityWrapper> FindWrapper(std::uint32_t bodyId) const;  // the first one with this id
  // Doesn't look for a wrapper with the same id; FindWrapper then answers the earlier one.
  void AddWrapper(const UloRef<UloKernelEntityWrapper>& wrapper) { wrappers_.Append(wrapper); }
  bool RemoveWrapper(const UloRef<UloKernelEntityWrapper>& wrapper) { return wrappers_.Remove(wrapper); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(wrappers_);
  }

 private:
  UloField<Wrappers> wrappers_;
};
