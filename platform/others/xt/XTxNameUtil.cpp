#include "others/xt/XTxNameUtil.h"

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/feature/QNxFeature.h"
#include "zo/entities/Bodies.h"

namespace {
XTxNameUtil::FeatureIds IdOf(const UloRef<QNxFeature>& feature) {
  if (!feature) return {};
  return {feature->GetNodeId()};
}
}  // namespace

XTxNameUtil::FeatureIds XTxNameUtil::GetOwnerFeature(const ZOxFACE& face) {
  return IdOf(QNxFaceOrigin::Of(face).feature);
}

XTxNameUtil::FeatureIds XTxNameUtil::GetLastFeatureActingOnFace(const ZOxFACE& face) {
  const UloRef<QNxBody> body = QNxFaceOrigin::BodyOf(face);
  return body ? IdOf(body->FindMaker(zox::EntityKind::Face, face.Name())) : FeatureIds();
}

bool XTxNameUtil::IsVertexChamferFace(const ZOxFACE& face) {
  return zox::get_mark(face, zox::Mark::Chamfer, L"Vertex");
}

bool XTxNameUtil::IsDeleteFaceOpenSolid(const ZOxBODY& body) {
  const UloRef<QNxBody> node = body && !body.Topology()->IsSolid() ? QNxFaceOrigin::BodyOf(body) : nullptr;
  return node && node->GetType() == OWx::eSolid;
}
