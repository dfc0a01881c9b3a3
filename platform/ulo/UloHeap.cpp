/*
 * Cuts the objects of a segment from 64 KB chunks and prefers a freed block of the same rounded
 * size; chunks are released only with the heap.
 */
#include "ulo/UloHeap.h"

#include <cstdlib>
#include <new>

namespace {
// Rounds up to a multiple of 16: 1 and 16 give 16, 17 gives 32.
size_t Rounded(size_t size) { return (size + 15) & ~size_t{15}; }
}  // namespace

UloHeap::~UloHeap() {
  for (void* chunk : chunks_) std::free(chunk);
}

void* UloHeap::Allocate(size_t size) {
  size = Rounded(size);
  if (size > kLargest) throw std::bad_alloc();
  if (freeCount_) {
    auto found = free_.find(size);
    if (found != free_.end() && !found->second.empty()) {
      void* memory = found->second.back();
      found->second.pop_back();
      --freeCount_;
      return memory;
    }
  }
  if (static_cast<size_t>(end_ - next_) < size) {
    auto* chunk = static_cast<std::byte*>(std::aligned_alloc(kChunk, kChunk));
    if (!chunk) throw std::bad_alloc();
    chunks_.push_back(chunk);
    *reinterpret_cast<UloSegment**>(chunk) = segment_;
    // The pointer to the segment takes the first 16 bytes, which keeps all blocks aligned to 16.
    next_ = chunk + 16;
    end_ = chunk + kChunk;
  }
  void* memory = next_;
  next_ += size;
  return memory;
}

void UloHeap::Free(void* memory, size_t size) {
  // The size chooses the list, so it must round to the same value as in Allocate.
  free_[Rounded(size)].push_back(memory);
  ++freeCount_;
}
