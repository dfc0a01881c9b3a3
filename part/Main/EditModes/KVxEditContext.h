#pragma once

#include "gz/GZxEditContext.h"

class KVxPartDoc;

// Tells what is edited in a part document: always its part.
class KVxEditContext final : public GZxEditContext {
 public:
  explicit KVxEditContext(KVxPartDoc* document) : document_(document) {}

  QNxOccurrencePtr GetOccurrence(const TQxScenePath& path, int) override;
  bool FillTargetPath(HWxHierPath& path) override;
  bool AcceptsPath(const HWxHierPath& path) override;

 private:
  KVxPartDoc* document_;
};
