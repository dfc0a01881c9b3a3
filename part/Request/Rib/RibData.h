#pragma once

#include <string>
#include <vector>

#include "qn/sketch/QNxRibUtil.h"
#include "qn/units/QNxUnitManager.h"
#include "wrg/BBox.h"
#include "yl/feature/InputModel.h"
#include "yl/feature/WireRequests.h"

class QNxRibPreviewPacket;

// The inputs of a rib: a thin wall that grows from curves of a sketch to a body, and posts that stand in it. The texts
// are expressions.
class RibData : public InputModel {
 public:
  enum EDirectionType : int { E_Normal, E_Flipped, E_InPlane, E_InPlaneFlipped };
  enum ETerminationType : int { E_Distance, E_ToNext };
  enum eTypeOfPreview : int { E_ProfilePreview, E_FeaturePreview };
  using UsageData = GZxChangeRequest::UsageData;
  using Loops = std::vector<UloRef<QNxLoop>>;
  using Points = std::vector<UloRef<QNxPoint2>>;

  explicit RibData(const UloRef<QNxPart>& part = {});

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  YLxLine::Requests GetRequestsBefore() override;
  std::vector<std::size_t> GetFamilyParameters() const override;

  std::wstring GetFeatureName() const { return GetFeature() ? GetFeature()->GetBrowserLabel() : std::wstring(); }
  void TakeUnits(const UloRef<QNxUnitManager>& manager);  // of a document, whose units the texts mean

  // A request makes the profile first; what it has made takes the place of the one that is set.
  const SmartPtr<RQxOpenProfileFromPathCreateReq>& GetProfileReq() const { return profile_.GetRequest(); }
  void SetProfileReq(const SmartPtr<RQxOpenProfileFromPathCreateReq>& request) { profile_.SetRequest(request); }
  UloRef<QNxOpenProfile> GetOpenProfile() const { return profile_.Get(); }
  void SetOpenProfile(const UloRef<QNxOpenProfile>& profile) { profile_ = profile; }
  // A request that makes the profile anew, from the curves that it has.
  void RenewProfile();
  void MakeProfileOf(const Loops& loops);

  const Loops& GetLoops() const;
  std::vector<UloRef<QNxCurve2>> GetProfileCurves() const;
  UloRef<QNxPlanarSketch> GetSketch() const;
  WrgVector3d GetSketchNormal() const;  // null without a sketch
  // The middle of the first curve, and what lies on its left. False, and nothing changes, without one.
  bool GetProfileCenterPoint(WrgPoint3d& point, WrgVector3d& direction) const;
  WrgMatrix3d GetOccurrenceTransform() const;

  // The body that the rib is added to, when none was chosen
  static UloRef<QNxBody> FindTargetBody(const UloRef<QNxPlanarSketch>& sketch);

  // The picked points that posts stand on
  const SmartPtr<GZxSelectionSet>& GetPostLocationSet();
  HWxResult AutoSelectPostPoints(const UloRef<QNxPlanarSketch>& sketch, TQxScenePath scenePath, bool& anySelected);

  // Computes what the dialog shows: the ways in which the rib can grow, how far it is to the body along the normal, and
  // a box round the extended profile, in the coordinates of the sketch.
  void ComputeDirectionVectorsAndBBox();
  const std::vector<WrgVector3d>& GetDirectionVectors() const { return directions_; }
  const std::vector<double>& GetDistances() const { return distances_; }
  const BBox& GetBoundingBox() const { return box_; }

  void PopulatePreviewPacket(eTypeOfPreview type, QNxRibPreviewPacket* packet) const;
  bool AddUsageData(UsageData& data) const;

  YLX_INPUT(bool, FromAPI, fromApi_) = false;  // the post centres count, not the picked points
  YLX_INPUT(std::wstring, Extent, extent_);
  YLX_INPUT(std::wstring, Thickness, thickness_);
  YLX_INPUT(std::wstring, TaperAngle, taperAngle_);
  YLX_INPUT(ETerminationType, TerminationType, termination_) = E_ToNext;
  YLX_INPUT(bool, Ok, isOk_) = false;
  YLX_INPUT(bool, TwoWay, twoWay_) = true;
  YLX_INPUT(bool, NormalCreationType, normalCreation_) = true;
  YLX_INPUT(bool, ControlThickAtRoot, thickAtRoot_) = false;
  YLX_INPUT(bool, ExtendProfile, extendProfile_) = true;
  YLX_INPUT(bool, Reverse, reverse_) = false;
  YLX_INPUT(EDirectionType, DirectionType, direction_) = E_Flipped;
  YLX_INPUT(UloRef<QNxUnitManager>, UnitManager, unitManager_);
  YLX_INPUT(QNxUnitComplex, ExtentUnit, extentUnit_);
  YLX_INPUT(QNxUnitComplex, ThicknessUnit, thicknessUnit_);
  YLX_INPUT(QNxUnitComplex, TaperAngleUnit, taperUnit_);
  YLX_INPUT(Points, PostCenterPoints, postCenters_);
  YLX_INPUT(std::wstring, PostDiameter, postDiameter_);
  YLX_INPUT(std::wstring, PostDraftAngle, postDraft_);
  YLX_INPUT(std::wstring, PostOffsetAboveSketch, postOffset_);
  YLX_INPUT(QNxUnitComplex, PostDiameterUnit, postDiameterUnit_);
  YLX_INPUT(QNxUnitComplex, PostDraftAngleUnit, postDraftUnit_);
  YLX_INPUT(QNxUnitComplex, PostOffsetAboveSketchUnit, postOffsetUnit_);
  YLX_INPUT(UloRef<QNxBody>, TargetBody, targetBody_);
  YLX_INPUT(unsigned long, KRVUIData, usage_) = 0;
  YLX_INPUT(bool, SkipBooleanForPreview, skipBoolean_) = false;

 public:
  bool IsOk() const { return isOk_; }

 private:
  // The feature and its profile share the inputs: along the normal of the sketch the feature has how far the wall
  // grows and the profile how thick it is, in the plane of the sketch it is the other way round.
  struct Wall {
    const std::wstring& depth;
    bool flip;
    bool thickAtRoot;
    int extent;  // QNxTerminationEnum
  };
  bool IsNormal() const { return direction_ == E_Normal || direction_ == E_Flipped; }
  int GrowthExtent() const;
  int SidesExtent() const;
  Wall OfFeature() const;
  Wall OfProfile() const;
  void SetUp(RQxOpenProfileFromPathCreateReq& request) const;

  double Evaluate(const std::wstring& text, const QNxUnitComplex& unit) const;  // 0 when it has no value
  ZOxBODY GetTargetShape() const;

  void PassProfile(YLxLine& line);
  void TakeProfile(FeatureStates& states, const UloRef<QNxOpenProfile>& profile);
  void TakeWall(FeatureStates& states, const UloRef<QNxOpenProfile>& profile) const;
  void TakeBody(FeatureStates& states) const;
  void TakeDepth(FeatureStates& states) const;
  HWxResult TakeTaper(FeatureStates& states) const;
  void TakePosts(FeatureStates& states);
  void TakeImprint(const FeatureStates& states) const;
  void Read(FeatureStates& states);
  void ReadProfile(const FeatureStates& states);
  void ReadPosts(FeatureStates& states);

  Source<QNxOpenProfile, RQxOpenProfileFromPathCreateReq> profile_;
  SmartPtr<GZxSelectionSet> postLocations_;
  mutable Loops loops_;
  std::vector<WrgVector3d> directions_;
  std::vector<double> distances_;
  BBox box_;
  bool isReplayed_ = false;  // the values are those of a transcript line
};
