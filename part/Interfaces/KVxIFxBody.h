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

  ZOxBODY GetCurrentBody(uint32_t body) override;
  UloSegment* GetFlatPatternBrepSegment() override;
  UloSegment* GetFlatPatternGraphicsSegment() override;
  ZOxBODY GetFlatPatternBody(uint32_t body) override;
  ZOxBODY GetFlatPatternSolidBody() override;
  void GetSolidBodyIds(std::vector<uint32_t>& bodies) override;
  ZOxBODY GetBodyForRepresentation(HWxGUID* representation, const uint32_t* body) override;
  bool IsBodyEmpty(const ZOxBODY& body, bool acceptOpenSolid) override;

 private:
  UloRef<UloKernelEntityContainer> GetFlatPatternContainer();

  UloRef<UloKernelEntityContainer> bodies_;
};
