/*
 * Keeps the numbers of outlines steady while profiles are exchanged. Of reads them from the
 * owner's attribute or falls back on places; Follow matches new wires with old ones, gives the
 * rest fresh numbers and stores the result if places no longer tell it.
 */
#include "qn/sketch/QNxOutlineNumbers.h"

#include <algorithm>
#include <numeric>

#include "qn/feature/QNxInstance.h"
#include "qn/sketch/QNxWire.h"

ULO_REGISTER(QNxOutlineNumbersAttribute)

QNxOutlineNumbers QNxOutlineNumbers::Of(const UloRef<QNxInstance>& owner, size_t position, size_t count) {
  if (const auto attribute = owner->FindAttribute<QNxOutlineNumbersAttribute>()) {
    const auto known = attribute->GetProfiles().find(static_cast<uint32_t>(position));
    if (known != attribute->GetProfiles().end()) return known->second;
  }
  // Three wires get 0, 1, 2, and next is 3.
  QNxOutlineNumbers places{std::vector<uint32_t>(count), static_cast<uint32_t>(count)};
  std::iota(places.numbers.begin(), places.numbers.end(), 0);
  return places;
}

void QNxOutlineNumbers::Follow(const UloRef<QNxInstance>& owner, size_t position, const Wires& before,
                               const Wires& now) {
  const QNxOutlineNumbers old = Of(owner, position, before.size());
  if (old.next == 0 || now.empty()) return;  // the first profile; none
  constexpr uint32_t kNone = 0xFFFFFFFF;
  QNxOutlineNumbers own{std::vector<uint32_t>(now.size(), kNone), old.next};
  for (size_t i = 0; i < std::min(before.size(), old.numbers.size()); ++i) {
    const bool isOnly = before.size() == 1 && now.size() == 1;
    for (size_t j = 0; j < now.size(); ++j) {
      const bool follows = isOnly || (before[i] && now[j] && before[i]->HasCurveOf(*now[j]));
      // A new wire keeps the first number it gets, and the break below lets each old number go to
      // one wire only.
      if (own.numbers[j] != kNone || !follows) continue;
      own.numbers[j] = old.numbers[i];
      break;
    }
  }
  // If 0, 1, 2 lose the first outline and gain one at the end, the result is 1, 2, 3 with next 4.
  for (uint32_t& number : own.numbers) {
    if (number == kNone) number = own.next++;
  }
  const auto attribute = owner->FindAttribute<QNxOutlineNumbersAttribute>();
  // The numbers differ and lie below next, so sorted ones with next equal to their count are
  // exactly 0, 1, 2 and so on.
  if (!attribute && own.next == now.size() && std::ranges::is_sorted(own.numbers)) return;  // still their places
  std::map<uint32_t, QNxOutlineNumbers> profiles;
  if (attribute) profiles = attribute->GetProfiles();
  profiles[static_cast<uint32_t>(position)] = std::move(own);
  if (attribute) return attribute->SetProfiles(std::move(profiles));
  Ulo::New<QNxOutlineNumbersAttribute>(Ulo::SegmentOf(owner), owner, std::move(profiles));
}
