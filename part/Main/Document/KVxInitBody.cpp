/*
 * Turns a body of the modeler into the base feature of a part and fits the camera to it.
 * InitializeBaseBody makes an input body and picks a result body, ties both to a new feature as
 * its states, and only then fits the camera, fetches the body's browser node and registers what it
 * made. The camera functions work on their own: one finds the camera of a document, the other does
 * the arithmetic.
 */
#include <algorithm>

#include "Main/Document/KVxInit.h"
#include "Main/Document/KVxPartDoc.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/feature/QNxBaseFeatUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxTranslatorCreateIFOHelper.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxValueState.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSVxClientContext.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/CreateBodyUtil.h"
#include "yl/feature/FeatureVerbs.h"
#include "zo/entities/Bodies.h"

namespace {

constexpr uint32_t keepsNodeIds = 0x40;  // flag of the naming attribute

UloRef<QNxBody> MakeBody(const UloRef<QNxFragment>& fragment, bool tSpline, const ZOxBODY& body, bool independent,
                         bool result) {
  if (tSpline) return QNx::Make<QNxTSplineBody>(fragment, body, OWx::eSolid, independent, result, false);
  return QNx::Make<QNxBody>(fragment, body, OWx::eSolid, independent, result, false);
}

}  // namespace

UloRef<QNxFeature> KVxInit::InitializeBaseBody(KVxPartDoc* document, const ZOxBODY& body, const HWxGUID& templateId,
                                               bool newResultBody, QNxTranslatorCreateIFOHelper* ifoCreator,
                                               bool tSpline, bool markAsRMM, bool keepNodeIds, unsigned long nodeId) {
  // Measured on the caller's body, because input and result start round an empty ZOxBODY.
  const BBox box = zox::get_entity_box(body);
  const UloRef<QNxPart> part = document->GetPart();
  const UloRef<QNxFragment> fragment = part->GetFragment();
  const UloRef<QNxBody> input = MakeBody(fragment, tSpline, ZOxBODY(), !markAsRMM, false);
  QNxBaseFeatUtil::BringIn(input, body);
  const UloRef<QNxBody> result =
      newResultBody ? MakeBody(fragment, tSpline, ZOxBODY(), true, true) : part->GetStoredSolidBody();
  // Must come before the body node is fetched below, which copies the id back from result.
  if (keepNodeIds) fragment->ResetNodeId(result, static_cast<uint32_t>(nodeId));

  QNx::Make<QNxInt>(fragment, 0, true);
  auto feature = QNx::Make<QNxFeature>(fragment, UloTemplateMgr::Get(false)->GetTemplate(templateId, 0), -2);
  if (markAsRMM) Ulo::New<QNxRMMFeatureAttribute>(Ulo::SegmentOf(feature), feature);
  if (keepNodeIds) {
    // The template may already have given the feature this attribute; then the flag is added to it
    // and no second one is made.
    auto naming = feature->FindAttribute<QNxBaseFeatureNamingAttribute>();
    if (!naming) naming = Ulo::New<QNxBaseFeatureNamingAttribute>(Ulo::SegmentOf(feature), feature);
    naming->SetFlag(keepsNodeIds);
  }
  part->MakeBrowserVisible(feature, nullptr, nullptr, QNxBrowserUtil::eAfter);
  feature->SetState(QNxBase::kInput, input);
  feature->SetState(QNxBase::kResult, result);

  FitCamera(document, box);
  const UloRef<KVxBodyNode> node = CreateBodyUtil::GetBodyNode(part, result);
  if (keepNodeIds) node->SetNodeId(result->GetNodeId());

  // The result is registered only when it was made here; the stored solid body was already in the
  // part.
  std::vector<UloRef<UloIDed>> made{input, feature};
  if (newResultBody) made.push_back(result);
  YLxRequestUtil::RegisterRefs(made);
  FeatureVerbs::TellBodyManager(feature);
  if (ifoCreator) ifoCreator->AddBaseFeature(part, feature);
  return feature;
}

// Also true for a part without features, since all_of holds for an empty range.
bool KVxInit::FirstRMMFeature(KVxPartDoc* document) {
  return std::ranges::all_of(document->GetPart()->GetAllFeatures(), [](const UloRef<QNxFeature>& feature) {
    return !!feature->FindAttribute<QNxRMMFeatureAttribute>();
  });
}

// Has the camera look at a box, or at the origin when the box has no extent.
void KVxInit::FitCameraToBox(HQxWorldCamera* camera, const BBox& box) {
  const BBox seen = camera->ToCamera(box.IsEmpty() ? BBox(WrgPoint3d::kOrigin, WrgPoint3d::kOrigin) : box);
  const WrgVector3d extent = seen.Max() - seen.Min();
  // Leaves the box's own depth free before and behind it: z from -10 to -4 has extent 6 and gives
  // the range 2 to -16. The view is half as large again as the box, so 40 by 20 is seen in 60 by
  // 30.
  camera->SetDepthRange(seen.Max().z + extent.z, seen.Min().z - extent.z);
  camera->SetViewSize(1.5 * extent.x, 1.5 * extent.y);
}

// Does nothing when there is no client or the document has no graphics context.
void KVxInit::FitCamera(KVxPartDoc* document, const BBox& box) {
  auto* client = TQxSVxClientContext::Get();
  TQxGraphicsContext* graphics = client ? client->GetGraphicsContext(document) : nullptr;
  if (graphics) FitCameraToBox(graphics->GetCamera(), box);
}
