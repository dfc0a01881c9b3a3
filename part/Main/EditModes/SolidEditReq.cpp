/*
 * Starts and ends the editing of a base feature in place. Starting finds or makes the feature's
 * collector, rolls the part back to it and attaches the feature to the solid context. Ending
 * detaches the context, updates the whole part and rolls back once more if another edit is still
 * open. Both requests work on the same context of the document, which carries the feature from one
 * to the other.
 */
#include "Main/EditModes/SolidEditReq.h"

#include "Main/Document/KVxPartDoc.h"
#include "Main/EditModes/KVxSolidEditCtx.h"
#include "hwx/HWxGuidForIFx.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/feature/IFxFeatExtLibUtil.h"
#include "qn/feature/QNxBaseFeatUtil.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxEntityCopy.h"
#include "qn/part/QNxFormInWork.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/TransUtil.h"
#include "yl/YLxRequestUtil.h"
#include "zo/entities/Bodies.h"

namespace {
constexpr HWxSource Fail{"Request/SolidEditReq"};
constexpr uint32_t kCannotEdit = 0xE04B5DFF;

// The collector of another base feature is not that of this one.
bool IsNoBaseFeature(const UloRef<QNxNode>&, const UloRef<QNxNode>& user) {
  // Without the library interface no feature can be told to be a base feature, so the answer is
  // true for all.
  auto* kinds = FindInterface<IFxFeatExtLibUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxFeatExtLibUtil());
  const UloRef<QNxFeature> feature(user);
  return !feature || !kinds || !kinds->IsBaseFeature(feature);
}

// Whether a solid can be edited: what follows its source would lose the edit with the next update, and a composite is
// no single body.
bool CanBeEdited(const UloRef<QNxFeature>& feature) {
  if (feature->GetTemplateGUID() != QNxBase::g_guid) return false;
  const UloRef<QNxMultiBody> several(feature->State<QNxBody>(QNxBase::kInput));
  // A multi-body of another type is not taken for a composite and can be edited.
  const bool isComposite = several && several->GetType() == OWx::eSurface;
  const bool isLinked =
      TransUtil::IsAssociativeImported(feature) || feature->FindAttribute<QNxAssociativeFeatureAttr>();
  return !isComposite && !isLinked;
}
}  // namespace

const RequestFacts KVxSolidEditRequest::facts{{Fail}, L"Edit Solid", 0x604B5D4C, kCannotEdit};
const RequestFacts KVxEndSolidEditRequest::facts{{Fail}, L"End Solid Edit", 0x604B5D4D, kCannotEdit};

HWxResult KVxSolidEditRequest::_Execute(GZxSceneDoc* document) {
  // A request without a feature succeeds and does nothing.
  if (!node_) return {};
  const UloRef<QNxPart> part = QNxFormInWork::Of(node_);
  auto* context = dynamic_cast<KVxSolidEditCtx*>(document->GetSolidEditCtx(true));
  // Tested before the feature or the part is touched, so a refusal with 111 changes neither.
  if (!part || !context || !CanBeEdited(node_)) return Fail(kCannotEdit, 111);

  UloRef<QNxNode> collector;
  node_->GetFragment()->GetFirstTypeSuccessor(node_, QNxBaseSolidCollector::Meta(), collector, &IsNoBaseFeature);
  QNxBaseFeatUtil::SetRMMMode(node_, false, true);
  // A feature edited for the first time has no collector yet. The part is then rolled to the
  // feature itself, and the collector made below becomes the roll point.
  const UloRef<QNxNode> place = collector ? collector : UloRef<QNxNode>(node_);
  UloRef<KVxPartNode> rolled;
  const UloRef<QNxBody> body = node_->State<QNxBody>(QNxBase::kResult);
  if (!Roll(part, place, {body}, rolled).IsOk()) return Fail(kCannotEdit, 112);
  if (!collector) {
    collector = QNxBaseSolidCollector::MakeFor(node_);
    YLxRequestUtil::RegisterRefs({collector});
  }
  part->SetRollPoint(collector);
  const UloRef<QNxFeature> before = context->GetFeature();
  // One edit can follow another without an end in between: going from A to B marks A as edited, so
  // that it is computed again.
  if (before && before != node_) before->MarkEdited(true);  // its faces no longer stay apart
  // Attached only after the roll has succeeded; if it fails, the context keeps the feature that it
  // had.
  context->Attach(node_);
  // No other body: it would keep its faces apart until it is computed anew.
  if (rolled && body) zox::add_no_merge_attributes(body->GetModelerBody());
  return {};
}

HWxResult KVxEndSolidEditRequest::_Execute(GZxSceneDoc* document) {
  auto* context = dynamic_cast<KVxSolidEditCtx*>(document->GetSolidEditCtx(true));
  // A freeform edit is not ended here. It was switched on through SetVornhalEdit, and the command
  // that did so has to switch it off.
  if (!context || context->IsVornhalEdit()) return {};
  const UloRef<QNxPart> part = Leave(*context);
  QNxBaseFeatUtil::SetRMMForAllBaseFeatures(part, true, true);
  if (!part) return {};
  HWxResult updated = UpdateWhole(part);
  // Done even when the update gives a warning, so that sick features don't keep an open repair
  // from getting its rolled-back part again.
  Resume(document);
  return updated;
}
