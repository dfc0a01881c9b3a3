/*
 * Declares the create, edit and read requests for holes; reading alone goes without a transaction.
 */
#pragma once

#include "Request/Hole/HoleData.h"
#include "yl/feature/FeatureRequest.h"

KVX_FEATURE_REQUEST(KVxHoleCreateRequest, FeatureCreateRequest<HoleData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(KVxHoleEditRequest, FeatureEditRequest<HoleData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(KVxHoleReadDataRequest, FeatureReadRequest<HoleData>, GZxNoTxnRequest);
