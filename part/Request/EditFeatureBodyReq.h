/*
 * Declares the request that moves a feature onto other bodies, and the data a caller fills for it.
 * The request copies the data's references when it is made, so the data object need not outlive
 * the constructor.
 */
#pragma once

#include <vector>

#include "yl/feature/NamedRequest.h"

// A feature, and the bodies that it is to work on.
class EditFeatureBodyData {
 public:
  EditFeatureBodyData(const UloRef<QNxFeature>& feature, const std::vector<UloRef<QNxBody>>& bodies)
      : feature_(feature), bodies_(bodies) {}
  virtual ~EditFeatureBodyData() = default;
  const UloRef<QNxFeature>& GetFeature() const { return feature_; }
  const std::vector<UloRef<QNxBody>>& GetBodies() const { return bodies_; }

 private:
  UloRef<QNxFeature> feature_;
  std::vector<UloRef<QNxBody>> bodies_;
};

class RQxEditFeatureBodyRequest final : public NamedRequest {
  KVX_REQUEST(RQxEditFeatureBodyRequest, GZxChangeRequest)
 public:
  // Made this way, the request holds no data, and ValidateInputs refuses it until Inputs has read
  // a line successfully.
  RQxEditFeatureBodyRequest() = default;
  explicit RQxEditFeatureBodyRequest(const EditFeatureBodyData* data);  // takes a copy

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  bool hasData_ = false;
  UloRef<QNxFeature> feature_;
  std::vector<UloRef<QNxBody>> bodies_;
};
