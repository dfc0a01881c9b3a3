#pragma once

#include "wrg/WrgPoint3d.h"

// The limits within which the kernel can work: with numbers much larger it finds no end.
namespace zox {

constexpr double kNearest = 1e-6, kFarthest = 1e8;

inline bool IsLength(double length) { return length > kNearest && length < kFarthest; }
inline bool IsNear(const WrgPoint3d& point) { return point.asVector().length() < kFarthest; }

}  // namespace zox
