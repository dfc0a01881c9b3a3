#pragma once

#include "wrg/WrgPoint3d.h"

// Lengths that the kernel can work with, and at which two things count as one. Each question has one answer, so that
// no operation takes for smooth, or for the same point, what the next one doesn't.
namespace zox {

// Points nearer than kNearest are one point. With numbers beyond kFarthest the kernel finds no end.
constexpr double kNearest = 1e-6, kFarthest = 1e8;

// Angles in radians. Faces that bend less over an edge meet smoothly: balls in corners that are not square meet their
// fillets at up to this angle. Curves are exact, and a smaller bend is a corner of them.
constexpr double kSmoothFaces = 1e-3, kSmoothCurves = 1e-4;

inline bool IsLength(double length) { return length > kNearest && length < kFarthest; }
inline bool IsNear(const WrgPoint3d& point) { return point.asVector().length() < kFarthest; }

}  // namespace zox
