#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "Request/ApproxOffset.h"
#include "Request/FaceThickness.h"
#include "Request/FeatureData.h"
#include "qn/units/QNxUnitManager.h"

class TQxSelection;

// Faces whose walls have another thickness than the others.
class ShellThicknessOverride : private FaceThickness {
 public:
  explicit ShellThicknessOverride(std::wstring thickness = {}) { text = std::move(thickness); }

  const std::wstring& GetThickness() const { return text; }
  void SetThickness(const std::wstring& thickness) { text = thickness; }
  const std::wstring& GetName() const { return name; }
  void SetName(const std::wstring& itsName) { name = itsName; }
  SmartPtr<GZxSelectionSet> GetSelectionSet() const { return faces.GetSelectionSet(); }
  void SetPartNode(const UloRef<KVxPartNode>& node) { partNode_ = node; }
  void AddFace(const ZOxFACE& face);

 private:
  friend class ShellUIData;

  bool removed_ = false;
  UloRef<KVxPartNode> partNode_;
};

// Inputs of the shell feature: bodies that are hollowed out, the faces where they are open, and the thickness of the
// walls.
class ShellUIData : public FeatureDataOf<InputModel>, public ApproxOffset {
 public:
  enum EShellDirection : int { E_Inside, E_Outside, E_Midplane };
  using UsageData = GZxChangeRequest::UsageData;

  explicit ShellUIData(const UloRef<QNxPart>& part = {});

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  std::vector<std::size_t> GetFamilyParameters() const override;

  // The part is that of the component.
  void SetComponentNode(const UloRef<YLxComponentNode>& node) override;
  // The path to the component, by default that of the first face. The first one that is set stays.
  TQxScenePath GetComponentPath() const;
  bool SetComponentPath(const TQxScenePath& path);

  void AddFace(const ZOxFACE& face);  // to the removed ones
  SmartPtr<GZxSelectionSet> GetRemovedFacesSelectionSet() const { return removed_.GetSelectionSet(); }
  void SetRemovedFacesSelectionSet(const SmartPtr<GZxSelectionSet>& faces) { removed_.SetSelectionSet(faces); }
  void AddBlankBody(const UloRef<QNxBody>& body);
  bool AlreadySelected(const SmartPtr<TQxSelection>& selection) const;

  // Overrides that were removed stay in the list, and count no more.
  ShellThicknessOverride* NewOverride();
  ShellThicknessOverride* GetNextOverride(const ShellThicknessOverride* previous, bool includeRemoved = false) const;
  bool RemoveOverride(ShellThicknessOverride* override);
  std::vector<ShellThicknessOverride*> GetThicknessOverrides() const;
  std::size_t GetAllUniqueFaceSelectionsSize() const;  // of the overrides

  // The first thickness of the process is the one that models are reset to.
  const std::wstring& GetDefaultThickness() const { return thickness_; }
  void SetDefaultThickness(const std::wstring& text);
  void Reset();

  // Kept for the dialog
  bool EditingFeature() const { return editing_; }
  void SetEditingFeature(bool editing) { editing_ = editing; }
  bool IsAutomaticFaceChain() const { return chain_; }
  void SetAutomaticChain(bool chain) { chain_ = chain; }
  bool IsOnlyOneSolidBody() const { return onlyOneBody_; }
  void SetOnlyOneSolidBody(bool only) { onlyOneBody_ = only; }

  // The value in front of a unit; "0" for a text that has none.
  std::wstring EvaluateValue(const std::wstring& expression, const QNxUnitComplex& unit) const;
  bool GetKRVCustomData(UsageData& data) const;

  YLX_INPUT(int, ShellDirection, direction_) = E_Inside;
  YLX_INPUT(std::vector<UloRef<QNxBody>>, BlankBodies, bodies_);  // empty: the part has one that is meant
  YLX_INPUT(std::wstring, DefaultThicknessName, thicknessName_);
  YLX_INPUT(UloRef<QNxUnitManager>, UnitManager, units_);
  YLX_INPUT(QNxUnitComplex, ThicknessUnit, thicknessUnit_) = QNxUnitMeter();
  YLX_INPUT(unsigned long, KRVUIData, usage_) = 0;

 private:
  std::vector<FaceThickness*> CountedOverrides() const;  // that have faces
  void TakeThickness(FeatureStates& states, std::uint32_t failure);

  bool editing_ = false;
  bool chain_ = true;
  bool onlyOneBody_ = false;
  std::wstring thickness_;
  PickList removed_{zox::EntityKind::Face};
  std::vector<std::unique_ptr<ShellThicknessOverride>> overrides_;
};
