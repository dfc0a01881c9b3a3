#include "qn/feature/QNxTemplateInputs.h"

#include <algorithm>
#include <cmath>

#include "qn/node/QNxFragment.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxUnitUtil.h"

ULO_REGISTER(QNxTemplateInputsAttribute)
ULO_REGISTER(QNxTemplatePunchAttribute)

void QNxInputNodeAttrInfo::SetMinMax(std::wstring least, int leastOperator, std::wstring most, int mostOperator) {
  least_ = std::move(least);
  leastOperator_ = leastOperator;
  most_ = std::move(most);
  mostOperator_ = mostOperator;
}

void QNxInputNodeAttrInfo::Rename(const std::function<std::wstring(const std::wstring& text)>& renamed) {
  for (std::wstring* text : {&value_, &least_, &most_}) *text = renamed(*text);
  for (std::wstring& text : values_) text = renamed(text);
}

bool QNxInputNodeAttrInfo::Allows(const UloRef<QNxReal>& parameter, const QNxUnitContext& context) const {
  const double value = parameter->GetValue();
  // How far the value lies above the one in the text; none for a text that can't be read.
  const auto above = [&](const std::wstring& text) -> std::optional<double> {
    double other;
    const QNxUnitComplex& unit = parameter->GetUnitType();
    if (!QNxUnitUtil::EqnIsDouble(text, other, context, parameter->GetFragment(), unit)) return {};
    const double distance = value - other;
    return std::abs(distance) <= 1e-9 * std::max(1.0, std::abs(other)) ? 0.0 : distance;
  };
  const auto isWithin = [&](const std::wstring& text, int how, double sign) {
    if (how == QNxTemplateArgRealRangeAttr::eUnlimited || text.empty()) return true;
    const std::optional<double> distance = above(text);
    return distance && (*distance * sign > 0 || (*distance == 0 && how == QNxTemplateArgRealRangeAttr::eLessOrEqual));
  };
  if (limit_ == eRange) return isWithin(least_, leastOperator_, 1) && isWithin(most_, mostOperator_, -1);
  return limit_ != eList || std::ranges::any_of(values_, [&](const std::wstring& text) { return above(text) == 0.0; });
}

bool QNxTemplateInputItem::IsRefGeom2() const { return static_cast<bool>(UloRef<QNxGeometry3>(node_)); }

void QNxTemplateInputItem::TakeSettings(const QNxTemplateInputItem& other) {
  isAsked = other.isAsked;
  order = other.order;
  isRequired = other.isRequired;
  info = other.info;
}

bool QNxTemplateInputItem::CanBeRequired() const { return !UloRef<QNxReal>(node_); }

void QNxTemplateInputItemList::SortByIndex(bool asInTemplate) {
  if (labels_.size() != size()) {
    labels_.clear();
    for (const QNxTemplateInputItem& item : *this) labels_.push_back(item.GetLabel());
  }
  const auto place = [&](const QNxTemplateInputItem& item) {
    return asInTemplate ? std::ranges::find(labels_, item.GetLabel()) - labels_.begin() : item.order;
  };
  std::ranges::stable_sort(*this, {}, place);
}

const QNxTemplateInputItem* QNxTemplateInputsAttribute::Find(const std::wstring& label) const {
  const auto item = std::ranges::find(GetItems(), label, &QNxTemplateInputItem::GetLabel);
  return item == GetItems().end() ? nullptr : &*item;
}
