/*
 * Offers the bodies of a part, folded and flat, to other modules through the IFxBody interface.
 * The object keeps only a reference to the entity container; flat pattern container, scene nodes
 * and solid ids are looked up anew on each call. It therefore has no cache that must be kept in
 * step with the model.
 */
#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxBody.h"
#include "ulo/UloInterfaceOf.h"

class KVxPartNode;

class KVxIFxBody final : public UloInterfaceOf<IFxBody> {
 public:
  explicit KVxIFxBody(const UloRef<UloKernelEntityContainer>& bodies)
      : UloInterfaceOf(HWxGuidForIFxBody()), bodies_(bodies) {}

  /* Later queries use the new container at once, and the flat pattern segments are then sought in
     its database. */
  void SetEntityContainer(const UloRef<UloKernelEntityContainer>& bodies) override { bodies_ = bodies; }
  bool IsLoaded() override { return bodies_.IsLoaded(); }
  UloRef<UloKernelEntityWrapper> GetEntityWrapper(uint32_t body) override;
  ZOxBODY GetCurrentBody(uint32_t body) override;
  ZOxBODY GetCurrentSolidBody() override;
  void GetCurrentBodies(Bodies& bodies) override;
  void GetSolidBodies(Bodies& bodies) override;
  void GetRolledPartBodies(const UloRef<QNxPart>& rolledPart, BodiesById& bodies) override;
  UloSegment* GetBodySegment() override;

  UloSegment* GetFlatPatternBrepSegment() override;
  UloSegment* GetFlatPatternGraphicsSegment() override;
  UloRef<UloKernelEntityContainer> GetFlatPatternContainer() override;
  ZOxBODY GetFlatPatternBody(uint32_t body, bool onlyVisible) override;
  ZOxBODY GetFlatPatternSolidBody() override;
  void GetFlatPatternBodies(Bodies& bodies) override;

  /* Also used by GetCurrentSolidBody and GetSolidBodies to accept solids that are no longer
     closed, so a change here alters their results too. */
  void GetSolidBodyIds(Ids& bodies) override;
  void GetBodyNodeIds(Ids& bodies) override;
  void GetFlatPatternBodyNodeIds(Ids& bodies) override;
  uint32_t GetFlatPatternFirstBodyNodeId() override;
  uint32_t FindBodyNodeId(uint32_t body, bool flatPattern) override;
  void SyncBodyNode(const UloRef<QNxBody>& body) override;

  ZOxBODY GetBodyForRepresentation(HWxGUID* representation, const uint32_t* body) override;
  bool IsBodyEmpty(const ZOxBODY& body, bool acceptOpenSolid) override;

  void GetPartBodyWrappers(const UloRef<QNxNode>& part, Wrappers& wrappers) override;
  void GetTSplineInputBodyWrappers(const UloRef<QNxNode>& part, Wrappers& wrappers) override;

 private:
  UloRef<KVxPartNode> PartNode(bool flatPattern);

  /* May be null; the body lookups then find nothing. */
  UloRef<UloKernelEntityContainer> bodies_;
};
