/*
 * Keeps a body's present shape in one of two places: in the record itself for a free body, or in a
 * wrapper, to which reading, writing and the partition are then passed on.
 */
#include "zo/handles/BodyRecord.h"

#include <atomic>

#include "zo/handles/UloKernelEntityWrapper.h"

namespace zox {
namespace {

// Counts from 1, which leaves 0 for handles without a record when they are ordered.
std::uint64_t NextNumber() {
  static std::atomic<std::uint64_t> last = 0;
  return ++last;
}

}  // namespace

BodyRecord::BodyRecord(TopologyPtr body, ZOxPartition partition)
    : number_(NextNumber()), body_(std::move(body)), partition_(std::move(partition)) {}

BodyRecord::BodyRecord(const UloRef<UloKernelEntityWrapper>& wrapper) : number_(NextNumber()), wrapper_(wrapper) {}

const TopologyPtr& BodyRecord::Get() const {
  if (wrapper_.IsNull()) return body_;
  // Get() returns a reference, so a wrapper that no longer resolves needs a lasting null to refer
  // to.
  static const TopologyPtr none;
  const UloKernelEntityWrapper* wrapper = wrapper_.Get();
  return wrapper ? wrapper->Shape() : none;
}

void BodyRecord::Set(TopologyPtr body) {
  if (wrapper_.IsNull()) {
    body_ = std::move(body);
  } else if (UloKernelEntityWrapper* wrapper = wrapper_.Get()) {
    wrapper->SetShape(std::move(body));
  }
}

ZOxPartition BodyRecord::Partition() const { return wrapper_.IsNull() ? partition_ : ZOxPartition(wrapper_.Segment()); }

}  // namespace zox
