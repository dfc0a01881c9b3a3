#pragma once

#include "gz/GZxStyle.h"
#include "ulo/UloEvent.h"

namespace OWxStyleUtil {
// A holder uses one style in place of another; either may be null.
void ReferenceCount(const void* holder, const UloRef<GZxStyle>& before, const UloRef<GZxStyle>& now);
}  // namespace OWxStyleUtil

// Field that keeps one use of its style counted.
template <class T>
class OWxStyleRef : public UloField<UloRef<T>> {
 public:
  OWxStyleRef& operator=(const UloRef<T>& style) {
    OWxStyleUtil::ReferenceCount(this, this->Get(), style);
    UloField<UloRef<T>>::operator=(style);
    return *this;
  }
};

// Something happened to a style, or to which one is active.
class OWxStyleEvent : public UloEvent {
 public:
  enum ECode : std::uint32_t { kActiveChanges = 0x2003, kEdited = 0x2005 };

  OWxStyleEvent(const UloRef<GZxStyle>& style, std::uint32_t code) : UloEvent(style, code) {}
};
