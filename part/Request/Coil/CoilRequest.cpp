#include "Request/Coil/CoilRequest.h"

#include "yl/YLxRequestUtil.h"

namespace {
constexpr HWxSource Fail{"Request\\RQCoilRequest"};
constexpr std::uint32_t kCannotCreate = 0xE04B6360, kCannotRead = 0xE04B6361, kCannotEdit = 0xE04B6362,
                        kBadValue = 0xE04B5828, kNoProfile = 0xE04B5839;
}  // namespace

const RequestFacts RQxCoilCreateRequest::facts{.name = L"Create Coil Feature",
                                               .identity = 0x604B622C,
                                               .fail = Fail,
                                               .noInput = {kCannotCreate, 101},
                                               .noPart = {kCannotCreate, 102},
                                               .objectType = 0x5005E00,
                                               .kind = QNxCoil::g_guid,
                                               .notUpdated = {kCannotCreate, 103}};
const RequestFacts RQxCoilEditRequest::facts{.name = L"Edit Coil",
                                             .identity = 0x604B622E,
                                             .fail = Fail,
                                             .noInput = {kCannotEdit, 111},
                                             .noPart = {kCannotCreate, 112},
                                             .kind = QNxCoil::g_guid,
                                             .notUpdated = {kCannotEdit, 113}};
const RequestFacts RQxCoilQueryRequest::facts{.name = L"Query Coil",
                                              .identity = 0x604B622D,
                                              .fail = Fail,
                                              .noInput = {kCannotRead, 121},
                                              .noPart = {kCannotRead, 122},
                                              .kind = QNxCoil::g_guid};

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
