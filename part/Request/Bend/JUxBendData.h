#pragma once

#include <string>

#include "qn/units/QNxEnum.h"
#include "yl/feature/InputModel.h"

class QNxLine2;

// Inputs of a bend: a line of a sketch on the body, and two of radius, angle and length of the arc.
//   [{…}#1] Create Bend | Line = UloRef 15.1 | Given = Int 0 | Radius = String "5 mm" | Angle = String "90 deg" |;
class JUxBendData : public InputModel {
 public:
  explicit JUxBendData(const UloRef<QNxPart>& part) : InputModel(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  std::vector<std::size_t> GetFamilyParameters() const override;

  YLX_INPUT(UloRef<QNxLine2>, BendLine, line_);
  YLX_INPUT(int, Given, given_) = QNxBendGivenEnum::E_RadiusAndAngle;
  YLX_INPUT(std::wstring, Radius, radius_) = L"10 mm";
  YLX_INPUT(std::wstring, Angle, angle_) = L"90 deg";
  YLX_INPUT(std::wstring, ArcLength, arc_) = L"10 mm";
  YLX_INPUT(bool, Flip, flip_) = false;                     // away from the viewer of the sketch
  YLX_INPUT(int, Side, side_) = QNxBendSideEnum::E_Behind;  // where the arc lies, seen from the part that stays
  YLX_INPUT(int, Moved, moved_) = QNxBendMovedEnum::E_One;
  YLX_INPUT(UloRef<QNxBody>, Body, body_);  // null: the part has one that is meant
};
