#pragma once

#include <stdexcept>

#include "hwx/HWxResult.h"

// Ends the loading of an object whose stored form can't be read.
class UloException : public std::runtime_error {
 public:
  UloException(uint32_t code, const char* source, int line) : std::runtime_error(source), result_(code, source, line) {}
  const HWxResult& Result() const { return result_; }

 private:
  HWxResult result_;
};
