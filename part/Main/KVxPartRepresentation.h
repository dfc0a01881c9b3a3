#pragma once

#include <cstdint>

#include "ulo/UloIDed.h"
#include "ulo/UloStream.h"

class GZxDesignViewManager;
class KVxEntryManager;
class KVxPartDoc;
class KVxPartNode;
class KVxPartRepresentationMgr;
class QNxPart;
class TQxGroupNode;
class UloKernelEntityContainer;
class ZOxBrepComponent;

// A form in which a part document shows its part: folded, or as one of its flat patterns. Each has a part of its own.
class KVxPartRepresentation : public UloIDed {
  ULO_PERSISTENT(KVxPartRepresentation, UloIDed, 11, L"{5E382456-25CF-4977-AFDE-4FF45EE6ACCC}")

 public:
  enum RepresentationType : uint32_t { E_None = 0, E_Part = 1, E_VQKFlatPattern = 2, E_DataMFlatPattern = 3 };

  virtual RepresentationType GetRepresentationType() const = 0;
  virtual UloSegment* GetBrepSegment() const { return nullptr; }
  virtual UloSegment* GetGraphicsSegment() const { return nullptr; }

  const HWxGUID& GetGUID() const { return guid_; }
  const UloRef<QNxPart>& GetPart() const { return part_; }
  const UloRef<ZOxBrepComponent>& GetBrepComponent() const { return brepComponent_; }
  const UloRef<KVxPartNode>& GetPartNode() const { return partNode_; }
  // Gives the representation its scene root as well when it has none.
  void SetPartNode(const UloRef<KVxPartNode>& node);
  const UloRef<TQxGroupNode>& GetSceneRoot() const { return sceneRoot_; }
  const UloRef<GZxDesignViewManager>& GetDesignViewMgr() const { return designViewMgr_; }
  KVxPartDoc* GetDocument() const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(guid_);
    a(part_);
    a(brepComponent_);
    a(partNode_);
    a(sceneRoot_);
    a(entityContainer_);
    a(entryManager_);
    a(brepSegment_);
    a(graphicsSegment_);
    a(owner_);
    a(designViewMgr_);
  }

 protected:
  KVxPartRepresentation() = default;
  // Without a design-view manager it gets a new one.
  KVxPartRepresentation(const HWxGUID& guid, const UloRef<QNxPart>& part, const UloRef<ZOxBrepComponent>& brepComponent,
                        const UloRef<KVxPartNode>& partNode, const UloRef<UloKernelEntityContainer>& entityContainer,
                        const UloRef<KVxEntryManager>& entryManager, const UloRef<GZxDesignViewManager>& designViewMgr,
                        const HWxGUID& brepSegment, const HWxGUID& graphicsSegment,
                        const UloRef<KVxPartRepresentationMgr>& owner);

 private:
  UloField<HWxGUID> guid_;
  UloField<UloRef<QNxPart>> part_;
  UloField<UloRef<ZOxBrepComponent>> brepComponent_;
  UloField<UloRef<KVxPartNode>> partNode_;
  UloField<UloRef<TQxGroupNode>> sceneRoot_;
  UloField<UloRef<UloKernelEntityContainer>> entityContainer_;
  UloField<UloRef<KVxEntryManager>> entryManager_;
  UloField<HWxGUID> brepSegment_;
  UloField<HWxGUID> graphicsSegment_;
  UloField<UloRef<KVxPartRepresentationMgr>> owner_;
  UloField<UloRef<GZxDesignViewManager>> designViewMgr_;
};

// The folded part
class KVxPartPartRepresentation final : public KVxPartRepresentation {
  ULO_PERSISTENT(KVxPartPartRepresentation, KVxPartRepresentation, 0, L"{9E11F9F6-1472-4DBC-89F6-69CE949B5DD3}")

 public:
  template <class... Args>
  explicit KVxPartPartRepresentation(const HWxGUID& guid, Args&&... args)
      : KVxPartRepresentation(guid, std::forward<Args>(args)...) {}

  RepresentationType GetRepresentationType() const override { return E_Part; }
  UloSegment* GetBrepSegment() const override;
  UloSegment* GetGraphicsSegment() const override;

 private:
  KVxPartPartRepresentation() = default;
};
