/*
 * Maintains the browser folders that list one type of annotation below a part. A lookup goes from
 * the document to the part's entry and picks the child folder by its type; when there is none,
 * creation makes the entry, ties it to the browser rep of the view and maps one to the other. From
 * then on events drive the folder: added items are given a browser parent, while deletions and
 * changes of visibility are passed to the item's own entry. Folders restored from revision 0
 * delete themselves together with their children.
 */
#include "browser/imported/KVx3daFolderEntry.h"

#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Document/KVxInit.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "browser/imported/KVx3daEntry.h"
#include "browser/model/KVxBodyEntry.h"
#include "browser/model/KVxPartEntry.h"
#include "browser/model/KVxViewRepEntry.h"
#include "lh/KVxEntryManager.h"
#include "lh/YLxBrowserIcons.h"
#include "others/yr/YLxAnnotationBrowserUtil.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVx3daFolderEntry)

using Folder = UloRef<KVx3daFolderEntry>;

namespace {
struct Place {
  UloRef<KVxEntryManager> manager;
  UloRef<QNxNode> previous;  // the node after which the browser lists a folder
};

// The parts of a document with flat patterns keep their entries apart, and the flat ones have no bodies to list.
Place FindPlace(KVxPartDoc* document, const UloRef<QNxComponent>& component) {
  // Only a flat pattern document goes through the representation manager. In any other document
  // both pointers stay null, and the document's own entry manager is used, as it also is when the
  // component has no representation.
  const UloRef<KVxPartRepresentationMgr> all =
      document->IsFlatPatternDocument() ? document->GetRepresentationManager() : nullptr;
  const UloRef<KVxPartRepresentation> one = all ? all->GetRepresentation(UloRef<QNxPart>(component)) : nullptr;
  const UloRef<KVxEntryManager> manager = one ? one->GetEntryManager() : document->GetEntryManager();
  // FindBodyFolderNode searches below the document's own part, so its node suits the plain part
  // and a representation of type E_Part. Other representations take the first browser child of
  // their component instead, or null when there is none.
  if (!one || one->GetRepresentationType() == KVxPartRepresentation::E_Part) {
    return {manager, KVx3daFolderEntry::FindBodyFolderNode(document)};
  }
  const auto info = component->FindAttribute<QNxBrowserInfoAttribute>();
  return {manager, info && !info->GetChildren().empty() ? info->GetChildren().front() : nullptr};
}
}  // namespace

Folder KVx3daFolderEntry::GetFolderEntry(GZxSceneDoc* document, EFolderType type) {
  // Stays null for a document that is no part document. The search and the creation both end in
  // FindPartEntry, which answers null for that, so the result is null as well.
  auto* partDocument = dynamic_cast<KVxPartDoc*>(document);
  const Folder folder = FindFolderEntry(document, type, {});
  if (!folder) return CreateFolderEntry(partDocument, type, {});
  // A folder whose subject is no browser rep is kept and given the rep of the present view. If
  // there is no view, or no rep for the type, the folder is returned as it is, so a caller can
  // receive one without a rep.
  if (UloRef<YRx3daViewBrowserRep>(folder->Subject())) return folder;
  const UloRef<YRx3daView> view = YLx3daFrameworkUtility().Get3daView(document);
  const UloRef<YRx3daViewBrowserRep> rep = view ? view->GetBrowserRep(type) : nullptr;
  // A folder was found, so partDocument cannot be null here: FindPartEntry would have stopped the
  // search without it.
  const UloRef<KVxEntryManager> manager = folder->Manager() ? folder->Manager() : partDocument->GetEntryManager();
  if (rep) manager->ChangeSubject(folder, rep);
  return folder;
}

Folder KVx3daFolderEntry::FindFolderEntry(GZxSceneDoc* document, EFolderType type, const Component& component) {
  auto* partDocument = dynamic_cast<KVxPartDoc*>(document);
  const UloRef<KVxPartEntry> partEntry = FindPartEntry(partDocument, component);
  if (!partEntry) return {};
  return KVx::FirstOf<KVx3daFolderEntry>(KVx::Children(partDocument, partEntry),
                                         [type](const KVx3daFolderEntry& folder) { return folder.type_ == type; });
}

// Does not look for a folder of the same type, so a caller has to search first, as GetFolderEntry
// does, or the part ends up with two. The checks that can fail come before the entry is made, so a
// null result leaves no half-built folder.
Folder KVx3daFolderEntry::CreateFolderEntry(KVxPartDoc* document, EFolderType type, Component component) {
  const UloRef<KVxPartEntry> partEntry = FindPartEntry(document, component);
  if (!partEntry) return {};
  // FindPartEntry replaced a null component in its own copy only, so it has to be replaced here
  // again before the view is looked up by it.
  if (!component) component = document->GetPart();
  const UloRef<YRx3daView> view = YLx3daFrameworkUtility().Get3daView(component);
  const UloRef<YRx3daViewBrowserRep> rep = view ? view->GetBrowserRep(type) : nullptr;
  if (!rep) return {};

  // Annotations come first, and notes after them.
  const bool isFirst = type == IFx3daUtils::E_Annotations;
  const Folder other =
      FindFolderEntry(document, isFirst ? IFx3daUtils::E_Notes : IFx3daUtils::E_Annotations, component);
  // The last constructor argument is false, so the entry goes after the anchor. Notes use the
  // annotations folder as anchor if that exists, and otherwise the view rep folder, as annotations
  // do.
  UloRef<LHxEntry> anchor = partEntry->FindViewRepFolderEntry();
  if (type == IFx3daUtils::E_Notes && other) anchor = other;
  const Folder folder(Ulo::New<KVx3daFolderEntry>(Ulo::SegmentOf(partEntry), partEntry, rep, anchor, false));
  const std::wstring label = HWxUtil::LoadHWxMessage(YLxAnnotationBrowserUtil::GetFolderLabelIdFromType(type));
  // FindFolderEntry tells folders apart by this field alone, so it must be set before anyone
  // searches for the folder again.
  folder->type_ = type;
  folder->Text(label);

  Place place = FindPlace(document, component);
  if (isFirst && other && other->Subject()) place.previous = UloRef<QNxNode>(other->Subject());
  KVxInit::ListAfter(rep, place.previous);
  rep->SetName(label);
  if (place.manager) place.manager->MapSubjectToEntry(rep, folder);
  return folder;
}

UloRef<KVxPartEntry> KVx3daFolderEntry::FindPartEntry(KVxPartDoc* document, Component component) {
  if (!document) return {};
  if (!component) component = document->GetPart();
  if (!component) return {};
  const UloRef<LHxEntry> root = KVx::RootEntry(document);
  // An ordinary document has its part entry at the root, whatever component was passed. Only in a
  // flat pattern document does the component decide, by matching the subject of an entry below the
  // root.
  if (!document->IsFlatPatternDocument()) return UloRef<KVxPartEntry>(root);
  return KVx::FirstOf<KVxPartEntry>(KVx::Children(document, root),
                                    [&component](const KVxPartEntry& entry) { return entry.Subject() == component; });
}

UloRef<QNxNode> KVx3daFolderEntry::FindBodyFolderNode(KVxPartDoc* document) {
  const UloRef<KVxPartEntry> partEntry = FindPartEntry(document, {});
  if (!partEntry) return {};
  const auto folder = KVx::FirstOf<KVxBodyFolderEntry>(KVx::Children(document, partEntry));
  return UloRef<QNxNode>(folder ? folder->Subject() : nullptr);
}

uint32_t KVx3daFolderEntry::Icon(const LHxContext&) const { return YLxBrowserUtil::AnnotationFolderClosedIcon(); }
uint32_t KVx3daFolderEntry::OpenIcon(const LHxContext&) const { return YLxBrowserUtil::AnnotationFolderOpenIcon(); }

void KVx3daFolderEntry::GetEventSet(UloEventSet& set, UloNotifier::ETiming& timing) const {
  YLxAnnotationBrowserUtil::GetEventSet(set, timing);
}

bool KVx3daFolderEntry::OnEvent(const UloEvent* event) {
  auto* change = dynamic_cast<const YRx3DAnnotationEvent*>(event);
  const UloRef<YRx3daItem> item = change ? change->GetItem() : nullptr;
  // Acts once the change has been made; the notice sent ahead of it is ignored, as are events that
  // carry no item.
  if (!item || !change->IsPost()) return false;
  // Null while the item has no entry, which is to be expected for one just added. Deleting, hiding
  // and showing therefore test it first.
  const UloRef<KVx3daEntry> entry(YLxAnnotationBrowserUtil::FindEntry(this, item));
  switch (change->Event()) {
    case YRx3DAnnotationEvent::E_Added:
      List(item);
      break;
    case YRx3DAnnotationEvent::E_Deleted:
      if (entry) entry->DeleteViaNotification();
      break;
    case YRx3DAnnotationEvent::E_Hidden:
    case YRx3DAnnotationEvent::E_Shown:
      if (entry) entry->SetHidden(change->Event() == YRx3DAnnotationEvent::E_Hidden);
      break;
  }
  return false;
}

// Below the note or the tolerance feature that it belongs to, or right in the folder. Reference frames stand together.
void KVx3daFolderEntry::List(const UloRef<YRx3daItem>& item) const {
  // Holds back annotations of type E_Unlisted only. An item that is no annotation goes on even
  // with that type.
  if (UloRef<YRx3DAnnotation>(item) && item->GetType() == YRx3daItem::E_Unlisted) return;
  const UloRef<YRx3DSymbol> symbol(item);
  const UloRef<YRx3daDRF> frame(item);
  UloRef<YRx3DAnnotation> note;
  UloRef<QNxNode> parent(Subject());
  // The call fills note through its parameter, so note is used only after a true result. A symbol
  // outside a general note stays in the folder, even when it has a parent feature, and so does a
  // reference frame.
  if (symbol && symbol->IsUnderGeneralNote(note)) {
    parent = note;
  } else if (!symbol && !frame && item->GetParentFeature()) {
    parent = item->GetParentFeature();
  }
  const UloRef<QNxNode> previous = frame ? YLxAnnotationBrowserUtil::GetSiblingNodeForDRF(frame) : nullptr;
  QNxBrowserUtil::MakeBrowserVisible(item, parent, previous, QNxBrowserUtil::eAfter);
}

// The folders of the first revision are not what they are today. The part gets new ones.
HWxResult KVx3daFolderEntry::PostRestore(uint16_t stored) {
  // Revision 0 is replaced; from revision 1 on the folder is kept.
  if (stored > 0) return {};
  // The children are gathered in a list of their own before the first deletion, so the loop does
  // not depend on what deleting does to the folder.
  const Entries children = Children({});
  for (const UloRef<LHxEntry>& child : children) {
    if (child) Ulo::DeleteASAP(child);
  }
  Ulo::DeleteASAP(this);
  return {};
}
