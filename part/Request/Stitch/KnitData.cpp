/*
 * Holds the inputs of a stitch, chooses the body that takes the result, and keeps the open edges
 * that a stitch leaves. For a new or edited stitch the picks are sorted into surfaces and at most
 * one solid; a replayed line brings that choice with it. Then the result goes into the solid, into
 * the free stored solid of the part if the surfaces close, or into a new body. The gaps and the
 * open edges are two lists in step: gap i belongs to edges 2i and 2i+1.
 */
#include "Request/Stitch/KnitData.h"

#include <algorithm>

#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxKnitBadEdgesAttrib.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxValueState.h"
#include "yl/feature/CreateBodyUtil.h"
#include "yl/feature/VersionOfLine.h"
#include "yl/select/KVxPartSelection.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"
#include "zo/surface/Stitch.h"

using namespace QNxKnitState;

namespace {
constexpr HWxSource Fail{"Request\\KnitRequest"}, FailData{"Request\\KnitData"};
constexpr uint32_t kCannotStitch = 0xE04B63B1, kCannotEdit = 0xE04B63B3, kNoPart = 0xE04B5DC1, kEmptyBody = 0xE04B5E88;
constexpr double kUsualTolerance = 0.0254;

// The releases since which stitches are computed as now, and since which the test for a solid takes their tolerance.
constexpr uint32_t kComputedAsNow = 140112000, kTestedWithTolerance = 140140000;
// These are compared with the birthday of a feature, not with build numbers as those above. From
// 28 on, the bodies are sorted as in the part; below 44, a feature counts as made with the fixed
// tolerance.
constexpr int kVersionBefore = 43, kFirstInPartOrder = 28, kFirstWithTolerance = 44;

uint32_t WrittenBy() { return SVxUtil::GetTranscriptMgr()->GetReplayTranscriptBuildNumber(); }

void SortAsInPart(const UloRef<QNxPart>& part, std::vector<UloRef<QNxBody>>& bodies) {
  const std::vector<UloRef<QNxBody>> order = part->GetBodies();
  // The position in the part is the sort key. Bodies that the part does not list get the end
  // position, so they go last and keep their order: with A, B, C in the part, C, X, A becomes A,
  // C, X.
  std::ranges::stable_sort(bodies, {}, [&](const UloRef<QNxBody>& body) { return std::ranges::find(order, body); });
}

size_t NearestTo(const ZOxEDGE& edge, const std::vector<ZOxEDGE>& edges) {
  const WrgPoint3d middle = zox::edge_mid_position(edge);
  double least = 1e9;
  size_t nearest = 0;
  for (size_t i = 0; i < edges.size(); ++i) {
    // Empty slots are passed over. If no edge qualifies, the result is 0, so the caller must know
    // that there is one; of equal distances the first wins.
    if (!edges[i]) continue;
    const double distance = zox::edge_mid_position(edges[i]).distanceTo(middle);
    if (distance >= least) continue;
    least = distance;
    nearest = i;
  }
  return nearest;
}
}  // namespace

void KnitData::Reset() {
  BodyPickData::Reset();
  staysSurface_ = false;
}

void KnitData::Keys(YLxLine& line, bool) {
  line(L"Knit Knits", stitched_);
  line(L"Knit Stitch To Result Body", intoReused_);
  line.Later(L"Tolerance", tolerance_);
  if (line.IsReading()) {
    isReplayed_ = true;
    // Set before its key is passed, so that it stands if the line gives no value: a result that
    // did not go into a reused body then stays a surface.
    staysSurface_ = !intoReused_;
  }
  line.Later(L"Maintain As Surface Body", staysSurface_);
  line.Later(L"Reused Body", reused_);
  line.CountsIf(intoReused_, {L"Reused Body"}, L"Knit Stitch To Result Body true");
  // The stored solid goes by the stitch that makes it.
  if (intoReused_ && reused_.IsNull()) reused_ = GetContainingPart()->GetStoredSolidBody();
}

UloRef<QNxFeature> KnitData::MakeFeature(const UloRef<QNxTemplate>& made) const {
  return QNx::Make<QNxFeature>(GetFragment(), made, VersionOfLine(kComputedAsNow, kVersionBefore));
}

void KnitData::States(FeatureStates& states) {
  if (states.IsReading()) return Read(states);
  // A replayed line already names the stitched and reused bodies, so choosing again from the picks
  // could change its outcome.
  if (!isReplayed_) states.Try(ChooseBodies(states));
  if (!states.Result().IsOk()) return;
  ChooseStoredSolid(states);

  states.Bodies(kBodies, stitched_);
  states.Register(states.Feature()->State<QNxBodyStateSet>(kBodies));
  if (const UloRef<QNxReal> tolerance = states.Feature()->State<QNxReal>(kTolerance)) {
    tolerance->SetValue(tolerance_);
    const bool wasFixed = states.Feature()->GetBirthday() < kFirstWithTolerance;
    // A feature with the fixed tolerance moves to the present version only if its tolerance really
    // changes: 0.0254 leaves it alone, 0.03 moves it. ChooseBodies has read the old birthday by
    // then, so the order of the bodies in this run still follows it.
    if (wasFixed && std::abs(tolerance_ - kUsualTolerance) >= 1e-6) {
      states.Feature()->SetBirthday(QNxFeatureVersionUtil::GetFeatureBehavioralVersion());
    }
  } else {
    states.Set(kTolerance, QNx::Make<QNxReal>(states.Fragment(), tolerance_, true));
  }
  states.Value<QNxBool>(kStaysSurface, staysSurface_);
  // The result has one home: the branch taken clears the state of the other, so that an edit can
  // move from a reused body to a new one and back.
  if (intoReused_) {
    states.Body(kReused, reused_);
    states.Clear(kNewBody);
    CreateBodyUtil::GetBodyNode(states.Part(), reused_);
    // A stored solid without a shape gets its first one from this stitch, so it is registered as
    // something the stitch makes.
    const bool makesStored = reused_ == states.Part()->GetStoredSolidBody() && !reused_->GetModelerBody();
    if (makesStored) states.Register(reused_);
  } else {
    states.Clear(kReused);
    TakeNewBody(states);
  }
  bool makesBody = !intoReused_;
  states.Value<QNxBool>(kMakesBody, makesBody);
}

// A single solid takes the surfaces in.
HWxResult KnitData::ChooseBodies(const FeatureStates& states) {
  const XTxBodyManager* manager = XTxPartResultUtil::GetBodyManager(Ulo::DatabaseOf(states.Part()), true);
  if (!manager) return states.IsCreating() ? Fail(kCannotStitch, 242) : Fail(kCannotEdit, 832);
  // The choice works on a copy, so inputs_ keeps the picks as they were made.
  stitched_ = inputs_;
  std::erase(stitched_, UloRef<QNxBody>());
  for (size_t i = 0; i < stitched_.size(); ++i) {  // picked twice
    // Keeps the first of equal bodies: A, B, A becomes A, B.
    stitched_.erase(std::remove(stitched_.begin() + i + 1, stitched_.end(), stitched_[i]), stitched_.end());
  }
  const auto wasSolid = [&](const UloRef<QNxBody>& body) { return manager->WasOriginallySolid(body->GetNodeId()); };
  // Only exactly one solid is reused. With two or more, none is, and all of them stay among the
  // stitched bodies.
  intoReused_ = std::ranges::count_if(stitched_, wasSolid) == 1;
  reused_ = intoReused_ ? *std::ranges::find_if(stitched_, wasSolid) : UloRef<QNxBody>();
  // With no reused body this looks for null, and finds none because nulls were removed above.
  std::erase(stitched_, reused_);
  // Older features keep the order of the picks.
  if (states.Feature()->GetBirthday() >= kFirstInPartOrder) SortAsInPart(states.Part(), stitched_);
  return {};
}

// Chooses the stored solid of the part, when that is free, for what closes to a solid.
void KnitData::ChooseStoredSolid(const FeatureStates& states) {
  closes_ = false;
  if (intoReused_ || staysSurface_) return;
  std::vector<zox::TopologyPtr> sheets;
  const auto isSolid = [](const UloRef<QNxBody>& body) { return body && body->GetType() == OWx::eSolid; };
  for (const UloRef<QNxBody>& body : stitched_) {
    if (isSolid(body)) continue;
    for (const ZOxBODY& shape : body ? body->GetModelerBodies() : std::vector<ZOxBODY>()) {
      if (shape) sheets.push_back(shape.Topology());
    }
  }
  // Without any surface, one solid is enough to count as closed. Lines from builds before
  // kTestedWithTolerance are tested with 0.01, whatever tolerance they carry, so that they turn
  // out as before.
  closes_ = sheets.empty() ? std::ranges::any_of(stitched_, isSolid)
                           : zox::CloseToSolid(sheets, WrittenBy() < kTestedWithTolerance ? 0.01 : tolerance_);
  const UloRef<QNxBody> stored = states.Part()->GetStoredSolidBody();
  // On an edit, the stored solid is not free if this very stitch made it, yet it may be used
  // again.
  const bool isOwn =
      states.IsEditing() && stored && states.Feature()->GetOutputBody() == stored && !stored->Before(states.Feature());
  // If the surfaces close but the stored solid is taken, closes_ stays true and TakeNewBody makes
  // a solid.
  if (!closes_ || !(isOwn || CreateBodyUtil::IsBody2AvaliableToReuse(states.Part()))) return;
  reused_ = stored;
  intoReused_ = true;
}

void KnitData::TakeNewBody(FeatureStates& states) {
  const OWx::BodyType type = closes_ ? OWx::eSolid : OWx::eSurface;
  const UloRef<QNxFeature>& feature = states.Feature();
  // An edit can turn a closed result into an open one or the reverse. The body is kept and changes
  // its type, and the surface attribute of the feature goes or comes with it.
  if (const UloRef<QNxBody> body = feature->State<QNxBody>(kNewBody); body && body->GetType() != type) {
    body->SetType(type);
    if (closes_) {
      Ulo::Delete(feature->FindAttribute<QNxSurfaceFeatureAttr>());
    } else {
      Ulo::New<QNxSurfaceFeatureAttr>(Ulo::SegmentOf(feature), feature, static_cast<uint32_t>(kNewBody));
    }
  }
  states.NewBody(kNewBody, type);
}

void KnitData::Read(FeatureStates& states) {
  const UloRef<QNxFeature>& feature = states.Feature();
  if (const UloRef<QNxReal> tolerance = feature->State<QNxReal>(kTolerance)) tolerance_ = tolerance->GetValue();
  states.Value<QNxBool>(kStaysSurface, staysSurface_);
  const UloRef<QNxMatchedBody> matched = feature->State<QNxMatchedBody>(kReused);
  // Anything but exactly one matched body counts as no reused body.
  reused_ = matched && matched->GetBodies().size() == 1 ? matched->GetBody() : nullptr;
  states.Bodies(kBodies, inputs_);
  stitched_ = inputs_;
  intoReused_ = reused_ && reused_->Before(feature);  // else the stored solid was not chosen, but made
  // Added after stitched_ was copied, so the reused body is among the inputs but not among the
  // stitched bodies.
  if (intoReused_) inputs_.push_back(reused_);
  for (const UloRef<QNxBody>& body : inputs_) {
    // Only bodies older than the feature can be picked as its inputs.
    const SmartPtr<GZxSelection> pick = body->Before(feature) ? PickBody(body) : nullptr;
    if (!pick) continue;
    Picks()->Add(pick);
    Picks()->Add(new KVxFeatureSelection(MakerOf(body), GetComponentPath(), WrgPoint3d()));
  }
}

void KnitData::ClearGapData() {
  gaps_.clear();
  openEdges_.clear();
}

int KnitData::GetEdgeIndex(const ZOxEDGE& edge) const {
  // An edge that is not found gives the size of the list, not -1; GetGapFromOpenEdge relies on
  // this.
  return static_cast<int>(std::ranges::find(openEdges_, edge) - openEdges_.begin());
}

void KnitData::GetEdgePair(int pair, ZOxEDGE& first, ZOxEDGE& second) const {
  // Of 5 edges, pairs 0 and 1 exist and the last edge belongs to none. Beyond that, both edges
  // come out null.
  const bool isThere = pair >= 0 && static_cast<size_t>(pair) < openEdges_.size() / 2;
  first = isThere ? openEdges_[2 * pair] : ZOxEDGE();
  second = isThere ? openEdges_[2 * pair + 1] : ZOxEDGE();
}

// A negative pair becomes a huge number in the cast and so gives 0 as well.
double KnitData::GetGap(int pair) const { return static_cast<size_t>(pair) < gaps_.size() ? gaps_[pair] : 0.0; }

double KnitData::GetGapFromOpenEdge(const ZOxEDGE& edge) const {
  const auto index = static_cast<size_t>(GetEdgeIndex(edge));
  // Edges 4 and 5 both lead to gap 2.
  return index < openEdges_.size() ? GetGap(static_cast<int>(index / 2)) : 0.0;
}

void KnitData::StoreUnstitchedEdges(const ZOxBODY& body, const std::vector<ZOxEDGE>& edges) {
  if (edges.empty()) return;
  // One slot for each given edge, since position ties an edge to its partner and its gap. A slot
  // stays null if the body has no such edge.
  openEdges_.assign(edges.size(), ZOxEDGE());
  for (const ZOxEDGE& edge : zox::get_all_edges(body)) {
    // The body lists its edges in its own order; the nearest middle point leads each back to the
    // slot it had in edges.
    if (std::ranges::find(edges, edge) != edges.end()) openEdges_[NearestTo(edge, edges)] = edge;
  }
  ReorderOpenEdges();
}

void KnitData::ReorderOpenEdges() {
  // Only pairs that have both a gap and two edges are sorted; what is left over stays at the end.
  const size_t pairs = std::min(gaps_.size(), openEdges_.size() / 2);
  for (size_t i = 0; i + 1 < pairs; ++i) {
    for (size_t j = i + 1; j < pairs; ++j) {
      // Puts the smallest gap first and moves the edges along: gaps 0.3, 0.1 with edges a, b, c, d
      // become 0.1, 0.3 with c, d, a, b.
      if (gaps_[i] <= gaps_[j]) continue;
      std::swap(gaps_[i], gaps_[j]);
      std::swap_ranges(&openEdges_[2 * i], &openEdges_[2 * i] + 2, &openEdges_[2 * j]);
    }
  }
}

void KnitData::TakeGapData(const UloRef<QNxFeature>& stitch) {
  // Cleared first, so that a stitch without open edges does not show those of the last one.
  ClearGapData();
  const UloRef<QNxKnitBadEdgesAttrib> open = stitch->FindAttribute<QNxKnitBadEdgesAttrib>();
  const UloRef<QNxBody> result = stitch->GetOutputBody();
  if (!open || !result) return;
  // The gaps must be in place before the edges are stored, because storing ends with sorting both
  // together.
  gaps_ = open->GetGaps();
  StoreUnstitchedEdges(result->GetModelerBody(), open->GetEdges(result->GetModelerBody()));
}

bool KnitData::IsValidBodyForSelectAll(const UloRef<QNxBody>& body, const UloRef<QNxPart>& part) {
  return IsTakenWithAll(body, MakerOf(body), part);
}

HWxResult KnitData::IsValidComponent(const UloRef<QNxComponent>& component) {
  // The conversion gives null for a component that is not a part.
  const UloRef<QNxPart> part(component);
  if (!part) return FailData(kNoPart, 147);
  std::vector<ZOxBODY> bodies;
  part->GetModelerBodies(bodies);
  // A part without bodies passes; what is refused is a body that is null or has no lumps.
  for (const ZOxBODY& body : bodies) {
    if (!body) return FailData(kEmptyBody, 155);
    if (zox::get_all_lumps(body).empty()) return FailData(kEmptyBody, 160);
  }
  return {};
}
