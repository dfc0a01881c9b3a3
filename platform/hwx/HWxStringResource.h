#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <vector>

// Id of a text; the two words beside it are always zero.
struct HWxStringResource {
  std::uint32_t id = 0;
  std::uint32_t word1 = 0;
  std::uint32_t word2 = 0;

  constexpr HWxStringResource() = default;
  constexpr HWxStringResource(std::uint32_t textId, std::uint32_t first = 0, std::uint32_t second = 0)
      : id(textId), word1(first), word2(second) {}

  constexpr auto operator<=>(const HWxStringResource&) const = default;
};

namespace HWxUtil {

// The text of an id (Messages.def) with %1, %2 and so on replaced by the arguments. Never empty, different for every
// id.
std::wstring LoadHWxMessage(HWxStringResource message, const std::vector<std::wstring>& arguments = {});

}  // namespace HWxUtil

namespace HWx {
using HWxUtil::LoadHWxMessage;
}
