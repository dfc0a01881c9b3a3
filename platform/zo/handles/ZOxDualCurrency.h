#pragma once

#include "zo/handles/ZOxENTITY.h"

// Key of an entity in a display list.
struct ZOxDualCurrency {
  ZOxENTITY entity;
  std::uint32_t type = 255;

  ZOxDualCurrency(ZOxENTITY entity, std::uint32_t type) : entity(std::move(entity)), type(type) {}
  auto operator<=>(const ZOxDualCurrency&) const = default;
};
