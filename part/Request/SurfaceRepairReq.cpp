/*
 * Begins and ends the repair of surfaces that came from one file. Beginning collects the result
 * bodies of the base features that are on, attaches the collector to the repair context and rolls
 * the part back to it. Ending fetches the collector from that context, detaches it, makes each
 * base feature compute its body again and updates the part. The context is what links the two
 * requests, so ending fails when it holds no collector.
 */
#include "Request/SurfaceRepairReq.h"

#include "Main/KVxPartDoc.h"
#include "Main/KVxSurfaceRepairCtx.h"
#include "gz/GZxEditContext.h"
#include "qn/QNxBaseFeatUtil.h"
#include "qn/QNxFeature.h"
#include "qn/QNxMultiBody.h"
#include "qn/QNxPart.h"
#include "tq/KVxPartNode.h"
#include "yl/RollUtil.h"
#include "zo/Bodies.h"

namespace {
constexpr HWxSource Fail{"Request/SurfaceRepairReq"};
constexpr uint32_t kCannotRepair = 0xE04B7A45;

// The feature makes its body anew from what was imported and repaired.
void ComputeAgain(const UloRef<QNxFeature>& feature) {
  const UloRef<QNxBody> result = feature->State<QNxBody>(1);
  // State 1 is the result and state 0 the input. A single result body is emptied here, a
  // QNxMultiBody is not.
  if (result && !UloRef<QNxMultiBody>(result)) result->SetModelerBody(ZOxBODY(), true);
  feature->MarkEdited(true);
  const UloRef<QNxBody> input = feature->State<QNxBody>(0);
  for (const ZOxBODY& body : input ? input->GetModelerBodies() : std::vector<ZOxBODY>()) {
    zox::remove_mark(body, zox::Mark::NamedInteger, L"BodyId");
  }
}
}  // namespace

HWxResult KVxSurfaceRepairRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  if (!UloRef<QNxPart>(document->GetDesignUnit())) return Fail(kCannotRepair, 101);
  // The line carries the collector but no path, so the path is taken from the edit context.
  document->GetEditContext()->FillTargetPath(path_);
  return YLxChildRequest::InitFromTranscript(document, line);
}

HWxResult KVxSurfaceRepairRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxPart> part(document->GetDesignUnit());
  auto* context = dynamic_cast<KVxSurfaceRepairCtx*>(document->GetSurfaceRepairCtx(true));
  if (!part || !context || !collector_) return Fail(kCannotRepair, 111);
  QNxBaseFeatUtil::SetRMMForAllBaseFeatures(part, false, false);
  SetOfBodyRefs bodies;
  for (const UloRef<QNxFeature>& feature : collector_->GetBaseFeatures()) {
    // A feature that is switched off adds no body to the roll.
    if (feature->IsUnsuppressed()) bodies.push_back(feature->State<QNxBody>(1));
  }
  context->Attach(collector_);
  UloRef<KVxPartNode> rolled;
  UloRef<QNxFeature> rolledFeature;
  if (!RollUtil::RollForEdit(collector_, part, rolled, Ulo::TransientSegment(0), path_, false, rolledFeature, true,
                             bodies, true)
           .IsOk()) {
    // Undoes the Attach above, or a failed start would leave the collector in the context.
    context->Detach(false);
    return Fail(kCannotRepair, 112);
  }
  part->SetRollPoint(collector_);
  const std::vector<ZOxBODY> shown = rolled ? rolled->GetModelerBodies() : std::vector<ZOxBODY>();
  if (!shown.empty()) zox::add_no_merge_attributes(shown.front());
  return {};
}

HWxResult KVxEndSurfaceRepairRequest::_Execute(GZxSceneDoc* document) {
  auto* context = dynamic_cast<KVxSurfaceRepairCtx*>(document->GetSurfaceRepairCtx(true));
  if (!context) return Fail(kCannotRepair, 121);
  // Fetched before the context is detached, since the features to compute again are reached
  // through it.
  const UloRef<QNxImportFileObjectCollector> collector = context->GetIFOCollector();
  context->Detach(false);
  const UloRef<QNxPart> part(document->GetDesignUnit());
  if (!part || !collector) return Fail(kCannotRepair, 122);
  for (const UloRef<QNxFeature>& feature : collector->GetBaseFeatures()) ComputeAgain(feature);
  return part->UpdateComponent(false, nullptr);
}
