#pragma once

#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxIFxPart.h"

class IFxExtractedFeature : public IFxInterface {
 public:
  virtual UloRef<QNxNode> GetExtractedFeature() = 0;  // null while the part has none
};

// The feature in a catalog-feature document; no other document has it.
class KVxIFxExtractedFeature final : public UloInterfaceOf<IFxExtractedFeature> {
 public:
  KVxIFxExtractedFeature() : UloInterfaceOf(HWxGuidForIFxExtractedFeature()) {}

  UloRef<QNxNode> GetExtractedFeature() override {
    auto* part = InterfaceSet()->Find<IFxPart>(HWxGuidForIFxPart());
    const UloRef<QNxPart> holder = part ? part->GetPart() : nullptr;
    const auto extracted = holder ? holder->FindAttribute<QNxPrimaryInstanceAttribute>() : nullptr;
    return extracted ? extracted->GetFeatureRef() : nullptr;
  }
};
