/*
 * Gives the create, edit and read requests of a sweep their facts; they share one family and the
 * same two failure codes.
 */
#include "Request/Sweep/SweepRequest.h"

namespace {
constexpr HWxSource Fail{"Request\\SweepRequest"};
constexpr uint32_t kNoProfile = 0xE04BF2E5, kNoPart = 0xE04BF202;
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxSweep::g_guid};
const RequestFacts RQxSweepCreateReq::facts{kFamily, L"Create Sweep", 0x604BF329, kNoProfile, kNoPart};
const RequestFacts RQxSweepEditReq::facts{kFamily, L"Edit Sweep", 0x604BF32A, kNoProfile, kNoPart};
const RequestFacts RQxSweepReadDataReq::facts{kFamily, L"Read Sweep", 0x604BF32B, kNoProfile, kNoPart};
