/*
 * Manages the transient graphics that show a draft while its picks change: a display list with a
 * glyph for a picked face and edge, and one preview node under the part node. Both are made on
 * first use and kept as members, so the accessors must run before display_ or previewNode_ is used
 * directly. Changes to the picks go through UpdateGraphics, which narrows the sets and then has
 * RebuildGraphics clear and refill the node. ComputePreview takes another way and gets a real body
 * by running a change request.
 */
#include "Request/Taper/FaceDraftData.h"
#include "Request/Taper/FaceDraftObserver.h"
#include "Request/Taper/FaceDraftRequest.h"
#include "gz/GZxSceneDoc.h"
#include "tq/KVxPartNode.h"
#include "tq/YLxSceneNodeUtil.h"
#include "yl/feature/FeaturePreview.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/YLxWorkGeometrySelection.h"
#include "zo/entities/Bodies.h"
#include "zo/wires/Wires.h"

// What a dialog shows of a draft before there is a feature.

void FaceDraftData::AddFaceObservers() {
  // Dropping the old observer first keeps a second call from leaving a destroyed observer
  // registered, since the set gets only a raw pointer.
  RemoveFaceObservers();
  observer_ = std::make_unique<FDFaceObserver>(this);
  GetSelectionSet()->AddObserver(observer_.get());
}

void FaceDraftData::RemoveFaceObservers() {
  if (!observer_) return;
  GetSelectionSet()->RemoveObserver(observer_.get());
  observer_.reset();
}

void FaceDraftData::RefreshViews() const {
  // The document is null when the data was made from a part alone; nothing is redrawn then.
  if (document_) document_->UpdateAllViews();
}

UloRef<TQxDisplayList> FaceDraftData::GetTQxDisplayObj() {
  if (!display_) {
    display_ = UloRef<TQxDisplayList>(Ulo::New<TQxDisplayList>(Ulo::TransientSegment()));
    FaceDraftGlyphs::PushAttributes(display_);
  }
  return display_;
}

void FaceDraftData::AddPreviewGraphics(const ZOxFACE& face, const EdgePick& edge) {
  const UloRef<TQxDisplayListItem> glyph = FaceDraftGlyphs::Make(*this, face, edge, GetTQxDisplayObj());
  // display_ can be used directly because GetTQxDisplayObj in the call above has already made it.
  if (edge) display_->SetXform(edge->NetXform());
  if (const auto* picked = dynamic_cast<const KVxEdgeSelection*>(edge.Get())) AddToEdgeFaceMap(picked->Edge(), face);
  glyphs_.emplace(face, std::make_shared<FDPreviewInfo>(edge, glyph));
  RefreshViews();
}

void FaceDraftData::AddAngPreviewNode() {
  if (!previewNode_) {
    previewNode_ = UloRef<FaceDraftPreviewNode>(Ulo::New<FaceDraftPreviewNode>(Ulo::TransientSegment(), this));
  }
  // Without a part node the new node is kept unattached, and ReconnectAngPreviewNode can attach it
  // later.
  if (!GetPartNode()) return;
  GetPartNode()->AddChild(previewNode_);
  RefreshViews();
}

UloRef<FaceDraftPreviewNode> FaceDraftData::GetAngPreviewNode() {
  if (!previewNode_) {
    AddAngPreviewNode();
    TQxScenePath path = GetComponentPath();
    path.Push(previewNode_);
    YLxSceneNodeUtil::MakeNodeOccurenceVisible(previewNode_, path);
  }
  return previewNode_;
}

void FaceDraftData::RemoveAngPreviewNode() {
  if (!previewNode_) return;
  YLxSceneNodeUtil::RemoveOccurenceVisibilityAttribute(previewNode_);
  previewNode_->ClearPreview();
  // The node must leave its parent before it is deleted. Clearing the member afterwards lets
  // GetAngPreviewNode make a new one.
  DisconnectAngPreviewNode();
  Ulo::Delete(previewNode_);
  previewNode_ = nullptr;
}

void FaceDraftData::DisconnectAngPreviewNode() {
  if (previewNode_ && GetPartNode()) GetPartNode()->RemoveChild(previewNode_);
}

void FaceDraftData::ReconnectAngPreviewNode() {
  if (previewNode_ && GetPartNode()) GetPartNode()->AddChild(previewNode_);
}

void FaceDraftData::RebuildGraphics() {
  if (subtype_ == E_Shadow) return;
  const UloRef<FaceDraftPreviewNode> node = GetAngPreviewNode();
  // A two-sided draft from a fixed plane also parts the faces there, so the tool follows the pick:
  // a symmetric draft on a work plane gets E_WorkPlane. A pick of another kind leaves the tool as
  // it was.
  if (type_ == E_FixedPlane && direction_ != E_OneWay) {
    const SmartPtr<GZxSelection> fixed = GetFixedObjectSelSet()->First();
    if (dynamic_cast<const KVxFaceSelectionBase*>(fixed.Get())) splitTool_ = E_Face;
    if (dynamic_cast<const YLxWorkplaneSelection*>(fixed.Get())) splitTool_ = E_WorkPlane;
  }
  node->ClearPreview();
  node->UpdatePreviewGraphics();
  RefreshViews();
}

void FaceDraftData::UpdateGraphics(SelectionSet& faces, SelectionSet& edges) {
  GetFaceSelectionSet()->Intersect(*faces);
  GetEdgeSelectionSet()->Intersect(*edges);
  GetSelectionSet()->Intersect(*faces);
  GetSelectionSet()->Intersect(*edges);
  // This comes before the rebuild because it also replaces E_Shadow, with which RebuildGraphics
  // would return at once.
  if (GetFaceSelectionSet()->IsEmpty()) subtype_ = E_NoFacesYet;
  RebuildGraphics();
}

HWxResult FaceDraftData::ComputePreview(ZOxBODY& body) {
  SmartPtr<GZxChangeRequest> request = new RQxCreateTaperEdgeRequest(this);
  if (GetFeature()) request = new RQxTaperEdgeEditDataRequest(this);
  std::vector<ZOxBODY> bodies;
  HWX_TRY(PreviewBodies(GetContainingPart(), request, bodies));
  // Only the first body is handed out; no bodies at all give an empty one and still success.
  body = bodies.empty() ? ZOxBODY() : bodies.front();
  return {};
}

namespace {
template <class Request>
zox::TopologyPtr FirstWireOf(const SmartPtr<Request>& request) {
  zox::TopologyPtr wire;
  if (!request || request->GetLoops().empty()) return wire;
  const auto& loop = request->GetLoops().front();
  // A failed GetWire may have touched the result, so it is set back to null.
  if (loop && loop->IsValid() && !loop->GetWire(0, wire).IsOk()) wire = nullptr;
  return wire;
}

zox::TopologyPtr FirstWireOf(const std::vector<ZOxEDGE>& edges) {
  std::vector<zox::EdgeOf> pieces;
  for (const ZOxEDGE& edge : edges) pieces.push_back({edge.Topology(), edge.Index()});
  std::vector<zox::TopologyPtr> wires;
  // Edges that join into two separate wires yield only the first.
  return zox::JoinEdges(0, pieces, wires).IsOk() && !wires.empty() ? wires.front() : zox::TopologyPtr();
}
}  // namespace

ZOxBODY FaceDraftData::BuildWireBodyForPartingLine() {
  if (type_ != E_PartingLine) return {};
  zox::TopologyPtr wire;
  if (splitTool_ == E_Path2d) wire = FirstWireOf(GetPathRequest());
  if (splitTool_ == E_Path3d) wire = FirstWireOf(GetPath3dRequest());
  // The request is tested here because it is dereferenced for its edges; the path overload tests
  // for null itself. Other tools, such as E_WorkPlane, leave the wire null and give an empty body.
  if (splitTool_ == E_FaceEdges && GetFaceEdgesRequest()) wire = FirstWireOf(GetFaceEdgesRequest()->GetEdges());
  return wire ? zox::make_body(wire) : ZOxBODY();
}
