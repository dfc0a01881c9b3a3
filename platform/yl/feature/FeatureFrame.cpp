#include "gz/GZxIFxDocument.h"
#include "gz/GZxSceneDoc.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxIFxPart.h"
#include "qn/part/QNxPart.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/YLxPartDeselUtil.h"
#include "yl/feature/FeatureEventUtil.h"
#include "yl/feature/FeatureRequest.h"
#include "yl/feature/RollUtil.h"

namespace FeatureFrame {
UloRef<QNxPart> PartOf(GZxSceneDoc* document) {
  auto* part = FindInterface<IFxPart>(GZx::InterfaceSet(document), HWxGuidForIFxPart());
  return part ? part->GetPart() : UloRef<QNxPart>();
}

HWxResult WriteLine(GZxSceneDoc* document, const wchar_t* name, const std::wstring& inputs) {
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  std::wstring line;
  HWX_TRY(transcript.BeginDocRequest(line, document));
  HWX_TRY(transcript.PutDocRequestName(line, name));
  line += inputs;
  HWX_TRY(transcript.EndDocRequest(line));
  return transcript.WriteLine(line);
}

// While the part is rolled back for an edit, updates stop before new features. A request that can't be computed is
// refused all the same, but not for what the edit itself has spoilt.
static void ComputeWhatWaits(const UloRef<QNxFragment>& fragment) {
  const HWxResultSuspendUserMessages quiet;
  if (fragment) (void)RollUtil::UpdateBehindRollPoint(UloRef<QNxPart>(fragment->GetContainer()));
}

static HWxResult ComputeNow(const UloRef<QNxFeature>& feature) {
  return feature ? RollUtil::UpdateBehindRollPoint(UloRef<QNxPart>(feature->GetFragment()->GetContainer()))
                 : HWxResult();
}

HWxResult BeforeCreate(const UloRef<QNxFragment>& fragment, uint32_t objectType) {
  ComputeWhatWaits(fragment);
  return FeatureEventUtil::FireXLayerPreEntityEvent(fragment, FeatureEventUtil::E_Create, objectType);
}

HWxResult BeforeEdit(const UloRef<QNxFeature>& feature) {
  if (feature) ComputeWhatWaits(feature->GetFragment());
  return FeatureEventUtil::FireXLayerPreEntityEvent(feature, FeatureEventUtil::E_Edit);
}

HWxResult AfterEdit(const UloRef<QNxFeature>& feature) { return ComputeNow(feature); }

HWxResult AfterCreate(GZxSceneDoc* document, const UloRef<QNxFeature>& feature) {
  HWX_TRY(ComputeNow(feature));
  if (YLxPartDeselUtil::GetEditScope()) {
    YLxPartDeselUtil::CreateNewExcludablePostExecute(document, feature->GetName(), L"Compute", L"Suppress");
  }
  return FeatureEventUtil::FireXLayerPostEntityEvent(feature, FeatureEventUtil::E_Create);
}
}  // namespace FeatureFrame
