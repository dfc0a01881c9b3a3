/*
 * Declares the requests that create, read and edit a bend from a JUxBendData; creating and editing
 * are change requests, while reading is a GZxNoTxnRequest.
 */
#pragma once

#include "Request/Bend/JUxBendData.h"
#include "yl/feature/FeatureRequest.h"

KVX_FEATURE_REQUEST(RQxBendCreateRequest, FeatureCreateRequest<JUxBendData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxBendReadDataRequest, FeatureReadRequest<JUxBendData>, GZxNoTxnRequest);

class RQxBendEditRequest final : public FeatureEditRequest<JUxBendData> {
  KVX_REQUEST(RQxBendEditRequest, GZxChangeRequest)
 public:
  RQxBendEditRequest() = default;
  explicit RQxBendEditRequest(JUxBendData* data) : FeatureEditRequest(data, nullptr) {}  // the model has the feature
};
