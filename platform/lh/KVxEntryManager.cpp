/*
 * Keeps the map from each subject to its entries and passes changes of the part on to them.
 * Suppliers registered for the process build entries on request; MapSubjectToEntry then makes them
 * findable and watches their subject. Once Start has run, events of the part reach the observer,
 * which creates, places and touches the rows of changed nodes and touches those of a finished
 * compute. The end of a subject deletes the entries still mapped to it, started or not. A separate
 * observer for the whole process refreshes icons.
 */
#include "lh/KVxEntryManager.h"

#include <algorithm>

#include "lh/KVxRowPlaces.h"
#include "lh/LHxContext.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserCollector.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/compute/QNxComputeContext.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxPart.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxEntryManager)

namespace {
std::vector<KVxEntrySupplierBase*>& Suppliers() {
  // Made on first use and never freed, so suppliers can register during static initialization and
  // stay usable until the process ends.
  static auto* suppliers = new std::vector<KVxEntrySupplierBase*>;
  return *suppliers;
}

// Whoever changes what an entry's icon depends on raises event 2 for the entry.
class IconObserver final : public UloObjectObserver {
 public:
  // The static local makes one observer for the process, however many managers appear; later calls
  // do nothing.
  static void Start() { [[maybe_unused]] static auto* observer = new IconObserver; }
  bool OnEvent(const UloEvent* event) override {
    if (KVxEntryBase* entry = UloRef<KVxEntryBase>(event->SubjectRef()).Get()) {
      entry->RefreshIcon();
      entry->SetModified();
    }
    return false;
  }

 private:
  IconObserver() {
    UloNotifier::NotifyOnEventTo(UloObserveKey{&KVxEntryBase::Meta}, UloEventSet::Of({2}, UloNotifier::kPost), this);
  }
};

}  // namespace

bool KVxEntryManager::PlacesItself(const UloRef<UloIDed>& node) {
  return UloRef<QNxBody>(node) || UloRef<QNxBodyFolder>(node);
}

KVxEntryManager::KVxEntryManager(const UloRef<QNxPart>& part) : part_(part) {}

void KVxEntryManager::Appeared() {
  IconObserver::Start();
  // Registrations are not among the stored fields, so they are rebuilt here from started_ and the
  // keys of entries_. The empty event set matches the one in MapSubjectToEntry.
  if (started_) Start();
  for (const auto& [subject, entries] : entries_) UloNotifier::NotifyOnEventTo(subject, UloEventSet(), &observer_);
}

void KVxEntryManager::Start() {
  // Stored, so that Appeared registers again. Until it is set, OnEvent acts on deletions only.
  started_ = true;
  const UloEventSet events = UloEventSet::Of(
      {QNx::kNodeChanged, QNx::kStopNodePassed, QNx::kOccurrenceChanged, QNx::kComponentUpdate}, UloNotifier::kPost);
  UloNotifier::NotifyOnEventTo(part_.Get(), events, &observer_);
}

void KVxEntryManager::AddEntrySupplier(KVxEntrySupplierBase* supplier) { Suppliers().push_back(supplier); }

KVxEntryBase* KVxEntryManager::MakeBrowserEntry(KVxEntryCreateContext& context) {
  context.manager = this;
  context.segment = Segment();
  // A place is looked up only when the caller named a parent but no anchor. The caller's choice of
  // before then applies to the anchor found here.
  if (const UloRef<QNxNode> node(context.subject); node && context.parent && !context.anchor && !PlacesItself(node)) {
    context.anchor = KVxRowPlaces(*this).Next(context.parent, node);
  }
  for (KVxEntrySupplierBase* supplier : Suppliers()) {
    // Registration order is priority, so a supplier for a special case must be added before a
    // general one. A null from the chosen Build is final; no later supplier is tried. The new
    // entry is not mapped here.
    if (supplier->Qualify(context)) return supplier->Build(context);
  }
  return nullptr;
}

void KVxEntryManager::FindBrowserEntry(const KVxEntryFindContext& context, std::vector<KVxEntryBase*>& entries) const {
  auto found = entries_->find(context.subject);
  if (found == entries_->end()) return;
  for (const UloRef<KVxEntryBase>& entry : found->second) {
    if (!entry) continue;
    // An exact request needs entryType, as null is then compared like any other class. Otherwise
    // null fits every entry, and a base class fits its derived ones. Matches are appended to what
    // the caller's vector already holds.
    const bool fits = context.exactEntryType ? entry.TypeOf() == context.entryType
                                             : !context.entryType || context.entryType->IsMetaBaseOf(entry.TypeOf());
    if (fits) entries.push_back(entry.Get());
  }
}

KVxEntryBase* KVxEntryManager::FindBrowserEntry(const UloRef<UloIDed>& subject, const UloMetaType* type) const {
  std::vector<KVxEntryBase*> entries;
  FindBrowserEntry({subject, false, type}, entries);
  return entries.empty() ? nullptr : entries.front();
}

void KVxEntryManager::MapSubjectToEntry(const UloRef<UloIDed>& subject, const UloRef<KVxEntryBase>& entry) {
  if (!subject || !entry) return;
  auto found = entries_->find(subject);
  std::vector<UloRef<KVxEntryBase>> entries;
  if (found != entries_->end()) entries = found->second;
  // Mapping the same pair twice changes nothing, so an entry is listed once and keeps its place in
  // the order.
  if (std::find(entries.begin(), entries.end(), entry) != entries.end()) return;
  entries.push_back(entry);
  entries_.Put(subject, std::move(entries));
  entry->manager_ = UloRef<KVxEntryManager>(this);
  UloNotifier::NotifyOnEventTo(subject, UloEventSet(), &observer_);
}

void KVxEntryManager::ChangeSubject(const UloRef<KVxEntryBase>& entry, const UloRef<UloIDed>& subject) {
  // The old mapping must go first: it is found by the entry's current subject, and after
  // SetSubject the old list would keep the entry. A null subject leaves the entry unmapped.
  RemoveEntryMapping(entry);
  entry->SetSubject(subject);
  MapSubjectToEntry(subject, entry);
}

void KVxEntryManager::RemoveEntryMapping(const UloRef<KVxEntryBase>& entry) {
  if (!entry) return;
  auto found = entries_->find(entry->Subject());
  if (found == entries_->end()) return;
  std::vector<UloRef<KVxEntryBase>> entries = found->second;
  if (!std::erase(entries, entry)) return;
  // A key goes with its last entry: from a list of two, the first removal stores a list of one and
  // the second drops the key. A repeated removal does nothing.
  if (entries.empty()) {
    entries_.Drop(entry->Subject());
  } else {
    entries_.Put(entry->Subject(), std::move(entries));
  }
}

bool KVxEntryManager::Observer::OnEvent(const UloEvent* event) {
  if (manager_.IsGone()) return false;
  if (event->Event() == UloEvent::kDeleted) {
    // Entries that observe their subject mostly see to it themselves; those that are left go after them.
    std::vector<KVxEntryBase*> entries;
    // Gathered before any deletion, because a deleted entry takes itself out of the list through
    // RemoveEntryMapping.
    manager_.FindBrowserEntry({event->SubjectRef()}, entries);
    for (KVxEntryBase* entry : entries) Ulo::DeleteASAP(entry);
  } else if (auto* changed = dynamic_cast<const QNxNodeEvent*>(event); changed && manager_.started_) {
    // Copied first, as following a node can make, move and delete entries.
    const QNxNodes others = changed->GetNodes();
    manager_.Follow(changed->GetNode());
    for (const UloRef<QNxNode>& node : others) manager_.Follow(node);
  } else if (auto* update = dynamic_cast<const QNxComponentUpdateEvent*>(event); update && manager_.started_) {
    manager_.FollowUpdate(update->GetContext());
  }
  return false;
}

void KVxEntryManager::Follow(const UloRef<QNxNode>& node) {
  if (!node) return;
  // EntryOf also makes a missing row. When there is none to make, the touch goes to the entry of
  // the node's group.
  if (!EntryOf(node)) return TouchEntriesOf(node);
  if (node != part_.Get() && !PlacesItself(node)) KVxRowPlaces(*this).Follow(UloRef<KVxEntryBase>(EntryOf(node)), node);
  TouchEntriesOf(node);
  // Looked up again because the touch may have deleted the entry.
  const UloRef<KVxEntryBase> entry(FindBrowserEntry(node));
  if (!entry) return;
  const LHxEntry::Entries parents = entry->Parents();
  for (const UloRef<LHxEntry>& parent : parents) {  // a body stands where its features stand, and goes grey with them
    if (UloRef<QNxBody>(parent ? parent->Subject() : nullptr)) {
      UloRef<KVxEntryBase>(parent)->Touch(this, KVxEntryBase::E_State);
    }
  }
}

// Features first: a new body gets its entry from the one that makes it.
void KVxEntryManager::FollowUpdate(const QNxComputeContext& update) {
  for (const QNxNodes* nodes : {&update.ComputedNodes(), &update.SuppressedNodes()}) {
    for (const UloRef<QNxNode>& node : *nodes) TouchEntriesOf(node);
  }
  for (const UloRef<QNxBody>& body : update.ChangedBodies()) {
    TouchEntriesOf(body);
    // A body that still has changers needs no more. For one without, the folders above it get a
    // state touch.
    if (!body || !body->GetChangers().empty()) continue;
    QNxNodeSet parents;  // a folder drops the bodies that nothing makes any more
    QNxBrowserUtil::GetBrowserParents(body, parents);
    for (const UloRef<QNxNode>& parent : parents) {
      if (UloRef<QNxBodyFolder>(parent)) TouchEntriesOf(parent, KVxEntryBase::E_State);
    }
  }
}

// Touches the entries of an object, or that of its group when it has none.
void KVxEntryManager::TouchEntriesOf(const UloRef<UloIDed>& subject, KVxEntryBase::ETouchHint hint) {
  std::vector<KVxEntryBase*> found;
  FindBrowserEntry({subject}, found);
  // Climbs from group to group with the same hint until an object has an entry or belongs to no
  // group. A node with an entry of its own leaves its group untouched.
  if (const UloRef<QNxNode> node(subject); node && found.empty()) {
    const auto grouped = node->FindAttribute<QNxBrowserCollectorChildAttribute>();
    if (grouped) TouchEntriesOf(grouped->GetParent(), hint);
    return;
  }
  // Held as references, so an entry that an earlier touch deleted is skipped by the test below.
  const std::vector<UloRef<KVxEntryBase>> entries(found.begin(), found.end());  // a touch may delete others
  for (const UloRef<KVxEntryBase>& entry : entries) {
    if (entry) entry->Touch(this, hint);
  }
}

// The entry of a node, made when the browser lists the node.
KVxEntryBase* KVxEntryManager::EntryOf(const UloRef<QNxNode>& node) {
  // The node must not be null. An existing entry is returned even if the browser no longer lists
  // the node; visibility matters only for making a new one.
  if (KVxEntryBase* entry = FindBrowserEntry(node)) return entry;
  if (node == part_.Get() || PlacesItself(node) || !node->IsBrowserVisible()) return nullptr;
  KVxEntryCreateContext context;
  context.parent = KVxRowPlaces(*this).Above(node);
  // Without a row to stand below, no entry is made. The anchor stays empty, so MakeBrowserEntry
  // finds the place among the siblings.
  if (!context.parent) return nullptr;
  context.subject = node;
  context.subjectType = node->GetMeta();
  return MakeBrowserEntry(context);
}
