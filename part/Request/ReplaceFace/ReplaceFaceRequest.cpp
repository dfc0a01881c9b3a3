#include "Request/ReplaceFace/ReplaceFaceRequest.h"

#include "qn/feature/QNxFeatureKinds.h"

namespace {
constexpr HWxSource Fail{"Request\\ReplaceFaceRequest"};
constexpr uint32_t kNoPart = 0xE04B638C, kCannotReplace = 0xE04B639E, kCannotEdit = 0xE04B63A0;
}  // namespace

const RequestFacts RQxReplaceFaceCreateRequest::facts{.name = L"Create Replace Face",
                                                      .identity = 0x604B6255,
                                                      .fail = Fail,
                                                      .noInput = {kCannotReplace, 162},
                                                      .noPart = {kNoPart, 482},
                                                      .objectType = 0x5010C00,
                                                      .kind = QNxReplaceFace::g_guid,
                                                      .notUpdated = {kCannotReplace, 315}};
const RequestFacts RQxReplaceFaceEditRequest::facts{.name = L"Edit Replace Face",
                                                    .identity = 0x604B6257,
                                                    .fail = Fail,
                                                    .noInput = {kCannotEdit, 1345},
                                                    .noPart = {kNoPart, 885},
                                                    .kind = QNxReplaceFace::g_guid,
                                                    .notUpdated = {kCannotEdit, 1159},
                                                    .featureKey = L"Replace Face Feature",
                                                    .tellsOfEdit = false};
const RequestFacts RQxReplaceFaceQueryRequest::facts{.name = L"Query Replace Face",
                                                     .identity = 0x604B6256,
                                                     .fail = Fail,
                                                     .noInput = {kCannotEdit, 1345},
                                                     .noPart = {kNoPart, 885},
                                                     .kind = QNxReplaceFace::g_guid};

// A replayed line has nobody who asks.
HWxResult RQxReplaceFaceQueryRequest::_Execute(GZxSceneDoc* document) {
  return data_ && feature_ ? FeatureReadRequest::_Execute(document) : HWxResult();
}
