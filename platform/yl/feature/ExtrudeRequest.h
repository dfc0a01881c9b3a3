#pragma once

#include <string>
#include <vector>

#include "qn/part/QNxPart.h"
#include "qn/units/QNxEnum.h"
#include "yl/feature/FeatureRequest.h"
#include "yl/feature/WireRequests.h"

// Inputs that extrusions and revolutions share: a profile, and what becomes of the solid that is made of it.
class ProfileSolidData : public InputModel {
 public:
  // A request runs as a part of that of the feature; its profile takes the place of one that is set.
  void SetProfileReq(const SmartPtr<NFxProfileCreateReq>& request) { profile_.SetRequest(request); }
  const SmartPtr<NFxProfileCreateReq>& GetProfileReq() const { return profile_.GetRequest(); }
  void SetProfile(const UloRef<QNxProfile>& profile) { profile_.Set(profile); }
  UloRef<QNxProfile> GetProfile() const { return profile_.Get(); }

  YLX_INPUT(bool, Reverse, reverse_) = false;
  YLX_INPUT(int, Operation, operation_) = QNxOperationEnum::E_Base;
  // The bodies that the solid is joined to or cut from; none for a new body.
  YLX_INPUT(std::vector<UloRef<QNxBody>>, BlankBodies, bodies_);

 protected:
  using InputModel::InputModel;
  void PassProfile(YLxLine& line) { line(L"Profile", profile_); }
  void PassSolid(YLxLine& line);
  // At the positions of QNxExtrusionState. Fails with this error when there is no profile.
  void TakeSolid(FeatureStates& states, const HWxSource& fail, uint32_t noProfile);

 private:
  Source<QNxProfile, NFxProfileCreateReq> profile_;
};

// The inputs of an extrusion. Texts are expressions, and may name the parameter that is made from them:
//   [{…}#1] Create Extrusion | Profile = UloRef 15.1 | Distance = String "depth = 10 mm" | Operation = Int 1 |;
class ExtrudeData : public ProfileSolidData {
 public:
  explicit ExtrudeData(const UloRef<QNxPart>& part) : ProfileSolidData(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  std::vector<std::size_t> GetFamilyParameters() const override;

  YLX_INPUT(std::wstring, Distance, distance_);
  YLX_INPUT(std::wstring, DraftAngle, draftAngle_) = L"0 deg";  // above zero the sides lean outwards
};

// Registers the feature, and the body when it makes a new one.
KVX_FEATURE_REQUEST(RQxExtrudeCreateRequest, FeatureCreateRequest<ExtrudeData>, GZxChangeRequest);

class KVxExtrudeEditRequest final : public FeatureEditRequest<ExtrudeData> {
  KVX_REQUEST(KVxExtrudeEditRequest, GZxChangeRequest)
 public:
  KVxExtrudeEditRequest() = default;
  explicit KVxExtrudeEditRequest(ExtrudeData* data, bool = false) : FeatureEditRequest(data, nullptr) {}
};

class KVxExtrudeReadDataRequest final : public FeatureReadRequest<ExtrudeData> {
  KVX_REQUEST(KVxExtrudeReadDataRequest, GZxNoTxnRequest)
 public:
  KVxExtrudeReadDataRequest(const UloRef<QNxFeature>& extrusion, ExtrudeData* data)
      : FeatureReadRequest(data, extrusion) {}
};
