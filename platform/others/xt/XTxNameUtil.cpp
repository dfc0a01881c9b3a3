#include "others/xt/XTxNameUtil.h"

#include <algorithm>
#include <cmath>

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxFragment.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"

namespace {
XTxNameUtil::FeatureIds IdOf(const UloRef<QNxFeature>& feature) {
  if (!feature) return {};
  return {feature->GetNodeId()};
}

// How far a point is from the surface of a face, also beyond its borders where that is a plane or a cylinder.
double DistanceFrom(const ZOxFACE& face, const WrgPoint3d& point) {
  WrgPoint3d on = zox::average_point(face), centre;
  WrgVector3d along;
  if (zox::is_PlanarFace(face)) return std::abs((point - on).dot(zox::plane_normal(face)));
  if (zox::is_CylindricalFace(face) && zox::get_face_axis(face, centre, along)) {
    const auto fromAxis = [&](const WrgPoint3d& at) { return (at - centre).cross(along.normal()).length(); };
    return std::abs(fromAxis(point) - fromAxis(on));
  }
  double distance = 0;
  return zox::entity_point_distance(face, point, on, distance).IsOk() ? distance : 0;
}

// Whether a step moved or turned the face. Other steps only change its borders.
bool ActsOn(const UloRef<QNxFeature>& step, const UloRef<QNxBody>& body, zox::EntityName name) {
  const zox::TopologyPtr before = body->Before(step), after = body->After(step);
  if (!before || !after || before == after) return false;
  const auto faceOf = [name](const zox::TopologyPtr& shape) {
    return ZOxFACE(ZOxENTITY::Named(zox::make_body(shape), zox::EntityKind::Face, name));
  };
  const ZOxFACE old = faceOf(before), now = faceOf(after);
  if (!old || !now) return false;
  const auto isOff = [&](const ZOxEDGE& edge) {
    return DistanceFrom(old, zox::edge_mid_position(edge)) > zox::get_resabs();
  };
  return std::ranges::any_of(zox::get_all_edges(now), isOff);
}
}  // namespace

XTxNameUtil::FeatureIds XTxNameUtil::GetOwnerFeature(const ZOxFACE& face) {
  return IdOf(QNxFaceOrigin::Of(face).feature);
}

XTxNameUtil::FeatureIds XTxNameUtil::GetLastFeatureActingOnFace(const ZOxFACE& face) {
  const UloRef<QNxBody> body = QNxFaceOrigin::BodyOf(face);
  if (!body) return {};
  const UloRef<QNxFeature> maker = body->FindMaker(zox::EntityKind::Face, face.Name());
  const std::vector<UloRef<QNxFeature>>& steps = body->GetChangers();
  for (auto step = steps.rbegin(); step != steps.rend() && *step != maker; ++step) {
    if ((*step)->GetChronoId() < body->GetFragment()->PresentChronoId() && ActsOn(*step, body, face.Name())) {
      return IdOf(*step);
    }
  }
  return IdOf(maker);
}

bool XTxNameUtil::IsVertexChamferFace(const ZOxFACE& face) {
  return zox::get_mark(face, zox::Mark::Chamfer, L"Vertex");
}

bool XTxNameUtil::IsDeleteFaceOpenSolid(const ZOxBODY& body) {
  const UloRef<QNxBody> node = body && !body.Topology()->IsSolid() ? QNxFaceOrigin::BodyOf(body) : nullptr;
  return node && node->GetType() == OWx::eSolid;
}
