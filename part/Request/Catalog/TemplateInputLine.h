#pragma once

#include <set>
#include <string>

#include "qn/feature/QNxTemplateInputs.h"
#include "yl/YLxLine.h"

// Passes the author's settings for the inputs of a template into a line or out of it. Every input has keys of its own,
// named after its label and kind.
class TemplateInputLine {
 public:
  explicit TemplateInputLine(YLxLine& line) : line_(line) {}

  void Write(QNxTemplateInputItem& item);
  void Read(QNxTemplateInputItem& item, bool hasKinds);  // early lines only number the inputs

 private:
  void Begin(const QNxTemplateInputItem& item);
  std::wstring Next();
  template <class T>
  void Pass(T& value) {
    line_(Next().c_str(), value);
  }
  void PassInfo(QNxTemplateInputItem& item);
  void PassLimits(QNxInputNodeAttrInfo& info);

  YLxLine& line_;
  std::set<std::wstring> used_;
  std::wstring prefix_;
  int key_ = 0;
  int number_ = 0;  // of the input in an early line
  bool hasKinds_ = true;
};
