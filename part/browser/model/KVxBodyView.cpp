/*
 * Finds, orders and places the browser rows that tie bodies to the features that made them. An
 * entry can have several parents, so PlaceUnderBodies first takes it away from its present bodies
 * through LeaveBodies and then puts it below each wanted one, whose entry BodyEntryOf finds or
 * makes. What a client feature owns goes the other way: it leaves the bodies, and the topmost
 * owner is touched instead. Order is decided by the body nodes behind the entries, and changes
 * spread through Touch with a hint for how much to update.
 */
#include "browser/model/KVxBodyView.h"

#include <algorithm>
#include <string_view>

#include "Main/Document/KVxPartDoc.h"
#include "browser/model/KVxBodyEntry.h"
#include "browser/model/KVxPartEntry.h"
#include "lh/KVxEntryManager.h"
#include "lh/KVxRowPlaces.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxContext.h"
#include "others/wv/KVxSRERequestUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/part/QNxPart.h"
#include "qn/part/QNxSettings.h"

// Returns a reference, so take a copy before adding or removing children in a loop. A null entry
// yields a shared empty list, which spares callers the check.
const LHxEntry::Entries& KVx::GetEntryChildren(const UloRef<LHxEntry>& entry) {
  static const LHxEntry::Entries none;
  static const LHxContext anywhere;
  return entry ? entry->Children(anywhere) : none;
}

void KVx::CollectBodyEntries(const UloRef<LHxEntry>& entry, std::vector<UloRef<KVxBodyEntry>>& bodies,
                             bool listedOnly) {
  for (const UloRef<LHxEntry>& child : GetEntryChildren(entry)) {
    const UloRef<KVxBodyEntry> body(child);
    if (body && !(listedOnly && body->StateFlagIsSet(KVxEntryBase::kUnlisted))) bodies.push_back(body);
  }
}

// Whether an entry is of one of these classes or a derived one. By name, since some of them live in modules that need
// not be there.
static bool IsEntryOf(const UloRef<LHxEntry>& entry, std::initializer_list<std::string_view> classes) {
  // Climbs from the entry's own class to its bases, so a class derived from a listed one matches a
  // step or more later.
  for (const UloMetaType* type = entry.TypeOf(); type; type = type->Base()) {
    if (std::find(classes.begin(), classes.end(), type->Name()) != classes.end()) return true;
  }
  return false;
}

bool KVx::IsFeatureLikeEntry(const UloRef<LHxEntry>& entry) {
  // These strings must equal the class names in the metadata. Renaming a class without changing
  // its string here makes its entries drop out without any compile error.
  return IsEntryOf(entry, {"KVxFeatureEntry", "DYxBaseFlangeEntry", "DYxURBaseFeatureEntry", "KVxDerivedBodyEntry",
                           "KVxDerivedOccFeatureEntry", "KVxClientFeatureEntry", "KVxBaseSolidCollectorEntry",
                           "KVxIFOCollectorEntry", "ErrorEntry", "KVxDirectFeatureEntry", "KVxPartitionFeatureEntry"});
}

UloRef<KVxEntryBase> KVx::GetFirstFeatureChild(const UloRef<LHxEntry>& entry) {
  const LHxEntry::Entries& children = GetEntryChildren(entry);
  const auto found = std::find_if(children.begin(), children.end(), IsFeatureLikeEntry);
  return found == children.end() ? UloRef<KVxEntryBase>() : UloRef<KVxEntryBase>(*found);
}

void KVx::TouchMakers(KVxEntryManager* manager, const UloRef<KVxBodyEntry>& entry) {
  // A copy, since entries are filtered out and added here, and touching a maker must not disturb
  // the loop at the end.
  LHxEntry::Entries makers = GetEntryChildren(entry);
  std::erase_if(makers, [](const UloRef<LHxEntry>& child) { return !IsFeatureLikeEntry(child); });
  if (const UloRef<QNxBody> body = entry->Body()) {  // elements of a client feature stand below that one
    for (const UloRef<QNxFeature>& feature : body->GetChangers()) {
      const UloRef<LHxEntry> maker(manager->FindBrowserEntry(feature));
      // Makers that are already children are in the list; adding them again would touch them
      // twice.
      if (maker && !entry->AlreadyChild(maker)) makers.push_back(maker);
    }
  }
  for (const UloRef<LHxEntry>& maker : makers) UloRef<KVxEntryBase>(maker)->Touch(manager, KVxEntryBase::E_Own);
}

namespace {
UloRef<QNxBody> BodyOf(const UloRef<LHxEntry>& entry) { return UloRef<QNxBody>(entry ? entry->Subject() : nullptr); }
}  // namespace

bool KVx::IsSameBody(const UloRef<LHxEntry>& a, const UloRef<LHxEntry>& b) {
  if (!a || !b) return false;
  const UloRef<QNxBody> body = BodyOf(a), other = BodyOf(b);
  // An entry matches itself before any node is compared. Two different entries match only if both
  // show a body and the nodes are equal.
  return a == b || (body && other && QNxBrowserUtil::IsBodyNode1EqualToAnyNode2(body, other));
}

bool KVx::IsBodyAbove(const UloRef<LHxEntry>& a, const UloRef<LHxEntry>& b) {
  const UloRef<QNxBody> body = BodyOf(a), other = BodyOf(b);
  // A strict order: an entry is never above itself, and without a body on both sides the answer is
  // false.
  return a != b && body && other && QNxBrowserUtil::IsAnyNode1AboveAnyNode2(body, other);
}

bool KVx::IsBodyBelow(const UloRef<LHxEntry>& a, const UloRef<LHxEntry>& b) { return IsBodyAbove(b, a); }

UloRef<KVxBodyEntry> KVx::FindBodyEntry(const KVxEntryManager* manager, const UloRef<QNxBody>& body) {
  return UloRef<KVxBodyEntry>(UloRef<KVxEntryBase>(manager ? manager->FindBrowserEntry(body) : nullptr));
}

UloRef<KVxBodyEntry> KVx::BodyEntryOf(KVxEntryManager* manager, const UloRef<QNxBody>& body,
                                      const UloRef<QNxNode>& maker) {
  // A known entry ends the search even if it is not a body entry. The conversion then gives null,
  // and no second entry is made for the same node.
  if (const UloRef<KVxEntryBase> known(manager->FindBrowserEntry(body)); known) return UloRef<KVxBodyEntry>(known);
  KVxPartDoc* document = KVxPartDoc::Of(body);
  if (!document) return {};
  QNxBrowserUtil::MakeBrowserInfoAttribute(body, maker, true, 1);
  const bool labelled = body->MakeDefaultBrowserLabel(document->GetModelingSettings());
  const UloRef<KVxBodyEntry> entry = KVxBodyEntry::Make(body);
  // When making the default label returns false, refreshing is switched off for this entry for
  // good.
  if (entry) entry->RestrictLabelRefresh(labelled);
  return entry;
}

void KVx::PlaceUnderBodies(KVxEntryManager* manager, const UloRef<LHxEntry>& entry, const UloRef<QNxNode>& shown,
                           const std::vector<UloRef<QNxBody>>& bodies) {
  // Leaving first is what makes the list exclusive: a body that held the entry before and is not
  // in the list loses it.
  LeaveBodies(manager, entry);
  for (const UloRef<QNxBody>& body : bodies) {
    const UloRef<KVxBodyEntry> above = BodyEntryOf(manager, body, shown);
    if (!above) return;
    // The place follows the chronological id of the node shown, not the order of calls, so that
    // node must not be null.
    KVxRowPlaces::PutBelowBody(above, entry, shown->GetChronoId());
    above->Touch(manager, KVxEntryBase::E_All);
  }
}

void KVx::LeaveBodies(KVxEntryManager* manager, const UloRef<LHxEntry>& entry) {
  // Works on a copy, as removing the entry from a body changes the parents it has.
  const LHxEntry::Entries parents = entry->Parents();
  for (auto parent = parents.rbegin(); parent != parents.rend(); ++parent) {
    const UloRef<KVxBodyEntry> body(*parent);
    // Other parents, such as the part, keep the entry.
    if (!body) continue;
    body->RemoveChild(entry);
    body->Touch(manager, KVxEntryBase::E_All);
  }
}

bool KVx::PlaceWithClientFeature(KVxEntryManager* manager, const UloRef<LHxEntry>& entry,
                                 const UloRef<QNxClientFeature>& owner) {
  // False tells the caller that nothing was moved and that the entry still needs a place.
  if (!owner) return false;
  LeaveBodies(manager, entry);
  // Climbs to the outermost owner. For an element in feature A, which belongs to B, which has no
  // owner, B is touched, because only the topmost one stands below bodies.
  UloRef<QNxClientFeature> top = owner;
  while (const UloRef<QNxClientFeature> next = QNxClientFeature::OwnerOf(top)) top = next;
  if (KVxEntryBase* shown = manager->FindBrowserEntry(top)) shown->Touch(manager, KVxEntryBase::E_All);
  return true;
}

void KVx::TouchImportedFile(KVxEntryManager* manager, const UloRef<QNxNode>& changed) {
  // Without a manager, or for a node that came from no imported file, nothing is touched.
  const UloRef<QNxImportFileObjectCollector> file = manager ? KVxSRERequestUtil::GetParentIFO(changed) : nullptr;
  KVxEntryBase* entry = file ? manager->FindBrowserEntry(file) : nullptr;
  if (entry) entry->Touch(manager, KVxEntryBase::E_Own);
}

void KVx::PartKindMayChange(KVxEntryManager* manager, GZxSceneDoc* document, uint32_t hint) {
  auto* partDocument = dynamic_cast<KVxPartDoc*>(document);
  // Other documents have no part entries to update one by one, so the browser is rebuilt. A null
  // document also ends up here and is ignored there.
  if (!partDocument) return RebuildBrowser(document);
  std::vector<KVxEntryBase*> entries;
  // The search asks for entries of the part entry's type, which is what the static cast in the
  // loop relies on.
  manager->FindBrowserEntry({manager->GetObservingPart(), false, KVxPartEntry::Meta()}, entries);
  for (KVxEntryBase* entry : entries) {
    auto* part = static_cast<KVxPartEntry*>(entry);
    part->SetIconSwitch();
    // The hint travels as a plain number because the header only declares KVxEntryBase and cannot
    // name its nested enum.
    part->TouchPartIcon(manager, KVxEntryBase::ETouchHint(hint), nullptr);
  }
}

void KVx::RebuildBrowser(GZxSceneDoc* document) {
  const UloRef<LHxDocManager> browser = document ? document->GetBrowserMgr() : nullptr;
  // A document may have no browser, or one without a path translator; then the request is dropped.
  if (browser && browser->GetPathTranslator()) browser->GetPathTranslator()->SetFullRebuild();
}
