#include "Request/CombineRequest.h"

#include "yl/YLxRequestUtil.h"

namespace {
constexpr HWxSource Fail{"Request/CombineRequest"};
constexpr uint32_t kCannotCombine = 0xE04B63EB, kCannotRead = 0xE04B63EC, kCannotEdit = 0xE04B63ED,
                   kNoPart = 0xE04B63EE;
}  // namespace

const RequestFacts RQxCombineCreateRequest::facts{.name = L"Create Combine",
                                                  .identity = 0x604B62A8,
                                                  .fail = Fail,
                                                  .noInput = {kCannotCombine, 111},
                                                  .noPart = {kNoPart, 112},
                                                  .objectType = 0x501C300,
                                                  .kind = QNxCombine::g_guid,
                                                  .notUpdated = {kCannotCombine, 115},
                                                  .firstRef = 0};
const RequestFacts RQxCombineEditRequest::facts{.name = L"Edit Combine",
                                                .identity = 0x604B62AA,
                                                .fail = Fail,
                                                .noInput = {kCannotCombine, 122},
                                                .noPart = {kNoPart, 121},
                                                .kind = QNxCombine::g_guid,
                                                .otherKind = {kCannotEdit, 123},
                                                .notUpdated = {kCannotEdit, 124}};
const RequestFacts RQxCombineReadDataRequest::facts{.name = L"Read Combine",
                                                    .identity = 0x604B62A9,
                                                    .fail = Fail,
                                                    .noInput = {kCannotRead, 131},
                                                    .noPart = {kCannotRead, 131},
                                                    .kind = QNxCombine::g_guid};

HWxResult RQxCombineCreateRequest::ValidateInputs(GZxSceneDoc* document) {
  if (YLxRequestUtil::IsSheetMetalDocument(document)) return Fail(kCannotCombine, 101);
  return FeatureCreateRequest::ValidateInputs(document);
}
