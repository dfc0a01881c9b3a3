/*
 * Works out planes, axes and sketch transforms from the nodes they depend on and writes them into
 * the nodes that use them. A Compute here fails before it writes a result when an input is missing
 * or the geometry is not definite. Planes on faces also leave a note on their body, and a change
 * of the body goes through the notes to mark them edited. The aligner combines such a plane with
 * an edge and a kept offset into the transform of a sketch.
 */
#include "qn/sketch/QNxWorkGeometry.h"

#include <algorithm>

#include "qn/feature/QNxMatched.h"
#include "qn/node/QNxNodeSet.h"
#include "qn/units/QNxReal.h"
#include "zo/entities/Geometry.h"

ULO_REGISTER(QNxPlaneOffsetPlane)
ULO_REGISTER(QNxPlaneAnglePlane)
ULO_REGISTER(QNxPointsGeometry)
ULO_REGISTER(QNxBodyFollowerAttribute)
ULO_REGISTER(QNxFacePlaneId)
ULO_REGISTER(QNxFaceAligner)

namespace {
constexpr HWxSource Fail{"qn\\QNxWorkGeometry"};
constexpr uint32_t E_Gone = 0xE00D0160, E_NoPlane = 0xE00D0161;

template <class T>
UloRef<T> InputOf(const QNxNode& driver) {
  // The first input of the type wins, so a constraint can only use this for inputs whose types
  // differ.
  for (const UloRef<QNxNode>& input : driver.Inputs()) {
    if (UloRef<T> one(input); one) return one;
  }
  return {};
}

// The place of a node in the order of the part: its own, or that of the first that needs it
uint32_t PlaceOf(const UloRef<QNxNode>& node) {
  uint32_t first = 0;
  // Walks from the node to its users and stops at those with a place of their own. Users at 7 and
  // 4 give 4; 0 means that none was found. The list grows during the loop, hence the index and the
  // copied reference.
  QNxNodeSet reached{node};
  for (size_t i = 0; i < reached.Count(); ++i) {
    const UloRef<QNxNode> at = reached.Nodes()[i];
    if (const uint32_t place = at->GetChronoId(); place) {
      first = first ? std::min(first, place) : place;
    } else {
      for (const UloRef<QNxNode>& user : at->Users()) reached.Add(user);
    }
  }
  return first;
}

void Place(const QNxNode& driver, const WrgPlane& place) {
  for (const UloRef<QNxNode>& user : driver.Users()) {
    if (UloRef<QNxPlane> plane(user); plane) plane->SetPlane(place);
  }
}

// The offset on a face that brings a sketch to a place. Only the shift along the face and the turn count: the height is
// that of the face.
WrgMatrix3d OffsetOn(const WrgMatrix3d& frame, const WrgMatrix3d& place) {
  WrgPoint3d origin;
  WrgVector3d x, y, z;
  (frame.inverse() * place).getCoordSystem(origin, x, y, z);
  // An X axis that is upright on the face flattens to nothing and gives way to that of the face. X
  // (0.6, 0, 0.8) becomes (1, 0, 0).
  x = WrgVector3d(x.x, x.y, 0).normal();
  if (x == WrgVector3d()) x = WrgVector3d::kXAxis;
  return {{origin.x, origin.y, 0}, x, WrgVector3d(-x.y, x.x, 0), WrgVector3d(0, 0, 1)};
}
}  // namespace

WrgPlane PlaneOfFace(const WrgPoint3d& point, const WrgVector3d& normal) {
  const WrgVector3d up = normal + WrgVector3d();  // without negative zeros, which come and go
  WrgPlane plane(point, up);
  return plane.set(plane.closestPointTo({}), up);
}

WrgMatrix3d FrameOn(const WrgPlane& plane, const WrgVector3d& along) {
  WrgPoint3d origin;
  WrgVector3d x, y;
  plane.getCoordSystem(origin, x, y);
  // Takes the part of the direction that lies in the plane: (3, 0, 4) on normal (0, 0, 1) gives
  // (1, 0, 0). An upright direction leaves nothing, and the plane keeps its own X.
  const WrgVector3d normal = x.cross(y), flat = (along - normal * along.dot(normal)).normal();
  if (flat != WrgVector3d()) x = flat;
  return {origin, x, normal.cross(x), normal};
}

QNxPlaneOffsetPlane::QNxPlaneOffsetPlane(const UloRef<QNxFragment>& fragment, const UloRef<QNxPlane>& reference,
                                         const UloRef<QNxReal>& offset, const UloRef<QNxPlane>& plane)
    : QNxDirectedConstraint(fragment, {reference, offset}, {plane}) {}

UloRef<QNxPlane> QNxPlaneOffsetPlane::GetRefPlane() const { return InputOf<QNxPlane>(*this); }
UloRef<QNxReal> QNxPlaneOffsetPlane::GetOffset() const { return InputOf<QNxReal>(*this); }

HWxResult QNxPlaneOffsetPlane::Compute(QNxComputeContext*) {
  const UloRef<QNxPlane> reference = GetRefPlane();
  const UloRef<QNxReal> offset = GetOffset();
  if (!reference || !offset) return Fail(E_Gone, 44);
  WrgPlane plane = reference->GetPlane();
  Place(*this, plane.transformBy(WrgMatrix3d::translation(plane.normal() * offset->GetValue())));
  return {};
}

QNxPlaneAnglePlane::QNxPlaneAnglePlane(const UloRef<QNxFragment>& fragment, const UloRef<QNxLine3>& axis,
                                       const UloRef<QNxPlane>& reference, const UloRef<QNxReal>& angle,
                                       const UloRef<QNxPlane>& plane)
    : QNxDirectedConstraint(fragment, {axis, reference, angle}, {plane}) {}

HWxResult QNxPlaneAnglePlane::Compute(QNxComputeContext*) {
  const UloRef<QNxLine3> axis = InputOf<QNxLine3>(*this);
  const UloRef<QNxPlane> reference = InputOf<QNxPlane>(*this);
  const UloRef<QNxReal> angle = InputOf<QNxReal>(*this);
  if (!axis || !reference || !angle) return Fail(E_Gone, 60);
  const WrgVector3d along = axis->GetDirection(), normal = reference->GetPlane().normal();
  // Lies in the reference plane, square to the axis, so angle 0 gives a plane parallel to the
  // reference. For normal Z and axis X it is Y, and a quarter turn gives the plane of X and Z.
  const WrgVector3d across = normal.cross(along).normal();
  if (std::abs(normal.dot(along)) > 1e-9 || across == WrgVector3d()) return Fail(E_NoPlane, 63);
  const WrgMatrix3d turn = WrgMatrix3d::rotation(angle->GetValue(), along);
  WrgPlane plane(axis->GetLine3().startPoint(), along, turn * across);
  // The point nearest to the origin of the part does not shift when the start of the axis slides
  // along it.
  if (!beginsOnAxis_) plane = WrgPlane(plane.closestPointTo({}), along, turn * across);
  Place(*this, plane);
  return {};
}

QNxPointsGeometry::QNxPointsGeometry(const UloRef<QNxFragment>& fragment, const std::vector<UloRef<QNxPoint3>>& points,
                                     const UloRef<QNxGeometry3>& geometry)
    : QNxDirectedConstraint(fragment, {}, {geometry}) {
  for (const UloRef<QNxPoint3>& point : points) DependOn(point);
}

HWxResult QNxPointsGeometry::Compute(QNxComputeContext*) {
  std::vector<WrgPoint3d> at;
  for (const UloRef<QNxNode>& input : Inputs()) {
    if (const UloRef<QNxPoint3> point(input); point) at.push_back(point->GetPoint());
  }
  // What the constraint drives decides what is made: a line needs two points, anything else three.
  const UloRef<QNxLine3> axis(Users().empty() ? nullptr : Users().front());
  if (at.size() < (axis ? 2 : 3)) return Fail(E_Gone, 81);
  const WrgVector3d x = (at[1] - at[0]).normal();
  if (axis) {
    if (x == WrgVector3d()) return Fail(E_NoPlane, 84);
    axis->SetLine3({at[0], at[1]});
    return {};
  }
  // Three points in a line, or a second one on the first, give a zero normal and so no plane.
  const WrgVector3d normal = x.cross(at[2] - at[0]).normal();
  if (normal == WrgVector3d()) return Fail(E_NoPlane, 89);
  Place(*this, WrgPlane(at[0], x, normal.cross(x)));
  return {};
}

void QNxBodyFollowerAttribute::BodyChanged(const QNxObject& body, uint32_t from, uint32_t to) {
  for (UloRef<QNxAttribute> at = body.GetAttributeChain(); at; at = at->next()) {
    const UloRef<QNxBodyFollowerAttribute> note(at);
    const UloRef<QNxNode> follower = note ? note->GetFollower() : nullptr;
    if (!follower) continue;
    // With from 3 and to 6, a follower at 6 is marked and one at 3 is not. Place 0, for one that
    // no step needs, is outside any range.
    if (const uint32_t place = PlaceOf(follower); from < place && place <= to) follower->MarkEdited(true);
  }
}

void QNxBodyFollowerAttribute::StopFollowing(const UloRef<QNxBody>& body, const UloRef<QNxNode>& follower) {
  for (UloRef<QNxAttribute> at = body ? body->GetAttributeChain() : nullptr; at; at = at->next()) {
    const UloRef<QNxBodyFollowerAttribute> note(at);
    if (!note || note->GetFollower() != follower) continue;
    // Deleting the note has to end the walk, which would otherwise go on from a deleted attribute.
    Ulo::Delete(note);
    return;
  }
}

void QNxFacePlaneId::FollowBody() {
  const UloRef<QNxBody> body = GetBody();
  if (body) Ulo::New<QNxBodyFollowerAttribute>(Ulo::SegmentOf(body), UloRef<QNxObject>(body), UloRef<QNxNode>(this));
}

void QNxFacePlaneId::Rename(zox::EntityName name, const UloRef<QNxBody>& body) {
  // The old note has to go while GetBody still gives the body that carries it; the new one is made
  // after the renaming.
  QNxBodyFollowerAttribute::StopFollowing(GetBody(), UloRef<QNxNode>(this));
  QNxBrepId::Rename(name, body);
  FollowBody();
}

void QNxFacePlaneId::OnDelete() {
  QNxBodyFollowerAttribute::StopFollowing(GetBody(), UloRef<QNxNode>(this));
  QNxBrepId::OnDelete();
}

HWxResult QNxFacePlaneId::Compute(QNxComputeContext* context) {
  HWX_TRY(QNxBrepId::Compute(context));
  const ZOxFACE face(GetEntity());
  if (!zox::is_PlanarFace(face)) return Fail(E_NoPlane, 96);
  Place(*this, PlaneOfFace(zox::plane_point(face), zox::plane_normal(face)));
  return {};
}

void QNxFaceAligner::SetAxis(const UloRef<QNxMatchedEdge>& edge, bool reversed) {
  // Dropping the old edge first matters when the same edge is set again: in the other order its
  // dependency would be lost.
  StopDependingOn(edge_.Get());
  DependOn(edge);
  edge_ = edge;
  reversed_ = reversed;
  MarkEdited(true);
}

void QNxFaceAligner::SetPlace(const WrgMatrix3d& place) {
  offset_ = place;
  isPlace_ = true;
  MarkEdited(true);
}

WrgMatrix3d QNxFaceAligner::GetTransform() const {
  const WrgMatrix3d frame = FrameOnFace();
  // Before a place is converted, this gives what the next Compute would. With the frame at (10, 0,
  // 0) along the axes of the part, a place at (13, 4, 2) lands at (13, 4, 0).
  return frame * (isPlace_ ? OffsetOn(frame, offset_) : offset_.Get());
}

WrgMatrix3d QNxFaceAligner::FrameOnFace() const {
  const UloRef<QNxPlane> plane = GetPlane();
  const ZOxEDGE edge = edge_.Get() ? edge_->GetEdge() : ZOxEDGE();
  WrgVector3d along;
  // Without an edge, or with one that ends where it starts, this stays zero and FrameOn uses the
  // plane's X.
  if (edge) along = zox::edge_end_position(edge) - zox::edge_start_position(edge);
  return FrameOn(plane ? plane->GetPlane() : WrgPlane(), reversed_ ? -along : along);
}

HWxResult QNxFaceAligner::Compute(QNxComputeContext*) {
  // Fails before the conversion, so a place that was set waits for an update that has the plane.
  if (!GetPlane()) return Fail(E_Gone, 121);
  if (isPlace_) {
    offset_ = OffsetOn(FrameOnFace(), offset_);
    isPlace_ = false;
  }
  for (const UloRef<QNxNode>& user : Users()) {
    if (UloRef<QNxTransform> transform(user); transform) transform->SetTransform(GetTransform());
  }
  return {};
}
