/*
 * Declares the requests that create, edit and read DelFaceData; only the reading one builds on
 * GZxNoTxnRequest.
 */
#pragma once

#include "Request/DeleteFace/DelFaceData.h"
#include "yl/feature/FeatureRequest.h"

KVX_FEATURE_REQUEST(RQxCreateDelFaceRequest, FeatureCreateRequest<DelFaceData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxDelFaceEditDataRequest, FeatureEditRequest<DelFaceData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxDelFaceReadDataRequest, FeatureReadRequest<DelFaceData>, GZxNoTxnRequest);
