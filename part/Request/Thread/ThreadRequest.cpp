/*
 * Checks the inputs of a thread before it is created or edited, and carries an edit over into a
 * part family table. Both checks run the base class first, then the thread, then the picks, and
 * the first failure ends them. An edit also works in two steps around the change: _PreExecute
 * notes the thread's texts in before_, and _PostExecute hands them on with the changed feature.
 */
#include "Request/Thread/ThreadRequest.h"

#include <cmath>

#include "gz/GZxSceneDoc.h"
#include "hwx/HWxResultMessageParent.h"
#include "yl/feature/YLxThreadDataUtil.h"

namespace {
constexpr HWxSource Fail{"Request/ThreadRequest"};
constexpr uint32_t kIncomplete = 0xE04B6347, kNoPart = 0xE04B6348, kCannotRead = 0xE04B6349, kCannotEdit = 0xE04B634A,
                   kUnknown = 0xE04BF03D;

// Full length counts as a start, so a missing edge matters just for a shorter thread: faces
// without an edge pass when the thread is full length and give kIncomplete when it isn't.
HWxResult CheckPicks(const ThreadData& data) {
  return data.HasFaces() && data.HasStart() ? HWxResult() : Fail(kIncomplete, 12);
}

// Lines may bring a thread that no table has.
HWxResult CheckThread(const ThreadData& data, const RequestError& error) {
  const XTxThreadInfo* thread = data.GetThreadInfo();
  // The comparison with 0 already refuses a NaN pitch, but infinity would pass it, hence isfinite
  // as well.
  if (thread && thread->pitch > 0 && std::isfinite(thread->pitch) && std::isfinite(thread->diameter)) return {};
  HWxResultMessageParent reasons;
  if (thread) (void)Fail(kUnknown, 25, thread->designation, YLxThreadDataUtil::NearestTo(thread->designation));
  HWxResult refused = Fail(error.code, error.place);
  // The caller's code stays the main failure, and the reasons go along beneath it.
  refused.Adopt(reasons);
  return refused;
}
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxThread::g_guid};
const RequestFacts RQxThreadCreateRequest::facts{kFamily,     L"Create Thread", 0x604B621D,
                                                 kIncomplete, kNoPart,          kIncomplete};
const RequestFacts RQxThreadEditRequest::facts{kFamily, L"Edit Thread", 0x604B621F, kCannotEdit, kNoPart, kCannotEdit};
const RequestFacts RQxThreadQueryRequest::facts{kFamily, L"Query Thread", 0x604B621E, kCannotRead};

HWxResult RQxThreadCreateRequest::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(FeatureCreateRequest::ValidateInputs(document));
  HWX_TRY(CheckThread(*data_, {kIncomplete, 36}));
  return CheckPicks(*data_);
}

HWxResult RQxThreadEditRequest::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(FeatureEditRequest::ValidateInputs(document));
  HWX_TRY(CheckThread(*data_, {kCannotEdit, 42}));
  return CheckPicks(*data_);
}

HWxResult RQxThreadEditRequest::_PreExecute(GZxSceneDoc* document) {
  HWX_TRY(FeatureEditRequest::_PreExecute(document));
  // Must be read before the edit runs, as the old texts are gone afterwards.
  if (YLxPartDeselUtil::GetEditScope()) before_ = YLxPartDeselUtil::GetCurrentThreadAttribs(feature_);
  return {};
}

HWxResult RQxThreadEditRequest::_PostExecute(GZxSceneDoc* document) {
  int row = -1;
  QNxDeselTable* table = YLxPartDeselUtil::GetTableInEditScope(document, &row);
  if (table) YLxPartDeselUtil::AutoCaptureThreadAttribs(feature_, table, row, before_);
  return FeatureEditRequest::_PostExecute(document);
}
