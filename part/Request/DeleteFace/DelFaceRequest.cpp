/*
 * Supplies the constant facts of the create, edit and read requests for deleted faces. All three
 * share one family, which names the feature kind and its key; they differ in title, identity and
 * failure codes.
 */
#include "Request/DeleteFace/DelFaceRequest.h"

#include "qn/feature/QNxFeatureKinds.h"

namespace {
constexpr HWxSource Fail{"Request/DelFaceRequest"};
constexpr uint32_t kCannotDelete = 0xE04B639C, kCannotRead = 0xE04B639D, kNoPart = 0xE04B63A1, kCannotEdit = 0xE04B63A3;
}  // namespace

constexpr RequestFamily kFamily{
    .fail = Fail, .kind = QNxDeleteFace::g_guid, .firstRef = 0, .featureKey = L"DelFace Feature"};
// The codes for creating and editing are the same ones that DelFaceData::States reports when faces
// or body are missing.
const RequestFacts RQxCreateDelFaceRequest::facts{kFamily, L"Create DelFace Data", 0x604B6252, kCannotDelete,
                                                  kNoPart, kCannotDelete};
const RequestFacts RQxDelFaceEditDataRequest::facts{kFamily, L"Edit DelFace Data", 0x604B6254, kCannotEdit,
                                                    kNoPart, kCannotEdit};
const RequestFacts RQxDelFaceReadDataRequest::facts{kFamily, L"Read DelFace Data", 0x604B6253, kCannotRead};
