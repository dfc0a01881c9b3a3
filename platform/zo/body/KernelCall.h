#pragma once

#include <functional>

#include <cstdint>

#include "hwx/HWxResult.h"

namespace zox {

// Codes of the modeler's own failures
enum EError : std::uint32_t {
  E_BadInput = 0xE00C0001,
  E_KernelFailed = 0xE00C0002,   // with the kernel's message
  E_InvalidResult = 0xE00C0003,  // the kernel answered, but with a shape that is no sound body
  E_NoEffect = 0xE00C0004,
  E_Damaged = 0xE00C0005,       // stored bodies that can't be read
  E_TooIntricate = 0xE00C0060,  // see Patience.h
};

// Runs whatever calls the modeling kernel. What that throws becomes a result that is not OK, and so do the signals it
// raises on input that it can't stand.
HWxResult KernelCall(const std::function<HWxResult()>& work);

// A KernelCall that may fail because there is another way: the user hears nothing of it.
bool Attempt(const std::function<HWxResult()>& work);

}  // namespace zox
