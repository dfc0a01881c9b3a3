#pragma once

#include "Request/ReplaceFace/ReplaceFaceData.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStateSets.h"
#include "yl/feature/FeatureRequest.h"

KVX_FEATURE_REQUEST(RQxReplaceFaceCreateRequest, FeatureCreateRequest<ReplaceFaceData>, GZxChangeRequest);

class RQxReplaceFaceEditRequest final : public FeatureEditRequest<ReplaceFaceData> {
  KVX_REQUEST(RQxReplaceFaceEditRequest, GZxChangeRequest)
 public:
  RQxReplaceFaceEditRequest() = default;
  explicit RQxReplaceFaceEditRequest(ReplaceFaceData* data) : FeatureEditRequest(data, nullptr) {}
};

class RQxReplaceFaceQueryRequest final : public FeatureReadRequest<ReplaceFaceData> {
  KVX_REQUEST(RQxReplaceFaceQueryRequest, GZxNoTxnRequest)
 public:
  RQxReplaceFaceQueryRequest() = default;
  explicit RQxReplaceFaceQueryRequest(ReplaceFaceData* data)
      : FeatureReadRequest(data, data ? data->GetFeature() : nullptr) {}

  // Replace the contents of a list by what a feature's set stands for. They answer 1.
  int transfer_faces_from_face_set_to_zox_faces(const UloRef<QNxFaceSet>& set, std::vector<ZOxFACE>& faces) const;
  int transfer_planes_from_plane_set_to_qnx_planes(const UloRef<QNxPlaneSet>& set,
                                                   std::vector<UloRef<QNxPlane>>& planes) const;
  HWxResult _Execute(GZxSceneDoc* document) override;
};
