#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxBody.h"
#include "ulo/UloInterfaceOf.h"

class UloKernelEntityContainer;

class KVxIFxBody final : public UloInterfaceOf<IFxBody> {
 public:
  explicit KVxIFxBody(const UloRef<UloKernelEntityContainer>& bodies)
      : UloInterfaceOf(HWxGuidForIFxBody()), bodies_(bodies) {}

  // The document has made a new container for its bodies.
  void SetEntityContainer(const UloRef<UloKernelEntityContainer>& bodies) { bodies_ = bodies; }

  UloSegment* GetFlatPatternBrepSegment() override;
  UloSegment* GetFlatPatternGraphicsSegment() override;

 private:
  UloRef<UloKernelEntityContainer> bodies_;
};
