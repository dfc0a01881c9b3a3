/*
 * Enters waiting work in the lists of its segment, as plain pointers that the objects take out
 * again when they are destroyed; an initializer for a loaded segment runs at once instead.
 */
#include "ulo/UloInitializer.h"

#include "ulo/UloSegment.h"

UloInitializer::~UloInitializer() {
  if (segment_) std::erase(segment_->initializers_, this);
}

void UloInitializer::Attach(UloSegment* segment) {
  if (segment->IsLoaded()) return Initialize(segment);
  segment_ = segment;
  segment->initializers_.push_back(this);
}

UloTerminator::UloTerminator(UloSegment* segment, uint32_t) : segment_(segment) {
  segment_->terminators_.push_back(this);
}

UloTerminator::~UloTerminator() { std::erase(segment_->terminators_, this); }
