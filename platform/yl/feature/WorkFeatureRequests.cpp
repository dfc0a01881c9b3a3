/*
 * Makes work planes, axes and points in a part, either fixed or tied to other geometry. _Execute
 * settles the part, has the subclass's Make build the geometry, then marks, shows and registers it
 * and updates the part. Make hands its result over through Add and its parameter through
 * SetParameter, and _Execute goes on from these two. Requests that follow something also make a
 * relation object, which ties the new geometry to its plane, axis, face or points.
 */
#include "yl/feature/WorkFeatureRequests.h"

#include "gz/GZxSceneDoc.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/sketch/QNxWorkGeometry.h"
#include "qn/units/QNxReal.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/FeatureVerbs.h"
#include "yl/feature/RollUtil.h"
#include "yl/feature/YLxWorkFeature.h"

namespace {
constexpr HWxSource Fail{"yl\\WorkFeatureRequests"};
constexpr std::uint32_t kNoPart = 0xE04BF202, kNothing = 0xE04BF280;

// The line holds a direction as the point it reaches from the origin, so X Axis reads 1,0,0. The
// vector is set again from that point, which brings in the value that was read.
void PassVector(YLxLine& line, const wchar_t* key, WrgVector3d& vector) {
  WrgPoint3d end = WrgPoint3d() + vector;
  line(key, end);
  vector = end.asVector();
}
}  // namespace

HWxStringResource WorkFeatureRequest::GetRequestIdentity() const { return HWxStringResource(0x604BF231); }

HWxResult WorkFeatureRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  // Set before the line is read, because Inputs passes the part along when it looks up planes and
  // axes.
  part_ = UloRef<QNxPart>(document ? document->GetDesignUnit() : nullptr);
  return YLxChildRequest::InitFromTranscript(document, line);
}

HWxResult WorkFeatureRequest::_Execute(GZxSceneDoc* document) {
  part_ = QNxFormInWork::Choose(part_);
  if (!part_) return Fail(kNoPart, 42);
  // Comes before Make, which reads planes and bodies of the part.
  RollUtil::ComputeWhatWaits(part_);
  HWX_TRY(Make(document, part_->GetFragment()));
  if (const UloRef<QNxPlane> plane(made_); plane) plane->MarkAsWorkPlane(true, nullptr);
  if (const UloRef<QNxLine3> axis(made_); axis) axis->MarkAsWorkAxis(true, nullptr);
  if (const UloRef<QNxPoint3> point(made_); point) point->MarkAsWorkPoint(true, nullptr);
  // A Make that succeeds has called Add, so there is geometry here.
  made_->SetAutoResizable(true);
  // Asked only after Make, which has by then tied the geometry to what it follows. Only geometry
  // without inputs is grounded.
  made_->SetGrounded(made_->Inputs().empty());
  part_->MakeBrowserVisible(made_, nullptr, nullptr, QNxBrowserUtil::eAfter);
  YLxRequestUtil::RegisterRefs({made_, parameter_});
  return RollUtil::UpdateToEnd(part_);
}

HWxResult WorkFeatureRequest::SetParameter(GZxSceneDoc* document, const std::wstring& text, bool isAngle,
                                           UloRef<QNxReal>& parameter) {
  const UloRef<QNxFragment> fragment = part_->GetFragment();
  HWX_TRY(isAngle ? FeatureVerbs::SetParameter(document, fragment, text, QNxUnitRadian(), parameter)
                  : FeatureVerbs::SetParameter(document, fragment, text, QNxUnitMeter(), parameter));
  // Kept for _Execute, which registers it together with the geometry.
  parameter_ = parameter;
  return {};
}

void FixedPlaneReq::Inputs(YLxLine& line) {
  line(L"Origin", origin_);
  PassVector(line, L"X Axis", x_);
  PassVector(line, L"Y Axis", y_);
}

HWxResult FixedPlaneReq::Make(GZxSceneDoc*, const UloRef<QNxFragment>&) {
  // Parallel axes or one without length give no normal, and the request fails.
  const WrgVector3d x = x_.normal(), normal = x_.cross(y_).normal();
  if (normal == WrgVector3d()) return Fail(kNothing, 72);
  // People write directions, of any length; a frame has to come back as it is.
  constexpr double kSame = 1e-9;
  // Y is squared up against X within the same plane. X 2,0,0 and Y 1,1,0 have the normal 0,0,1 and
  // become 1,0,0 and 0,1,0.
  const WrgVector3d y = normal.cross(x);
  // Axes that already fit to within 1e-9 are used untouched, so rounding can't shift them.
  const bool isFrame = (x - x_).length() < kSame && (y - y_).length() < kSame;
  Add<QNxPlane>(isFrame ? WrgPlane(origin_, x_, y_) : WrgPlane(origin_, x, y));
  return {};
}

void PlaneOffsetPlaneReq::Inputs(YLxLine& line) {
  YLxWorkFeature::Pass(line, L"Plane", part_, plane_);
  line(L"Offset", offset_);
}

HWxResult PlaneOffsetPlaneReq::Make(GZxSceneDoc* document, const UloRef<QNxFragment>& fragment) {
  if (!plane_) return Fail(kNothing, 83);
  UloRef<QNxReal> offset;
  HWX_TRY(SetParameter(document, offset_, false, offset));
  // The new plane starts on the given one. The distance is held by the relation and its parameter,
  // not by this start.
  QNx::Make<QNxPlaneOffsetPlane>(fragment, plane_, offset, Add<QNxPlane>(plane_->GetPlane()));
  return {};
}

void AnglePlaneReq::Inputs(YLxLine& line) {
  YLxWorkFeature::Pass(line, L"Axis", part_, axis_);
  YLxWorkFeature::Pass(line, L"Plane", part_, plane_);
  line(L"Angle", angle_);
}

HWxResult AnglePlaneReq::Make(GZxSceneDoc* document, const UloRef<QNxFragment>& fragment) {
  // Both are needed: the axis to turn about and the plane to measure the angle from.
  if (!plane_ || !axis_) return Fail(kNothing, 97);
  UloRef<QNxReal> angle;
  HWX_TRY(SetParameter(document, angle_, true, angle));
  QNx::Make<QNxPlaneAnglePlane>(fragment, axis_, plane_, angle, Add<QNxPlane>(plane_->GetPlane()));
  return {};
}

PlanarFacePlaneReq::PlanarFacePlaneReq(const UloRef<QNxPart>& part, const UloRef<QNxBody>&, const ZOxFACE& face,
                                       const std::wstring& offset)
    : YLxCGPlaneRequest(part), offset_(offset) {
  HWxResult named = SVxUtil::GetTranscriptMgr()->GetKernelEntityId(face, face_);
  // An id that couldn't be made is left empty, and the face then has to be found in Make.
  if (!named.IsOk()) face_ = {};
}

void PlanarFacePlaneReq::Inputs(YLxLine& line) {
  line(L"Face", face_);
  // A face given by a point lacks its kind, which the lookup in Make needs.
  if (face_.IsPoint()) face_.kind = static_cast<std::uint32_t>(zox::EntityKind::Face);
  line.Later(L"Offset", offset_);
}

HWxResult PlanarFacePlaneReq::Make(GZxSceneDoc* document, const UloRef<QNxFragment>& fragment) {
  std::vector<ZOxBODY> bodies;
  part_->GetModelerBodies(bodies);
  ZOxENTITY face;
  // The id is looked up among the bodies as they are now, before anything is made.
  HWX_TRY(SVxUtil::GetTranscriptMgr()->GetENTITY(face_, bodies, face));
  const UloRef<QNxBody> body = part_->GetBody(face);
  if (!body) return Fail(kNothing, 122);
  // Two planes are made: this one is tied to the face, and the one from Add lies at the offset
  // from it. Only the second is kept by the request, and so marked and shown.
  const auto onFace = QNx::Make<QNxPlane>(fragment, WrgPlane());
  QNx::Make<QNxFacePlaneId>(fragment, body, face, true, onFace, NamingVersion_LATEST());
  UloRef<QNxReal> offset;
  // Without an offset the plane still gets a parameter, of 0 mm, and lies on the face.
  HWX_TRY(SetParameter(document, offset_.empty() ? L"0 mm" : offset_, false, offset));
  QNx::Make<QNxPlaneOffsetPlane>(fragment, onFace, offset, Add<QNxPlane>(WrgPlane()));
  return {};
}

HWxResult PointsPlaneReq::Make(GZxSceneDoc*, const UloRef<QNxFragment>& fragment) {
  // The default plane is only a start; the relation ties it to the points.
  QNx::Make<QNxPointsGeometry>(fragment, points_, Add<QNxPlane>(WrgPlane()));
  return {};
}

HWxResult PointsAxisReq::Make(GZxSceneDoc*, const UloRef<QNxFragment>& fragment) {
  QNx::Make<QNxPointsGeometry>(fragment, points_, Add<QNxLine3>(nullptr));
  return {};
}

HWxResult FixedPointReq::Make(GZxSceneDoc*, const UloRef<QNxFragment>&) {
  // No relation is made, so nothing moves the point.
  Add<QNxPoint3>(position_);
  return {};
}
