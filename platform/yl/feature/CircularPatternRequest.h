#pragma once

#include "yl/feature/PatternData.h"

class QNxLine3;

// The inputs of a circular pattern: features, and the axis that they are turned about. The count and the angle from the
// first to the last are expressions; a full circle is shared by all:
//   [{…}#1] Create Circular Pattern | Features = UloRefVect 17.1 | Origin Axis = String "Z Axis" |
//   Count = String "6" | Angle = String "360 deg" |;
class KVxCircularPatternData : public KVxPatternData {
 public:
  explicit KVxCircularPatternData(const UloRef<QNxPart>& part) : KVxPatternData(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  UloRef<QNxFeature> MakeFeature(const UloRef<QNxTemplate>& made) const override;
  std::vector<std::size_t> GetFamilyParameters() const override;

  YLX_INPUT(UloRef<QNxLine3>, Axis, axis_);
  YLX_INPUT(std::wstring, Count, count_);
  YLX_INPUT(std::wstring, Angle, angle_) = L"360 deg";
};

KVX_FEATURE_REQUEST(RQxPartCircularPatternCreateRequest, FeatureCreateRequest<KVxCircularPatternData>,
                    GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxPartCircularPatternEditRequest, FeatureEditRequest<KVxCircularPatternData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(RQxPartCircularPatternReadDataRequest, FeatureReadRequest<KVxCircularPatternData>, GZxNoTxnRequest);
