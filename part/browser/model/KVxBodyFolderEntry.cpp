/*
 * Labels, sorts and hides the folder rows that list a part's bodies, and drops bodies that no
 * feature makes any more. A touch with the all or the state bit first retires such bodies, then
 * sorts the remaining rows, and leaves the rest to the base class. Title and visibility count rows
 * with the same predicate, so a folder without a row to show has no number and does not display.
 * Title and icon both depend on the surfaces bit.
 */
#include <algorithm>

#include "Main/Document/KVxPartDoc.h"
#include "browser/model/KVxBodyEntry.h"
#include "browser/model/KVxBodyView.h"
#include "hwx/HWxStringResource.h"
#include "lh/KVxEntryManager.h"
#include "lh/KVxRowPlaces.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/body/QNxBody.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxBodyFolderEntry)

KVxBodyFolderEntry::KVxBodyFolderEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxBrowserFolder>& folder,
                                       const UloRef<LHxEntry>& anchor, bool before)
    : KVxEntryBase(parent, folder, anchor, before) {
  // The conversion gives null unless the anchor is itself a body folder. Without an anchor the bit
  // is 0x200 for surfaces; with the surface folder as anchor it is 0x400 for solids.
  SetStateFlag(UloRef<KVxBodyFolderEntry>(anchor) ? E_Solids : E_Surfaces);
}

const HWxGUID& KVxBodyFolderEntry::GetIconGuid() const {
  return StateFlagIsSet(E_Surfaces) ? guidSurfaceBodyFolder : guidSolidBodyFolder;
}

uint32_t KVxBodyFolderEntry::OpenIcon(const LHxContext&) const {
  return KVxEntryIconMapper::GetIconIndex(GetIconGuid(), KVxEntryIconMapper::E_Alternate);
}

// Entries of bodies that are not to be listed may still be below the folder.
static auto CountsIn(const LHxContext& folder) {
  // Children that are not bodies count without being asked. The context is captured by reference,
  // so it has to outlive the predicate.
  return
      [&folder](const UloRef<LHxEntry>& child) { return !UloRef<KVxBodyEntry>(child) || child->ShouldDisplay(folder); };
}

std::wstring KVxBodyFolderEntry::Text(const LHxContext& context) const {
  const std::wstring text = HWxUtil::LoadHWxMessage(StateFlagIsSet(E_Surfaces) ? 0x600400E3 : 0x600400E2);
  // The children judge their display by the path that leads to them, so the path is extended by
  // this folder first.
  const LHxContext below(context.Path().Extended(UloRef<LHxEntry>(this)));
  const auto rows = std::ranges::count_if(Children(context), CountsIn(below));
  // With three bodies, one of them not displayed, the title ends in "(2)"; with no rows the
  // brackets are left out.
  return rows ? text + L"(" + std::to_wstring(rows) + L")" : text;
}

bool KVxBodyFolderEntry::ShouldDisplay(const LHxContext& context) const {
  const LHxContext below(context.Path().Extended(UloRef<LHxEntry>(this)));
  return CanExpand(context) && std::ranges::any_of(Children(context), CountsIn(below));
}

bool KVxBodyFolderEntry::Touch(KVxEntryManager* manager, ETouchHint hint, void* data) {
  if ((hint & (E_All | E_State)) && Subject()) {
    KVxPartDoc* document = KVxPartDoc::Of(Subject());
    if (!document) return false;
    const XTxBodyManager* bodies = XTxPartResultUtil::GetBodyManager(document->GetUloDb(), true);
    // An empty body manager is no proof that features are gone, so nothing is retired on its word.
    if (bodies && !bodies->IsEmptyBodyManager()) {
      // A copy, because Retire takes entries out of the list while this loop runs.
      const Entries children = KVx::GetEntryChildren(this);
      for (const UloRef<LHxEntry>& child : children) {
        const UloRef<KVxBodyEntry> entry(child);
        if (entry && entry->Body() && !bodies->HasFeatures(entry->Body()->GetNodeId())) Retire(document, entry);
      }
    }
    SortBodyEntries();
  }
  return KVxEntryBase::Touch(manager, hint, data);
}

// No feature makes the body any more. Should one do so again, it begins anew.
void KVxBodyFolderEntry::Retire(KVxPartDoc* document, const UloRef<KVxBodyEntry>& entry) {
  // Held here because the entry is deleted before the last steps, which still need the body.
  const UloRef<QNxBody> body = entry->Body();
  const UloRef<QNxBodyFolder> folder(Subject());
  if (const auto info = folder ? folder->FindAttribute<QNxBrowserInfoAttribute>() : nullptr) info->RemoveChild(body);
  RemoveChild(entry);
  // With the last child gone the folder row itself has to disappear, which takes a rebuild.
  if (KVx::GetEntryChildren(this).empty()) KVx::RebuildBrowser(document);
  Ulo::Delete(entry);
  body->SetVisible(true);
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body);
  if (node) node->SetColor(nullptr);
}

void KVxBodyFolderEntry::SortBodyEntries() { KVxRowPlaces::SortBodies(this); }

UloRef<LHxEntry> KVxBodyFolderEntry::FindInsertAnchor(const UloRef<LHxEntry>& entry, bool below) const {
  const Entries& children = KVx::GetEntryChildren(this);
  if (below) {
    // Relies on the rows being in body order. For rows 1, 2 and 4 and an entry for body 3, this
    // search finds 4, and the backward one further down finds 2, the nearest on either side. Null
    // means that no such neighbour exists.
    const auto next = std::find_if(children.begin(), children.end(),
                                   [&](const UloRef<LHxEntry>& child) { return KVx::IsBodyBelow(child, entry); });
    return next == children.end() ? UloRef<LHxEntry>() : *next;
  }
  const auto previous = std::find_if(children.rbegin(), children.rend(),
                                     [&](const UloRef<LHxEntry>& child) { return KVx::IsBodyAbove(child, entry); });
  return previous == children.rend() ? UloRef<LHxEntry>() : *previous;
}
