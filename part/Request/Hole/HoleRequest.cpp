/*
 * Supplies the names and codes by which the general feature requests create, edit and read holes.
 */
#include "Request/Hole/HoleRequest.h"

namespace {
constexpr HWxSource Fail{"Request\\HoleRequest"};
// kNoInput has the same value as kNoPoints in HoleData.cpp.
constexpr uint32_t kNoInput = 0xE04BF2E0, kNoPart = 0xE04BF202;
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxHole::g_guid};
const RequestFacts KVxHoleCreateRequest::facts{kFamily, L"Create Hole", 0x604BF320, kNoInput, kNoPart};
const RequestFacts KVxHoleEditRequest::facts{kFamily, L"Edit Hole", 0x604BF321, kNoInput, kNoPart};
const RequestFacts KVxHoleReadDataRequest::facts{kFamily, L"Read Hole", 0x604BF322, kNoInput, kNoPart};
