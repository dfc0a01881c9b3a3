#pragma once

#include "yl/feature/InputModel.h"
#include "yl/feature/WireRequests.h"

class JUxBodySelectorState;
class PLFaceSelState;
class PLPreviewNode;
class PLSplitToolSelState;
class PartingLineDlg;
class YLxInertTargetState;
class YLxSelectButtonSyncronizer;

// Inputs of a split: what it divides, and with what. The front of a tool is where the normal of a plane or face points,
// and left of a path for one who has the normal of its sketch pointing at him.
class PartingLineData : public InputModel {
 public:
  enum EMSplitMethod : int { E_SplitFaces = 1, E_RemoveSide, E_TwoBodies };
  enum EMSplitTool : int { E_NoTool, E_WorkPlane, E_Path2d, E_ToolBody, E_Path3d };
  enum EMFaceSelectionOp : int { E_NoFaces, E_AllFaces, E_ChosenFaces };            // when faces are split
  enum EMRemoveDirection : int { E_RemoveNothing, E_RemoveFront, E_RemoveBehind };  // when a side is removed

  explicit PartingLineData(const UloRef<QNxPart>& part, bool editing = false) : InputModel(part), editing_(editing) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;

  bool IsEditing() const { return editing_; }
  std::wstring GetFeatureName() const { return GetFeature() ? GetFeature()->GetBrowserLabel() : std::wstring(); }

  const UloRef<QNxPlane>& GetWorkPlane() const { return workPlane_; }
  void SetWorkplane(const UloRef<QNxPlane>& plane) { workPlane_ = plane; }
  // A request makes the path before the split, and takes the place of one that is set.
  const SmartPtr<RQx2dPathCreateReq>& GetPathRequest() const { return path_.GetRequest(); }
  void SetPathRequest(const SmartPtr<RQx2dPathCreateReq>& request) { path_.SetRequest(request); }
  const SmartPtr<RQx3dPathCreateReq>& GetPath3dRequest() const { return path3_.GetRequest(); }
  void SetPath3dRequest(const SmartPtr<RQx3dPathCreateReq>& request) { path3_.SetRequest(request); }
  UloRef<QNxPath> GetPath() const { return path_.Get(); }
  void SetPath(const UloRef<QNxPath>& path) { path_.Set(path); }
  UloRef<QNxPath3> GetPath3() const { return path3_.Get(); }
  void SetPath3(const UloRef<QNxPath3>& path) { path3_.Set(path); }

  // The faces to split, whatever is picked in the dialog at the moment.
  void GetSplitFaces(std::vector<ZOxENTITY>& faces) const { faces = splitFaces_.Entities(); }
  void SetSplitFaces(const std::vector<ZOxENTITY>& faces);
  void AddSplitFaces(const std::vector<ZOxFACE>& faces);

  // The picks of the dialog. Copies of a model share them.
  SmartPtr<GZxSelectionSet> GetFaceSelSet() const { return facePicks_.GetSelectionSet(); }
  void SetFaceSelSet(const SmartPtr<GZxSelectionSet>& picks) { facePicks_.SetSelectionSet(picks); }
  SmartPtr<GZxSelectionSet> GetSplitToolSelSet() const { return toolPicks_.GetSelectionSet(); }
  void SetSplitToolSelSet(const SmartPtr<GZxSelectionSet>& picks) { toolPicks_.SetSelectionSet(picks); }
  SmartPtr<GZxSelectionSet> GetBodySelSet() const { return bodyPicks_.GetSelectionSet(); }
  void SetBodySelSet(const SmartPtr<GZxSelectionSet>& picks) { bodyPicks_.SetSelectionSet(picks); }
  SmartPtr<GZxSelectionSet> GetSplitToolFaceSelSet() const { return toolFacePicks_.GetSelectionSet(); }
  void SetSplitToolFaceSelSet(const SmartPtr<GZxSelectionSet>& picks) { toolFacePicks_.SetSelectionSet(picks); }

  bool HasFaces() const { return !GetFaceSelSet()->IsEmpty(); }
  bool HasSplitTool();  // without a pick the kind of tool is open again
  bool HasBlankBody() const;
  bool IsValidData() const;  // all is chosen that the method and the tool need
  bool ReadyForOk() const;   // and picked in the dialog

  // The faces at the start of the picks, up to the first pick of another kind.
  void GetSelectedFaces(std::vector<ZOxENTITY>& faces) const;
  const UloRef<QNxPlane>& GetWorkPlaneFromSelSet();
  void UpdateToolFaceSelSet();
  bool UpdateDataForReq();   // from the picks, before a request runs
  bool UpdateDataFromReq();  // makes the picks of what a request has read

  // The one loop of the path that cuts; null when there are several.
  UloRef<QNxLoop> GetCuttingWireLoop() const;
  UloRef<QNxLoop3> GetCuttingWireLoop3d() const;
  // The point where an arrow can show the side of a 2D path, and the direction of the path there.
  WrgPoint3d GetWireMidPoint(WrgVector3d& direction) const;

  void ResetData();

  void SetConfirmed(bool confirmed) { confirmed_ = confirmed; }
  bool IsOk() const { return confirmed_; }

  YLX_INPUT(EMSplitMethod, SplitMethod, method_) = E_SplitFaces;
  YLX_INPUT(EMSplitTool, SplitTool, tool_) = E_NoTool;
  YLX_INPUT(EMFaceSelectionOp, FaceSelectionOp, faceOp_) = E_ChosenFaces;
  YLX_INPUT(EMRemoveDirection, RemoveDirection, removed_) = E_RemoveNothing;
  YLX_INPUT(UloRef<QNxBody>, BlankBody, blank_);
  YLX_INPUT(UloRef<QNxBody>, ToolBody, toolBody_);

  // Kept for the command.
  YLX_INPUT(UloRef<PLPreviewNode>, PreviewNode, previewNode_);
  YLX_INPUT(YLxInertTargetState*, InertState, inertState_) = nullptr;
  YLX_INPUT(PLSplitToolSelState*, SplitToolState, splitToolState_) = nullptr;
  YLX_INPUT(PLFaceSelState*, FaceSelState, faceSelState_) = nullptr;
  YLX_INPUT(JUxBodySelectorState*, BodySelState, bodySelState_) = nullptr;
  YLX_INPUT(YLxSelectButtonSyncronizer*, SelectFaceBtnSync, selectFaceSync_) = nullptr;
  YLX_INPUT(YLxSelectButtonSyncronizer*, SplitToolBtnSync, splitToolSync_) = nullptr;
  YLX_INPUT(YLxSelectButtonSyncronizer*, SelectBodyBtnSync, selectBodySync_) = nullptr;
  YLX_INPUT(PartingLineDlg*, PartingLineDlg, dialog_) = nullptr;

 private:
  static constexpr std::size_t kToolColor = 4, kBlankColor = kToolColor + 2;
  static constexpr int kPriority = 4;

  void PassFaces(YLxLine& line);
  void TakeMethod(FeatureStates& states);
  void TakeTool(FeatureStates& states);
  void TakeNewBodies(FeatureStates& states, const UloRef<QNxBody>& blankBefore);
  HWxResult ChooseTool(bool edits);
  void ShowToolBody();

  bool editing_;
  bool confirmed_ = false;
  UloRef<QNxPlane> workPlane_;
  Source<QNxPath, RQx2dPathCreateReq> path_;
  Source<QNxPath3, RQx3dPathCreateReq> path3_;
  PickList splitFaces_{zox::EntityKind::Face};
  PickList facePicks_{zox::EntityKind::Face, kBlankColor, kPriority};
  PickList bodyPicks_{zox::EntityKind::Body, kBlankColor, kPriority};
  PickList toolPicks_{zox::EntityKind::Face, kToolColor, kPriority};
  PickList toolFacePicks_{zox::EntityKind::Face, kToolColor, kPriority};
};
