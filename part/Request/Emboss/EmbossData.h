#pragma once

#include "qn/units/QNxEnum.h"
#include "qn/units/QNxUnitManager.h"
#include "tq/HQxValues.h"
#include "wrg/WrgPlane.h"
#include "yl/feature/InputModel.h"
#include "yl/feature/WireRequests.h"

// The inputs of an emboss: a profile is raised on a body or engraved in it. It stands out towards the normal of its
// sketch.
class EmbossData : public InputModel {
 public:
  explicit EmbossData(const UloRef<QNxPart>& part) : InputModel(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  std::vector<std::size_t> GetFamilyParameters() const override;

  std::wstring GetFeatureName() const { return GetFeature() ? GetFeature()->GetBrowserLabel() : std::wstring(); }

  // The picks of the profile. Faces that are set count instead of those.
  const SmartPtr<GZxSelectionSet>& GetProfileSelSet() const { return profilePicks_.GetSelectionSet(); }
  const SmartPtr<GZxSelectionSet>& GetFaceSelSet() const { return facePicks_.GetSelectionSet(); }
  const SmartPtr<GZxSelectionSet>& GetBodySelSet() const { return bodyPicks_.GetSelectionSet(); }
  void SetWrapFace(const ZOxFACE& face);  // one more
  std::vector<ZOxENTITY> GetWrapFaces() const { return WrapFaces().Entities(); }
  bool HasWrapFaces() const { return !WrapFaces().IsEmpty(); }

  // Either a profile, or a request that makes it first.
  const SmartPtr<NFxProfileCreateReq>& GetProfileReq() const { return profile_.GetRequest(); }
  void SetProfileReq(const SmartPtr<NFxProfileCreateReq>& request) { profile_ = request; }
  UloRef<QNxProfile> GetProfile() const { return profile_.Get(); }
  void SetProfile(const UloRef<QNxProfile>& profile) { profile_ = profile; }
  UloRef<QNxPlanarSketch> GetSketch() const;  // that of the request
  WrgPlane GetPlane() const;
  WrgVector3d GetDirection() const;

  // Expressions mean the units of a document.
  void TakeUnits(const UloRef<QNxUnitManager>& manager);
  int Convert2Value(const std::wstring& expression, const QNxUnitComplex& unit, double& value) const;

  // The colour of the style with the chosen name. An unknown name gives way to that of the part's material.
  HQxColor GetColor();
  void SetColor(const HQxColor& color) { color_ = color; }

  bool IsReversedDirection() const { return reversed_; }
  void SetReverseDirection(bool reversed) { reversed_ = reversed; }
  bool IsBothDirections() const { return bothWays_; }
  void SetBothDirections(bool both) { bothWays_ = both; }
  bool IsCapWithPlanes() const { return fromPlane_; }
  void SetCapWithPlanes(bool fromPlane) { fromPlane_ = fromPlane; }
  bool IsWrapToSurfs() const { return wraps_; }
  void SetWrapToSurfs(bool wraps) { wraps_ = wraps; }
  bool IsDefaultColorStyle() const { return defaultColor_; }
  void SetDefaultColorStyle(bool isDefault) { defaultColor_ = isDefault; }

  YLX_INPUT(std::wstring, DepthValue, depth_);
  YLX_INPUT(std::wstring, TaperValue, taper_);
  YLX_INPUT(int, BoolOp, operation_) = QNxOperationEnum::E_Base;  // E_Cut engraves, any other raises
  YLX_INPUT(UloRef<QNxBody>, BlankBody, blank_);                  // null: a new emboss chooses one
  YLX_INPUT(std::wstring, FaceColor, colorName_);
  YLX_INPUT(GZxSceneDoc*, Document, document_) = nullptr;
  YLX_INPUT(UloRef<QNxUnitManager>, UnitManager, unitManager_);
  YLX_INPUT(QNxUnitComplex, DistanceUnit, distanceUnit_);
  YLX_INPUT(QNxUnitComplex, AngleUnit, angleUnit_);

 private:
  const PickList& WrapFaces() const { return setFaces_.IsEmpty() ? facePicks_ : setFaces_; }
  HWxResult Choose(const FeatureStates& states, UloRef<QNxBody>& body) const;
  void TakeProfile(FeatureStates& states);
  void TakeLengths(FeatureStates& states);
  void TakeColor(FeatureStates& states);

  Source<QNxProfile, NFxProfileCreateReq> profile_;
  PickList setFaces_{zox::EntityKind::Face};
  PickList facePicks_{zox::EntityKind::Face};
  PickList profilePicks_{zox::EntityKind::None};
  PickList bodyPicks_{zox::EntityKind::Body};
  bool reversed_ = false;
  bool bothWays_ = false;
  bool fromPlane_ = false;  // the plane of the sketch becomes the new face
  bool wraps_ = false;
  bool defaultColor_ = true;
  HQxColor color_;
};
