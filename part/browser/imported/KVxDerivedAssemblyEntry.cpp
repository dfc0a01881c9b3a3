/*
 * Provides the browser rows for a derived assembly, for the features that bring its occurrences in
 * and for the data derived from an occurrence. On a touch, the two kinds of occurrence row turn
 * the state of the feature's output body into the kInvisible flag, and drawing reads that flag to
 * choose grey. A feature row is also placed below the body it makes, unless the assembly joins
 * everything into a composite or one body. Icons are remembered, so that a row can still be drawn
 * while its node is not loaded.
 */
#include "browser/imported/KVxDerivedAssemblyEntry.h"

#include "Main/Document/KVxPartDoc.h"
#include "browser/KVxBrowserContext.h"
#include "browser/model/KVxBodyMakers.h"
#include "browser/model/KVxBodyView.h"
#include "gz/SVxDocUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxOccurrence.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxDerivedAssemblyEntry)
ULO_REGISTER(KVxDerivedOccFeatureEntry)
ULO_REGISTER(KVxDerivedOccurrenceDataEntry)

namespace {
// An assembly without a copier counts as not including bodies.
bool IncludesBodies(const QNxDerivedAssembly& assembly) {
  const UloRef<QNxDerivedCopier> copier = assembly.GetDerivedCopier();
  return copier && copier->IncludesBodies();
}

// The bodies below which the feature stands. A composite, or one body for all, is no body of an occurrence.
std::vector<UloRef<QNxBody>> BodiesOf(const QNxDerivedOccFeature& feature, const QNxDerivedAssembly& assembly) {
  const UloRef<QNxBody> body = feature.GetOutputBody();
  if (!body) return {};
  // The assembly's flags are consulted only for a full body node; a reduced memory one keeps its
  // own body whatever they say.
  if (!feature.GetOccCollector()->IsReducedMemoryBodyNode()) {
    if (assembly.IsDerivedFlagOn(QNxDerivedCollector::kComposite)) return {};
    // With kOneBody set and a copier that includes no bodies, the feature normally gets an empty
    // list. If its Boolean operation failed, its body was not merged and it is listed below that
    // one after all. With a copier that includes bodies, kOneBody has no effect.
    const bool isOneBody = assembly.IsDerivedFlagOn(QNxDerivedCollector::kOneBody) && !IncludesBodies(assembly);
    if (isOneBody && !feature.IsFailedBooleanOperation()) return {};
  }
  return {body};
}
}  // namespace

HWxResult KVxDerivedAssemblyEntry::Activate(const LHxContext& context) {
  KVx::ActivateByClient(*this, context);
  return {};
}

SmartPtr<HWxSelection> KVxDerivedAssemblyEntry::BuildSelection(const LHxContext& context) const {
  return KVx::SelectByClient(*this, context);
}

COLORREF KVxDerivedOccEntryBase::ForegroundColor(const LHxContext& context) const {
  // kNormalColor overrules the grey of a body that is not seen.
  const bool isGrey = StateFlagIsSet(kInvisible) && !StateFlagIsSet(kNormalColor);
  return isGrey ? GetSysColor(COLOR_GRAYTEXT) : KVxDerivedItemEntry::ForegroundColor(context);
}

void KVxDerivedOccEntryBase::FollowBodyOf(const UloRef<QNxDerivedOccFeature>& feature) {
  const UloRef<QNxBody> body = feature ? feature->GetOutputBody() : nullptr;
  // Without a feature or a body the flag is left alone, so the row keeps the colour it had after
  // the last successful touch.
  if (!body) return;
  // A body that is still marked visible makes the row grey as well once it is consumed.
  SetStateFlag(kInvisible, !body->IsVisible() || KVx::IsConsumed(KVx::PartWithBodies(*this, feature), body));
}

KVxDerivedOccFeatureEntry::KVxDerivedOccFeatureEntry(const UloRef<LHxArrangement>& arrangement,
                                                     const UloRef<QNxDerivedOccFeature>& feature)
    : KVxEntryFrame(arrangement, feature) {
  Begin(feature);
}

KVxDerivedOccFeatureEntry::KVxDerivedOccFeatureEntry(const UloRef<LHxEntry>& parent,
                                                     const UloRef<QNxDerivedOccFeature>& feature,
                                                     const UloRef<LHxEntry>& anchor, bool before)
    : KVxEntryFrame(parent, feature, anchor, before) {
  Begin(feature);
}

// Calls a feature that joins or cuts after the file of its component, until it is touched.
void KVxDerivedOccFeatureEntry::Begin(const UloRef<QNxDerivedOccFeature>& feature) {
  // Features of other kinds get no text here. For a Boolean one without an occurrence, or whose
  // component has no database, the text is set to empty.
  if (!feature || feature->GetTemplateGUID() != QNxDerivedOccBoolean::g_guid) return;
  const UloRef<QNxOccurrence> occurrence = feature->GetOcc();
  const UloDatabase* file = Ulo::DatabaseOf(occurrence ? occurrence->GetComponent() : nullptr);
  Text(file ? file->PathLocation().DisplayName(true, -1) : std::wstring());
}

SmartPtr<HWxSelection> KVxDerivedOccFeatureEntry::BuildSelection(const LHxContext& context) const {
  return KVx::SelectByClient(*this, context);
}

// The icon by the state of the component; in any other state the one that it had.
const HWxGUID& KVxDerivedOccFeatureEntry::GetIconGuid() const {
  // Asking for an icon does not read the node in; until it is loaded the remembered key is used.
  if (!Subject().IsLoaded()) return iconKey_;
  switch (Node()->GetState()) {
    case QNxDerivedOccFeature::kNone:
      // An unspecified feature borrows the key of the data row, so that both show the same icon.
      iconKey_ = KVxIconKeys<KVxDerivedOccurrenceDataEntry>::guidDerivedOccUnSpecified;
      break;
    case QNxDerivedOccFeature::kJoin:
      iconKey_ = guidDerivedOccJoin;
      break;
    case QNxDerivedOccFeature::kCut:
      iconKey_ = guidDerivedOccCut;
      break;
    case QNxDerivedOccFeature::kBoundingBox:
      iconKey_ = guidDerivedOccBBox;
      break;
    case QNxDerivedOccFeature::kIntersect:
      iconKey_ = guidDerivedOccIntersect;
      break;
  }
  return iconKey_;
}

void KVxDerivedOccFeatureEntry::OnTouch(KVxEntryManager* manager, ETouchHint hint) {
  const UloRef<QNxDerivedOccFeature> feature = Node();
  if (!feature) return;
  // Moving the row takes a full touch, a manager and a feature in a folded part. The colour below
  // is brought up to date on any touch.
  if ((hint & E_All) && manager && KVx::IsInFoldedPart(feature)) PlaceUnderBodyEntry(manager);
  if (manager) KVx::PartKindMayChange(manager, SVxDocUtil::DocumentOf(this), E_All);
  FollowBodyOf(feature);
  // This is the one state in which a data row follows the feature's body too, so the change is
  // announced on the collector and not on the feature.
  if (feature->GetOutputBody() && feature->GetState() == QNxDerivedOccFeature::kNone) {
    QNxNodeEvent::Raise(feature->GetOccCollector(), QNx::kOccurrenceChanged);
  }
}

void KVxDerivedOccFeatureEntry::PlaceUnderBodyEntry(KVxEntryManager* manager) {
  const UloRef<QNxDerivedOccFeature> feature = Node();
  const UloRef<QNxDerivedAssembly> assembly = feature->GetDA();
  // A row whose assembly is missing or belongs to a client feature stays where it is. Otherwise
  // the list of bodies is handed over even when it is empty, as it is for a composite.
  if (!assembly || QNxClientFeature::OwnerOf(assembly)) return;
  KVx::PlaceUnderBodies(manager, this, feature, BodiesOf(*feature, *assembly));
}

SmartPtr<HWxSelection> KVxDerivedOccurrenceDataEntry::BuildSelection(const LHxContext& context) const {
  const UloRef<QNxDerivedOccDataCollector> data = Node();
  // Only a reduced memory node that has a feature can be selected through this row; any other
  // gives an empty selection. Testing for loaded comes first, so that the node is not used before
  // it has been read.
  const bool isPicked = data.IsLoaded() && data->IsReducedMemoryBodyNode() && data->GetDerivedOccFeature();
  return isPicked ? KVx::SelectByClient(*this, context) : SmartPtr<HWxSelection>();
}

const HWxGUID& KVxDerivedOccurrenceDataEntry::GetIconGuid() const {
  const UloRef<QNxDerivedOccDataCollector> data = Node();
  const UloRef<QNxDerivedAssembly> assembly = data.IsLoaded() ? data->GetDA() : nullptr;
  if (!assembly) return iconKey_;
  // Follows the same rule as BodiesOf. A composite, or one body from a copier that includes none,
  // leaves the occurrence without a body of its own and gives the no-body icon. A reduced memory
  // node has its own body and keeps the unspecified icon.
  const bool isJoined = assembly->IsDerivedFlagOn(QNxDerivedCollector::kComposite) ||
                        (assembly->IsDerivedFlagOn(QNxDerivedCollector::kOneBody) && !IncludesBodies(*assembly));
  iconKey_ = isJoined && !data->IsReducedMemoryBodyNode() ? KVxIconKeys<KVxDerivedOccFeatureEntry>::guidDerivedOccNoBody
                                                          : guidDerivedOccUnSpecified;
  return iconKey_;
}

void KVxDerivedOccurrenceDataEntry::OnTouch(KVxEntryManager*, ETouchHint) {
  const UloRef<QNxDerivedOccDataCollector> data = Node();
  const UloRef<QNxDerivedOccFeature> feature = data ? data->GetDerivedOccFeature() : nullptr;
  // In other states, such as join or cut, the flag is not updated from here, and the row keeps its
  // colour.
  if (feature && feature->GetState() == QNxDerivedOccFeature::kNone) FollowBodyOf(feature);
}
