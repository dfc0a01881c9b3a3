/*
 * Declares the create, edit and read requests of fillets and chamfers by joining a shared request
 * template with the data class of each kind.
 */
#pragma once

#include "Request/Edges/ChamferData.h"
#include "Request/Edges/FilletData.h"
#include "yl/feature/FeatureRequest.h"

KVX_FEATURE_REQUEST(RQxFilletCreateRequest, FeatureCreateRequest<FilletData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxFilletEditRequest, FeatureEditRequest<FilletData>, GZxChangeRequest);
/* Reading is based on GZxNoTxnRequest, whereas creating and editing are change requests. */
KVX_FEATURE_REQUEST(RQxFilletReadDataRequest, FeatureReadRequest<FilletData>, GZxNoTxnRequest);

KVX_FEATURE_REQUEST(RQxChamferCreateRequest, FeatureCreateRequest<ChamferData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxChamferEditRequest, FeatureEditRequest<ChamferData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxChamferReadDataRequest, FeatureReadRequest<ChamferData>, GZxNoTxnRequest);
