/*
 * Ties a stored shape to the one record that its handles share.
 */
#include "zo/handles/UloKernelEntityWrapper.h"

#include "zo/handles/BodyRecord.h"

ULO_REGISTER(UloKernelEntityWrapper)

UloKernelEntityWrapper::UloKernelEntityWrapper(std::uint32_t bodyId, const ZOxENTITY& body)
    : bodyId_(bodyId), shape_(body.Topology()) {}

void UloKernelEntityWrapper::Appeared() {
  // An existing record is kept, so that handles given out before still see this body.
  if (!record_) record_ = std::make_shared<zox::BodyRecord>(UloRef<UloKernelEntityWrapper>(this));
}

ZOxENTITY UloKernelEntityWrapper::GetEntity() const { return shape_->IsNull() ? ZOxENTITY() : GetHandle(); }
