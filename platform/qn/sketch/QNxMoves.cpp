/*
 * Computes placements and axes from parameters and picked geometry and pushes them into whatever
 * uses the constraint. The move drivers build a matrix and give it to Drive, which sets the
 * transforms among their users; QNxDirectionLine and QNxAxisId set lines in the same way. Inputs
 * are checked before anything is written, so after a failure the driven objects keep their last
 * state.
 */
#include "qn/sketch/QNxMoves.h"

#include "zo/entities/Geometry.h"

ULO_REGISTER(QNxMoveDriver)
ULO_REGISTER(QNxTranslator)
ULO_REGISTER(QNxDirectedMove)
ULO_REGISTER(QNxRayTranslator)
ULO_REGISTER(QNxRotator)
ULO_REGISTER(QNxDirectionLine)
ULO_REGISTER(QNxAxisId)

namespace {
constexpr HWxSource Fail{"qn\\QNxMoves"};
constexpr uint32_t E_Gone = 0xE00D0170, E_NoDirection = 0xE00D0171;
}  // namespace

HWxResult QNxMoveDriver::Drive(const WrgMatrix3d& matrix) const {
  for (const UloRef<QNxNode>& user : Users()) {
    // Users of another type convert to null and are left alone.
    if (UloRef<QNxTransform> transform(user); transform) transform->SetTransform(matrix);
  }
  return {};
}

QNxTranslator::QNxTranslator(const UloRef<QNxFragment>& fragment, const UloRef<QNxReal>& x, const UloRef<QNxReal>& y,
                             const UloRef<QNxReal>& z, const UloRef<QNxTransform>& transform)
    : QNxMoveDriver(fragment, {x, y, z}, transform), x_(x), y_(y), z_(z) {}

HWxResult QNxTranslator::Compute(QNxComputeContext*) {
  if (!x_.Get() || !y_.Get() || !z_.Get()) return Fail(E_Gone, 33);
  return Drive(WrgMatrix3d::translation({x_->GetValue(), y_->GetValue(), z_->GetValue()}));
}

HWxResult QNxRayTranslator::Compute(QNxComputeContext*) {
  if (!GetValue() || !GetDirection()) return Fail(E_Gone, 38);
  const UloRef<QNxLine3> line(GetDirection());
  const UloRef<QNxPlane> plane(GetDirection());
  // A line gives its direction and a plane its normal. Anything else gives a zero vector, which
  // the next test rejects.
  const WrgVector3d along = line ? line->GetDirection() : plane ? plane->GetPlane().normal() : WrgVector3d();
  if (along == WrgVector3d()) return Fail(E_NoDirection, 42);
  // The value 5 along (0, 0, 1) gives a shift of (0, 0, 5), or (0, 0, -5) if flipped.
  return Drive(WrgMatrix3d::translation(along * (IsFlipped() ? -1 : 1) * GetValue()->GetValue()));
}

HWxResult QNxRotator::Compute(QNxComputeContext*) {
  const UloRef<QNxLine3> axis(GetDirection());
  // Unlike the ray translator, this takes no plane: a rotation needs a place for its axis as well
  // as a direction.
  if (!GetValue() || !axis) return Fail(E_Gone, 48);
  if (axis->GetDirection() == WrgVector3d()) return Fail(E_NoDirection, 49);
  // Flipping the axis turns the other way by the same angle; the start point fixes where the axis
  // lies.
  return Drive(WrgMatrix3d::rotation(GetValue()->GetValue(), axis->GetDirection() * (IsFlipped() ? -1 : 1),
                                     axis->GetLine3().startPoint()));
}

HWxResult QNxDirectionLine::Compute(QNxComputeContext*) {
  WrgPoint3d start;
  WrgVector3d way;
  if (const UloRef<QNxLine3> axis(GetSource()); axis) {
    start = axis->GetLine3().startPoint();
    way = axis->GetDirection();
  } else if (const UloRef<QNxPlane> plane(GetSource()); plane) {
    start = plane->GetPlane().pointOnPlane();
    way = plane->GetPlane().normal();
  } else {
    return Fail(E_NoDirection, 51);
  }
  for (const UloRef<QNxNode>& user : Users()) {
    // The direction has length 1, so from (1, 0, 0) along (0, 0, 1) the line ends at (1, 0, 1), or
    // at (1, 0, -1) if reversed.
    if (UloRef<QNxLine3> driven(user); driven) driven->SetLine3({start, start + (IsReversed() ? -way : way)});
  }
  return {};
}

QNxAxisId::QNxAxisId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxENTITY& entity,
                     const UloRef<QNxLine3>& line, int namingVersion)
    : QNxBrepId(fragment, body, entity, line, 0, namingVersion, 0) {
  // Ties this object to the body; OnDelete has to undo it.
  Ulo::New<QNxBodyFollowerAttribute>(Ulo::SegmentOf(body), UloRef<QNxObject>(body), UloRef<QNxNode>(this));
}

void QNxAxisId::OnDelete() {
  QNxBodyFollowerAttribute::StopFollowing(GetBody(), UloRef<QNxNode>(this));
  QNxBrepId::OnDelete();
}

HWxResult QNxAxisId::Compute(QNxComputeContext* context) {
  // The base goes first, and its failure ends the work here before the entity is read.
  HWX_TRY(QNxBrepId::Compute(context));
  const ZOxENTITY entity = GetEntity();
  WrgPoint3d start, end;
  WrgVector3d direction;
  if (zox::is_LinearEdge(entity)) {
    // A straight edge keeps its real extent.
    start = zox::edge_start_position(ZOxEDGE(entity));
    end = zox::edge_end_position(ZOxEDGE(entity));
  } else if (zox::get_face_axis(ZOxFACE(entity), start, direction) ||
             zox::get_edge_axis(ZOxEDGE(entity), start, direction)) {
    // A face or edge with an axis has no ends to take, so the line runs from a point of the axis
    // by its direction vector.
    end = start + direction;
  } else {
    return Fail(E_NoDirection, 72);
  }
  for (const UloRef<QNxNode>& user : Users()) {
    if (UloRef<QNxLine3> driven(user); driven) driven->SetLine3({start, end});
  }
  return {};
}
