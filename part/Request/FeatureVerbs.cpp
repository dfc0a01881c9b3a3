#include "Request/FeatureVerbs.h"

#include "hwx/HWxGuidForIFx.h"
#include "qn/IFxBodyManagerUtil.h"
#include "qn/IFxFeatExtLibUtil.h"
#include "qn/QNxBody.h"
#include "qn/QNxBrepId.h"
#include "qn/QNxFeature.h"
#include "qn/QNxMatched.h"
#include "qn/QNxPart.h"
#include "qn/QNxStateSets.h"
#include "tq/KVxBodyNode.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/IFxInterfaceSet.h"

namespace {
template <class Interface>
Interface* OfProcess(const HWxGUID& guid) {
  return Ulo::StaticInterfaceSet()->Find<Interface>(guid);
}
}  // namespace

namespace FeatureVerbs {
UloRef<QNxMatchedBody> NameBody(const UloRef<QNxFeature>& feature, const UloRef<QNxBody>& body) {
  UloRef<QNxFragment> fragment = feature->GetFragment();
  auto matched = QNx::Make<QNxMatchedBody>(fragment);
  QNx::Make<QNxKVBodyId>(fragment, body, matched, feature);
  matched->SetBody(body);
  return matched;
}

UloRef<QNxBodyStateSet> NameBodies(const UloRef<QNxFeature>& feature, const std::vector<UloRef<QNxBody>>& bodies) {
  UloRef<QNxFragment> fragment = feature->GetFragment();
  auto set = QNx::Make<QNxBodyStateSet>(fragment);
  set->SetBodies(bodies);
  auto collector = QNx::Make<QNxStateCollector>(fragment, set);
  for (const UloRef<QNxBody>& body : bodies) collector->Add(NameBody(feature, body));
  return set;
}

void Show(const std::vector<UloRef<QNxBody>>& bodies, bool visible) {
  for (const UloRef<QNxBody>& body : bodies) {
    if (auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body)) node->SetVisible(visible);
  }
}

void RedrawPart(const UloRef<QNxPart>& part) {
  constexpr uint32_t kBodiesChanged = 6;
  if (auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part)) node->Invalidate(false, kBodiesChanged);
}

void TellBodyManager(const UloRef<QNxFeature>& feature) {
  if (auto* manager = OfProcess<IFxBodyManagerUtil>(HWxGuidForIFxBodyManagerUtil())) manager->FeatureCreated(feature);
}

BodiesBeforeEdit::BodiesBeforeEdit(const UloRef<QNxFeature>& feature) : feature_(feature) {
  if (auto* kinds = OfProcess<IFxFeatExtLibUtil>(HWxGuidForIFxFeatExtLibUtil())) {
    kinds->InputBodies(feature, inputs_);
    kinds->OutputBodies(feature, outputs_);
  }
}

void BodiesBeforeEdit::TellBodyManager() const {
  if (auto* manager = OfProcess<IFxBodyManagerUtil>(HWxGuidForIFxBodyManagerUtil())) {
    manager->FeatureEdited(feature_, inputs_, outputs_);
  }
}
}  // namespace FeatureVerbs
