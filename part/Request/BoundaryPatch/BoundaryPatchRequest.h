/*
 * Declares the create, edit and query requests of the patch feature, which all take their inputs
 * from the BoundaryPatchData model.
 */
#pragma once

#include "Request/BoundaryPatch/BoundaryPatchData.h"
#include "yl/feature/FeatureRequest.h"

KVX_FEATURE_REQUEST(RQxBoundaryPatchCreateRequest, FeatureCreateRequest<BoundaryPatchData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxBoundaryPatchEditRequest, FeatureEditRequest<BoundaryPatchData>, RQxBoundaryPatchCreateRequest);
KVX_FEATURE_REQUEST(RQxBoundaryPatchQueryRequest, FeatureReadRequest<BoundaryPatchData>, GZxNoTxnRequest);
