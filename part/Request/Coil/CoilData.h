#pragma once

#include <array>
#include <string>
#include <vector>

#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxUnitManager.h"
#include "yl/feature/InputModel.h"
#include "yl/feature/WireRequests.h"

class QNxLine2;

// An expression that the dialog shows, and what it calls it. A number is taken without its sign; only the taper has
// one.
#define COIL_VALUE(Which, value)                                                   \
 public:                                                                           \
  const std::wstring& Get##Which##Value() const { return values_[value].text; }    \
  void Set##Which##Value(const std::wstring& text) { values_[value].text = text; } \
  void Set##Which##Value(double number) { SetNumber(value, number); }              \
  const std::wstring& Get##Which##Name() const { return values_[value].name; }     \
  void Set##Which##Name(const std::wstring& name) { values_[value].name = name; }  \
                                                                                   \
 private:

// The inputs of a coil: a profile winds about an axis.
class CoilData : public InputModel {
 public:
  // The two of pitch, revolutions and height that are given; the third one follows. A spiral has no height.
  enum ECoilType : int { E_PitchAndRevolutions, E_RevolutionsAndHeight, E_PitchAndHeight, E_Spiral };
  enum EValue : std::size_t {
    E_Pitch,
    E_Height,
    E_Revolutions,
    E_Taper,
    E_StartTransition,
    E_StartFlat,
    E_EndTransition,
    E_EndFlat,
    E_ValueCount
  };

  explicit CoilData(const UloRef<QNxPart>& part = {});

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  std::vector<std::size_t> GetFamilyParameters() const override;

  std::wstring GetFeatureName() const { return GetFeature() ? GetFeature()->GetBrowserLabel() : std::wstring(); }

  // A profile, or a request that makes it first: of closed loops for a solid, of any curves for a surface. Each takes
  // the place of the others.
  UloRef<QNxProfile> GetProfile() const { return Taken().Get(); }
  void SetProfile(const UloRef<QNxProfile>& profile) { closed_ = open_ = profile; }
  SmartPtr<NFxProfileCreateReq> GetProfileReq() const { return SmartPtr<NFxProfileCreateReq>(closed_.GetRequest()); }
  void SetProfileReq(const SmartPtr<NFxProfileCreateReq>& request) { SetRequest(closed_, request); }
  SmartPtr<RQxProfileFromPathCreateReq> GetProfileFromPathReq() const {
    return SmartPtr<RQxProfileFromPathCreateReq>(open_.GetRequest());
  }
  void SetProfileFromPathReq(const SmartPtr<RQxProfileFromPathCreateReq>& request) { SetRequest(open_, request); }

  std::vector<UloRef<QNxLoop>> GetLoops() const;  // of the profile, or of the request that will make it
  UloRef<QNxPlanarSketch> GetSketch() const;
  WrgPoint3d GetProfileCentroid() const;  // the middle of the first loop; without one the origin

  int GetBoolOp() const { return operation_; }  // QNxOperationEnum
  void SetBoolOp(int operation) { operation_ = operation; }
  bool IsSurface() const { return operation_ == QNxOperationEnum::E_Surface; }

  // Whether the driving values can be read and are in range. The angles of the ends are not looked at.
  bool HasValidValues() const;

  // The picks of the dialog. The one for the axis decides, a sketch line or a work axis.
  SmartPtr<GZxSelectionSet> GetProfileSelSet() { return Made(profilePicks_); }
  SmartPtr<GZxSelectionSet> GetAxisSelSet() { return Made(axisPicks_); }
  SmartPtr<GZxSelectionSet> GetBodySelSet() { return Made(bodyPicks_); }
  SmartPtr<GZxSelectionSet> GetPathSelSet() { return Made(pathPicks_); }

  int GetSolidIsPossible() const { return solidIsPossible_; }
  void SetSolidIsPossible(int possible) { solidIsPossible_ = possible != 0; }
  bool EditingFeature() const { return editing_; }
  void SetEditingFeature(bool editing) { editing_ = editing; }

  COIL_VALUE(Pitch, E_Pitch)
  COIL_VALUE(Height, E_Height)
  COIL_VALUE(Revolutions, E_Revolutions)
  COIL_VALUE(TaperAngle, E_Taper)
  COIL_VALUE(StartTransAng, E_StartTransition)
  COIL_VALUE(StartFlatAng, E_StartFlat)
  COIL_VALUE(EndTransAng, E_EndTransition)
  COIL_VALUE(EndFlatAng, E_EndFlat)

  YLX_INPUT(int, CoilType, type_) = E_PitchAndRevolutions;
  YLX_INPUT(int, StartCondition, startCondition_) = 0;  // not 0: the end lies flat
  YLX_INPUT(int, EndCondition, endCondition_) = 0;
  YLX_INPUT(int, Reverse, reverse_) = 0;
  YLX_INPUT(int, Rotation, rotation_) = 1;          // 0: left-handed
  YLX_INPUT(UloRef<QNxBody>, SelectedBody, body_);  // null: the request chooses
  YLX_INPUT(int, NumSolids, solids_) = 0;           // kept for the dialog
  YLX_INPUT(UloRef<QNxUnitManager>, UnitManager, unitManager_);
  YLX_INPUT(QNxUnitComplex, AngleUnit, angleUnit_);
  YLX_INPUT(QNxUnitComplex, DistanceUnit, distanceUnit_);
  YLX_INPUT(QNxUnitComplex, AbsoluteUnit, absoluteUnit_) = QNxUnitConstant();

 private:
  struct Value {
    std::wstring text, name;
  };

  using Profile = Source<QNxProfile, LoopRequest<QNxLoop, QNxPlanarSketch>>;

  const Profile& Taken() const { return IsSurface() ? open_ : closed_; }
  void SetRequest(Profile& profile, const SmartPtr<GZxChangeRequest>& request);
  static SmartPtr<GZxSelectionSet> Made(SmartPtr<GZxSelectionSet>& picks);
  void SetNumber(EValue value, double number);
  const QNxUnitComplex& UnitOf(EValue value) const;
  void TakeAxisPick();
  UloRef<QNxLine3> TakeAxis(FeatureStates& states);
  bool TakeValues(FeatureStates& states);
  bool TakeBody(FeatureStates& states, const UloRef<QNxPlanarSketch>& sketch);
  void RegisterAll(FeatureStates& states) const;
  bool IsInternal(EValue value) const;  // follows from others, or is not used
  void PassValue(YLxLine& line, EValue value);
  void Read(FeatureStates& states);
  void ReadAxis(FeatureStates& states);
  void ReadBody(FeatureStates& states);

  std::array<Value, E_ValueCount> values_;
  Profile closed_, open_;  // for a solid, for a surface
  int operation_ = QNxOperationEnum::E_Base;
  bool solidIsPossible_ = true;
  bool editing_ = false;
  SmartPtr<GZxSelectionSet> profilePicks_, axisPicks_, bodyPicks_, pathPicks_;
  // The curve from which the axis was picked, or that a line names
  UloRef<QNxLine2> axisCurve_;
  UloRef<QNxLine3> axis_;
};
#undef COIL_VALUE
