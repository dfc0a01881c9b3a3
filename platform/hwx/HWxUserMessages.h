#pragma once

#include <cstddef>
#include <vector>

#include "hwx/HWxResult.h"

// What the user was shown, oldest first. One log for the process; it keeps the newest messages and counts all.
namespace HWxUserMessages {

inline constexpr std::size_t kept = 1000;

void Show(const HWxResult& message);
std::vector<HWxResult> Messages();
std::size_t Count();
void Clear();

}  // namespace HWxUserMessages
