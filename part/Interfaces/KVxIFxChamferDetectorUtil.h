/*
 * Declares the query for a chamfer's type and distance by face, offered as a static interface
 * under its own GUID.
 */
#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxChamferDetectorUtil.h"
#include "ulo/UloInterfaceOf.h"

class KVxIFxChamferDetectorUtil final : public UloStaticInterfaceOf<IFxChamferDetectorUtil> {
 public:
  KVxIFxChamferDetectorUtil() : UloStaticInterfaceOf(HWxGuidForIFxChamferDetectorUtil()) {}
  bool DetectChamfer(const ZOxFACE& face, uint32_t& type, double& distance, bool& isVertexChamfer) override;
};
