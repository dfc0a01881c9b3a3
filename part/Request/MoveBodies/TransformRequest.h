/*
 * Declares the requests that create, edit and read a move of bodies, all three working on
 * TransformData.
 */
#pragma once

#include "Request/MoveBodies/TransformData.h"
#include "yl/feature/FeatureRequest.h"

KVX_FEATURE_REQUEST(RQxCreateTransformRequest, FeatureCreateRequest<TransformData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxTransformEditDataRequest, FeatureEditRequest<TransformData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxTransformReadDataRequest, FeatureReadRequest<TransformData>, GZxNoTxnRequest);
