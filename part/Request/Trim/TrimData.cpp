/*
 * Divides a surface body by a surface, a path, a work plane or a face of the part, and keeps track
 * of the pieces to take away. Divide does the cutting for both the preview and the search for
 * bodies that can be trimmed. The preview methods need GenerateTrimBodyForPreview to have
 * succeeded, because they match the faces of preview_ to the entries of divided_ by index. The
 * choice itself is kept as points in removed_, not as group numbers, which hold just for one
 * division. Keys passes the inputs through a line, and States exchanges them with the feature.
 */
#include "Request/Trim/TrimData.h"

#include <algorithm>

#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/feature/QNxFaceRegionSelectionData.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/units/QNxEnum.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/feature/YLxWorkFeature.h"
#include "zo/body/Measure.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Geometry.h"

using namespace QNxTrimState;

namespace {
constexpr HWxSource Fail{"Request/TrimReq"};
constexpr uint32_t kCannotTrim = 0xE04B63C2, kCannotEdit = 0xE04B63C5;

// Boxes that merely touch count as overlapping: x ranges 0 to 2 and 2 to 5 meet, since 2 >= 2 and
// 5 >= 0. An empty box overlaps nothing.
bool Overlap(const BBox& a, const BBox& b) {
  const WrgPoint3d low = a.Min(), high = a.Max(), min = b.Min(), max = b.Max();
  return !a.IsEmpty() && !b.IsEmpty() && high.x >= min.x && max.x >= low.x && high.y >= min.y && max.y >= low.y &&
         high.z >= min.z && max.z >= low.z;
}

_GeomId PointOn(const WrgPoint3d& point) {
  _GeomId id;
  id.high = _GeomId::kPointOnly;
  id.point = point;
  id.kind = static_cast<std::uint32_t>(zox::EntityKind::Face);
  return id;
}

std::vector<zox::SheetRegion> RegionsAt(const std::vector<_GeomId>& points) {
  std::vector<zox::SheetRegion> regions;
  for (const _GeomId& id : points) regions.push_back({id.point});
  return regions;
}
}  // namespace

// Looks just at the input that belongs to the chosen kind of tool, so leftovers of another kind
// neither help nor hurt. E_NoTool ends in the default case and is refused.
bool TrimData::IsValidData() const {
  switch (kind_) {
    case E_Surface:
      if (!toolBody_) return false;
      break;
    case E_WireSet:
      // The path may still be waiting to be made, in which case its request must be confirmed.
      if (!GetPath() && !(GetPathRequest() && GetPathRequest()->IsOk())) return false;
      break;
    case E_WorkPlane:
      if (!plane_) return false;
      break;
    case E_PartFace:
      if (face_.IsEmpty()) return false;
      break;
    default:
      return false;
  }
  return blank_ && !removed_.empty();
}

// A path that exists answers first. A request must have exactly one loop: with 0 or 2 of them the
// result is null.
UloRef<QNxLoop> TrimData::GetCuttingWireLoop() const {
  if (GetPath()) return GetPath()->GetLoop();
  return GetPathRequest() && GetPathRequest()->GetLoops().size() == 1 ? GetPathRequest()->GetLoops().front() : nullptr;
}

UloRef<QNxPlanarSketch> TrimData::GetPlanarSketchForWireCuttingTool() const {
  const UloRef<QNxLoop> loop = kind_ == E_WireSet ? GetCuttingWireLoop() : UloRef<QNxLoop>();
  return loop ? loop->GetSketch() : UloRef<QNxPlanarSketch>();
}

ZOxFACE TrimData::GetPartFace() const {
  std::vector<ZOxENTITY> faces;
  const HWxResultSuspendUserMessages quiet;
  const PickList face = face_;  // a look leaves the names alone
  if (GetContainingPart()) (void)face.Find(GetContainingPart(), faces);
  // A face that isn't found gives a null face, and of several matches the first is taken.
  return faces.empty() ? ZOxFACE() : ZOxFACE(faces.front());
}

UloRef<QNxNode> TrimData::GetToolNode() const {
  switch (kind_) {
    case E_Surface:
      return toolBody_;
    case E_WireSet:
      return GetPlanarSketchForWireCuttingTool();
    case E_WorkPlane:
      return plane_;
    case E_PartFace:
      return face_.IsEmpty() ? nullptr : QNxFaceOrigin::BodyOf(face_.Names().front().body);
    default:
      return {};
  }
}

// Preview

zox::TopologyPtr TrimData::ShapeOf(const UloRef<QNxBody>& body) const {
  // While a feature exists, the body is taken as it was before that feature; otherwise an edited
  // trim would be computed on its own result.
  if (!body) return nullptr;
  return GetFeature() ? body->Before(GetFeature()) : body->Present();
}

// Fills in just what the chosen kind needs. A missing body, plane, face or loop is no failure here
// and leaves its fields as they were; a result other than success comes from GetWire.
HWxResult TrimData::GetTool(TrimTool& tool) const {
  if (kind_ == E_Surface) tool.body = ShapeOf(toolBody_);
  if (kind_ == E_WorkPlane) tool.plane = plane_;
  if (kind_ == E_PartFace) {
    const ZOxFACE face = GetPartFace();
    // The index counts within this topology, so the two must be set together.
    if (face) tool.body = face.Topology(), tool.face = face.Index();
  }
  const UloRef<QNxLoop> loop = kind_ == E_WireSet ? GetCuttingWireLoop() : UloRef<QNxLoop>();
  if (!loop) return {};
  tool.sketch = loop->GetSketch();
  return loop->GetWire(0, tool.wire);
}

HWxResult TrimData::Divide(const UloRef<QNxBody>& blank, zox::DividedSheet& divided) const {
  const zox::TopologyPtr shape = ShapeOf(blank);
  TrimTool tool;
  HWX_TRY(GetTool(tool));
  // Stands before the shape is dereferenced, but after GetTool, whose failure is therefore the one
  // reported when both are lacking.
  if (!shape) return Fail(kCannotTrim, 129);
  zox::TopologyPtr sheet;
  HWX_TRY(tool.MakeSheet(0, zox::BoxOf(*shape), sheet));
  // Tools that lie clear of the body are turned away here, before the division itself is tried.
  if (!Overlap(zox::BoxOf(*shape), zox::BoxOf(*sheet))) return Fail(kCannotTrim, 132);
  return zox::DivideSheet(0, *shape, *sheet, {}, divided);
}

std::vector<UloRef<QNxBody>> TrimData::GetAllSurfaceBodies() const {
  std::vector<UloRef<QNxBody>> surfaces;
  if (!GetContainingPart()) return surfaces;
  for (const UloRef<QNxBody>& body : GetContainingPart()->GetBodies()) {
    const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body);
    const zox::TopologyPtr shape = ShapeOf(body);
    // Hidden bodies drop out unless a trim is being edited.
    if (!node || node->IsMultiBody() || (!editing_ && !node->IsVisible()) || !shape) continue;
    // Either sign is enough: the type of the body, or a shape that isn't solid.
    if (body->GetType() == OWx::eSurface || !shape->IsSolid()) surfaces.push_back(body);
  }
  return surfaces;
}

// Tries a real division on each candidate, so the time grows with the number of surfaces. Failures
// are the normal way to drop a body, hence the suppressed messages.
std::vector<UloRef<QNxBody>> TrimData::FindSrfBlankBodiesThatXnWithToolBody() const {
  const HWxResultSuspendUserMessages quiet;
  std::vector<UloRef<QNxBody>> surfaces = GetAllSurfaceBodies();
  std::erase_if(surfaces, [&](const UloRef<QNxBody>& body) {
    zox::DividedSheet divided;
    // The tool body is ruled out first, which also spares dividing it by itself.
    return (kind_ == E_Surface && body == toolBody_) || !Divide(body, divided).IsOk();
  });
  return surfaces;
}

bool TrimData::GenerateTrimBodyForPreview() {
  const HWxResultSuspendUserMessages quiet;
  // Cleared before the attempt, so that a failure leaves no preview of an earlier tool. The points
  // in removed_ stay, unlike in ResetForPreview.
  divided_ = {};
  preview_ = {};
  if (!Divide(blank_, divided_).IsOk()) return false;
  preview_ = zox::make_body(divided_.body);
  return true;
}

void TrimData::ResetForPreview() {
  divided_ = {};
  preview_ = {};
  removed_.clear();
}

int TrimData::GetNumOfFaceGroups() const {
  std::size_t count = 0;
  // Parts are numbered from 0, so the count is the highest number plus one: faces in parts 0, 2
  // and 1 give 3, and no faces give 0.
  for (const auto& face : divided_.faces) count = std::max(count, face.part + 1);
  return static_cast<int>(count);
}

int TrimData::GetFaceGroupForFace(const ZOxFACE& face) const {
  // The index means something just for faces of the preview body, so a face of another body gets
  // -1 before divided_ is touched.
  const bool isOfPreview = face && face.Record() == preview_.Record();
  return isOfPreview ? static_cast<int>(divided_.faces.at(face.Index()).part) : -1;
}

// Face i of the preview belongs to entry i of divided_.faces. An unknown group, -1 included, gives
// an empty list.
std::vector<ZOxFACE> TrimData::GetFacesInGroup(int group) const {
  std::vector<ZOxFACE> faces;
  for (std::size_t i = 0; i < divided_.faces.size(); ++i) {
    if (static_cast<int>(divided_.faces[i].part) == group) faces.emplace_back(preview_, static_cast<std::uint32_t>(i));
  }
  return faces;
}

// Finds the groups anew from the stored points, in the order of the points. Points on groups 2, 0
// and 2 give 2, 0, and a point that meets no face of the preview is skipped.
std::vector<int> TrimData::GetFaceGroupsToRemove() const {
  std::vector<int> groups;
  for (const _GeomId& id : removed_) {
    const int group = GetFaceGroupForFace(ZOxFACE(zox::entity_at({preview_}, zox::EntityKind::Face, id.point)));
    if (group >= 0 && std::ranges::find(groups, group) == groups.end()) groups.push_back(group);
  }
  return groups;
}

// Stores one point for each group, taken from its first face; a group without faces is passed
// over. The old points are gone even if nothing replaces them.
void TrimData::SetFaceGroupsToRemove(const std::vector<int>& groups) {
  removed_.clear();
  for (const int group : groups) {
    const std::vector<ZOxFACE> faces = GetFacesInGroup(group);
    if (!faces.empty()) removed_.push_back(PointOn(zox::average_point(faces.front())));
  }
}

std::vector<ZOxFACE> TrimData::GetRemovableFaces() const {
  std::vector<ZOxFACE> faces;
  for (const int group : GetFaceGroupsToRemove()) {
    for (const ZOxFACE& face : GetFacesInGroup(group)) faces.push_back(face);
  }
  return faces;
}

void TrimData::InvertRemoveAreas() {
  // Without a preview there are no groups, and SetFaceGroupsToRemove would wipe the stored points.
  if (!preview_) return;
  const std::vector<int> before = GetFaceGroupsToRemove();
  std::vector<int> others;
  // With four groups of which 1 is marked, 0, 2 and 3 are marked afterwards.
  for (int group = 0; group < GetNumOfFaceGroups(); ++group) {
    if (std::ranges::find(before, group) == before.end()) others.push_back(group);
  }
  SetFaceGroupsToRemove(others);
}

// Request

void TrimData::Keys(YLxLine& line, bool) {
  UloRef<QNxPart> part = GetContainingPart();
  line.Later(L"Part", part);
  SetContainingPart(part);
  // The kind must come before the tool, because it decides which of the keys below is passed.
  line(L"Cutting Tool Type", kind_, "1 surface, 2 path, 3 work plane, 4 face of the part");
  if (kind_ == E_WorkPlane) YLxWorkFeature::Pass(line, L"Cutting Tool Work Plane", part, plane_);
  if (kind_ == E_WireSet) line(L"Cutting Tool Wire Set", path_);
  if (kind_ == E_Surface) line(L"Cutting Tool Surface", toolBody_);
  if (kind_ == E_PartFace) line(L"Cutting Tool Part Face", face_);
  // The ids go into a local list, so nothing that the line does to them reaches the data.
  const auto passId = [&](const wchar_t* key, const UloRef<QNxNode>& node) {
    std::vector<std::int32_t> ids;
    if (node) ids.push_back(static_cast<std::int32_t>(node->GetNodeId()));
    line.Kept([&] { line.Later(key, ids); });
  };
  // Comes after the tool's own keys, as GetToolNode looks at what they have set.
  passId(L"Trim Tool Node Ids", GetToolNode());
  line(L"Trim Blank Body", blank_);
  passId(L"Trim Blank Node Ids", blank_);
  line(L"Trim Removable Faces", removed_);
}

void TrimData::States(FeatureStates& states) {
  // The locals hold the input of the chosen kind and are empty for the others, so that a change of
  // kind doesn't leave the former tool in the states.
  UloRef<QNxWireDriver> path = kind_ == E_WireSet ? GetPath() : UloRef<QNxPath>();
  UloRef<QNxPlane> plane = kind_ == E_WorkPlane ? plane_ : UloRef<QNxPlane>();
  std::vector<UloRef<QNxBody>> bodies;
  if (kind_ == E_Surface) bodies.push_back(toolBody_);
  PickList face = kind_ == E_PartFace ? face_ : PickList(zox::EntityKind::Face);

  states.Value<QNxTrimToolEnum>(kTool, kind_);
  states.Bodies(kToolBodies, bodies);
  // With another sort of tool the trim keeps the sketch that it took.
  const UloRef<QNxPath> old(QNxWireDriver::Of(states.At<QNxWireSet>(kWires)));
  if (old && !path) states.Keep(old->GetPlanarSketch());
  states.Wires(kWires, path);
  states.Reference(kPlane, plane);
  states.Face(kFace, face);
  if (kind_ == E_PartFace) face_ = face;  // with the names that the line is to have
  states.Reference(kBlank, blank_);
  if (states.IsReading()) {
    path_ = UloRef<QNxPath>(path);
    // Looks at the path_ set just above. A trim whose path is lost or comatose has no tool any
    // more, and IsValidData refuses it until one is chosen.
    if (kind_ == E_WireSet && (!GetPath() || GetPath()->IsComatose())) kind_ = E_NoTool;
    plane_ = plane;
    toolBody_ = bodies.empty() ? UloRef<QNxBody>() : bodies.front();
    face_ = face;
  }
  // The regions come last, since finding them takes a feature whose tool and body are in place.
  if (states.Result().IsOk()) TakeRegions(states);
  // Asks for the result again because TakeRegions may have added a failure.
  if (!states.IsCreating() || !states.Result().IsOk()) return;
  states.Register({kTool, kToolBodies, kWires, kPlane, kBlank, kRegions});
}

void TrimData::TakeRegions(FeatureStates& states) {
  const auto state = states.Feature()->State<QNxFaceRegionSelectionData>(kRegions);
  std::vector<zox::SheetRegion> regions = RegionsAt(removed_);
  if (!states.IsReading()) {
    const HWxResult found = FindTrimmedRegions(states.Feature(), regions);
    if (!found.IsOk()) return states.Try(Fail(states.IsEditing() ? kCannotEdit : kCannotTrim, 275));
    // Compares after the search, which may have changed the regions, and leaves a state that
    // already matches untouched.
    if (!state || state->GetRegions() != regions) {
      states.Set(kRegions, QNx::Make<QNxFaceRegionSelectionData>(states.Fragment(), regions));
    }
    return;
  }
  removed_.clear();
  if (!state) return;
  regions = state->GetRegions();
  const HWxResultSuspendUserMessages quiet;  // a trim that is sick has its old points
  // The failed search may have altered the list, so it is fetched from the state again.
  if (!FindTrimmedRegions(states.Feature(), regions).IsOk()) regions = state->GetRegions();
  for (const zox::SheetRegion& region : regions) removed_.push_back(PointOn(region.point));
}
