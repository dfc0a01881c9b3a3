/*
 * Declares a folder row whose subject is either a browser folder node or another entry, settled by
 * the constructor that is used. Folder and SubjectEntry read the same subject as the one or the
 * other type, so callers must expect null from the one that does not fit.
 */
#pragma once

#include "lh/KVxEntryBase.h"

class QNxBrowserFolder;

// Shows a folder of the browser's own structure, such as the origin of a part, or groups children of another entry.
class KVxFolderEntry final : public KVxEntryBase {
  ULO_PERSISTENT(KVxFolderEntry, KVxEntryBase, 1, L"{6CDD3AB0-62C0-11D2-801F-00A0C9C794D6}")

 public:
  enum EState : uint32_t { E_OfNode = 0x200, E_OfEntry = 0x400 };  // one of the two, for good

  KVxFolderEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxBrowserFolder>& folder);
  KVxFolderEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxBrowserFolder>& folder,
                 const UloRef<LHxEntry>& anchor = {}, bool before = true);
  KVxFolderEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<KVxEntryBase>& entry);
  KVxFolderEntry(const UloRef<LHxEntry>& parent, const UloRef<KVxEntryBase>& entry, const UloRef<LHxEntry>& anchor = {},
                 bool before = true);

  UloRef<QNxBrowserFolder> Folder() const;
  UloRef<KVxEntryBase> SubjectEntry() const { return UloRef<KVxEntryBase>(Subject()); }

  using KVxEntryBase::Touch;
  bool ShouldDisplay(const LHxContext& context) const override;
  // Needs a folder of a node, as the label of the other sort is fixed.
  bool CanRename(const LHxContext& context) const override;
  uint32_t OpenIcon(const LHxContext&) const override;
  std::wstring GetHowToHelp() const override;
  bool Touch(KVxEntryManager* manager, ETouchHint hint, void* data) override;
  void GoodbyeChild(const LHxEntry* child) override;
  const HWxGUID& GetIconGuid() const override;
  std::wstring DefaultPrefix() const override;

 private:
  KVxFolderEntry() = default;
  // Each Begin sets one state bit and starts observing its own sort of subject.
  void Begin(const UloRef<QNxBrowserFolder>& folder);
  void Begin(const UloRef<KVxEntryBase>& entry);
  HWxResult PostRestore(uint16_t stored) override;
};
