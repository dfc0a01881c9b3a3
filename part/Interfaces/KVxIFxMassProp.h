/*
 * Declares how the rest of the program reads, sets and synchronizes the mass data of a part's
 * bodies. A caller names its target either by part or by the GUID of a representation, with a body
 * number beside it. The private half is shared by both ways: a target is resolved to a Subject,
 * and shape, calculation and storage then work from that Subject.
 */
#pragma once

#include "yl/JUxIFxMassProp.h"

class KVxPartDoc;
class KVxPartRepresentation;
class KVxPartRepresentationMgr;
class UFRxRep;
class ZOxBODY;

// Stores the mass properties in the representations of the part, and computes them when they are asked for and the
// stored ones hold no longer.
class KVxIFxMassProp final : public JUxIFxMassProp {
 public:
  void SetPartMassPropState(const ZOxMassPropState& state, const UloRef<QNxPart>& part) override;
  UloRef<ZOxMassProp> GetMassProp(const HWxGUID& representation, uint32_t body) override;
  UloRef<ZOxMassProp> GetPartMassProp(const UloRef<QNxPart>& part, uint32_t body) override;
  void AddMassProp(const UloRef<QNxPart>& part, uint32_t body) override;
  void RemoveMassProp(const UloRef<QNxPart>& part, uint32_t body) override;
  void SynchronizeMassPropMap(const UloRef<QNxPart>& part) override;

  void SetBodyReference(const UloRef<QNxPart>& part, uint32_t body, const UFRxInstance* instance,
                        uint32_t representation) override;
  uint32_t GetBodyReferenceCount() override;
  void InvalidateInstanceMassProps(const UFRxInstance* instance) override;

  // The outcome comes back in two places, the return value and state. VolumeOf in
  // KVxIFxMigrationImplementor.cpp shows the pattern: it names the wanted quantity in the
  // requestor, then tests the return value and the matching bit of state.valid before it reads the
  // number.
  bool GetPartMassProperties(const ZOxMassPropRequestor& requestor, ZOxMassPropState& state,
                             const UloRef<QNxPart>& part, uint32_t body) override;
  bool GetMassProperties(const ZOxMassPropRequestor& requestor, ZOxMassPropState& state, const HWxGUID& representation,
                         uint32_t body) override;
  bool IsPartMassPropertiesAvailable(const ZOxMassPropRequestor& requestor, const UloRef<QNxPart>& part,
                                     uint32_t body) override;
  bool IsMassPropertiesAvailable(const ZOxMassPropRequestor& requestor, const HWxGUID& representation,
                                 uint32_t body) override;

  // The part arrives as an untyped reference here and in SetPartVolume, so the compiler does not
  // stop a caller from passing another kind of object.
  void SetPartMass(double mass, const UloRefBase& part) override;
  void SetMass(double mass, const HWxGUID& representation, uint32_t body, bool noUpdate,
               const UloRef<QNxComponent>& component) override;
  void SetPartVolume(double volume, const UloRefBase& part) override;
  void SetVolume(double volume, const HWxGUID& representation, uint32_t body, bool noUpdate,
                 const UloRef<QNxComponent>& component) override;
  double GetDefaultDensity() override;

  void TransformMassProp(const UloRef<ZOxMassProp>& properties, const WrgMatrix3d& matrix) override;
  bool GetWholeMassProperties(const ZOxMassPropRequestor& requestor, ZOxMassPropState& state,
                              const HWxGUID& representation) override;

 private:
  // Both structs are only declared here. Their layout can change without touching code that
  // includes this header.
  struct Subject;
  struct Quantity;
  static const Quantity kMass, kVolume;

  KVxPartDoc* Document();
  UloRef<KVxPartRepresentationMgr> Representations();
  UloRef<KVxPartRepresentation> Of(const UloRef<QNxPart>& part);

  Subject Find(const HWxGUID& representation, uint32_t body);
  ZOxBODY ShapeOf(const Subject& subject);
  void Calculate(const Subject& subject, const ZOxMassPropRequestor& requestor, double density,
                 ZOxMassPropState& state);
  void Store(const Subject& subject, const ZOxMassPropRequestor& requestor, double density);
  // Asks the document that a body comes from. False when there is none to answer.
  template <class Question>
  bool Ask(const UFRxRep* other, Question question);
  std::vector<uint32_t> BodiesOf(const UloRef<KVxPartRepresentation>& representation);
  // Takes the parameters of SetMass and SetVolume with a Quantity in front, so one routine can
  // serve both, told apart by kMass or kVolume.
  void Set(const Quantity& quantity, double value, const HWxGUID& representation, uint32_t body, bool noUpdate,
           const UloRef<QNxComponent>& component);

  bool asking_ = false;  // documents may refer to each other in a ring
};
