/*
 * Defines the constant facts of the fillet and chamfer requests: their family, name, identity and
 * errors. The three requests of a kind share one family, which ties them to the GUID of their
 * feature.
 */
#include "Request/Edges/EdgeRequests.h"

namespace {
constexpr HWxSource Fail{"Request\\EdgeRequests"};
// The first two have the same values as kNoEdges in FilletData.cpp and in ChamferData.cpp, so
// missing edges give the same code wherever they are noticed. Change them together.
constexpr uint32_t kNoEdges = 0xE04BF2E2, kNothingToBevel = 0xE04BF2E3, kNoPart = 0xE04BF202;
}  // namespace

constexpr RequestFamily kFillets{Fail, QNxFillet::g_guid};
const RequestFacts RQxFilletCreateRequest::facts{kFillets, L"Create Fillet", 0x604BF323, kNoEdges, kNoPart};
const RequestFacts RQxFilletEditRequest::facts{kFillets, L"Edit Fillet", 0x604BF324, kNoEdges, kNoPart};
const RequestFacts RQxFilletReadDataRequest::facts{kFillets, L"Read Fillet", 0x604BF325, kNoEdges, kNoPart};

constexpr RequestFamily kChamfers{Fail, QNxChamfer::g_guid};
const RequestFacts RQxChamferCreateRequest::facts{kChamfers, L"Create Chamfer", 0x604BF326, kNothingToBevel, kNoPart};
const RequestFacts RQxChamferEditRequest::facts{kChamfers, L"Edit Chamfer", 0x604BF327, kNothingToBevel, kNoPart};
const RequestFacts RQxChamferReadDataRequest::facts{kChamfers, L"Read Chamfer", 0x604BF328, kNothingToBevel, kNoPart};
