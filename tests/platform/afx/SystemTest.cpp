/*
 * Tests small platform pieces one by one: module steps, clipboard format ids, icons made from
 * bitmaps and the lifetime of a command target.
 */
#include "afx/System.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "afx/AfxModule.h"
#include "afx/Bitmap.h"
#include "afx/CCmdTarget.h"

namespace {

std::string steps;

TEST(AfxModule, DetachUndoesInReverseOrder) {
  static constexpr AfxModuleStep list[] = {
      {[] { steps += "a"; }, [] { steps += "A"; }},
      {[] { steps += "b"; }, nullptr},
      {[] { steps += "c"; }, [] { steps += "C"; }},
  };
  AfxModule module(list);
  // Neither this Detach before any Attach nor the second Attach may run a step, so each letter
  // appears once. The step without an undo is passed over.
  module.Detach();
  module.Attach();
  module.Attach();
  EXPECT_TRUE(module.IsAttached());
  module.Detach();
  EXPECT_EQ(steps, "abcCA");
}

TEST(Clipboard, OneIdForEachName) {
  const std::uint32_t id = RegisterClipboardFormatW(L"qdlvCF_Reorder");
  EXPECT_NE(id, 0u);
  EXPECT_LE(id, 0xFFFFu);
  EXPECT_NE(RegisterClipboardFormatW(L"FeaturePasteLocalData:1"), id);
  EXPECT_EQ(RegisterClipboardFormatW(L"qdlvCF_Reorder"), id);
}

TEST(Bitmap, MagentaBecomesTransparent) {
  // Each row has two pixels of three bytes and two bytes of padding, with magenta first in the
  // upper row and last in the lower.
  const std::vector<std::uint8_t> bits{0xFF, 0, 0xFF, 1, 2, 3, 0, 0, 4, 5, 6, 0xFF, 0, 0xFF, 0, 0};
  const HBITMAP bitmap(new AfxBitmap({2, 2, 8, 1, 24}, bits));
  const HICON icon = MakeIcon(bitmap, 0xFF00FF);
  ASSERT_TRUE(icon);
  EXPECT_EQ(icon->mask, (std::vector<bool>{false, true, true, false}));
  // Three rows of 8 bytes need 24 of the 16 given; below, three pixels need 9 bytes in a row of 8.
  EXPECT_FALSE(MakeIcon(new AfxBitmap({2, 3, 8, 1, 24}, bits), 0xFF00FF));
  EXPECT_FALSE(MakeIcon(new AfxBitmap({3, 2, 8, 1, 24}, bits), 0xFF00FF));
  EXPECT_FALSE(MakeIcon(nullptr, 0xFF00FF));
}

TEST(CCmdTarget, OutlivesItsReferences) {
  CCmdTarget target;
  void* found = nullptr;
  ASSERT_EQ(target.QueryInterface(IID_IUnknown, &found), S_OK);
  EXPECT_EQ(found, static_cast<IUnknown*>(&target));
  // No references are left, yet the target on the stack is used again below.
  EXPECT_EQ(static_cast<IUnknown*>(found)->Release(), 0u);
  EXPECT_EQ(target.QueryInterface(HWxGUID::c_nil, &found), E_NOINTERFACE);
  EXPECT_EQ(found, nullptr);
}

}  // namespace
