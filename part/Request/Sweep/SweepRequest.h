/*
 * Builds the create, edit and read requests of a sweep from the common feature templates and
 * SweepData.
 */
#pragma once

#include "Request/Sweep/SweepData.h"
#include "yl/feature/FeatureRequest.h"

KVX_FEATURE_REQUEST(RQxSweepCreateReq, FeatureCreateRequest<SweepData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxSweepEditReq, FeatureEditRequest<SweepData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxSweepReadDataReq, FeatureReadRequest<SweepData>, GZxNoTxnRequest);
