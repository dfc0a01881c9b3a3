/*
 * Makes random GUIDs and writes GUIDs in the registry form, with braces and capital digits.
 */
#include "hwx/HWxGUID.h"

#include <random>

HWxGUID HWxGUID::New() {
  static thread_local std::random_device source;
  HWxGUID guid;
  guid.data1_ = source();
  const std::uint32_t middle = source();
  guid.data2_ = static_cast<std::uint16_t>(middle >> 16);
  // The top four bits are set to 4, the version for random GUIDs; the mask below sets the variant
  // bits to binary 10.
  guid.data3_ = static_cast<std::uint16_t>((middle & 0x0FFF) | 0x4000);
  for (std::size_t i = 0; i < 8; i += 4) {
    const std::uint32_t part = source();
    for (std::size_t k = 0; k < 4; ++k) guid.data4_[i + k] = static_cast<std::uint8_t>(part >> (8 * k));
  }
  guid.data4_[0] = static_cast<std::uint8_t>((guid.data4_[0] & 0x3F) | 0x80);
  return guid;
}

std::wstring HWxGUID::Text() const {
  std::wstring text;
  text.reserve(38);
  const auto append = [&text](std::uint32_t value, int digits) {
    // Goes from the highest digit down and so keeps leading zeros: 0x1A with four digits gives
    // 001A.
    for (int shift = 4 * (digits - 1); shift >= 0; shift -= 4) text += L"0123456789ABCDEF"[value >> shift & 0xF];
  };
  text += L'{';
  append(data1_, 8);
  text += L'-';
  append(data2_, 4);
  text += L'-';
  append(data3_, 4);
  text += L'-';
  for (std::size_t i = 0; i < 8; ++i) {
    if (i == 2) text += L'-';
    append(data4_[i], 2);
  }
  text += L'}';
  return text;
}
