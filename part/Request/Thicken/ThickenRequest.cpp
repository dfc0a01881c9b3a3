/*
 * Supplies the names, identifiers and failure codes of the create, edit and read requests for
 * thicken data, and adds one check to editing.
 */
#include "Request/Thicken/ThickenRequest.h"

#include "yl/YLxRequestUtil.h"

namespace {
constexpr HWxSource Fail{"Request/ThickenRequest"};
constexpr uint32_t kNoPart = 0xE04B638C, kCannotCreate = 0xE04B638D, kCannotRead = 0xE04B638E, kCannotEdit = 0xE04B638F;
}  // namespace

constexpr RequestFamily kFamily{.fail = Fail, .kind = QNxThicken::g_guid, .featureKey = L"Thicken Feature"};
const RequestFacts RQxCreateThickenRequest::facts{
    kFamily, L"Create Thicken Data", 0x604B624D, {kCannotCreate, 101}, {kNoPart, 102}, {kCannotCreate, 105}};
const RequestFacts RQxThickenEditDataRequest::facts{
    kFamily, L"Edit Thicken Data", 0x604B624F, {kCannotEdit, 111}, {kNoPart, 112}, {kCannotEdit, 113}};
const RequestFacts RQxThickenReadDataRequest::facts{
    kFamily, L"Read Thicken Data", 0x604B624E, {kCannotRead, 121}, {kCannotRead, 122}};

HWxResult RQxThickenEditDataRequest::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(FeatureEditRequest::ValidateInputs(document));
  // The sheet metal check is asked only for E_Base; other operations pass without it. The base
  // class validates first, and its failure returns before data_ and feature_ are used here.
  const bool isFree =
      data_->GetBoolOp() != QNxOperationEnum::E_Base || YLxRequestUtil::SheetMetalEditOK(document, feature_);
  return isFree ? HWxResult() : Fail(kCannotEdit, 131);
}
