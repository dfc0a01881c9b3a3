#pragma once

#include <functional>
#include <string>
#include <vector>

#include "gz/GZxSelectionSet.h"
#include "qn/sketch/QNxDirection.h"
#include "qn/units/QNxUnitManager.h"
#include "yl/YLxLine.h"
#include "yl/feature/InputModel.h"

// A move of bodies, as a dialog, a transcript line and a feature have it. Values are expressions; the name beside one
// is that of the parameter that has it already, and that an edit changes.
class TransformMove {
 public:
  enum ETransformType : uint32_t { kFreeDrag, kTranslate, kRotate, kDirect, kSnapToBed };
  using Fragment = UloRef<QNxFragment>;
  using Units = UloRef<QNxUnitManager>;

  explicit TransformMove(ETransformType type);

  ETransformType GetType() const { return type_; }
  // When the model last was computed something was wrong with the move. It is left out until it is edited.
  bool HasWarning() const { return warning_; }
  void SetWarning(bool warning) { warning_ = warning; }

  const SmartPtr<GZxSelectionSet>& GetDirectionSelSet() const { return directionPicks_; }
  const QNxDirection& GetDir() const { return direction_; }
  QNxDirection& GetDir() { return direction_; }
  void UpdateDirection();  // takes over what is picked

  // Whether the move is complete and its values make sense.
  bool IsOk(const Fragment& fragment, const Units& units) const;
  const WrgMatrix3d& GetTransformMaxtrix() const { return matrix_; }
  void SetTransformMaxtrix(const WrgMatrix3d& matrix) { matrix_ = matrix; }
  void UpdateTransformMatrix(const Fragment& fragment, const Units& units);  // from the values, for a preview

  void Keys(YLxLine& line, const UloRef<QNxPart>& part, const std::wstring& number, bool creates);
  // Drives the values of a direct move, which belongs to a direct edit.
  using Composer = std::function<HWxResult(FeatureStates& states, const UloRef<QNxTransform>& transform,
                                           std::vector<UloRef<QNxReal>>& parameters)>;
  void SetComposer(Composer composer) { composer_ = std::move(composer); }
  // Makes the transform in place of the one that the step had, and adds its parameters. A step that was copied out of
  // a direct edit keeps its own, with what drives it.
  HWxResult Build(FeatureStates& states, UloRef<QNxTransform>& transform, std::vector<UloRef<QNxReal>>& parameters);
  void Read(const FeatureStates& states, const UloRef<QNxTransform>& transform);

  YLX_INPUT(std::wstring, DeltaX, x_);
  YLX_INPUT(std::wstring, DeltaY, y_);
  YLX_INPUT(std::wstring, DeltaZ, z_);
  YLX_INPUT(std::wstring, Distance, distance_);
  YLX_INPUT(std::wstring, Angle, angle_);
  YLX_INPUT(std::wstring, DeltaXName, xName_);
  YLX_INPUT(std::wstring, DeltaYName, yName_);
  YLX_INPUT(std::wstring, DeltaZName, zName_);
  YLX_INPUT(std::wstring, DistanceName, distanceName_);
  YLX_INPUT(std::wstring, AngleName, angleName_);
  YLX_INPUT(WrgPoint3d, ArrowPt, arrow_);  // where the direction is shown; a rotation has its centre there
  YLX_INPUT(bool, Flip, flip_) = false;
  YLX_INPUT(UloRef<QNxGeometry3>, CachedGeom, cachedGeometry_);  // the direction of a move with a warning

 private:
  void DirectionKeys(YLxLine& line, const UloRef<QNxPart>& part, const wchar_t* key, const std::wstring& number);
  void TakePick(const GZxSelection& pick);
  void NameDirection();
  HWxResult MakeSnap(const FeatureStates& states, const UloRef<QNxTransform>& transform);
  HWxResult MakeDirection(const FeatureStates& states, UloRef<QNxGeometry3>& direction);
  void ReadDirection(const FeatureStates& states, const UloRef<QNxGeometry3>& direction);

  ETransformType type_;
  bool warning_ = false;
  QNxDirection direction_;
  _GeomId directionName_;  // of an edge or face; it may move with the bodies, so it is named before
  ZOxENTITY named_;        // the pick that has the name; null when a line told it
  SmartPtr<GZxSelectionSet> directionPicks_;
  WrgMatrix3d matrix_;
  Composer composer_;
};
