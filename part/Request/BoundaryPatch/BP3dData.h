#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Request/BoundaryPatch/BP3dSet.h"
#include "Request/FeatureData.h"
#include "qn/units/QNxUnitManager.h"
#include "yl/feature/WireRequests.h"

class NFxProfileBodySelection;

// The rails that guide a patch, by their kind. Work points stand among the points in space.
struct BP3dGuideRailSet {
  std::vector<ZOxEDGE> edges;
  std::vector<ZOxVERTEX> vertices;
  std::vector<UloRef<QNxCurve2>> curves2;
  std::vector<UloRef<QNxPoint2>> points2;
  std::vector<UloRef<QNxCurve3>> curves3;
  std::vector<UloRef<QNxPoint3>> points3;

  std::vector<UloRef<QNxState>> Drawn() const;  // all but edges and vertices
};

// The inputs of a patch that fills what is within boundaries: of edges and curves, with a condition for each set of
// them, and with rails on which the surface lies; or a profile of a sketch. Weights and tension are expressions.
class BP3dData : public FeatureDataOf<InputModel> {
 public:
  enum ECurrentSelection : int { E_PickNothing, E_PickBoundary, E_PickRails };
  enum ESelectionType : int {
    E_NotUsable,
    E_FaceLoop,
    E_Sketch,
    E_Sketch3d,
    E_Profile,
    E_SketchCurve,  // or a point on it, or on an edge
    E_Sketch3dCurve,
    E_Edge,
    E_Point
  };

  explicit BP3dData(const UloRef<QNxPart>& part);
  BP3dData(const BP3dData&) = delete;
  BP3dData& operator=(const BP3dData&) = delete;

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  UloRef<QNxFeature> MakeFeature(const UloRef<QNxTemplate>& made) const override;

  // Boundaries, and the sets of the current one
  BP3dSet* AddBP3dBoundary();
  BP3dSet* AddBP3dEdgeBoundarySet();  // null without a current boundary
  BP3dSet* AddBP3dSketchBoundarySet();
  std::vector<BP3dBoundary*> GetBoundaries() const;
  BP3dBoundary* GetBoundary(int index) const;  // null when there is none
  int GetBoundarySetSize() const { return static_cast<int>(boundaries_.size()); }
  int GetBoundarySegmentSetSize() const;
  BP3dSet* GetBoundarySegmentSet(int index) const;
  void RemoveBoundary(int index);  // the one before it becomes the current one
  void RemoveBoundarySegment(int index);
  bool RemoveEmptyBoundaries(bool includeFirst, int& removed);  // true: the current one was among them
  void ResetBoundaryCounter() { counter_ = 0; }
  void Forget(const BP3dSet* set);  // it goes

  BP3dBoundary* GetCurrentBoundary() const { return boundary_; }
  void SetCurrentBoundary(BP3dSet* boundary) { boundary_ = dynamic_cast<BP3dBoundary*>(boundary); }
  BP3dSet* GetCurBP3dSet() const { return set_; }
  void SetCurBP3dSet(BP3dSet* set) { set_ = set; }

  // Picks
  static ESelectionType ValidateSelection(const SmartPtr<GZxSelection>& pick);
  bool Contains(const SmartPtr<GZxSelection>& pick) const;
  void Remove(const SmartPtr<GZxSelectionSet>& picks);
  bool TranslateSelectionsIntoEntities();
  void InitPointCountPairs();
  int TotalBoundarySelections() const;
  bool IsSelectionOk() const;
  void UpdateBoundaryColors(const BP3dSet* highlighted);
  void FeatureEdited();

  bool GetWeightDoubleFromString(const std::wstring& text, double& value) const;
  static bool WeightInRange(double weight) { return weight >= -1e-10 && weight <= 1.0000000001; }
  bool WeightIsValid(const std::wstring& text) const;
  bool AreWeightsOK() const;  // of edges with a condition

  // A profile in place of boundaries. A request makes it first, and takes the place of one that is set.
  bool BoundaryDefinedByProfile() const;
  const SmartPtr<NFxProfileCreateReq>& GetProfileReq() const { return profile_.GetRequest(); }
  void SetProfileReq(const SmartPtr<NFxProfileCreateReq>& request) { profile_ = request; }
  UloRef<QNxProfile> GetProfile() const { return profile_.Get(); }
  void SetProfile(const UloRef<QNxProfile>& profile) { profile_ = profile; }

  bool IsGuideRailSupported() const { return !BoundaryDefinedByProfile(); }
  SmartPtr<GZxSelectionSet> GetGuideRailSelectionSet() const { return railEdges_.GetSelectionSet(); }
  BP3dGuideRailSet GetGuideRailSet() const;

  void PushUndoSelection(const SmartPtr<GZxSelectionSet>& picks) { undo_.push_back(picks); }
  SmartPtr<GZxSelectionSet> PopUndoSelection();  // null when there is none
  bool UndoSelStackEmpty() const { return undo_.empty(); }
  void ClearUndoSelectionStack() { undo_.clear(); }

  // The preview is the body that the request would make; nothing of it stays in the part.
  int GetBoolOp() override { return QNxOperationEnum::E_Surface; }
  bool ComputePreviewBodies(std::vector<ZOxBODY*>& bodies) override;
  bool HasPreviewBody() const { return !preview_.empty(); }
  bool ShowPreviewGraphics() override { return showsPreview_; }
  void SetShowBodyPreview(bool show) { showsPreview_ = show; }
  bool EnoughForPreview() override { return IsSelectionOk() && AreWeightsOK(); }
  bool ShowPreviewBodyEdges() override { return false; }

  std::wstring GetFeatureName() const { return GetFeature() ? GetFeature()->GetBrowserLabel() : std::wstring(); }
  bool IsEditing() const { return editing_; }
  void SetIsEditing(bool editing) { editing_ = editing; }
  bool InSelectionMode() const { return picks_; }
  void SetSelectionMode(bool picks) { picks_ = picks; }  // off: picks are not shown
  bool GetFeatureHasBeenEdited() const { return edited_; }

  const std::wstring& GetDefaultWeightName() const { return weightName_; }
  const std::wstring& GetDefaultWeightValue() const { return weight_; }

  YLX_INPUT(std::wstring, TensionName, tensionName_);
  YLX_INPUT(std::wstring, TensionValue, tension_) = L"0";
  YLX_INPUT(UloRef<QNxUnitManager>, UnitManager, units_);
  YLX_INPUT(QNxUnitComplex, AbsoluteUnit, absoluteUnit_) = QNxUnitConstant();
  YLX_INPUT(QNxUnitComplex, ParamUnit, paramUnit_) = QNxUnitConstant();
  YLX_INPUT(SmartPtr<GZxSelectionSet>, ProfileSelectionSet, profilePicks_);

  // Kept for the command
  YLX_INPUT(SmartPtr<GZxSelectionSet>, BoundaryConstraintSelectionSet, constraintPicks_);
  YLX_INPUT(ECurrentSelection, CurrentSelection, current_) = E_PickBoundary;
  YLX_INPUT(int, CurBP3dSetIndex, setIndex_) = -1;
  YLX_INPUT(bool, FeaturePreviewOutOfDate, outOfDate_) = true;

 private:
  bool UsesProfile() const;
  const NFxProfileBodySelection* PickedRegion() const;
  HWxResult PreviewRegion(const NFxProfileBodySelection& region);
  GZxSelectionSetMgr* Shown() const;
  void PassBoundary(YLxLine& line, const BP3dBoundary& boundary);
  void PassSet(YLxLine& line, BP3dBoundarySelectionSet* set);
  void PassRails(YLxLine& line);
  void TakeBoundaries(FeatureStates& states);
  void TakeRails(FeatureStates& states);
  void Read(FeatureStates& states);
  void ReadBoundary(const QNxStateRow& row);
  void ReadProfile(const UloRef<QNxProfile3d>& profile);

  std::vector<std::unique_ptr<BP3dBoundary>> boundaries_;
  BP3dBoundary* boundary_ = nullptr;  // the current one
  BP3dSet* set_ = nullptr;
  int counter_ = 0;
  std::wstring weightName_, weight_ = L"1";
  Source<QNxProfile, NFxProfileCreateReq> profile_;
  PickList railEdges_{zox::EntityKind::Edge};
  PickList railVertices_{zox::EntityKind::Vertex};  // among the same picks
  std::vector<SmartPtr<GZxSelectionSet>> undo_;
  std::vector<ZOxBODY> preview_;
  bool showsPreview_ = true;
  bool editing_ = false;
  bool edited_ = false;
  bool picks_ = true;
};
