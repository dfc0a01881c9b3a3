#pragma once

#include "Main/EditModes/EditModeRequest.h"
#include "qn/feature/QNxImportFileObject.h"

// Repairs what came from one file. The part is rolled back to the object that stands for the file meanwhile.
class KVxSurfaceRepairRequest final : public EnterEditModeRequest<QNxImportFileObjectCollector> {
  KVX_REQUEST(KVxSurfaceRepairRequest, GZxChangeRequest)
 public:
  explicit KVxSurfaceRepairRequest(const UloRef<QNxImportFileObjectCollector>& collector = {},
                                   const TQxScenePath& path = {})
      : EnterEditModeRequest(L"IFOCollector", collector, path) {}
  HWxResult _Execute(GZxSceneDoc* document) override;
};

class KVxEndSurfaceRepairRequest final : public EditModeRequest {
  KVX_REQUEST(KVxEndSurfaceRepairRequest, GZxChangeRequest)
 public:
  KVxEndSurfaceRepairRequest() = default;
  HWxResult _Execute(GZxSceneDoc* document) override;
};
