#include "Request/Rib/RibRequest.h"

#include "gz/GZxSceneDoc.h"
#include "yl/feature/FeatureEventUtil.h"

namespace {
constexpr HWxSource Fail{"Request\\RibReq"};
constexpr uint32_t kCannotCreate = 0xE04B5E02, kCannotEdit = 0xE04B5E04;
}  // namespace

const RequestFacts KVxRibCreateRequest::facts{.name = L"Create Rib",
                                              .identity = 0x604B5D4F,
                                              .fail = Fail,
                                              .noInput = kCannotCreate,
                                              .noPart = {kCannotCreate, 303},
                                              .objectType = 0x5007000,
                                              .kind = QNxRib::g_guid,
                                              .notUpdated = {kCannotCreate, 640}};
const RequestFacts KVxRibEditDataRequest::facts{.name = L"Edit Rib Data",
                                                .identity = 0x604B5D50,
                                                .fail = Fail,
                                                .noInput = kCannotEdit,
                                                .noPart = {kCannotCreate, 1476},
                                                .kind = QNxRib::g_guid,
                                                .notUpdated = {kCannotEdit, 1869}};
const RequestFacts KVxRibReadDataRequest::facts{.name = L"Read Rib Data",
                                                .identity = 0x604B5D51,
                                                .fail = Fail,
                                                .noInput = {kCannotCreate, 1060},
                                                .noPart = kCannotCreate,
                                                .kind = QNxRib::g_guid};

HWxResult KVxRibCreateRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  HWX_TRY(EndsSketchEdit::InitFromTranscript(document, line));
  data_->TakeUnits(document->GetUnitMgr());
  return {};
}

HWxResult KVxRibCreateRequest::_Execute(GZxSceneDoc* document) {
  if (!data_->GetOpenProfile() && !data_->GetProfileReq()) return Fail(kCannotCreate, 180);
  if (!data_->GetTargetBody() && !RibData::FindTargetBody(data_->GetSketch())) return Fail(kCannotCreate, 237);
  return EndsSketchEdit::_Execute(document);
}

HWxResult KVxRibEditDataRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  HWX_TRY(FeatureEditRequest::InitFromTranscript(document, line));
  data_->TakeUnits(document->GetUnitMgr());
  return {};
}

bool KVxRibEditDataRequest::AddKRVCustomData(UsageData& data) {
  if (data_) data.emplace_back(L"ARibUIData", std::to_wstring(data_->GetKRVUIData()));
  return true;
}

// A profile can't be changed, so a dialog that has read one gives its curves to a new one.
HWxResult KVxRibEditDataRequest::_Execute(GZxSceneDoc* document) {
  if (!data_->GetTargetBody()) return Fail(kCannotEdit, 1402);
  data_->SetFeature(feature_);
  if (!own_ && !data_->GetProfileReq()) data_->RenewProfile();
  return FeatureEditRequest::_Execute(document);
}

HWxResult KVxRibEditDataRequest::_PostExecute(GZxSceneDoc* document) {
  HWX_TRY(FeatureEditRequest::_PostExecute(document));
  return FeatureEventUtil::FireXLayerPostEntityEvent(feature_, FeatureEventUtil::E_Edit);
}
