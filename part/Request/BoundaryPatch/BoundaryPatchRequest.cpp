/*
 * Supplies the fixed facts, such as names and error codes, of the create, edit and query requests,
 * which share one family.
 */
#include "Request/BoundaryPatch/BoundaryPatchRequest.h"

namespace {
// The create and edit codes repeat the values in BoundaryPatchData.cpp, so change both together.
constexpr std::uint32_t kNoPart = 0xE04B63A1, kCannotCreate = 0xE04B63BB, kCannotEdit = 0xE04B63BC,
                        kCannotRead = 0xE04B63BD;

constexpr RequestFamily kFamily{
    .fail = {"Request/BoundaryPatchRequest"}, .kind = QNxBoundaryPatch::g_guid, .featureKey = L"BoundaryPatch Feature"};
}  // namespace

const RequestFacts RQxBoundaryPatchCreateRequest::facts{
    kFamily, L"Create BoundaryPatch", 0x604B6271, kCannotCreate, kNoPart, kCannotCreate};
const RequestFacts RQxBoundaryPatchEditRequest::facts{
    kFamily, L"Edit BoundaryPatch", 0x604B6273, kCannotEdit, kNoPart, kCannotEdit};
const RequestFacts RQxBoundaryPatchQueryRequest::facts{kFamily, L"Query BoundaryPatch", 0x604B6272, kCannotRead};
