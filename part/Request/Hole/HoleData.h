#pragma once

#include <string>

#include "qn/units/QNxEnum.h"
#include "yl/feature/InputModel.h"

class QNxPoint2;

// Inputs of holes that are drilled at points of a sketch, all alike. Sizes are expressions; depths count from the
// point, which should lie on the body.
//   [{…}#1] Create Hole | Points = UloRefVect 15.1 16.1 | Form = Int 1 | Extent = Int 3 | Diameter = String "9 mm" |
//     Mouth Diameter = String "15 mm" | Mouth Depth = String "5 mm" |;
class HoleData : public InputModel {
 public:
  using Points = std::vector<UloRef<QNxPoint2>>;

  explicit HoleData(const UloRef<QNxComponent>& component) : InputModel(UloRef<QNxPart>(component)) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  std::vector<std::size_t> GetFamilyParameters() const override;

  UloRef<QNxComponent> GetComponent() const { return GetContainingPart(); }
  // Lengths of this size in the units of the document
  void InitUnits(bool, double length);

  const SmartPtr<GZxSelectionSet>& GetEndFaceSet() const { return endFace_.GetSelectionSet(); }

  YLX_INPUT(Points, HoleCenters, centers_);
  YLX_INPUT(std::wstring, HoleDiameter, diameter_) = L"5 mm";
  YLX_INPUT(std::wstring, HoleDepth, depth_) = L"10 mm";
  YLX_INPUT(std::wstring, TipAngle, tipAngle_) = L"0 deg";  // of the cone at its end; without one it ends flat
  YLX_INPUT(int, HoleForm, form_) = QNxHoleFormEnum::E_Plain;
  YLX_INPUT(std::wstring, MouthDiameter, mouthDiameter_) = L"10 mm";
  YLX_INPUT(std::wstring, MouthDepth, mouthDepth_) = L"5 mm";    // of a counterbore
  YLX_INPUT(std::wstring, MouthAngle, mouthAngle_) = L"90 deg";  // of a countersink
  YLX_INPUT(int, Termination, extent_) = QNxTerminationEnum::E_Distance;
  YLX_INPUT(bool, Flip, flip_) = false;                      // towards the viewer of the sketch
  YLX_INPUT(std::vector<UloRef<QNxBody>>, Bodies, bodies_);  // empty: the part has one that is meant

 private:
  void TakePoints(FeatureStates& states);

  PickList endFace_{zox::EntityKind::Face};
};
