#pragma once

#include "Request/PushFace/MoveFaceData.h"
#include "yl/feature/FeatureRequest.h"

KVX_FEATURE_REQUEST(KVxPushFaceCreateReq, FeatureCreateRequest<MoveFaceData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(KVxPushFaceEditReq, FeatureEditRequest<MoveFaceData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(KVxPushFaceReadDataReq, FeatureReadRequest<MoveFaceData>, GZxNoTxnRequest);
