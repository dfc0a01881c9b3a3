#pragma once

#include <string>

#include "qn/units/QNxEnum.h"
#include "yl/feature/InputModel.h"

// Inputs of a chamfer: edges, and how much it takes off beside them. Where the sides differ, the distance counts on a
// face that was picked.
//   [{…}#1] Create Chamfer | Edges = ENTITYVect … | Type = Int 0 | Distance = String "1 mm" |;
class ChamferData : public InputModel {
 public:
  explicit ChamferData(const UloRef<QNxPart>& part) : InputModel(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  std::vector<std::size_t> GetFamilyParameters() const override;

  const SmartPtr<GZxSelectionSet>& GetEdgeSet() const { return edges_.GetSelectionSet(); }
  const SmartPtr<GZxSelectionSet>& GetFaceSet() const { return face_.GetSelectionSet(); }

  YLX_INPUT(int, ChamferType, type_) = QNxChamferTypeEnum::E_EqualDistance;
  YLX_INPUT(std::wstring, Distance, distance_) = L"1 mm";
  YLX_INPUT(std::wstring, SecondDistance, second_) = L"1 mm";
  YLX_INPUT(std::wstring, Angle, angle_) = L"45 deg";  // between the picked face and the new one

 private:
  PickList edges_{zox::EntityKind::Edge}, face_{zox::EntityKind::Face};
};
