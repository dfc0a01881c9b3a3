/*
 * Checks process-wide helpers: switches read from the environment, a flag changed for the length
 * of a scope, registry keys behind counted handles, and the GUIDs of the interfaces. Since this
 * state outlasts a test, the environment variable, the flag and the key handles are put back or
 * closed at the end.
 */
#include "hwx/HWxUtil.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <set>

#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxRegistry.h"
#include "hwx/HWxSwitched.h"
#include "hwx/IFxInterface.h"

namespace {

TEST(HWxUtil, OnlyWholeNonzeroNumbersSwitchOn) {
  const char* name = "KELVO_TEST_SWITCH";
  unsetenv(name);
  EXPECT_FALSE(HWxUtil::IsEnvVarDefined(name));
  EXPECT_FALSE(HWxUtil::EnvVarExistsAndIsNonzeroInteger(name));
  // A variable counts as defined even when empty, but switches on only if its whole text is a
  // nonzero integer: 1x fails for its tail.
  for (const auto& [text, on] :
       {std::pair{"1", true}, {"-2", true}, {"0", false}, {"yes", false}, {"1x", false}, {"", false}}) {
    setenv(name, text, 1);
    EXPECT_TRUE(HWxUtil::IsEnvVarDefined(name));
    EXPECT_EQ(HWxUtil::EnvVarExistsAndIsNonzeroInteger(name), on) << text;
  }
  unsetenv(name);
}

TEST(HWxUtil, SwitchedGivesTheOldValueBack) {
  HWxUtil::SetInAPICall(true);
  {
    // Sets false through the setter now; its destructor brings back the true that was there
    // before.
    const HWxSwitched outside(HWxUtil::GetInAPICall, HWxUtil::SetInAPICall, false);
    EXPECT_FALSE(HWxUtil::GetInAPICall());
  }
  EXPECT_TRUE(HWxUtil::GetInAPICall());
  HWxUtil::SetInAPICall(false);
}

TEST(HWxPref_Reg, KeysAreOpenedCreatedAndCounted) {
  HKEY user = 0, preferences = 0, part = 0, again = 0;
  ASSERT_TRUE(HWxUtil::GetSystemKey(HKEY_CURRENT_USER, user));
  ASSERT_TRUE(HWxPref_Reg::OpenKey(user, HWxUtil::GetSystemPreferencesKeyString(), preferences, 0x2001F));
  // OpenKey does not create what is missing; CreateKey does, and opens the key if it exists.
  EXPECT_FALSE(HWxPref_Reg::OpenKey(preferences, L"Part", part, 0x2001F));
  ASSERT_TRUE(HWxPref_Reg::CreateKey(preferences, L"Part", part, 0x2001F));
  EXPECT_TRUE(HWxPref_Reg::Write(part, L"EnableConstructionEnvironment", true));
  ASSERT_TRUE(HWxPref_Reg::CreateKey(preferences, L"Part", again, 0x2001F));
  bool value = false;
  // Read through the second handle, to show that both stand for the same key.
  EXPECT_TRUE(HWxPref_Reg::Read(again, L"EnableConstructionEnvironment", value));
  EXPECT_TRUE(value);
  // The handle from GetSystemKey is not counted, only the three opened or created below it.
  EXPECT_EQ(HWxPref_Reg::OpenKeys(), 3u);
  for (const HKEY key : {preferences, part, again}) EXPECT_TRUE(HWxPref_Reg::CloseKey(key));
  // A closed handle is refused, for closing as for writing, and leaves the count alone.
  EXPECT_FALSE(HWxPref_Reg::CloseKey(part));
  EXPECT_FALSE(HWxPref_Reg::Write(part, L"EnableConstructionEnvironment", false));
  EXPECT_EQ(HWxPref_Reg::OpenKeys(), 0u);
}

TEST(HWxGuidForIFx, AllDiffer) {
  // The set drops equal GUIDs while count grows with each line of the list, so a duplicate leaves
  // the set smaller.
  std::set<HWxGUID> guids;
  std::size_t count = 0;
#define INTERFACE(Name)                \
  guids.insert(HWxGuidForIFx##Name()); \
  ++count;
#include "hwx/HWxGuidForIFx.def"
#undef INTERFACE
  EXPECT_EQ(guids.size(), count);
}

}  // namespace
