/*
 * Keeps sheet-metal styles, whose values are texts picked by index, and ties a part to its
 * thickness. A part's settings attribute refers to a rule style and a thickness parameter, and the
 * rule in turn refers to a material and an unfold style. The utilities at the end tell whether a
 * style is ready for the styles library, and carry the thickness text of a changed rule over to
 * the part that uses it.
 */
#include "others/dy/DYxSheetMetalStyles.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxUnitUtil.h"

ULO_REGISTER(DYxSheetMetalUnfoldStyle)
ULO_REGISTER(DYxSheetMetalRuleStyle)
ULO_REGISTER(DYxUserSettingsAttribute)
ULO_REGISTER(DYxSettingsConstraint)

namespace {
template <class Style>
Style* Make(UloSegment* segment, const std::wstring& name) {
  Style* style = Ulo::New<Style>(segment, name);
  if (style) style->SetCached(true);
  return style;
}
// Changes a copy and assigns it whole, so that the change passes through the field's own
// assignment. An index out of range throws at the call of at, before the field is touched.
void Replace(UloField<std::vector<std::wstring>>& values, std::size_t value, const std::wstring& text) {
  std::vector<std::wstring> changed = values;
  changed.at(value) = text;
  values = std::move(changed);
}
}  // namespace

DYxSheetMetalUnfoldStyle* DYxSheetMetalUnfoldStyle::CreateStyle(UloSegment* segment, const std::wstring& name, int) {
  return Make<DYxSheetMetalUnfoldStyle>(segment, name);
}
void DYxSheetMetalUnfoldStyle::SetValue(std::size_t value, const std::wstring& text) { Replace(values_, value, text); }
void DYxSheetMetalUnfoldStyle::CopyValues(const GZxStyle& source) {
  GZxStyle::CopyValues(source);
  // A source of another kind passes on just what the base class copies; the values here stay as
  // they were.
  if (const auto* style = dynamic_cast<const DYxSheetMetalUnfoldStyle*>(&source)) values_ = style->values_.Get();
}

DYxSheetMetalRuleStyle* DYxSheetMetalRuleStyle::CreateStyle(UloSegment* segment, const std::wstring& name, int) {
  return Make<DYxSheetMetalRuleStyle>(segment, name);
}
void DYxSheetMetalRuleStyle::SetValue(std::size_t value, const std::wstring& text) { Replace(values_, value, text); }
void DYxSheetMetalRuleStyle::CopyValues(const GZxStyle& source) {
  GZxStyle::CopyValues(source);
  if (const auto* style = dynamic_cast<const DYxSheetMetalRuleStyle*>(&source)) values_ = style->values_.Get();
}

DYxUserSettingsAttribute::DYxUserSettingsAttribute(const UloRef<QNxPart>& part, const UloRef<QNxReal>& thickness)
    : QNxValueAttribute(UloRef<QNxObject>(part), thickness, nullptr, nullptr, true, true) {
  // The constraint on the thickness is made together with the attribute. A null thickness is
  // allowed: no constraint is made then, and GetThickness returns false without writing its
  // argument.
  if (thickness) QNx::Make<DYxSettingsConstraint>(thickness->GetFragment(), thickness);
}

DYxSettingsConstraint::DYxSettingsConstraint(const UloRef<QNxFragment>& fragment, const UloRef<QNxReal>& thickness)
    : QNxDirectedConstraint(fragment, {thickness}) {}

bool DYxUserSettingsAttribute::GetThickness(double& thickness) const {
  if (!GetThicknessRef()) return false;
  thickness = GetThicknessRef()->GetValue();
  return true;
}

UloRef<DYxUserSettingsAttribute> DYxUtil::GetMetalBendSettings(const UloRef<QNxPart>& part) {
  return part ? part->FindAttribute<DYxUserSettingsAttribute>() : nullptr;
}

bool YLxSheetMetalStyleUtil::CanSaveToStylesLibrary(GZxSceneDoc*, const UloRef<GZxStyle>& style) {
  // A style that is not set does not stand in the way; one with edits does, since the rule refers
  // to it.
  const auto isSaved = [](const UloRef<GZxStyle>& used) { return !used || !used->IsEdited(); };
  if (const UloRef<DYxSheetMetalRuleStyle> rule(style); rule) {
    return isSaved(rule->GetMaterialStyle()) && isSaved(rule->GetUnfoldStyle());
  }
  const UloRef<DYxSheetMetalUnfoldStyle> unfold(style);
  // One empty value is enough to refuse an unfold style. For a style that is neither rule nor
  // unfold style the reference is null, the loop does not run and the answer is true.
  for (std::size_t i = 0; unfold && i < DYxSheetMetalUnfoldStyle::E_Count; ++i) {
    if (unfold->GetValue(i).empty()) return false;
  }
  return true;
}

void YLxSheetMetalStyleUtil::UpdateSheetMetalDefaults(GZxSceneDoc* document, const UloRef<GZxStyle>& style) {
  const UloRef<QNxPart> part(document->GetPrimaryDesignUnit());
  const auto settings = DYxUtil::GetMetalBendSettings(part);
  const UloRef<DYxSheetMetalRuleStyle> rule(style);
  // Goes on only if the part uses this very rule and has a thickness parameter to change. Settings
  // also imply a part, because the lookup gives null for a null one, so part can be used below.
  if (!settings || !rule || settings->GetSheetMetalRuleStyle() != rule || !settings->GetThicknessRef()) return;
  const QNxUnitContext units = document->GetUnitMgr();
  const std::wstring& text = rule->GetValue(DYxSheetMetalRuleStyle::E_Thickness);
  const auto length = QNxUnitComplex::Of(QNxUnitMeter().Dimension(), units.System());
  double thickness = 0;
  const bool isLength = QNxUnitUtil::EqnIsDouble(text, thickness, units, part->GetFragment(), length);
  // Written as a negation so that NaN is refused along with zero and negative values; the part
  // then keeps its thickness.
  if (!isLength || !(thickness > 0)) return;  // no sheet has that
  UloRef<QNxEquation> equation = settings->GetThicknessRef()->GetEquation();
  // The number served the check alone. The rule's text itself is passed on, so that an expression
  // is not reduced to its value.
  QNxUnitUtil::EditDistanceAndEqn(text, units, part->GetFragment(), settings->GetThicknessRef(), equation);
}
