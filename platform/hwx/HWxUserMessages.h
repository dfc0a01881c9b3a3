#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "hwx/HWxResult.h"

// The log of all messages that the user was shown, oldest first. One for the process; it keeps the newest messages and
// counts all.
namespace HWxUserMessages {

inline constexpr std::size_t kept = 1000;

void Show(const HWxResult& message);
std::vector<HWxResult> Messages();
std::size_t Count();
void Clear();

// All that a message adopted, and then itself, a line each, for those who look for the cause:
//   part.txt:3: error 0xE04B63EB at Request/CombineRequest, check 115: what is wrong
std::string Report(const std::string& where, const HWxResult& message);

}  // namespace HWxUserMessages
