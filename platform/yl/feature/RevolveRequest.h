#pragma once

#include "yl/feature/ExtrudeRequest.h"

// The inputs of a revolution: a profile turns about an axis in its plane.
//   [{…}#1] Create Revolution | Profile = UloRef 15.1 | Origin Axis = String "Y Axis" | Operation = Int 1 |;
class RevolveData : public ProfileSolidData {
 public:
  explicit RevolveData(const UloRef<QNxPart>& part) : ProfileSolidData(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  std::vector<std::size_t> GetFamilyParameters() const override;

  YLX_INPUT(UloRef<QNxLine3>, Axis, axis_);
  YLX_INPUT(std::wstring, Angle, angle_) = L"360 deg";
};

KVX_FEATURE_REQUEST(RQxRevolveCreateRequest, FeatureCreateRequest<RevolveData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(KVxRevolveEditRequest, FeatureEditRequest<RevolveData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(KVxRevolveReadDataRequest, FeatureReadRequest<RevolveData>, GZxNoTxnRequest);
