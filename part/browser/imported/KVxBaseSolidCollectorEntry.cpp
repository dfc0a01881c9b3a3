/*
 * Shows an imported solid in the browser and keeps its colour, icons, tooltip and error rows in
 * line with the body. A touch refreshes the state flags and the error rows; a full touch with a
 * manager also rebuilds the error rows and puts this entry in the place of the feature's own one.
 * The flag for a good body works as a cache between touching and drawing: while it is set, the
 * check results are not fetched again, until the error rows are rebuilt. Colour and icon work out
 * visibility afresh instead of reading the flag that the touch stored.
 */
#include "browser/imported/KVxBaseSolidCollectorEntry.h"

#include <algorithm>

#include "Main/EditModes/KVxSurfaceRepairCtx.h"
#include "browser/features/KVxFeatureEntry.h"
#include "browser/model/ErrorEntry.h"
#include "browser/model/KVxBodyMakers.h"
#include "browser/model/KVxBodyView.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "lh/KVxEntryManager.h"
#include "lh/YLxBrowserIcons.h"
#include "others/ifx/IFxAssemblyUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxOccurrence.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxValueState.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloStream.h"
#include "yl/browser/YLxDesignViewUtil.h"

ULO_REGISTER(KVxBaseSolidCollectorEntry)

namespace {
bool IsBase(const UloRef<QNxFeature>& feature) { return feature && feature->GetTemplateGUID() == QNxBase::g_guid; }

// Whether a body is seen in the document whose window shows the entry. What has no graphics yet counts as seen.
bool IsSeen(GZxSceneDoc* document, const UloRef<QNxBody>& body) {
  // Visibility is asked of the topmost document, with the occurrence path of the entry's own
  // document, because the design view that counts is the one active at the top. Without the
  // assembly interface the path stays empty.
  GZxSceneDoc* top = document ? SVxDocUtil::GetTopMostDocument(document) : nullptr;
  if (!top || !TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body)) return true;
  QNxPassiveOccPath occurrence;
  auto* assemblies = Ulo::StaticInterfaceSet()->Find<IFxAssemblyUtil>(HWxGuidForIFxAssemblyUtil());
  if (assemblies) assemblies->GetOccurrencePath(document, occurrence);
  const UloRef<GZxDesignViewManager> views = top->GetDesignViewMgr();
  return YLxDesignViewUtil::IsEntityVisible(top, occurrence, body, views ? views->GetActiveDesignView(false) : nullptr);
}
}  // namespace

UloRef<QNxFeature> KVxBaseSolidCollectorEntry::Feature() const { return Node() ? Node()->GetFeature() : nullptr; }

// Needs a feature that is not null, which OnTouch makes sure of before MoveUnderBodies asks. A
// feature owned by a client feature is refused even when a base solid collector holds it.
bool KVxBaseSolidCollectorEntry::StandsFor(const UloRef<QNxFeature>& feature) {
  const auto collected = feature->FindAttribute<QNxBrowserCollectorChildAttribute>();
  return collected && UloRef<QNxBaseSolidCollector>(collected->GetParent()) && !QNxClientFeature::OwnerOf(feature);
}

UloRef<QNxImportFileObjectCollector> KVxBaseSolidCollectorEntry::File() const {
  return UloRef<QNxImportFileObjectCollector>(QNxBrowserUtil::GetBrowserParent(Node()));
}

bool KVxBaseSolidCollectorEntry::HasVisibleBody() const {
  const UloRef<QNxFeature> feature = Feature();
  if (!feature) return false;
  const std::vector<UloRef<QNxBody>>& bodies = feature->GetOutputBodies();
  const UloRef<QNxPart> part = KVx::PartWithBodies(*this, feature);
  // One visible body is enough. Of two bodies, one consumed and one seen give true, while two
  // consumed ones give false. A feature without bodies, or with a null body in its list, counts as
  // visible, so the row is not greyed for lack of data; a missing feature counts as not visible.
  return bodies.empty() || std::any_of(bodies.begin(), bodies.end(), [&](const UloRef<QNxBody>& body) {
           return !body || (!KVx::IsConsumed(part, body) && IsSeen(SVxDocUtil::DocumentOf(this), body));
         });
}

COLORREF KVxBaseSolidCollectorEntry::ForegroundColor(const LHxContext& context) const {
  // kNormalColor is tested first, so a row with that flag is never greyed here and its bodies are
  // not examined.
  const bool hidden = !StateFlagIsSet(kNormalColor) && !HasVisibleBody();
  return hidden ? GetSysColor(COLOR_GRAYTEXT) : KVxEntryFrame::ForegroundColor(context);
}

uint32_t KVxBaseSolidCollectorEntry::Icon(const LHxContext& context) const {
  if (StateFlagIsSet(kDimmed)) return KVxEntryFrame::Icon(context);
  return KVxEntryIconMapper::GetIconIndex(GetIconGuid(), !HasVisibleBody());
}

std::wstring KVxBaseSolidCollectorEntry::Text(const LHxContext& context) const {
  return KVxEntryFrame::Text(context) + KVx::SuppressionMark(*this);
}

std::wstring KVxBaseSolidCollectorEntry::IconTooltip(const LHxContext& context) const {
  std::wstring tooltip = KVxEntryFrame::IconTooltip(context);
  // The second part of the tooltip needs the import file as well as the feature. The line break is
  // added only when there is text before it, so the tooltip does not begin with an empty line.
  if (!File() || !Feature()) return tooltip;
  if (!tooltip.empty()) tooltip += L"\n";
  return tooltip + KVxFeatureEntry::GetIFOTooltip(Feature(), File(), UloRef<KVxEntryBase>(this));
}

UloRef<QNxBodyInfoAttr> KVxBaseSolidCollectorEntry::BodyInfo() const {
  const UloRef<QNxBody> body = IsBase(Feature()) ? Feature()->GetOutputBody() : nullptr;
  return body ? body->FindAttribute<QNxBodyInfoAttr>() : nullptr;
}

void KVxBaseSolidCollectorEntry::FollowBodyInfo(const UloRef<QNxBodyInfoAttr>& info) {
  // A sick body outranks a doubtful one: when both are reported, E_BadBody is set and kWarning is
  // not. E_GoodBody is set only when neither is. The callers test info for null beforehand.
  const bool bad = info->IsSickBody(), doubtful = info->IsInfoOn(QNxBodyInfoAttr::kWarning);
  SetStateFlag(E_GoodBody, !bad && !doubtful);
  if (bad || doubtful) SetStateFlag(bad ? uint32_t{E_BadBody} : uint32_t{kWarning});
}

// A body that was found to be good stays so until its faults are listed anew.
UloRef<QNxBodyInfoAttr> KVxBaseSolidCollectorEntry::LookAtBody() {
  // A null result has two meanings, a body already marked good or one without check results.
  // StateIcon tells them apart by asking for E_GoodBody after the call.
  const UloRef<QNxBodyInfoAttr> info = StateFlagIsSet(E_GoodBody) ? nullptr : BodyInfo();
  if (info) FollowBodyInfo(info);
  return info;
}

uint32_t KVxBaseSolidCollectorEntry::StateIcon(const LHxContext& context) const {
  using namespace YLxBrowserUtil;
  if (KVxSurfaceRepairCtx::IsMarked(*this)) return ViewRepActiveIcon();
  // Drawing is const, but it refreshes the flags, so it goes through a reference to this same
  // entry that allows changes.
  const UloRef<KVxBaseSolidCollectorEntry> self(this);
  self->UpdateNodeState(Node());
  const UloRef<QNxBodyInfoAttr> info = self->LookAtBody();
  // Must come before info is examined. The first look at a good body sets the flag and still
  // returns its info; without this test first, the last line would give that body the warning
  // icon.
  if (StateFlagIsSet(E_GoodBody)) return GreenCheckIcon();
  if (!info) return KVxEntryFrame::StateIcon(context);
  // Info that gets this far is sick or doubtful, since a good body has already returned, so two
  // icons are enough.
  return info->IsSickBody() ? SanityErrorIcon() : WarningIcon();
}

void KVxBaseSolidCollectorEntry::OnTouch(KVxEntryManager* manager, ETouchHint hint) {
  const UloRef<QNxFeature> feature = Feature();
  if (!feature) return;
  // kFacts lists E_BodiesHidden under dimmedBy, so this flag has a part in whether the row is
  // dimmed.
  SetStateFlag(E_BodiesHidden, !HasVisibleBody());
  (void)LookAtBody();  // while the change can be undone, not when the row is drawn
  TouchErrorChildren();
  // Rebuilding the error rows and moving the entry both work through the manager. Without one, the
  // touch ends with the flags, the names of the error rows and the imported file.
  if (manager && (hint & E_All)) {
    UpdateErrorEntries(manager);
    MoveUnderBodies(manager);
  }
  KVx::TouchImportedFile(manager, feature);
}

void KVxBaseSolidCollectorEntry::TouchErrorChildren() const {
  const UloRef<QNxFeature> feature = Feature();
  if (!IsBase(feature)) return;
  const UloRef<QNxBool> checked = feature->State<QNxBool>(QNxBase::kChecked);
  // Error rows are touched for a solid from an import file, or for one whose kChecked parameter
  // exists and is true.
  if (!File() && !(checked && checked->GetValue())) return;
  for (const UloRef<LHxEntry>& child : KVx::GetEntryChildren(this)) {
    const UloRef<ErrorEntry> group(child);
    // The cast yields null for children that are no error group, and those are passed over.
    if (!group) continue;
    group->Touch(nullptr, E_Name);
    for (const UloRef<LHxEntry>& record : KVx::GetEntryChildren(group)) {
      if (const UloRef<ErrorRecordEntry> entry(record); entry) entry->Touch(nullptr, E_Name);
    }
  }
}

void KVxBaseSolidCollectorEntry::UpdateErrorEntries(KVxEntryManager* manager) {
  if (!IsBase(Feature()) || !File()) return;
  // Reads the results directly and not through LookAtBody, which returns nothing for a body marked
  // good. Otherwise a body that has since turned bad would keep its green check.
  if (const UloRef<QNxBodyInfoAttr> info = BodyInfo()) FollowBodyInfo(info);
  const Entries children = KVx::GetEntryChildren(this);
  ErrorEntry::BuildErrorEntries(manager, Feature(), this, File(), children);
}

// Takes the place of the feature's entry, which may be in the middle of a touch: it goes when that is over.
void KVxBaseSolidCollectorEntry::MoveUnderBodies(KVxEntryManager* manager) {
  const UloRef<QNxFeature> feature = Feature();
  if (!StandsFor(feature)) return;
  std::vector<KVxEntryBase*> entries;
  manager->FindBrowserEntry({feature}, entries);
  // Goes on only when exactly one entry is found for the feature. With none there is nothing to
  // replace, and with several they are all left where they are.
  if (entries.size() != 1) return;
  const UloRef<KVxEntryBase> former(entries.front());
  // The former entry is taken from the bodies and from the mapping while it still exists, and the
  // reference held here keeps it at hand through these steps. Only then does this entry take over
  // the place.
  KVx::LeaveBodies(manager, former);
  manager->RemoveEntryMapping(former);
  former->DeleteViaNotification();
  KVx::PlaceUnderBodies(manager, this, Node(), feature->GetOutputBodies());
}
