/*
 * Starts and ends the repair of an imported object's surfaces. Starting attaches the collector to
 * the repair context and rolls the part back to it with the results of its unsuppressed base
 * features. Ending detaches it, marks those base features for computing, updates the whole part
 * and returns to an edit that is still open.
 */
#include "Main/EditModes/SurfaceRepairReq.h"

#include "Main/Document/KVxPartDoc.h"
#include "Main/EditModes/KVxSurfaceRepairCtx.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/feature/QNxBaseFeatUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/part/QNxFormInWork.h"
#include "zo/entities/Bodies.h"

namespace {
constexpr HWxSource Fail{"Request/SurfaceRepairReq"};
constexpr uint32_t kCannotRepair = 0xE04B7A45;

// The feature makes its body anew from what was imported and repaired.
void ComputeAgain(const UloRef<QNxFeature>& feature) {
  const UloRef<QNxBody> result = feature->State<QNxBody>(QNxBase::kResult);
  // A multi-body keeps its modeler bodies; only a single body is emptied.
  if (result && !UloRef<QNxMultiBody>(result)) result->SetModelerBody(ZOxBODY(), true);
  feature->MarkEdited(true);
  const UloRef<QNxBody> input = feature->State<QNxBody>(QNxBase::kInput);
  // A feature without input gives an empty list, and no marks are removed.
  for (const ZOxBODY& body : input ? input->GetModelerBodies() : std::vector<ZOxBODY>()) {
    zox::remove_mark(body, zox::Mark::NamedInteger, L"BodyId");
  }
}
}  // namespace

const RequestFacts KVxSurfaceRepairRequest::facts{{Fail}, L"Repair Surface", 0x604B7A13, kCannotRepair};
const RequestFacts KVxEndSurfaceRepairRequest::facts{{Fail}, L"End Repair Surface", 0x604B7A14, kCannotRepair};

HWxResult KVxSurfaceRepairRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxPart> part = QNxFormInWork::Of(node_);
  auto* context = dynamic_cast<KVxSurfaceRepairCtx*>(document->GetSurfaceRepairCtx(true));
  if (!part || !context) return Fail(kCannotRepair, 111);
  QNxBaseFeatUtil::SetRMMForAllBaseFeatures(part, false, false);
  SetOfBodyRefs bodies;
  for (const UloRef<QNxFeature>& feature : node_->GetBaseFeatures()) {
    // Suppressed features are left out of the bodies to be edited.
    if (feature->IsUnsuppressed()) bodies.push_back(feature->State<QNxBody>(QNxBase::kResult));
  }
  context->Attach(node_);
  UloRef<KVxPartNode> rolled;
  if (!Roll(part, node_, bodies, rolled).IsOk()) {
    // The node was attached before the roll, so a failure has to take it off again. Detach also
    // runs OnDetach, which reverses the mode set for all base features above.
    context->Detach(false);
    return Fail(kCannotRepair, 112);
  }
  part->SetRollPoint(node_);
  const std::vector<ZOxBODY> shown = rolled ? rolled->GetModelerBodies() : std::vector<ZOxBODY>();
  if (!shown.empty()) zox::add_no_merge_attributes(shown.front());
  return {};
}

HWxResult KVxEndSurfaceRepairRequest::_Execute(GZxSceneDoc* document) {
  auto* context = dynamic_cast<KVxSurfaceRepairCtx*>(document->GetSurfaceRepairCtx(true));
  if (!context) return Fail(kCannotRepair, 121);
  // The collector and the state are read before Leave, which clears the node that both depend on.
  const UloRef<QNxImportFileObjectCollector> collector = context->GetIFOCollector();
  const bool wasOn = IsOn(context);
  const UloRef<QNxPart> part = Leave(*context);
  // A mode that was on but lost its collector still gets its update. Error 122 is for a call with
  // neither, or with no part; the context has been detached by then.
  if (!part || (!collector && !wasOn)) return Fail(kCannotRepair, 122);
  if (collector) {  // it may have been deleted meanwhile
    // Comes before UpdateWhole, which is to compute the features marked here.
    for (const UloRef<QNxFeature>& feature : collector->GetBaseFeatures()) ComputeAgain(feature);
  }
  HWxResult updated = UpdateWhole(part);
  Resume(document);
  return updated;
}
