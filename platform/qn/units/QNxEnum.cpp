#include "qn/units/QNxEnum.h"

#include <algorithm>
#include <charconv>

bool QNxEnum::Has(std::string_view enumerators, int value) {
  for (int next = 0; !enumerators.empty(); ++next) {
    const std::string_view one = enumerators.substr(0, enumerators.find(','));
    if (const size_t equals = one.find("= "); equals != one.npos) {
      std::from_chars(one.data() + equals + 2, one.data() + one.size(), next);
    }
    if (next == value) return true;
    enumerators.remove_prefix(std::min(one.size() + 1, enumerators.size()));
  }
  return false;
}
