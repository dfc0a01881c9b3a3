/*
 * Runs the create and edit requests of a rib, and holds the facts of these and of the read
 * request. Both check their inputs before the base class does the work, and give the texts the
 * units of the document when they come from a transcript.
 */
#include "Request/Rib/RibRequest.h"

#include "gz/GZxSceneDoc.h"
#include "yl/feature/FeatureEventUtil.h"

namespace {
constexpr HWxSource Fail{"Request\\RibReq"};
constexpr uint32_t kCannotCreate = 0xE04B5E02, kCannotEdit = 0xE04B5E04;
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxRib::g_guid};
const RequestFacts KVxRibCreateRequest::facts{kFamily,       L"Create Rib",        0x604B5D4F,
                                              kCannotCreate, {kCannotCreate, 303}, {kCannotCreate, 640}};
const RequestFacts KVxRibEditDataRequest::facts{kFamily,     L"Edit Rib Data",      0x604B5D50,
                                                kCannotEdit, {kCannotCreate, 1476}, {kCannotEdit, 1869}};
const RequestFacts KVxRibReadDataRequest::facts{
    kFamily, L"Read Rib Data", 0x604B5D51, {kCannotCreate, 1060}, kCannotCreate};

HWxResult KVxRibCreateRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  HWX_TRY(EndsSketchEdit::InitFromTranscript(document, line));
  // Comes after the line has been read; the texts are evaluated in the units of this document.
  data_->TakeUnits(document->GetUnitMgr());
  return {};
}

HWxResult KVxRibCreateRequest::_Execute(GZxSceneDoc* document) {
  if (!data_->GetOpenProfile() && !data_->GetProfileReq()) return Fail(kCannotCreate, 180);
  // The body found is not kept: TakeBody searches again when it sets the state. Asking here makes
  // the request fail before the base class starts.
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
  // No body is searched for when editing, unlike when creating.
  if (!data_->GetTargetBody()) return Fail(kCannotEdit, 1402);
  // SetUp hands the depth parameter of the old profile to the new one only when the feature is
  // known, so this comes first.
  data_->SetFeature(feature_);
  if (!own_ && !data_->GetProfileReq()) data_->RenewProfile();
  return FeatureEditRequest::_Execute(document);
}

HWxResult KVxRibEditDataRequest::_PostExecute(GZxSceneDoc* document) {
  // No event is sent when the base class fails.
  HWX_TRY(FeatureEditRequest::_PostExecute(document));
  return FeatureEventUtil::FireXLayerPostEntityEvent(feature_, FeatureEventUtil::E_Edit);
}
