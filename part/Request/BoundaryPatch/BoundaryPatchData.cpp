/*
 * Holds the inputs of a boundary patch feature and turns picks into the profile that the patch
 * spans. The kind of the first pick decides between the planar source, profile_, and the 3D
 * source, profile3_, and IsFlat carries that choice into both Keys and States. While edges are
 * being picked, IsValidEdge, GetChainedEdges and IsEdgeLoopClosed judge against the present picks
 * without changing them.
 */
#include "Request/BoundaryPatch/BoundaryPatchData.h"

#include <algorithm>

#include "Request/BoundaryPatch/BP3dPiece.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxSketch.h"
#include "yl/select/H4xCurveSelection.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/NFxSketchSelection.h"
#include "zo/entities/PlanarEdges.h"

using namespace QNxBoundaryPatchState;

namespace {
constexpr HWxSource Fail{"Request/BoundaryPatchRequest"};
constexpr std::uint32_t kCannotCreate = 0xE04B63BB, kCannotEdit = 0xE04B63BC;
}  // namespace

bool BoundaryPatchData::SetComponentPath(const TQxScenePath& path) {
  if (GetComponentPath().IsValid()) return false;
  InputModel::SetComponentPath(path);
  return true;
}

void BoundaryPatchData::Reset() {
  SetFeatureName({});
  SetFeature(nullptr);
  editing_ = false;
  picks_.Clear();
  // The base setter is named outright because the one of this class refuses while a valid path is
  // set.
  InputModel::SetComponentPath({});
}

// The profile

UloRef<QNxPlanarSketch> BoundaryPatchData::GetSketch() const {
  return GetProfileReq() ? GetProfileReq()->GetSketch() : UloRef<QNxPlanarSketch>();
}

void BoundaryPatchData::SetFaceEdgesReq() {
  if (!IsFaceEdgeSelected()) return;
  const std::vector<ZOxEDGE> edges = SelectedEdges();
  std::vector<UloRef<QNxBody>> bodies;
  // One body per edge in the same order, so a body with three picked edges is listed three times.
  for (const ZOxEDGE& edge : edges) bodies.push_back(GetContainingPart()->GetBody(edge));
  profile3_ = SmartPtr<WireRequest>(new RQxFaceEdgesProfileRequest(bodies, edges, 0, NamingVersion_LATEST()));
}

void BoundaryPatchData::SetProfile3dCreateReq() {
  UloRef<QNxSketch3d> sketch;
  if (!IsCurve3dSelected(sketch)) return;
  const SmartPtr<RQxProfile3dCreateReq> request = new RQxProfile3dCreateReq;
  request->SetSketch3d(sketch);  // without loops it takes all closed ones
  profile3_ = SmartPtr<WireRequest>(request);
}

bool BoundaryPatchData::IsFlat() const {
  UloRef<QNxSketch3d> sketch;
  // Picks outrank stored sources: a sketch pick gives true even when profile3_ is set. Without a
  // pick, a 3D profile or request gives false, and with nothing set the answer is true.
  if (IsFaceEdgeSelected() || IsCurve3dSelected(sketch)) return false;
  return IsSketchSelected() || !(profile3_.Get() || profile3_.GetRequest());
}

void BoundaryPatchData::Keys(YLxLine& line, bool) {
  // Goes through the line before the profile, since a line being read may replace the value and so
  // choose which source is filled next.
  bool isFlat = IsFlat();
  line(L"Profile Type", isFlat);
  isFlat ? line(L"BoundaryPatch Profile", profile_) : line(L"BoundaryPatch Profile", profile3_);
}

void BoundaryPatchData::States(FeatureStates& states) {
  UloRef<QNxWireDriver> profile;
  if (IsFlat()) profile = GetProfile();
  else profile = GetProfile3d();
  if (!states.IsReading() && !profile) return states.Try(Fail(states.IsCreating() ? kCannotCreate : kCannotEdit, 71));
  states.Wires(kWires, profile);
  states.NewBody(kNewBodyOfProfile, OWx::eSurface);
  if (!states.IsReading()) return;
  // The wires that were read may be of either kind, so the one driver is offered to both typed
  // sources.
  SetProfile(UloRef<QNxProfile>(profile));
  SetProfile3d(UloRef<QNxProfile3d>(profile));
}

// What is picked

std::vector<ZOxEDGE> BoundaryPatchData::SelectedEdges() const {
  const std::vector<ZOxENTITY> edges = picks_.Entities();
  return {edges.begin(), edges.end()};
}

bool BoundaryPatchData::IsFaceEdgeSelected() const {
  return dynamic_cast<const KVxEdgeSelection*>(picks_.GetSelectionSet()->First().Get());
}

bool BoundaryPatchData::IsSketchSelected() const {
  return dynamic_cast<const NFxProfileBodySelection*>(picks_.GetSelectionSet()->First().Get());
}

bool BoundaryPatchData::IsCurve3dSelected(UloRef<QNxSketch3d>& sketch) const {
  const SmartPtr<GZxSelection> first = picks_.GetSelectionSet()->First();
  const auto* curve = dynamic_cast<const H4xCurveSelection*>(first.Get());
  if (curve) sketch = curve->GetSketch();
  return curve;
}

bool BoundaryPatchData::IsMultiBodySelected(const UloRef<KVxBodyNode>& body) const {
  UloRef<KVxBodyNode> first = body;
  for (const SmartPtr<GZxSelection>& pick : picks_.GetSelectionSet()->Selections()) {
    const auto* edge = dynamic_cast<const KVxEdgeSelection*>(pick.Get());
    if (!edge) continue;
    // With no body given, the first edge sets the standard; picks that are no edges are passed
    // over.
    if (first && edge->GetBodyNode() != first) return true;
    first = edge->GetBodyNode();
  }
  return false;
}

// Only by what is picked: further edges of the body may close it.
bool BoundaryPatchData::IsEdgeLoopClosed() const {
  const std::vector<ZOxEDGE> edges = SelectedEdges();
  MeetingEnds ends;
  for (const ZOxEDGE& edge : edges) ends.Add(BP3dPiece{edge}.Ends());
  return !edges.empty() && ends.AreClosed();
}

bool BoundaryPatchData::GetChainedEdges(const ZOxEDGE& seed, std::vector<ZOxEDGE>& chain) const {
  std::vector<ZOxEDGE> edges = SelectedEdges();
  // The copy is taken before the seed joins the list, so the seed counts as new below. With A and
  // B picked, seed C and found A, B, C, D, the chain gains C and D.
  const auto isSelected = [edges](const ZOxEDGE& edge) { return std::ranges::count(edges, edge) > 0; };
  if (isSelected(seed)) {
    chain.insert(chain.end(), edges.begin(), edges.end());
    return false;
  }
  edges.push_back(seed);
  std::vector<ZOxEDGE> found;
  const bool isClosed = zox::GetChainedEdgesOnSamePlane(edges, found);
  std::ranges::remove_copy_if(found, std::back_inserter(chain), isSelected);
  // A lone seed reports true even if its chain stays open.
  return isClosed || edges.size() == 1;
}

bool BoundaryPatchData::IsValidEdge(const ZOxEDGE& edge) const {
  std::vector<ZOxEDGE> edges = SelectedEdges();
  if (!zox::is_planar(edge)) return false;
  // A repeated pick passes before the loop test, so it is accepted even on a closed loop, which
  // refuses new edges.
  if (edges.empty() || std::ranges::count(edges, edge) > 0) return true;
  if (IsEdgeLoopClosed()) return false;
  WrgPlane plane;
  // Once the picks fix a plane, the new edge must lie on it. Otherwise it must fix a plane
  // together with them or be collinear with the first.
  if (zox::edges_to_plane(edges, plane)) return zox::is_edge_on_plane(edge, plane);
  edges.push_back(edge);
  return zox::edges_to_plane(edges, plane) || zox::are_collinear(edges.front(), edge);
}
