#include "Request/VarekFreeformRequest.h"

#include "others/xt/XTxFFColorUtil.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/feature/QNxBaseFeatUtil.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxFeatureStates.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/units/QNxValueState.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/FeatureVerbs.h"
#include "zo/entities/Bodies.h"

using namespace QNxFreeformState;

namespace {
constexpr HWxSource Fail{"Request/VarekFreeformRequest"};
constexpr uint32_t kCannotMake = 0xE04B2A21;
}  // namespace

HWxResult RQxVarekFreeformRequest::_Execute(GZxSceneDoc*) {
  part_ = QNxFormInWork::Choose(part_);
  if (!part_ || !body_) return Fail(kCannotMake, 101);
  if (UloRef<QNxMultiBody>(body_)) return Fail(kCannotMake, 102);
  const ZOxBODY source = body_->GetModelerBody();
  if (!source) return Fail(kCannotMake, 103);
  const ZOxPartition partition = zox::PartitionOfUloSegmented(part_.Segment());
  ZOxBODY copy;
  if (!zox::copy_body(source, copy, partition, true, true).IsOk()) return Fail(kCannotMake, 104);
  XTxFFColorUtil::CopyColors(source, copy);
  const UloRef<QNxTemplate> freeform = UloTemplateMgr::Get()->GetTemplate(QNxVarekFreeform::g_guid);
  if (!freeform) return Fail(kCannotMake, 105);

  const UloRef<QNxFragment> fragment = part_->GetFragment();
  const auto edited = QNx::Make<QNxBody>(fragment, ZOxBODY(), body_->GetType(), true, false, false);
  QNxBaseFeatUtil::BringIn(edited, copy);  // what its faces were made of may become another body
  const auto option = QNx::Make<QNxBool>(fragment, option_);
  feature_ = QNx::Make<QNxFeature>(fragment, freeform, -2);
  const auto inputs = QNx::Make<QNxVarekFreeformInputFeaturesState>(fragment);
  QNx::Make<QNxVarekFreeformInputFeaturesCollector>(fragment, inputs);
  feature_->SetState(kSource, FeatureVerbs::NameBody(feature_, body_));
  feature_->SetState(kEdited, edited);
  feature_->SetState(kOption, option);
  feature_->SetState(kInputFeatures, inputs);
  part_->MakeBrowserVisible(feature_, nullptr, nullptr, QNxBrowserUtil::eAfter);
  FeatureVerbs::TellBodyManager(feature_);
  QNxVarekFreeformInputFeaturesState::Features features;
  QNxVarekFreeformInputFeaturesCollector::FindInputFeatures(feature_, features);
  inputs->SetFeatures(features);

  if (!part_->UpdateComponent(false, nullptr).IsOk()) return Fail(kCannotMake, 111);
  YLxRequestUtil::RegisterRefs({feature_, edited});
  return {};
}
