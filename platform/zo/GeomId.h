#pragma once

#include <cstdint>

#include "wrg/WrgPoint3d.h"

// Names a modeler entity in a transcript line: its stable id (low is never negative unless it names nothing), a point
// on it that decides between several candidates, and its kind.
struct _GeomId {
  std::int32_t low = -1;
  std::uint32_t high = 0;
  WrgPoint3d point;
  std::uint32_t kind = 0;

  bool IsEmpty() const { return low < 0; }
  bool operator==(const _GeomId&) const = default;
};
