#pragma once

#include <cstdint>
#include <vector>

class TopoDS_Shape;

namespace zox {

// The kernel makes directions 1 long again when it reads them, which changes the last digits of some. This has how the
// curves, surfaces and moved parts of a shape stood for which it does.
struct ExactPlaces {
  std::vector<std::uint32_t> which;  // their numbers in the shape
  std::vector<double> values;

  static ExactPlaces Of(const TopoDS_Shape& shape);
  void PutInto(const TopoDS_Shape& read) const;
};

}  // namespace zox
