#include "Request/Delete/DeleteFaceRequest.h"

#include "gz/GZxSceneDoc.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/part/QNxPart.h"
#include "yl/YLxCommandCtx.h"
#include "yl/feature/FeatureEventUtil.h"
#include "zo/RemoveFaces.h"

namespace {
constexpr HWxSource Fail{"Request\\DeleteFaceReq"};
constexpr uint32_t kNotDeleted = 0xE04B5DFE;

UloRef<QNxFeature> EditedFeature(GZxSceneDoc* document) {
  YLxCommandCtx* context = document->GetSolidEditCtx(false);
  return IsOn(context) ? context->GetFeature() : nullptr;
}
}  // namespace

HWxResult KVxDeleteFaceRequest::ValidateInputs(GZxSceneDoc* document) {
  return IsOn(document->GetSolidEditCtx(true)) ? HWxResult() : Fail(kNotDeleted, 76);
}

HWxResult KVxDeleteFaceRequest::_PreExecute(GZxSceneDoc* document) {
  HWX_TRY(YLxChildRequest::_PreExecute(document));
  const UloRef<QNxFeature> feature = EditedFeature(document);
  return feature ? FeatureEventUtil::FireXLayerPreEntityEvent(feature, FeatureEventUtil::E_Edit) : HWxResult();
}

// The faces are those of the result. They go from the body that was brought in, and the result is made from it again.
HWxResult KVxDeleteFaceRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxFeature> feature = EditedFeature(document);
  if (!feature) return {};
  const UloRef<QNxBody> input = feature->State<QNxBody>(QNxBase::kInput), result = feature->GetOutputBody();
  const UloRef<QNxPart> part(feature->GetFragment()->GetContainer());
  if (!input || !result || !part) return Fail(kNotDeleted, 131);
  std::vector<ZOxFACE> faces;
  for (_GeomId& name : faces_) {
    if (name.IsPoint()) name.kind = static_cast<std::uint32_t>(zox::EntityKind::Face);
    ZOxENTITY face;
    HWX_TRY(SVxUtil::GetTranscriptMgr()->GetENTITY(name, {document->GetSolidEditCtx(false)->GetDCBody()}, face));
    faces.emplace_back(ZOxENTITY::Named(input->GetModelerBody(), zox::EntityKind::Face, face.Id()));
  }
  if (!zox::remove_faces(faces).IsOk()) return Fail(kNotDeleted, 138);
  result->SetModelerBody(ZOxBODY());
  feature->MarkEdited(true);
  return part->UpdateComponent(false, nullptr);
}
