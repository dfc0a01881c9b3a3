#include "Request/Thicken/ThickenRequest.h"

#include "yl/YLxRequestUtil.h"

namespace {
constexpr HWxSource Fail{"Request/ThickenRequest"};
constexpr uint32_t kNoPart = 0xE04B638C, kCannotCreate = 0xE04B638D, kCannotRead = 0xE04B638E, kCannotEdit = 0xE04B638F;
}  // namespace

const RequestFacts RQxCreateThickenRequest::facts{.name = L"Create Thicken Data",
                                                  .identity = 0x604B624D,
                                                  .fail = Fail,
                                                  .noInput = {kCannotCreate, 101},
                                                  .noPart = {kNoPart, 102},
                                                  .objectType = 0x5010E00,
                                                  .kind = QNxThicken::g_guid,
                                                  .notUpdated = {kCannotCreate, 105}};
const RequestFacts RQxThickenEditDataRequest::facts{.name = L"Edit Thicken Data",
                                                    .identity = 0x604B624F,
                                                    .fail = Fail,
                                                    .noInput = {kCannotEdit, 111},
                                                    .noPart = {kNoPart, 112},
                                                    .kind = QNxThicken::g_guid,
                                                    .notUpdated = {kCannotEdit, 113},
                                                    .featureKey = L"Thicken Feature"};
const RequestFacts RQxThickenReadDataRequest::facts{.name = L"Read Thicken Data",
                                                    .identity = 0x604B624E,
                                                    .fail = Fail,
                                                    .noInput = {kCannotRead, 121},
                                                    .noPart = {kCannotRead, 122},
                                                    .kind = QNxThicken::g_guid};

HWxResult RQxThickenEditDataRequest::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(FeatureEditRequest::ValidateInputs(document));
  const bool isFree =
      data_->GetBoolOp() != QNxOperationEnum::E_Base || YLxRequestUtil::SheetMetalEditOK(document, feature_);
  return isFree ? HWxResult() : Fail(kCannotEdit, 131);
}
