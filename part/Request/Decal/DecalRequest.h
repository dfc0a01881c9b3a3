#pragma once

#include "qn/feature/QNxFeatureStates.h"
#include "yl/feature/FeatureRequest.h"

class QNxPicture;

// Inputs of the feature that lays a picture of a sketch on a face.
class DecalData : public InputModel {
 public:
  explicit DecalData(const UloRef<QNxPart>& part = {}) : InputModel(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  UloRef<QNxFeature> MakeFeature(const UloRef<QNxTemplate>& made) const override;

  ZOxFACE GetFace() const;
  void SetFace(const ZOxFACE& face);
  // The same face as it was picked: where tells what is meant by a face that several have become.
  const SmartPtr<GZxSelectionSet>& GetFaceSelectionSet() const { return face_.GetSelectionSet(); }
  UloRef<QNxDecalFeature> GetDecalFeature() const { return UloRef<QNxDecalFeature>(GetFeature()); }
  void SetDecalFeature(const UloRef<QNxDecalFeature>& feature) { SetFeature(feature); }

  YLX_INPUT(UloRef<QNxPicture>, Picture, picture_);
  YLX_INPUT(UloRef<QNxBody>, Body, body_);
  YLX_INPUT(bool, IfDoWrap, wrap_) = false;
  YLX_INPUT(bool, IfUseMask, mask_) = false;
  YLX_INPUT(bool, IfExtendToAdjacentFaces, extend_) = true;

 private:
  void TakePicture(FeatureStates& states);

  PickList face_{zox::EntityKind::Face};
};

class RQxCreateDecalRequest final : public FeatureCreateRequest<DecalData> {
  KVX_REQUEST(RQxCreateDecalRequest, GZxChangeRequest)
 public:
  using FeatureCreateRequest::FeatureCreateRequest;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
};

class RQxEditDecalRequest final : public FeatureEditRequest<DecalData> {
  KVX_REQUEST(RQxEditDecalRequest, GZxChangeRequest)
 public:
  RQxEditDecalRequest() = default;
  explicit RQxEditDecalRequest(DecalData* data) : FeatureEditRequest(data, {}) {}
};
