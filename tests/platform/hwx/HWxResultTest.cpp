/*
 * Follows results on their two ways: returned through HWX_TRY, and as pending messages through
 * nested scopes. Making an error or warning enters it in the innermost scope of the thread; a
 * scope that ends hands its messages outwards, and the last one hands them to HWxUserMessages,
 * unless they were aborted or suspended. That list outlives a test, so tests that count it clear
 * it first and the others abort their scope.
 */
#include "hwx/HWxResult.h"

#include <gtest/gtest.h>

#include <thread>

#include "hwx/HWxResultMessageParent.h"
#include "hwx/HWxUserMessages.h"

namespace {

constexpr HWxSource Fail{"Main\\Sample"};

HWxResult Pass(const HWxResult& step, bool& wentOn) {
  HWX_TRY(step);
  wentOn = true;
  return {};
}

TEST(HWxResult, OnlyErrorsAndInformativeCodesEndAnOperation) {
  HWxResultMessageParent scope;
  const struct {
    HWxResult result;
    bool ok;
  } cases[] = {
      {HWxResult(), true},
      {HWxWarning(0xA04B63AF), true},
      {Fail(0x204BA0F4, 12), false},
      {Fail(0xE04B63BF, 151, L"Part1"), false},
  };
  for (const auto& [result, ok] : cases) {
    bool wentOn = false;
    const HWxResult passed = Pass(result, wentOn);
    EXPECT_EQ(result.IsOk(), ok);
    EXPECT_EQ(wentOn, ok);
    EXPECT_EQ(passed.Line(), ok ? 0 : result.Line());
  }
  const HWxResult& error = cases[3].result;
  EXPECT_EQ(error, 0xE04B63BF);
  EXPECT_STREQ(error.Source(), "Main\\Sample");
  EXPECT_EQ(error.Arguments(), HWxResult::Texts{L"Part1"});
  // The warning and the 0xE04B63BF error are pending. The informative code ends the operation but
  // leaves no message, and handing results through Pass adds none.
  EXPECT_EQ(scope.Count(), 2u);
  scope.AbortMessages();
}

TEST(HWxResult, PendingMessagesPassOutwardsToTheUser) {
  HWxUserMessages::Clear();
  {
    HWxResultMessageParent outer;
    (void)Fail(0xE04B0001, 1);
    {
      HWxResultMessageParent inner;
      (void)Fail(0xE04B0002, 2);
      (void)HWxWarning(0xA04B0003);
      EXPECT_TRUE(inner.HasPending(3, true));
      EXPECT_EQ(outer.Count(), 1u);
    }
    EXPECT_EQ(outer.Count(), 3u);
    {
      HWxResultMessageParent inner;
      (void)HWxWarning(0xA04B0004);
      // With only a warning pending, 3 finds nothing, and 1 finds it only when the second argument
      // is true.
      EXPECT_FALSE(inner.HasPending(3, true));
      EXPECT_TRUE(inner.HasPending(1, true));
      EXPECT_FALSE(inner.HasPending(1, false));
      inner.AbortMessages();
    }
    // Another thread has scopes of its own.
    std::thread([] { (void)Fail(0xE04B0005, 5); }).join();
    EXPECT_EQ(outer.Count(), 3u);
    // The other thread had no scope, so its error went straight to the user while outer was still
    // open. That is why it comes first below.
    EXPECT_EQ(HWxUserMessages::Count(), 1u);
  }
  const auto shown = HWxUserMessages::Messages();
  // The thread's error and the three that outer held, in the order they were made; the aborted
  // 0xA04B0004 is missing.
  ASSERT_EQ(shown.size(), 4u);
  EXPECT_EQ(shown[0], 0xE04B0005);
  EXPECT_EQ(shown[1], 0xE04B0001);
  EXPECT_EQ(shown[3], 0xA04B0003);
}

TEST(HWxResult, SuspendedMessagesNeverReachTheUser) {
  HWxUserMessages::Clear();
  {
    HWxResultMessageParent outer;
    {
      const HWxResultSuspendUserMessages quiet;
      (void)Fail(0xE04B0006, 6);
      Fail(0xE04B0007, 7).PostResult();
      // Declared after quiet, so it ends first, while messages are still suspended: it collects
      // its error but passes nothing to outer.
      const HWxResultMessageParent inner;
      (void)Fail(0xE04B0008, 8);
      EXPECT_EQ(inner.Count(), 1u);
    }
    EXPECT_EQ(outer.Count(), 0u);
    (void)Fail(0xE04B0009, 9);
  }
  ASSERT_EQ(HWxUserMessages::Count(), 1u);
  EXPECT_EQ(HWxUserMessages::Messages()[0], 0xE04B0009);
}

TEST(HWxResult, AdoptedMessagesLeaveTheScopeToTheirError) {
  HWxResultMessageParent scope;
  (void)Fail(0xE04B0001, 1);
  (void)Fail(0xE04B0002, 2);
  HWxResult error = Fail(0xE04B6400, 3);
  // The two earlier errors move from the scope into this one, which itself stays pending.
  error.Adopt(scope);
  ASSERT_EQ(scope.Count(), 1u);
  EXPECT_EQ(scope.Pending()[0], 0xE04B6400);
  ASSERT_EQ(error.Adopted().size(), 2u);
  EXPECT_EQ(error.Adopted()[1], 0xE04B0002);
  scope.AbortMessages();
}

// What stands behind the first sentence was written for all that may be wrong there.
TEST(HWxResult, OnlyTheCauseGivesAdvice) {
  constexpr std::uint32_t kGone = 0xE04BF03A, kNoShell = 0xE04B63B7;
  HWxResultMessageParent scope;
  const std::string alone = HWxUserMessages::Report("here", Fail(kNoShell, 1));
  EXPECT_NE(alone.find("Try a smaller thickness"), alone.npos);
  // Otherwise the next error would adopt this one too, beside its real cause.
  scope.AbortMessages();
  (void)Fail(kGone, 2, L"Blank bodies");
  HWxResult error = Fail(kNoShell, 3);
  error.Adopt(scope);
  scope.AbortMessages();
  const std::string whole = HWxUserMessages::Report("here", error);
  EXPECT_NE(whole.find("Select another one."), whole.npos) << whole;
  // The same code that gave advice when alone now ends the report with its bare sentence; the
  // advice comes from the adopted cause.
  EXPECT_TRUE(whole.ends_with("check 3: The shell could not be created.\n")) << whole;
}

}  // namespace
