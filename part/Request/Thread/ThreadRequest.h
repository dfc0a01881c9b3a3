/*
 * Declares the requests that create, edit and query a thread, all working on a ThreadData. Create
 * and edit add checks of their own to the base classes, while the query adds nothing but
 * constructors.
 */
#pragma once

#include "Request/Thread/ThreadData.h"
#include "yl/YLxPartDeselUtil.h"
#include "yl/feature/FeatureRequest.h"

class RQxThreadCreateRequest final : public FeatureCreateRequest<ThreadData> {
  KVX_REQUEST(RQxThreadCreateRequest, GZxChangeRequest)
 public:
  using FeatureCreateRequest::FeatureCreateRequest;

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
};

// Writes the kind of thread into the table of an open part family, too.
class RQxThreadEditRequest final : public FeatureEditRequest<ThreadData> {
  KVX_REQUEST(RQxThreadEditRequest, GZxChangeRequest)
 public:
  // Has to be spelled out, since the constructor below would otherwise suppress it.
  RQxThreadEditRequest() = default;
  explicit RQxThreadEditRequest(ThreadData* data) : FeatureEditRequest(data, nullptr) {}

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _PreExecute(GZxSceneDoc* document) override;
  HWxResult _PostExecute(GZxSceneDoc* document) override;

 private:
  // Filled by _PreExecute inside an edit scope and read by _PostExecute; otherwise it stays as
  // constructed.
  YLxPartDeselUtil::ThreadTexts before_;
};

class RQxThreadQueryRequest final : public FeatureReadRequest<ThreadData> {
  KVX_REQUEST(RQxThreadQueryRequest, GZxNoTxnRequest)
 public:
  RQxThreadQueryRequest() = default;
  // The base takes these two in the opposite order.
  RQxThreadQueryRequest(const UloRef<QNxFeature>& feature, ThreadData* data) : FeatureReadRequest(data, feature) {}
};
