#include "Request/Shell/ShellRequest.h"

namespace {
constexpr HWxSource Fail{"Request/ShellRequest"};
constexpr uint32_t kNoPart = 0xE04B63B6, kCannotCreate = 0xE04B63B7, kCannotEdit = 0xE04B63B8;
}  // namespace

const RequestFacts RQxCreateShellRequest::facts{.name = L"Create Shell",
                                                .identity = 0x604B626D,
                                                .fail = Fail,
                                                .noInput = {kCannotCreate, 101},
                                                .noPart = {kNoPart, 102},
                                                .objectType = 0x5007200,
                                                .kind = QNxShell::g_guid,
                                                .notUpdated = {kCannotCreate, 105}};
const RequestFacts RQxShellEditDataRequest::facts{.name = L"Edit Shell Data",
                                                  .identity = 0x604B626F,
                                                  .fail = Fail,
                                                  .noInput = {kCannotEdit, 111},
                                                  .noPart = {kNoPart, 112},
                                                  .notUpdated = {kCannotEdit, 113}};
const RequestFacts RQxShellReadDataRequest::facts{.name = L"Read Shell Data",
                                                  .identity = 0x604B626E,
                                                  .fail = Fail,
                                                  .noInput = {kCannotEdit, 121},
                                                  .noPart = {kNoPart, 122}};

bool RQxCreateShellRequest::AddKRVCustomData(UsageData& data) { return !data_ || data_->GetKRVCustomData(data); }

bool RQxShellEditDataRequest::AddKRVCustomData(UsageData& data) {
  if (data_) data.emplace_back(L"AShellUIData", std::to_wstring(data_->GetKRVUIData()));
  return true;
}
