#include "Request/MoveBodies/TransformRequest.h"

#include "qn/feature/QNxFeatureKinds.h"

namespace {
constexpr HWxSource Fail{"Request/TransformReq"};
constexpr uint32_t kCannotMove = 0xE04B63EF, kCannotEdit = 0xE04B63F1, kNoPart = 0xE04B63F2;
}  // namespace

const RequestFacts RQxCreateTransformRequest::facts{.name = L"Create Move Bodies",
                                                    .identity = 0x604B62AB,
                                                    .fail = Fail,
                                                    .noInput = kCannotMove,
                                                    .noPart = kNoPart,
                                                    .objectType = 0x5F00200,
                                                    .kind = QNxTransformation::g_guid,
                                                    .notUpdated = kCannotMove};
const RequestFacts RQxTransformEditDataRequest::facts{.name = L"Edit Move Bodies Data",
                                                      .identity = 0x604B62AD,
                                                      .fail = Fail,
                                                      .noInput = kCannotEdit,
                                                      .noPart = kNoPart,
                                                      .kind = QNxTransformation::g_guid,
                                                      .notUpdated = kCannotEdit};
const RequestFacts RQxTransformReadDataRequest::facts{.name = L"Read Move Bodies Data",
                                                      .identity = 0x604B62AC,
                                                      .fail = Fail,
                                                      .noInput = kCannotEdit,
                                                      .noPart = kNoPart,
                                                      .kind = QNxTransformation::g_guid};
