#include "Request/FillDrain/FillDrainReq.h"

#include "qn/feature/QNxFeatureKinds.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/ConsumeBodies.h"

namespace {
constexpr HWxSource Fail{"Request\\FillDrainReq"};
constexpr uint32_t kNoPart = 0xE04B638C, kCannotFill = 0xE04B63BF, kCannotRead = 0xE04B63C0, kCannotEdit = 0xE04B63C1;
}  // namespace

const RequestFacts RQxFillDrainCreateRequest::facts{.name = L"Create FillDrain Request",
                                                    .identity = 0x604B627C,
                                                    .fail = Fail,
                                                    .noInput = {kCannotFill, 114},
                                                    .noPart = {kNoPart, 118},
                                                    .objectType = 0x5014700,
                                                    .kind = QNxFillDrain::g_guid,
                                                    .notUpdated = {kCannotFill, 417},
                                                    .firstRef = 0};
const RequestFacts RQxFillDrainEditRequest::facts{.name = L"Edit FillDrain Request",
                                                  .identity = 0x604B627E,
                                                  .fail = Fail,
                                                  .noInput = {kCannotEdit, 1347},
                                                  .noPart = {kNoPart, 945},
                                                  .kind = QNxFillDrain::g_guid,
                                                  .notUpdated = {kCannotEdit, 1314},
                                                  .featureKey = L"FillDrain Feature"};
const RequestFacts RQxFillDrainReadDataRequest::facts{.name = L"Read FillDrain Request",
                                                      .identity = 0x604B627D,
                                                      .fail = Fail,
                                                      .noInput = {kCannotRead, 700},
                                                      .noPart = {kCannotRead, 696},
                                                      .kind = QNxFillDrain::g_guid};

HWxResult RQxFillDrainCreateRequest::_PostExecute(GZxSceneDoc* document) {
  HWX_TRY(FeatureCreateRequest::_PostExecute(document));
  ConsumeBodies(feature_, data_->GetLimitingBodies());
  return {};
}

HWxResult RQxFillDrainEditRequest::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(FeatureEditRequest::ValidateInputs(document));
  const bool isFree = !data_->GetCreateNewBodyOption() || YLxRequestUtil::SheetMetalEditOK(document, feature_);
  return isFree ? HWxResult() : Fail(kCannotEdit, 1347);
}

HWxResult RQxFillDrainEditRequest::_PostExecute(GZxSceneDoc* document) {
  HWX_TRY(FeatureEditRequest::_PostExecute(document));
  ConsumeBodies(feature_, data_->GetLimitingBodies());
  return {};
}
