#pragma once

#include <memory>

#include "Request/BodyPickData.h"

class LimitEntityObject;

// Inputs of the feature that fills the volume between surfaces, solids and work planes, or takes it away from a body.
class FillDrainData : public BodyPickData {
 public:
  enum EDirection : int { E_NormalSide, E_OppositeSide, E_NoSide };

  explicit FillDrainData(const UloRef<QNxPart>& part);
  FillDrainData(const FillDrainData& other);  // with limits of its own
  FillDrainData& operator=(const FillDrainData& other);
  ~FillDrainData() override;

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;

  void Reset();

  // The model keeps the limits.
  LimitEntityObject* AddLimitEntityObject();
  LimitEntityObject* GetLimitEntityObject(int index) const;  // null when there is none
  size_t GetNumberOfLimitingEntities() const { return limits_.size(); }
  bool RemoveLimitEntityObject(int index);
  bool RemoveLimitEntityObject(LimitEntityObject* limit);

  SmartPtr<GZxSelectionSet> GetLimitingEntitySelectionSet() const { return Picks(); }

  // Finds the centre and the normal of a limit from what was picked for it.
  void ComputeCentroidAndNormal(LimitEntityObject* limit) const;
  // The side towards the other limits, unless the user has chosen one.
  void ComputeDefaultDirection(LimitEntityObject* limit) const;
  static bool IsValidFeatureForSelectAll(const UloRef<QNxFeature>& feature, const UloRef<QNxPart>& part);

  std::vector<UloRef<QNxBody>> GetLimitingBodies() const;
  static std::wstring LabelOf(const UloRef<QNxState>& limit);  // a body goes by the feature that made it

  YLX_INPUT(UloRef<QNxBody>, BlankBody, blank_);  // that is changed when no new one is made
  YLX_INPUT(bool, FillOperation, fills_) = true;
  YLX_INPUT(bool, CreateNewBodyOption, makesBody_) = false;
  YLX_INPUT(bool, OnlyOneSolid, onlyOneSolid_) = false;

 private:
  void SetLimits(FeatureStates& states) const;
  UloRef<QNxBody> ChooseTarget(const FeatureStates& states) const;
  UloRef<QNxBody> ChooseNewBody(const FeatureStates& states, bool& made) const;
  void Read(FeatureStates& states);
  void ReadLimits(const FeatureStates& states);

  std::vector<std::unique_ptr<LimitEntityObject>> limits_;
};

// A limit, and the side of it on which the volume lies.
class LimitEntityObject {
 public:
  const UloRef<QNxState>& GetLimitEntity() const { return entity_; }
  void SetLimitEntity(const UloRef<QNxState>& entity);  // only a body or a plane

  YLX_INPUT(std::wstring, Name, name_);
  YLX_INPUT(FillDrainData::EDirection, Direction, direction_) = FillDrainData::E_NoSide;
  YLX_INPUT(WrgPoint3d, Centroid, centroid_);
  YLX_INPUT(WrgVector3d, Normal, normal_);
  YLX_INPUT(bool, UserSetDirection, userSetDirection_) = false;
  YLX_INPUT(ZOxBODY, SMIBody, body_);
  YLX_INPUT(SmartPtr<GZxSelectionSet>, SelectionSet, picks_);

 private:
  UloRef<QNxState> entity_;
};
