#include "Request/Thread/ThreadRequest.h"

#include <cmath>

#include "gz/GZxSceneDoc.h"

namespace {
constexpr HWxSource Fail{"Request/ThreadRequest"};
constexpr uint32_t kIncomplete = 0xE04B6347, kNoPart = 0xE04B6348, kCannotRead = 0xE04B6349, kCannotEdit = 0xE04B634A;

HWxResult CheckPicks(const ThreadData& data) {
  return data.HasFaces() && data.HasStart() ? HWxResult() : Fail(kIncomplete, 12);
}

// Lines may bring a thread that no table has.
bool HasThread(const ThreadData& data) {
  const XTxThreadInfo* thread = data.GetThreadInfo();
  return thread && thread->pitch > 0 && std::isfinite(thread->pitch) && std::isfinite(thread->diameter);
}
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxThread::g_guid};
const RequestFacts RQxThreadCreateRequest::facts{kFamily,     L"Create Thread", 0x604B621D,
                                                 kIncomplete, kNoPart,          kIncomplete};
const RequestFacts RQxThreadEditRequest::facts{kFamily, L"Edit Thread", 0x604B621F, kCannotEdit, kNoPart, kCannotEdit};
const RequestFacts RQxThreadQueryRequest::facts{kFamily, L"Query Thread", 0x604B621E, kCannotRead};

HWxResult RQxThreadCreateRequest::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(FeatureCreateRequest::ValidateInputs(document));
  if (!HasThread(*data_)) return Fail(kIncomplete, 36);
  return CheckPicks(*data_);
}

HWxResult RQxThreadEditRequest::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(FeatureEditRequest::ValidateInputs(document));
  if (!HasThread(*data_)) return Fail(kCannotEdit, 42);
  return CheckPicks(*data_);
}

HWxResult RQxThreadEditRequest::_PreExecute(GZxSceneDoc* document) {
  HWX_TRY(FeatureEditRequest::_PreExecute(document));
  if (YLxPartDeselUtil::GetEditScope()) before_ = YLxPartDeselUtil::GetCurrentThreadAttribs(feature_);
  return {};
}

HWxResult RQxThreadEditRequest::_PostExecute(GZxSceneDoc* document) {
  int row = -1;
  QNxDeselTable* table = YLxPartDeselUtil::GetTableInEditScope(document, &row);
  if (table) YLxPartDeselUtil::AutoCaptureThreadAttribs(feature_, table, row, before_);
  return FeatureEditRequest::_PostExecute(document);
}
