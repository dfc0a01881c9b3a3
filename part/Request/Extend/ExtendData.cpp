#include "Request/Extend/ExtendData.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxUnitUtil.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "yl/feature/YLxWorkFeature.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/YLxWorkGeometrySelection.h"

using namespace QNxExtendState;

namespace {
constexpr HWxSource Fail{"Request\\ExtendReq"};
constexpr uint32_t kCannotExtend = 0xE04B63C7, kCannotRead = 0xE04B63C8, kCannotEdit = 0xE04B63C9;
constexpr uint32_t kTellsBodies = 130196000;  // the release since which lines do
}  // namespace

ExtendData::ExtendData(const UloRef<QNxPart>& part, const Selections& edges, EExtension extension,
                       const CString& distance, const UloRef<QNxUnitManager>& unitManager,
                       const QNxUnitComplex& expectedUnit)
    : InputModel(part),
      extension_(extension),
      distance_(distance),
      unitManager_(unitManager),
      expectedUnit_(expectedUnit) {
  SetEdgeSelectionSet(edges);
}

ExtendData::ExtendData(const UloRef<QNxPart>& part, const Selections& edges, EExtension extension,
                       const Selections& toSurface, bool extendsTermination)
    : InputModel(part),
      extension_(extension),
      termination_(QNxTerminationEnum::E_ToSurface),
      extendsTermination_(extendsTermination) {
  SetEdgeSelectionSet(edges);
  SetToSurfaceSelectionSet(toSurface);
}

void ExtendData::ClearSelectionSets() {
  edges_.Clear();
  toSurface_.Clear();
}

UloRef<QNxPlane> ExtendData::GetToPlane() const {
  const SmartPtr<GZxSelection> first = GetToSurfaceSelectionSet()->First();
  const auto* plane = dynamic_cast<const YLxWorkplaneSelection*>(first.Get());
  return plane ? plane->GetWorkplane() : UloRef<QNxPlane>();
}

std::vector<_GeomId> ExtendData::GetToFace() const {
  const SmartPtr<GZxSelection> first = GetToSurfaceSelectionSet()->First();
  if (first && !dynamic_cast<const KVxFaceSelectionBase*>(first.Get())) return {};
  std::vector<_GeomId> names = toSurface_.Names();
  names.resize(std::min<std::size_t>(names.size(), 1));
  return names;
}

void ExtendData::TakeOwners(std::span<const ZOxENTITY> picked) {
  bodies_.clear();
  owners_.clear();
  for (const ZOxENTITY& entity : picked) {
    const UloRef<QNxBody> body = GetPart()->GetBody(entity);
    const auto known = std::ranges::find(bodies_, body);
    owners_.push_back(static_cast<std::int32_t>(known - bodies_.begin()));
    if (known == bodies_.end()) bodies_.push_back(body);
  }
}

void ExtendData::Keys(YLxLine& line, bool) {
  const bool isReading = line.IsReading();
  if (std::vector<ZOxENTITY> picked = edges_.Entities(); !isReading && GetPart() && !picked.empty()) {
    const std::vector<ZOxENTITY> faces = toSurface_.Entities();
    if (!GetToFace().empty() && !faces.empty()) picked.push_back(faces.front());
    TakeOwners(picked);
  }
  if (isReading) {
    line.HasOneOf({L"Origin ToPlane", L"ToPlane", L"ToFace"});
    line.Replaces({L"Edges", L"ToFace"}, {L"Bodies", L"Edge2Body"});
  }
  line(L"Edges", edges_);
  if (!isReading || SVxUtil::GetTranscriptMgr()->GetReplayTranscriptBuildNumber() >= kTellsBodies) {
    line.Later(L"Bodies", bodies_);
    line.Later(L"Edge2Body", owners_);
  }
  line(L"ExtendType", extension_, QNxEdgeExtensionEnum::Choices);
  line(L"TerminationType", termination_, "1 distance, 7 to a face or plane");
  if (termination_ == QNxTerminationEnum::E_Distance) line(L"Distance", static_cast<std::wstring&>(distance_));
  if (termination_ != QNxTerminationEnum::E_ToSurface) return;
  UloRef<QNxPlane> plane = GetToPlane();
  YLxWorkFeature::Pass(line, L"ToPlane", GetPart(), plane);
  std::vector<_GeomId> face = GetToFace();
  face.resize(1);
  line.Later(L"ToFace", face.front());
  line(L"ExtendTerminationSurface", extendsTermination_);
  if (!isReading) return;
  if (plane) {
    PickPlane(plane);
  } else if (!face.front().IsEmpty()) {
    toSurface_.SetNames(face);
  }
}

// Lines of earlier releases don't tell the bodies.
HWxResult ExtendData::LookInOwners(uint32_t failure) {
  if (bodies_.empty()) return {};
  std::vector<UloRef<QNxBody>> owners;
  for (const std::int32_t owner : owners_) {
    const bool isThere = owner >= 0 && owner < std::ssize(bodies_) && bodies_[owner];
    if (!isThere) return Fail(failure, 711);
    owners.push_back(bodies_[owner]);
  }
  const std::size_t edges = edges_.Names().size();
  if (owners.size() < edges + GetToFace().size()) return Fail(failure, 1309);
  edges_.LookIn(owners);
  owners.erase(owners.begin(), owners.begin() + static_cast<std::ptrdiff_t>(edges));
  toSurface_.LookIn(owners);
  return {};
}

void ExtendData::States(FeatureStates& states) {
  if (states.IsReading()) return Read(states);
  const uint32_t failure = states.IsCreating() ? kCannotExtend : kCannotEdit;
  const bool isUpTo = termination_ == QNxTerminationEnum::E_ToSurface;
  if (!isUpTo && termination_ != QNxTerminationEnum::E_Distance) return states.Try(Fail(failure, 583));
  const UloRef<QNxPlane> plane = isUpTo ? GetToPlane() : UloRef<QNxPlane>();
  std::vector<ZOxENTITY> edges, faces;
  states.Try(LookInOwners(failure));
  if (states.Result().IsOk()) states.Try(edges_.Find(states.Part(), edges));
  if (states.Result().IsOk() && isUpTo && !plane) states.Try(toSurface_.Find(states.Part(), faces));
  if (!states.Result().IsOk()) return;
  std::vector<ZOxENTITY> picked = edges;
  if (!faces.empty()) picked.push_back(faces.front());
  TakeOwners(picked);

  states.Set(kEdges, FeatureVerbs::NameEntities<QNxEdgeSet>(states.Feature(), edges));
  states.Value<QNxEdgeExtensionEnum>(kExtension, extension_);
  states.Value<QNxTerminationEnum>(kTermination, termination_);
  if (!isUpTo) states.Try(TakeDistance(states));  // an old one waits for its return
  faces.empty() ? states.Clear(kToFace) : states.Face(kToFace, toSurface_);
  states.Set(kToPlane, plane);
  isUpTo ? states.Value<QNxBool>(kExtendsTermination, extendsTermination_) : states.Clear(kExtendsTermination);
  const auto ofEdges = std::span(owners_).first(edges.size());
  const bool isOneBody = !edges.empty() && std::ranges::count(ofEdges, 0) == std::ssize(edges);
  states.Set(kBody, isOneBody ? bodies_.front() : UloRef<QNxBody>());
}

HWxResult ExtendData::TakeDistance(FeatureStates& states) const {
  const UloRef<QNxFragment>& fragment = states.Fragment();
  const QNxUnitContext context(unitManager_ ? unitManager_ : states.Document()->GetUnitMgr());
  const QNxDimension kind = expectedUnit_.IsEmpty() ? QNxUnitMeter().Dimension() : expectedUnit_.Dimension();
  const QNxUnitComplex unit = QNxUnitComplex::Of(kind, context.System());
  UloRef<QNxReal> distance = states.Feature()->State<QNxReal>(kDistance);
  UloRef<QNxEquation> equation;
  if (distance) {
    const bool isSet = QNxUnitUtil::EditRealAndEqn(distance_, context, fragment, unit, distance, equation);
    return isSet ? HWxResult() : Fail(kCannotEdit, 604);
  }
  const std::wstring name = fragment->GetDimensionName();
  const bool isMade = QNxUnitUtil::CreateRealAndEqn(distance_, context, fragment, unit, name, distance, equation);
  states.Set(kDistance, distance);
  return isMade ? HWxResult() : Fail(states.IsCreating() ? kCannotExtend : kCannotEdit, 867);
}

void ExtendData::Read(FeatureStates& states) {
  const UloRef<QNxFeature>& feature = states.Feature();
  const bool isWhole = feature->State<QNxEdgeSet>(kEdges) && feature->State<QNxEdgeExtensionEnum>(kExtension) &&
                       feature->State<QNxTerminationEnum>(kTermination);
  states.Edges(kEdges, edges_);
  states.Value<QNxEdgeExtensionEnum>(kExtension, extension_);
  states.Value<QNxTerminationEnum>(kTermination, termination_);
  const auto distance = feature->State<QNxReal>(kDistance);
  const auto extends = feature->State<QNxBool>(kExtendsTermination);
  const auto face = feature->State<QNxFace>(kToFace);
  const auto plane = feature->State<QNxPlane>(kToPlane);
  if (isWhole && termination_ == QNxTerminationEnum::E_Distance && distance) {
    states.Parameter(kDistance, distance_, QNxUnitMeter());
    unitManager_ = states.Document()->GetUnitMgr();
    expectedUnit_ = distance->GetUnitType();
  } else if (isWhole && termination_ == QNxTerminationEnum::E_ToSurface && extends) {
    extendsTermination_ = extends->GetValue();
    toSurface_.Clear();
    if (face) states.Face(kToFace, toSurface_);
    if (!face && plane) PickPlane(plane);  // without both the user has deleted it, and picks another one
  } else {
    states.Try(Fail(kCannotRead, 1310));
  }
}

void ExtendData::PickPlane(const UloRef<QNxPlane>& plane) {
  TQxScenePath path = GetComponentPath();
  if (const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<YLxWorkplaneNode>(plane)) path.Push(node);
  const WrgPoint3d point = plane->GetPlane().pointOnPlane();
  GetToSurfaceSelectionSet()->Add(new YLxWorkplaneSelection(YLxWorkplaneProxy(GetPart(), plane), path, point));
}

std::vector<std::size_t> ExtendData::GetFamilyParameters() const { return {kDistance}; }
