#include "yl/JUxIFxMassProp.h"

#include "zo/entities/ZOxMassProp.h"

void JUxIFxMassProp::UpdateOWxMassProperties(const ZOxMassPropState& state, bool, const UloRef<QNxComponent>&) {
  Published& published = published_.Edit();
  published.state = state;
  published.valid = true;
}

void JUxIFxMassProp::InvalidateMassProperties(ZOxMassProp& properties, bool, const UloRef<QNxComponent>&) {
  properties.Invalidate();
  published_.Edit().valid = false;
  RevMassProps();
}
