/*
 * Writes a body as hexadecimal text and makes a new body from such text, by way of the bytes of
 * the stored form.
 */
#include "zo/handles/BodyText.h"

#include <string_view>

#include "zo/handles/BodyRecord.h"
#include "zo/stored/BodyShape.h"

namespace zox {
static constexpr std::wstring_view kDigits = L"0123456789ABCDEF";  // two a byte

std::wstring ToText(const ZOxBODY& body) {
  const BodyShape shape(body.Topology());
  std::vector<std::byte> bytes;
  std::wstring text;
  if (!body || !WriteBodies({&shape, 1}, bytes).IsOk()) return text;
  for (std::byte byte : bytes) {
    // The high half comes first: 0x3A becomes "3A".
    text += kDigits[std::to_integer<std::size_t>(byte >> 4)];
    text += kDigits[std::to_integer<std::size_t>(byte & std::byte{15})];
  }
  return text;
}

ZOxBODY BodyFromText(const std::wstring& text) {
  std::vector<std::byte> bytes(text.size() / 2);
  for (std::size_t i = 0; i < bytes.size() * 2; ++i) {
    const std::size_t digit = kDigits.find(text[i]);
    // Lower-case letters are not among the digits either, so they too give a null body.
    if (digit == kDigits.npos) return {};
    // The second digit pushes the first one up: "3A" takes the byte from 0x00 to 0x03 to 0x3A.
    bytes[i / 2] = bytes[i / 2] << 4 | static_cast<std::byte>(digit);
  }
  std::vector<BodyShape> bodies;
  if (!ReadBodies(std::move(bytes), bodies).IsOk() || bodies.size() != 1 || !bodies[0].Get()) return {};
  return ZOxBODY(
      ZOxENTITY(std::make_shared<BodyRecord>(bodies[0].Get(), ZOxScratchPartition::GetScratchPartition())));
}

}  // namespace zox
