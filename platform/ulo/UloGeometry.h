/*
 * Stores the listed geometry types by copying their memory into the stream and back. The layout of
 * such a type is thereby the stored format, so changing the order or number of its members changes
 * how existing data are read.
 */
#pragma once

#include <concepts>
#include <type_traits>

#include "ulo/UloStream.h"
#include "wrg/BBox.h"
#include "wrg/WrgInterval.h"
#include "wrg/WrgLineSeg3d.h"
#include "wrg/WrgMatrix3d.h"
#include "wrg/WrgPlane.h"
#include "wrg/WrgPoint2d.h"

namespace ulo {
template <class T, class... Of>
concept AnyOf = (std::same_as<T, Of> || ...);
template <class T>
concept Geometry = AnyOf<T, WrgPoint2d, WrgVector2d, WrgMatrix2d, WrgPoint3d, WrgVector3d, WrgMatrix3d, WrgPlane,
                         WrgLine3d, WrgLineSeg3d, WrgCircArc3d, WrgInterval, BBox>;
}  // namespace ulo

// Geometry values consist of numbers only and are stored as they are.
template <ulo::Geometry T>
struct UloCodec<T> {
  // Turns away types with pointers to manage or an odd size, for which copying bytes would not do.
  static_assert(std::is_trivially_copyable_v<T> && sizeof(T) % sizeof(double) == 0);
  static void Put(UloBaseStream& s, const T& value) { s.PutBytes(&value, sizeof value); }
  static void Get(UloStream& s, T& value) { s.GetBytes(&value, sizeof value); }
};
