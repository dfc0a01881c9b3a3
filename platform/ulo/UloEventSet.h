#pragma once

#include <cstdint>
#include <initializer_list>

// The events that an observer wants to hear: two bits an event code, one before and one after what happens. The codes
// from 30 on share their two bits.
class UloEventSet {
 public:
  static constexpr uint64_t kPre = 0x1555555555555555, kPost = 0x2AAAAAAAAAAAAAAA;

  constexpr UloEventSet() = default;
  constexpr UloEventSet(uint64_t bits) : bits_(bits) {}
  // The given codes in one of the two phases.
  static constexpr UloEventSet Of(std::initializer_list<uint32_t> codes, uint64_t phase) {
    uint64_t bits = 0;
    for (uint32_t code : codes) bits |= BothPhases(code);
    return bits & phase;
  }
  static constexpr uint64_t BothPhases(uint32_t code) { return uint64_t{3} << 2 * (code < 30 ? code : 30); }

  constexpr uint64_t Bits() const { return bits_; }
  constexpr bool Has(uint32_t code, uint64_t phase) const { return (bits_ & phase & BothPhases(code)) != 0; }
  constexpr bool operator==(const UloEventSet&) const = default;

 private:
  uint64_t bits_ = 0;
};
