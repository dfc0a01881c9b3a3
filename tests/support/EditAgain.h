#pragma once

#include <concepts>

#include "afx/SmartPtr.h"
#include "hwx/HWxResult.h"
#include "qn/feature/QNxFeature.h"

class KVxPartDoc;

// "OK" in the dialog of a feature without any change: its inputs are read, and the same go into an edit.
HWxResult EditAgain(KVxPartDoc* document, const UloRef<QNxFeature>& feature);
bool HasDialog(const UloRef<QNxFeature>& feature);  // of a kind that can be edited so

// Reads or edits a feature with the input model of its dialog. The classes take the two in one order or the other.
template <class Request, class Data>
SmartPtr<Request> RequestOn(Data* data, const UloRef<QNxFeature>& feature) {
  if constexpr (std::constructible_from<Request, Data*, UloRef<QNxFeature>>) return new Request(data, feature);
  else if constexpr (std::constructible_from<Request, UloRef<QNxFeature>, Data*>) return new Request(feature, data);
  else return new Request(data);
}
