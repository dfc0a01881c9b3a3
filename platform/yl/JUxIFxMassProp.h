#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "ulo/UloInterfaceOf.h"
#include "zo/ZOxMassPropState.h"

class QNxComponent;
class ZOxMassProp;

// The mass properties that a document shows to others.
class IFxMassProp : public IFxInterface {
 public:
  virtual void UpdateOWxMassProperties(const ZOxMassPropState& state, bool, const UloRef<QNxComponent>& component) = 0;
  virtual bool AreOWxMassPropertiesValid(const UloRef<QNxComponent>& component, int) = 0;
  virtual void MassPropsRevision(HWxGUID& revision) = 0;
  virtual bool MatchesMassProps(const HWxGUID& a, const HWxGUID& b) = 0;
  virtual void RevMassProps() = 0;
  virtual void InvalidateMassProperties(ZOxMassProp& properties, bool, const UloRef<QNxComponent>& component) = 0;
};

class JUxIFxMassProp : public UloInterfaceOf<IFxMassProp> {
 public:
  JUxIFxMassProp() : UloInterfaceOf(HWxGuidForIFxMassProp()), revision_(HWxGUID::New()) {}

  // Publishes a state; from now on it is the valid one.
  void UpdateOWxMassProperties(const ZOxMassPropState& state, bool, const UloRef<QNxComponent>& component) override;
  bool AreOWxMassPropertiesValid(const UloRef<QNxComponent>& component, int) override { return valid_; }
  void MassPropsRevision(HWxGUID& revision) override { revision = revision_; }
  bool MatchesMassProps(const HWxGUID& a, const HWxGUID& b) override { return a == b; }
  void RevMassProps() override { revision_ = HWxGUID::New(); }
  void InvalidateMassProperties(ZOxMassProp& properties, bool, const UloRef<QNxComponent>& component) override;

  const ZOxMassPropState& PublishedState() const { return state_; }

 private:
  HWxGUID revision_;
  ZOxMassPropState state_;
  bool valid_ = false;
};
