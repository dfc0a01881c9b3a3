#pragma once

#include <stdexcept>

#include "hwx/HWxResult.h"

// Ends what can't go on: the loading of an object whose stored form can't be read, or work that misses an object.
class UloException : public std::runtime_error {
 public:
  UloException(uint32_t code, const char* source, int line) : std::runtime_error(source), result_(code, source, line) {}
  const HWxResult& Result() const { return result_; }

 private:
  HWxResult result_;
};

namespace Ulo {
// The result of a step; what ends it is its failure.
template <class Step>
HWxResult ResultOf(Step step) {
  try {
    return step();
  } catch (const UloException& e) {
    return e.Result();
  }
}
}  // namespace Ulo
