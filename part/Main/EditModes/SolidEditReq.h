#pragma once

#include "Main/EditModes/EditModeRequest.h"

// Edits a base feature in place. The part is rolled back to the collector that shows the feature meanwhile.
class KVxSolidEditRequest final : public EnterEditModeRequest<QNxFeature> {
  KVX_REQUEST(KVxSolidEditRequest, GZxChangeRequest)
 public:
  explicit KVxSolidEditRequest(const UloRef<QNxFeature>& feature = {}, const TQxScenePath& path = {})
      : EnterEditModeRequest(L"Feature", feature, path) {}
  HWxResult _Execute(GZxSceneDoc* document) override;
};

class KVxEndSolidEditRequest final : public EditModeRequest {
  KVX_REQUEST(KVxEndSolidEditRequest, GZxChangeRequest)
 public:
  KVxEndSolidEditRequest() = default;
  HWxResult _Execute(GZxSceneDoc* document) override;
};
