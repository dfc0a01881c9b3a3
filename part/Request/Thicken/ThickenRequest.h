#pragma once

#include "Request/Thicken/ThickenData.h"
#include "yl/feature/FeatureRequest.h"

KVX_FEATURE_REQUEST(RQxCreateThickenRequest, FeatureCreateRequest<ThickenData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxThickenEditDataRequest, FeatureEditRequest<ThickenData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxThickenReadDataRequest, FeatureReadRequest<ThickenData>, GZxNoTxnRequest);
