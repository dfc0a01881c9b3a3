#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "ulo/UloField.h"
#include "ulo/UloInterfaceOf.h"
#include "zo/entities/ZOxMassPropState.h"

class QNxComponent;
class QNxPart;
class UFRxInstance;
class ZOxMassProp;

// The mass properties of a document: of its part and of each body, in every representation. A null representation is
// the active one; bodies go by their node ids, and 0 is the whole part.
class IFxMassProp : public IFxInterface {
 public:
  static constexpr double kNoOverride = -7777777;  // set as mass or volume, it takes the user's value back

  // The stored values of parts and bodies; null when there are none.
  virtual void SetPartMassPropState(const ZOxMassPropState& state, const UloRef<QNxPart>& part) = 0;
  virtual UloRef<ZOxMassProp> GetMassProp(const HWxGUID& representation, uint32_t body) = 0;
  virtual UloRef<ZOxMassProp> GetPartMassProp(const UloRef<QNxPart>& part, uint32_t body) = 0;
  virtual void AddMassProp(const UloRef<QNxPart>& part, uint32_t body) = 0;
  virtual void RemoveMassProp(const UloRef<QNxPart>& part, uint32_t body) = 0;
  virtual void SynchronizeMassPropMap(const UloRef<QNxPart>& part) = 0;

  // Bodies that come from other documents. A null instance ends the reference.
  virtual void SetBodyReference(const UloRef<QNxPart>& part, uint32_t body, const UFRxInstance* instance,
                                uint32_t representation) = 0;
  virtual uint32_t GetBodyReferenceCount() = 0;
  virtual void InvalidateInstanceMassProps(const UFRxInstance* instance) = 0;

  // The values that hold now, computed when the stored ones do not. False when the body is unknown.
  virtual bool GetPartMassProperties(const ZOxMassPropRequestor& requestor, ZOxMassPropState& state,
                                     const UloRef<QNxPart>& part, uint32_t body) = 0;
  virtual bool GetMassProperties(const ZOxMassPropRequestor& requestor, ZOxMassPropState& state,
                                 const HWxGUID& representation, uint32_t body) = 0;
  // Whether the values that hold now are stored, so that nothing has to be computed.
  virtual bool IsPartMassPropertiesAvailable(const ZOxMassPropRequestor& requestor, const UloRef<QNxPart>& part,
                                             uint32_t body) = 0;
  virtual bool IsMassPropertiesAvailable(const ZOxMassPropRequestor& requestor, const HWxGUID& representation,
                                         uint32_t body) = 0;

  // Values of the user's own, which stay until they are taken back.
  virtual void SetPartMass(double mass, const UloRefBase& part) = 0;
  virtual void SetMass(double mass, const HWxGUID& representation, uint32_t body, bool noUpdate,
                       const UloRef<QNxComponent>& component) = 0;
  virtual void SetPartVolume(double volume, const UloRefBase& part) = 0;
  virtual void SetVolume(double volume, const HWxGUID& representation, uint32_t body, bool noUpdate,
                         const UloRef<QNxComponent>& component) = 0;
  virtual double GetDefaultDensity() = 0;

  // The document properties by which other programs read the mass.
  virtual void UpdateOWxMassProperties(const ZOxMassPropState& state, bool, const UloRef<QNxComponent>& component) = 0;
  virtual bool AreOWxMassPropertiesValid(const UloRef<QNxComponent>& component, int) = 0;
  virtual void MassPropsRevision(HWxGUID& revision) = 0;
  virtual bool MatchesMassProps(const HWxGUID& a, const HWxGUID& b) = 0;
  virtual void RevMassProps() = 0;
  virtual void InvalidateMassProperties(ZOxMassProp& properties, bool, const UloRef<QNxComponent>& component) = 0;

  virtual void TransformMassProp(const UloRef<ZOxMassProp>& properties, const WrgMatrix3d& matrix) = 0;
  // The sum over the bodies of a representation. Values of the user's own in the given state stay.
  virtual bool GetWholeMassProperties(const ZOxMassPropRequestor& requestor, ZOxMassPropState& state,
                                      const HWxGUID& representation) = 0;
};

// Keeps what is shown. It is undone with the document.
class JUxIFxMassProp : public UloInterfaceOf<IFxMassProp> {
 public:
  JUxIFxMassProp() : UloInterfaceOf(HWxGuidForIFxMassProp()) {}

  // Publishes a state; from now on it is the valid one.
  void UpdateOWxMassProperties(const ZOxMassPropState& state, bool, const UloRef<QNxComponent>& component) override;
  bool AreOWxMassPropertiesValid(const UloRef<QNxComponent>& component, int) override { return published_->valid; }
  void MassPropsRevision(HWxGUID& revision) override { revision = published_->revision; }
  bool MatchesMassProps(const HWxGUID& a, const HWxGUID& b) override { return a == b; }
  void RevMassProps() override { published_.Edit().revision = HWxGUID::New(); }
  void InvalidateMassProperties(ZOxMassProp& properties, bool, const UloRef<QNxComponent>& component) override;

  const ZOxMassPropState& PublishedState() const { return published_->state; }

 private:
  struct Published {
    HWxGUID revision = HWxGUID::New();
    ZOxMassPropState state;
    bool valid = false;
  };

  // Changed as a whole: others may be published between a change of the part and its undoing.
  UloField<Published> published_;
};
