#pragma once

#include <cstddef>
#include <memory>
#include <new>
#include <vector>

// A block of memory that passes from one owner to another, such as what lies on the clipboard.
using HGLOBAL = std::shared_ptr<std::vector<std::byte>>;

constexpr unsigned GHND = 0x42;  // may be moved, and begins with zeros

// Allocates a block; null when there is no room.
inline HGLOBAL GlobalAlloc(unsigned, std::size_t bytes) {
  try {
    return std::make_shared<std::vector<std::byte>>(bytes);
  } catch (const std::exception&) {
    return {};
  }
}
inline std::byte* GlobalLock(const HGLOBAL& block) { return block ? block->data() : nullptr; }
inline std::size_t GlobalSize(const HGLOBAL& block) { return block ? block->size() : 0; }
