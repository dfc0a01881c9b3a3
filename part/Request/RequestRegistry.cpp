#include "Request/RequestRegistry.h"

#include "Main/Derived/DerivedPartReq.h"
#include "Main/Derived/MakePartReq.h"
#include "Main/Document/KVxDocRequest.h"
#include "Main/Representations/SwitchRepresentationReq.h"
#include "Request/Appearance/BodyColorReq.h"
#include "Request/Appearance/FaceColorReq.h"
#include "Request/Appearance/OccurrenceVisibilityReq.h"
#include "Request/BoundaryPatch/BoundaryPatchReq.h"
#include "Request/BoundaryPatch/WVxBP3dReq.h"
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
#include "Request/ConsumeInputsRequest.h"
#include "Request/CopyPaste/CopyPasteFeatureRequest.h"
#include "Request/Decal/DecalRequest.h"
#include "Request/Delete/DeleteBelowStopNodeRequest.h"
#include "Request/Delete/DeleteFaceRequest.h"
#include "Request/Delete/DeleteRequest.h"
#include "Request/Delete/OYDeleteCFReq.h"
#include "Request/Delete/TransposeSketchReq.h"
#include "Request/Loft/LoftRequest.h"
#include "Request/Mesh/FitMeshFaceReq.h"
#include "Request/Mesh/MeshColorReq.h"
#include "Request/Mesh/MeshFeatureReq.h"
#include "Request/PartRequests.h"
#include "Request/Partition/PartitionRequest.h"
#include "Request/RebuildAllReq.h"
#include "Request/Rib/RibPreviewRequest.h"
#include "Request/ShrinkWrapReq.h"
#include "Request/Split/SplitRequest.h"
#include "Request/Taper/FaceDraftPrePreview.h"
#include "Request/Taper/FaceDraftRequest.h"
#include "Request/VarekFreeformRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"

namespace {
template <class... Requests>
void Register() {
  (SVxUtil::GetTranscriptMgr()->RegisterRequest(Requests::GetThisClass(), Requests::kName), ...);
}

template <class Request>
void Register(const wchar_t* name) {
  SVxUtil::GetTranscriptMgr()->RegisterRequest(Request::GetThisClass(), name);
}
}  // namespace

// One a line, for there will be more.
void RegisterRequests() {
  // clang-format off
  Register<
      KVxNewPartRequest,
      KVxRebuildAllRequest,
      CERepaintBrowserRequest,
      RQxConsumeInputsReq,
      RQxDeltaPersistenceRequest,
      RQxSwitchRepresentationRequest,
      RQxDeleteRequest,
      RQxDeleteBelowStopNodeRequest,
      KVxDeleteFaceRequest,
      RQxTransposeBreakLinkRequest,
      RQxTransposeSketchRequest,
      OYDeleteCFReq,
      OYxBoundaryPatchRequest,
      WVxBP3dRequest,
      KVxNewFeatureDocRequest,
      KVxConsolidatedFeatureDocRequest,
      KVxCatalogExtractReq,
      KVxCatalogEditReq,
      KVxCompositeCatalogPlaceRequest,
      KVxChangeIconRequest,
      KVxBuildTemplateRequest,
      KVxBuildFeatureDocRequest,
      KVxDeleteFeatureDocRequest,
      KVxPasteFeatureRequest,
      RQxClientFeatureCreateRequest,
      RQxClientFeatureHiddenParametersRequest,
      RQxClientFeatureObjectDependencyRequest,
      RQxClientFeatureRequiresUpdateRequest,
      RQxClientFeatureAddElementRequest,
      RQxClientFeatureRemoveElementRequest,
      RQxClientFeatureElementVisibilityRequest,
      RQxClientFeatureElementEditabilityRequest,
      RQxClientFeatureElementHighlightingRequest,
      RQxClientFeatureConsumeRequest,
      RQxClientFeatureCustomSolvedRequest,
      RQxClientFeatureClientGraphicsHighlightingRequest,
      KVxClearDeselErrorRequest,
      KVxMakePartReq,
      KVxUpdateDerivedRequest,
      KVxShrinkWrapRequest,
      KVxEditShrinkWrapRequest,
      RQxBodyColorRequest,
      RQxStripBodyColorRequest,
      RQxBodyTextureRequest,
      KVxFFColorChangeReq,
      RQxBodyVisibilityRequest,
      RQxAllOccurrenceVisibilityRequest,
      RQxTranslucencyRequest,
      RQxMeshGroupCreateRequest,
      RQxMeshFeatureCreateRequest,
      KVxMeshColorChangeReq,
      KVxFitMeshFaceReq,
      RQxVarekFreeformRequest,
      RQxCreateTaperShadowRequest,
      RQxTaperShadowEditDataRequest,
      RQxFaceDraftPrePreviewRequest,
      KVxCoilCreateRequest,
      RQxLoftPointProfileReq,
      RQxRibPrePreviewRequest,
      KVxPartingLineEditRequest,
      KVxPartingLineReadDataRequest>();
  // clang-format on
  Register<RQxDoBrowserReorderSurgery>(L"RQxDoBrowserReorderSurgery");
  Register<RQxAddSketchDataToBodyManager>(L"RQxAddSketchDataToBodyManager");
  Register<KVxUpdateActiveMatStyleReq>(L"KVxUpdateActiveMatStyleReq");
}
