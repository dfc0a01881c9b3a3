/*
 * Keeps the inputs of a patch surface, which are boundaries made of segment sets, guide rails or a
 * sketch profile, and tells whether they are enough for a preview. New segment sets go into the
 * current boundary. The pointers to the current boundary and the current set own nothing, so they
 * have to be cleared before their target is erased. ComputePreviewBodies hands the inputs to a
 * create or edit request, or previews a single picked region, and keeps the resulting bodies here.
 */
#include "Request/BoundaryPatch/BP3dData.h"

#include <algorithm>

#include "Request/BoundaryPatch/BP3dRequest.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxStringResource.h"
#include "others/ev/EVxEdgeSelection.h"
#include "qn/units/QNxUnitUtil.h"
#include "yl/feature/FeaturePreview.h"
#include "yl/select/H4xCurveSelection.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/NFxSketchSelection.h"
#include "yl/select/YLxWorkGeometrySelection.h"
#include "zo/cut/Sheets.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"

namespace {
constexpr std::uint32_t kBoundaryName = 0x604B659E;

// A cast also matches derived classes, so the order of the tests in ValidateSelection counts
// wherever one class derives from another. A null pick matches nothing and ends as E_NotUsable.
template <class... Classes>
bool IsAny(const GZxSelection* pick) {
  return (dynamic_cast<const Classes*>(pick) || ...);
}
}  // namespace

BP3dData::BP3dData(const UloRef<QNxPart>& part) : FeatureDataOf(part) {
  if (GZxSceneDoc* document = SVxDocUtil::DocumentOf(part)) units_ = document->GetUnitMgr();
  // Both lists read one selection set, which is why GetGuideRailSelectionSet can ask the edge list
  // and still answer for the vertices.
  railVertices_.SetSelectionSet(railEdges_.GetSelectionSet());
}

// Boundaries

GZxSelectionSetMgr* BP3dData::Shown() const {
  GZxSceneDoc* document = picks_ ? SVxDocUtil::DocumentOf(GetContainingPart()) : nullptr;
  return document ? document->GetSelectionSetMgr() : nullptr;
}

// The new boundary does not become the current one. SetCurrentBoundary has to be called before
// sets can be added to it.
BP3dSet* BP3dData::AddBP3dBoundary() {
  boundaries_.push_back(std::make_unique<BP3dBoundary>(this));
  // The manager is taken at this moment; SetSelectionMode alone does not change it for boundaries
  // that already exist.
  boundaries_.back()->SetSelMgr(Shown());
  // Removing a boundary does not lower the counter: after 1 and 2 are added and 2 is removed, the
  // next one is 3, unless the counter was reset.
  boundaries_.back()->SetName(HWx::LoadHWxMessage(kBoundaryName) + std::to_wstring(++counter_));
  return boundaries_.back().get();
}

BP3dSet* BP3dData::AddBP3dEdgeBoundarySet() {
  if (!boundary_) return nullptr;
  boundary_->sets_.push_back(std::make_unique<BP3dEdgeBoundarySet>(GetContainingPart(), boundary_->GetSelMgr()));
  boundary_->sets_.back()->SetWeightValue(weight_);
  return boundary_->sets_.back().get();
}

BP3dSet* BP3dData::AddBP3dSketchBoundarySet() {
  if (!boundary_) return nullptr;
  boundary_->sets_.push_back(std::make_unique<BP3dSketchBoundarySet>(GetContainingPart(), boundary_->GetSelMgr()));
  boundary_->sets_.back()->SetWeightValue(weight_);
  return boundary_->sets_.back().get();
}

std::vector<BP3dBoundary*> BP3dData::GetBoundaries() const {
  std::vector<BP3dBoundary*> all;
  for (const auto& boundary : boundaries_) all.push_back(boundary.get());
  return all;
}

BP3dBoundary* BP3dData::GetBoundary(int index) const {
  return index >= 0 && index < GetBoundarySetSize() ? boundaries_[index].get() : nullptr;
}

int BP3dData::GetBoundarySegmentSetSize() const { return boundary_ ? static_cast<int>(boundary_->sets_.size()) : 0; }

BP3dSet* BP3dData::GetBoundarySegmentSet(int index) const {
  return index >= 0 && index < GetBoundarySegmentSetSize() ? boundary_->sets_[index].get() : nullptr;
}

// Compares addresses and deletes nothing. It is called before the erase, so that neither pointer
// is left to a boundary that is gone.
void BP3dData::Forget(const BP3dSet* set) {
  if (set_ == set) set_ = nullptr;
  if (boundary_ == set) boundary_ = nullptr;
}

void BP3dData::RemoveBoundary(int index) {
  BP3dBoundary* boundary = GetBoundary(index);
  if (!boundary) return;
  while (boundary->HasCurves()) boundary->RemoveSegment(boundary->sets_.size() - 1);
  Forget(boundary);
  boundaries_.erase(boundaries_.begin() + index);
  // Of A, B and C, removing C makes B current. Removing A asks for index 0 again, which is B by
  // then, and after the last one is removed the result is null. This happens even if another
  // boundary was current.
  boundary_ = GetBoundary(std::max(index - 1, 0));
}

void BP3dData::RemoveBoundarySegment(int index) {
  if (!GetBoundarySegmentSet(index)) return;
  boundary_->RemoveSegment(index);
  // Cleared whichever segment went, so the caller has to choose a current set again.
  set_ = nullptr;
}

bool BP3dData::RemoveEmptyBoundaries(bool includeFirst, int& removed) {
  // Remembered because Forget clears the member. Without it, a call made with no current boundary
  // would report that one was lost.
  const BP3dBoundary* current = boundary_;
  removed = 0;
  // Going from the back keeps the indices still to be visited valid after an erase. With three
  // boundaries and includeFirst off, 2 and 1 are visited and 0 stays even when it is empty.
  for (int i = GetBoundarySetSize(); i-- > (includeFirst ? 0 : 1);) {
    if (boundaries_[i]->HasCurves()) continue;
    Forget(boundaries_[i].get());
    boundaries_.erase(boundaries_.begin() + i);
    ++removed;
  }
  return current && !boundary_;
}

// Picks

BP3dData::ESelectionType BP3dData::ValidateSelection(const SmartPtr<GZxSelection>& pick) {
  const GZxSelection* one = pick.Get();
  if (IsAny<KVxLoopSelection>(one)) return E_FaceLoop;
  if (IsAny<KVxEdgeSelection, EVxEdgeSelection>(one)) return E_Edge;
  if (IsAny<YLxWorkpointSelection, H4xPointSelection, NFxPointSelection, KVxVertexSelection, KVxEdgeMidpointSelection>(
          one)) {
    return E_Point;
  }
  if (IsAny<NFxSketchObjectSelection>(one)) return E_Sketch;
  if (IsAny<H4xSketch3dObjectSelection>(one)) return E_Sketch3d;
  if (IsAny<NFxProfileBodySelection>(one)) return E_Profile;
  if (IsAny<H4xCurveSelection>(one)) return E_Sketch3dCurve;
  if (IsAny<NFxCurveSelection, NFxCurvePointSelection, H4xCurvePointSelection, KVxEdgePointSelection>(one)) {
    return E_SketchCurve;
  }
  return E_NotUsable;
}

bool BP3dData::Contains(const SmartPtr<GZxSelection>& pick) const {
  return GetGuideRailSelectionSet()->Contains(pick) ||
         std::ranges::any_of(boundaries_, [&](const auto& boundary) { return boundary->Contains(pick); });
}

// Guide rails keep their picks here, although Contains looks at them as well.
void BP3dData::Remove(const SmartPtr<GZxSelectionSet>& picks) {
  const std::vector<SmartPtr<GZxSelection>> all = picks->Selections();  // they may be those of a set
  for (const SmartPtr<GZxSelection>& pick : all) {
    for (const auto& boundary : boundaries_) boundary->Remove(pick);
  }
}

bool BP3dData::TranslateSelectionsIntoEntities() {
  // Failures are counted, instead of stopping at the first, so that every boundary gets translated
  // even when an earlier one fails.
  return std::ranges::count_if(boundaries_, [](const auto& one) { return !one->TranslateSelectionsIntoEntities(); }) ==
         0;
}

void BP3dData::InitPointCountPairs() {
  for (const auto& boundary : boundaries_) boundary->InitPointCountPairs();
}

int BP3dData::TotalBoundarySelections() const {
  int count = 0;
  for (const auto& boundary : boundaries_) count += boundary->SelectionCount();
  return count;
}

bool BP3dData::IsSelectionOk() const {
  return BoundaryDefinedByProfile() ||
         std::ranges::any_of(boundaries_, [](const auto& boundary) { return boundary->HasCurves(); });
}

void BP3dData::UpdateBoundaryColors(const BP3dSet* highlighted) {
  for (const auto& boundary : boundaries_) boundary->UpdateColors(highlighted);
}

void BP3dData::FeatureEdited() {
  edited_ = outOfDate_ = true;
  UpdateBoundaryColors(nullptr);
}

// Outside selection mode the stored profile decides. While picking, having no current boundary
// counts as a profile, and otherwise the first profile pick has to be a region.
bool BP3dData::BoundaryDefinedByProfile() const {
  if (!picks_) return !!GetProfile();
  if (!boundary_) return true;
  return PickedRegion() != nullptr;
}

const NFxProfileBodySelection* BP3dData::PickedRegion() const {
  return profilePicks_ ? dynamic_cast<const NFxProfileBodySelection*>(profilePicks_->First().Get()) : nullptr;
}

// A model that was read has the profile, and nothing is picked for it yet.
bool BP3dData::UsesProfile() const {
  return (GetProfile() || GetProfileReq()) && (BoundaryDefinedByProfile() || TotalBoundarySelections() == 0);
}

SmartPtr<GZxSelectionSet> BP3dData::PopUndoSelection() {
  if (undo_.empty()) return {};
  const SmartPtr<GZxSelectionSet> last = undo_.back();
  undo_.pop_back();
  return last;
}

// Weights

bool BP3dData::GetWeightDoubleFromString(const std::wstring& text, double& value) const {
  // Gives the caller a defined number even when the text cannot be evaluated.
  value = 0;
  return QNxUnitUtil::EqnIsDouble(text, value, units_, GetFragment(), absoluteUnit_);
}

bool BP3dData::WeightIsValid(const std::wstring& text) const {
  double value;
  // With a plain number as unit, "0.5" passes, while "1.2" can be evaluated but is out of range.
  return GetWeightDoubleFromString(text, value) && WeightInRange(value);
}

bool BP3dData::AreWeightsOK() const {
  for (const auto& boundary : boundaries_) {
    for (const BP3dBoundarySelectionSet* set : boundary->GetBoundarySegments()) {
      // Drawn sets and sets with condition 0 are passed over, so a bad weight text there does not
      // hold up the preview.
      if (!set->IsDrawn() && set->GetBoundaryCondition() != 0 && !WeightIsValid(set->GetWeightValue())) return false;
    }
  }
  return true;
}

// Rails

std::vector<UloRef<QNxState>> BP3dGuideRailSet::Drawn() const {
  std::vector<UloRef<QNxState>> all(curves2.begin(), curves2.end());
  all.insert(all.end(), points2.begin(), points2.end());
  all.insert(all.end(), curves3.begin(), curves3.end());
  all.insert(all.end(), points3.begin(), points3.end());
  return all;
}

BP3dGuideRailSet BP3dData::GetGuideRailSet() const {
  BP3dGuideRailSet rails;
  // Each pick is offered to several lists. Converting it to the element type of a list gives an
  // empty value when the kind does not fit, so an edge ends up among the edges and not among the
  // vertices.
  const auto add = [](const auto& node, auto& list) {
    using Node = typename std::remove_cvref_t<decltype(list)>::value_type;
    if (const Node one(node); one) list.push_back(one);
  };
  for (const SmartPtr<GZxSelection>& pick : GetGuideRailSelectionSet()->Selections()) {
    const BP3dPiece rail = BP3dPiece::Of(pick);
    add(rail.entity, rails.edges);
    add(rail.entity, rails.vertices);
    add(rail.drawn, rails.curves2);
    add(rail.drawn, rails.points2);
    add(rail.drawn, rails.curves3);
    add(rail.drawn, rails.points3);
  }
  return rails;
}

// The preview

// The sketch may have more of them.
HWxResult BP3dData::PreviewRegion(const NFxProfileBodySelection& region) {
  // A second set of inputs carries the profile request, so the profile and boundaries of this one
  // stay untouched. It has to outlive the request, which works on its address.
  BP3dData whole(GetContainingPart());
  const SmartPtr<NFxProfileCreateReq> request = new NFxProfileCreateReq;
  request->SetSketch(region.GetSketch());
  whole.SetProfileReq(request);
  HWX_TRY(PreviewBodies(GetContainingPart(), new RQxBP3dCreateRequest(&whole), preview_));
  std::vector<ZOxENTITY> regions;
  for (const ZOxBODY& body : preview_) std::ranges::copy(zox::get_all_faces(body), std::back_inserter(regions));
  // The preview of the whole sketch can have several faces. The one nearest to the point of the
  // pick is the region that was meant, and its sheet alone replaces the preview.
  const ZOxENTITY picked = zox::Nearest(regions, region.ClosestPoint());
  zox::TopologyPtr only;
  HWX_TRY(zox::FaceSheet(0, *picked.Topology(), picked.Index(), only));
  preview_ = {zox::make_body(only)};
  return {};
}

bool BP3dData::ComputePreviewBodies(std::vector<ZOxBODY*>& bodies) {
  // This destroys the bodies of the last preview, so pointers handed out by an earlier call end
  // here.
  preview_.clear();
  const SmartPtr<GZxChangeRequest> request =
      GetFeature() ? SmartPtr<GZxChangeRequest>(new RQxBP3dEditRequest(this, GetFeature()))
                   : SmartPtr<GZxChangeRequest>(new RQxBP3dCreateRequest(this));
  // A region that was picked while no profile is in use and no boundary has picks is not yet an
  // input of the request, so it is previewed on its own.
  const bool isOnlyPicked = PickedRegion() && !UsesProfile() && TotalBoundarySelections() == 0;
  const HWxResult shown =
      isOnlyPicked ? PreviewRegion(*PickedRegion()) : PreviewBodies(GetContainingPart(), request, preview_);
  if (!shown.IsOk()) return false;
  // The caller gets pointers into the list kept here and must not delete them.
  for (ZOxBODY& body : preview_) bodies.push_back(&body);
  // A request that succeeds without making a body still counts as no preview.
  return HasPreviewBody();
}
