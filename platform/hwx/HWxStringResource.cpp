/*
 * Finds message texts by id in a table built from Messages.def and fills their numbered places
 * with arguments. An id without a row gets a text made from its number.
 */
#include "hwx/HWxStringResource.h"

#include <algorithm>
#include <iterator>
#include <string_view>

namespace {

struct Message {
  std::uint32_t id;
  std::wstring_view text;
};

constexpr Message messages[] = {
#define MESSAGE(id, text) {id, text},
#include "hwx/Messages.def"
#undef MESSAGE
};

// The binary search in LoadHWxMessage depends on this order.
static_assert(std::adjacent_find(std::begin(messages), std::end(messages),
                                 [](const Message& a, const Message& b) { return a.id >= b.id; }) == std::end(messages),
              "Messages.def is sorted by id, each id once");

std::wstring MadeFromId(std::uint32_t id) {
  std::wstring text = L"message 0x";
  // Eight digits, the highest first: 0x1F gives "message 0x0000001F".
  for (int shift = 28; shift >= 0; shift -= 4) text += L"0123456789ABCDEF"[id >> shift & 0xF];
  return text;
}

// Fills the places in a text. After one there may be brackets with what stands there when nothing is given: %1[unknown]
std::wstring Fill(std::wstring_view text, const std::vector<std::wstring>& arguments) {
  std::wstring filled;
  for (std::size_t i = 0; i < text.size(); ++i) {
    // Places run from %1 to %9; any other % is copied as it stands.
    const bool place = text[i] == L'%' && i + 1 < text.size() && text[i + 1] >= L'1' && text[i + 1] <= L'9';
    if (!place) {
      filled += text[i];
      continue;
    }
    const std::size_t index = text[++i] - L'1';
    const bool isGiven = index < arguments.size() && !arguments[index].empty();
    if (isGiven) filled += arguments[index];
    // The brackets are skipped in either case: "%1[unknown]" gives "a" for the argument "a", and
    // "unknown" for an empty or absent one.
    if (text.substr(i + 1, 1) != L"[") continue;
    const std::size_t end = text.find(L']', i);
    if (!isGiven) filled += text.substr(i + 2, end - i - 2);
    i = end;
  }
  return filled;
}

}  // namespace

std::wstring HWxUtil::LoadHWxMessage(HWxStringResource message, const std::vector<std::wstring>& arguments) {
  const auto row = std::lower_bound(std::begin(messages), std::end(messages), message.id,
                                    [](const Message& m, std::uint32_t id) { return m.id < id; });
  if (row == std::end(messages) || row->id != message.id) return MadeFromId(message.id);
  return Fill(row->text, arguments);
}
