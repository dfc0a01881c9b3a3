/*
 * Runs the row of a client feature together with the rows of its elements. FindElements rebuilds a
 * map from child node to element definition on a full touch, and the modifier and CanExpand read
 * it to decide what can be shown and renamed. The row is placed with an owning client feature or
 * else below the bodies that the features of the group put out. An entry without an owner also
 * observes its children, so that their rows leave the bodies on joining and are touched again on
 * release.
 */
#include "browser/features/KVxClientFeatureEntry.h"

#include <algorithm>

#include "Main/Document/KVxPartDoc.h"
#include "browser/features/KVxFeatureEntry.h"
#include "browser/imported/KVxDerivedAssemblyEntry.h"
#include "browser/model/KVxBodyView.h"
#include "gz/GZxIFxDocument.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "lh/KVxEntryManager.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/IFxFeatExtLibUtil.h"
#include "qn/node/QNxNodeSet.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxClientFeatureEntry)

namespace {
// Lets what the add-in has said of an element hold before what its entry says.
class KVxClientFeatureModifier final : public LHxPassThruModifier {
 public:
  explicit KVxClientFeatureModifier(const LHxContext& context) : LHxPassThruModifier(context) {}

  bool ShouldDisplay(bool result, const Path&, const LHxEntry* entry) const override {
    const ClientFeatureElementDef* element = ElementOf(*entry);
    return element ? element->IsVisible() : result;
  }
  bool CanRename(bool result, const Path&, const LHxEntry* entry) const override {
    const ClientFeatureElementDef* element = ElementOf(*entry);
    return element ? element->IsEditable() : result;
  }

 private:
  static const ClientFeatureElementDef* ElementOf(const LHxEntry& entry) {
    // An entry can have several parents; the first client feature that knows the node supplies the
    // definition.
    for (const UloRef<LHxEntry>& parent : entry.Parents()) {
      const UloRef<KVxClientFeatureEntry> owner(parent);
      const auto* element = owner ? owner->FindElementDef(UloRef<QNxNode>(entry.Subject())) : nullptr;
      if (element) return element;
    }
    return nullptr;
  }
};

// Precondition: the node converts to QNxBrowserCollector, which the callers ensure by testing its
// kind. Children that are not a T are dropped.
template <class T>
void AddChildrenOf(const UloRef<QNxNode>& collector, std::vector<UloRef<T>>& found) {
  for (const UloRef<QNxNode>& child : UloRef<QNxBrowserCollector>(collector)->GetChildren()) {
    if (UloRef<T> one(child); one) found.push_back(one);
  }
}

// Features among the elements, those of nested client features after the others.
std::vector<UloRef<QNxFeature>> FeaturesOf(const UloRef<QNxClientFeature>& feature) {
  std::vector<UloRef<QNxFeature>> features;
  QNxNodes elements = feature->GetChildren();
  // The list grows while it is walked, so nested client features of any depth are reached without
  // recursion; an iterator or a range loop would break here. For elements A, N, D, where N is a
  // client feature holding B and C, the walk is A, N, D, B, C and the answer A, D, B, C.
  for (size_t i = 0; i < elements.size(); ++i) {
    // A copy and not a reference, since appending to elements can move its storage.
    const UloRef<QNxNode> element = elements[i];
    if (const UloRef<QNxFeature> one(element); one) {
      features.push_back(one);
    } else if (UloRef<QNxClientFeature>(element)) {
      AddChildrenOf(element, elements);
    } else if (UloRef<QNxDerivedPart>(element)) {
      AddChildrenOf(element, features);
    } else if (UloRef<QNxDerivedAssembly>(element)) {
      AddChildrenOf(element, features);
      // Features of a derived assembly can also stand one level deeper, in its occurrence and body
      // collectors.
      for (const UloRef<QNxNode>& child : UloRef<QNxBrowserCollector>(element)->GetChildren()) {
        if (UloRef<QNxDerivedOccDataCollector>(child) || UloRef<QNxDerivedBodyCollector>(child)) {
          AddChildrenOf(child, features);
        }
      }
    }
  }
  return features;
}

// The bodies of a client feature without those that another feature of the group uses up: they stand below that one.
std::vector<UloRef<QNxBody>> BodiesOf(const UloRef<QNxClientFeature>& feature) {
  std::vector<UloRef<QNxBody>> bodies, consumed;
  // Without this interface no body counts as used up, and all output bodies are kept.
  auto* kinds = Ulo::StaticInterfaceSet()->Find<IFxFeatExtLibUtil>(HWxGuidForIFxFeatExtLibUtil());
  for (const UloRef<QNxFeature>& one : FeaturesOf(feature)) {
    if (kinds) kinds->ConsumedNodes(one, consumed);
  }
  // A second pass, because a later feature can use up the body of an earlier one. If one feature
  // puts out B1 and B2 and the next uses up B1, the answer is B2 alone.
  for (const UloRef<QNxFeature>& one : FeaturesOf(feature)) {
    for (const UloRef<QNxBody>& body : one->GetOutputBodies()) {
      const auto isIn = [&](const auto& list) { return std::find(list.begin(), list.end(), body) != list.end(); };
      // A body that several features put out is listed once, at its first place.
      if (body && !isIn(bodies) && !isIn(consumed)) bodies.push_back(body);
    }
  }
  return bodies;
}

// The element itself, or what shows the features of a derived component, wherever in the browser that stands.
LHxEntry::Entries FeatureEntriesOf(KVxPartDoc* document, const UloRef<LHxEntry>& element) {
  const UloRef<QNxDerivedCollector> derived(element->Subject());
  if (!derived) return {element};
  LHxEntry::Entries entries;
  for (const UloRef<QNxNode>& child : derived->GetChildren()) {
    const UloRef<QNxDerivedOccDataCollector> occurrence(child);
    // An occurrence collector is replaced by its children; another child stands for itself.
    for (const UloRef<QNxNode>& node : occurrence ? occurrence->GetChildren() : QNxNodes{child}) {
      entries.push_back(document->GetEntryOf(node));
    }
  }
  return entries;
}
}  // namespace

KVxClientFeatureEntry::KVxClientFeatureEntry(const UloRef<LHxArrangement>& arrangement,
                                             const UloRef<QNxClientFeature>& feature)
    : KVxEntryFrame(arrangement, feature) {
  ObserveChildren();
}

KVxClientFeatureEntry::KVxClientFeatureEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxClientFeature>& feature,
                                             const UloRef<LHxEntry>& anchor, bool before)
    : KVxEntryFrame(parent, feature, anchor, before) {
  ObserveChildren();
}

// Their coming and going. An element of another client feature leaves that to its owner.
void KVxClientFeatureEntry::ObserveChildren() {
  if (!QNxClientFeature::OwnerOf(ClientFeature())) StartObservingEntry(this);
}

const ClientFeatureElementDef* KVxClientFeatureEntry::FindElementDef(const UloRef<QNxNode>& node) const {
  // Looks just in the map that FindElements built last, so a child added since then answers null.
  const auto found = elements_->find(node);
  return found == elements_->end() ? nullptr : &found->second;
}

void KVxClientFeatureEntry::FindElements() {
  Elements elements;
  for (const UloRef<QNxNode>& child : ClientFeature()->GetChildren()) {
    const auto attribute = child ? child->FindAttribute<QNxBrowserClientFeatureChildAttribute>() : nullptr;
    // A child without the attribute is not an element and gets no definition.
    if (attribute) elements.emplace(child, ClientFeatureElementDef(child, attribute));
  }
  // Replaces the whole map: definitions of nodes that have gone disappear, and pointers that
  // FindElementDef gave out before must not be used any more.
  elements_ = std::move(elements);
}

HWxResult KVxClientFeatureEntry::PostRestore(uint16_t stored) {
  HWX_TRY(PostRestoreBase<KVxEntryBase>());
  // Revision 0 did not store the map, so it is built from the node; from revision 1 on Fields has
  // read it.
  if (stored < 1 && ClientFeature()) FindElements();
  return {};
}

void KVxClientFeatureEntry::OnTouch(KVxEntryManager* manager, ETouchHint hint) {
  const UloRef<QNxClientFeature> feature = ClientFeature();
  if (!feature) return;
  if (!(hint & E_All)) return;
  // Done before the checks below, so that the map is current also in a flat pattern or without a
  // manager.
  FindElements();
  KVxPartDoc* document = KVxPartDoc::Of(feature);
  const bool isFlatPattern = document && document->IsFlatPatternDocument();
  if (!manager || isFlatPattern) return;
  // Once the row has been placed with its owner, it must not go below the bodies as well.
  if (KVx::PlaceWithClientFeature(manager, this, QNxClientFeature::OwnerOf(feature))) return;
  KVx::PlaceUnderBodies(manager, this, feature, BodiesOf(feature));
}

// An element leaves the lists of the bodies, and finds its place there again when it is released.
bool KVxClientFeatureEntry::OnEvent(const UloEvent* event) {
  // Any other kind of event leaves the child null and ends at the test below.
  const auto* change = dynamic_cast<const LHxChildEvent*>(event);
  const UloRef<KVxEntryBase> child(change ? change->GetChild() : nullptr);
  KVxPartDoc* document = KVxPartDoc::Of(child);
  const bool hasFeatures = UloRef<KVxFeatureEntry>(child) || UloRef<KVxClientFeatureEntry>(child) ||
                           UloRef<KVxDerivedPartEntry>(child) || UloRef<KVxDerivedAssemblyEntry>(child);
  if (!hasFeatures || !document) return false;
  const Entries entries = FeatureEntriesOf(document, child);
  KVxEntryManager* manager = document->GetEntryManager().Get();
  for (const UloRef<LHxEntry>& one : entries) {
    const UloRef<KVxEntryBase> entry(one);
    if (!entry) continue;
    if (event->Event() == LHxAddChildEvent::kCode) {
      KVx::LeaveBodies(manager, entry);
    } else {
      entry->Touch(manager, E_All);
    }
  }
  // Comes after the elements, since the place of this row follows from their bodies through
  // BodiesOf.
  Touch(manager, E_All);
  return false;
}

uint32_t KVxClientFeatureEntry::Icon(const LHxContext& context) const {
  bool visible = true;
  // An override of the design view picks the index here, dimmed if it hides the feature. The grey
  // state goes before it and is left to the frame.
  if (StateFlagIsSet(kGrey) || !HasDesignViewOverride(context, visible)) return KVxEntryFrame::Icon(context);
  return KVxEntryIconMapper::GetIconIndex(GetIconGuid(), !visible);
}

std::wstring KVxClientFeatureEntry::IconTooltip(const LHxContext& context) const {
  const UloRef<QNxClientFeature> feature = ClientFeature();
  IFxInterfaceSet* interfaces = feature && !feature->GetClientId().empty() ? Ulo::InterfaceSet(this) : nullptr;
  // Called for its effect alone: the document brings the message about the missing add-in up to
  // date before the frame makes the tooltip. A feature without a client id skips this.
  if (auto* document = interfaces ? interfaces->Find<IFxDocument>(HWxGuidForIFxDocument()) : nullptr) {
    document->UpdateClientFeatureMissingAddInMessage(this, feature->GetFeatureType(), feature->GetClientId());
  }
  return KVxEntryFrame::IconTooltip(context);
}

bool KVxClientFeatureEntry::ShouldDisplay(const LHxContext& context) const {
  const UloRef<QNxClientFeature> feature = ClientFeature();
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(this);
  // The same rule as in KVxMeshEntryBase: mesh rows do not appear in a 3D print document.
  if (feature && feature->IsSTLMeshFeature() && document && document->Is3DPrintDoc()) return false;
  return KVxEntryFrame::ShouldDisplay(context);
}

bool KVxClientFeatureEntry::CanExpand(const LHxContext& context) const {
  const Entries& children = Children(context);
  // One visible child is enough. A child without a definition counts as visible, one without a
  // node does not.
  return std::any_of(children.begin(), children.end(), [this](const UloRef<LHxEntry>& child) {
    const ClientFeatureElementDef* element = FindElementDef(UloRef<QNxNode>(child->Subject()));
    return child->Subject() && (!element || element->IsVisible());
  });
}

void KVxClientFeatureEntry::CreateModifiers(const LHxContext& context) const { new KVxClientFeatureModifier(context); }
