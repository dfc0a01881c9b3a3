/*
 * Gives the requests that create, edit and read a bend their names and ids, within one family and
 * with the same two error codes.
 */
#include "Request/Bend/BendRequest.h"

namespace {
constexpr HWxSource Fail{"Request\\BendRequest"};
constexpr uint32_t kNoLine = 0xE04BF2E7, kNoPart = 0xE04BF202;
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxBend::g_guid};
const RequestFacts RQxBendCreateRequest::facts{kFamily, L"Create Bend", 0x604BF32F, kNoLine, kNoPart};
const RequestFacts RQxBendEditRequest::facts{kFamily, L"Edit Bend", 0x604BF330, kNoLine, kNoPart};
const RequestFacts RQxBendReadDataRequest::facts{kFamily, L"Read Bend", 0x604BF331, kNoLine, kNoPart};
