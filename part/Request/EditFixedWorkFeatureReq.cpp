/*
 * Moves a work axis, plane or point to a given place. The shared _Execute frees the geometry from
 * its constraints, lets the derived class place it and then sets whether it is grounded. Each
 * derived class supplies its own keys through Placement and its own geometry through Place. Place
 * answers false for directions that define nothing, which fails the request.
 */
#include "Request/EditFixedWorkFeatureReq.h"

#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxPart.h"
#include "yl/feature/RQxWorkGeomUtil.h"

namespace {
// The first place stands for what can't be freed or placed, the second for a component that holds no work features.
constexpr RequestFacts Facts(const wchar_t* name, uint32_t identity, uint32_t error, int notFreed, int noComponent) {
  return {{HWxSource{"EditFixedWorkFeatureReq"}}, name, identity, {error, notFreed}, {error, noComponent}};
}

void Vector(YLxLine& line, const wchar_t* key, WrgVector3d& vector) {
  // Passes the vector as the point it reaches from the origin: (0, 0, 1) goes through as the point
  // (0, 0, 1). Writing it back afterwards matters for reading and changes nothing otherwise.
  WrgPoint3d end = WrgPoint3d() + vector;
  line(key, end);
  vector = end.asVector();
}
}  // namespace

// The leading colons are needed: in the initialiser of a static member, a plain Facts would find
// the member function of that name. With constinit the facts are ready before any code runs at
// start-up.
constinit const RequestFacts RQxEditFixedWorkAxisRequest::facts =
    ::Facts(L"Edit Fixed Work Axis", 0x604B624A, 0xE04B3538, 249, 272);
constinit const RequestFacts RQxEditFixedWorkPlaneRequest::facts =
    ::Facts(L"Edit Fixed Work Plane", 0x604B6249, 0xE04B3536, 79, 103);
constinit const RequestFacts RQxEditFixedWorkPointRequest::facts =
    ::Facts(L"Edit Fixed Work Point", 0x604B624B, 0xE04B353A, 433, 457);

void EditFixedWorkFeatureRequest::Inputs(YLxLine& line) {
  line(L"Component", component_);
  Placement(line);
  line(L"Update Component", update_);
}

HWxResult EditFixedWorkFeatureRequest::_Execute(GZxSceneDoc*) {
  const UloRef<QNxGeometry3> geometry = GetGeometry();
  const bool inAssembly = !!UloRef<QNxAssembly>(component_);
  // Asked before anything changes, since the answer decides both whether constraints must be
  // removed and how grounding is set at the end.
  const bool wasFixed = RQxWorkGeomUtil::IsFixedWorkFeature(geometry, inAssembly);
  // The part is measured from its origin, and a coordinate system places its planes itself.
  const bool isKept = geometry && geometry->IsBaseOrUCSGeometry();
  if (isKept || (!wasFixed && !RQxWorkGeomUtil::DisconnectDirectConstraints(geometry, component_))) {
    return Facts().Fail(Facts().noInput, 0);
  }
  geometry->SetHealthy();
  if (!Place()) return Facts().Fail(Facts().noInput, 0);
  geometry->MarkEdited(true);
  if (!inAssembly && !UloRef<QNxPart>(component_)) return Facts().Fail(Facts().noPart, 0);
  // In a part the geometry always ends up grounded. In an assembly it is set to not grounded if it
  // was not fixed before, and keeps its setting if it was.
  if (!inAssembly || !wasFixed) geometry->SetGrounded(!inAssembly);
  // Without an update the request succeeds as soon as the geometry is placed.
  return update_ ? component_->UpdateComponent(false, nullptr) : HWxResult();
}

void RQxEditFixedWorkAxisRequest::Placement(YLxLine& line) {
  line(L"Axis", axis_);
  line(L"Origin", origin_);
  Vector(line, L"Direction", direction_);
}

bool RQxEditFixedWorkAxisRequest::Place() {
  // A direction of zero length has no normal and can't orient an axis. It is tested before the
  // origin is set, so a refused axis is not half moved.
  if (direction_.normal() == WrgVector3d()) return false;
  axis_->SetRootPosition(origin_);
  axis_->SetDirection(direction_);
  return true;
}

void RQxEditFixedWorkPlaneRequest::Placement(YLxLine& line) {
  line(L"Plane", plane_);
  line(L"Origin", origin_);
  Vector(line, L"Xaxis", x_);
  Vector(line, L"Yaxis", y_);
}

bool RQxEditFixedWorkPlaneRequest::Place() {
  // Parallel or zero axes span no plane: (1, 0, 0) and (2, 0, 0) have the cross product (0, 0, 0)
  // and are refused. The axes need not be at right angles to pass.
  if (x_.cross(y_).normal() == WrgVector3d()) return false;
  plane_->SetPlane(WrgPlane(origin_, x_, y_));
  return true;
}

void RQxEditFixedWorkPointRequest::Placement(YLxLine& line) {
  line(L"Point", point_);
  line(L"Origin", origin_);
}

bool RQxEditFixedWorkPointRequest::Place() {
  // Any position will do for a point, so there is nothing to refuse.
  point_->SetPoint(origin_);
  return true;
}
