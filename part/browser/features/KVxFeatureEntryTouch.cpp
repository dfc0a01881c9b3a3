/*
 * Refreshes a feature's row in the browser after a change: its icon key, names, state flags and
 * place in the tree of entries. Touch drives the work. It updates the entry's own fields and
 * flags, then tells others that depend on the feature, and on a full update it reaches
 * UpdateBodyEntries. There the entry lets go of the bodies below it, is put below the bodies that
 * the feature makes or changes, and last takes the used-up bodies below itself. That order matters
 * because a body can change sides between two updates.
 */
#include <algorithm>

#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Document/KVxPartDoc.h"
#include "browser/features/KVxFeatureEntry.h"
#include "browser/model/ErrorEntry.h"
#include "browser/model/KVxBodyEntry.h"
#include "browser/model/KVxBodyMakers.h"
#include "browser/model/KVxBodyView.h"
#include "gz/GZxPreferences.h"
#include "gz/SVxDocUtil.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxStringResource.h"
#include "lh/KVxEntryManager.h"
#include "lh/KVxRowPlaces.h"
#include "others/ifx/IFxDerivedPartUtil.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/IFxFeatExtLibUtil.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxPart.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/YLxUtil.h"
#include "yl/browser/JUxIFxBrowserUtil.h"

namespace {
using Bodies = std::vector<UloRef<QNxBody>>;

// Looks up an interface in the set of the whole process. It can be missing, so every caller here
// tests the pointer before using it.
template <class Interface>
Interface* OfProcess(const HWxGUID& guid) {
  return Ulo::StaticInterfaceSet()->Find<Interface>(guid);
}
IFxFeatExtLibUtil* Kinds() { return OfProcess<IFxFeatExtLibUtil>(HWxGuidForIFxFeatExtLibUtil()); }

// Compares the feature's template with a short list; one match is enough.
bool IsMadeFrom(const UloRef<QNxFeature>& feature, std::initializer_list<HWxGUID> templates) {
  return std::find(templates.begin(), templates.end(), feature->GetTemplateGUID()) != templates.end();
}

// A sketch that follows others changes nothing about a feature that ends at an object of its own.
bool IsAdaptive(const UloRef<QNxFeature>& feature) {
  constexpr size_t kEnd = 8;  // state of an extrusion or revolution
  if (feature->IsAdaptive()) return true;
  // State 8 is read for these two templates alone, because the && stops earlier for others. An
  // extrusion with an adaptive sketch and state 8 set gives false unless the feature itself is
  // adaptive; a feature of another template with such a sketch gives true.
  const bool bounded = IsMadeFrom(feature, {QNxExtrusion::g_guid, QNxRevolution::g_guid}) && feature->GetStates()[kEnd];
  return feature->IsSketchAdaptive() && !bounded;
}

// True for one of the two initializers as soon as any of its states holds a QNxMultiBody.
// UpdateBodyEntries then returns before it moves anything, so the entry stays where it is.
bool InitialisesComposite(const UloRef<QNxFeature>& feature) {
  if (!IsMadeFrom(feature, {QNxSurfaceBodyInitializer::g_guid, QNxCompositeBodyInitializer::g_guid})) return false;
  const QNxStates states = feature->GetStates();
  return std::any_of(states.begin(), states.end(),
                     [](const UloRef<QNxState>& state) { return static_cast<bool>(UloRef<QNxMultiBody>(state)); });
}

// The client feature that has the feature among its elements, or the derived component which collects it. Other groups
// of features stand below bodies themselves.
UloRef<QNxClientFeature> ClientFeatureOf(const UloRef<QNxFeature>& feature) {
  const auto collected = feature->FindAttribute<QNxBrowserCollectorChildAttribute>();
  UloRef<QNxNode> above = collected ? collected->GetParent() : nullptr;
  if (UloRef<QNxDerivedBodyCollector>(above) || UloRef<QNxDerivedOccDataCollector>(above)) {
    above = QNxBrowserUtil::GetBrowserParent(above);
  }
  // For the two inner collectors, above has been moved up to their browser parent. Only when that
  // leads to a QNxDerivedCollector is its owner asked for; in all other cases the question is
  // about the feature itself.
  return QNxClientFeature::OwnerOf(UloRef<QNxDerivedCollector>(above) ? above : UloRef<QNxNode>(feature));
}

// A fillet or chamfer also shows below bodies that it changes through the features that add to them.
Bodies StaticBodiesOf(const UloRef<QNxFeature>& feature, const Bodies& listed) {
  IFxFeatExtLibUtil* kinds = Kinds();
  const bool blends = kinds && (kinds->IsOfKind(HWxUtil::LoadHWxMessage(0x60040029), feature) ||
                                kinds->IsOfKind(HWxUtil::LoadHWxMessage(0x60040026), feature));
  const XTxBodyManager* manager = blends ? XTxPartResultUtil::GetBodyManager(Ulo::DatabaseOf(feature), true) : nullptr;
  const UloRef<QNxFragment> fragment = feature->GetFragment();
  // Features that are no fillet or chamfer end here as well, since the manager is not fetched for
  // them.
  if (!manager || !fragment) return {};
  const XTxBodyManager::Ids consumed = manager->GetConsumedBodies();
  Bodies found;
  for (const uint32_t id : manager->GetAffectedStaticBodies(feature->GetNodeId())) {
    const bool isListed =
        std::any_of(listed.begin(), listed.end(), [id](const auto& b) { return b && b->GetNodeId() == id; });
    // With 5 listed, 5, 7 and 9 affected and 9 consumed, only 7 goes on, and it is added if at
    // least one of its makers adds volume.
    if (isListed || std::find(consumed.begin(), consumed.end(), id) != consumed.end()) continue;
    bool adds = false;
    for (const uint32_t maker : manager->GetFeatures(id)) {
      // A maker or body that the fragment does not have empties the whole answer, even when other
      // bodies were found before it.
      if (!fragment->GetNode(maker)) return {};
      adds = adds || manager->IsAddsVolume(maker);
    }
    if (!adds) continue;
    found.emplace_back(fragment->GetNode(id));
    if (!found.back()) return {};
  }
  return found;
}
// Labels the bodies that a feature has made. On the flat pattern they have no rows, which give them their labels else.
void LabelBodies(const UloRef<QNxFeature>& feature) {
  KVxPartDoc* document = KVxPartDoc::Of(feature);
  // Without a part document the loop runs over an empty list, so document is not null inside it.
  for (const UloRef<QNxBody>& body : document ? QNxFeatureUtil::GetMadeBodies(feature) : Bodies()) {
    body->MakeDefaultBrowserLabel(document->GetModelingSettings());
  }
}
}  // namespace

// The hint decides how much is done. A hint of E_Name alone renews names and flags and tells
// others, but leaves the tree as it is. The base class comes last on each path and gives the
// result.
bool KVxFeatureEntry::Touch(KVxEntryManager* manager, ETouchHint hint, void* data) {
  const UloRef<QNxFeature> feature = Feature();
  if (!feature) return KVxEntryBase::Touch(manager, hint, data);
  // The icon key is cleared ahead of TellOthers, which asks for the group of the feature, and that
  // is told by the icon key. With the old key, a change from solid to surface would be missed
  // there.
  if (hint & (E_All | E_State)) {
    iconKey_ = HWxGUID();  // an edit may make a surface of a solid
    UpdateNodeState(feature);
  }
  if (hint & (E_All | E_Name)) {
    UpdateNodeName(feature);
    UpdateNodeInfo(feature);
  }
  UpdateFlags(feature);
  if (manager) TellOthers(manager, hint);
  // In a folded part the bodies are labelled and the tree is left alone; otherwise the tree is
  // worked on and the labels are left to the rows.
  if (manager && (hint & (E_All | E_State)) && !KVx::IsInFoldedPart(feature)) {
    LabelBodies(feature);
  } else if (manager && (hint & (E_All | E_State))) {
    // A change of state alone rebuilds the places only for features that show the bodies they work
    // on, or that are children of a partition feature. The counting of entities and the error
    // entries wait for a full update.
    if (hint & E_All) {
      UpdateEntityNumber();
      UpdateRepairEnvEntries(manager);
      UpdateBodyEntries(manager);
    } else if (IsDummyBodyNodeAffectFeature() || feature->FindAttribute<QNxPartitionFeatureChildAttr>()) {
      UpdateBodyEntries(manager);
    }
  }
  return KVxEntryBase::Touch(manager, hint, data);
}

// A null node, or one without the attribute, leaves the stored key as it was.
void KVxFeatureEntry::UpdateNodeInfo(const UloRef<QNxNode>& node) {
  const auto key = node ? node->FindAttribute<QNxInstanceKeyAttribute>() : nullptr;
  if (key) instanceKey_ = key->GetKeyValue();
}

void KVxFeatureEntry::UpdateFlags(const UloRef<QNxFeature>& feature) {
  SetStateFlag(E_Adaptive, IsAdaptive(feature));
  SetStateFlag(E_Shared, feature->IsShared());
  // The flag is judged anew only while there are output bodies; with none it keeps its last value.
  if (const Bodies& bodies = feature->GetOutputBodies(); !bodies.empty()) {
    SetStateFlag(E_BodiesHidden, KVx::AreHidden(Manager().Get(), KVx::PartWithBodies(*this, feature), bodies));
  }
  // A suppressed base feature is not examined, so its quality flags stay as they were.
  if (!StateFlagIsSet(kSuppressed) && IsMadeFrom(feature, {QNxBase::g_guid})) UpdateBaseFlags(feature);
  if (IsMadeFrom(feature, {QNxDerivedBodyCopier::g_guid, QNxWorkBodyInitializer::g_guid})) {
    auto* derived = OfProcess<IFxDerivedPartUtil>(HWxGuidForIFxDerivedPartUtil());
    if (derived && derived->HasBrokenLink(feature)) SetStateFlag(E_BrokenLink);
  }
  if (IsMadeFrom(feature, {QNxFillet::g_guid})) SetStateFlag(E_AllG2, QNxFilletUtil::IsFilletAllG2(feature));
  const auto step = feature->FindAttribute<QNxDirectFeatureChildAttr>();
  // The four flags below belong to a transformation that is a step of a direct edit. One call sets
  // at most one of them.
  if (!step || !IsMadeFrom(feature, {QNxTransformation::g_guid})) return;
  switch (step->GetKind()) {
    case QNxDirectFeatureChildAttr::kMoveBody:
      return SetStateFlag(E_MovesBody);
    case QNxDirectFeatureChildAttr::kRotateBody:
      return SetStateFlag(E_RotatesBody);
    case QNxDirectFeatureChildAttr::kSnapToBed:
      return SetStateFlag(E_SnapsBody);
    case QNxDirectFeatureChildAttr::kScaleBody:
      return SetStateFlag(E_ScalesBody);
  }
}

// Notes what is known of the quality of an imported body.
void KVxFeatureEntry::UpdateBaseFlags(const UloRef<QNxFeature>& feature) {
  // Cleared first, so that the flag is on at the end only if the good case below is reached.
  SetStateFlag(E_GoodBody, false);
  const UloRef<QNxBody> body = feature->State<QNxBody>(QNxBase::kResult);
  // An unhealthy feature is treated like one whose body has no info: nothing is known, and the
  // method ends.
  const auto info = body && feature->IsHealthy() ? body->FindAttribute<QNxBodyInfoAttr>() : nullptr;
  if (!info) return;
  if (info->IsSickBody()) return SetStateFlag(E_BadBody);
  if (!info->IsInfoOn(QNxBodyInfoAttr::kWarning)) return SetStateFlag(E_GoodBody);
  // A body with a warning counts as neither good nor bad; the general warning flag stands for it.
  SetStateFlag(E_BadBody, false);
  SetStateFlag(kWarning);
}

// The feature may have made a solid part one of surfaces, and an imported file shows the state of what is in it.
void KVxFeatureEntry::TellOthers(KVxEntryManager* manager, ETouchHint hint) {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(this);
  if (IsPartTypeAffectFeature()) KVx::PartKindMayChange(manager, document, hint);
  // The cast gives null for a missing document as well as for one of another kind, so one test
  // covers both.
  if (dynamic_cast<KVxPartDoc*>(document)) KVx::TouchImportedFile(manager, Feature());
}

void KVxFeatureEntry::UpdateEntityNumber() {
  const UloRef<QNxMultiBody> composite = Feature()->State<QNxMultiBody>(0);
  const bool isImported = IsMadeFrom(Feature(), {QNxBase::g_guid}) &&
                          UloRef<QNxImportFileObjectCollector>(QNxBrowserUtil::GetBrowserParent(Feature()));
  // Only an imported base feature with a composite in state 0 is counted; a composite of 12
  // wrappers stores 12. Others keep their value, which begins as kNotCounted.
  if (isImported && composite) entityNumber_ = static_cast<int32_t>(composite->GetWrappers().size());
}

void KVxFeatureEntry::UpdateRepairEnvEntries(KVxEntryManager* manager) {
  const UloRef<QNxImportFileObjectCollector> file(QNxBrowserUtil::GetBrowserParent(Feature()));
  // Error entries are built only for a base feature whose browser parent is the collector of an
  // imported file.
  if (!file || !IsMadeFrom(Feature(), {QNxBase::g_guid})) return;
  const Entries children = KVx::GetEntryChildren(this);
  ErrorEntry::BuildErrorEntries(manager, Feature(), this, file, children);
}

void KVxFeatureEntry::UpdateBodyEntries(KVxEntryManager* manager) {
  const UloRef<QNxFeature> feature = Feature();
  const bool extends = SVxUtil::GetPreferences()->GetPartPreferences().extendedNames;
  // Emptied when the preference is off, so that a name from an earlier update does not linger.
  extendedName_ = extends ? JUxFeatureAutonameUtil::Get()->GetExtendedName(feature) : std::wstring();
  if (const UloRef<QNxClientFeature> owner = ClientFeatureOf(feature)) {
    LeaveOwnBodies();  // first, for the client feature may now stand below a body that this element used up
    KVx::PlaceWithClientFeature(manager, this, owner);
    return ListBodies(manager, feature);
  }

  bool places = true;
  UloRef<QNxNode> above;
  auto* derived = OfProcess<IFxDerivedPartUtil>(HWxGuidForIFxDerivedPartUtil());
  if (derived && derived->IsDerived(feature)) {
    // This return and the two below it come before LeaveOwnBodies, so the bodies under the entry
    // are left untouched as well.
    if (derived->IsPlaced(feature)) return;
    places = derived->KeepsPlace(feature);
    above = QNxBrowserUtil::GetBrowserParent(feature);
    if (UloRef<QNxDerivedOccDataCollector>(above)) above = QNxBrowserUtil::GetBrowserParent(above);
    if (UloRef<QNxDerivedPart>(above) && QNxClientFeature::OwnerOf(above)) return;
  }
  if (InitialisesComposite(feature)) return;
  LeaveOwnBodies();  // first, for the feature may now change a body that it used up
  // The last argument is false only for a derived feature that does not keep its place and stands
  // in a derived part. ListFeature then takes the entry out of all its bodies instead of sparing
  // some.
  ListFeature(manager, feature, places, places || !UloRef<QNxDerivedPart>(above));
  ListBodies(manager, feature);
}

// Below the bodies that the feature makes or changes, at its place among the features of each.
void KVxFeatureEntry::ListFeature(KVxEntryManager* manager, const UloRef<QNxFeature>& feature, bool places,
                                  bool keeps) {
  Bodies bodies = feature->GetOutputBodies();
  const Bodies further = StaticBodiesOf(feature, bodies);
  bodies.insert(bodies.end(), further.begin(), further.end());
  std::erase_if(bodies, [](const UloRef<QNxBody>& body) { return !body; });  // lost by an edit while it was off
  // Collects the bodies that the entry has left. Those that get a row again are struck from the
  // list in the loop, and the rest are touched at the end, so that they too notice the change.
  BodyEntries left = LeaveBodies(StandInForBodies(manager, feature), keeps ? bodies : Bodies());

  const auto collected = feature->FindAttribute<QNxBrowserCollectorChildAttribute>();
  const UloRef<QNxNode> collector = collected ? collected->GetParent() : nullptr;
  const bool isStep = UloRef<QNxDirectFeature>(collector) || UloRef<QNxPartitionFeature>(collector);
  const bool isShown = !isStep && Kinds() && Kinds()->IsShownInBodyView(feature);
  for (const UloRef<QNxBody>& body : bodies) {
    const UloRef<KVxBodyEntry> entry = KVx::BodyEntryOf(manager, body, feature);
    if (!entry) break;
    const bool isListed = entry->AlreadyChild(this);
    // Nothing is to be done for a feature already in place, or for one that is not shown and has
    // no collector to show instead. A listed step goes on, because its own row must give way to
    // the collector's.
    if ((isListed && !isStep) || (!isShown && !collector)) continue;
    const UloRef<LHxEntry> shown =
        isShown ? UloRef<LHxEntry>(this) : UloRef<KVxEntryBase>(manager->FindBrowserEntry(collector));
    // The chronological id gives the row its place among the features of the body.
    if (places || !isShown) KVxRowPlaces::PutBelowBody(entry, shown, feature->GetChronoId());
    if (isListed && shown) entry->RemoveChild(this);  // from before it became a step
    entry->Touch(manager, E_All);
    std::erase(left, entry);
  }
  const UloRef<KVxEntryBase> whole(isStep ? manager->FindBrowserEntry(collector) : nullptr);
  // It stands below the bodies of all steps, and is grey when they are hidden.
  if (whole) whole->Touch(manager, ETouchHint{E_All | E_Own});
  for (const UloRef<KVxBodyEntry>& entry : left) {
    if (entry) entry->Touch(manager, E_All);
  }
}

// The flanges of sheet metal list their own features: with those the entry of the flange stands below the body.
UloRef<KVxEntryBase> KVxFeatureEntry::StandInForBodies(KVxEntryManager* manager, const UloRef<QNxFeature>& feature) {
  const UloRef<KVxEntryBase> self(this);
  if (!Parents().empty() ||
      !IsMadeFrom(feature, {DYxPlate::g_guid, DYxLoftedFlange::g_guid, DYxUnBend::g_guid, DYxRefold::g_guid})) {
    return self;
  }
  const auto collected = feature->FindAttribute<QNxBrowserCollectorChildAttribute>();
  UloRef<KVxEntryBase> above(collected ? manager->FindBrowserEntry(collected->GetParent()) : nullptr);
  auto* browser = FindInterface<IFxBrowserUtil>(Ulo::InterfaceSet(feature), HWxGuidForIFxBrowserUtil());
  if (!above && browser) {
    above = UloRef<KVxEntryBase>(browser->GetBrowserEntry(QNxBrowserUtil::GetBrowserParent(feature)));
  }
  return above ? above : self;
}

// Leaves all but a body in the list that it is the only child of. Answers those left.
KVxFeatureEntry::BodyEntries KVxFeatureEntry::LeaveBodies(const UloRef<KVxEntryBase>& entry, const Bodies& kept) {
  BodyEntries left;
  // A copy, since RemoveChild changes the parents during the loop. Say the entry stands below A as
  // its only child, below B with two others, and below C, and A and B are to be kept: A stays,
  // while C and B are left and answered in that order.
  const Entries parents = entry->Parents();
  for (auto parent = parents.rbegin(); parent != parents.rend(); ++parent) {
    const UloRef<KVxBodyEntry> body(*parent);
    if (!body) continue;
    const bool isKept = std::find(kept.begin(), kept.end(), body->Body()) != kept.end();
    if (isKept && KVx::GetEntryChildren(body).size() == 1) continue;
    body->RemoveChild(entry);
    left.push_back(body);
  }
  return left;
}

void KVxFeatureEntry::LeaveOwnBodies() {
  // Taken as a copy, because RemoveChild changes the list. Children of other kinds, such as error
  // entries, stay.
  const Entries children = KVx::GetEntryChildren(this);
  for (const UloRef<LHxEntry>& child : children) {
    if (UloRef<KVxBodyEntry>(child) || UloRef<KVxDummyBodyNodeEntry>(child)) RemoveChild(child);
  }
}

// Below the feature stand first the bodies that it uses up, and stand-ins for those that it works on.
void KVxFeatureEntry::ListBodies(KVxEntryManager* manager, const UloRef<QNxFeature>& feature) {
  const Entries& others = KVx::GetEntryChildren(this);
  // Noted before anything is added, as the anchor in front of which the used-up bodies are put.
  const UloRef<LHxEntry> next = others.empty() ? nullptr : others.front();
  IFxFeatExtLibUtil* kinds = Kinds();
  if (!kinds) return;
  Bodies affected, consumed;
  if (IsDummyBodyNodeAffectFeature()) kinds->AffectedNodes(feature, affected);
  for (const UloRef<QNxBody>& body : affected) {
    const auto standIn = KVxBodyEntry::GetDummyNode(KVx::FindBodyEntry(manager, body), this);
    if (standIn) standIn->Touch(manager, E_All);
  }
  kinds->ConsumedNodes(feature, consumed);
  for (const UloRef<QNxBody>& body : consumed) {
    const UloRef<KVxBodyEntry> entry = KVx::FindBodyEntry(manager, body);
    if (!entry) continue;
    entry->Touch(manager, E_All);
    // The folder is sought before AddChild gives the body another parent.
    if (const auto folder = KVx::FirstOf<KVxBodyFolderEntry>(entry->Parents())) folder->Touch(manager, E_Name);
    // Tested after the touch, which may change the flag.
    if (entry->StateFlagIsSet(KVxBodyEntry::E_Consumed)) AddChild(entry, next);
  }
}
