#pragma once

#include <list>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "Request/Taper/FaceDraftPreview.h"
#include "qn/sketch/QNxDirection.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxUnitManager.h"
#include "yl/feature/InputModel.h"
#include "yl/feature/WireRequests.h"
#include "yl/feature/YLxGetVectorReq.h"

class FDFaceObserver;
class KVxFaceSelection;

// The inputs of a face draft: faces turn about something that stays, away from a pull direction.
class FaceDraftData : public InputModel {
 public:
  using SelectionSet = SmartPtr<GZxSelectionSet>;

  // A fixed-edge draft also tells how far the picking is, by the values of the second row.
  enum EDraftType : int {
    E_FixedEdge = 0,
    E_FixedPlane = 1,
    E_PartingLine = 5,
    E_NoFacesYet = 2,
    E_FacesPicked = 3,
    E_Shadow = 4
  };
  enum EDraftDirection : int { E_OneWay, E_Symmetric, E_Asymmetric };
  // The tool that parts the faces; with a fixed plane, what that was picked from.
  enum ESplitTool : int { E_NoTool, E_WorkPlane, E_Path2d, E_Face, E_Path3d, E_FaceEdges };

  FaceDraftData(GZxSceneDoc* document, const UloRef<QNxPart>& part);
  explicit FaceDraftData(const UloRef<QNxPart>& part) : FaceDraftData(nullptr, part) {}
  FaceDraftData(const FaceDraftData&) = delete;
  FaceDraftData& operator=(const FaceDraftData&) = delete;
  ~FaceDraftData() override;

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  std::vector<std::size_t> GetFamilyParameters() const override;

  GZxSceneDoc* Doc() const { return document_; }
  std::wstring GetFeatureName() const { return GetFeature() ? GetFeature()->GetBrowserLabel() : std::wstring(); }

  void TakeUnits(const UloRef<QNxUnitManager>& manager);  // of a document, whose angles the texts mean
  // The angles are expressions.
  const std::wstring& GetAngle1() const { return angle1_; }
  const std::wstring& GetAngle1Name() const { return angle1Name_; }
  void SetDraftAngle1(const std::wstring& text, const std::wstring& name = {}) { angle1_ = text, angle1Name_ = name; }
  const std::wstring& GetAngle2() const { return angle2_; }
  const std::wstring& GetAngle2Name() const { return angle2Name_; }
  void SetDraftAngle2(const std::wstring& text, const std::wstring& name = {}) { angle2_ = text, angle2Name_ = name; }
  bool Convert2Value(const std::wstring& expression, const QNxUnitComplex& unit, double& value) const;
  std::wstring EvaluateValue(const std::wstring& expression, const QNxUnitComplex& unit) const;

  bool IsConfirmed() const { return confirmed_; }
  bool IsOk() const { return confirmed_; }
  void SetConfirmed(bool confirmed) { confirmed_ = confirmed; }
  bool IsEditing() const { return editing_; }
  void SetEditing(bool editing) { editing_ = editing; }
  bool EnableTarvexFeatures() const;  // features of earlier releases don't know all options

  bool IsMaterialAdd() const { return addMaterial_; }
  void SetMaterialAdd(bool adds) { addMaterial_ = adds; }
  bool IsAutomaticFaceChain() const { return faceChain_; }
  void SetAutomaticFaceChain(bool chain) { faceChain_ = chain; }
  bool IsReblend() const { return reblend_; }
  void SetReblend(bool reblend) { reblend_ = reblend; }
  bool IsAbsoluteDraftAngle() const { return absoluteAngle_; }
  void SetAbsoluteDraftAngle(bool absolute) { absoluteAngle_ = absolute; }
  bool IsSplitDraft() const { return split_; }
  void SetSplit(bool split) { split_ = split; }
  bool HasSecondAngle() const { return split_ || direction_ == E_Asymmetric; }

  // The picks of the user, a set for each input
  SmartPtr<GZxSelectionSet> GetFaceSelectionSet() const { return faces_.GetSelectionSet(); }
  SmartPtr<GZxSelectionSet> GetEdgeSelectionSet() const { return edges_.GetSelectionSet(); }
  SmartPtr<GZxSelectionSet> GetFixedObjectSelSet() const { return fixedFace_.GetSelectionSet(); }
  SmartPtr<GZxSelectionSet> GetFixedEdgeSelectionSet() const { return fixedEdges_.GetSelectionSet(); }
  void SetFixedEdgeSelectionSet(const SmartPtr<GZxSelectionSet>& edges) { fixedEdges_.SetSelectionSet(edges); }
  SmartPtr<GZxSelectionSet> GetPartingLineSelectionSet() const { return partingLine_.GetSelectionSet(); }
  void SetPartingLineSelectionSet(const SmartPtr<GZxSelectionSet>& picks) { partingLine_.SetSelectionSet(picks); }
  SmartPtr<GZxSelectionSet> GetVectorSelectionSet() const { return vectorPick_.GetSelectionSet(); }
  SmartPtr<GZxSelectionSet> GetSelectionSet() const { return picks_.GetSelectionSet(); }
  void SetSelectionSet(const SmartPtr<GZxSelectionSet>& picks) { picks_.SetSelectionSet(picks); }

  // Picks for the entities of bodies and for work features
  void AddFace(const ZOxFACE& face) { Add(GetFaceSelectionSet(), face); }
  void AddEdge(const ZOxEDGE& edge) { Add(GetEdgeSelectionSet(), edge); }
  void AddFixedObject(const ZOxFACE& face) { Add(GetFixedObjectSelSet(), face); }
  void AddFixedObject(const UloRef<QNxPlane>& plane) { Add(GetFixedObjectSelSet(), plane); }
  void AddVector(const ZOxFACE& face) { Add(GetVectorSelectionSet(), face); }
  void AddVector(const ZOxEDGE& edge) { Add(GetVectorSelectionSet(), edge); }
  void AddVector(const UloRef<QNxLine3>& axis) { Add(GetVectorSelectionSet(), axis); }
  void AddVector(const UloRef<QNxPlane>& plane) { Add(GetVectorSelectionSet(), plane); }

  void SetCurrentVectorSelection() { currentVector_ = GetVectorSelectionSet()->First(); }
  const SmartPtr<GZxSelection>& GetCurrentVectorSelection() const { return currentVector_; }

  // A request makes the direction, path or profile first; what it makes takes the place of one that is set.
  UloRef<QNxVector3> GetVector() const { return vector_.Get(); }
  void SetVector(const UloRef<QNxVector3>& vector) { vector_.Set(vector); }
  const SmartPtr<YLxGetVectorReq>& GetVectorReq() const { return vector_.GetRequest(); }
  void SetVectorReq(const SmartPtr<YLxGetVectorReq>& request) { vector_.SetRequest(request); }
  bool HasPathRequest() const { return path_.IsReady(); }
  bool HasPath3dRequest() const { return path3_.IsReady(); }
  UloRef<QNxPath> GetPath() const { return path_.Get(); }
  void SetPath(const UloRef<QNxPath>& path) { path_.Set(path); }
  const SmartPtr<RQx2dPathCreateReq>& GetPathRequest() const { return path_.GetRequest(); }
  void SetPathRequest(const SmartPtr<RQx2dPathCreateReq>& request) { path_.SetRequest(request); }
  UloRef<QNxPath3> GetPath3() const { return path3_.Get(); }
  void SetPath3(const UloRef<QNxPath3>& path) { path3_.Set(path); }
  const SmartPtr<RQx3dPathCreateReq>& GetPath3dRequest() const { return path3_.GetRequest(); }
  void SetPath3dRequest(const SmartPtr<RQx3dPathCreateReq>& request) { path3_.SetRequest(request); }
  UloRef<QNxProfile3d> GetProfile3() const { return profile3_.Get(); }
  void SetProfile3(const UloRef<QNxProfile3d>& profile) { profile3_.Set(profile); }
  const SmartPtr<RQxFaceEdgesProfileRequest>& GetFaceEdgesRequest() const { return profile3_.GetRequest(); }
  void SetFaceEdgesRequest(const SmartPtr<RQxFaceEdgesProfileRequest>& request) { profile3_.SetRequest(request); }

  bool GetKRVCustomData(GZxChangeRequest::UsageData& data) const;
  void Reset();
  // The wire along which the faces part, while there is no feature; null unless a path or edges were picked for it.
  ZOxBODY BuildWireBodyForPartingLine();

  // Which faces can be drafted. The first valid one decides about the body of the others.
  bool ValidFace(const ZOxFACE& face, const ZOxEDGE& edge) const;
  bool ValidFace(const KVxFaceSelection* candidate, const KVxFaceSelection* reference, const SelectionSet& set) const;
  bool IsOkToAddToFaceSelection(const std::vector<ZOxFACE>& faces, const SelectionSet& set) const;
  bool IsFaceInSelection(const ZOxFACE& face, const SelectionSet& set) const;
  bool FacesOk(SelectionSet& validFaces, SelectionSet& keptEdges) const;
  bool PopulateInValidFaces(const SelectionSet& candidates, const SelectionSet& invalid) const;
  bool DetermineFaceDraftType();
  QNxDirection::EDirectionType GetObjTypeForDir() const;  // what the direction was picked from
  void GetSelectedFaces(std::vector<ZOxFACE>& faces) const;
  // The edge next to a pick on the face, with those in which it goes on, each with the picked face that has it.
  void GetClosestEdges(const ZOxFACE& face, const std::list<SmartPtr<GZxSelection>>& picks, const WrgPoint3d& point,
                       const WrgVector3d& direction, std::vector<ZOxFACE>& faces, std::vector<ZOxEDGE>& edges) const;

  // Edges, with the faces that they keep in place
  using EdgeFaceMap = std::map<ZOxEDGE, ZOxFACE>;
  using EdgePick = SmartPtr<TQxSelection>;
  void AddToEdgeFaceMap(const ZOxEDGE& edge, const ZOxFACE& face) { edgeFaces_[edge] = face; }
  void RemoveEdgeFaceFromMap(const ZOxEDGE& edge) { edgeFaces_.erase(edge); }
  EdgeFaceMap GetEdgeFaceMap() const { return edgeFaces_; }
  void AddFaceSelections(const ZOxFACE& face, const EdgePick& edge) { facePairs_.emplace(face, edge); }
  std::list<EdgePick> GetFaceSelections(const ZOxFACE& face) const;
  void ClearAllSelections(const ZOxFACE& face) { facePairs_.erase(face); }
  void ClearAllSelections() { facePairs_.clear(); }
  void RemoveFaceSelection(const ZOxFACE& face, const EdgePick& edge);
  bool FindEdgeSelection(const SmartPtr<GZxSelection>& edge, const ZOxFACE& otherThan) const;
  void FindAllEdgeFaces(const SmartPtr<GZxSelection>& edge, std::vector<ZOxFACE>& faces) const;
  void InitSelectionMap(const SelectionSet& faces, const SelectionSet& edges);

  // The preview, which follows the picks as long as the observer is there
  void AddFaceObservers();
  void RemoveFaceObservers();
  UloRef<TQxDisplayList> GetTQxDisplayObj();
  void AddPreviewGraphics(const ZOxFACE& face, const EdgePick& edge);
  FDPreviewMap GetPreviewMap() const { return glyphs_; }
  void CleanPreviewMap() { glyphs_.clear(); }
  void AddAngPreviewNode();
  UloRef<FaceDraftPreviewNode> GetAngPreviewNode();
  void RemoveAngPreviewNode();
  void DisconnectAngPreviewNode();
  void ReconnectAngPreviewNode();
  void RebuildGraphics();
  void UpdateGraphics(SelectionSet& faces, SelectionSet& edges);  // only these stay picked
  HWxResult ComputePreview(ZOxBODY& body);                        // the body as the draft would leave it

  YLX_INPUT(UloRef<QNxBody>, BlankBody, blank_);
  YLX_INPUT(EDraftType, DraftType, type_) = E_FixedEdge;
  YLX_INPUT(EDraftType, DraftSubType, subtype_) = E_NoFacesYet;
  YLX_INPUT(EDraftDirection, DraftDirection, direction_) = E_OneWay;
  YLX_INPUT(ESplitTool, SplitTool, splitTool_) = E_NoTool;
  YLX_INPUT(UloRef<QNxPlane>, SplitPlane, splitPlane_);
  YLX_INPUT(UloRef<QNxBody>, SplitSurface, splitSurface_);
  YLX_INPUT(WrgVector3d, DraftVector, draftVector_);
  YLX_INPUT(WrgPoint3d, DraftVectorPos, draftVectorPos_);  // with a fixed plane a point of that
  YLX_INPUT(bool, IsReversed, reversed_) = false;
  YLX_INPUT(ZOxFACE, PullFace, pullFace_);
  YLX_INPUT(UloRef<QNxUnitManager>, UnitManager, unitManager_);
  YLX_INPUT(QNxUnitComplex, DraftUnit, draftUnit_);

  // Kept for the command.
  YLX_INPUT(ZOxFACE, FacePtr, facePtr_);
  YLX_INPUT(ZOxFACE, CurrentFaceSelection1, currentFace1_);
  YLX_INPUT(ZOxFACE, CurrentFaceSelection2, currentFace2_);
  YLX_INPUT(std::uint32_t, KRVUIData, usage_) = 0;

 private:
  void Add(const SelectionSet& set, const ZOxENTITY& entity);
  void Add(const SelectionSet& set, const UloRef<QNxGeometry3>& work);
  int FixedObject() const;  // QNxTaperFixedObjectTypeEnum
  UloRef<QNxPlane> FixedPlane() const;
  UloRef<QNxWireDriver> PartingLine() const;  // by the split tool
  void SetPartingLine(const UloRef<QNxWireDriver>& line);
  PickList& StayingEdges() { return type_ == E_PartingLine ? fixedEdges_ : edges_; }
  void PassFixedObject(YLxLine& line);
  void PassPartingLine(YLxLine& line);
  void SetTypeFromLine();

  HWxResult Check(bool edits) const;
  void TakeFaces(FeatureStates& states);
  void TakeFixedObject(FeatureStates& states);
  void TakeKinds(FeatureStates& states);
  void ReadPull();

  bool ProcessCone(const ZOxFACE& face) const;
  bool ProcessPlane(const ZOxFACE& face, const ZOxEDGE& edge) const;
  bool ProcessSphere(const ZOxFACE& face) const;
  bool IsSteep(const ZOxFACE& face) const;  // a flat face that does not face the pull
  bool IsOfPickedBody(const KVxFaceSelection& candidate, const KVxFaceSelection* reference) const;
  void RefreshViews() const;

  GZxSceneDoc* document_;
  std::wstring angle1_ = L"2.5";
  std::wstring angle1Name_;
  std::wstring angle2_ = L"2.5";
  std::wstring angle2Name_;
  bool confirmed_ = false;
  bool editing_ = false;
  bool addMaterial_ = false;
  bool faceChain_ = true;
  bool reblend_ = true;
  bool absoluteAngle_ = false;
  bool split_ = false;
  Source<QNxVector3, YLxGetVectorReq> vector_;
  Source<QNxPath, RQx2dPathCreateReq> path_;
  Source<QNxPath3, RQx3dPathCreateReq> path3_;
  Source<QNxProfile3d, RQxFaceEdgesProfileRequest> profile3_;

  SmartPtr<GZxSelection> currentVector_;

  EdgeFaceMap edgeFaces_;
  std::multimap<ZOxFACE, EdgePick> facePairs_;
  UloRef<TQxDisplayList> display_;
  FDPreviewMap glyphs_;
  UloRef<FaceDraftPreviewNode> previewNode_;
  std::unique_ptr<FDFaceObserver> observer_;

  static constexpr std::size_t kFaceColor = 6, kPickColor = 4;
  PickList faces_{zox::EntityKind::Face, kFaceColor};
  PickList edges_{zox::EntityKind::Edge, kPickColor, 4};
  PickList picks_{zox::EntityKind::Face, kPickColor};  // all of the command, of any kind
  PickList fixedFace_{zox::EntityKind::Face};
  PickList fixedEdges_{zox::EntityKind::Edge};
  PickList partingLine_{zox::EntityKind::Edge};
  PickList vectorPick_{zox::EntityKind::Face};
};
