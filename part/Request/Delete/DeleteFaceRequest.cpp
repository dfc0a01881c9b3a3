/*
 * Removes the named faces from the body of the feature that is edited as a solid. Each step looks
 * up the solid edit context anew and keeps no pointer to it, so the two later steps end with
 * success and no change when no feature is edited.
 */
#include "Request/Delete/DeleteFaceRequest.h"

#include "gz/GZxSceneDoc.h"
#include "qn/feature/QNxSolidEditUtil.h"
#include "qn/part/QNxPart.h"
#include "yl/YLxCommandCtx.h"
#include "yl/feature/FeatureEventUtil.h"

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

HWxResult KVxDeleteFaceRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxFeature> feature = EditedFeature(document);
  if (!feature) return {};
  std::vector<ZOxFACE> faces;
  for (_GeomId& name : faces_) {
    // The loop holds a reference, so a name of kind point becomes a face in the stored list too.
    if (name.IsPoint()) name.kind = static_cast<std::uint32_t>(zox::EntityKind::Face);
    ZOxENTITY face;
    HWX_TRY(SVxUtil::GetTranscriptMgr()->GetENTITY(name, {document->GetSolidEditCtx(false)->GetDCBody()}, face));
    faces.emplace_back(face);
  }
  // All names were resolved above, so one that can't be found ends the request before the body is
  // changed.
  if (!QNxSolidEditUtil::DeleteFaces(feature, faces).IsOk()) return Fail(kNotDeleted, 138);
  return document->GetSolidEditCtx(false)->GetPart()->UpdateComponent(false, nullptr);
}
