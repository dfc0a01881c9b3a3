#include "lh/KVxEntryManager.h"

#include <algorithm>

#include "lh/LHxContext.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserCollector.h"
#include "qn/browser/QNxBrowserOrder.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/compute/QNxComputeContext.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxPart.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxEntryManager)

namespace {
std::vector<KVxEntrySupplierBase*>& Suppliers() {
  static auto* suppliers = new std::vector<KVxEntrySupplierBase*>;
  return *suppliers;
}

// Whoever changes what an entry's icon depends on raises event 2 for the entry.
class IconObserver final : public UloObjectObserver {
 public:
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

// Bodies are listed by their folders and below the features that use them: they place themselves.
bool PlacesItself(const UloRef<UloIDed>& node) { return UloRef<QNxBody>(node) || UloRef<QNxBodyFolder>(node); }
}  // namespace

KVxEntryManager::KVxEntryManager(const UloRef<QNxPart>& part) : part_(part) {}

void KVxEntryManager::Appeared() {
  IconObserver::Start();
  if (started_) Start();
  for (const auto& [subject, entries] : entries_) UloNotifier::NotifyOnEventTo(subject, UloEventSet(), &observer_);
}

void KVxEntryManager::Start() {
  started_ = true;
  const UloEventSet events = UloEventSet::Of(
      {QNx::kNodeChanged, QNx::kStopNodePassed, QNx::kOccurrenceChanged, QNx::kComponentUpdate}, UloNotifier::kPost);
  UloNotifier::NotifyOnEventTo(part_.Get(), events, &observer_);
}

void KVxEntryManager::AddEntrySupplier(KVxEntrySupplierBase* supplier) { Suppliers().push_back(supplier); }

KVxEntryBase* KVxEntryManager::MakeBrowserEntry(KVxEntryCreateContext& context) {
  context.manager = this;
  context.segment = Segment();
  if (const UloRef<QNxNode> node(context.subject); node && context.parent && !context.anchor && !PlacesItself(node)) {
    context.anchor =
        Sibling({UloRef<KVxEntryBase>(context.parent), UloRef<QNxNode>(context.parent->Subject())}, node, true);
  }
  for (KVxEntrySupplierBase* supplier : Suppliers()) {
    if (supplier->Qualify(context)) return supplier->Build(context);
  }
  return nullptr;
}

void KVxEntryManager::FindBrowserEntry(const KVxEntryFindContext& context, std::vector<KVxEntryBase*>& entries) const {
  auto found = entries_->find(context.subject);
  if (found == entries_->end()) return;
  for (const UloRef<KVxEntryBase>& entry : found->second) {
    if (!entry) continue;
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
  if (std::find(entries.begin(), entries.end(), entry) != entries.end()) return;
  entries.push_back(entry);
  entries_.Put(subject, std::move(entries));
  entry->manager_ = UloRef<KVxEntryManager>(this);
  UloNotifier::NotifyOnEventTo(subject, UloEventSet(), &observer_);
}

void KVxEntryManager::ChangeSubject(const UloRef<KVxEntryBase>& entry, const UloRef<UloIDed>& subject) {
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
    manager_.FindBrowserEntry({event->SubjectRef()}, entries);
    for (KVxEntryBase* entry : entries) Ulo::DeleteASAP(entry);
  } else if (auto* changed = dynamic_cast<const QNxNodeEvent*>(event); changed && manager_.started_) {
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
  if (!EntryOf(node)) return TouchEntriesOf(node);
  if (node != part_.Get() && !PlacesItself(node)) PutInPlace(UloRef<KVxEntryBase>(EntryOf(node)), node);
  TouchEntriesOf(node);
  const UloRef<KVxEntryBase> entry(FindBrowserEntry(node));
  if (!entry) return;
  const LHxEntry::Entries parents = entry->Parents();
  for (const UloRef<LHxEntry>& parent : parents) {  // a body stands where its features stand, and goes grey with them
    if (UloRef<QNxBody>(parent ? parent->Subject() : nullptr)) {
      UloRef<KVxEntryBase>(parent)->Touch(this, KVxEntryBase::E_State);
    }
  }
  if (node == part_.Get()) {
    // The part's entry takes in every feature, those too that stand below another one.
    const LHxEntry::Entries children = entry->Children(LHxContext());
    for (const UloRef<LHxEntry>& child : children) {
      const UloRef<QNxNode> shown(child ? child->Subject() : nullptr);
      if (shown && shown != node && !PlacesItself(shown)) PutInPlace(UloRef<KVxEntryBase>(child), shown);
    }
  }
}

// Features first: a new body gets its entry from the one that makes it.
void KVxEntryManager::FollowUpdate(const QNxComputeContext& update) {
  for (const QNxNodes* nodes : {&update.ComputedNodes(), &update.UndoneFeatures()}) {
    for (const UloRef<QNxNode>& node : *nodes) TouchEntriesOf(node);
  }
  for (const UloRef<QNxBody>& body : update.ChangedBodies()) {
    TouchEntriesOf(body);
    if (!body || !body->GetChangers().empty()) continue;
    QNxNodeSet parents;  // a folder drops the bodies that nothing makes any more
    QNxBrowserUtil::GetBrowserParents(body, parents);
    for (const UloRef<QNxNode>& parent : parents) {
      if (UloRef<QNxBodyFolder>(parent)) TouchEntriesOf(parent, KVxEntryBase::E_State);
    }
  }
}

// What has no entry may be shown by that of its group.
void KVxEntryManager::TouchEntriesOf(const UloRef<UloIDed>& subject, KVxEntryBase::ETouchHint hint) {
  std::vector<KVxEntryBase*> found;
  FindBrowserEntry({subject}, found);
  if (const UloRef<QNxNode> node(subject); node && found.empty()) {
    const auto grouped = node->FindAttribute<QNxBrowserCollectorChildAttribute>();
    return grouped ? TouchEntriesOf(grouped->GetParent(), hint) : void();
  }
  const std::vector<UloRef<KVxEntryBase>> entries(found.begin(), found.end());  // a touch may delete others
  for (const UloRef<KVxEntryBase>& entry : entries) {
    if (entry) entry->Touch(this, hint);
  }
}

// The entry of a node, made when the browser lists the node.
KVxEntryBase* KVxEntryManager::EntryOf(const UloRef<QNxNode>& node) {
  if (KVxEntryBase* entry = FindBrowserEntry(node)) return entry;
  if (node == part_.Get() || PlacesItself(node) || !node->IsBrowserVisible()) return nullptr;
  const std::vector<Place> places = PlacesOf(node);
  if (places.empty()) return nullptr;
  KVxEntryCreateContext context;
  context.subject = node;
  context.subjectType = node->GetMeta();
  context.parent = places.front().above;
  return MakeBrowserEntry(context);
}

std::vector<KVxEntryManager::Place> KVxEntryManager::PlacesOf(const UloRef<QNxNode>& node) {
  std::vector<Place> places;
  const UloRef<QNxBrowserInfoAttribute> info = QNxBrowserOrder::InfoOf(node);
  if (!info) return places;
  const std::vector<UloRef<QNxNode>> parents = info->GetParents();
  for (UloRef<QNxNode> parent : parents) {
    if (!parent || PlacesItself(parent) || QNxBrowserOrder::IsHidden(parent, node)) continue;
    UloRef<KVxEntryBase> above(EntryOf(parent));
    while (!above && parent && parent != part_.Get()) {
      const UloRef<QNxBrowserInfoAttribute> further = QNxBrowserOrder::InfoOf(parent);
      parent = UloRef<QNxNode>(further && !further->GetParents().empty() ? further->GetParents().front() : nullptr);
      above = UloRef<KVxEntryBase>(parent ? EntryOf(parent) : nullptr);
    }
    if (above) places.push_back({above, parent});
  }
  return places;
}

// Stands the entry below those of the node's browser parents, in their order, and no longer below those of former
// ones. Its links to bodies and to groups of entries are its own.
void KVxEntryManager::PutInPlace(const UloRef<KVxEntryBase>& entry, const UloRef<QNxNode>& node) {
  if (entry && entry->KeepsPlace()) return;
  const std::vector<Place> places = PlacesOf(node);
  const LHxEntry::Entries parents = entry ? entry->Parents() : LHxEntry::Entries();
  for (const UloRef<LHxEntry>& parent : parents) {  // who hears of a change may delete any of them
    const UloRef<QNxNode> subject(parent ? parent->Subject() : nullptr);
    if (!subject || PlacesItself(subject)) continue;
    if (std::none_of(places.begin(), places.end(), [&](const Place& place) { return place.parent == subject; })) {
      parent->RemoveChild(entry);
    }
  }
  for (const Place& place : places) {
    if (!entry || !place.above) continue;
    const UloRef<LHxEntry> next = Sibling(place, node, true);
    if (place.above->AlreadyChild(entry)) {
      place.above->MoveChild(entry, next ? nullptr : Sibling(place, node, false), next);
      continue;
    }
    const UloRef<UloIDed> above = place.above, subject = place.parent;
    const bool grouped = std::any_of(entry->Parents().begin(), entry->Parents().end(), [&](const auto& other) {
      return other->Subject() == above || other->Subject() == subject;
    });
    if (!grouped) place.above->AddChild(entry, next);
  }
}

UloRef<LHxEntry> KVxEntryManager::Sibling(const Place& place, const UloRef<QNxNode>& node, bool next) const {
  const std::vector<UloRef<QNxNode>>& siblings = QNxBrowserOrder::Children(place.parent);
  const size_t own = QNxBrowserOrder::Find(place.parent, node);
  if (own == siblings.size() || !place.above) return {};
  for (size_t at = next ? own + 1 : own - 1; at < siblings.size(); next ? ++at : --at) {
    const UloRef<KVxEntryBase> sibling(FindBrowserEntry(siblings[at]));
    if (sibling && !sibling->KeepsPlace() && place.above->AlreadyChild(sibling)) return sibling;
  }
  return {};
}
