#pragma once

#include "browser/KVxIconKeys.h"
#include "lh/KVxEntryFrame.h"
#include "qn/browser/QNxBrowserNodes.h"

class KVxBodyEntry;
class KVxPartDoc;
class QNxBody;

// The folder of a part's solid or surface bodies. An older part has no node for it.
class KVxBodyFolderEntry final : public KVxEntryBase, public KVxIconKeys<KVxBodyFolderEntry> {
  ULO_PERSISTENT(KVxBodyFolderEntry, KVxEntryBase, 0, L"{240BF169-6138-444D-B5B0-B7E01C576E51}")

 public:
  enum EState : uint32_t { E_Surfaces = 0x200, E_Solids = 0x400 };

  KVxBodyFolderEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxBrowserFolder>& folder)
      : KVxEntryBase(arrangement, folder) {}
  // The first of a part holds the surfaces; the second, with the first as its anchor, the solids.
  KVxBodyFolderEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxBrowserFolder>& folder,
                     const UloRef<LHxEntry>& anchor = {}, bool before = true);

  // Sorts the rows of a folder like the bodies in the part. A folder with anything else in it stays as it is.
  void SortBodyEntries();
  // The next body above, or below, that stands here.
  UloRef<LHxEntry> FindInsertAnchor(const UloRef<LHxEntry>& entry, bool below) const;

  using KVxEntryBase::Text;
  using KVxEntryBase::Touch;
  std::wstring Text(const LHxContext& context) const override;  // with the number of rows below
  bool ShouldDisplay(const LHxContext& context) const override;
  bool CanRename(const LHxContext&) const override { return false; }
  uint32_t OpenIcon(const LHxContext&) const override;
  bool KeepsPlace() const override { return true; }
  bool Touch(KVxEntryManager* manager, ETouchHint hint, void* data) override;
  const HWxGUID& GetIconGuid() const override;

 private:
  KVxBodyFolderEntry() = default;
  void Retire(KVxPartDoc* document, const UloRef<KVxBodyEntry>& entry);
};

// Stands for the entry of a body below a feature, where that entry itself does not show.
class KVxDummyBodyNodeEntry final : public KVxEntryBase {
  ULO_PERSISTENT(KVxDummyBodyNodeEntry, KVxEntryBase, 0, L"{8BF242F4-B913-42E4-9E36-F73B51A217EC}")

 public:
  KVxDummyBodyNodeEntry(const UloRef<LHxEntry>& parent, const UloRef<LHxEntry>& bodyEntry,
                        const UloRef<LHxEntry>& anchor = {}, bool before = true)
      : KVxEntryBase(parent, bodyEntry, anchor, before), bodyEntry_(bodyEntry) {}

  using KVxEntryBase::Text;
  std::wstring Text(const LHxContext& context) const override;
  bool ShouldDisplay(const LHxContext& context) const override;
  SmartPtr<HWxSelection> BuildSelection(const LHxContext& context) const override;
  const HWxGUID& GetIconGuid() const override { return Meta()->GetID(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<KVxEntryBase>(this);
    a.Shared(bodyEntry_);
  }

 private:
  KVxDummyBodyNodeEntry() = default;

  UloField<UloRef<LHxEntry>> bodyEntry_;
};

// A body. Its children are the features that made it. One that a feature has used up shows below that feature.
class KVxBodyEntry final : public KVxEntryBase, public KVxIconKeys<KVxBodyEntry> {
  ULO_PERSISTENT(KVxBodyEntry, KVxEntryBase, 3, L"{DD1ADF96-8262-4B8F-B974-300949C9D6BE}")

 public:
  enum EState : uint32_t {
    E_Surface = 0x200,
    E_Solid = 0x400,
    E_GoodBody = 0x800,  // for the modules that check bodies
    E_Consumed = 0x2000,
  };

  KVxBodyEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxBody>& body);
  KVxBodyEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxBody>& body, const UloRef<LHxEntry>& anchor = {},
               bool before = true);

  // The entry in the folder of the body's kind, made when there is none; null without such a folder.
  static UloRef<KVxBodyEntry> Make(const UloRef<QNxBody>& body);
  // The folder of the document that has one of the state bits.
  static UloRef<KVxBodyFolderEntry> FindBodyFolder(const UloRef<QNxNode>& node, uint32_t kind);

  UloRef<QNxBody> Body() const;
  uint32_t BodyKey() const { return bodyKey_; }  // node id of the body

  // The stand-in, which may have several parents. It ends with this entry.
  const UloRef<KVxDummyBodyNodeEntry>& DummyNode() const { return dummyNode_; }
  void SetDummyNode(const UloRef<KVxDummyBodyNodeEntry>& node);
  void DeleteDummyNode();
  static UloRef<KVxDummyBodyNodeEntry> GetDummyNode(const UloRef<KVxBodyEntry>& bodyEntry,
                                                    const UloRef<LHxEntry>& parent);
  // Once refused, the label stays as it is.
  void RestrictLabelRefresh(bool allow) { refreshesLabel_ = refreshesLabel_ && allow; }

  using KVxEntryBase::Touch;
  COLORREF ForegroundColor(const LHxContext& context) const override;
  uint32_t Icon(const LHxContext& context) const override;
  bool ShouldDisplay(const LHxContext& context) const override;
  bool CanRename(const LHxContext&) const override { return !StateFlagIsSet(E_Consumed); }
  bool Touch(KVxEntryManager* manager, ETouchHint hint, void* data) override;
  void RefreshIcon() override;
  void RefreshLabel() override;
  const HWxGUID& GetIconGuid() const override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<KVxEntryBase>(this);
    a.Since(1, bodyKey_, kStoredSolid);
    a.Since(2, dummyNode_, nullptr);
    if (a.Revision() >= 3) a.template As<uint32_t>(refreshesLabel_);
  }

 protected:
  void OnDelete() override;

 private:
  static constexpr uint32_t kStoredSolid = 2;  // the one body that older parts had

  KVxBodyEntry() = default;
  void FollowBody(KVxEntryManager* manager, const UloRef<QNxBody>& body);
  void FollowFirstFeature(const UloRef<QNxBody>& body);
  void ListBelowConsumer(KVxEntryManager* manager, const UloRef<QNxBody>& body);
  bool IsKept(const KVxEntryManager* manager, const UloRef<QNxBody>& body) const;
  void ChangeFolder(KVxEntryManager* manager, const UloRef<QNxBody>& body);

  UloField<uint32_t> bodyKey_;
  UloField<UloRef<KVxDummyBodyNodeEntry>> dummyNode_;
  UloField<bool> refreshesLabel_ = true;
};
