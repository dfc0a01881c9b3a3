/*
 * Makes a point in a part, and a plane with it if one is wanted, each tied to the geometry it
 * comes from. The constructors and setters, or Inputs when a line is passed, choose a type for the
 * point and one for the plane, and these types decide which of the inputs count. _Execute then
 * makes the point, makes the plane, registers both and updates the part, in that order.
 */
#include "Request/Loft/LoftPointProfileCreateRequest.h"

#include "gz/GZxSceneDoc.h"
#include "qn/body/QNxBody.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/sketch/QNxPointDrivers.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/PickList.h"
#include "yl/feature/YLxWorkFeature.h"

namespace {
constexpr HWxSource Fail{"Request/LoftPointProfileCreateRequest"};
constexpr std::uint32_t kNoPoint = 0xE04B352C;

// Passes a pick with the kind of entity that is meant when the line only tells the place.
void PassPick(YLxLine& line, const wchar_t* key, zox::EntityKind kind, _GeomId& id) {
  line(key, id);
  if (id.IsPoint()) id.kind = static_cast<std::uint32_t>(kind);
}
}  // namespace

RQxLoftPointProfileReq::RQxLoftPointProfileReq(const UloRef<QNxPoint3>& point, const UloRef<QNxPart>& part)
    : RQxLoftPointProfileReq() {
  part_ = part;
  pointType_ = E_Point;
  inputPoint_ = point;
}

RQxLoftPointProfileReq::RQxLoftPointProfileReq(const UloRef<QNxPoint2>& point, const UloRef<QNxPart>& part)
    : RQxLoftPointProfileReq() {
  part_ = part;
  pointType_ = E_SketchPoint;
  inputDrawn_ = point;
}

RQxLoftPointProfileReq::RQxLoftPointProfileReq(const ZOxVERTEX& vertex, const UloRef<QNxPart>& part)
    : RQxLoftPointProfileReq() {
  // The part must be set before Pick, which asks it for the body of the entity.
  part_ = part;
  pointType_ = E_Vertex;
  inputEntity_ = Pick(vertex);
}

RQxLoftPointProfileReq::RQxLoftPointProfileReq(const ZOxEDGE& edge, const UloRef<QNxPart>& part)
    : RQxLoftPointProfileReq() {
  part_ = part;
  pointType_ = E_Edge;
  inputEntity_ = Pick(edge);
}

RQxLoftPointProfileReq::Picked RQxLoftPointProfileReq::Pick(const ZOxENTITY& entity) const {
  Picked picked{part_ ? part_->GetBody(entity) : UloRef<QNxBody>()};
  const HWxResult named = SVxUtil::GetTranscriptMgr()->GetKernelEntityId(entity, picked.id);
  // If the entity gets no id the body is dropped too, so a pick is never half filled. Without a
  // part the body is null but the id can still be there.
  return named.IsOk() ? picked : Picked();
}

void RQxLoftPointProfileReq::SetInputTangentFace(const ZOxFACE& face) {
  // A null face changes nothing, so an earlier choice stays. SetNoInputTangentPlane is the way to
  // take it back.
  if (!face) return;
  planeType_ = E_Face;
  inputFace_ = Pick(face);
}

void RQxLoftPointProfileReq::SetInputTangentWorkplane(const UloRef<QNxPlane>& plane) {
  if (!plane) return;
  planeType_ = E_WorkPlane;
  inputPlane_ = plane;
}

void RQxLoftPointProfileReq::SetNoInputTangentPlane() {
  planeType_ = E_NoPlane;
  inputPlane_ = nullptr;
  inputFace_ = {};
}

HWxResult RQxLoftPointProfileReq::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  // Set before the line is read, because Inputs passes points and planes along with part_.
  part_ = UloRef<QNxPart>(document ? document->GetDesignUnit() : nullptr);
  return YLxChildRequest::InitFromTranscript(document, line);
}

void RQxLoftPointProfileReq::Inputs(YLxLine& line) {
  line.Later(L"Part", part_);
  // The type goes first: when reading, its new value decides which of the keys below are asked
  // for. The same holds for the type of the plane.
  line(L"InputPointType", pointType_, E_SketchPoint);
  if (pointType_ == E_Point) YLxWorkFeature::Pass(line, L"InputPoint3d", part_, inputPoint_);
  if (pointType_ == E_Vertex || pointType_ == E_Edge) {
    line(L"InputPointBody", inputEntity_.body);
    pointType_ == E_Vertex ? PassPick(line, L"InputVertex", zox::EntityKind::Vertex, inputEntity_.id)
                           : PassPick(line, L"InputEdge", zox::EntityKind::Edge, inputEntity_.id);
  }
  if (pointType_ == E_SketchPoint) line(L"InputSketchPoint", inputDrawn_);
  line(L"InputPlaneType", planeType_, E_Face);
  if (planeType_ == E_WorkPlane) YLxWorkFeature::Pass(line, L"WorkPlane", part_, inputPlane_);
  if (planeType_ != E_Face) return;
  line(L"InputPlaneBody", inputFace_.body);
  PassPick(line, L"Face", zox::EntityKind::Face, inputFace_.id);
}

HWxResult RQxLoftPointProfileReq::_Execute(GZxSceneDoc*) {
  // Results of an earlier run are dropped, so that the check after MakePoint cannot take an old
  // point for a new one.
  point_ = nullptr;
  plane_ = nullptr;
  part_ = QNxFormInWork::Choose(part_);
  if (!part_) return Fail(kNoPoint, 97);
  HWX_TRY(MakePoint());
  // MakePoint also succeeds without a point, for instance when the input is null or the entity
  // found has no body. Here that becomes an error.
  if (!point_) return Fail(kNoPoint, 99);
  HWX_TRY(MakePlane());
  // The plane may still be null, as it is optional.
  YLxRequestUtil::RegisterRefs({point_, plane_});
  return part_->UpdateComponent(false, nullptr);
}

HWxResult RQxLoftPointProfileReq::MakePoint() {
  const UloRef<QNxFragment> fragment = part_->GetFragment();
  // Called only within the branch that has a usable source, so no point is left in the fragment
  // without one.
  const auto make = [&] { return point_ = QNx::Make<QNxPoint3>(fragment, WrgPoint3d()); };
  if (pointType_ == E_Point && inputPoint_) {
    QNx::Make<QNxPointCopyPoint>(fragment, inputPoint_, make());
  } else if (pointType_ == E_SketchPoint && inputDrawn_) {
    QNx::Make<QNxSketchPoint>(fragment, inputDrawn_, make());
  } else if (pointType_ == E_Vertex || pointType_ == E_Edge) {
    ZOxENTITY entity;
    // The entity is looked up anew by its id and body, since the request keeps no pointer to it.
    HWX_TRY(Picks::Find(part_, inputEntity_.id, {inputEntity_.body}, entity));
    const UloRef<QNxBody> body = part_->GetBody(entity);
    // What was found decides, not pointType_: a vertex is tried first, then an edge.
    if (const ZOxVERTEX vertex(entity); vertex && body) {
      QNx::Make<QNxVertexPointId>(fragment, body, vertex, make(), NamingVersion_LATEST());
    } else if (const ZOxEDGE edge(entity); edge && body) {
      QNx::Make<QNxEdgePointId>(fragment, body, edge, make(), NamingVersion_LATEST());
    }
  }
  return {};
}

HWxResult RQxLoftPointProfileReq::MakePlane() {
  const UloRef<QNxFragment> fragment = part_->GetFragment();
  if (planeType_ == E_WorkPlane && inputPlane_) {
    // Starts with the geometry of the source and is then tied to it as a copy.
    plane_ = QNx::Make<QNxPlane>(fragment, inputPlane_->GetPlane());
    QNx::Make<QNxPlaneCopyPlane>(fragment, inputPlane_, plane_);
  } else if (planeType_ == E_Face) {
    ZOxENTITY face;
    HWX_TRY(Picks::Find(part_, inputFace_.id, {inputFace_.body}, face));
    const UloRef<QNxBody> body = part_->GetBody(face);
    // Unlike a missing point, a face without a body fails here, as _Execute does not check for a
    // plane.
    if (!body) return Fail(kNoPoint, 134);
    plane_ = QNx::Make<QNxPlane>(fragment, WrgPlane());
    QNx::Make<QNxFacePlaneId>(fragment, body, face, true, plane_, NamingVersion_LATEST());
  }
  return {};
}
