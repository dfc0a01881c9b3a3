/*
 * Holds the inputs of a split and carries them between a replayable line (Keys), the states of the
 * feature (States) and the picks of the dialog (UpdateDataForReq and UpdateDataFromReq). Keys and
 * States serve reading and writing alike, so the order of their steps counts: the method and the
 * tool come first and decide which other inputs matter. On writing, a tool body that is not set is
 * found from the picked faces before the states are passed. On reading, a path or tool body that
 * cannot be found again turns the tool back to E_NoTool, which IsValidData then refuses.
 */
#include "Request/Split/SplitData.h"

#include <cmath>
#include <numbers>

#include "qn/body/QNxBody.h"
#include "qn/body/QNxSplitBodyOrientationAttrib.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxEnum.h"
#include "tq/KVxBodyNode.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "yl/feature/CreateBodyUtil.h"
#include "yl/feature/YLxWorkFeature.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/NFxSketchSelection.h"
#include "yl/select/YLxWorkGeometrySelection.h"
#include "zo/entities/Entities.h"

using namespace QNxSplitState;

namespace {
constexpr HWxSource Fail{"Request\\RQPartingLineReq"};
constexpr std::uint32_t kCannotSplit = 0xE04B63AA, kCannotRead = 0xE04B63AB, kCannotEdit = 0xE04B63AC,
                        kNoTool = 0xE00D0115;

// The states number methods and tools otherwise: the first two change places.
int Swapped(int value) { return value == 1 || value == 2 ? 3 - value : value; }

template <class State, class Enum>
void PassSwapped(FeatureStates& states, std::size_t position, Enum& value, int last, int place) {
  // Swapped undoes itself, so it serves both directions: E_RemoveSide, 2 here, is stored as 1 and
  // read back as 2. On writing, value comes out as it went in.
  int stored = Swapped(value);
  states.Value<State>(position, stored);
  // The range is tested before the cast, so a bad state leaves value as it was. The lower limit of
  // 1 also refuses E_NoTool.
  if (states.IsReading() && (stored < 1 || stored > last)) return states.Try(Fail(kCannotRead, place));
  value = static_cast<Enum>(Swapped(stored));
}

SmartPtr<GZxSelection> FacePick(const UloRef<KVxBodyNode>& node, const ZOxENTITY& face, const TQxScenePath& path) {
  return new KVxFaceSelection(node, ZOxFACE(face), 0, path, {}, {}, {0, 0, -1}, {});
}

template <class Selection>
const Selection* FirstOf(const GZxSelectionSet& picks) {
  // Null when the first pick is of another kind. The pointer does not own the pick, so the set
  // must go on holding it while the pointer is in use.
  return dynamic_cast<const Selection*>(picks.First().Get());
}

template <class Path, class Request>
auto OnlyLoopOf(const Source<Path, Request>& path) {
  using Loop = typename Request::Loops::value_type;
  const SmartPtr<Request>& request = path.GetRequest();
  // A request that is present and succeeded goes before the set path, but gives a loop only if it
  // made exactly one. Otherwise the loop of the set path counts, or null when no path is set.
  if (!request || !request->IsOk()) return path.Get() ? Loop(path.Get()->GetLoop()) : Loop();
  return request->GetLoops().size() == 1 ? request->GetLoops().front() : Loop();
}

struct Place {
  WrgPoint3d point;
  WrgVector3d direction;
};
// The place at a share of the way along a curve, as its loop runs, in the coordinates of the sketch
Place PlaceOn(const QNxCurve2Traversal& piece, double share) {
  const auto lift = [](const WrgPoint2d& point) { return WrgPoint3d(point.x, point.y, 0); };
  const WrgPoint3d start = lift(piece.GetCurve()->GetStartPosition()), end = lift(piece.GetCurve()->GetEndPosition());
  // A reversed piece is walked from its end: a share of 0.25 lies at 0.75 of the curve, and the
  // direction changes sign.
  const double along = piece.IsReversed() ? 1 - share : share, way = piece.IsReversed() ? -1 : 1;
  const UloRef<QNxArc2> arc(piece.GetCurve());
  // A curve that is not an arc is taken as the straight line between its ends.
  if (!arc) return {start + (end - start) * along, (end - start).normal() * way};
  const WrgPoint3d centre = lift(arc->GetCenter()->GetPosition());
  const auto angleOf = [&](const WrgPoint3d& point) { return std::atan2(point.y - centre.y, point.x - centre.x); };
  double turn = angleOf(end) - angleOf(start);
  // Arcs run counter-clockwise from start to end, so the turn must be positive. From 90 to 0
  // degrees the difference is -90, which becomes 270; equal angles give a full circle.
  if (turn <= 0) turn += 2 * std::numbers::pi;
  const double angle = angleOf(start) + turn * along;
  const WrgVector3d out(std::cos(angle), std::sin(angle), 0);
  // The tangent is the outward radius turned by 90 degrees counter-clockwise, the way the arc
  // itself runs.
  return {centre + out * arc->GetRadius(), WrgVector3d(-out.y, out.x, 0) * way};
}
}  // namespace

void PartingLineData::Keys(YLxLine& line, bool) {
  UloRef<QNxPart> part = GetContainingPart();
  line.Later(L"Part", part);
  if (!part) part = GetContainingPart();  // a replay in another part
  SetContainingPart(part);
  line(L"Split Method", method_, "1 parts faces, 2 removes a side, 3 makes two bodies");
  line(L"Split Tool", tool_, "1 work plane, 2 path, 3 body, 4 path in space");
  PassFaces(line);
  // Taken before removed_ is reset for reading, since the flag could not be derived from it
  // afterwards.
  bool isFront = removed_ == E_RemoveFront;
  if (line.IsReading()) removed_ = E_RemoveNothing;
  // On writing, the key is left out while no side is chosen. On reading, it is asked for whenever
  // the method removes a side, and the flag then decides between front and behind.
  if (method_ == E_RemoveSide && (line.IsReading() || removed_ != E_RemoveNothing)) {
    line(L"Remove Direction Index", isFront, "true the side to which the tool faces");
    removed_ = isFront ? E_RemoveFront : E_RemoveBehind;
  }
  if (tool_ == E_WorkPlane) YLxWorkFeature::Pass(line, L"Work Plane", part, workPlane_);
  if (tool_ == E_Path2d) line(L"Wire Set", path_);
  if (tool_ == E_Path3d) line(L"3D Curve", path3_);
  if (tool_ == E_ToolBody) line(L"Split Tool Body", toolBody_);
  // On reading, a model without a blank body first gets the stored solid of the part, before the
  // key for the body is passed. A blank body that is already set is kept.
  if (line.IsReading() && !blank_ && part) blank_ = part->GetStoredSolidBody();
  line.Later(L"Split Blank Body", blank_);
}

void PartingLineData::PassFaces(YLxLine& line) {
  bool all = faceOp_ == E_AllFaces;
  if (line.IsReading()) faceOp_ = E_NoFaces;
  if (method_ != E_SplitFaces) return;
  // Reading needs this flag before the faces, because it decides whether a list of faces is read
  // at all. Writing passes it after them.
  if (line.IsReading()) {
    line(L"All Faces Index", all);
    faceOp_ = all ? E_AllFaces : E_ChosenFaces;
  }
  if (faceOp_ == E_ChosenFaces) line(L"Split Faces", splitFaces_);
  if (!line.IsReading() && faceOp_ != E_NoFaces) line(L"All Faces Index", all);
}

void PartingLineData::States(FeatureStates& states) {
  // The body that the feature had so far must be fetched before the blank state is passed below;
  // TakeNewBodies compares the two to see whether the halves can stay.
  const auto matched = states.Feature()->State<QNxMatchedBody>(kBlank);
  const UloRef<QNxBody> blankBefore = matched ? matched->GetBody() : UloRef<QNxBody>();
  // Must run before TakeTool, which stores the toolBody_ that this may set.
  if (!states.IsReading()) states.Try(ChooseTool(states.IsEditing()));
  // Must run before TakeTool too: on reading, it sets the tool_ by which TakeTool sorts what it
  // finds.
  TakeMethod(states);
  states.Body(kBlank, blank_);
  TakeTool(states);
  TakeNewBodies(states, blankBefore);
}

void PartingLineData::TakeMethod(FeatureStates& states) {
  PassSwapped<QNxSplitMethodEnum>(states, kMethod, method_, E_TwoBodies, 1003);
  PassSwapped<QNxSplitToolEnum>(states, kTool, tool_, E_Path3d, 1082);
  // Both flags are false unless their method is chosen, so a choice left over from another method
  // does not reach the states.
  bool all = method_ == E_SplitFaces && faceOp_ == E_AllFaces;
  bool isFront = method_ == E_RemoveSide && removed_ == E_RemoveFront;
  states.Value<QNxBool>(kAllFaces, all);
  states.Value<QNxRotateDirection>(kRemoved, isFront);
  if (states.IsReading()) {
    faceOp_ = method_ != E_SplitFaces ? E_NoFaces : all ? E_AllFaces : E_ChosenFaces;
    removed_ = method_ != E_RemoveSide ? E_RemoveNothing : isFront ? E_RemoveFront : E_RemoveBehind;
    splitFaces_ = PickList(zox::EntityKind::Face);  // not the one that copies of the model may have
  }
  if (method_ == E_SplitFaces && faceOp_ == E_ChosenFaces) {
    states.Faces(kFaces, splitFaces_);
  } else {
    // Without this, a feature edited from chosen faces to all faces, or to another method, would
    // keep its old faces.
    states.Clear(kFaces);
  }
}

void PartingLineData::TakeTool(FeatureStates& states) {
  // Just the input that fits tool_ is filled. The others are passed as null, so that a change of
  // tool does not leave the old one in the states.
  UloRef<QNxPlane> plane = tool_ == E_WorkPlane ? workPlane_ : UloRef<QNxPlane>();
  UloRef<QNxBody> body = tool_ == E_ToolBody ? toolBody_ : UloRef<QNxBody>();
  UloRef<QNxWireDriver> path;
  if (tool_ == E_Path2d) path = GetPath();
  if (tool_ == E_Path3d) path = GetPath3();
  states.Reference(kPlane, plane);
  states.Wires(kWires, path);
  states.Reference(kToolBody, body);
  if (!states.IsReading() || !states.Result().IsOk()) return;

  workPlane_ = plane;
  // A comatose path counts as missing, which makes the tool E_NoTool below.
  if (path && path->IsComatose()) path = nullptr;
  // The state holds either kind of path. Each conversion gives null for the other kind, so one
  // path at most is set.
  path_ = UloRef<QNxPath>(path);
  path3_ = UloRef<QNxPath3>(path);
  toolBody_ = body;
  if ((tool_ == E_Path2d && !GetPath()) || (tool_ == E_Path3d && !GetPath3())) tool_ = E_NoTool;
  // The states hold the tool as a body, while the dialog works with picked faces, so these are
  // made here.
  if (tool_ == E_ToolBody) ShowToolBody();
}

// Takes the bodies of both halves, which look like the body that they come from. They stay as long as it is the same.
void PartingLineData::TakeNewBodies(FeatureStates& states, const UloRef<QNxBody>& blankBefore) {
  if (states.IsReading() || !states.Result().IsOk()) return;
  const UloRef<QNxFeature>& feature = states.Feature();
  // Clearing comes before the lookup: after a change of blank body the old halves are gone, halves
  // is null, and two new bodies are made below. With the same blank body they survive an edit.
  if (method_ != E_TwoBodies || blankBefore != blank_) states.Clear(kNewBodies);
  UloRef<QNxBodyStateSet> halves = feature->State<QNxBodyStateSet>(kNewBodies);
  if (method_ == E_TwoBodies && !halves) {
    const auto blankNode = CreateBodyUtil::GetBodyNode(states.Part(), blank_);
    std::vector<UloRef<QNxBody>> bodies;
    // The front half is made first and the one behind second. Both start with an empty shape, and
    // the attribute records which side each stands for.
    for (const bool isFront : {true, false}) {
      bodies.push_back(QNx::Make<QNxBody>(states.Fragment(), ZOxBODY(), blank_->GetType(), true, true, false));
      Ulo::New<QNxSplitBodyOrientationAttrib>(Ulo::SegmentOf(bodies.back()), bodies.back(), isFront);
      CreateBodyUtil::GetBodyNode(states.Part(), bodies.back())->SetColor(blankNode->GetColor());
    }
    halves = QNx::Make<QNxBodyStateSet>(states.Fragment());
    halves->SetBodies(bodies);
    states.Set(kNewBodies, halves);
  }
  states.Register({kMethod, kTool, kAllFaces, kFaces, kRemoved, kBlank, kPlane, kWires, kToolBody});
  // Null unless the method makes two bodies, since the state was cleared above for the others.
  if (!halves) return;
  for (const UloRef<QNxBody>& half : halves->GetBodies()) states.Register(half);
}

// The body whose face was picked last is the tool unless one is set.
HWxResult PartingLineData::ChooseTool(bool edits) {
  // A tool of kind E_NoTool passes without failure here; it is IsValidData that refuses it.
  const std::uint32_t code = edits ? kCannotEdit : kCannotSplit;
  const bool isMissing =
      (tool_ == E_WorkPlane && !workPlane_) || (tool_ == E_Path2d && !GetPath()) || (tool_ == E_Path3d && !GetPath3());
  // The result of this general failure is dropped. The caller gets one of those below, with the
  // code for creating or editing.
  if (isMissing) (void)Fail(kNoTool, 400);
  if (tool_ == E_WorkPlane && !workPlane_) return Fail(code, 401);
  if (tool_ == E_Path2d && !GetPath()) return Fail(code, 402);
  if (tool_ == E_Path3d && !GetPath3()) return Fail(code, 403);
  // A tool body that is already set, as by a replayed line, is kept, and the picks are not looked
  // at.
  if (tool_ != E_ToolBody || toolBody_) return {};
  const SmartPtr<GZxSelectionSet> picks = GetSplitToolFaceSelSet();
  if (picks->IsEmpty()) return Fail(code, edits ? 1600 : 497);
  const auto* face = FirstOf<KVxFaceSelection>(*picks);
  if (!face) return Fail(code, edits ? 1618 : 515);
  // A face without a node gives a null body, so both cases end in the same failure.
  const UloRef<QNxBody> body = face->GetBodyNode() ? face->GetBodyNode()->GetBody() : UloRef<QNxBody>();
  if (!body || body->IsNull()) return Fail(code, edits ? 1613 : 510);
  toolBody_ = body;
  return {};
}

// Picks all faces of the tool.
void PartingLineData::ShowToolBody() {
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(toolBody_);
  if (!node) {
    // Without a node in the scene there are no faces to pick, so the user has to choose the tool
    // anew.
    tool_ = E_NoTool;
    return;
  }
  for (const ZOxFACE& face : zox::get_all_faces(node->GetModelerBody())) {
    // One pick goes into both sets: ChooseTool finds the body through the face set, while
    // ReadyForOk and HasSplitTool look at the tool set.
    const SmartPtr<GZxSelection> pick = FacePick(node, face, GetComponentPath());
    GetSplitToolFaceSelSet()->Add(pick);
    GetSplitToolSelSet()->Add(pick);
  }
}

void PartingLineData::SetSplitFaces(const std::vector<ZOxENTITY>& faces) {
  // A new list is made rather than the old one changed, because copies of the model may share the
  // old one.
  splitFaces_ = PickList(zox::EntityKind::Face);
  splitFaces_.SetEntities(GetContainingPart(), faces);
}

void PartingLineData::AddSplitFaces(const std::vector<ZOxFACE>& faces) {
  // Works on a copy of the present faces and hands the whole list to SetSplitFaces, so the list is
  // replaced here too. A face that is given twice is not filtered out.
  std::vector<ZOxENTITY> all = splitFaces_.Entities();
  all.insert(all.end(), faces.begin(), faces.end());
  SetSplitFaces(all);
}

bool PartingLineData::HasSplitTool() {
  const SmartPtr<GZxSelectionSet> picks = GetSplitToolSelSet();
  // Asking has an effect: with no picks, the kind of tool is forgotten. The kind of the first pick
  // is not compared with tool_.
  if (picks->IsEmpty()) tool_ = E_NoTool;
  return FirstOf<YLxWorkplaneSelection>(*picks) || FirstOf<NFxCurveSelection>(*picks) ||
         FirstOf<KVxFaceSelection>(*picks);
}

bool PartingLineData::HasBlankBody() const {
  if (!blank_ || !GetPartNode()) return false;
  // A body may be known and still have no node or no shape; either way there is nothing to split.
  const UloRef<KVxBodyNode> node = GetPartNode()->GetBodyNode(blank_->GetNodeId());
  return node && node->GetModelerBody();
}

// Looks at the kinds that are chosen, not at what they refer to: a work plane tool without a plane
// passes here and fails in ChooseTool. A new model fails on the last line, as its tool is
// E_NoTool.
bool PartingLineData::IsValidData() const {
  if (editing_ && !GetFeature()) return false;
  if (method_ == E_SplitFaces && faceOp_ == E_NoFaces) return false;
  if (method_ == E_RemoveSide && removed_ == E_RemoveNothing) return false;
  return method_ != 0 && tool_ != E_NoTool && blank_;
}

bool PartingLineData::ReadyForOk() const {
  const bool cutsBody = method_ == E_RemoveSide || method_ == E_TwoBodies;
  // Methods that cut the body need a picked body, while splitting faces needs a picked face, even
  // when all faces are to be split.
  return IsValidData() && !GetSplitToolSelSet()->IsEmpty() &&
         !(cutsBody ? GetBodySelSet() : GetFaceSelSet())->IsEmpty();
}

void PartingLineData::GetSelectedFaces(std::vector<ZOxENTITY>& faces) const {
  for (const SmartPtr<GZxSelection>& pick : GetFaceSelSet()->Selections()) {
    const auto* face = dynamic_cast<const KVxFaceSelection*>(pick.Get());
    // Ends the whole search, not just this step. Faces found so far stay in the list, which is not
    // emptied at the start.
    if (!face || !face->Face()) return;
    faces.push_back(face->Face());
  }
}

const UloRef<QNxPlane>& PartingLineData::GetWorkPlaneFromSelSet() {
  const auto* plane = tool_ == E_WorkPlane ? FirstOf<YLxWorkplaneSelection>(*GetSplitToolSelSet()) : nullptr;
  // Sets workPlane_ as well as returning it. For any other kind of tool the plane becomes null.
  return workPlane_ = plane ? plane->GetWorkplane() : UloRef<QNxPlane>();
}

void PartingLineData::UpdateToolFaceSelSet() {
  const SmartPtr<GZxSelectionSet> tool = GetSplitToolSelSet(), faces = GetSplitToolFaceSelSet();
  // Hands the picked faces on to the set in which ChooseTool looks for the tool body.
  if (tool_ == E_ToolBody && FirstOf<KVxFaceSelection>(*tool) && !faces->Contains(*tool)) faces->SetSelections(*tool);
}

bool PartingLineData::UpdateDataForReq() {
  // Tested first, so that a refusal leaves the model unchanged.
  if (!ReadyForOk()) return false;
  std::vector<ZOxENTITY> faces;
  GetSelectedFaces(faces);
  SetSplitFaces(faces);
  GetWorkPlaneFromSelSet();
  UpdateToolFaceSelSet();
  return true;
}

bool PartingLineData::UpdateDataFromReq() {
  for (const ZOxENTITY& face : splitFaces_.Entities()) {
    const UloRef<KVxBodyNode> node = GetPartNode() ? GetPartNode()->GetBodyNode(face) : UloRef<KVxBodyNode>();
    // Picks are added to those already in the set; nothing is cleared here.
    GetFaceSelSet()->Add(FacePick(node, face, GetComponentPath()));
  }
  // Picks for a tool body were already made by ShowToolBody during reading, so only a work plane
  // still needs one.
  if (tool_ != E_WorkPlane) return true;
  if (!workPlane_) return false;
  TQxScenePath path = GetComponentPath();
  path.Push(TQxDataUtil::GetSceneTagMap()->GetScene<YLxWorkplaneNode>(workPlane_));
  GetSplitToolSelSet()->Add(new YLxWorkplaneSelection({GetContainingPart(), workPlane_}, path, {}));
  return true;
}

UloRef<QNxLoop> PartingLineData::GetCuttingWireLoop() const { return OnlyLoopOf(path_); }
UloRef<QNxLoop3> PartingLineData::GetCuttingWireLoop3d() const { return OnlyLoopOf(path3_); }

WrgPoint3d PartingLineData::GetWireMidPoint(WrgVector3d& direction) const {
  const UloRef<QNxLoop> loop = GetCuttingWireLoop();
  // With no single loop, direction stays as the caller had it.
  if (!loop || loop->GetTraversals().empty()) return {};
  const QNxLoop::Traversals& pieces = loop->GetTraversals();
  // The middle goes by the number of pieces, not by length. Of 3 pieces it is halfway along
  // pieces[1]; of 4 it is the start of pieces[2], where the second and third meet.
  const Place place = PlaceOn(pieces[pieces.size() / 2], pieces.size() % 2 ? 0.5 : 0);
  const WrgMatrix3d sketch = loop->GetSketch()->GetTransform()->GetTransform();
  direction = sketch * place.direction;
  return sketch * place.point;
}

void PartingLineData::ResetData() {
  // The method is kept. If it removes a side, the model is not valid again until a side is chosen,
  // whereas splitting faces starts with E_ChosenFaces.
  tool_ = E_NoTool;
  removed_ = E_RemoveNothing;
  faceOp_ = E_ChosenFaces;
  SetFeature(nullptr);
  workPlane_ = nullptr;
  blank_ = nullptr;
  toolBody_ = nullptr;
  for (PickList* picks : {&facePicks_, &toolPicks_, &bodyPicks_, &toolFacePicks_}) picks->Clear();
}
