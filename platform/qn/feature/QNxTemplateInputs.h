#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "hwx/HWxResult.h"
#include "qn/node/QNxAttributes.h"

class QNxReal;
class QNxUnitContext;

struct QNxTemplateArgRealRangeAttr {
  enum EqualityOperator : int { eUnlimited, eLess, eLessOrEqual };
};

// The author's words about an input of a catalog feature: the name under which it is asked for, the value it begins
// with, the question, and which values a parameter may get
class QNxInputNodeAttrInfo {
 public:
  enum ELimit : int { eNone, eRange, eList };
  using EqualityOperator = QNxTemplateArgRealRangeAttr::EqualityOperator;

  QNxInputNodeAttrInfo() = default;
  QNxInputNodeAttrInfo(std::wstring name, std::wstring value, std::wstring prompt)
      : name_(std::move(name)), value_(std::move(value)), prompt_(std::move(prompt)) {}

  const std::wstring& GetName() const { return name_; }
  const std::wstring& GetValue() const { return value_; }
  void SetValue(std::wstring value) { value_ = std::move(value); }
  const std::wstring& GetPrompt() const { return prompt_; }
  int GetLimit() const { return limit_; }
  void SetLimit(int limit) { limit_ = limit; }
  void SetMinMax(std::wstring least, int leastOperator, std::wstring most, int mostOperator);
  void SetDiscreteList(std::vector<std::wstring> values) { values_ = std::move(values); }
  const std::vector<std::wstring>& GetDiscreteList() const { return values_; }

  // Puts other names of parameters into the texts that are read as expressions.
  void Rename(const std::function<std::wstring(const std::wstring& text)>& renamed);
  // Whether the value of the parameter is one that it may have.
  bool Allows(const UloRef<QNxReal>& parameter, const QNxUnitContext& context) const;

  // Visits the limits, for a line.
  template <class V>
  void Limits(V visit) {
    visit(limit_);
    if (limit_ == eRange) {
      visit(least_);
      visit(leastOperator_);
      visit(most_);
      visit(mostOperator_);
    } else if (limit_ == eList) {
      visit(values_);
    }
  }
  template <class V>
  void Members(V visit) {
    visit(name_);
    visit(value_);
    visit(prompt_);
    visit(limit_);
    visit(least_);
    visit(leastOperator_);
    visit(most_);
    visit(mostOperator_);
    visit(values_);
  }

 private:
  std::wstring name_, value_, prompt_;
  int limit_ = eNone;
  std::wstring least_, most_;
  int leastOperator_ = 0, mostOperator_ = 0;
  std::vector<std::wstring> values_;
};

// An input of a template: a body, work geometry, a face or edge, or a parameter.
class QNxTemplateInputItem {
 public:
  static constexpr int kNoOrder = 0x7FFFFFFF;

  explicit QNxTemplateInputItem(std::wstring label = {}, const UloRef<QNxNode>& node = {})
      : label_(std::move(label)), node_(node) {}

  const std::wstring& GetLabel() const { return label_; }
  const UloRef<QNxNode>& Node() const { return node_; }  // null for a face or edge
  bool IsRefGeom2() const;                               // work geometry

  bool isAsked = false;  // for a value or a selection, in this order
  int order = kNoOrder;
  bool isRequired = false;  // else something suitable is taken when nothing is selected
  bool CanBeRequired() const;
  bool HasSettings() const { return isAsked || order != kNoOrder || isRequired || info; }
  std::optional<QNxInputNodeAttrInfo> info;
  void TakeSettings(const QNxTemplateInputItem& other);

  template <class V>
  void Members(V visit) {
    visit(label_);
    visit(isAsked);
    visit(order);
    visit(isRequired);
    visit(info);
  }

 private:
  std::wstring label_;
  UloRef<QNxNode> node_;
};

class QNxTemplateInputItemList : public std::vector<QNxTemplateInputItem> {
 public:
  // Sorts the inputs as the template has them, or as they are asked for: by their order, the others behind.
  void SortByIndex(bool asInTemplate);

 private:
  std::vector<std::wstring> labels_;  // in the order of the template
};

// Keeps with a template what its author says about its inputs.
class QNxTemplateInputsAttribute : public QNxValueAttribute<std::vector<QNxTemplateInputItem>> {
  QNX_VALUES(QNxTemplateInputsAttribute)
  const std::vector<QNxTemplateInputItem>& GetItems() const { return Get(); }
  const QNxTemplateInputItem* Find(const std::wstring& label) const;
};

// The settings of a punch: it has a number, a depth at which it is shown, and a sketch that stands for it in flat
// patterns.
struct QNxPunchSettings {
  bool isPunch = false;
  std::wstring id, depth;
  UloRef<QNxNode> sketch;
};
class QNxTemplatePunchAttribute : public QNxValueAttribute<std::wstring, std::wstring, UloRef<QNxNode>> {
  QNX_VALUES(QNxTemplatePunchAttribute)
  QNxPunchSettings GetSettings() const { return {true, Get<0>(), Get<1>(), Get<2>()}; }
};
