/*
 * Holds what the create, edit and read requests for moved bodies tell of themselves: one family
 * shared by the three, and for each a title and its codes.
 */
#include "Request/MoveBodies/TransformRequest.h"

#include "qn/feature/QNxFeatureKinds.h"

namespace {
constexpr HWxSource Fail{"Request/TransformReq"};
constexpr uint32_t kCannotMove = 0xE04B63EF, kCannotEdit = 0xE04B63F1, kNoPart = 0xE04B63F2;
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxTransformation::g_guid};
const RequestFacts RQxCreateTransformRequest::facts{kFamily,    L"Create Move Bodies", 0x604B62AB, kCannotMove, kNoPart,
                                                    kCannotMove};
const RequestFacts RQxTransformEditDataRequest::facts{
    kFamily, L"Edit Move Bodies Data", 0x604B62AD, kCannotEdit, kNoPart, kCannotEdit};
// The last code, which both changing requests give, is left out here.
const RequestFacts RQxTransformReadDataRequest::facts{kFamily, L"Read Move Bodies Data", 0x604B62AC, kCannotEdit,
                                                      kNoPart};
