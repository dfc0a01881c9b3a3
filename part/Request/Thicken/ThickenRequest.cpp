#include "Request/Thicken/ThickenRequest.h"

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
