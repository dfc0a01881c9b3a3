#pragma once

#include "tq/HQxValues.h"
#include "ulo/UloGeometry.h"

// These consist of 32-bit numbers only and are stored as they are.
template <class T>
requires ulo::AnyOf<T, HQxPoint3f, HQxTexCoord2, HQxColor, HQxLineStyle>
struct UloCodec<T> {
  static_assert(std::is_trivially_copyable_v<T> && sizeof(T) % sizeof(float) == 0);
  static void Put(UloBaseStream& s, const T& value) { s.PutBytes(&value, sizeof value); }
  static void Get(UloStream& s, T& value) { s.GetBytes(&value, sizeof value); }
};
