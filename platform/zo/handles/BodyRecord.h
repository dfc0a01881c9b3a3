#pragma once

#include "ulo/UloRef.h"
#include "zo/body/Topology.h"
#include "zo/handles/ZOxPartition.h"

class UloKernelEntityWrapper;

namespace zox {

// The variable behind the handles of a body: it holds the present shape.
class BodyRecord {
 public:
  BodyRecord(TopologyPtr body, ZOxPartition partition);
  explicit BodyRecord(const UloRef<UloKernelEntityWrapper>& wrapper);

  std::uint64_t Number() const { return number_; }  // counts up: older bodies come first
  const TopologyPtr& Get() const;
  // Changes the shape; undoable for the body of a document.
  void Set(TopologyPtr body);
  ZOxPartition Partition() const;
  const UloRef<UloKernelEntityWrapper>& Wrapper() const { return wrapper_; }

 private:
  std::uint64_t number_;
  TopologyPtr body_;
  ZOxPartition partition_;
  UloRef<UloKernelEntityWrapper> wrapper_;
};

}  // namespace zox
