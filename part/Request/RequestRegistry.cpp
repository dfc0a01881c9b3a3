#include "Request/RequestRegistry.h"

#include "Main/Derived/DerivedPartReq.h"
#include "Main/Derived/MakePartReq.h"
#include "Main/Document/KVxDocRequest.h"
#include "Main/EditModes/SolidEditReq.h"
#include "Main/EditModes/SurfaceRepairReq.h"
#include "Main/Representations/SwitchRepresentationReq.h"
#include "Request/Appearance/BodyColorReq.h"
#include "Request/Appearance/FaceColorReq.h"
#include "Request/Appearance/OccurrenceVisibilityReq.h"
#include "Request/Catalog/CatalogEditReq.h"
#include "Request/Catalog/CatalogExtractReq.h"
#include "Request/Catalog/CatalogPlaceReq.h"
#include "Request/Catalog/ChangeIconReq.h"
#include "Request/Catalog/ClearDeselErrReq.h"
#include "Request/Catalog/FeatureDocRequest.h"
#include "Request/Catalog/NewFeatureDocReq.h"
#include "Request/ClientFeature/ClientFeatureElementReq.h"
#include "Request/ClientFeature/ClientFeatureReq.h"
#include "Request/Coil/CoilRequest.h"
#include "Request/CombineRequest.h"
#include "Request/ConsumeInputsRequest.h"
#include "Request/CopyPaste/CopyPasteFeatureRequest.h"
#include "Request/Delete/DeleteBelowStopNodeRequest.h"
#include "Request/Delete/DeleteFaceRequest.h"
#include "Request/Delete/DeleteRequest.h"
#include "Request/Delete/OYDeleteCFReq.h"
#include "Request/Delete/TransposeSketchReq.h"
#include "Request/EditFeatureBodyReq.h"
#include "Request/EditFixedWorkFeatureReq.h"
#include "Request/Emboss/EmbossRequest.h"
#include "Request/Extend/ExtendRequest.h"
#include "Request/FeaturePropRequest.h"
#include "Request/FillDrain/FillDrainReq.h"
#include "Request/Loft/LoftRequest.h"
#include "Request/Mesh/FitMeshFaceReq.h"
#include "Request/Mesh/MeshColorReq.h"
#include "Request/Mesh/MeshFeatureReq.h"
#include "Request/MoveBodies/TransformRequest.h"
#include "Request/PartRequests.h"
#include "Request/Partition/PartitionRequest.h"
#include "Request/Properties/PropertyReq.h"
#include "Request/Properties/PropertySetReq.h"
#include "Request/Properties/PropertySetsReq.h"
#include "Request/RebuildAllReq.h"
#include "Request/ReplaceFace/ReplaceFaceRequest.h"
#include "Request/Rib/RibPreviewRequest.h"
#include "Request/Rib/RibRequest.h"
#include "Request/RuledSurface/RuledSurfaceReq.h"
#include "Request/Shell/ShellRequest.h"
#include "Request/SolidEditOffsetReq.h"
#include "Request/Split/SplitRequest.h"
#include "Request/Stitch/KnitRequest.h"
#include "Request/SuppressReq.h"
#include "Request/Taper/FaceDraftPrePreview.h"
#include "Request/Taper/FaceDraftRequest.h"
#include "Request/Thicken/ThickenRequest.h"
#include "Request/Thread/ThreadRequest.h"
#include "Request/Trim/TrimRequest.h"
#include "Request/UniformSectionReq.h"
#include "Request/VarekFreeformRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"

namespace {
using Row = RequestRow;

template <class Request>
Row Feature() {
  return {&Request::GetThisClass, Request::facts.name};
}

// A request without an input model.
template <class Request>
Row Plain() {
  return {&Request::GetThisClass, Request::kName};
}
}  // namespace

std::span<const RequestRow> RequestRows() {
  static const Row rows[] = {
      Plain<KVxNewPartRequest>(),
      Plain<KVxRebuildAllRequest>(),
      Plain<CERepaintBrowserRequest>(),
      Plain<RQxConsumeInputsReq>(),
      Plain<RQxDeltaPersistenceRequest>(),
      Plain<RQxSwitchRepresentationRequest>(),
      Plain<RQxDeleteRequest>(),
      Plain<RQxDeleteBelowStopNodeRequest>(),
      Plain<KVxDeleteFaceRequest>(),
      Plain<RQxTransposeBreakLinkRequest>(),
      Plain<RQxTransposeSketchRequest>(),
      Plain<OYDeleteCFReq>(),
      Plain<KVxNewFeatureDocRequest>(),
      Plain<KVxConsolidatedFeatureDocRequest>(),
      Plain<KVxCatalogExtractReq>(),
      Plain<KVxCatalogEditReq>(),
      Plain<KVxCompositeCatalogPlaceRequest>(),
      Plain<KVxChangeIconRequest>(),
      Plain<KVxBuildTemplateRequest>(),
      Plain<KVxBuildFeatureDocRequest>(),
      Plain<KVxDeleteFeatureDocRequest>(),
      Plain<KVxPasteFeatureRequest>(),
      Plain<RQxClientFeatureCreateRequest>(),
      Plain<RQxClientFeatureHiddenParametersRequest>(),
      Plain<RQxClientFeatureObjectDependencyRequest>(),
      Plain<RQxClientFeatureRequiresUpdateRequest>(),
      Plain<RQxClientFeatureAddElementRequest>(),
      Plain<RQxClientFeatureRemoveElementRequest>(),
      Plain<RQxClientFeatureElementVisibilityRequest>(),
      Plain<RQxClientFeatureElementEditabilityRequest>(),
      Plain<RQxClientFeatureElementHighlightingRequest>(),
      Plain<RQxClientFeatureConsumeRequest>(),
      Plain<RQxClientFeatureCustomSolvedRequest>(),
      Plain<RQxClientFeatureClientGraphicsHighlightingRequest>(),
      Plain<KVxClearDeselErrorRequest>(),
      Plain<KVxMakePartReq>(),
      Plain<KVxUpdateDerivedRequest>(),
      Plain<RQxBodyColorRequest>(),
      Plain<RQxStripBodyColorRequest>(),
      Plain<RQxBodyTextureRequest>(),
      Plain<KVxFFColorChangeReq>(),
      Plain<RQxBodyVisibilityRequest>(),
      Plain<RQxAllOccurrenceVisibilityRequest>(),
      Plain<RQxTranslucencyRequest>(),
      Plain<RQxMeshGroupCreateRequest>(),
      Plain<RQxMeshFeatureCreateRequest>(),
      Plain<KVxMeshColorChangeReq>(),
      Plain<KVxFitMeshFaceReq>(),
      Plain<RQxVarekFreeformRequest>(),
      {&RQxDoBrowserReorderSurgery::GetThisClass, L"RQxDoBrowserReorderSurgery"},
      {&RQxAddSketchDataToBodyManager::GetThisClass, L"RQxAddSketchDataToBodyManager"},
      {&KVxUpdateActiveMatStyleReq::GetThisClass, L"KVxUpdateActiveMatStyleReq"},
      Feature<KVxSolidEditRequest>(),
      Feature<KVxEndSolidEditRequest>(),
      Feature<KVxSolidEditOffsetReq>(),
      Feature<KVxUniformSectionReq>(),
      Feature<KVxSurfaceRepairRequest>(),
      Feature<KVxEndSurfaceRepairRequest>(),
      Feature<RQxCombineCreateRequest>(),
      Feature<RQxCombineEditRequest>(),
      Feature<RQxCombineReadDataRequest>(),
      Feature<RQxCreateTaperEdgeRequest>(),
      Feature<RQxTaperEdgeEditDataRequest>(),
      Feature<RQxTaperEdgeReadDataRequest>(),
      {&RQxCreateTaperShadowRequest::GetThisClass, RQxCreateTaperShadowRequest::kName},
      {&RQxTaperShadowEditDataRequest::GetThisClass, RQxTaperShadowEditDataRequest::kName},
      Feature<RQxTaperShadowReadDataRequest>(),
      {&RQxFaceDraftPrePreviewRequest::GetThisClass, RQxFaceDraftPrePreviewRequest::kName},
      Feature<RQxCoilCreateRequest>(),
      Feature<RQxCoilEditRequest>(),
      Feature<RQxCoilQueryRequest>(),
      Plain<KVxCoilCreateRequest>(),
      Feature<RQxLoftCreateRequest>(),
      Feature<KVxLoftCreateRequest>(),
      Feature<RQxLoftEditRequest>(),
      Feature<RQxLoftQueryRequest>(),
      Plain<RQxLoftPointProfileReq>(),
      Feature<KVxRibCreateRequest>(),
      Feature<KVxRibEditDataRequest>(),
      Feature<KVxRibReadDataRequest>(),
      {&RQxRibPrePreviewRequest::GetThisClass, RQxRibPrePreviewRequest::kName},
      Feature<RQxCreateTransformRequest>(),
      Feature<RQxTransformEditDataRequest>(),
      Feature<RQxTransformReadDataRequest>(),
      Feature<RQxSuppressRequest>(),
      Feature<RQxUnsuppressRequest>(),
      Feature<KVxFeaturePropRequest>(),
      Feature<KVxExtrudeFeaturePropRequest>(),
      Feature<KVxHoleFeaturePropRequest>(),
      Feature<KVxSketchFeaturePropRequest>(),
      Feature<RQxEditFeatureBodyRequest>(),
      Feature<RQxEditFixedWorkAxisRequest>(),
      Feature<RQxEditFixedWorkPlaneRequest>(),
      Feature<RQxEditFixedWorkPointRequest>(),
      Feature<RQxEditPropertyNameRequest>(),
      Feature<RQxEditPropertyValueRequest>(),
      Feature<RQxCreatePropertyRequest>(),
      Feature<RQxRemovePropertyRequest>(),
      Feature<RQxEditPropertySetRequest>(),
      Feature<RQxCreatePropertySetRequest>(),
      Feature<RQxRemovePropertySetRequest>(),
      Feature<RQxCreateShellRequest>(),
      Feature<RQxShellEditDataRequest>(),
      Feature<RQxShellReadDataRequest>(),
      Feature<RQxCreateThickenRequest>(),
      Feature<RQxThickenEditDataRequest>(),
      Feature<RQxThickenReadDataRequest>(),
      Feature<RQxThreadCreateRequest>(),
      Feature<RQxThreadEditRequest>(),
      Feature<RQxThreadQueryRequest>(),
      Feature<RQxEmbossCreateRequest>(),
      Feature<RQxEmbossEditRequest>(),
      Feature<RQxEmbossQueryRequest>(),
      Feature<RQxPartingLineCreateRequest>(),
      Feature<RQxPartingLineEditRequest>(),
      Feature<RQxPartingLineReadDataRequest>(),
      Feature<KVxPartingLineCreateRequest>(),
      {&KVxPartingLineEditRequest::GetThisClass, KVxPartingLineEditRequest::kName},
      {&KVxPartingLineReadDataRequest::GetThisClass, KVxPartingLineReadDataRequest::kName},
      Feature<KVxCreatePartitionRequest>(),
      Feature<KVxEditPartitionRequest>(),
      Feature<KVxPartitionReadDataRequest>(),
      {&KVxExplodePartitionRequest::GetThisClass, KVxExplodePartitionRequest::kName},
      Feature<RQxFillDrainCreateRequest>(),
      Feature<RQxFillDrainEditRequest>(),
      Feature<RQxFillDrainReadDataRequest>(),
      Feature<RQxReplaceFaceCreateRequest>(),
      Feature<RQxReplaceFaceEditRequest>(),
      Feature<RQxReplaceFaceQueryRequest>(),
      Feature<RQxRuledSurfaceCreateRequest>(),
      Feature<RQxRuledSurfaceEditRequest>(),
      Feature<RQxRuledSurfaceReadRequest>(),
      Feature<RQxCreateKnitRequest>(),
      Feature<RQxKnitEditDataRequest>(),
      Feature<RQxKnitReadDataRequest>(),
      Feature<RQxExtendCreateRequest>(),
      Feature<RQxExtendEditRequest>(),
      Feature<RQxExtendReadRequest>(),
      Feature<RQxTrimCreateRequest>(),
      Feature<RQxTrimEditRequest>(),
      Feature<RQxTrimReadRequest>(),
  };
  return rows;
}

void RegisterRequests() {
  for (const Row& row : RequestRows()) SVxUtil::GetTranscriptMgr()->RegisterRequest(row.requestClass(), row.name);
}
