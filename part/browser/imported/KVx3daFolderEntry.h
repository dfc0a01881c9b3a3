#pragma once

#include "lh/KVxEntryFrame.h"
#include "others/ifx/IFx3daUtils.h"
#include "others/yr/YRx3daView.h"

class GZxSceneDoc;
class KVxPartDoc;
class KVxPartEntry;
class QNxComponent;

// Folder below a part that lists annotations. It follows what becomes of these.
class KVx3daFolderEntry final : public KVxEntryFrame<KVx3daFolderEntry, YRx3daNode> {
  ULO_PERSISTENT(KVx3daFolderEntry, KVxEntryBase, 2, L"{0C775998-0EFE-4C23-9558-3B79408AD293}")

 public:
  using EFolderType = IFx3daUtils::EFolderType;
  using Component = UloRef<QNxComponent>;  // null: the part of the document

  static constexpr KVxEntryFacts kFacts{
      .rename = KVxEntryFacts::E_Always, .observes = KVxEntryFacts::E_ChildOnly, .labelled = false};
  using KVxEntryFrame::KVxEntryFrame;

  // The folder of the type, made when it is missing. Like the others, null for a document or part without annotations.
  static UloRef<KVx3daFolderEntry> GetFolderEntry(GZxSceneDoc* document, EFolderType type);
  static UloRef<KVx3daFolderEntry> FindFolderEntry(GZxSceneDoc* document, EFolderType type, const Component& component);
  static UloRef<KVx3daFolderEntry> CreateFolderEntry(KVxPartDoc* document, EFolderType type, Component component);

  static UloRef<KVxPartEntry> FindPartEntry(KVxPartDoc* document, Component component);
  static UloRef<QNxNode> FindBodyFolderNode(KVxPartDoc* document);  // that of the first folder of bodies

  uint32_t Icon(const LHxContext&) const override;
  uint32_t OpenIcon(const LHxContext&) const override;
  const HWxGUID& GetIconGuid() const override { return Meta()->GetID(); }
  bool KeepsPlace() const override { return true; }
  bool OnEvent(const UloEvent* event) override;
  void GetEventSet(UloEventSet& set, UloNotifier::ETiming& timing) const override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<KVxEntryBase>(this);
    a.Since(2, type_, IFx3daUtils::E_Annotations);
  }

 private:
  KVx3daFolderEntry() = default;
  void List(const UloRef<YRx3daItem>& item) const;
  HWxResult PostRestore(uint16_t stored) override;

  UloField<EFolderType> type_;
};
