#pragma once

#include <span>

#include "zo/body/Topology.h"

namespace zox {

// Closed wires of one plane: a wire inside another one is a hole in its area, one inside that an area again. The two
// ends of what is made of an area are named after the number of its outline, so that they stay when another one goes.
struct Outlines : std::span<const TopologyPtr> {
  using span::span;
  explicit Outlines(std::span<const TopologyPtr> wires, std::span<const std::uint32_t> itsNumbers = {})
      : span(wires), numbers(itsNumbers) {}

  std::uint32_t NumberOf(std::size_t wire) const {
    return wire < numbers.size() ? numbers[wire] : static_cast<std::uint32_t>(wire);
  }

  std::span<const std::uint32_t> numbers;  // of the wires; by default their places
};

}  // namespace zox
