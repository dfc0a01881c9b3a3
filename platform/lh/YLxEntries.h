#pragma once

#include "lh/KVxEntryBase.h"
#include "lh/LHxEntryModifier.h"

class TQxSceneNode;

// An entry without rules of its own: follows its subject and has the icon of the subject's class.
class YLxPlainEntry : public KVxEntryBase {
 public:
  YLxPlainEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<UloIDed>& subject);
  YLxPlainEntry(const UloRef<LHxEntry>& parent, const UloRef<UloIDed>& subject, const UloRef<LHxEntry>& anchor = {},
                bool before = true);

  const HWxGUID& GetIconGuid() const override;

 protected:
  YLxPlainEntry() = default;
};

#define YLX_PLAIN_ENTRIES(Row)                                                                                  \
  Row(JUx3DPrinterDeviceEntry) Row(JUxVarekLinkEntry) Row(JUxAssociativeImportEntry) Row(JUxZekUnderlayEntry)   \
      Row(JUxZekUnderlayCropEntry) Row(YLxATFolderEntry) Row(YLxInterfaceFolderEntry) Row(YLxOriginFolderEntry) \
          Row(YLxAtomicInterfaceDefEntry) Row(YLxOleLinkEmbedFolderEntry) Row(YLxOleLinkEmbedEntry)

#define YLX_DECLARE(Class)                   \
  class Class final : public YLxPlainEntry { \
    ULO_PERSISTENT(Class, KVxEntryBase, 0)   \
   public:                                   \
    using YLxPlainEntry::YLxPlainEntry;      \
  };
YLX_PLAIN_ENTRIES(YLX_DECLARE)
#undef YLX_DECLARE

// Row below the entry of a feature that follows other parts: it tells which.
class YLxReferenceFeatureEntry final : public YLxPlainEntry {
  ULO_PERSISTENT(YLxReferenceFeatureEntry, KVxEntryBase, 0)
 public:
  static constexpr HWxGUID guidReferenceFeature{L"{6D3C8A51-2E47-4B0F-9C1D-7A5E08B4F263}"};

  using YLxPlainEntry::YLxPlainEntry;
  const HWxGUID& GetIconGuid() const override { return guidReferenceFeature; }
  std::wstring Text(const LHxContext& context) const override;
  std::wstring IconTooltip(const LHxContext& context) const override;
};

// A group of the construction environment: a text, and a scene node that shows what is in it.
class YLxConstructionEntry : public KVxEntryBase {
  ULO_PERSISTENT(YLxConstructionEntry, KVxEntryBase, 0)

 public:
  YLxConstructionEntry(const std::wstring& label, const UloRef<LHxEntry>& parent, const UloRef<UloIDed>& subject,
                       const UloRef<LHxEntry>& anchor, const UloRef<TQxSceneNode>& sceneNode, bool before = true);

  const UloRef<TQxSceneNode>& GetSceneNode() const { return sceneNode_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<KVxEntryBase>(this);
    a(sceneNode_);
  }

 protected:
  YLxConstructionEntry() = default;

 private:
  UloField<UloRef<TQxSceneNode>> sceneNode_;
};

class YLxConstructionFolderEntry final : public YLxConstructionEntry {
  ULO_PERSISTENT(YLxConstructionFolderEntry, YLxConstructionEntry, 0)
 public:
  using YLxConstructionEntry::YLxConstructionEntry;
};

// Shows a collector.
class YLxBucketEntry final : public YLxConstructionEntry {
  ULO_PERSISTENT(YLxBucketEntry, YLxConstructionEntry, 1)
 public:
  enum EBucketState : uint32_t { E_Grouped = 0x1, E_Shown = 0x2 };

  using YLxConstructionEntry::YLxConstructionEntry;

  const UloRef<UloIDed>& GetCollector() const { return Subject(); }
  uint32_t GetBucketState() const { return bucketState_; }
  void SetBucketState(uint32_t state) { bucketState_ = state; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<YLxConstructionEntry>(this);
    a(bucketState_);
  }

 protected:
  HWxResult PostRestore(uint16_t) override;  // one without groups waits for the migration

 private:
  UloField<uint32_t> bucketState_;
};

// Modifier in which a client changes the icons of a part's rows. Passes everything through.
class YLxEntryIconModifier : public LHxPassThruModifier {
 public:
  explicit YLxEntryIconModifier(const LHxContext& context) : LHxPassThruModifier(context) {}
};
