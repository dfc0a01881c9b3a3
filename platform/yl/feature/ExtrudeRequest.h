#pragma once

#include <string>
#include <vector>

#include "qn/part/QNxPart.h"
#include "qn/units/QNxEnum.h"
#include "yl/feature/FeatureRequest.h"
#include "yl/feature/WireRequests.h"

// The inputs of an extrusion. Texts are expressions, and may name the parameter that is made from them:
//   [{…}#1] Create Extrusion | Profile = UloRef 15.1 | Distance = String "depth = 10 mm" | Operation = Int 1 |;
class ExtrudeData {
 public:
  explicit ExtrudeData(const UloRef<QNxPart>& part) : part_(part) {}

  const UloRef<QNxPart>& GetContainingPart() const { return part_; }
  UloRef<QNxFragment> GetFragment() const { return part_ ? part_->GetFragment() : UloRef<QNxFragment>(); }
  void SetFeature(const UloRef<QNxFeature>& feature) { feature_ = feature; }
  const UloRef<QNxFeature>& GetFeature() const { return feature_; }

  // A request runs as a part of that of the extrusion; its profile takes the place of one that is set.
  void SetProfileReq(const SmartPtr<NFxProfileCreateReq>& request) { profileRequest_ = request; }
  const SmartPtr<NFxProfileCreateReq>& GetProfileReq() const { return profileRequest_; }
  void SetProfile(const UloRef<QNxProfile>& profile) { profile_ = profile; }
  const UloRef<QNxProfile>& GetProfile() const { return profile_; }

  void SetDistance(const std::wstring& text) { distance_ = text; }
  const std::wstring& GetDistance() const { return distance_; }
  void SetDraftAngle(const std::wstring& text) { draftAngle_ = text; }  // above zero the sides lean outwards
  const std::wstring& GetDraftAngle() const { return draftAngle_; }
  void SetReverse(bool reverse) { reverse_ = reverse; }
  bool GetReverse() const { return reverse_; }

  void SetOperation(int operation) { operation_ = operation; }  // QNxOperationEnum
  int GetOperation() const { return operation_; }
  // Those that the extrusion is joined to or cut from; none for a new body.
  void SetBlankBodies(const std::vector<UloRef<QNxBody>>& bodies) { bodies_ = bodies; }
  const std::vector<UloRef<QNxBody>>& GetBlankBodies() const { return bodies_; }

  void Keys(YLxLine& line, bool creates);

 private:
  UloRef<QNxPart> part_;
  UloRef<QNxFeature> feature_;
  SmartPtr<NFxProfileCreateReq> profileRequest_;
  UloRef<QNxProfile> profile_;
  std::wstring distance_;
  std::wstring draftAngle_ = L"0 deg";
  bool reverse_ = false;
  int operation_ = QNxOperationEnum::E_Base;
  std::vector<UloRef<QNxBody>> bodies_;
};

// Registers the feature, and the body when it makes a new one.
class RQxExtrudeCreateRequest final : public FeatureCreateRequest<ExtrudeData> {
  KVX_REQUEST(RQxExtrudeCreateRequest, GZxChangeRequest)
 public:
  static const RequestFacts facts;

  RQxExtrudeCreateRequest() = default;
  explicit RQxExtrudeCreateRequest(ExtrudeData* data) : FeatureCreateRequest(data) {}

  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;
};

class KVxExtrudeEditRequest final : public FeatureEditRequest<ExtrudeData> {
  KVX_REQUEST(KVxExtrudeEditRequest, GZxChangeRequest)
 public:
  static const RequestFacts facts;

  KVxExtrudeEditRequest() = default;
  explicit KVxExtrudeEditRequest(ExtrudeData* data, bool = false) : FeatureEditRequest(data, data->GetFeature()) {}

  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;
};

class KVxExtrudeReadDataRequest final : public FeatureReadRequest<ExtrudeData> {
  KVX_REQUEST(KVxExtrudeReadDataRequest, GZxNoTxnRequest)
 public:
  static const RequestFacts facts;

  KVxExtrudeReadDataRequest(const UloRef<QNxFeature>& extrusion, ExtrudeData* data)
      : FeatureReadRequest(data, extrusion) {}

  HWxResult _Execute(GZxSceneDoc* document) override;
};
