/*
 * Keeps a body's present shape beside its shapes by step, and hands out handles that share one
 * record.
 */
#include "zo/UloKernelEntityWrapper.h"

#include "zo/BodyRecord.h"

ULO_REGISTER(UloKernelEntityWrapper)

UloKernelEntityWrapper::UloKernelEntityWrapper(std::uint32_t bodyId, const ZOxENTITY& body)
    : bodyId_(bodyId), shape_(body.Topology()) {}

void UloKernelEntityWrapper::Appeared() {
  // The record is not among the stored Fields, so it is made here, once.
  if (!record_) record_ = std::make_shared<zox::BodyRecord>(UloRef<UloKernelEntityWrapper>(this));
}

ZOxENTITY UloKernelEntityWrapper::GetEntity() const { return shape_->IsNull() ? ZOxENTITY() : ZOxENTITY(record_); }

const zox::TopologyPtr& UloKernelEntityWrapper::Step(std::uint32_t key) const {
  // Gives the returned reference something lasting to point to when the key is missing.
  static const zox::TopologyPtr none;
  const auto found = steps_->find(key);
  return found == steps_->end() ? none : found->second.Get();
}

void UloKernelEntityWrapper::SetStep(std::uint32_t key, zox::TopologyPtr shape) {
  steps_.Put(key, zox::BodyShape(std::move(shape)));
}

bool UloKernelEntityWrapper::ShowStep(std::uint32_t key) {
  const auto found = steps_->find(key);
  if (found == steps_->end()) return false;
  // A copy: the step stays in the map and can be shown again.
  shape_ = found->second;
  return true;
}
