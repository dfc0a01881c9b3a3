#pragma once

#include <cstdint>

namespace zox {

// The order in which the kernel meets the parts of a shape, on which its result may depend (ShapeOrder.cpp). Tests try
// others: as long as this lives, shapes that are new, as in a WritableCopy, get their places in the n-th of many
// orders; 0 is the usual one.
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
