/*
 * Keeps a folder of browser rows in step with the design views of a part. Events come to the
 * folder's OnEvent, which adds, marks, locks, refreshes or deletes the row concerned. Activation
 * takes both phases: before it the old row loses its mark, after it MarkActive marks the new one.
 * In an assembly the rows leave that mark aside and go by the view that the context names.
 */
#include "browser/model/KVxViewRepEntry.h"

#include "Main/Document/KVxPartDoc.h"
#include "browser/KVxBrowserContext.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/SVxDocUtil.h"
#include "lh/KVxEntryManager.h"
#include "lh/YLxBrowserIcons.h"
#include "qn/node/QNxEvents.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxViewRepFolderEntry)
ULO_REGISTER(KVxViewRepEntry)

std::wstring KVxViewRepEntry::Name() const {
  // Tested first, since without an object to ask the master's name would come out empty.
  if (IsFlagOn(E_Master)) return GZxDesignView::MasterName();
  const UloRef<GZxDesignView> view = Node();
  return view ? view->GetName() : std::wstring();
}

uint32_t KVxViewRepEntry::Icon(const LHxContext&) const {
  return IsFlagOn(E_Master | E_Locked) ? YLxBrowserUtil::ViewRepLockedIcon() : YLxBrowserUtil::ViewRepIcon();
}

uint32_t KVxViewRepEntry::StateIcon(const LHxContext& context) const {
  // The mark belongs to the part's own browser. In an assembly the context decides, and when it
  // names no view the comparison is false for every row.
  const bool active = KVx::IsInAssembly(context) ? KVx::DesignViewOf(context) == Name() : IsTransientFlagOn(E_Active);
  return active ? YLxBrowserUtil::ViewRepActiveIcon() : LHx::kNoIcon;
}

bool KVxViewRepEntry::ShouldDisplay(const LHxContext& context) const {
  // In an assembly the master's row is hidden, and the other rows too when the context names no
  // view.
  if (KVx::IsInAssembly(context) && (IsFlagOn(E_Master) || !KVx::DesignViewOf(context))) return false;
  return KVxEntryFrame::ShouldDisplay(context);
}

bool KVxViewRepEntry::CanRename(const LHxContext& context) const { return !KVx::IsInAssembly(context); }

void KVxViewRepEntry::GetEventSet(UloEventSet& set, UloNotifier::ETiming& timing) const {
  set = UloEventSet::BothPhases(QNx::kDesignViewMade);
  timing = UloNotifier::E_Immediate;
}

void KVxViewRepEntry::SetActive(bool active) {
  transientFlags_ = active ? transientFlags_ | E_Active : transientFlags_ & ~E_Active;
  SetModified();
}

void KVxViewRepEntry::SetLocked(bool locked) {
  flags_ = locked ? flags_ | E_Locked : flags_ & ~E_Locked;
  SetModified();
}

void KVxViewRepFolderEntry::OnDelete() {
  StopObservingSubject();
  // Observing has ended by now, so no event is handled while the rows go. The list is held apart,
  // so that the loop does not depend on what a deletion does to the folder.
  const LHxEntry::Entries children = Children({});
  for (const UloRef<LHxEntry>& child : children) Ulo::Delete(child);
  KVxEntryFrame::OnDelete();
}

// The marked one, else the last.
UloRef<KVxViewRepEntry> KVxViewRepFolderEntry::ActiveEntry() const {
  // Of rows A, B and C with B marked this gives B; with none marked it gives C, and without rows
  // null. A caller that needs a marked row must therefore test the flag itself.
  UloRef<KVxViewRepEntry> last;
  for (const UloRef<LHxEntry>& child : Children({})) {
    if (UloRef<KVxViewRepEntry> entry{child}) last = entry;
    if (last && last->IsTransientFlagOn(KVxViewRepEntry::E_Active)) break;
  }
  return last;
}

std::wstring KVxViewRepFolderEntry::Text(const LHxContext& context) const {
  const std::wstring title = HWxUtil::LoadHWxMessage(0x604B2E38);
  if (KVx::IsInAssembly(context)) return title + KVx::DesignViewOf(context).value_or(L"");
  const UloRef<KVxViewRepEntry> active = ActiveEntry();
  return active ? title + active->Name() : title;
}

bool KVxViewRepFolderEntry::ShouldDisplay(const LHxContext& context) const {
  // Without a named view the folder still shows in an assembly when IsEditedAbove holds for its
  // document.
  const bool hidden = KVx::IsInAssembly(context) && !KVx::DesignViewOf(context) &&
                      !KVx::IsEditedAbove(SVxDocUtil::DocumentOf(this), context);
  return !hidden && KVxEntryFrame::ShouldDisplay(context);
}

uint32_t KVxViewRepFolderEntry::OpenIcon(const LHxContext&) const { return YLxBrowserUtil::ViewRepIcon(); }

void KVxViewRepFolderEntry::GetEventSet(UloEventSet& set, UloNotifier::ETiming& timing) const {
  set = UloEventSet::BothPhases(QNx::kDesignViewMade);
  timing = UloNotifier::E_Immediate;
}

static void MakeEntry(KVxEntryManager& manager, const UloRef<GZxDesignView>& view, const UloRef<LHxEntry>& folder) {
  KVxEntryCreateContext context;
  context.subject = view;
  context.subjectType = view.TypeOf();
  context.parent = folder;
  manager.MakeBrowserEntry(context);
}

// Ignores events of another type, and all events while the document has no entry manager. The
// result is false on every path, also for an event that was handled.
bool KVxViewRepFolderEntry::OnEvent(const UloEvent* event) {
  auto* change = dynamic_cast<const QNxRepresentationEvent*>(event);
  KVxPartDoc* document = KVxPartDoc::Of(this);
  const UloRef<KVxEntryManager> manager = document ? document->GetEntryManager() : nullptr;
  if (!change || !manager) return false;
  if (!event->IsPost()) {
    const UloRef<KVxViewRepEntry> active = event->Event() == QNx::kDesignViewActivated ? ActiveEntry() : nullptr;
    // ActiveEntry may fall back to an unmarked row, which must not be set modified for nothing.
    // The mark has to go in this phase, because MarkActive sets one and clears none.
    if (active && active->IsTransientFlagOn(KVxViewRepEntry::E_Active)) active->SetActive(false);
    return false;
  }
  const UloRef<GZxDesignView> view(change->GetObjectW());
  // Null when the view has no row, so the cases below test it before use.
  const UloRef<KVxViewRepEntry> entry(UloRef<KVxEntryBase>(manager->FindBrowserEntry(view)));
  switch (event->Event()) {
    case QNx::kDesignViewMade:
      if (view) MakeEntry(*manager, view, this);
      break;
    case QNx::kDesignViewActivated:
      MarkActive(document, view);
      break;
    case QNx::kDesignViewLocked:
      if (entry && view) entry->SetLocked(view->IsLocked());
      break;
    case QNx::kDesignViewChanged:
      if (!entry) break;
      entry->SetModified();
      // The folder's text contains the name of the active view, so a changed view can change this
      // row too.
      SetModified();
      break;
    case QNx::kDesignViewDeleted:
      if (!entry) break;
      // Taken out before it is deleted, so that the folder does not keep a deleted child.
      RemoveChild(entry);
      Ulo::Delete(entry);
      break;
  }
  return false;
}

// Asks the design view manager what is active now and uses the event's view only for comparison.
// Without an active view, or without a row for it, no mark is set.
void KVxViewRepFolderEntry::MarkActive(KVxPartDoc* document, const UloRef<GZxDesignView>& activated) {
  const UloRef<GZxDesignViewManager> views = document->GetDesignViewMgr();
  const UloRef<GZxDesignView> active = views ? views->GetActiveDesignView(true) : nullptr;
  UloRef<KVxViewRepEntry> entry;
  // A transient view that was just activated is shown by the first row, the master's. Any other
  // active view is looked up by its object.
  if (active && active == activated && active->IsTransient()) {
    if (!Children({}).empty()) entry = UloRef<KVxViewRepEntry>(Children({}).front());
  } else if (active) {
    entry = UloRef<KVxViewRepEntry>(UloRef<KVxEntryBase>(document->GetEntryManager()->FindBrowserEntry(active)));
  }
  if (!entry) return;
  entry->SetActive(true);
  SetModified();
}
