/*
 * Reads the source text of an enumeration to check a number against its values or to list them
 * with their names. Both share one walk, which the visitor ends by answering true.
 */
#include "qn/units/QNxEnum.h"

#include <algorithm>
#include <charconv>

namespace {
// Visits each value with its name; ends when visit answers true, and answers that.
template <class Visit>
bool FindValue(std::string_view enumerators, Visit visit) {
  for (int next = 0; !enumerators.empty(); ++next) {
    const std::string_view one = enumerators.substr(0, enumerators.find(','));
    if (const size_t equals = one.find("= "); equals != one.npos) {
      // A written value sets the count and the next name goes on from it: A_One, A_Two = 4, A_Six
      // gives 0, 4, 5.
      std::from_chars(one.data() + equals + 2, one.data() + one.size(), next);
    }
    if (visit(next, one.substr(one.find('_') + 1))) return true;
    enumerators.remove_prefix(std::min(one.size() + 1, enumerators.size()));
  }
  return false;
}
}  // namespace

bool QNxEnum::Has(std::string_view enumerators, int value) {
  return FindValue(enumerators, [value](int next, std::string_view) { return next == value; });
}

std::string QNxEnum::Tell(std::string_view enumerators) {
  std::string all;
  FindValue(enumerators, [&all](int value, std::string_view name) {
    all += (all.empty() ? "" : ", ") + std::to_string(value);
    // E_BigCut = 4 is told as 4 big cut.
    for (const char c : name.substr(0, name.find(' '))) {
      const bool isUpper = c >= 'A' && c <= 'Z';
      if (isUpper) all += ' ';
      all += static_cast<char>(isUpper ? c - 'A' + 'a' : c);
    }
    return false;
  });
  return all;
}
