#include "Request/PushFace/PushFaceRequest.h"

namespace {
constexpr HWxSource Fail{"Request\\PushFaceRequest"};
constexpr uint32_t kNoFaces = 0xE04BF2E6, kNoPart = 0xE04BF202;
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxMoveFace::g_guid};
const RequestFacts KVxPushFaceCreateReq::facts{kFamily, L"Create Push Face", 0x604BF32C, kNoFaces, kNoPart};
const RequestFacts KVxPushFaceEditReq::facts{kFamily, L"Edit Push Face", 0x604BF32D, kNoFaces, kNoPart};
const RequestFacts KVxPushFaceReadDataReq::facts{kFamily, L"Read Push Face", 0x604BF32E, kNoFaces, kNoPart};
