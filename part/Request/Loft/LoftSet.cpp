/*
 * Holds what a loft takes for one section or rail, and moves it between text lines, the states of
 * the feature and the user's picks. A pick leads to a request that can make the wires or the point
 * before the loft runs. GetInputs lets stored inputs win and otherwise gives what the request has
 * made, while GetRequest gives the request only as long as nothing is stored. The questions about
 * geometry go through the same choice, so they can be answered for a finished profile and, from
 * the request, for one that isn't made yet.
 */
#include "Request/Loft/LoftSet.h"

#include "Request/Loft/LoftData.h"
#include "gz/GZxSelectionSetMgr.h"
#include "hwx/HWxResultMessageParent.h"
#include "hwx/HWxStringResource.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateRow.h"
#include "qn/sketch/QNxPointDrivers.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxUnitUtil.h"
#include "tq/YLxObjectNodes.h"
#include "yl/select/H4xCurveSelection.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/NFxSketchSelection.h"
#include "yl/select/PathTo.h"
#include "yl/select/YLxWorkGeometrySelection.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"
#include "zo/loft/Loft.h"
#include "zo/wires/Wires.h"

using namespace QNxLoftSectionState;

namespace {
constexpr std::uint32_t kSectionName = 0x604B6591, kLoopName = 0x604B6590, kPointName = 0x604B659D;

// Whether a question about geometry has an answer. What it fails with is nobody's affair.
template <class Step>
bool Works(Step step) {
  // Has to be there before the step runs, to gather its messages; they are dropped even when the
  // step works.
  HWxResultMessageParent messages;
  const bool works = step().IsOk();
  messages.AbortMessages();
  return works;
}

template <class Entity>
void Append(const std::vector<Entity>& more, std::vector<Entity>& entities) {
  // Keeps the order and skips what is there already: {b, c, b} added to {a, b} gives {a, b, c}.
  for (const Entity& one : more) {
    if (std::ranges::find(entities, one) == entities.end()) entities.push_back(one);
  }
}
}  // namespace

// On lines. Those of earlier releases only tell whether there is a condition.

void LoftSetInputs::PassTangentType(YLxLine& line, const wchar_t* key, const wchar_t* olderKey) {
  // A line with only the older key skips the newer one, and its number becomes a type: 1 gives
  // E_Tangent, 0 gives E_Free.
  const bool isOlder = line.Has(olderKey);
  if (!isOlder || line.Has(key)) line(key, tangentType_, QNxLoftTangentTypeEnum::Choices);
  if (!isOlder) return;
  int hasOne = 0;
  line(olderKey, hasOne);
  tangentType_ = hasOne ? QNxLoftTangentTypeEnum::E_Tangent : QNxLoftTangentTypeEnum::E_Free;
}

void LoftSetInputs::Keys(YLxLine& line) {
  // One key stands for wires or a point, and wires win if both are set. The conversions further
  // down leave null in the member whose type doesn't fit, so at most one of the two is set
  // afterwards.
  UloRef<UloIDed> made(wires_);
  if (!made) made = point_;
  if (line.IsReading() || made) line(L"Profile", made);
  wires_ = UloRef<QNxWireDriver>(made);
  point_ = UloRef<QNxPoint3>(made);
  line.IfAny(L"TangentPlane", tangentPlane_);
  // Done before Weight and Angle are passed, so that a line written by hand without them ends up
  // with the usual values.
  if (line.IsReading()) TakeUsualValues();
  // People say no more of a free section.
  const auto isPassed = [&line](const wchar_t* key) { return !line.IsByHand() || line.Has(key); };
  if (isPassed(L"TangentType") || line.Has(L"Tangent")) PassTangentType(line, L"TangentType", L"Tangent");
  int flip = isFlipped_;
  line.Later(L"TakeoffDirFlipped", flip);
  SetFlipTakeOffDirection(flip);
  if (isPassed(L"Weight")) line(L"Weight", weight_);
  if (isPassed(L"Angle")) line(L"Angle", angle_);
  line.CountsIf(!HWxText::IsZero(weight_), {L"TangentPlane", L"TangentType", L"TakeoffDirFlipped", L"Angle"},
                L"a Weight above 0");
}

void LoftSetInputs::TakeUsualValues() {
  // A weight that is there ends this at once, even if the angle is empty. An empty weight with an
  // angle of 30 deg becomes 0 and keeps the 30 deg.
  if (!weight_.empty()) return;
  weight_ = L"0";
  if (angle_.empty()) angle_ = L"90 deg";
}

void LoftSetInputs::GuideKeys(YLxLine& line) {
  if (line.IsReading()) TakeUsualValues();
  line.IfAny(L"Guide", wires_);
  // Writing uses the newer key. Reading falls back to the older one, and with neither key the type
  // stays as it was.
  if (line.Has(L"Guide_Tangent_Type") || !line.IsReading()) {
    line(L"Guide_Tangent_Type", tangentType_, QNxLoftTangentTypeEnum::Choices);
  } else if (line.Has(L"Guide_Tangent")) {
    PassTangentType(line, L"Guide_Tangent_Type", L"Guide_Tangent");
  }
  line.Kept([&] {
    line.Later(L"Guide_Weight", weight_);
    line.Later(L"Guide_Angle", angle_);
  });
}

// Of the feature

bool LoftSetInputs::IsThatOf(const QNxStateRow& row) const {
  // Wires decide alone if there are any. A point made anew still counts as the same when it
  // follows the same source as the one in the row.
  if (wires_) return QNxWireDriver::Of(row.State<QNxWireSet>(kProfile)) == wires_;
  const auto point = row.State<QNxPoint3>(kPoint);
  return point && (point == point_ || QNxPointSource::Of(point).IsSameAs(QNxPointSource::Of(point_)));
}

void LoftSetInputs::States(FeatureStates& own) {
  // Looked up before Parameter can make them, so that only new parameters are registered at the
  // end.
  const auto hadWeight = own.At<QNxReal>(kWeight), hadAngle = own.At<QNxReal>(kAngle);
  own.Wires(kProfile, wires_);
  own.Reference(kPoint, point_);
  own.Reference(kTangentPlane, tangentPlane_);
  own.Value<QNxLoftTangentTypeEnum>(kTangentType, tangentType_);
  own.Value<QNxBool>(kFlip, isFlipped_);
  own.Parameter(kWeight, weight_, QNxUnitConstant(), &weightName_);
  double angle;
  // An angle that can't be evaluated is cleared instead of kept, which is why the angle is looked
  // up again before it is registered and the weight isn't.
  const bool isUsed = own.IsReading() || QNxUnitUtil::EqnIsDouble(angle_, angle, own.Document()->GetUnitMgr(),
                                                                  own.Fragment(), QNxUnitRadian());
  isUsed ? own.Parameter(kAngle, angle_, QNxUnitRadian(), &angleName_) : own.Clear(kAngle);
  if (own.IsReading()) return;
  if (!hadWeight) own.Register({kWeight});
  if (!hadAngle && own.At<QNxReal>(kAngle)) own.Register({kAngle});
}

// All kinds

LoftSet::LoftSet(std::uint32_t name) : name_(HWx::LoadHWxMessage(name)) {}

LoftSet::~LoftSet() {
  // shownBy_ is a plain pointer, so the manager must outlive the set unless the pointer is set to
  // null first.
  if (shownBy_ && picks_) shownBy_->Remove(L"LoftProfileSelectionSet");
}

void LoftSet::GetCoedges(std::vector<ZOxCOEDGE>& coedges) const {
  ZOxBODY body;
  std::vector<ZOxEDGE> edges;
  GetSectionBody(body, edges);
  // Adds to what the caller passes in. Coedges of the body are left out if they are there already;
  // those of single edges are added without that check.
  Append(zox::get_all_coedges(body), coedges);
  for (const ZOxEDGE& edge : edges) coedges.push_back(zox::get_coedge(edge));
}

WrgPoint3d LoftSet::GetRepresentativePoint() const {
  ZOxBODY body;
  std::vector<ZOxEDGE> edges;
  GetSectionBody(body, edges);
  return body ? zox::get_centroid_box(body) : zox::get_centroid_box({edges.begin(), edges.end()});
}

// Of curves or edges

LoftProfileSet::LoftProfileSet() : LoftWireSet(kSectionName) {}
LoftLoopSet::LoftLoopSet() : LoftWireSet(kLoopName) {}
LoftOpenSet::LoftOpenSet() : LoftWireSet(kSectionName) {}

// Goes by the order of ESource: with requests at E_InSpace and E_OfBody, the one at E_InSpace
// counts.
SmartPtr<WireRequest> LoftWireSet::FirstRequest() const {
  const auto first = std::ranges::find_if(requests_, [](const auto& request) { return !!request; });
  return first == requests_.end() ? SmartPtr<WireRequest>() : *first;
}

LoftSetInputs LoftWireSet::GetInputs() const {
  LoftSetInputs inputs = *this;
  const SmartPtr<WireRequest> request = FirstRequest();
  if (!GetWires()) inputs.SetWires(request ? request->GetMade() : UloRef<QNxWireDriver>());
  return inputs;
}

// Looks at the stored wires, not at those of GetInputs, so a request that has run is still given
// until its result is stored.
SmartPtr<GZxChangeRequest> LoftWireSet::GetRequest() const {
  return GetWires() ? SmartPtr<GZxChangeRequest>() : SmartPtr<GZxChangeRequest>(FirstRequest());
}

// When creating, a flat or in-space request doesn't save a set whose picks are gone; only wires,
// picks or a request of a body do. When editing, one request of whatever kind is enough, as the
// picks may be missing.
bool LoftWireSet::IsEmpty(bool creates) const {
  if (GetWires()) return false;
  return creates ? !HasPicks() && !requests_[E_OfBody] : !HasProfileRequest();
}

bool LoftWireSet::GetIsFrom2dSketch() const {
  // FirstRequest equals the flat request whenever that is there, and also when there is none at
  // all, since both are null then.
  return !GetProfile3d() && (GetProfile2d() || FirstRequest() == requests_[E_Flat]);
}

// The loops of the profile, or those of which the request will make one
template <class Loop, class Sketch, class Profile>
std::vector<UloRef<Loop>> LoftWireSet::Loops() const {
  if (const UloRef<Profile> profile(GetInputs().GetWires()); profile) return profile->GetLoops();
  auto* request = GetWires() ? nullptr : dynamic_cast<LoopRequest<Loop, Sketch>*>(FirstRequest().Get());
  if (!request) return {};
  // The request may not have its loops until it is validated, so this can run its ValidateInputs,
  // without a document. If that fails, there are no loops.
  if (request->GetLoops().empty() && !Works([&] { return request->ValidateInputs(nullptr); })) return {};
  return request->GetLoops();
}

UloRef<QNxSketch> LoftWireSet::GetSketch() const {
  const auto flat = Loops<QNxLoop, QNxPlanarSketch, QNxProfile>();
  if (!flat.empty()) return flat.front()->GetSketch();
  const auto inSpace = Loops<QNxLoop3, QNxSketch3d, QNxProfile3d>();
  return inSpace.empty() ? UloRef<QNxSketch>() : UloRef<QNxSketch>(inSpace.front()->GetSketch());
}

std::vector<ZOxEDGE> LoftWireSet::GetEdges() const {
  std::vector<ZOxEDGE> edges;
  if (const UloRef<QNxProfile3d> profile(GetInputs().GetWires()); profile) {
    if (const UloRef<QNxMatchedLoop> border = profile->GetMatchedLoop()) {
      // Append lists an edge once, even if the border meets it twice.
      for (const ZOxLOOP& loop : border->GetLoops()) Append(zox::get_all_edges(loop), edges);
    }
    for (const UloRef<QNxMatchedEdge>& edge : profile->GetMatchedEdges()) edges.push_back(edge->GetEdge());
    return edges;
  }
  const SmartPtr<WireRequest> request = GetWires() ? SmartPtr<WireRequest>() : FirstRequest();
  const auto* border = dynamic_cast<const RQxFaceLoopProfileRequest*>(request.Get());
  if (border) Append(zox::get_all_edges(border->GetLoop()), edges);
  const auto* picked = dynamic_cast<const RQxFaceEdgesProfileRequest*>(request.Get());
  return picked ? picked->GetEdges() : edges;
}

// A loop that gives no wire is left out. The body is set only if a section can be made of the
// wires and otherwise stays as passed in, so callers start with an empty one.
void LoftWireSet::GetSectionBody(ZOxBODY& body, std::vector<ZOxEDGE>& edges) const {
  edges = GetEdges();
  std::vector<zox::TopologyPtr> wires;
  const auto draw = [&](const auto& loops) {
    for (const auto& loop : loops) {
      zox::TopologyPtr wire;
      if (Works([&] { return loop->GetWire(0, wire); })) wires.push_back(wire);
    }
  };
  draw(Loops<QNxLoop, QNxPlanarSketch, QNxProfile>());
  draw(Loops<QNxLoop3, QNxSketch3d, QNxProfile3d>());
  zox::LoftSection section;
  if (Works([&] { return zox::MakeLoftSection(wires, section); })) body = zox::make_body(section.wire);
}

std::vector<LoftCurve> LoftWireSet::GetCurves() const {
  std::vector<LoftCurve> curves;
  const auto draw = [&](const auto& loops) {
    for (const auto& loop : loops) {
      zox::TopologyPtr wire;
      if (!Works([&] { return loop->GetWire(0, wire); })) continue;
      const ZOxBODY body = zox::make_body(wire);
      for (const auto& curve : loop->GetCurves()) {
        // Finds the edge that belongs to the curve by name, so this mix has to match the way the
        // edges of the wire are named.
        const auto name = zox::Mix(0, curve->GetNodeId(), static_cast<std::uint64_t>(zox::EntityKind::Edge));
        curves.push_back({curve, ZOxEDGE(ZOxENTITY::Named(body, zox::EntityKind::Edge, name))});
      }
    }
  };
  draw(Loops<QNxLoop, QNxPlanarSketch, QNxProfile>());
  draw(Loops<QNxLoop3, QNxSketch3d, QNxProfile3d>());
  for (const ZOxEDGE& edge : GetEdges()) curves.push_back({nullptr, edge});
  return curves;
}

// With edges of bodies, the drawn wire is not used: the edges are joined, and the result counts
// only if it is a single wire. Edges in two separate chains give a null body.
ZOxBODY LoftWireSet::GetWire() const {
  ZOxBODY body;
  std::vector<ZOxEDGE> edges;
  GetSectionBody(body, edges);
  if (edges.empty()) return body;
  std::vector<zox::EdgeOf> pieces;
  for (const ZOxEDGE& edge : edges) pieces.push_back({edge.Topology(), edge.Index()});
  std::vector<zox::TopologyPtr> wires;
  const bool isOne = Works([&] { return zox::JoinEdges(0, pieces, wires); }) && wires.size() == 1;
  return isOne ? zox::make_body(wires.front()) : ZOxBODY();
}

// Used for open sets, as the other wire sets simply answer true. The wire is built again on each
// call.
bool LoftWireSet::IsClosed() const { return zox::is_closed_wire(GetWire()); }

int LoftProfileSet::IsFaceLoop() const {
  const auto* pick = dynamic_cast<const NFxSketchObjectSelection*>(sketch_.Get());
  const UloRef<QNxPlanarSketch> sketch = pick ? pick->GetSketch() : UloRef<QNxPlanarSketch>();
  if (!sketch) return 0;
  return std::ranges::any_of(sketch->GetGeometries(),
                             [](const auto& drawn) { return drawn->IsGeomFlagOn(QNxGeometry::kFaceLoop); });
}

// A point

LoftPointSet::LoftPointSet() : LoftSet(kPointName) {}

// A stored point keeps its stored plane. Otherwise point and plane both come from the request, so
// a stored plane is replaced even by null.
LoftSetInputs LoftPointSet::GetInputs() const {
  LoftSetInputs inputs = *this;
  if (GetPoint() || !request_) return inputs;
  inputs.SetPoint(request_->GetProfilePoint());
  inputs.SetTangentPlane(request_->GetUserDefinedTangentPlane());
  return inputs;
}

SmartPtr<GZxChangeRequest> LoftPointSet::GetRequest() const {
  return GetPoint() ? SmartPtr<GZxChangeRequest>() : SmartPtr<GZxChangeRequest>(request_);
}

// SetRequest makes a new object for each kind of pick that it knows, so an unchanged pointer means
// that the pick didn't fit. The stored point and plane then stay, though pick_ has changed.
void LoftPointSet::SetSelection(const SmartPtr<GZxSelection>& pick) {
  pick_ = pick;
  const SmartPtr<RQxLoftPointProfileReq> before = request_;
  SetRequest(pick);
  if (request_ == before) return;
  SetPoint(nullptr);
  SetTangentPlane(nullptr);
}

// The first type that fits counts; for a null or other pick the old request stays. A tangent plane
// picked earlier isn't handed to the new request.
void LoftPointSet::SetRequest(const SmartPtr<GZxSelection>& pick) {
  const GZxSelection* any = pick.Get();
  const auto* seen = dynamic_cast<const KVxPartSelectionBase*>(any);
  const UloRef<QNxPart> part = seen ? seen->GetPart() : UloRef<QNxPart>();
  if (const auto* work = dynamic_cast<const YLxWorkpointSelection*>(any)) {
    request_ = new RQxLoftPointProfileReq(work->GetWorkpoint(), part);
  } else if (const auto* inSpace = dynamic_cast<const H4xPointSelection*>(any)) {
    request_ = new RQxLoftPointProfileReq(inSpace->GetPoint(), part);
  } else if (const auto* drawn = dynamic_cast<const NFxPointSelection*>(any)) {
    request_ = new RQxLoftPointProfileReq(drawn->GetSketchPoint(), part);
  } else if (const auto* vertex = dynamic_cast<const KVxVertexSelection*>(any)) {
    request_ = new RQxLoftPointProfileReq(vertex->Vertex(), part);
  } else if (const auto* middle = dynamic_cast<const KVxEdgeMidpointSelection*>(any)) {
    request_ = new RQxLoftPointProfileReq(middle->Edge(), part);
  }
}

// Without a request the pick is only remembered. Otherwise the stored point has to go as well,
// since GetRequest gives null while it is there and the changed request would not run. A pick that
// is neither a workplane nor a face leaves no tangent plane.
void LoftPointSet::SetTangentPlaneSelection(const SmartPtr<GZxSelection>& pick) {
  planePick_ = pick;
  if (!request_) return;
  SetPoint(nullptr);
  SetTangentPlane(nullptr);
  request_->SetNoInputTangentPlane();
  if (const auto* plane = dynamic_cast<const YLxWorkplaneSelection*>(pick.Get())) {
    request_->SetInputTangentWorkplane(plane->GetWorkplane());
  } else if (const auto* face = dynamic_cast<const KVxFaceSelectionBase*>(pick.Get())) {
    request_->SetInputTangentFace(face->Face());
  }
}

// Before the point is made, the place of the pick stands in for it.
WrgPoint3d LoftPointSet::GetRepresentativePoint() const {
  if (const UloRef<QNxPoint3> point = GetProfilePoint()) return point->GetPoint();
  const auto* pick = dynamic_cast<const TQxSelection*>(pick_.Get());
  return pick ? pick->ClosestPoint() : WrgPoint3d();
}

// The point is picked first, because SetTangentPlaneSelection needs its request. Both calls clear
// the stored point and plane, so these are put back at the end; GetRequest then gives null until a
// new pick clears them again.
SmartPtr<GZxSelection> LoftPointSet::InitializeSelection(const LoftData* data) {
  const UloRef<QNxPoint3> point = GetPoint();
  const UloRef<QNxPlane> plane = GetTangentPlane();
  const SmartPtr<GZxSelection> pick = point ? data->MakeProfilePointSelection(point) : SmartPtr<GZxSelection>();
  if (pick) SetSelection(pick);
  for (const UloRef<QNxNode>& input : plane ? plane->Inputs() : QNxNodes()) {
    SmartPtr<GZxSelection> planePick;
    if (const UloRef<QNxPlaneCopyPlane> copy(input); copy && copy->GetRefPlane()) {
      const YLxWorkplaneProxy seen(data->GetContainingPart(), copy->GetRefPlane());
      const TQxScenePath path = PathTo<YLxWorkplaneNode>(data->GetComponentPath(), copy->GetRefPlane());
      planePick = new YLxWorkplaneSelection(seen, path, copy->GetRefPlane()->GetPlane().pointOnPlane());
    } else if (const UloRef<QNxFacePlaneId> onFace(input); onFace && onFace->GetEntity()) {
      planePick = Picks::Of(data->GetContainingPart(), onFace->GetEntity());
    }
    // Inputs of other kinds are passed over; if several fit, the last one counts.
    if (!planePick) continue;
    SetTangentPlaneSelection(planePick);
    SetTakeOffCondition(E_Direction);
  }
  // Until something else is picked, those of the feature stay.
  SetPoint(point);
  SetTangentPlane(plane);
  return pick;
}
