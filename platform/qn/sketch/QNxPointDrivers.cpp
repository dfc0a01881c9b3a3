/*
 * Places the points and planes that follow something else: another point or plane, a point or line
 * of a planar sketch, or a vertex, edge or face of a body. Each Compute first makes sure that its
 * source is still there, then works out the place and writes it to the points or planes among its
 * users. QNxPointSource goes the other way, from a point back through its inputs to what it
 * follows.
 */
#include "qn/sketch/QNxPointDrivers.h"

#include "qn/sketch/QNxSketch.h"
#include "zo/entities/Entities.h"
#include "zo/entities/FacePoint.h"
#include "zo/entities/Geometry.h"

ULO_REGISTER(QNxPointCopyPoint)
ULO_REGISTER(QNxSketchPoint)
ULO_REGISTER(QNxSketchMidpoint)
ULO_REGISTER(QNxEntityPointId)
ULO_REGISTER(QNxVertexPointId)
ULO_REGISTER(QNxEdgePointId)
ULO_REGISTER(QNxFacePointId)
ULO_REGISTER(QNxPlaneCopyPlane)

namespace {
constexpr HWxSource Fail{"qn\\QNxPointDrivers"};
constexpr uint32_t E_Gone = 0xE00D0160;

HWxResult Drive(const QNxNode& driver, const WrgPoint3d& at) {
  for (const UloRef<QNxNode>& user : driver.Users()) {
    // The conversion gives null for a user of another type, which is passed over.
    if (const UloRef<QNxPoint3> point(user); point) point->SetPoint(at);
  }
  return {};
}
}  // namespace

HWxResult QNxPointCopyPoint::Compute(QNxComputeContext*) {
  return GetRefPoint() ? Drive(*this, GetRefPoint()->GetPoint()) : Fail(E_Gone, 30);
}

QNxSketchPoint::QNxSketchPoint(const UloRef<QNxFragment>& fragment, const UloRef<QNxPoint2>& source,
                               const UloRef<QNxPoint3>& point)
    : QNxDirectedConstraint(fragment, {source}, {point}), source_(source) {
  // The place in space hangs on the sketch's transform as well as on the 2D point. Without this
  // the point would not be told when the sketch moves.
  if (GetRefSketch()) DependOn(GetRefSketch()->GetTransform());
}

UloRef<QNxPlanarSketch> QNxSketchPoint::GetRefSketch() const {
  return GetRefPoint2() ? GetRefPoint2()->GetPlanarSketch() : UloRef<QNxPlanarSketch>();
}

HWxResult QNxSketchPoint::Compute(QNxComputeContext*) {
  return GetRefPoint2() ? Drive(*this, GetRefPoint2()->GetPosition3d()) : Fail(E_Gone, 44);
}

// Reads the sketch's transform from the line at once, so the line must be there and belong to a
// planar sketch.
QNxSketchMidpoint::QNxSketchMidpoint(const UloRef<QNxFragment>& fragment, const UloRef<QNxLine2>& line,
                                     const UloRef<QNxPoint3>& point)
    : QNxDirectedConstraint(fragment, {line, line->GetPlanarSketch()->GetTransform()}, {point}), line_(line) {}

HWxResult QNxSketchMidpoint::Compute(QNxComputeContext*) {
  if (!line_.Get() || !line_->IsWhole()) return Fail(E_Gone, 50);
  const WrgPoint3d start = line_->GetStartPoint()->GetPosition3d();
  // From (0, 0, 0) to (4, 2, 0) this gives (2, 1, 0).
  return Drive(*this, start + (line_->GetEndPoint()->GetPosition3d() - start) * 0.5);
}

QNxEntityPointId::QNxEntityPointId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body,
                                   const ZOxENTITY& entity, const UloRef<QNxPoint3>& point, int namingVersion)
    : QNxBrepId(fragment, body, entity, point, 0, namingVersion, 0) {
  // Makes this a follower of the body; OnDelete ends that again.
  Ulo::New<QNxBodyFollowerAttribute>(Ulo::SegmentOf(body), UloRef<QNxObject>(body), UloRef<QNxNode>(this));
}

void QNxEntityPointId::OnDelete() {
  QNxBodyFollowerAttribute::StopFollowing(GetBody(), UloRef<QNxNode>(this));
  QNxBrepId::OnDelete();
}

HWxResult QNxEntityPointId::Compute(QNxComputeContext* context) {
  // The base goes first, and the entity is read only after it has succeeded.
  HWX_TRY(QNxBrepId::Compute(context));
  const ZOxENTITY entity = GetEntity();
  if (!entity) return Fail(E_Gone, 60);
  const ZOxVERTEX vertex(entity);
  // What is no vertex is taken for an edge. Faces do not get here, since QNxFacePointId has its
  // own Compute.
  return Drive(*this, vertex ? zox::get_position(vertex) : zox::edge_mid_position(ZOxEDGE(entity)));
}

HWxResult QNxFacePointId::Compute(QNxComputeContext* context) {
  // Calls QNxBrepId and skips the direct base, which would treat the face as an edge.
  HWX_TRY(QNxBrepId::Compute(context));
  const ZOxFACE face(GetEntity());
  if (!face) return Fail(E_Gone, 71);
  WrgLine3d axis;
  const bool isRound = zox::get_face_axis(face, axis.point, axis.direction);
  // With the z axis as the face's axis, a pick at (3, 0, 5) gives (0, 0, 5).
  return Drive(*this, isRound ? axis.closestPointTo(picked_) : zox::find_point_perp(face, picked_));
}

// The first input of a known kind decides. A null point has no inputs here and gives an empty
// source.
QNxPointSource QNxPointSource::Of(const UloRef<QNxPoint3>& point) {
  for (const UloRef<QNxNode>& input : point ? point->Inputs() : QNxNodes()) {
    if (const UloRef<QNxPointCopyPoint> copy(input); copy) return {copy->GetRefPoint(), nullptr, nullptr};
    if (const UloRef<QNxSketchPoint> drawn(input); drawn) return {nullptr, drawn->GetRefPoint2(), nullptr};
    if (const UloRef<QNxEntityPointId> entity(input); entity) return {nullptr, nullptr, entity};
  }
  return {};
}

UloRef<QNxSketch> QNxPointSource::GetSketch() const {
  if (drawn) return drawn->GetPlanarSketch();
  return point ? UloRef<QNxSketch>(point->GetSketch3d()) : UloRef<QNxSketch>();
}

bool QNxPointSource::IsSameAs(const QNxPointSource& other) const {
  // Each follower has an id node of its own, so two of them are compared by what they refer to and
  // not as nodes.
  if (entity && other.entity) {
    return entity->GetBody() == other.entity->GetBody() && entity->GetName() == other.entity->GetName() &&
           entity->GetKind() == other.entity->GetKind();
  }
  // Two empty sources are not the same: a point or a drawn point must be there.
  return (point || drawn) && point == other.point && drawn == other.drawn;
}

HWxResult QNxPlaneCopyPlane::Compute(QNxComputeContext*) {
  if (!GetRefPlane()) return Fail(E_Gone, 94);
  for (const UloRef<QNxNode>& user : Users()) {
    if (const UloRef<QNxPlane> plane(user); plane) plane->SetPlane(GetRefPlane()->GetPlane());
  }
  return {};
}
