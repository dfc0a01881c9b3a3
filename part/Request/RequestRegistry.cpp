#include "Request/RequestRegistry.h"

#include "Request/CombineRequest.h"
#include "Request/Delete/DeleteBelowStopNodeRequest.h"
#include "Request/Delete/DeleteFaceRequest.h"
#include "Request/Delete/DeleteRequest.h"
#include "Request/Delete/OYDeleteCFReq.h"
#include "Request/Delete/TransposeSketchReq.h"
#include "Request/KVxDocRequest.h"
#include "Request/PartRequests.h"
#include "Request/SolidEditReq.h"
#include "Request/SurfaceRepairReq.h"
#include "Request/SwitchRepresentationReq.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"

namespace {
struct Row {
  CRuntimeClass* (*requestClass)();
  const wchar_t* name;
};

template <class Request>
Row Feature() {
  return {&Request::GetThisClass, Request::facts.name};
}
}  // namespace

void RegisterRequests() {
  const Row rows[] = {
      {&KVxNewPartRequest::GetThisClass, KVxNewPartRequest::kName},
      {&RQxSwitchRepresentationRequest::GetThisClass, RQxSwitchRepresentationRequest::kName},
      {&RQxDeleteRequest::GetThisClass, RQxDeleteRequest::kName},
      {&RQxDeleteBelowStopNodeRequest::GetThisClass, RQxDeleteBelowStopNodeRequest::kName},
      {&KVxDeleteFaceRequest::GetThisClass, KVxDeleteFaceRequest::kName},
      {&RQxTransposeBreakLinkRequest::GetThisClass, RQxTransposeBreakLinkRequest::kName},
      {&RQxTransposeSketchRequest::GetThisClass, RQxTransposeSketchRequest::kName},
      {&OYDeleteCFReq::GetThisClass, OYDeleteCFReq::kName},
      {&RQxDoBrowserReorderSurgery::GetThisClass, L"RQxDoBrowserReorderSurgery"},
      {&RQxAddSketchDataToBodyManager::GetThisClass, L"RQxAddSketchDataToBodyManager"},
      {&KVxUpdateActiveMatStyleReq::GetThisClass, L"KVxUpdateActiveMatStyleReq"},
      Feature<KVxSolidEditRequest>(),
      Feature<KVxEndSolidEditRequest>(),
      Feature<KVxSurfaceRepairRequest>(),
      Feature<KVxEndSurfaceRepairRequest>(),
      Feature<RQxCombineCreateRequest>(),
      Feature<RQxCombineEditRequest>(),
      Feature<RQxCombineReadDataRequest>(),
  };
  for (const Row& row : rows) SVxUtil::GetTranscriptMgr()->RegisterRequest(row.requestClass(), row.name);
}
