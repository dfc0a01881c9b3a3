#include "Request/RuledSurface/RuledSurfaceReq.h"

namespace {
constexpr HWxSource Fail{"Request\\RuledSurfaceReq"};
constexpr std::uint32_t kNoFeature = 0xE04B63C7, kCannotEdit = 0xE04B6408, kDamaged = 0xE04B640A;
}  // namespace

constexpr RequestFamily kFamily{
    .fail = Fail, .kind = QNxRuledSurface::g_guid, .tellsOfCreate = false, .tellsOfEdit = false};
const RequestFacts RQxRuledSurfaceCreateRequest::facts{kFamily, L"Create RuledSurface", 0x604B62C5, {kNoFeature, 779}};
const RequestFacts RQxRuledSurfaceEditRequest::facts{
    kFamily, L"Edit RuledSurface", 0x604B62C7, {kCannotEdit, 1262}, {kCannotEdit, 1268}, {kCannotEdit, 1306}};
const RequestFacts RQxRuledSurfaceReadRequest::facts{
    kFamily, L"Query RuledSurface", 0x604B62C6, {kCannotEdit, 1262}, {kCannotEdit, 1268}};

HWxResult RQxRuledSurfaceCreateRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  if (!FeatureFrame::PartOf(document)) return Fail(kDamaged, 728);
  return FeatureCreateRequest::InitFromTranscript(document, line).IsOk() ? HWxResult() : Fail(kDamaged, 736);
}

// The program hears nothing of these features, and members of a part family can't leave them out.
HWxResult RQxRuledSurfaceCreateRequest::_PostExecute(GZxSceneDoc*) { return FeatureFrame::AfterEdit(feature_); }

HWxResult RQxRuledSurfaceEditRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  if (!FeatureFrame::PartOf(document)) return Fail(kDamaged, 1361);
  const HWxResult read = FeatureEditRequest::InitFromTranscript(document, line);
  if (!feature_) return Fail(kDamaged, 1373);
  return read.IsOk() ? HWxResult() : Fail(kDamaged, 1380);
}

// A replayed line has nobody who asks.
HWxResult RQxRuledSurfaceReadRequest::_Execute(GZxSceneDoc* document) {
  return data_ && feature_ ? FeatureReadRequest::_Execute(document) : HWxResult();
}
