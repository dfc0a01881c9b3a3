#include <algorithm>

#include "Request/RuledSurface/RuledSurfaceData.h"
#include "Request/RuledSurface/RuledSurfacePicks.h"
#include "gz/GZxSceneDoc.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxVectorDrivers.h"
#include "qn/units/QNxUnitUtil.h"
#include "yl/feature/ConsumeSketches.h"
#include "yl/feature/StatePicks.h"
#include "yl/feature/YLxGeomUtil.h"
#include "zo/entities/Geometry.h"
#include "zo/entities/PartAt.h"

using namespace QNxRuledSurfaceState;

namespace {
constexpr HWxSource Fail{"Request\\RuledSurfaceReq"};
constexpr std::uint32_t kCannotCreate = 0xE04B6406, kCannotEdit = 0xE04B6408, kDamaged = 0xE04B640A;

template <class Entity>
std::vector<ZOxENTITY> PicksOf(const std::vector<UloRef<Entity>>& states) {
  std::vector<ZOxENTITY> picks;
  for (const UloRef<Entity>& state : states) Picks::Append(state, picks);
  return picks;
}

// What the request has made, else what was set. It is not kept: a preview takes it back.
template <class Object, class Request>
UloRef<Object> MadeBy(const SmartPtr<Request>& request, const UloRef<Object>& set) {
  const UloRef<Object> made(request ? request->GetMade() : nullptr);
  return made ? made : set;
}
template <class Object, class Request>
bool PassMade(YLxLine& line, const wchar_t* key, const SmartPtr<Request>& request, UloRef<Object>& set) {
  UloRef<Object> object = MadeBy(request, set);
  line.IfAny(key, object);
  if (line.IsReading()) set = object;
  return !!object;
}
}  // namespace

// On a transcript line

void RuledSurfaceData::Keys(YLxLine& line, bool) {
  line(L"RuledSurfaceType", type_, QNxRuledSurfaceTypeEnum::Choices);
  if (IsSweep()) {
    line.Later(L"RuledSurfaceSweepType", sweepType_, "0 from edges, 1 from a path");
    PassMade(line, L"RuledSurfaceVector", vectorRequest_, vector_);
  }
  line(L"RuledSurfaceDistance", distance_);
  line.Later(L"RuledSurfaceAngle", angle_);
  line(L"RuledSurfaceReverse", reverse_);
  line(L"RuledSurfaceChain", chain_);
  if (!IsSweepWire()) return PassPairs(line);
  if (!PassMade(line, L"RuledSurfaceSweepPath2", pathRequest_, path_)) {
    PassMade(line, L"RuledSurfaceSweepPath3", pathRequest_, path3_);
  }
}

void RuledSurfaceData::PassPairs(YLxLine& line) {
  if (line.IsReading()) {
    line.Replaces({L"RuledSurfaceEdges"}, {L"RuledSurfaceBlankBodies"});
    trim_ = fillCorner_ = false;
  } else {
    TakePicks();
  }
  line.IfAny(L"RuledSurfaceBlankBodies", blanks_);
  line.Later(L"RuledSurfaceTrim", trim_);
  line.Later(L"RuledSurfaceFill", fillCorner_);
  line(L"RuledSurfaceEdges", pairEdges_);
  line(L"RuledSurfaceFaces", pairFaces_);
  if (!line.IsReading()) return;
  // An edge that is there twice keeps its first face.
  std::vector<_GeomId> edges, faces;
  const std::vector<_GeomId> allEdges = pairEdges_.Names(), allFaces = pairFaces_.Names();
  if (allEdges.size() != allFaces.size()) return line.Try(Fail(kDamaged, 89));
  for (std::size_t i = 0; i < allEdges.size(); ++i) {
    if (std::ranges::find(edges, allEdges[i]) != edges.end()) continue;
    edges.push_back(allEdges[i]);
    faces.push_back(allFaces[i]);
  }
  pairEdges_.SetNames(edges);
  pairFaces_.SetNames(faces);
}

// The pairs as lines and features name them. Those that a line named have no pairs.
void RuledSurfaceData::TakePicks() {
  if (pairs_.empty() && pairEdges_.Entities().empty()) return;
  std::vector<ZOxENTITY> edges, faces;
  blanks_.clear();
  for (const auto& pair : pairs_) {
    edges.push_back(edges_.AsPicked(pair->GetEdge()));
    faces.push_back(zox::part_at(pair->GetFace(), zox::average_point(edges.back())));
    const UloRef<QNxBody> body = GetContainingPart()->GetBody(pair->GetEdge());
    if (body && std::ranges::find(blanks_, body) == blanks_.end()) blanks_.push_back(body);
  }
  pairEdges_.SetEntities(GetContainingPart(), edges);
  pairFaces_.SetEntities(GetContainingPart(), faces);
}

// Of the feature

void RuledSurfaceData::States(FeatureStates& states) {
  SetFeature(states.Feature());
  if (!states.IsReading()) editing_ = states.IsEditing();
  int sweepType = sweepType_;
  states.Value<QNxRuledSurfaceTypeEnum>(kType, type_);
  states.Value<QNxInt>(kSweepType, sweepType);
  sweepType_ = static_cast<QNxRuledSurfaceUtil::SweepType>(sweepType);
  TakeValue(states, kDistance, distance_, distanceUnit_);
  TakeValue(states, kAngle, angle_, angleUnit_);
  states.Value<QNxBool>(kReverse, reverse_);
  states.Value<QNxBool>(kChain, chain_);
  if (IsSweepWire()) {
    states.Clear(kTrim);
    states.Clear(kFillCorner);
  } else {
    states.Value<QNxBool>(kTrim, trim_);
    states.Value<QNxBool>(kFillCorner, fillCorner_);
  }
  if (states.IsReading()) return ReadPicks(states);
  UloRef<QNxVector3> vector = IsSweep() ? MadeBy(vectorRequest_, vector_) : UloRef<QNxVector3>();
  states.Reference(kVector, vector);
  TakePairs(states);
  TakePath(states);
  states.NewBody(kNewBody, OWx::eSurface);
  ConsumeSketches(states);
}

// A text that has no value leaves the feature without it, and that can't be computed.
void RuledSurfaceData::TakeValue(FeatureStates& states, std::size_t position, std::wstring& text,
                                 const QNxUnitComplex& unit) {
  double value;
  if (!states.IsReading() && !QNxUnitUtil::IsValidEqn(text, value, units_, states.Fragment(), unit)) {
    return states.Clear(position);
  }
  states.Parameter(position, text, position == kAngle ? QNxUnit(QNxUnitRadian()) : QNxUnit(QNxUnitMeter()));
}

void RuledSurfaceData::TakePairs(FeatureStates& states) {
  TakePicks();
  if (IsSweepWire()) {
    states.Clear(kEdgeFaces);
    return states.Clear(kBlanks);
  }
  if (!states.Result().IsOk()) return;
  std::vector<ZOxENTITY> edges, faces;
  const bool areThere = pairEdges_.FindEach(states.Part(), blanks_, edges).IsOk() &&
                        pairFaces_.FindEach(states.Part(), blanks_, faces).IsOk() && edges.size() == faces.size();
  if (!areThere && pairs_.empty()) return states.Try(Fail(kDamaged, editing_ ? 1380 : 736));
  if (!areThere) return states.Try(Fail(editing_ ? kCannotEdit : kCannotCreate, 153));
  const auto set = QNx::Make<QNxEdgeFaceSetSet>(states.Fragment());
  const auto pairs = QNx::Make<QNxStateCollector>(states.Fragment(), set);
  std::vector<UloRef<QNxBody>> blanks;
  for (std::size_t i = 0; i < edges.size(); ++i) {
    const auto pair = QNx::Make<QNxEdgeFaceSet>(states.Fragment());
    const auto members = QNx::Make<QNxStateCollector>(states.Fragment(), pair);
    members->Add(FeatureVerbs::NameEntities<QNxEdgeSet>(states.Feature(), {edges[i]}));
    members->Add(FeatureVerbs::NameEntities<QNxFaceSet>(states.Feature(), {faces[i]}));
    pairs->Add(pair);
    const UloRef<QNxBody> body = states.Part()->GetBody(edges[i]);
    if (std::ranges::find(blanks, body) == blanks.end()) blanks.push_back(body);
  }
  states.Set(kEdgeFaces, set);
  blanks.empty() ? states.Clear(kBlanks) : states.Bodies(kBlanks, blanks);
}

void RuledSurfaceData::TakePath(FeatureStates& states) {
  if (!states.Result().IsOk()) return;
  const auto before = QNxWireDriver::Of(states.Feature()->State<QNxWire>(kPath));
  const UloRef<QNxWire> wire = IsSweepWire() ? RuledSurfaceRequestUtil::CreateWirePath(this, false) : UloRef<QNxWire>();
  states.Feature()->SetState(kPath, wire);
  if (before && !before->IsUsed()) Ulo::Delete(before);
}

// Consumes the sketches of the path and of the direction, which stand below the feature.
void RuledSurfaceData::ConsumeSketches(const FeatureStates& states) const {
  if (!states.Result().IsOk()) return;
  QNxNodeSet taken;
  if (const auto path = QNxWireDriver::Of(states.Feature()->State<QNxWire>(kPath))) path->GetSketches(taken);
  const UloRef<QNxLine3> line(IsSweep() ? QNxVectorSource::Of(MadeBy(vectorRequest_, vector_)).geometry : nullptr);
  if (line) taken.Add(line->GetSketch3d());
  ::ConsumeSketches(states.Feature(), taken);
}

void RuledSurfaceData::ReadPicks(const FeatureStates& states) {
  if (!states.Result().IsOk()) return;
  RemoveEdgeFacePairs();
  for (PickList* picks : {&edges_, &vectorPick_, &curves_, &pairEdges_, &pairFaces_}) picks->Clear();
  const auto path = QNxWireDriver::Of(states.Feature()->State<QNxWire>(kPath));
  path_ = UloRef<QNxPath>(path);
  path3_ = UloRef<QNxPath3>(path);
  pathRequest_ = nullptr;
  vectorRequest_ = nullptr;
  const UloRef<QNxFeature>& feature = states.Feature();
  vector_ = feature->State<QNxVector3>(kVector);
  if (YLxGeomUtil::MakeSelectionFromVector3(states.Part(), GetComponentPath(), vector_, GetVectorSelSet())) {
    vectorRequest_ = YLxGetVectorReq::GetRequestFromSelection(GetVectorSelSet()->First(), states.Part(), feature);
    vectorRequest_->SetReversed(QNxVectorSource::Of(vector_).isReversed);
  }
  if (IsSweepWire()) {
    RuledSurfaceRequestUtil::InitSketchSelSet(this, feature->State<QNxWire>(kPath));
    pathRequest_ = RuledSurfaceRequestUtil::AddToPath(GetSketchSelSet());
    return;
  }
  QNxEdgeFaces edgeFaces;
  const auto set = feature->State<QNxEdgeFaceSetSet>(kEdgeFaces);
  for (const auto& pair : set ? set->GetEdgeFaceSets() : std::vector<UloRef<QNxEdgeFaceSet>>()) {
    QNxRuledSurfaceUtil::CombineEdgeFacesToMap(PicksOf(pair->GetEdges()), PicksOf(pair->GetFaces()), edgeFaces);
  }
  RuledSurfaceRequestUtil::InitEdgeFaceSets(this, edgeFaces);
}
