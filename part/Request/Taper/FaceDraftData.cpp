/*
 * Holds the inputs of a face draft and moves them between a transcript line, the states of the
 * feature and the picks in the scene. Keys handles the line and, after reading, derives the draft
 * type from what was found. States checks the inputs before it writes, passes the kinds ahead of
 * the faces and the fixed object, and after reading restores the picked direction last. The type
 * and the split tool steer both ways: FixedObject, FixedPlane and PartingLine work out from them,
 * and from the last pick, what stays in place.
 */
#include "Request/Taper/FaceDraftData.h"

#include <cmath>

#include "Request/Taper/FaceDraftObserver.h"
#include "gz/GZxSceneDoc.h"
#include "hwx/HWxFormat.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxVectorDrivers.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxUnitUtil.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "yl/feature/YLxWorkFeature.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/YLxWorkGeometrySelection.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"

using namespace QNxTaperState;

namespace {
constexpr HWxSource Fail{"Request\\FaceDraftRequest"};
constexpr std::uint32_t kCannotCreate = 0xE04B63B4, kCannotEdit = 0xE04B63B5, kNeeds = 0xE04BF030;
constexpr int kTarvexVersion = 2002;

using Fixed = QNxTaperFixedObjectTypeEnum;

// The states number the tools otherwise: the first two change places, and the edges of faces are wires in space.
int ToStored(int tool) {
  // The number of the tool is the index: 3 gives E_Body, while 4 and 5 both give E_Wire3d, so the
  // stored value can't tell those two apart. A number outside 0 to 5 gives 0.
  constexpr int stored[] = {QNxSplitToolEnum::E_None, QNxSplitToolEnum::E_Plane,  QNxSplitToolEnum::E_Wire2d,
                            QNxSplitToolEnum::E_Body, QNxSplitToolEnum::E_Wire3d, QNxSplitToolEnum::E_Wire3d};
  return tool >= 0 && tool < static_cast<int>(std::size(stored)) ? stored[tool] : 0;
}

template <class Geometry, class Node, class Selection>
SmartPtr<GZxSelection> PickOf(const FaceDraftData& data, const UloRef<Geometry>& geometry, const WrgPoint3d& point) {
  // The path begins at the component and ends at the node of the geometry, if the scene has one.
  // Without a node the pick still names the part and the geometry.
  TQxScenePath path = data.GetComponentPath();
  if (const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<Node>(geometry)) path.Push(node);
  return new Selection({data.GetContainingPart(), geometry}, path, point);
}
SmartPtr<GZxSelection> PickOf(const FaceDraftData& data, const UloRef<QNxPlane>& plane) {
  return PickOf<QNxPlane, YLxWorkplaneNode, YLxWorkplaneSelection>(data, plane, plane->GetPlane().pointOnPlane());
}
}  // namespace

FaceDraftData::FaceDraftData(GZxSceneDoc* document, const UloRef<QNxPart>& part)
    : InputModel(part), document_(document) {
  // Without a document the unit manager stays unset until TakeUnits is called.
  if (document) TakeUnits(document->GetUnitMgr());
}

FaceDraftData::~FaceDraftData() {
  // Observers, preview nodes and the display set belong to these inputs and must not outlive them.
  RemoveFaceObservers();
  RemoveAngPreviewNode();
  CleanPreviewMap();
  if (display_) Ulo::Delete(display_);
}

void FaceDraftData::TakeUnits(const UloRef<QNxUnitManager>& manager) {
  unitManager_ = manager;
  // The dimension is that of an angle and the system is the one of the manager, so both members
  // have to be set together.
  draftUnit_ = QNxUnitComplex::Of(QNxUnitRadian().Dimension(), QNxUnitContext(manager).System());
}

// On a transcript line

void FaceDraftData::Keys(YLxLine& line, bool creates) {
  if (line.IsReading()) {
    // These values stand for a line that doesn't tell its type: E_NoFacesYet makes SetTypeFromLine
    // derive one, and E_Shadow remains if no edges turn up.
    type_ = E_NoFacesYet;
    subtype_ = E_Shadow;
    reblend_ = false;
  }
  line(creates ? L"Face Set" : L"Draft Faces", faces_);
  PickList& edges = StayingEdges();
  const wchar_t* edgeKey = creates ? L"Edge Set" : L"Draft Edges";
  // Edges on a line mean a draft about them, or a parting line.
  const bool hasEdges = line.IsReading() ? line.Has(edgeKey) : type_ != E_FixedPlane && !edges.IsEmpty();
  if (hasEdges) line(edgeKey, edges);
  line(L"Draft Angle", angle1_);
  line(L"Draft Vector", vector_, "direction that YLxGetVectorReq makes");
  line.Later(L"Draft Type", type_, "0 about edges, 1 about a plane, 4 shadow, 5 parting line");
  // Without this, a line with Draft Type 1 that also names edges would be turned into a draft
  // about edges by SetTypeFromLine.
  if (line.IsByHand() && type_ == E_FixedPlane) {
    edges_.Clear();  // they may only have stayed from before
    line.CountsIf(false, {edgeKey}, L"Draft Type 0 or 5");
  }
  // The vector gives the flag first, so a line without the key follows the vector and a line with
  // the key overrules it.
  if (line.IsReading()) reversed_ = QNxVectorSource::Of(GetVector()).isReversed;
  line.Later(L"Reversed Draft Vector Flag", reversed_);
  line.Later(L"Split", split_);
  line.Later(L"Draft Angle2", angle2_);
  PassFixedObject(line);
  line.Later(L"Draft Reblend", reblend_);
  line.Later(L"Draft Direction", direction_, QNxTaperDirectionEnum::Choices);
  line.Later(L"Add Material", addMaterial_);
  line.Later(L"Absolute Angle", absoluteAngle_);
  // When written, the key appears only for a chain that is off.
  if (line.IsReading() || !faceChain_) line.Later(L"Automatic Face Chain", faceChain_);
  // Has to come after the edges and the fixed object, from which the type is derived, and before
  // the checks below, which go by the type.
  if (line.IsReading()) SetTypeFromLine();
  if (line.IsByHand() && type_ == E_FixedPlane && !FixedPlane() && fixedFace_.IsEmpty()) {
    line.Try(Fail(kNeeds, 1617, L"Origin FixedPlaneId", L"String \"XY Plane\""));
  }
  line.CountsIf(HasSecondAngle(), {L"Draft Angle2"}, L"Split true or Draft Direction 2");
  line.CountsIf(type_ == E_PartingLine, {L"Add Material"}, L"Draft Type 5");
  line.CountsIf(type_ != E_FixedEdge,
                {L"FixedFaceId", L"Origin FixedPlaneId", L"FixedPlaneId", L"FixedSurfId", L"FixedPathId"},
                L"Draft Type 1 or 5");
}

void FaceDraftData::PassFixedObject(YLxLine& line) {
  // Writing passes just the kind of object that FixedObject tells. Reading tries each kind,
  // because the type may not be known yet.
  const int fixed = FixedObject();
  const bool reads = line.IsReading();
  if (reads) {
    line.HasOneOf({L"FixedFaceId", L"Origin FixedPlaneId", L"FixedPlaneId", L"FixedSurfId", L"FixedPathId"});
  }
  if (reads ? line.Has(L"FixedFaceId") : fixed == Fixed::E_Face) {
    std::vector<_GeomId> names = fixedFace_.Names();
    // Of several names the last one counts, as with picks.
    _GeomId face = names.empty() ? _GeomId() : names.back();
    line(L"FixedFaceId", face);
    if (reads) fixedFace_.SetNames({face}), splitTool_ = E_Face;
  }
  if (reads || fixed == Fixed::E_WorkPlane) {
    UloRef<QNxPlane> plane = FixedPlane();
    YLxWorkFeature::Pass(line, L"FixedPlaneId", GetContainingPart(), plane);
    // Without a plane on the line the tool stays as it was, so this doesn't undo the face found
    // above.
    if (reads && plane) splitPlane_ = plane, splitTool_ = E_WorkPlane;
  }
  if (reads || fixed == Fixed::E_Surface) {
    line.Later(L"FixedSurfId", splitSurface_);
    if (reads && splitSurface_) splitTool_ = E_Face;
  }
  // FixedObject answers E_PartingLine for E_NoTool too, but then there is no curve to write.
  if (reads || (fixed == Fixed::E_PartingLine && splitTool_ != E_NoTool)) {
    PassPartingLine(line);
  }
}

void FaceDraftData::PassPartingLine(YLxLine& line) {
  constexpr const wchar_t* kKey = L"FixedPathId";
  // Without any the draft itself tells what is missing.
  const auto pass = [&](auto& source) {
    if (source.Get() || source.IsReady()) line(kKey, source);
  };
  if (line.IsReading()) {
    // Read as the common base, since the one key serves three kinds of curve; SetPartingLine sorts
    // them by class.
    UloRef<QNxWireDriver> any;
    line.Later(kKey, any);
    if (any) SetPartingLine(any);
  } else if (splitTool_ == E_Path2d) {
    pass(path_);
  } else if (splitTool_ == E_Path3d) {
    pass(path3_);
  } else {
    pass(profile3_);
  }
}

// Lines of earlier releases don't tell the type: it follows from what stays.
void FaceDraftData::SetTypeFromLine() {
  // Noted before edges_ may be cleared below. Edges outweigh a plane: a line without a type that
  // has both first gets E_FixedPlane and then E_FixedEdge. A plane alone is taken as the fixed
  // plane, so as a parting tool it needs Draft Type 5 on the line.
  const bool hasEdges = !edges_.IsEmpty();
  if (type_ == E_NoFacesYet) {
    if (splitSurface_ || PartingLine()) {
      type_ = E_PartingLine;
    } else if (splitPlane_ || !fixedFace_.IsEmpty()) {
      type_ = E_FixedPlane;
    }
  }
  if (type_ == E_PartingLine) {
    // The edges were read before the type was known and went to the list for drafts about edges; a
    // parting line keeps them in a list of its own.
    fixedEdges_.SetNames(edges_.Names());
    edges_.Clear();
  } else if (hasEdges) {
    type_ = E_FixedEdge;
    subtype_ = E_FacesPicked;
  }
  // With neither edges nor an object, subtype_ is still E_Shadow from the start of Keys, so
  // TakeKinds stores a shadow draft.
  if (type_ == E_NoFacesYet) type_ = E_FixedEdge;
}

// Of the feature

void FaceDraftData::States(FeatureStates& states) {
  if (!states.IsReading()) states.Try(Check(states.IsEditing()));
  states.Reference(kPull, vector_);
  // Must precede TakeFaces and TakeFixedObject: when reading, it sets the type and the tool by
  // which they choose.
  TakeKinds(states);
  TakeFaces(states);
  states.Parameter(kAngle, angle1_, QNxUnitRadian());
  const UloRef<QNxFeature>& feature = states.Feature();
  // Without use it stays as it is.
  if (states.IsReading() ? !feature->State<QNxReal>(kSecondAngle).IsNull() : HasSecondAngle()) {
    states.Parameter(kSecondAngle, angle2_, QNxUnitRadian());
  }
  states.Value<QNxBool>(kSplit, split_);
  states.Value<QNxBool>(kBlendAgain, reblend_);
  states.Value<QNxBool>(kReversed, reversed_);
  states.Value<QNxBool>(kFaceChain, faceChain_);
  // An edited feature may lack this state; it is then left without it.
  if (!states.IsEditing() || feature->GetStates()[kAbsoluteAngle]) {
    states.Value<QNxBool>(kAbsoluteAngle, absoluteAngle_);
  }
  if (states.IsReading() || type_ == E_PartingLine) {
    states.Value<QNxBool>(kAddMaterial, addMaterial_);
  } else {
    // An edit may have changed the type from a parting line, whose old value must not stay.
    states.Clear(kAddMaterial);
  }
  TakeFixedObject(states);
  states.Dimensions(kDimensions, {kAngle});
  if (states.IsCreating()) {
    states.Register({kType, kSplit, kSecondAngle, kFixedObject, kBlendAgain, kPartingLine, kSplitTool, kDirection,
                     kReversed, kAddMaterial, kAbsoluteAngle});
  }
  // Comes last because it may call Reset, which clears picks that the steps above have filled.
  if (states.IsReading() && states.Result().IsOk()) ReadPull();
}

// Reports the first thing that is missing: the direction, then the faces, then the object that the
// type calls for. A draft about edges passes without edges, since a shadow draft has the same
// type_. A type that was never settled fails in the default case.
HWxResult FaceDraftData::Check(bool edits) const {
  const std::uint32_t code = edits ? kCannotEdit : kCannotCreate;
  if (!GetVector()) return Fail(code, 1320);
  if (faces_.IsEmpty()) return Fail(code, 1330);
  switch (type_) {
    case E_FixedEdge:
      return {};
    case E_FixedPlane:
      return FixedObject() == Fixed::E_Face || FixedPlane() ? HWxResult() : Fail(code, 1616);
    case E_PartingLine:
      if (splitTool_ == E_Face) return splitSurface_ ? HWxResult() : Fail(code, 1661);
      if (splitTool_ == E_WorkPlane) return FixedPlane() ? HWxResult() : Fail(code, 1671);
      return PartingLine() ? HWxResult() : Fail(code, 1753);
    default:
      return Fail(code, 1340);
  }
}

void FaceDraftData::TakeKinds(FeatureStates& states) {
  // The stored type joins type_ and subtype_: E_FixedEdge with E_Shadow is stored as E_Shadow,
  // with another subtype as E_FixedEdge.
  int type = QNxTaperTypeEnum::E_FixedEdge;
  if (type_ == E_FixedPlane) type = QNxTaperTypeEnum::E_FixedPlane;
  if (type_ == E_PartingLine) type = QNxTaperTypeEnum::E_PartingLine;
  if (type_ == E_FixedEdge && subtype_ == E_Shadow) type = QNxTaperTypeEnum::E_Shadow;
  // Told by what was picked, so that a line makes the same feature.
  ESplitTool parting = type_ == E_PartingLine ? splitTool_ : E_NoTool;
  if (type_ == E_FixedPlane) parting = FixedObject() == Fixed::E_Face ? E_Face : E_WorkPlane;
  const auto isDirection = [](int value) { return value >= E_OneWay && value <= E_Asymmetric; };
  // A direction outside the known range is stored as E_OneWay.
  int tool = ToStored(parting), direction = isDirection(direction_) ? direction_ : E_OneWay;
  if (states.IsReading()) type = QNxTaperTypeEnum::E_Shadow;  // features of earlier releases don't tell
  states.Value<QNxTaperTypeEnum>(kType, type);
  states.Value<QNxSplitToolEnum>(kSplitTool, tool);
  states.Value<QNxTaperDirectionEnum>(kDirection, direction);
  if (!states.IsReading()) return;

  static constexpr struct {
    EDraftType type, subtype;
  } kinds[] = {{E_FixedEdge, E_FacesPicked},
               {E_FixedPlane, E_NoFacesYet},
               {E_FixedEdge, E_Shadow},
               {E_PartingLine, E_FacesPicked},
               {E_NoFacesYet, E_NoFacesYet}};
  // The stored type is the row: 2 gives E_FixedEdge with E_Shadow. A number outside 0 to 3 takes
  // the last row, which leaves the type open. The order of the rows must therefore follow the
  // stored enum.
  const auto& kind = kinds[type >= 0 && type < 4 ? type : 4];
  type_ = kind.type;
  subtype_ = kind.subtype;
  splitTool_ = E_NoTool;
  // Turns ToStored round by trying the tools. E_FaceEdges is left out because it shares its number
  // with E_Path3d; for a parting line SetPartingLine corrects the tool later from the class of the
  // curve.
  for (const ESplitTool one : {E_Path3d, E_Face, E_Path2d, E_WorkPlane}) {
    if (ToStored(one) == tool) splitTool_ = one;
  }
  // An unknown direction leaves direction_ as it was.
  if (isDirection(direction)) direction_ = static_cast<EDraftDirection>(direction);
}

void FaceDraftData::TakeFaces(FeatureStates& states) {
  states.Faces(kFaces, faces_);
  PickList& edges = StayingEdges();
  // Edges of a draft about a plane may be left from an earlier type, so they aren't written and
  // the state is cleared.
  if (states.IsReading() || (!edges.IsEmpty() && type_ != E_FixedPlane)) {
    states.Edges(kEdges, edges);
  } else {
    states.Clear(kEdges);
  }
  if (!states.Result().IsOk()) return;
  if (states.IsReading()) {
    states.Body(kBody, blank_);
    // The faces and edges that were read are joined into the common selection set.
    GetSelectionSet()->Union(*GetFaceSelectionSet());
    GetSelectionSet()->Union(*GetEdgeSelectionSet());
    return;
  }
  std::vector<ZOxENTITY> found;
  states.Try(faces_.Find(states.Part(), found));
  if (type_ != E_FixedPlane) states.Try(edges.Find(states.Part(), found));
  // When nothing was found and nothing failed, the body state stays untouched.
  if (!states.Result().IsOk() || found.empty()) return;
  // The body of the first entity is the measure for the others. Two faces on one body and a
  // staying edge on another fail with 1350, as a draft changes a single body.
  UloRef<QNxBody> body = states.Part()->GetBody(found.front());
  for (const ZOxENTITY& entity : found) {
    if (states.Part()->GetBody(entity) != body) {
      return states.Try(Fail(states.IsEditing() ? kCannotEdit : kCannotCreate, 1350));
    }
  }
  states.Body(kBody, body);
}

void FaceDraftData::TakeFixedObject(FeatureStates& states) {
  // When reading, the call below replaces this value with the stored one, and the choices that
  // follow go by that.
  int fixed = FixedObject();
  states.Value<Fixed>(kFixedObject, fixed);
  PickList read(zox::EntityKind::Face);
  const bool isPicked = fixed == Fixed::E_Face && !states.IsReading();
  // Picks may have piled up, and the last one counts: after a face, a plane and another face only
  // the second face remains.
  if (const auto picks = GetFixedObjectSelSet(); isPicked && picks->Count() > 1) {
    // The smart pointer keeps the pick alive while the set is emptied.
    const SmartPtr<GZxSelection> last = picks->Last();
    picks->RemoveAll();
    picks->Add(last);
  }
  // When writing another kind of object, the empty local list goes into the state, so no face of
  // an earlier choice stays. The null plane, surface and curve below do the same for their states.
  // When reading, the list receives the face, which is taken over only for a draft about a plane.
  PickList& face = isPicked ? fixedFace_ : read;
  states.Face(kFixedFace, face);
  UloRef<QNxPlane> plane = fixed == Fixed::E_WorkPlane ? FixedPlane() : UloRef<QNxPlane>();
  states.Reference(kFixedPlane, plane);
  UloRef<QNxBody> surface = fixed == Fixed::E_Surface ? splitSurface_ : UloRef<QNxBody>();
  states.Reference(kSurface, surface);
  UloRef<QNxWireDriver> partingLine = fixed == Fixed::E_PartingLine ? PartingLine() : UloRef<QNxWireDriver>();
  states.Wires(kPartingLine, partingLine);
  if (!states.IsReading()) return;
  // A plane that has no node in the scene can't be shown as a pick, so reading the feature fails.
  if (plane && !TQxDataUtil::GetSceneTagMap()->GetScene<YLxWorkplaneNode>(plane)) {
    return states.Try(Fail(kCannotEdit, type_ == E_FixedPlane ? 614 : 698));
  }
  if (surface && !TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(surface)) {
    return states.Try(Fail(kCannotEdit, 681));
  }

  if (type_ == E_FixedPlane && fixed == Fixed::E_Face) {
    fixedFace_.SetEntities(states.Part(), face.Entities());
  } else if (type_ == E_FixedPlane && plane) {
    AddFixedObject(plane);
  } else if (type_ == E_PartingLine && plane) {
    splitPlane_ = plane;
    GetPartingLineSelectionSet()->Add(PickOf(*this, plane));
  } else if (surface) {
    splitSurface_ = surface;
    GetPartingLineSelectionSet()->Add(new KVxBodySelection(surface, GetComponentPath(), {}));
  } else if (type_ == E_PartingLine) {
    // A comatose or missing curve is passed on as null. The draft can then be opened, but Check
    // fails until another curve is picked.
    SetPartingLine(partingLine && !partingLine->IsComatose() ? partingLine : UloRef<QNxWireDriver>());
  }
}

// Reads what the direction was picked from. When that is gone, the picking starts anew.
void FaceDraftData::ReadPull() {
  if (!GetVector()) return;
  // The vector is kept as it is now, together with a point on its source, from which its position
  // in the scene is known.
  draftVector_ = GetVector()->GetVector();
  const QNxVectorSource source = QNxVectorSource::Of(GetVector());
  // A feature that has no such state takes the flag from the vector.
  if (!GetFeature()->State<QNxBool>(kReversed)) reversed_ = source.isReversed;
  if (const UloRef<QNxPlane> plane(source.geometry); plane) {
    draftVectorPos_ = plane->GetPlane().pointOnPlane();
    AddVector(plane);
  } else if (const UloRef<QNxLine3> line(source.geometry); line) {
    draftVectorPos_ = line->GetLine3().startPoint();
    AddVector(line);
  } else if (source.entity) {
    const UloRef<QNxBody> body = source.entity->GetBody();
    // The face or edge is looked up in the body as it was before this feature, because the draft
    // itself changes the body.
    const zox::TopologyPtr before = body ? body->Before(GetFeature()) : nullptr;
    if (!before || source.entity->FindIn(*before).empty()) return Reset();
    const ZOxENTITY entity = source.entity->GetNamed().front();
    if (const ZOxFACE face(entity); face) {
      pullFace_ = face;
      draftVectorPos_ = zox::get_centroid_box(face);
      AddVector(face);
    } else {
      // An entity that isn't a face is treated as an edge.
      draftVectorPos_ = zox::edge_mid_position(ZOxEDGE(entity));
      AddVector(ZOxEDGE(entity));
    }
  }
}

// What stays

int FaceDraftData::FixedObject() const {
  if (type_ == E_PartingLine) {
    // With a parting line the tool alone decides, and E_Face means a surface body here, not a face
    // of the part. E_NoTool also ends up as E_PartingLine.
    if (splitTool_ == E_WorkPlane) return Fixed::E_WorkPlane;
    return splitTool_ == E_Face ? Fixed::E_Surface : Fixed::E_PartingLine;
  }
  if (type_ != E_FixedPlane) return Fixed::E_Edges;
  // The last pick outweighs what a line named. With no pick and no named face the answer is
  // E_WorkPlane even if there is no plane, so callers still have to test FixedPlane().
  const SmartPtr<GZxSelection> last = GetFixedObjectSelSet()->Last();
  if (last) return dynamic_cast<const YLxWorkplaneSelection*>(last.Get()) ? Fixed::E_WorkPlane : Fixed::E_Face;
  return fixedFace_.IsEmpty() ? Fixed::E_WorkPlane : Fixed::E_Face;
}

UloRef<QNxPlane> FaceDraftData::FixedPlane() const {
  if (type_ == E_PartingLine) return splitPlane_;
  const SmartPtr<GZxSelection> last = GetFixedObjectSelSet()->Last();
  const auto* plane = dynamic_cast<const YLxWorkplaneSelection*>(last.Get());
  // The cast gives null for a missing pick as well as for a face, and both fall back to the plane
  // that was read.
  return plane ? plane->GetWorkplane() : splitPlane_;
}

UloRef<QNxWireDriver> FaceDraftData::PartingLine() const {
  switch (splitTool_) {
    case E_Path2d:
      return GetPath();
    case E_Path3d:
      return GetPath3();
    case E_FaceEdges:
      return GetProfile3();
    // A plane or a surface as the tool has no curve.
    default:
      return {};
  }
}

void FaceDraftData::SetPartingLine(const UloRef<QNxWireDriver>& line) {
  // A cast to the wrong class gives null, so setting all three drops a curve of another kind that
  // was there before. A null line clears them all and leaves E_FaceEdges as the tool.
  SetPath(UloRef<QNxPath>(line));
  SetPath3(UloRef<QNxPath3>(line));
  SetProfile3(UloRef<QNxProfile3d>(line));
  splitTool_ = UloRef<QNxPath>(line) ? E_Path2d : UloRef<QNxPath3>(line) ? E_Path3d : E_FaceEdges;
}

std::vector<std::size_t> FaceDraftData::GetFamilyParameters() const { return {kAngle, kSecondAngle}; }

// Picks

void FaceDraftData::Add(const SelectionSet& set, const ZOxENTITY& entity) {
  // Without a part or an entity nothing is added.
  if (GetContainingPart() && entity) set->Add(Picks::Of(GetContainingPart(), entity));
}
void FaceDraftData::Add(const SelectionSet& set, const UloRef<QNxGeometry3>& work) {
  const UloRef<QNxPlane> plane(work);
  const UloRef<QNxLine3> axis(work);
  // Work geometry that is neither a plane nor an axis adds no pick.
  if (plane) set->Add(PickOf(*this, plane));
  if (axis) set->Add(PickOf<QNxLine3, YLxWorkaxisNode, YLxWorkaxisSelection>(*this, axis, {}));
}

void FaceDraftData::Reset() {
  // Only picks and previews are dropped here; type_, the angles and the options stay, so picking
  // can go on with the same settings.
  subtype_ = E_NoFacesYet;
  currentFace1_ = currentFace2_ = ZOxFACE();
  for (PickList* picks : {&picks_, &vectorPick_, &faces_, &edges_, &fixedFace_, &partingLine_}) picks->Clear();
  if (display_) display_->RemoveAll();
  if (previewNode_) previewNode_->ClearPreview();
}

// Values

bool FaceDraftData::Convert2Value(const std::wstring& expression, const QNxUnitComplex& unit, double& value) const {
  // The value is filled in by the check itself, so it should be used only when this returns true.
  return QNxUnitUtil::IsValidEqn(expression, value, QNxUnitContext(unitManager_), GetFragment(), unit) !=
         QNxUnitUtil::E_Invalid;
}

std::wstring FaceDraftData::EvaluateValue(const std::wstring& expression, const QNxUnitComplex& unit) const {
  double value = 0;
  // An invalid expression and a value within the tolerance both give a plain 0. Other values are
  // written in exponent form, for example 0.5 as 5.000000e-01.
  if (!Convert2Value(expression, unit, value) || std::abs(value) <= zox::get_resabs()) return L"0";
  return HWx::FormatString16(L"%e", value);
}

bool FaceDraftData::EnableTarvexFeatures() const {
  // A new draft has these features at once. An edited one needs a feature whose GetBirthday is at
  // least 2002: 2001 gives false, and so does an edit without a feature.
  return !editing_ || (GetFeature() && GetFeature()->GetBirthday() >= kTarvexVersion);
}

bool FaceDraftData::GetKRVCustomData(GZxChangeRequest::UsageData& data) const {
  const auto typeName = [&] {
    // A shadow draft is counted as FixedEdge too, since the two differ only in subtype_.
    if (type_ == E_FixedEdge) return L"FixedEdge";
    if (type_ == E_FixedPlane) return L"FixedPlane";
    return type_ == E_PartingLine ? L"PartingLine" : L"Unknown";
  };
  constexpr const wchar_t* directions[] = {L"OneWay", L"Symmetric", L"Asymmetric"};
  // Guards the array access below. The names are indexed by the direction, so their order has to
  // follow the enum.
  const bool isKnown = direction_ >= E_OneWay && direction_ <= E_Asymmetric;
  data.emplace_back(L"AFaceDraftUIData", std::to_wstring(usage_));
  data.emplace_back(L"AFaceDraftType", typeName());
  data.emplace_back(L"AFaceDraftFaceCount", std::to_wstring(GetFaceSelectionSet()->Count()));
  data.emplace_back(L"AFaceDraftDirection", isKnown ? directions[direction_] : L"Unknown");
  data.emplace_back(L"AFaceDraftAutoFaceChain", faceChain_ ? L"Yes" : L"No");
  data.emplace_back(L"AFaceDraftAutoBlending", reblend_ ? L"Yes" : L"No");
  return true;
}
