/*
 * Computes directions from lines, planes, faces and edges, and hands them to the vectors that use
 * each constraint. Every Compute finds a raw direction and leaves the rest to Drive, which sets
 * its length, its sense and the vectors. QNxVectorSource goes the other way, from a vector back to
 * its source.
 */
#include "qn/sketch/QNxVectorDrivers.h"

#include "qn/node/QNxNodeSet.h"
#include "zo/entities/Geometry.h"

ULO_REGISTER(QNxLineVectorId)
ULO_REGISTER(QNxPlaneToVectorAdapter)
ULO_REGISTER(QNxEntityVectorId)
ULO_REGISTER(QNxFaceVectorId)
ULO_REGISTER(QNxEdgeVectorId)

namespace {
constexpr HWxSource Fail{"qn\\QNxVectorDrivers"};
constexpr uint32_t E_Gone = 0xE00D0160, E_NoDirection = 0xE00D0161;

HWxResult Drive(const QNxNode& driver, const WrgVector3d& along, bool reversed) {
  // Without negative zeros, which come and go.
  const WrgVector3d direction = along.normal() * (reversed ? -1 : 1) + WrgVector3d();
  // Tested before the loop, so a failure leaves all vectors at their last value.
  if (direction == WrgVector3d()) return Fail(E_NoDirection, 20);
  for (const UloRef<QNxNode>& user : driver.Users()) {
    if (const UloRef<QNxVector3> vector(user); vector) vector->SetVector(direction);
  }
  return {};
}
}  // namespace

HWxResult QNxLineVectorId::Compute(QNxComputeContext*) {
  if (!GetRefLine()) return Fail(E_Gone, 29);
  return Drive(*this, GetRefLine()->GetDirection(), reversed_);
}

HWxResult QNxPlaneToVectorAdapter::Compute(QNxComputeContext*) {
  if (!GetPlane()) return Fail(E_Gone, 34);
  return Drive(*this, GetPlane()->GetPlane().normal(), reversed_);
}

QNxEntityVectorId::QNxEntityVectorId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body,
                                     const ZOxENTITY& entity, bool reversed, const UloRef<QNxVector3>& vector,
                                     int namingVersion)
    : QNxBrepId(fragment, body, entity, vector, 0, namingVersion, 0), reversed_(reversed) {
  // Ties this constraint to the body; OnDelete has to undo it.
  Ulo::New<QNxBodyFollowerAttribute>(Ulo::SegmentOf(body), UloRef<QNxObject>(body), UloRef<QNxNode>(this));
}

void QNxEntityVectorId::OnDelete() {
  QNxBodyFollowerAttribute::StopFollowing(GetBody(), UloRef<QNxNode>(this));
  QNxBrepId::OnDelete();
}

HWxResult QNxEntityVectorId::Compute(QNxComputeContext* context) {
  // The base class computes first, and its failure ends the computation before the entity is asked
  // for.
  HWX_TRY(QNxBrepId::Compute(context));
  const ZOxENTITY entity = GetEntity();
  if (!entity) return Fail(E_Gone, 52);
  // Stays at its default for an edge that is not straight, and Drive then reports that there is no
  // direction.
  WrgVector3d along;
  WrgPoint3d point;
  if (const ZOxFACE face(entity); zox::is_PlanarFace(face)) {
    along = zox::plane_normal(face);
  } else if (face) {
    zox::get_face_axis(face, point, along);
  } else if (const ZOxEDGE edge(entity); zox::is_LinearEdge(edge)) {
    along = zox::edge_end_position(edge) - zox::edge_start_position(edge);
  }
  return Drive(*this, along, reversed_);
}

// The first input of a known kind decides. A face or edge fills only entity, a plane or line only
// geometry; with no such input both are null.
QNxVectorSource QNxVectorSource::Of(const UloRef<QNxVector3>& vector) {
  for (const UloRef<QNxNode>& input : vector ? vector->Inputs() : QNxNodes()) {
    if (const UloRef<QNxEntityVectorId> entity(input); entity) return {nullptr, entity, entity->GetBool()};
    if (const UloRef<QNxPlaneToVectorAdapter> plane(input); plane)
      return {plane->GetPlane(), nullptr, plane->IsReversed()};
    if (const UloRef<QNxLineVectorId> line(input); line) return {line->GetRefLine(), nullptr, line->GetReversed()};
  }
  return {};
}
