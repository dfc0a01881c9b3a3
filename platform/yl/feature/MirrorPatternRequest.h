#pragma once

#include "yl/feature/PatternData.h"

class QNxPlane;

// The inputs of a mirror: features, and the plane behind which they stand a second time:
//   [{…}#1] Create Mirror | Features = UloRefVect 17.1 | Origin Plane = String "YZ Plane" |;
class MirrorPatternData : public KVxPatternData {
 public:
  explicit MirrorPatternData(const UloRef<QNxPart>& part) : KVxPatternData(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  UloRef<QNxFeature> MakeFeature(const UloRef<QNxTemplate>& made) const override;

  YLX_INPUT(UloRef<QNxPlane>, Plane, plane_);
};

KVX_FEATURE_REQUEST(RQxPartMirrorPatternCreateRequest, FeatureCreateRequest<MirrorPatternData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxPartMirrorPatternEditRequest, FeatureEditRequest<MirrorPatternData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxPartMirrorPatternReadDataRequest, FeatureReadRequest<MirrorPatternData>, GZxNoTxnRequest);
