#pragma once

#include <map>
#include <vector>

#include "qn/node/QNxAttributes.h"

class QNxInstance;
class QNxWire;

// The numbers by which a feature, or a row of its states, knows the outlines of its profiles. What it makes of an area
// is named after them, and later features stand on that: an outline keeps its number when others come or go, and no
// other one ever gets it.
struct QNxOutlineNumbers {
  std::vector<uint32_t> numbers;  // in the order of the profile's wires
  uint32_t next = 0;              // the first that no outline has had

  using Wires = std::vector<UloRef<QNxWire>>;
  // The numbers for the profile at this position. As long as it is the first one there, they are the places of its
  // wires.
  static QNxOutlineNumbers Of(const UloRef<QNxInstance>& owner, size_t position, size_t count);
  // Hands the numbers on when another profile takes the place of one. An outline that has a curve of an old one takes
  // over its number, and so does the only one that follows an only one. Of two that an old one was divided into, the
  // first has it.
  static void Follow(const UloRef<QNxInstance>& owner, size_t position, const Wires& before, const Wires& now);

  bool operator==(const QNxOutlineNumbers&) const = default;
  template <class V>
  void Members(V visit) {
    visit(numbers);
    visit(next);
  }
};

class QNxOutlineNumbersAttribute : public QNxValueAttribute<std::map<uint32_t, QNxOutlineNumbers>> {
  QNX_VALUES(QNxOutlineNumbersAttribute)
  const std::map<uint32_t, QNxOutlineNumbers>& GetProfiles() const { return Get(); }
  void SetProfiles(std::map<uint32_t, QNxOutlineNumbers> profiles) { Set(std::move(profiles)); }
};
