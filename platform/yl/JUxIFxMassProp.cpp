#include "yl/JUxIFxMassProp.h"

#include "zo/ZOxMassProp.h"

void JUxIFxMassProp::UpdateOWxMassProperties(const ZOxMassPropState& state, bool, const UloRef<QNxComponent>&) {
  state_ = state;
  valid_ = true;
}

void JUxIFxMassProp::InvalidateMassProperties(ZOxMassProp& properties, bool, const UloRef<QNxComponent>&) {
  properties.Invalidate();
  valid_ = false;
  RevMassProps();
}
