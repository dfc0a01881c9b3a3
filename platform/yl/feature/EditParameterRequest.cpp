#include "yl/feature/EditParameterRequest.h"

#include "gz/GZxSceneDoc.h"
#include "qn/compute/QNxSpoiltNodes.h"
#include "qn/units/QNxUnitUtil.h"
#include "yl/feature/FeatureEventUtil.h"
#include "yl/feature/FeatureRequest.h"
#include "yl/feature/FeatureVerbs.h"
#include "yl/feature/RollUtil.h"

namespace {
constexpr HWxSource Fail{"yl\\EditParameterRequest"};
constexpr uint32_t kNoPart = 0xE04BF202, kUnknown = 0xE04BF2D0, kNoValue = 0xE04BF2D1, kCircular = 0xE04BF2D2;

HWxResult SetText(GZxSceneDoc* document, const UloRef<QNxReal>& parameter, const std::wstring& text) {
  const UloRef<QNxFragment> fragment = parameter->GetFragment();
  const QNxUnitComplex unit = parameter->GetUnitType();
  UloRef<QNxEquation> equation;
  if (QNxUnitUtil::EditRealAndEqn(text, document->GetUnitMgr(), fragment, unit, parameter, equation)) return {};
  double value = 0;
  const bool isCircular = QNxUnitUtil::EqnIsDouble(text, value, document->GetUnitMgr(), fragment, unit) &&
                          QNxUnitUtil::DependsOn(QNxUnitUtil::GetDrivingParameters(text, fragment), parameter);
  return Fail(isCircular ? kCircular : kNoValue, 27, parameter->GetName(), text);
}
}  // namespace

HWxResult RQxEditParameterRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxPart> part = FeatureFrame::PartOf(document);
  if (!part) return Fail(kNoPart, 33);
  const UloRef<QNxReal> parameter(part->GetFragment()->FindVariable(parameter_));
  if (!parameter || parameter->IsInternalParameter() || parameter->IsDerivedParameter()) {
    return Fail(kUnknown, 36, parameter_);
  }
  HWX_TRY(FeatureEventUtil::FireXLayerPreEntityEvent(parameter, FeatureEventUtil::E_Edit));
  RollUtil::ComputeWhatWaits(part);
  FeatureFrame::FamilyCapture family;
  family.Take(document, parameter);

  QNxSpoiltNodes spoilt(part);
  HWX_TRY(SetText(document, parameter, text_));
  (void)part->UpdateComponent(false, nullptr);
  (void)RollUtil::AtEnd(part);
  spoilt.TellAsWarnings();
  FeatureVerbs::RedrawPart(part);
  family.Write(document);
  return {};
}
