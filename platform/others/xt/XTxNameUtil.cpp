#include "others/xt/XTxNameUtil.h"

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxIFxPart.h"
#include "zo/Bodies.h"
#include "zo/BodyRecord.h"
#include "zo/UloKernelEntityWrapper.h"

namespace {
XTxNameUtil::FeatureIds IdOf(const UloRef<QNxFeature>& feature) {
  if (!feature) return {};
  return {feature->GetNodeId()};
}
}  // namespace

UloRef<QNxBody> XTxNameUtil::BodyOf(const ZOxENTITY& entity) {
  const UloRef<UloKernelEntityWrapper> wrapper = entity.Record() ? entity.Record()->Wrapper() : nullptr;
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(wrapper);
  auto* parts = FindInterface<IFxPart>(Ulo::InterfaceSet(wrapper), HWxGuidForIFxPart());
  if (!document || !parts) return {};
  for (const UloRef<QNxPart>& part :
       {parts->GetPart(), parts->GetFlatPatternPart(), UloRef<QNxPart>(document->GetPrimaryDesignUnit())}) {
    const UloRef<QNxBody> body(part ? part->GetFragment()->GetNode(wrapper->BodyId()) : nullptr);
    if (body && body->GetWrapper() == wrapper) return body;
  }
  return {};
}

// The pieces of a face that was split lead back to the whole one, which only earlier shapes still have.
XTxNameUtil::FeatureIds XTxNameUtil::GetOwnerFeature(const ZOxFACE& face) {
  const UloRef<QNxBody> body = BodyOf(face);
  if (!body || !face) return {};
  zox::EntityId whole = face.Id();
  while (const zox::EntityId origin = face.Topology()->Origin(whole)) whole = origin;
  const auto has = [whole](const zox::TopologyPtr& shape) {
    return shape && shape->Find(zox::EntityKind::Face, whole) != zox::kNoIndex;
  };
  for (const UloRef<QNxFeature>& feature : body->GetChangers()) {
    if (has(body->After(feature))) return has(body->Before(feature)) ? FeatureIds() : IdOf(feature);
  }
  return {};
}

XTxNameUtil::FeatureIds XTxNameUtil::GetLastFeatureActingOnFace(const ZOxFACE& face) {
  const UloRef<QNxBody> body = BodyOf(face);
  return body ? IdOf(body->FindMaker(zox::EntityKind::Face, face.Id())) : FeatureIds();
}

bool XTxNameUtil::IsVertexChamferFace(const ZOxFACE& face) {
  return zox::get_mark(face, zox::Mark::Chamfer, L"Vertex");
}

bool XTxNameUtil::IsDeleteFaceOpenSolid(const ZOxBODY& body) {
  const UloRef<QNxBody> node = body && !body.Topology()->IsSolid() ? BodyOf(body) : nullptr;
  return node && node->GetType() == OWx::eSolid;
}
