#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFx3daUtils.h"
#include "ulo/UloInterfaceOf.h"

// The answers that need no knowledge of how the document shows its annotations.
class YLxIfx3daUtils : public UloInterfaceOf<IFx3daUtils> {
 public:
  YLxIfx3daUtils() : UloInterfaceOf(HWxGuidForIFx3daUtils()) {}
  UloRef<QNxNode> Get3daViewAsQNxNode(const UloRef<QNxComponent>& component) override;
};
