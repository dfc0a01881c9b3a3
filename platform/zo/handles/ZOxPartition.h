#pragma once

#include <memory>

class UloSegment;
class ZOxENTITY;

// The segment to which a body belongs. Partitions are values; the bodies of a segment that is gone have a null one.
class ZOxPartition {
 public:
  ZOxPartition() = default;
  explicit ZOxPartition(UloSegment* segment);

  UloSegment* Segment() const { return segment_ ? *segment_ : nullptr; }
  bool IsNull() const { return !Segment(); }
  bool operator==(const ZOxPartition& other) const { return Segment() == other.Segment(); }

 private:
  std::shared_ptr<UloSegment* const> segment_;
};

// The partition for temporary bodies. Each lives until it is deleted or its last handle goes, so nothing is ever
// cleared.
class ZOxScratchPartition : public ZOxPartition {
 public:
  explicit ZOxScratchPartition(UloSegment* transientSegment) : ZOxPartition(transientSegment) {}

  static const ZOxScratchPartition& GetScratchPartition();  // the one of the process
};
struct ZOxScratchPartitionNoClear {
  static const ZOxScratchPartition& GetScratchPartitionNoClear() { return ZOxScratchPartition::GetScratchPartition(); }
};

// Chooses the partition of new bodies: as long as it lives, those of its thread that are given none belong to this one.
class ZOxSetActivePartition {
 public:
  explicit ZOxSetActivePartition(ZOxPartition partition);
  explicit ZOxSetActivePartition(const ZOxENTITY& body);
  ZOxSetActivePartition(const ZOxSetActivePartition&) = delete;
  ZOxSetActivePartition& operator=(const ZOxSetActivePartition&) = delete;
  ~ZOxSetActivePartition();

  static ZOxPartition Active();  // the scratch partition when none is set

 private:
  ZOxPartition partition_;
  ZOxSetActivePartition* outer_;
};

namespace zox {
ZOxPartition PartitionOf(const ZOxENTITY& entity);
ZOxPartition PartitionOfUloSegmented(UloSegment* segment);
}  // namespace zox
