#pragma once

#include "afx/SmartPtr.h"
#include "yl/select/TQxSelection.h"

// Makes selections of one kind of objects, in documents of one type. One static object for each.
class OWxSelectionGenerator {
 public:
  using Function = SmartPtr<TQxSelection> (*)(const OWxPathedObject& object);

  OWxSelectionGenerator(int documentType, std::uint32_t objectKind, Function make);
  OWxSelectionGenerator(const OWxSelectionGenerator&) = delete;
  OWxSelectionGenerator& operator=(const OWxSelectionGenerator&) = delete;
  ~OWxSelectionGenerator();

  // Makes a selection of an object; null when nobody makes selections of its kind.
  static SmartPtr<TQxSelection> Select(int documentType, const OWxPathedObject& object);

 private:
  std::pair<int, std::uint32_t> key_;
};
