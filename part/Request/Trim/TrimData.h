#pragma once

#include "qn/compute/TrimTool.h"
#include "yl/feature/InputModel.h"
#include "yl/feature/WireRequests.h"

// Inputs of the trim of a surface body: what cuts it, and which of the parts that it falls into are taken away. The
// dialog shows the parts as numbered groups of faces on a preview, which ends with the model.
class TrimData : public InputModel {
 public:
  enum EMCuttingToolType : int { E_NoTool, E_Surface, E_WireSet, E_WorkPlane, E_PartFace };

  explicit TrimData(const UloRef<QNxPart>& part) : InputModel(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  bool IsValidData() const;  // something cuts a body, and something is taken away

  // A request makes the path before the trim, and takes the place of one that is set.
  const SmartPtr<RQx2dPathCreateReq>& GetPathRequest() const { return path_.GetRequest(); }
  void SetPathRequest(const SmartPtr<RQx2dPathCreateReq>& request) { path_.SetRequest(request); }
  UloRef<QNxPath> GetPath() const { return path_.Get(); }
  void SetPath(const UloRef<QNxPath>& path) { path_.Set(path); }
  UloRef<QNxLoop> GetCuttingWireLoop() const;  // the only one; null when there are several
  UloRef<QNxPlanarSketch> GetPlanarSketchForWireCuttingTool() const;
  ZOxFACE GetPartFace() const;
  void SetPartFace(const ZOxFACE& face) { face_.Set(GetContainingPart(), std::vector{face}); }
  // The same face as it was picked: where tells what is meant by a face that several have become.
  const SmartPtr<GZxSelectionSet>& GetPartFaceSelectionSet() const { return face_.GetSelectionSet(); }

  // The surfaces that can be trimmed; all of them while a trim is edited, else those that are shown.
  std::vector<UloRef<QNxBody>> GetAllSurfaceBodies() const;
  std::vector<UloRef<QNxBody>> FindSrfBlankBodiesThatXnWithToolBody() const;

  // Makes the body that a preview shows; false when the tool doesn't divide the body.
  bool GenerateTrimBodyForPreview();
  void ResetForPreview();  // nothing is taken away any more
  const ZOxBODY& GetSelectedPreviewBlankBody() const { return preview_; }
  int GetNumOfFaceGroups() const;
  int GetFaceGroupForFace(const ZOxFACE& face) const;  // -1: in none
  std::vector<ZOxFACE> GetFacesInGroup(int group) const;
  std::vector<int> GetFaceGroupsToRemove() const;
  void SetFaceGroupsToRemove(const std::vector<int>& groups);
  std::vector<ZOxFACE> GetRemovableFaces() const;
  void InvertRemoveAreas();

  // Notes of the command
  bool IsOk() const { return confirmed_; }
  void SetConfirmed(bool confirmed) { confirmed_ = confirmed; }
  bool IsEditing() const { return editing_; }
  void SetEditing(bool editing) { editing_ = editing; }

  YLX_INPUT(EMCuttingToolType, CuttingToolType, kind_) = E_NoTool;
  YLX_INPUT(UloRef<QNxBody>, ToolBody, toolBody_);
  YLX_INPUT(UloRef<QNxPlane>, WorkPlane, plane_);
  YLX_INPUT(UloRef<QNxBody>, BlankBody, blank_);

 private:
  HWxResult Divide(const UloRef<QNxBody>& blank, zox::DividedSheet& divided) const;
  HWxResult GetTool(TrimTool& tool) const;
  zox::TopologyPtr ShapeOf(const UloRef<QNxBody>& body) const;
  UloRef<QNxNode> GetToolNode() const;
  void TakeRegions(FeatureStates& states);

  Source<QNxPath, RQx2dPathCreateReq> path_;
  PickList face_{zox::EntityKind::Face};
  std::vector<_GeomId> removed_;  // a point on each part that goes
  zox::DividedSheet divided_;
  ZOxBODY preview_;
  bool confirmed_ = false, editing_ = false;
};
