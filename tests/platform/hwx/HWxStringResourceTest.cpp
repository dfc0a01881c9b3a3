/*
 * Checks that each message id in hwx/Messages.def loads a text of its own and that arguments land
 * in the placeholders, also when they are absent, empty or look like markup themselves.
 */
#include "hwx/HWxStringResource.h"

#include <gtest/gtest.h>

#include <map>

#include "hwx/HWxResultMessageParent.h"

namespace {

// Texts have to differ, for they become names, are compared and tell feature kinds apart.
TEST(Messages, EveryTextIsItsOwn) {
  std::map<std::wstring, std::uint32_t> idOf;
  // The list is expanded from the message table, so a new message is tested without a change here.
  // The ids added at the end must also get distinct texts; 0x604B1234 gets one made from its
  // number.
  const std::uint32_t ids[] = {
#define MESSAGE(id, text) id,
#include "hwx/Messages.def"
#undef MESSAGE
      0x604B1234, 0x604B1235, 0};
  for (const std::uint32_t id : ids) {
    const std::wstring text = HWxUtil::LoadHWxMessage(id);
    EXPECT_FALSE(text.empty()) << std::hex << id;
    // For a text already seen, emplace keeps the old entry, so other names the earlier id in the
    // failure.
    const auto [other, isNew] = idOf.emplace(text, id);
    EXPECT_TRUE(isNew) << std::hex << id << " and " << other->second;
  }
  EXPECT_EQ(HWx::LoadHWxMessage(0x604B601C), L"Origin");
  EXPECT_EQ(HWx::LoadHWxMessage(0x604B1234), L"message 0x604B1234");
}

TEST(Messages, ArgumentsAreFilledIn) {
  // The %1 inside the argument must stay as it is and not be filled in a second time.
  EXPECT_EQ(HWxUtil::LoadHWxMessage(0xE04BA355, {L"100%1.vqe"}).substr(0, 27), L"The volume of 100%1.vqe cha");
  const std::wstring noReason = L"The geometry could not be computed: the sizes or positions do not allow it.";
  EXPECT_EQ(HWxUtil::LoadHWxMessage(0xE00C0002), noReason);
  EXPECT_EQ(HWxUtil::LoadHWxMessage(0xE00C0002, {L""}), noReason);
  EXPECT_EQ(HWxUtil::LoadHWxMessage(0xE00C0002, {L"a[b]"}), L"The geometry could not be computed: a[b].");
  HWxResultMessageParent scope;
  const HWxWarning deviation(0xA04B63AF, {L"0.2", L"0.1", L"mm"});
  EXPECT_NE(deviation.Text().find(L"0.2"), std::wstring::npos);
  EXPECT_NE(deviation.Text().find(L"mm"), std::wstring::npos);
  EXPECT_EQ(HWxResult().Text(), L"");
  scope.AbortMessages();
}

}  // namespace
