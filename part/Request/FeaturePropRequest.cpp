#include "Request/FeaturePropRequest.h"

#include <algorithm>

#include "Request/SuppressReq.h"
#include "gz/GZxSceneDoc.h"
#include "qn/browser/QNxBrowserCollector.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxUnitUtil.h"
#include "yl/feature/FeatureEventUtil.h"

namespace {
constexpr HWxSource Fail{"FeaturePropRequest"};
constexpr uint32_t kNoName = 0xE04B29B2, kNameTaken = 0xE04B29B7, kNoCondition = 0xE04B633D;

constexpr RequestFacts Named(const wchar_t* name, uint32_t identity) {
  return {{Fail}, name, identity, {kNoCondition, 181}};
}
}  // namespace

constinit const RequestFacts KVxFeaturePropRequest::facts = Named(L"FeatureProperties", 0x604B5D27);
constinit const RequestFacts KVxExtrudeFeaturePropRequest::facts = Named(L"ExtrudeFeatureProperties", 0x604B5D2A);
constinit const RequestFacts KVxHoleFeaturePropRequest::facts = Named(L"HoleFeatureProperties", 0x604B5D29);
constinit const RequestFacts KVxSketchFeaturePropRequest::facts = Named(L"SketchFeatureProperties", 0x604B5D43);

KVxFeaturePropRequest::KVxFeaturePropRequest(const UloRef<QNxNode>& node, SuppressStatus status,
                                             const std::wstring& name, bool validateName,
                                             const UloRef<QNxReal>& parameter, const std::wstring& rightHandSide,
                                             Condition condition)
    : node_(node),
      status_(status),
      name_(name),
      validateName_(validateName),
      parameter_(parameter),
      rightHandSide_(rightHandSide),
      condition_(condition) {}

void KVxFeaturePropRequest::Inputs(YLxLine& line) {
  line(L"FP_Feature", node_);
  line(L"FP_Supress", status_, static_cast<SuppressStatus>(eSuppressed | eConditionallySuppressed),
       "0 computed, 1 suppressed, 2 suppressed while the condition holds");
  line.Later(L"FP_FeatureName", name_);
  line.Later(L"FP_ValidateFeatureName", validateName_);
  line.CountsIf(validateName_, {L"FP_FeatureName"}, L"FP_ValidateFeatureName true");
  line.Later(L"FP_ConditionalSuppressParameter", parameter_);
  if (!line.IsReading() || line.Has(L"FP_ConditionalSuppressCondition")) {
    line(L"FP_ConditionalSuppressCondition", condition_, QNxConditionalSuppressInfo::E_Greater,
         "0 less, 1 less or equal, 2 equal, 3 not equal, 4 greater or equal, 5 greater");
  }
  line.Later(L"FP_ConditionalSuppressRHS", rightHandSide_);
}

HWxResult KVxFeaturePropRequest::_PreExecute(GZxSceneDoc* document) {
  HWX_TRY(NamedRequest::_PreExecute(document));
  return FeatureEventUtil::FireXLayerPreEntityEvent(node_, FeatureEventUtil::E_Edit);
}

HWxResult KVxFeaturePropRequest::_Execute(GZxSceneDoc* document) {
  if (!node_) return Facts().Fail(Facts().noInput, 0);
  HWX_TRY(Rename());
  const QNxNodeSet nodes = QNxConditionalSuppressInfo::GetSuppressedTogether(node_);
  if (nodes.IsEmpty()) return {};

  const bool suppresses = status_ & eSuppressed, hasCondition = status_ & eConditionallySuppressed;
  const bool hadCondition = !!QNxConditionalSuppressInfo::Of(node_);
  if (suppresses || !hasCondition) QNxConditionalSuppressInfo::Attach(node_, nullptr);
  const auto isOn = [](const UloRef<QNxNode>& node) { return node->IsUnsuppressed(); };
  if (suppresses && (hadCondition || std::ranges::any_of(nodes, isOn))) return SwitchFeatures(nodes, true);
  if (hasCondition) return SetCondition(document);
  const bool mayBeOff = hadCondition || !std::ranges::all_of(nodes, isOn);
  return !suppresses && mayBeOff ? SwitchFeatures(nodes, false) : HWxResult();
}

HWxResult KVxFeaturePropRequest::Rename() {
  if (!validateName_) return {};
  if (name_.empty()) return Fail(kNoName, 198);
  if (name_ == node_->GetBrowserLabel()) return {};
  if (QNxBrowserUtil::DoesBrowserLabelExist(node_->GetFragment(), name_)) return Fail(kNameTaken, 208);
  node_->SetBrowserLabel(name_);
  return {};
}

HWxResult KVxFeaturePropRequest::SetCondition(GZxSceneDoc* document) {
  if (!parameter_) return Fail(kNoCondition, 346);
  const UloRef<QNxFragment> fragment = node_->GetFragment();
  const QNxUnitComplex unit = parameter_->GetUnitType();
  UloRef<QNxConditionalSuppressInfo> info = QNxConditionalSuppressInfo::Of(node_);
  UloRef<QNxReal> value = info ? info->GetRHS() : nullptr;
  UloRef<QNxEquation> equation;
  const bool isSet =
      value && value->GetUnitType() == unit
          ? QNxUnitUtil::EditRealAndEqn(rightHandSide_, document->GetUnitMgr(), fragment, unit, value, equation)
          : QNxUnitUtil::CreateRealAndEqn(rightHandSide_, document->GetUnitMgr(), fragment, unit,
                                          fragment->GetDimensionName(), value, equation);
  if (!isSet || !YLxLine::IsUsable(value->GetValue())) return Fail(kNoCondition, 345);
  if (!info) {
    info = QNx::Make<QNxConditionalSuppressInfo>(fragment, parameter_, value);
    QNxConditionalSuppressInfo::Attach(node_, info);
  }
  info->SetParameter(parameter_);
  info->SetRHS(value);
  info->SetCondition(condition_);
  // The update suppresses them again as long as the condition holds.
  return SwitchFeatures(QNxConditionalSuppressInfo::GetSuppressedTogether(node_), false);
}

HWxResult AdaptivityRequest::ValidateInputs(GZxSceneDoc*) {
  return feature_ ? HWxResult() : Facts().Fail(Facts().noInput, 0);
}

void KVxExtrudeFeaturePropRequest::Inputs(YLxLine& line) {
  line(L"EFP_Feature", feature_);
  line(L"EFP_AdaptSketch", sketch_);
  line(L"EFP_AdaptParam", parameter_);
  line(L"EFP_AdaptTermination", termination_);
}

HWxResult KVxExtrudeFeaturePropRequest::_Execute(GZxSceneDoc*) {
  feature_->SetAdaptiveSketch(sketch_);
  feature_->EnableAdaptive(parameter_);
  const HWxGUID& made = feature_->GetTemplateGUID();
  if (made != QNxExtrusion::g_guid && made != DYxCut::g_guid) return {};
  for (const size_t termination : {8, 11}) {
    if (const auto state = feature_->State<QNxGeometry3>(termination)) state->SetAdaptive(termination_);
  }
  return {};
}

void KVxHoleFeaturePropRequest::Inputs(YLxLine& line) {
  line(L"HFP_Feature", feature_);
  line(L"HFP_AdaptSketch", sketch_);
  line(L"HFP_AdaptDepth", depth_);
  line(L"HFP_AdaptNomDiam", diameter_);
  line(L"HFP_AdaptCBoreDiam", boreDiameter_);
  line(L"HFP_AdaptCBoreDepth", boreDepth_);
}

HWxResult KVxHoleFeaturePropRequest::_Execute(GZxSceneDoc*) {
  feature_->EnableAdaptive(sketch_ || depth_ || diameter_ || boreDiameter_ || boreDepth_);
  feature_->SetAdaptiveSketch(sketch_);
  const std::pair<size_t, int> parameters[] = {{2, depth_}, {1, diameter_}, {3, boreDiameter_}, {4, boreDepth_}};
  for (const auto& [position, adaptive] : parameters) {
    if (const auto parameter = feature_->State<QNxScalar>(position)) parameter->SetAdaptiveParameter(adaptive);
  }
  return {};
}

void KVxSketchFeaturePropRequest::Inputs(YLxLine& line) {
  line(L"SFP_Feature", feature_);
  line(L"SFP_AdaptSketch", sketch_);
}

HWxResult KVxSketchFeaturePropRequest::_Execute(GZxSceneDoc*) {
  feature_->EnableAdaptive(sketch_);
  feature_->SetAdaptiveSketch(sketch_);
  const auto group = feature_->FindAttribute<QNxBrowserCollectorChildAttribute>();
  if (group && group->GetParent()) group->GetParent()->EnableAdaptive(sketch_);
  return {};
}
