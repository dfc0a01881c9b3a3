/*
 * Patches a gap in an imported object that is under repair and files the result as a new feature
 * among its children. A live request draws edges and curves from data_ when it executes, while a
 * replayed one has them from the line, with edges looked up by name in the object's input bodies.
 * Both then run the same steps: fill the patch, create the feature, insert it and update the part.
 */
#include "Request/BoundaryPatch/WVxBP3dReq.h"

#include "Main/EditModes/KVxSurfaceRepairCtx.h"
#include "gz/GZxSceneDoc.h"
#include "others/wv/KVxSRERequestUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxImportFileObject.h"
#include "yl/feature/FeatureRequest.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/select/H4xCurveSelection.h"
#include "zo/entities/Entities.h"
#include "zo/wires/Wires.h"

namespace {
constexpr HWxSource Fail{"Request/WVxBP3dReq"};
constexpr std::uint32_t kNotRepairing = 0xE04B7D3E, kCannotPatch = 0xE04B7D40;

// The object that is repaired now; null when none is.
UloRef<QNxImportFileObjectCollector> Repaired(GZxSceneDoc* document) {
  const auto* context = dynamic_cast<KVxSurfaceRepairCtx*>(document->GetSurfaceRepairCtx(false));
  return IsOn(context) ? context->GetIFOCollector() : nullptr;
}
}  // namespace

void WVxBP3dRequest::ExtractData() {
  // Edges count from sets that are not drawn, and curves from drawn ones.
  ForEachPick<KVxEdgeSelection>(*data_, [this](const BP3dBoundarySelectionSet& set, const KVxEdgeSelection& pick) {
    if (!set.IsDrawn()) edges_.Add(*data_, set, pick.Edge());
  });
  ForEachPick<H4xCurveSelection>(*data_, [this](const BP3dBoundarySelectionSet& set, const H4xCurveSelection& pick) {
    if (set.IsDrawn()) wires_.push_back(pick.GetCurve());
  });
  wireWeights_.assign(wires_.size(), 0);
}

HWxResult WVxBP3dRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  if (!FeatureFrame::PartOf(document)) return Fail(kCannotPatch, 46);
  isReplayed_ = true;
  const UloRef<QNxImportFileObjectCollector> object = Repaired(document);
  if (!object) return Fail(kNotRepairing, 49);
  for (const UloRef<QNxBody>& body : object->GetInputBodies()) {
    // Gathered ahead of the base call, because Inputs looks edge names up in these bodies.
    std::ranges::copy(body->GetModelerBodies(), std::back_inserter(bodies_));
  }
  return YLxChildRequest::InitFromTranscript(document, line);
}

void WVxBP3dRequest::Inputs(YLxLine& line) {
  std::vector<_GeomId> names;
  for (const ZOxCOEDGE& coedge : edges_.coedges) names.push_back(zox::NameOf(zox::get_edge(coedge)));
  line.IfAny(L"Edge Vector", names);
  line.IfAny(L"Coedge Condition Vector", edges_.conditions);
  line.IfAny(L"Coedge Weight Vector", edges_.weights);
  line.IfAny(L"Wire Vector", wires_);
  line.IfAny(L"Wire Weight Vector", wireWeights_);
  // Conditions and weights are read straight into edges_, but coedges have to be rebuilt from the
  // names.
  if (!line.IsReading()) return;
  for (const _GeomId& name : names) {
    ZOxENTITY edge;
    line.Try(zox::FromGeomId(name, bodies_, edge));
    edges_.coedges.push_back(zox::get_coedge(ZOxEDGE(edge)));
  }
}

HWxResult WVxBP3dRequest::ValidateInputs(GZxSceneDoc*) {
  // A replayed request has no data_, so the flag stands in for it.
  return (isReplayed_ || data_) && edges_.FitTogether() ? HWxResult() : Fail(kCannotPatch, 75);
}

HWxResult WVxBP3dRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxImportFileObjectCollector> object = Repaired(document);
  if (!object) return Fail(kNotRepairing, 80);
  HWX_TRY(ValidateInputs(document));
  if (!isReplayed_) ExtractData();
  if (edges_.coedges.empty() && wires_.empty()) return Fail(kCannotPatch, 83);
  std::vector<zox::TopologyPtr> wires;
  for (const UloRef<QNxCurve3>& curve : wires_) {
    // Null curves and those that are not whole are left out: three curves with one null give at
    // most two wires, each of a single curve.
    if (!curve || !curve->IsWhole()) continue;
    const zox::SpaceCurve shape = curve->GetShape();
    HWX_TRY(zox::MakeWire(0, {&shape, 1}, wires.emplace_back()));
  }
  ZOxBODY patch;
  // Gaps are not closed here, and whatever error the fill returns is reported as kCannotPatch.
  if (!edges_.Fill(wires, false, patch).IsOk()) return Fail(kCannotPatch, 90);
  const UloRef<QNxPart> part = FeatureFrame::PartOf(document);
  const SmartPtr<RQxBaseCreateRequest> create = new RQxBaseCreateRequest(patch, part, false, false, false);
  // Must run before the steps below, which take the feature it makes.
  HWX_TRY(create->Execute(document));
  object->InsertChildren(part, {}, {create->GetFeature()}, {});
  KVxSRERequestUtil::UpdateAnalystData(object->GetDataAnalyst(), create->GetFeature(), {patch}, document, false);
  return part->UpdateComponent(false, nullptr);
}
