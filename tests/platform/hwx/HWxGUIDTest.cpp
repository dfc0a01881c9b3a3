/*
 * Checks that a GUID means the same as braced text and as sixteen bytes, that malformed text is
 * refused, and that made GUIDs differ or repeat as their source demands.
 */
#include "hwx/HWxGUID.h"

#include <gtest/gtest.h>

namespace {

constexpr HWxGUID sample{L"{4D29B490-49B2-11D0-93C3-7E0706000000}"};

TEST(HWxGUID, TextAndBytesKeepTheWindowsLayout) {
  EXPECT_EQ(sample.Text(), L"{4D29B490-49B2-11D0-93C3-7E0706000000}");
  // The first three groups are little-endian, so 4D29B490 becomes 90 B4 29 4D; the last eight
  // bytes keep the order of the text.
  const std::array<std::uint8_t, 16> bytes{0x90, 0xB4, 0x29, 0x4D, 0xB2, 0x49, 0xD0, 0x11,
                                           0x93, 0xC3, 0x7E, 0x07, 0x06, 0,    0,    0};
  EXPECT_EQ(sample.Bytes(), bytes);
  EXPECT_EQ(HWxGUID::FromBytes(bytes), sample);
  EXPECT_EQ(HWxGUID{"{4d29b490-49b2-11d0-93c3-7e0706000000}"}, sample);
}

TEST(HWxGUID, RefusesWhatIsNoGuid) {
  // Apart from the empty ones, each text has a single flaw: no braces, a digit too many, a G, an
  // underscore.
  for (const std::wstring text :
       {L"", L"{}", L"4D29B490-49B2-11D0-93C3-7E0706000000", L"{4D29B490-49B2-11D0-93C3-7E07060000000}",
        L"{4D29B490-49B2-11D0-93C3-7E070600000G}", L"{4D29B490_49B2-11D0-93C3-7E0706000000}"}) {
    EXPECT_FALSE(HWxGUID::FromText(text)) << std::string(text.begin(), text.end());
  }
  EXPECT_THROW(HWxGUID{"{}"}, std::invalid_argument);
}

TEST(HWxGUID, MadeGuids) {
  EXPECT_TRUE(HWxGUID(HWxGUID::E_Null).IsNull());
  EXPECT_NE(HWxGUID(HWxGUID::E_New), HWxGUID(HWxGUID::E_New));
  // Stored in files: must never change.
  EXPECT_EQ(HWxGUID::FromName("KVxAppData").Text(), L"{9EFE028A-DFBA-80DF-8651-A0D7FE408219}");
  EXPECT_NE(HWxGUID::FromName("ab"), HWxGUID::FromName("ba"));
}

}  // namespace
