/*
 * Calculates stored mass properties, and compares and copies the event that carries them.
 */
#include "zo/entities/ZOxMassProp.h"

ULO_REGISTER(ZOxMassProp)

HWxResult ZOxMassProp::Calculate(const ZOxBODY& body, double density, const ZOxMassPropRequestor& requestor) {
  // Works on a copy, so that a failed calculation leaves the stored state as it was.
  ZOxMassPropState calculated = state_;
  HWX_TRY(calculated.Calculate(body, density, requestor));
  state_ = calculated;
  return {};
}

bool ZOxMassPropUpdatedEvent::Equal(const UloEvent& other) const {
  const auto* updated = dynamic_cast<const ZOxMassPropUpdatedEvent*>(&other);
  return updated && UloEvent::Equal(other) && state_ == updated->state_;
}

std::unique_ptr<UloEvent> ZOxMassPropUpdatedEvent::Clone() const {
  return std::unique_ptr<UloEvent>(new ZOxMassPropUpdatedEvent(*this));
}
