#pragma once

#include <string>
#include <vector>

#include "Request/FeatureData.h"
#include "Request/MoveBodies/TransformMove.h"

// Inputs of a pushed face: faces of one body that go outwards by a distance, or are moved or turned. Their neighbours
// follow.
//   [{…}#1] Create Push Face | Faces = ENTITYVect … | Move Type = Int 0 | Distance = String "2 mm" |;
class MoveFaceData : public FeatureDataOf<InputModel> {
 public:
  enum EMoveType : int {
    E_Outwards,
    E_Moved,  // as its move says
    E_Direct  // by the transform of a direct edit, which its composer drives
  };

  explicit MoveFaceData(const UloRef<QNxComponent>& component);

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  std::vector<std::size_t> GetFamilyParameters() const override;

  UloRef<QNxComponent> GetContainingComp() const { return GetContainingPart(); }
  const UloRef<QNxUnitManager>& GetUnitManager() const { return units_; }
  const QNxUnitComplex& GetDistanceUnit() const { return distanceUnit_; }
  const QNxUnitComplex& GetAngleUnit() const { return angleUnit_; }

  const SmartPtr<GZxSelectionSet>& GetFaceSet() const { return faces_.GetSelectionSet(); }
  TransformMove& GetMove() { return move_; }
  void SetMove(TransformMove::ETransformType type) { move_ = TransformMove(type); }

  YLX_INPUT(int, MoveType, type_) = E_Outwards;
  YLX_INPUT(std::wstring, Distance, distance_) = L"1 mm";

 private:
  HWxResult TakeTransform(FeatureStates& states);

  PickList faces_{zox::EntityKind::Face};
  TransformMove move_{TransformMove::kFreeDrag};
  UloRef<QNxUnitManager> units_;
  QNxUnitComplex distanceUnit_, angleUnit_;
};
