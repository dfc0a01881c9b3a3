#pragma once

#include "yl/feature/InputModel.h"
#include "yl/feature/WireRequests.h"

class KVxBodyNode;
class QNxSketch3d;

// The inputs of a patch over one profile: edges of bodies, a profile of a sketch or the curves of a 3D sketch.
class BoundaryPatchData : public InputModel {
 public:
  explicit BoundaryPatchData(const UloRef<QNxPart>& part) : InputModel(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;

  // The first path that is set stays until the model is reset.
  bool SetComponentPath(const TQxScenePath& path);
  bool EditingFeature() const { return editing_; }
  void SetEditingFeature(bool editing) { editing_ = editing; }
  SmartPtr<GZxSelectionSet> GetBoundaryPatchsSelectionSet() const { return picks_.GetSelectionSet(); }

  // A request makes the profile first, and takes the place of one that is set.
  const SmartPtr<NFxProfileCreateReq>& GetProfileReq() const { return profile_.GetRequest(); }
  void SetProfileReq(const SmartPtr<NFxProfileCreateReq>& request) { profile_ = request; }
  UloRef<QNxProfile> GetProfile() const { return profile_.Get(); }
  void SetProfile(const UloRef<QNxProfile>& profile) { profile_ = profile; }
  UloRef<QNxPlanarSketch> GetSketch() const;  // that of the request
  SmartPtr<RQxFaceEdgesProfileRequest> GetFaceEdgesProfileRequest() const {
    return SmartPtr<RQxFaceEdgesProfileRequest>(profile3_.GetRequest());
  }
  SmartPtr<RQxProfile3dCreateReq> GetProfile3dCreateReq() const {
    return SmartPtr<RQxProfile3dCreateReq>(profile3_.GetRequest());
  }
  UloRef<QNxProfile3d> GetProfile3d() const { return profile3_.Get(); }
  void SetProfile3d(const UloRef<QNxProfile3d>& profile) { profile3_ = profile; }
  // Make the request for the boundary from what is picked; nothing happens when that is of another kind.
  void SetFaceEdgesReq();
  void SetProfile3dCreateReq();  // of all closed loops in the sketch

  // The first pick tells what the boundary consists of.
  bool IsFaceEdgeSelected() const;
  bool IsSketchSelected() const;
  bool IsCurve3dSelected(UloRef<QNxSketch3d>& sketch) const;
  bool IsMultiBodySelected(const UloRef<KVxBodyNode>& body) const;  // edges of several, or of another one than this

  // While edges are picked, which lie in one plane
  bool IsEdgeLoopClosed() const;
  bool IsValidEdge(const ZOxEDGE& edge) const;
  // The edges that belong to the loop with this one; false when nothing is to be added.
  bool GetChainedEdges(const ZOxEDGE& seed, std::vector<ZOxEDGE>& chain) const;

  void Reset();  // profiles and requests stay

 private:
  bool IsFlat() const;  // a profile of a planar sketch
  std::vector<ZOxEDGE> SelectedEdges() const;

  bool editing_ = false;
  PickList picks_{zox::EntityKind::Edge};
  Source<QNxProfile, NFxProfileCreateReq> profile_;
  Source<QNxProfile3d, WireRequest> profile3_;
};
