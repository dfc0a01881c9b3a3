#pragma once

#include <cstddef>
#include <cstdint>
#include <unordered_map>
#include <vector>

class UloSegment;

// The memory of one segment. It is laid out in aligned chunks that begin with a pointer to the segment, so every
// address in it, that of a field too, leads to its segment in one step.
class UloHeap {
 public:
  static constexpr size_t kChunk = 64 * 1024;
  static constexpr size_t kLargest = kChunk - 64;

  explicit UloHeap(UloSegment* segment) : segment_(segment) {}
  UloHeap(const UloHeap&) = delete;
  UloHeap& operator=(const UloHeap&) = delete;
  ~UloHeap();

  void* Allocate(size_t size);
  void Free(void* memory, size_t size);

  static UloSegment* SegmentOf(const void* address) {
    return *reinterpret_cast<UloSegment* const*>(reinterpret_cast<uintptr_t>(address) & ~uintptr_t{kChunk - 1});
  }

 private:
  UloSegment* segment_;
  std::vector<void*> chunks_;
  std::byte* next_ = nullptr;
  std::byte* end_ = nullptr;
  std::unordered_map<size_t, std::vector<void*>> free_;
  size_t freeCount_ = 0;
};
