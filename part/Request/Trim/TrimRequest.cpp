/*
 * Validates and executes the requests that create and edit a trim. Validation runs the base class
 * first and then asks TrimData whether a tool, a body and something to remove are all there.
 * Execution leaves the work to the base class and passes its result through Done, which may
 * exchange the failure for one of the trim.
 */
#include "Request/Trim/TrimRequest.h"

namespace {
constexpr HWxSource Fail{"Request/TrimReq"};
constexpr uint32_t kCannotTrim = 0xE04B63C2, kNoPart = 0xE04B63C3, kCannotRead = 0xE04B63C4, kCannotEdit = 0xE04B63C5;

// A path that can't be made is a failure of the trim.
HWxResult Done(const TrimData& data, HWxResult result, uint32_t code) {
  // A path request should have become a path by now, so a wire tool still without one points to
  // the path as the cause.
  const bool lacksPath = data.GetCuttingToolType() == TrimData::E_WireSet && !data.GetPath();
  // Success and failures with another cause go through unchanged.
  return result.IsOk() || !lacksPath ? result : Fail(code, 11);
}
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxTrim::g_guid};
const RequestFacts RQxTrimCreateRequest::facts{kFamily,     L"Create Trim", 0x604B6283,
                                               kCannotTrim, kCannotTrim,    kCannotTrim};
const RequestFacts RQxTrimEditRequest::facts{kFamily, L"Edit Trim", 0x604B6285, kCannotEdit, kNoPart, kCannotEdit};
const RequestFacts RQxTrimReadRequest::facts{kFamily, L"Query Trim", 0x604B6284, kCannotRead};

HWxResult RQxTrimCreateRequest::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(FeatureCreateRequest::ValidateInputs(document));
  if (!data_->GetFragment()) return Fail(kNoPart, 36);
  return data_->IsValidData() ? HWxResult() : Fail(kCannotTrim, 37);
}

HWxResult RQxTrimEditRequest::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(FeatureEditRequest::ValidateInputs(document));
  return data_->IsValidData() ? HWxResult() : Fail(kCannotEdit, 42);
}

HWxResult RQxTrimCreateRequest::_Execute(GZxSceneDoc* document) {
  // The data goes in by reference, so Done sees the path as it is after the base has run.
  return Done(*data_, FeatureCreateRequest::_Execute(document), kCannotTrim);
}

HWxResult RQxTrimEditRequest::_Execute(GZxSceneDoc* document) {
  return Done(*data_, FeatureEditRequest::_Execute(document), kCannotEdit);
}
