#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "Main/Segments/KVxCounted.h"
#include "qn/browser/QNxBrowserRep.h"
#include "tq/HQxWorldCamera.h"
#include "ulo/UloIDed.h"
#include "ulo/UloObjectObserver.h"

class GZxDesignViewManager;
class KVxEntryManager;
class KVxPartDoc;
class KVxPartNode;
class KVxPartRepresentation;
class KVxPartRepresentationMgr;
class KVxVQKFlatPatternPartRepresentation;
class QNxBody;
class QNxPart;
class QNxReal;
class TQxGroupNode;
class UFRxInstance;
class UFRxRep;
class UloKernelEntityContainer;
class ZOxBrepComponent;
class ZOxMassProp;
struct ZOxMassPropState;

// How the browser shows a representation.
struct KVxBrowserRep : QNxBrowserRep {
  std::wstring details;
};

// Takes features out of a B-rep component when they are suppressed, or when they come to stand below the end of part.
class KVxBrepComponentObserver final : public UloObjectObserver {
 public:
  void Observe(const UloRef<KVxPartRepresentation>& representation, const UloRef<QNxPart>& part);
  void Stop();
  bool OnEvent(const UloEvent* event) override;

 private:
  UloRef<KVxPartRepresentation> representation_;
  UloRef<QNxPart> part_;
};

// Keeps the mass properties of a representation in step with the bodies of its part.
class KVxBodyObserver final : public UloObjectObserver {
 public:
  explicit KVxBodyObserver(KVxPartRepresentation& owner) : owner_(owner) {}
  void Observe(const UloRef<QNxPart>& part);
  void Stop() { EndAll(); }
  bool OnEvent(const UloEvent* event) override;

 private:
  KVxPartRepresentation& owner_;
};

// A form in which a part document shows its part: folded, or as one of its flat patterns. Each has a part of its own.
class KVxPartRepresentation : public UloIDed {
  ULO_PERSISTENT(KVxPartRepresentation, UloIDed, 11, L"{5E382456-25CF-4977-AFDE-4FF45EE6ACCC}")

 public:
  enum RepresentationType : uint32_t { E_None = 0, E_Part = 1, E_VQKFlatPattern = 2, E_DataMFlatPattern = 3 };

  virtual RepresentationType GetRepresentationType() const = 0;
  virtual UloSegment* GetBrepSegment() const { return nullptr; }
  virtual UloSegment* GetGraphicsSegment() const { return nullptr; }
  virtual KVxBrowserRep GetBrowserRep() const;
  // Called by the document when it switches to the representation, and to another one.
  virtual void OnActivate();
  virtual void OnDeactivate();
  virtual void DefaultView();

  const HWxGUID& GetGUID() const { return guid_; }
  const UloRef<QNxPart>& GetPart() const { return part_; }
  const UloRef<ZOxBrepComponent>& GetBrepComponent() const { return brepComponent_; }
  const UloRef<KVxPartNode>& GetPartNode() const { return partNode_; }
  // Gives the representation its scene root as well when it has none.
  void SetPartNode(const UloRef<KVxPartNode>& node);
  const UloRef<TQxGroupNode>& GetSceneRoot() const { return sceneRoot_; }
  const UloRef<KVxEntryManager>& GetEntryManager() const { return entryManager_; }
  const UloRef<GZxDesignViewManager>& GetDesignViewMgr() const { return designViewMgr_; }
  KVxPartDoc* GetDocument() const;

  // Mass properties of the bodies by their node ids; 0 is the whole part.
  UloRef<ZOxMassProp> GetMassProp(bool create, uint32_t body);
  void AddMassProp(uint32_t body, const UloRef<ZOxMassProp>& source);  // null for unknown values
  void SetMassPropState(const ZOxMassPropState& state, uint32_t body);
  void RemoveMassProp(uint32_t body);
  void SyncMassPropsWithBodies(const UloRef<QNxPart>& part);
  void BodiesChanged(const std::vector<UloRef<QNxBody>>& bodies);
  // Takes those of the whole part from where earlier revisions kept them.
  void MigrateMassProps();

  // The files that bodies come from. A null instance removes the reference, one that is there stays.
  void SetBodyReference(uint32_t body, const UFRxInstance* instance, uint32_t representation = 0);
  UFRxRep* GetBodyReferenceRep(uint32_t body, bool* found = nullptr) const;
  uint32_t GetBodyKeyForInstance(const UFRxInstance* instance) const;  // 0 for an unknown one
  void GetBodyReferenceKeys(std::vector<uint32_t>& bodies) const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(guid_);
    a(part_);
    a(brepComponent_);
    a(partNode_);
    a.Since(5, sceneRoot_, nullptr);
    a(entityContainer_);
    a(entryManager_);
    a(brepSegment_);
    a(graphicsSegment_);
    a(owner_);
    a.Dropped(1, 3, uint32_t{0});
    a.Dropped(2, 2, false);
    a.Since(6, massProps_, MassProps());
    a.Since(10, designViewMgr_, nullptr);
    if (a.Revision() == 8) {
      a.template As<InstancesOfBodies>(bodyReferences_);
    } else if (a.Revision() > 8) {
      a.template As<KVxCounted<uint16_t, BodyReferences>>(bodyReferences_);
    }
  }

 protected:
  KVxPartRepresentation() = default;
  // Without a design-view manager it gets a new one.
  KVxPartRepresentation(const HWxGUID& guid, const UloRef<QNxPart>& part, const UloRef<ZOxBrepComponent>& brepComponent,
                        const UloRef<KVxPartNode>& partNode, const UloRef<UloKernelEntityContainer>& entityContainer,
                        const UloRef<KVxEntryManager>& entryManager, const UloRef<GZxDesignViewManager>& designViewMgr,
                        const HWxGUID& brepSegment, const HWxGUID& graphicsSegment,
                        const UloRef<KVxPartRepresentationMgr>& owner);

  const UloRef<KVxPartRepresentationMgr>& Owner() const { return owner_; }
  void OnDelete() override;
  void Appeared() override;
  void Vanished() override;
  void CloneParts(UloCloneCommander& commander) override;
  HWxResult PostClone(const UloIDed& source, UloCloneCommander& commander) override;
  HWxResult PostRestore(uint16_t) override;

 private:
  using MassProps = std::map<uint32_t, UloRef<ZOxMassProp>>;
  // References of bodies to the file that they come from, with the representation that is taken from there
  using BodyReferences = std::map<uint32_t, std::pair<uint32_t, uint32_t>>;
  static constexpr size_t kMostBodyReferences = 0xFFFF;

  // What revision 8 kept of them.
  struct InstancesOfBodies {
    InstancesOfBodies() = default;
    explicit InstancesOfBodies(const BodyReferences& references);
    explicit operator BodyReferences() const;
    template <class Visit>
    void Members(Visit visit) {
      visit(instances);
    }
    std::map<uint32_t, uint32_t> instances;
  };

  UloRef<ZOxMassProp> FindMassProp(uint32_t body) const;
  UloRef<ZOxMassProp> MakeMassProp(uint32_t body);
  void Invalidate(uint32_t body);
  void DropMassProp(uint32_t body);
  void GiveDesignViews();
  void RenewQuantities();

  UloField<HWxGUID> guid_;
  UloField<UloRef<QNxPart>> part_;
  UloField<UloRef<ZOxBrepComponent>> brepComponent_;
  UloField<MassProps> massProps_;
  UloField<BodyReferences> bodyReferences_;
  UloField<UloRef<KVxPartNode>> partNode_;
  UloField<UloRef<TQxGroupNode>> sceneRoot_;
  UloField<UloRef<UloKernelEntityContainer>> entityContainer_;
  UloField<UloRef<KVxEntryManager>> entryManager_;
  UloField<HWxGUID> brepSegment_;
  UloField<HWxGUID> graphicsSegment_;
  UloField<UloRef<KVxPartRepresentationMgr>> owner_;
  UloField<std::optional<HQxWorldCamera>> camera_;  // to come back to; not stored
  UloField<UloRef<GZxDesignViewManager>> designViewMgr_;
  UloField<bool> unmigrated_;  // its mass properties may still come from the part; not stored
  KVxBrepComponentObserver observer_;
  KVxBodyObserver bodyObserver_{*this};
};

// The folded part
class KVxPartPartRepresentation final : public KVxPartRepresentation {
  ULO_PERSISTENT(KVxPartPartRepresentation, KVxPartRepresentation, 0, L"{9E11F9F6-1472-4DBC-89F6-69CE949B5DD3}")

 public:
  template <class... Args>
  explicit KVxPartPartRepresentation(const HWxGUID& guid, Args&&... args)
      : KVxPartRepresentation(guid, std::forward<Args>(args)...) {}

  static const HWxGUID& GetPPRBrowserGuid();

  RepresentationType GetRepresentationType() const override { return E_Part; }
  UloSegment* GetBrepSegment() const override;
  UloSegment* GetGraphicsSegment() const override;
  KVxBrowserRep GetBrowserRep() const override;
  void OnActivate() override;

 private:
  KVxPartPartRepresentation() = default;
};

// Base of the two kinds of flat patterns. The sheet-metal module makes them.
class KVxFlatPatternPartRepresentation : public KVxPartRepresentation {
 public:
  KVxFlatPatternPartRepresentation(const HWxGUID& guid, const UloRef<QNxPart>& part,
                                   const UloRef<ZOxBrepComponent>& brepComponent, const UloRef<KVxPartNode>& partNode,
                                   const UloRef<UloKernelEntityContainer>& entityContainer,
                                   const UloRef<KVxEntryManager>& entryManager, const HWxGUID& brepSegment,
                                   const HWxGUID& graphicsSegment, const UloRef<KVxPartRepresentationMgr>& owner)
      : KVxPartRepresentation(guid, part, brepComponent, partNode, entityContainer, entryManager, nullptr, brepSegment,
                              graphicsSegment, owner) {}

  UloSegment* GetBrepSegment() const override;
  UloSegment* GetGraphicsSegment() const override;

 protected:
  KVxFlatPatternPartRepresentation() = default;
  HWxResult PostRestore(uint16_t) override;
  void ShowPartNode();
  void EnterEditMode(bool kernel);
};

// Brings the derived parameters of a flat pattern up to date before its part is.
class KVxVQKFlatPatternComponentUpdateObserver final : public UloOneObjectObserver {
 public:
  explicit KVxVQKFlatPatternComponentUpdateObserver(KVxVQKFlatPatternPartRepresentation& owner) : owner_(owner) {}
  bool OnEvent(const UloEvent* event) override;

 private:
  KVxVQKFlatPatternPartRepresentation& owner_;
};

// A flat pattern that the solid kernel computes
class KVxVQKFlatPatternPartRepresentation final : public KVxFlatPatternPartRepresentation {
  ULO_PERSISTENT(KVxVQKFlatPatternPartRepresentation, KVxPartRepresentation, 1,
                 L"{DD4C4D3A-F55E-4FBB-8585-B716DCD4523B}")

 public:
  using KVxFlatPatternPartRepresentation::KVxFlatPatternPartRepresentation;

  static const HWxGUID& GetVQKFPBrowserGuid();

  RepresentationType GetRepresentationType() const override { return E_VQKFlatPattern; }
  KVxBrowserRep GetBrowserRep() const override;
  void OnActivate() override;
  void OnDeactivate() override;
  void DefaultView() override;

  // Gives the flat part a copy of each named parameter of the folded one.
  void UpdateExtentParameters();

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<KVxPartRepresentation>(this);
    a(parameters_);
  }

 private:
  KVxVQKFlatPatternPartRepresentation() = default;
  void Appeared() override;
  void Vanished() override;
  void Release(const std::vector<UloRef<QNxReal>>& orphans);
  void Derive(const UloRef<QNxReal>& source);

  UloField<std::map<UloRef<QNxReal>, UloRef<QNxReal>>> parameters_;  // the copies with their sources
  KVxVQKFlatPatternComponentUpdateObserver updateObserver_{*this};
};

// A flat pattern that is kept in the data model
class KVxDataMFlatPatternPartRepresentation final : public KVxFlatPatternPartRepresentation {
  ULO_PERSISTENT(KVxDataMFlatPatternPartRepresentation, KVxPartRepresentation, 1,
                 L"{49F5CA9B-8AD0-4654-884D-DA9B11775757}")

 public:
  using KVxFlatPatternPartRepresentation::KVxFlatPatternPartRepresentation;

  static const HWxGUID& GetDataMFPBrowserGuid();

  RepresentationType GetRepresentationType() const override { return E_DataMFlatPattern; }
  KVxBrowserRep GetBrowserRep() const override;
  void OnActivate() override;
  void DefaultView() override;

 private:
  KVxDataMFlatPatternPartRepresentation() = default;
  void OnDelete() override;
};
