#pragma once

#include <gtest/gtest.h>

#include <string>

#include "hwx/HWxResultMessageParent.h"
#include "hwx/HWxUserMessages.h"

// Steps that must succeed. When one fails, the test shows all causes, as the host program does:
//   ASSERT_OK(part->ProcessChangeRequest(request));
//   EXPECT_OK(Replay(part, lines)) << "also without a taper";
#define EXPECT_OK(...) KELVO_UNLESS_OK(__VA_ARGS__) ADD_FAILURE() << #__VA_ARGS__ "\n" << causes
#define ASSERT_OK(...) KELVO_UNLESS_OK(__VA_ARGS__) FAIL() << #__VA_ARGS__ "\n" << causes
#define KELVO_UNLESS_OK(...)                                                                             \
  GTEST_AMBIGUOUS_ELSE_BLOCKER_                                                                          \
  if (const std::string causes = CausesOf([&]() -> HWxResult { return __VA_ARGS__; }); causes.empty()) { \
  } else

// The line of a transcript that failed last, which the result can't tell.
inline std::string& FailedLine() {
  static std::string line;
  return line;
}

// Empty when the step succeeds.
template <class Step>
std::string CausesOf(Step step) {
  FailedLine().clear();
  HWxResultMessageParent messages;
  const HWxResult result = step();
  if (result.IsOk()) return {};
  std::string causes;
  for (const HWxResult& message : messages.Pending()) causes += HWxUserMessages::Report("cause", message);
  return FailedLine() + (causes.empty() ? HWxUserMessages::Report("cause", result) : causes);
}
