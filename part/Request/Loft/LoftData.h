#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "Request/Loft/LoftAreaGraph.h"
#include "Request/Loft/LoftMapCurve.h"
#include "Request/Loft/LoftSet.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxUnitManager.h"

class KVxEdgePointSelection;
class KVxLoftDialog;
class UloSegment;

// The inputs of a loft: sections in their order, and rails through them or a line along which they stand. The texts of
// the sets are expressions in the units of the document.
class LoftData : public InputModel {
 public:
  enum ELoftType : int { E_Rails, E_CentreLine, E_Area };
  enum ECurrentSelection : int { E_PickSections, E_PickRails, E_PickCentreLine };
  enum ESelectionType : int {
    E_NotUsable,
    E_FaceLoop,
    E_Sketch,
    E_Sketch3d,
    E_ProfileRegion,
    E_PointOnCurve,
    E_Edge = 7,
    E_Point
  };

  explicit LoftData(const UloRef<QNxPart>& part = {});
  LoftData(const LoftData&) = delete;
  LoftData& operator=(const LoftData&) = delete;

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  UloRef<QNxFeature> MakeFeature(const UloRef<QNxTemplate>& made) const override;
  YLxLine::Requests GetRequestsBefore() override;
  // Tidies up before a request of the dialog runs: sections and rails without a pick go, and map points get
  // their places on the sections.
  void RemoveEmptySets(bool creates);
  void LetNewEndsGo(const UloRef<QNxFeature>& loft);
  void PlaceMapPoints();

  // Sections. Solids and surfaces have lists of their own, so that a change of mind loses none: profiles belong to
  // solids, paths to surfaces.
  LoftSet* AddLoftProfileSet() { return Add<LoftProfileSet>(solid_); }
  LoftSet* AddLoftPathSet() { return Add<LoftPathSet>(surface_); }
  LoftSet* AddLoftLoopSet() { return Add<LoftLoopSet>(Sections()); }
  LoftSet* AddLoftPointSet() { return Add<LoftPointSet>(Sections()); }
  LoftSet* GetLoftSet(int index) const { return At(Sections(), index); }  // null when there is none
  std::uint32_t GetLoftSetsSize() const { return static_cast<std::uint32_t>(Sections().size()); }
  void RemoveLoftSet(int index) { RemoveLoftSet(GetLoftSet(index)); }
  void RemoveLoftSet(const LoftSet* set) { Remove(Sections(), set); }
  void SwapLoftSet(int one, int other);
  // A section moves to the place of another one, or behind it; 0 when there is none.
  int ReorderSets(int to, int from, bool after);

  LoftSet* AddLoftGuideSet() { return Add<LoftGuideSet>(rails_); }
  LoftSet* GetLoftGuideSet(int index) const { return At(rails_, index); }
  std::uint32_t GetLoftGuideSetSize() const { return static_cast<std::uint32_t>(rails_.size()); }
  void RemoveLoftGuideSet(int index) { RemoveLoftGuideSet(GetLoftGuideSet(index)); }
  void RemoveLoftGuideSet(const LoftSet* set) { Remove(rails_, set); }
  LoftGuideSet* GetCenterLineGuide();                            // made on first use
  void SetCenterLineGuide(std::unique_ptr<LoftGuideSet> guide);  // null: there is none any more
  bool IsCenterLineGuideSet() const { return !!centreLine_; }
  std::vector<LoftSet*> GetGuides() const;  // that the type of loft uses: the rails, or the centre line

  // The rails that run through the ends of open sections
  LoftSet* GetEndGuide1() const { return endGuides_[0]; }
  LoftSet* GetEndGuide2() const { return endGuides_[1]; }
  void ResetEndGuide1(LoftSet* set) { endGuides_[0] = set; }
  void ResetEndGuide2(LoftSet* set) { endGuides_[1] = set; }
  void SetEndGuide(LoftSet* set);
  void UpdateEndGuides(bool reset);

  // Texts in the units of the document; one without a value gives 0 and false.
  bool GetLengthDoubleFromString(const std::wstring& text, double& value) const;
  bool GetAngleDoubleFromString(const std::wstring& text, double& value) const;
  bool GetUnitlessDoubleFromString(const std::wstring& text, double& value) const;
  bool GetAreaDoubleFromString(const std::wstring& text, double& value) const;
  // Centimetres, or the units of the document
  void ConvertLengthDoubleToCoreUnitsString(double value, std::wstring& text) const;
  void ConvertLengthDoubleToCurrentUnitsString(double value, std::wstring& text) const;
  void ConvertAreaDoubleToCoreUnitsString(double value, std::wstring& text) const;
  void ConvertAreaDoubleToCurrentUnitsString(double value, std::wstring& text) const;
  std::wstring GetDefaultWeightValue() const { return L"1"; }
  const std::wstring& GetDefaultAngleValue() const { return defaultAngle_; }

  // Tests of picks: what they are, and whether something else may be picked
  static ESelectionType ValidateSelection(const SmartPtr<GZxSelection>& selection);
  int IsSelectionOk(bool needsBody) const;
  int IsSketchSelected(const UloRef<QNxSketch>& sketch) const;
  int IsSketchSelectedAsSection(const UloRef<QNxSketch>& sketch) const;
  int IsSketchSelectedAsRailOrCL(const UloRef<QNxSketch>& sketch) const;
  bool IsEdgeSelected(const ZOxEDGE& edge, int index) const;  // but by the set at the index, for which it is picked
  bool IsLoopSelected(const ZOxLOOP& loop, int index) const;
  int TheseAreSelected(const SmartPtr<GZxSelectionSet>& selections) const;
  static bool ContainsEdge(const std::vector<ZOxEDGE>& edges,
                           const KVxEdgePointSelection* point);  // or one of its ends
  void ProcessBodySelForJoin();                                  // only the last body stays
  bool HasOnlyClosedLoops() const;
  bool AreSectionsClosed(int index) const;
  bool AreSectionsAllClosedOrOpen() const;  // points are neither
  // A rail of edges that passes an end of every open section
  bool IsGuideAtSectionEnds(const LoftSet* set, bool& atEnds) const;

  // Points of the sections that belong together. Without any the loft finds them itself.
  void AddMapCurve(std::unique_ptr<LoftMapCurve> curve);
  LoftMapCurve* GetMapCurve(int index) const;
  std::uint32_t GetMapCurveSetSize() const { return static_cast<std::uint32_t>(mapCurves_.size()); }
  void RemoveMapCurve(int index);
  void ClearMapCurves() { mapCurves_.clear(); }
  void CleanUpMapCurves();  // of several with the same points one stays
  void AutoMap();           // as the loft of the last preview has them
  // The points of a map curve in the order of the sections, the candidate in place of the point on its section
  void GetSortedMapPoints(int curve, const SmartPtr<GZxSelection>& candidate, std::vector<WrgPoint3d>& points) const;
  int GetMapPointIndexFromSelection(const SmartPtr<GZxSelection>& pick) const;  // of the section; -1: on none
  SmartPtr<GZxSelection> GetMapPointSelectionFromIndex(int curve, int section) const;
  bool MapPointSelected(int curve, int section) const { return !!GetMapPointSelectionFromIndex(curve, section); }
  bool IsValidMapPointSelection(const SmartPtr<GZxSelection>& pick) const;
  void RemoveMapPointSelection(const LoftSet* section);
  // Moves a point of the active map curve; the share is that of the way along what it lies on.
  void SetMapPointParam(int section, double share);
  std::wstring GetParamValue(int section) const;
  SmartPtr<GZxSelection> MakeProfilePointSelection(const UloRef<QNxPoint3>& point) const;  // of a section

  // The loft alone, as the request will make it; nothing of it stays in the part. False when it can't be made.
  bool ComputePreviewBody(UloSegment* segment, ZOxBODY& body);
  const zox::LoftForm* GetLoftObj() const { return loft_.get(); }  // that was previewed last
  void DeleteLoftObj() { loft_ = nullptr; }
  bool GetRecomputeAreaLoftBody() const { return recomputes_; }  // from its sections, not only with other areas
  void SetRecomputeAreaLoftBody(bool recompute) { recomputes_ = recompute; }
  bool ShowPreviewGraphics() const { return showsPreview_; }
  void ShowPreviewGraphics(bool show) { showsPreview_ = show; }

  // Areas along the centre line. Each operation answers whether there is a loft that follows.
  LoftAreaGraphCLGuide* GetLoftAreaGraphGuide();  // made on first use
  bool IsLoftAreaGraphGuideCreated() const { return !!graph_; }
  LoftAreaGraphCLPoint* AddAreaGraphInternalPoint();  // where the last pick of the guide is
  bool UpdateAreaGraphPoints();
  bool UpdateAreaLoftOnNewPoint(const LoftAreaGraphCLPoint* point) { return FollowAreas(point); }
  bool UpdateAreaLoftOnPointEffectChange(const LoftAreaGraphCLPoint* point) { return FollowAreas(point); }
  bool UpdateAreaLoftOnPointLocationChange(const LoftAreaGraphCLPoint* point) { return FollowAreas(point); }
  bool UpdateAreaLoftOnPointSizeChange(const LoftAreaGraphCLPoint* point) { return FollowAreas(point); }
  bool UpdateAreaLoftOnPointRemoval(const LoftAreaGraphCLPoint* point) { return FollowAreas(point); }
  bool UpdateAreaLoftOnSectionAdd(const LoftSet* set);
  bool UpdateAreaLoftOnSectionDelete(const LoftSet* set);  // while it is still there; false in any case
  bool UpdateAreaLoftOnSectionReorder();
  bool UpdateAreaLoftOnClosedFlagChange();
  bool IsSectionDriving(const LoftSet* set) const;

  std::wstring GetFeatureName() const { return GetFeature() ? GetFeature()->GetBrowserLabel() : std::wstring(); }
  int MergeSurfacesEnabled() const { return IsCenterLineLoft() ? 0 : 1; }
  bool GetKRVCustomData(GZxChangeRequest::UsageData& data) const;
  void ClearBodySel();

  int GetBoolOp() const { return operation_; }  // QNxOperationEnum
  void SetBoolOp(int operation) { operation_ = operation; }
  int GetClosedFlag() const { return closed_; }
  void SetClosedFlag(int closed) { closed_ = closed != 0; }
  int GetMergeSurfacesFlag() const { return merges_; }
  void SetMergeSurfacesFlag(int merges) { merges_ = merges != 0; }
  int IsCenterLineLoft() const { return type_ == E_CentreLine; }
  int IsAreaGraphLoft() const { return type_ == E_Area; }
  bool IsSurface() const { return isSurface_; }
  void SetIsSurface(bool surface) { isSurface_ = surface; }
  bool IsEditing() const { return isEditing_; }
  void SetIsEditing(bool editing) { isEditing_ = editing; }
  bool IsChainEdges() const { return chains_; }  // kept for the command
  void SetChainEdges(bool chains) { chains_ = chains; }
  bool IsSectionSelectionValid() const { return isPickGood_; }  // and this
  void SetSectionSelectionValid(bool valid) { isPickGood_ = valid; }

  YLX_INPUT(ELoftType, LoftType, type_) = E_Rails;
  YLX_INPUT(std::vector<UloRef<QNxBody>>, BlankBodies, blanks_);  // that the loft changes
  YLX_INPUT(bool, BodySelected, hasBody_) = false;
  YLX_INPUT(UloRef<QNxUnitManager>, UnitManager, units_);
  YLX_INPUT(QNxUnitComplex, AngleUnit, angleUnit_);
  YLX_INPUT(QNxUnitComplex, LengthUnit, lengthUnit_);
  YLX_INPUT(QNxUnitComplex, AbsoluteUnit, absoluteUnit_) = QNxUnitConstant();
  YLX_INPUT(QNxUnitComplex, ParamUnit, paramUnit_) = QNxUnitConstant();
  YLX_INPUT(QNxUnitComplex, AreaUnit, areaUnit_);
  YLX_INPUT(QNxUnitComplex, CoreAreaUnit, coreAreaUnit_) = QNxUnitComplex({QNxUnitMeter(0.01), QNxUnitMeter(0.01)});
  YLX_INPUT(int, ActiveMapCurveIndex, activeMapCurve_) = -1;

  // The picks of the dialog
  YLX_INPUT(SmartPtr<GZxSelectionSet>, SelectionSet, picks_);
  YLX_INPUT(SmartPtr<GZxSelectionSet>, SectionSelectionSet, sectionPicks_);
  YLX_INPUT(SmartPtr<GZxSelectionSet>, GuideSelectionSet, railPicks_);
  YLX_INPUT(SmartPtr<GZxSelectionSet>, CLSelectionSet, linePicks_);
  YLX_INPUT(SmartPtr<GZxSelectionSet>, TangentPlaneSelectionSet, planePicks_);
  YLX_INPUT(SmartPtr<GZxSelectionSet>, BodySelectionSet, bodyPicks_);
  YLX_INPUT(ECurrentSelection, CurrentSelection, picking_) = E_PickSections;
  // Kept for the command.
  YLX_INPUT(LoftSet*, CurLoftSet, current_) = nullptr;
  YLX_INPUT(int, CurLoftSetIndex, currentIndex_) = -1;
  YLX_INPUT(int, CurAreaGraphHoverPointIndex, hover_) = -1;
  YLX_INPUT(std::uint32_t, KRVUIData, usage_) = 0;
  YLX_INPUT(KVxLoftDialog*, LoftDialog, dialog_) = nullptr;

 private:
  using Sets = std::vector<std::unique_ptr<LoftSet>>;
  enum EConditionType { E_AllFree, E_AllDirection, E_Mixed };  // of the first and the last section

  const Sets& Sections() const { return isSurface_ ? surface_ : solid_; }
  Sets& Sections() { return isSurface_ ? surface_ : solid_; }
  template <class Set>
  std::unique_ptr<Set> MakeSet() const {
    auto set = std::make_unique<Set>();
    set->SetWeightValue(GetDefaultWeightValue());
    set->SetAngleValue(defaultAngle_);
    return set;
  }
  template <class Set>
  LoftSet* Add(Sets& sets) {
    return sets.emplace_back(MakeSet<Set>()).get();
  }
  static LoftSet* At(const Sets& sets, int index);
  void Remove(Sets& sets, const LoftSet* set);
  EConditionType GetConditionType() const;

  std::vector<LoftSetInputs> GetSectionInputs() const;
  std::vector<LoftSetInputs> GetGuideInputs() const;
  void AddSection(const LoftSetInputs& inputs);
  void AddGuide(const LoftSetInputs& inputs);
  SmartPtr<GZxSelection> MakeMapPointSelection(const LoftCurve& curve, const WrgPoint3d& point) const;
  static bool PlaceOn(const LoftCurve& curve, const WrgPoint3d& point, LoftMapPoint& place);
  bool FindMapPoint(const LoftMapCurve& mapped, int section, LoftMapPoint& place) const;
  void PickMapPoints();
  bool FindLoft();
  bool FollowAreas(const LoftAreaGraphCLPoint* point);
  void PassMapPoints(YLxLine& line);
  void PassAreas(YLxLine& line);
  void TieAreas();
  void TakeSections(FeatureStates& states);
  void TakeGuides(FeatureStates& states);
  void TakeMapPoints(FeatureStates& states);
  void TakeAreas(FeatureStates& states);
  void TakeBodies(FeatureStates& states);
  void TakeSketches(const FeatureStates& states) const;

  std::wstring defaultAngle_;
  int operation_ = QNxOperationEnum::E_Join;
  bool closed_ = false, merges_ = false;
  bool isSurface_ = false, isEditing_ = false;
  bool chains_ = false, isPickGood_ = true;
  Sets solid_, surface_, rails_;
  std::unique_ptr<LoftGuideSet> centreLine_;
  std::array<LoftSet*, 2> endGuides_{};
  std::vector<std::unique_ptr<LoftMapCurve>> mapCurves_;
  std::vector<LoftMapPoint> mapPoints_;  // one for each section, then the next ones that belong together
  std::unique_ptr<LoftAreaGraphCLGuide> graph_;
  std::unique_ptr<zox::LoftForm> loft_;
  bool isLoftOld_ = false;  // its sections have changed, whatever has happened to its points since
  bool recomputes_ = true, showsPreview_ = true;
};
