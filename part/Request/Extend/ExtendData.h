#pragma once

#include <span>

#include "afx/CString.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxUnitManager.h"
#include "yl/feature/InputModel.h"

// Inputs of the feature that lets surfaces grow over open edges: by a distance, or up to a work plane or a face.
class ExtendData : public InputModel {
 public:
  using EExtension = QNxEdgeExtensionEnum::EdgeExtensionEnumValue;
  using ETermination = QNxTerminationEnum::QNxTerminationEnumValue;
  using Selections = SmartPtr<GZxSelectionSet>;

  explicit ExtendData(const UloRef<QNxPart>& part) : InputModel(part) {}  // for a line or a feature to fill
  ExtendData(const UloRef<QNxPart>& part, const Selections& edges, EExtension extension, const CString& distance,
             const UloRef<QNxUnitManager>& unitManager, const QNxUnitComplex& expectedUnit);
  // The first pick of the other set is the plane or face.
  ExtendData(const UloRef<QNxPart>& part, const Selections& edges, EExtension extension, const Selections& toSurface,
             bool extendsTermination);

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  std::vector<std::size_t> GetFamilyParameters() const override;

  UloRef<QNxPart> GetPart() const { return GetContainingPart(); }
  const Selections& GetEdgeSelectionSet() const { return edges_.GetSelectionSet(); }
  void SetEdgeSelectionSet(const Selections& edges) { edges_.SetSelectionSet(edges); }
  const Selections& GetToSurfaceSelectionSet() const { return toSurface_.GetSelectionSet(); }
  void SetToSurfaceSelectionSet(const Selections& toSurface) { toSurface_.SetSelectionSet(toSurface); }
  void ClearSelectionSets();

  EExtension GetEdgeExtensionType() const { return extension_; }
  ETermination GetTerminationType() const { return termination_; }
  // Counts in the units of the document that the command runs in.
  const CString& GetStrDistance() const { return distance_; }
  const UloRef<QNxUnitManager>& GetDistanceUnitManager() const { return unitManager_; }
  const QNxUnitComplex& GetDistanceExpectedUnit() const { return expectedUnit_; }
  // The whole surface of the face ends the extension, not only the face.
  bool GetExtendTerminationSurface() const { return extendsTermination_; }

  // Kept for the dialog
  bool IsOk() const { return ok_; }
  void SetOk(bool ok) { ok_ = ok; }

 private:
  UloRef<QNxPlane> GetToPlane() const;
  std::vector<_GeomId> GetToFace() const;
  HWxResult LookInOwners(uint32_t failure);
  void TakeOwners(std::span<const ZOxENTITY> picked);
  HWxResult TakeDistance(FeatureStates& states) const;
  void Read(FeatureStates& states);
  void PickPlane(const UloRef<QNxPlane>& plane);

  PickList edges_{zox::EntityKind::Edge};
  PickList toSurface_{zox::EntityKind::Face};
  // Lines tell the body of each edge, and of the face behind them. They count where the name of one doesn't.
  std::vector<UloRef<QNxBody>> bodies_;
  std::vector<std::int32_t> owners_;

  EExtension extension_ = QNxEdgeExtensionEnum::E_Extend;
  ETermination termination_ = QNxTerminationEnum::E_Distance;
  CString distance_;
  UloRef<QNxUnitManager> unitManager_;
  QNxUnitComplex expectedUnit_;
  bool extendsTermination_ = false;
  bool ok_ = false;
};
