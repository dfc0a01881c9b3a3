/*
 * Sends a feature through the two requests of its dialog without a change in between. EditAgain
 * looks up the template GUID of the feature in kDialogs and calls the function of that row. All
 * rows but one use ReadAndEdit, which has a read request fill an input model and hands the same
 * model to the edit request; ExtendAgain serves the kind whose read request makes the model
 * itself. HasDialog asks the same table, so both agree on which kinds can be edited.
 */
#include "EditAgain.h"

#include <algorithm>

#include "Main/Document/KVxPartDoc.h"
#include "Request/Bend/BendRequest.h"
#include "Request/BoundaryPatch/BP3dRequest.h"
#include "Request/BoundaryPatch/BoundaryPatchRequest.h"
#include "Request/Coil/CoilRequest.h"
#include "Request/CombineRequest.h"
#include "Request/DeleteFace/DelFaceRequest.h"
#include "Request/Edges/EdgeRequests.h"
#include "Request/Emboss/EmbossRequest.h"
#include "Request/Extend/ExtendRequest.h"
#include "Request/FillDrain/FillDrainReq.h"
#include "Request/Hole/HoleRequest.h"
#include "Request/Loft/LoftRequest.h"
#include "Request/MoveBodies/TransformRequest.h"
#include "Request/PushFace/PushFaceRequest.h"
#include "Request/ReplaceFace/ReplaceFaceRequest.h"
#include "Request/Rib/RibRequest.h"
#include "Request/RuledSurface/RuledSurfaceReq.h"
#include "Request/Shell/ShellRequest.h"
#include "Request/Split/SplitRequest.h"
#include "Request/Stitch/KnitRequest.h"
#include "Request/Sweep/SweepRequest.h"
#include "Request/Taper/FaceDraftRequest.h"
#include "Request/Thicken/ThickenRequest.h"
#include "Request/Thread/ThreadRequest.h"
#include "Request/Trim/TrimRequest.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/feature/CircularPatternRequest.h"
#include "yl/feature/ExtrudeRequest.h"
#include "yl/feature/MirrorPatternRequest.h"
#include "yl/feature/RectPatternRequest.h"
#include "yl/feature/RevolveRequest.h"
#include "yl/feature/SketchPatternRequest.h"

namespace {
using Feature = UloRef<QNxFeature>;

// Data is the input model, Read and Edit are the request classes that work on it. The model is a
// local and the requests get its address, so it has to live until the edit has been processed.
template <class Data, class Read, class Edit>
HWxResult ReadAndEdit(KVxPartDoc* document, const Feature& feature) {
  const UloRef<QNxPart> part = document->GetPart();
  const auto edit = [&](Data* data) -> HWxResult {
    // This comes first because RequestOn may fall back to a constructor that takes the model
    // alone; the feature then reaches the request only through the model.
    data->SetFeature(feature);
    // A failed read ends everything here, before a half-filled model could go into an edit.
    HWX_TRY(document->ProcessNoTxnRequest(RequestOn<Read>(data, feature)));
    // Models that have no TakeUnits skip this at compile time; the others get the units of the
    // document before the edit.
    if constexpr (requires { data->TakeUnits(document->GetUnitMgr()); }) data->TakeUnits(document->GetUnitMgr());
    return document->ProcessChangeRequest(RequestOn<Edit>(data, feature));
  };
  // The constructor is chosen at compile time: a model that can take the document and the part
  // gets both, and any other has to accept the part alone.
  if constexpr (std::constructible_from<Data, KVxPartDoc*, UloRef<QNxPart>>) {
    Data data(document, part);
    return edit(&data);
  } else {
    Data data(part);
    return edit(&data);
  }
}

// This kind doesn't fit ReadAndEdit: its read request also takes the node of the part and a path
// to it, and yields the model instead of filling one.
HWxResult ExtendAgain(KVxPartDoc* document, const Feature& feature) {
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(document->GetPart());
  const TQxScenePath path = TQxScenePath::To(node);
  const SmartPtr<RQxExtendReadRequest> read = new RQxExtendReadRequest(feature, document->GetPart(), node, &path);
  HWX_TRY(document->ProcessNoTxnRequest(read));
  // The model now belongs to this function, which keeps it until the edit is done, as that request
  // gets a bare pointer.
  const std::unique_ptr<ExtendData> data = read->TakeExtendData();
  return document->ProcessChangeRequest(new RQxExtendEditRequest(data.get(), feature));
}

// Joins the GUID of a kind to the function that edits such a feature again. A new row names the
// model, the read request and the edit request, in this order, or a function of its own with the
// same signature. The order of the rows doesn't matter while each GUID stands here once, since the
// search stops at the first match.
const struct {
  HWxGUID kind;
  HWxResult (*again)(KVxPartDoc* document, const Feature& feature);
} kDialogs[] = {
    {QNxBend::g_guid, &ReadAndEdit<JUxBendData, RQxBendReadDataRequest, RQxBendEditRequest>},
    {QNxBoundaryPatch3d::g_guid, &ReadAndEdit<BP3dData, RQxBP3dReadDataRequest, RQxBP3dEditRequest>},
    {QNxBoundaryPatch::g_guid,
     &ReadAndEdit<BoundaryPatchData, RQxBoundaryPatchQueryRequest, RQxBoundaryPatchEditRequest>},
    {QNxChamfer::g_guid, &ReadAndEdit<ChamferData, RQxChamferReadDataRequest, RQxChamferEditRequest>},
    {QNxCoil::g_guid, &ReadAndEdit<CoilData, RQxCoilQueryRequest, RQxCoilEditRequest>},
    {QNxCombine::g_guid, &ReadAndEdit<CombineData, RQxCombineReadDataRequest, RQxCombineEditRequest>},
    {QNxDeleteFace::g_guid, &ReadAndEdit<DelFaceData, RQxDelFaceReadDataRequest, RQxDelFaceEditDataRequest>},
    {QNxEmboss::g_guid, &ReadAndEdit<EmbossData, RQxEmbossQueryRequest, RQxEmbossEditRequest>},
    {QNxExtrusion::g_guid, &ReadAndEdit<ExtrudeData, KVxExtrudeReadDataRequest, KVxExtrudeEditRequest>},
    {QNxFillDrain::g_guid, &ReadAndEdit<FillDrainData, RQxFillDrainReadDataRequest, RQxFillDrainEditRequest>},
    {QNxFillet::g_guid, &ReadAndEdit<FilletData, RQxFilletReadDataRequest, RQxFilletEditRequest>},
    {QNxHole::g_guid, &ReadAndEdit<HoleData, KVxHoleReadDataRequest, KVxHoleEditRequest>},
    {QNxKnit::g_guid, &ReadAndEdit<KnitData, RQxKnitReadDataRequest, RQxKnitEditDataRequest>},
    {QNxLoft::g_guid, &ReadAndEdit<LoftData, RQxLoftQueryRequest, RQxLoftEditRequest>},
    {QNxMirror::g_guid,
     &ReadAndEdit<MirrorPatternData, RQxPartMirrorPatternReadDataRequest, RQxPartMirrorPatternEditRequest>},
    {QNxMoveFace::g_guid, &ReadAndEdit<MoveFaceData, KVxPushFaceReadDataReq, KVxPushFaceEditReq>},
    {QNxPolarArray::g_guid,
     &ReadAndEdit<KVxCircularPatternData, RQxPartCircularPatternReadDataRequest, RQxPartCircularPatternEditRequest>},
    {QNxRectangularArray::g_guid,
     &ReadAndEdit<KVxRectPatternData, RQxPartRectPatternReadDataRequest, RQxPartRectPatternEditRequest>},
    {QNxReplaceFace::g_guid, &ReadAndEdit<ReplaceFaceData, RQxReplaceFaceQueryRequest, RQxReplaceFaceEditRequest>},
    {QNxRevolution::g_guid, &ReadAndEdit<RevolveData, KVxRevolveReadDataRequest, KVxRevolveEditRequest>},
    {QNxRib::g_guid, &ReadAndEdit<RibData, KVxRibReadDataRequest, KVxRibEditDataRequest>},
    {QNxRuledSurface::g_guid, &ReadAndEdit<RuledSurfaceData, RQxRuledSurfaceReadRequest, RQxRuledSurfaceEditRequest>},
    {QNxShell::g_guid, &ReadAndEdit<ShellUIData, RQxShellReadDataRequest, RQxShellEditDataRequest>},
    {QNxSketchPattern::g_guid, &ReadAndEdit<SketchDrivenPatternData, RQxPartSketchDrivenPatternReadDataRequest,
                                            RQxPartSketchDrivenPatternEditRequest>},
    {QNxSplit::g_guid, &ReadAndEdit<PartingLineData, KVxPartingLineReadDataRequest, KVxPartingLineEditRequest>},
    {QNxSweep::g_guid, &ReadAndEdit<SweepData, RQxSweepReadDataReq, RQxSweepEditReq>},
    {QNxTaperEdge::g_guid, &ReadAndEdit<FaceDraftData, RQxTaperEdgeReadDataRequest, RQxTaperEdgeEditDataRequest>},
    {QNxThicken::g_guid, &ReadAndEdit<ThickenData, RQxThickenReadDataRequest, RQxThickenEditDataRequest>},
    {QNxThread::g_guid, &ReadAndEdit<ThreadData, RQxThreadQueryRequest, RQxThreadEditRequest>},
    {QNxTransformation::g_guid, &ReadAndEdit<TransformData, RQxTransformReadDataRequest, RQxTransformEditDataRequest>},
    {QNxTrim::g_guid, &ReadAndEdit<TrimData, RQxTrimReadRequest, RQxTrimEditRequest>},
    {ExtendUtil::GetExtendGuid(), ExtendAgain},
};

// Gives a pointer to the row, or the end of the table when the kind has none, so compare it with
// the end before use.
auto DialogOf(const Feature& feature) {
  return std::ranges::find(kDialogs, feature->GetTemplateGUID(), [](const auto& dialog) { return dialog.kind; });
}
}  // namespace

bool HasDialog(const Feature& feature) { return DialogOf(feature) != std::end(kDialogs); }

HWxResult EditAgain(KVxPartDoc* document, const Feature& feature) {
  const auto dialog = DialogOf(feature);
  if (dialog != std::end(kDialogs)) return dialog->again(document, feature);
  // This fails the test but lets it go on, and the caller gets a default result. Ask HasDialog
  // first where a kind may have no row.
  ADD_FAILURE() << "kDialogs in support/EditAgain.cpp has no row for " << feature->GetBrowserLabel().c_str();
  return {};
}
