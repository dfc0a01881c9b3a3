#pragma once

#include "gz/GZxDocumentStates.h"

// Brings a part document up to date with each segment that it reads.
class KVxSegmentNotifier final : public GZxSegmentNotifier {
 public:
  KVxSegmentNotifier();
  void OnSegmentLoaded(UloSegment* segment) override;
};
