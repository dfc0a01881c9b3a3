/*
 * Computes the transforms of direct edits, and the thickness of a face that is measured from
 * something. Most composers first build a frame from the triad, then read values and references by
 * their fixed places, and hand the resulting matrix to Drive. Snapping to the bed needs no frame,
 * and thickening passes a distance to the parameters that depend on it. A reference that is gone
 * or gives no usable direction ends the computation with a failure.
 */
#include "qn/sketch/QNxDirectComposer.h"

#include <cmath>

#include "qn/node/QNxNamedNodes.h"
#include "qn/node/QNxNodeSet.h"
#include "zo/entities/Geometry.h"

ULO_REGISTER(QNxDirectComposer)
ULO_REGISTER(QNxMoveComposer)
ULO_REGISTER(QNxRotateComposer)
ULO_REGISTER(QNxScaleComposer)
ULO_REGISTER(QNxThickenComposer)
ULO_REGISTER(QNxDirectSnapToBedComposer)

namespace {
constexpr HWxSource Fail{"qn\\QNxDirectComposer"};
constexpr uint32_t E_Gone = 0xE00D0170, E_NoDirection = 0xE00D0171, E_NoFactor = 0xE00D0173;

// The direction that geometry gives; to a point it is the way from the origin.
WrgVector3d DirectionOf(const UloRef<QNxGeometry3>& geometry, const WrgPoint3d& origin = {}) {
  if (const UloRef<QNxPoint3> point(geometry); point) return point->GetPoint() - origin;
  if (const UloRef<QNxLine3> line(geometry); line) return line->GetDirection();
  if (const UloRef<QNxPlane> plane(geometry); plane) return plane->GetPlane().normal();
  return {};
}

WrgPoint3d PointOf(const UloRef<QNxGeometry3>& geometry) {
  if (const UloRef<QNxPoint3> point(geometry); point) return point->GetPoint();
  if (const UloRef<QNxLine3> line(geometry); line) return line->GetLine3().startPoint();
  if (const UloRef<QNxPlane> plane(geometry); plane) return plane->GetPlane().pointOnPlane();
  return {};
}

// Turns the face normal against the bed's, then shifts along the bed normal only, until the point
// is level with the bed. If the bed is at height 0 and the turned point at 12, the shift is -12.
// The turn is about the coordinate origin, so the body may also move sideways.
WrgMatrix3d OntoBed(const WrgPoint3d& point, const WrgVector3d& normal, const UloRef<QNxGeometry3>& bed) {
  const WrgVector3d up = DirectionOf(bed);
  const WrgMatrix3d turn = normal.rotateTo(-up);
  return WrgMatrix3d::translation(up * (PointOf(bed) - turn * point).dot(up)) * turn;
}

// How far it is from a point along an axis to the reference: to where a plane is met, else to beside it.
bool FindDistance(const UloRef<QNxGeometry3>& reference, const WrgPoint3d& from, const WrgVector3d& axis,
                  double& distance) {
  const WrgVector3d way = PointOf(reference) - from;
  // A plane is measured along its normal, and dividing by the slope turns that into a way along
  // the axis: 5 along the normal at a slope of 0.5 is 10 along the axis. A slope near zero means
  // that the axis never meets the plane.
  const WrgVector3d measured = UloRef<QNxPlane>(reference) ? DirectionOf(reference) : axis;
  const double slope = axis.dot(measured);
  if (std::abs(slope) < 1e-9) return false;
  distance = way.dot(measured) / slope;
  return true;
}
}  // namespace

UloRef<QNxDirectComposer> QNxDirectComposer::Of(const UloRef<QNxNode>& driven) {
  for (const UloRef<QNxNode>& input : driven ? driven->Inputs() : QNxNodes()) {
    if (const UloRef<QNxDirectComposer> composer(input); composer) return composer;
  }
  return {};
}

QNxDirectComposer::QNxDirectComposer(const UloRef<QNxFragment>& fragment, const QNxTriad& triad, const Values& values,
                                     const References& references, const UloRef<QNxTransform>& transform)
    : QNxMoveDriver(fragment, {}, transform),
      origin_(triad.origin),
      zAxis_(triad.zAxis),
      alignment_(triad.alignment),
      alignedToX_(triad.isAlignedToX),
      local_(triad.isLocal),
      values_(values),
      references_(references) {
  DependOn(triad.origin);
  DependOn(triad.zAxis);
  DependOn(triad.alignment);
  for (const UloRef<QNxReal>& value : values) DependOn(value);
  for (const UloRef<QNxGeometry3>& reference : references) DependOn(reference);
}

// Z comes first and is kept exactly; the alignment only settles the turn about it. An origin that
// is a point gives no Z of its own, as its way from itself is zero, so Z then stays that of the
// part.
QNxDirectComposer::Frame QNxDirectComposer::GetFrame() const {
  Frame frame{PointOf(origin_), {WrgVector3d::kXAxis, WrgVector3d::kYAxis, WrgVector3d::kZAxis}};
  if (!local_) return frame;
  auto& [x, y, z] = frame.axes;
  const WrgVector3d own = DirectionOf(zAxis_.Get() ? zAxis_ : origin_, frame.origin).normal(),
                    along = DirectionOf(alignment_, frame.origin);
  if (own != WrgVector3d()) z = own;
  // Takes away the part of the alignment that runs along Z, leaving it at right angles: with Z
  // (0,0,1), the direction (3,0,4) becomes (1,0,0). Nothing is left without an alignment or with
  // one parallel to Z, and then some perpendicular has to do for X.
  const WrgVector3d aligned = (along - z * along.dot(z)).normal();
  if (aligned == WrgVector3d()) {
    x = z.perpendicular();
  } else {
    x = alignedToX_ ? aligned : aligned.cross(z);
  }
  y = z.cross(x);
  return frame;
}

// A place past the end of the list counts like an empty one. Callers pass the value that changes
// nothing: 0 for a distance or angle, 1 for a factor.
double QNxDirectComposer::ValueAt(size_t place, double missing) const {
  const UloRef<QNxReal> value = place < values_->size() ? values_.Get()[place] : nullptr;
  return value ? value->GetValue() : missing;
}

QNxMoveComposer::QNxMoveComposer(const UloRef<QNxFragment>& fragment, const QNxTriad& triad, const Values& distances,
                                 const References& references, const std::vector<Axis>& axes,
                                 const UloRef<QNxTransform>& transform)
    : QNxDirectComposer(fragment, triad, distances, references, transform) {
  // The two types of axis i end up at 2i and 2i + 1, where GetAxis reads them. Compute asks for
  // three axes, so three must be given.
  std::vector<uint32_t> types;
  for (const Axis& axis : axes) types.insert(types.end(), {axis.referenceType, axis.orderType});
  axes_ = types;
}

HWxResult QNxMoveComposer::Compute(QNxComputeContext*) {
  const Frame frame = GetFrame();
  WrgVector3d by;
  for (size_t i = 0; i < 3; ++i) {
    const uint32_t type = GetAxis(i).referenceType;
    double distance = 0;
    if (type != kFromHere && !GetReferences()[i]) return Fail(E_Gone, 105);
    if (type != kFromHere && !FindDistance(GetReferences()[i], frame.origin, frame.axes[i], distance)) {
      return Fail(E_NoDirection, 107);
    }
    // With the reference 8 away and a value of 2, kFromReference moves by 10, kToReference by 8
    // and kFromHere by 2.
    if (type != kToReference) distance += ValueAt(i, 0);
    by = by + frame.axes[i] * distance;
  }
  return Drive(WrgMatrix3d::translation(by));
}

HWxResult QNxRotateComposer::Compute(QNxComputeContext*) {
  const Frame frame = GetFrame();
  // The enumerators below kParallel double as indexes into the axes of the frame.
  if (axis_ < kParallel) return Drive(WrgMatrix3d::rotation(ValueAt(0, 0), frame.axes[axis_], frame.origin));
  if (!GetReferences().front()) return Fail(E_Gone, 119);
  const WrgVector3d along = DirectionOf(GetReferences().front(), frame.origin), z = frame.axes[2];
  if (along == WrgVector3d()) return Fail(E_NoDirection, 121);
  // Z may run along the reference in either sense; the nearer one is taken, so the turn is at most
  // 90 degrees.
  const WrgMatrix3d turn = z.rotateTo(along.dot(z) < 0 ? -along : along);
  // The translation makes up for turning about the coordinate origin, so that the frame's origin
  // stays where it is.
  return Drive(WrgMatrix3d::translation(frame.origin - turn * frame.origin) * turn);
}

HWxResult QNxScaleComposer::Compute(QNxComputeContext*) {
  const Frame frame = GetFrame();
  const WrgMatrix3d place(frame.origin, frame.axes[0], frame.axes[1], frame.axes[2]);
  WrgMatrix3d scale;
  for (size_t i = 0; i < 3; ++i) {
    scale(i, i) = ValueAt(uniform_ ? 0 : i, 1);
    if (!(scale(i, i) > 0)) return Fail(E_NoFactor, 132);
  }
  // Read from the right: into the frame, scale along its axes, and back. The origin of the frame
  // thus stays in place.
  return Drive(place * scale * place.inverse());
}

QNxThickenComposer::QNxThickenComposer(const UloRef<QNxFragment>& fragment, const QNxTriad& triad,
                                       const UloRef<QNxGeometry3>& face, const UloRef<QNxGeometry3>& match,
                                       const UloRef<QNxReal>& thickness)
    : QNxDirectComposer(fragment, triad, {}, {face, match}, nullptr) {
  // There is no transform to drive here. The thickness depends on the composer instead, and
  // Compute finds it among the users.
  UloRef<QNxReal>(thickness)->DependOn(UloRef<QNxNode>(this));
}

HWxResult QNxThickenComposer::Compute(QNxComputeContext*) {
  const UloRef<QNxPlane> face(GetReferences().front());
  double distance = 0;
  if (!face || !GetMatch()) return Fail(E_Gone, 141);
  if (!FindDistance(GetMatch(), PointOf(face), DirectionOf(face), distance)) return Fail(E_NoDirection, 145);
  for (const UloRef<QNxNode>& user : Users()) {
    if (UloRef<QNxReal> thickness(user); thickness) thickness->Follow(distance);
  }
  return {};
}

// Uses the same calculation as Compute, so the preview agrees with the result.
bool QNxDirectSnapToBedComposer::CalcTransf(const UloRef<QNx3DPrinterDevice>& device, const ZOxFACE& face,
                                            WrgMatrix3d& matrix) {
  if (!device || !zox::is_PlanarFace(face)) return false;
  matrix = OntoBed(zox::plane_point(face), zox::plane_normal(face), device->GetBottomPlane());
  return true;
}

HWxResult QNxDirectSnapToBedComposer::Compute(QNxComputeContext*) {
  const UloRef<QNxGeometry3>&face = GetReferences()[0], &bed = GetReferences()[1];
  if (!face || !bed) return Fail(E_Gone, 139);
  return Drive(OntoBed(PointOf(face), DirectionOf(face), bed));
}
