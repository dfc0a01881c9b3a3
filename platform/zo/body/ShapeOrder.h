#pragma once

#include <cstdint>

namespace zox {

// What the kernel makes of a body may depend on the order in which it meets the parts, see ShapeOrder.cpp. As long as
// this lives, shapes that are new, as in a WritableCopy, get their places in the n-th of many orders; 0 is the usual.
class ShapeOrder {
 public:
  explicit ShapeOrder(std::uint64_t order);
  ~ShapeOrder();
  ShapeOrder(const ShapeOrder&) = delete;
  ShapeOrder& operator=(const ShapeOrder&) = delete;

 private:
  std::uint64_t before_;
};

}  // namespace zox
