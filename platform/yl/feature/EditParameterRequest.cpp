/*
 * Gives one named parameter of a part a new expression. The request finds the parameter, refuses
 * internal and derived ones and lets listeners object before anything changes. It then sets the
 * text, recomputes the part and writes the part family's table, for which the old value was noted
 * beforehand. A text that can't be set ends the request with an error.
 */
#include "yl/feature/EditParameterRequest.h"

#include <algorithm>
#include <cmath>

#include "gz/GZxSceneDoc.h"
#include "qn/compute/QNxSpoiltNodes.h"
#include "qn/feature/QNxPattern.h"
#include "qn/part/QNxDerived.h"
#include "qn/units/QNxUnitUtil.h"
#include "yl/feature/FeatureEventUtil.h"
#include "yl/feature/FeatureRequest.h"
#include "yl/feature/FeatureVerbs.h"
#include "yl/feature/OwnTemplate.h"
#include "yl/feature/RollUtil.h"

namespace {
constexpr HWxSource Fail{"yl\\EditParameterRequest"};
constexpr uint32_t kNoPart = 0xE04BF202, kUnknown = 0xE04BF2D0, kNoValue = 0xE04BF2D1, kCircular = 0xE04BF2D2,
                   kNoCount = 0xE04BF2D3, kFollows = 0xE04BF2D4, kFollowsSource = 0xE04BF2D5, kAssembly = 0xE04BF2D6;

// A parameter that a pattern uses without a unit tells how many members there are.
bool IsCount(const UloRef<QNxReal>& parameter) {
  const auto isPattern = [](const UloRef<QNxNode>& user) { return !!UloRef<QNxPattern>(user); };
  return parameter->GetUnitType().Dimension().IsNone() && std::ranges::any_of(parameter->Users(), isPattern);
}

HWxResult SetText(GZxSceneDoc* document, const UloRef<QNxReal>& parameter, const std::wstring& text) {
  const UloRef<QNxFragment> fragment = parameter->GetFragment();
  const QNxUnitComplex unit = parameter->GetUnitType();
  UloRef<QNxEquation> equation;
  if (QNxUnitUtil::EditRealAndEqn(text, document->GetUnitMgr(), fragment, unit, parameter, equation)) {
    // EditRealAndEqn has set the text by now, so this is the new value. For a count, 2.5 is
    // refused, while 3.0000000001 passes as 3, being less than 1e-9 away.
    const bool isWhole = std::abs(parameter->GetValue() - std::round(parameter->GetValue())) < 1e-9;
    return isWhole || !IsCount(parameter) ? HWxResult() : Fail(kNoCount, 30, parameter->GetName(), text);
  }
  double value = 0;
  // The edit has failed already; this only picks the message. Setting d1 to "d2 + 1 mm" while d2
  // depends on d1 gives kCircular, and a text that can't be evaluated gives kNoValue.
  const bool isCircular = QNxUnitUtil::EqnIsDouble(text, value, document->GetUnitMgr(), fragment, unit) &&
                          QNxUnitUtil::DependsOn(QNxUnitUtil::GetDrivingParameters(text, fragment), parameter);
  return Fail(isCircular ? kCircular : kNoValue, 27, parameter->GetName(), text);
}
}  // namespace

HWxResult RQxEditParameterRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxPart> part = FeatureFrame::PartOf(document);
  if (!part) return Fail(document ? kAssembly : kNoPart, 33);
  const UloRef<QNxReal> parameter(part->GetFragment()->FindVariable(parameter_));
  if (!parameter || parameter->IsInternalParameter()) return Fail(kUnknown, 36, parameter_);
  if (parameter->IsDerivedParameter()) {
    const bool hasSource = !!parameter->FindAttribute<QNxDerivedFromAttribute>();
    return Fail(hasSource ? kFollowsSource : kFollows, 37, parameter_);
  }
  HWX_TRY(FeatureEventUtil::FireXLayerPreEntityEvent(parameter, FeatureEventUtil::E_Edit));
  RollUtil::ComputeWhatWaits(part);
  FeatureFrame::FamilyCapture family;
  // Must come before SetText, or the new value would be taken for the old one.
  family.Take(document, parameter);

  QNxSpoiltNodes spoilt(part);
  HWX_TRY(SetText(document, parameter, text_));
  HWX_TRY(KeepInTemplate(document, parameter, text_));
  (void)part->UpdateComponent(false, nullptr);
  (void)RollUtil::AtEnd(part);
  spoilt.TellAsWarnings();
  FeatureVerbs::RedrawPart(part);
  family.Write(document);
  return {};
}
