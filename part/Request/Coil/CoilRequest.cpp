#include "Request/Coil/CoilRequest.h"

#include "yl/YLxRequestUtil.h"

namespace {
constexpr HWxSource Fail{"Request\\RQCoilRequest"};
constexpr std::uint32_t kCannotCreate = 0xE04B6360, kCannotRead = 0xE04B6361, kCannotEdit = 0xE04B6362,
                        kBadValue = 0xE04B5828, kNoProfile = 0xE04B5839;
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxCoil::g_guid};
const RequestFacts RQxCoilCreateRequest::facts{
    kFamily, L"Create Coil Feature", 0x604B622C, {kCannotCreate, 101}, {kCannotCreate, 102}, {kCannotCreate, 103}};
const RequestFacts RQxCoilEditRequest::facts{
    kFamily, L"Edit Coil", 0x604B622E, {kCannotEdit, 111}, {kCannotCreate, 112}, {kCannotEdit, 113}};
const RequestFacts RQxCoilQueryRequest::facts{
    kFamily, L"Query Coil", 0x604B622D, {kCannotRead, 121}, {kCannotRead, 122}};

HWxResult RQxCoilCreateRequest::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(FeatureCreateRequest::ValidateInputs(document));
  if (!data_->GetFragment()) return Fail(kCannotCreate, 131);
  if (!data_->GetUnitManager()) return Fail(kBadValue, 132);
  if (!data_->GetProfile()) return Fail(kNoProfile, 133);  // a request that is to make it does not count
  const int type = data_->GetCoilType();
  if (type < CoilData::E_PitchAndRevolutions || type > CoilData::E_Spiral) return Fail(kCannotCreate, 134);
  return data_->HasValidValues() ? HWxResult() : Fail(kBadValue, 135);
}

HWxResult RQxCoilEditRequest::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(FeatureEditRequest::ValidateInputs(document));
  if (data_->GetBoolOp() != QNxOperationEnum::E_Base) return {};
  return YLxRequestUtil::SheetMetalEditOK(document, feature_) ? HWxResult() : Fail(kCannotEdit, 141);
}
