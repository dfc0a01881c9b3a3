#pragma once

#include <atomic>
#include <cstdint>
#include <type_traits>

namespace zox {

enum class EntityKind : std::uint8_t { None, Body, Lump, Shell, Face, Loop, Coedge, Edge, Vertex, Wire };
inline constexpr std::size_t kEntityKinds = 10;

// The name of an entity, which it keeps through operations and changes of dimensions. 63 bits; 0: none, or the body
// itself.
using EntityName = std::uint64_t;
// The number from which the names of new entities derive: the same feature computed again gives the same names.
using FeatureName = std::uint64_t;

inline constexpr std::uint32_t kNoIndex = 0xFFFFFFFF;

// Makes a name of two numbers. Names are stored: this must give the same value on every machine and in every version.
constexpr EntityName MixSilently(std::uint64_t a, std::uint64_t b) {
  std::uint64_t x = (a ^ 0x9E3779B97F4A7C15u) * 0xBF58476D1CE4E5B9u;
  x ^= x >> 29;
  x = (x + b) * 0x94D049BB133111EBu;
  x ^= x >> 32;
  x *= 0xD6E8FEB86659FD93u;
  x = (x ^ x >> 31) & 0x7FFFFFFFFFFFFFFFu;
  return x ? x : 1;
}

// The number of those who listen to what names are made of (NameLog.h). While anybody does, MixAloud tells them.
extern constinit std::atomic<int> nameLogs;
EntityName MixAloud(std::uint64_t a, std::uint64_t b);

constexpr EntityName Mix(std::uint64_t a, std::uint64_t b) {
  if (!std::is_constant_evaluated() && nameLogs.load(std::memory_order_relaxed) > 0) [[unlikely]]
    return MixAloud(a, b);
  return MixSilently(a, b);
}
constexpr EntityName Mix(std::uint64_t a, std::uint64_t b, std::uint64_t c) { return Mix(Mix(a, b), c); }

}  // namespace zox
