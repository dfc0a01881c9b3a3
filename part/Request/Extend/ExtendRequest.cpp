#include "Request/Extend/ExtendRequest.h"

#include "qn/feature/QNxFeatureKinds.h"

namespace {
constexpr HWxSource Fail{"Request\\ExtendReq"};
constexpr uint32_t kCannotExtend = 0xE04B63C7, kCannotRead = 0xE04B63C8, kCannotEdit = 0xE04B63C9;
}  // namespace

const RequestFacts RQxExtendCreateRequest::facts{.name = L"Create Extend",
                                                 .identity = 0x604B6289,
                                                 .fail = Fail,
                                                 .noInput = {kCannotExtend, 937},
                                                 .noPart = {kCannotExtend, 471},
                                                 .kind = ExtendUtil::GetExtendGuid(),
                                                 .notUpdated = {kCannotExtend, 866}};
const RequestFacts RQxExtendEditRequest::facts{.name = L"Edit Extend",
                                               .identity = 0x604B628B,
                                               .fail = Fail,
                                               .noInput = {kCannotEdit, 582},
                                               .noPart = {kCannotExtend, 471},
                                               .kind = ExtendUtil::GetExtendGuid(),
                                               .notUpdated = {kCannotEdit, 1568},
                                               .tellsOfEdit = false};
const RequestFacts RQxExtendReadRequest::facts{.name = L"Query Extend",
                                               .identity = 0x604B628A,
                                               .fail = Fail,
                                               .noInput = {kCannotRead, 1308},
                                               .noPart = {kCannotRead, 1308},
                                               .kind = ExtendUtil::GetExtendGuid()};

std::unique_ptr<ExtendData> RQxExtendReadRequest::CreateExtendData(GZxSceneDoc* document) const {
  if (!feature_ || !part_ || !partNode_ || !scenePath_) return nullptr;
  auto read = std::make_unique<ExtendData>(part_);
  read->SetPartNode(partNode_);
  read->SetComponentPath(*scenePath_);
  return FeatureFrame::Read(document, facts, *read, feature_).IsOk() ? std::move(read) : nullptr;
}

HWxResult RQxExtendReadRequest::_Execute(GZxSceneDoc* document) {
  SetExtendData(CreateExtendData(document));
  return own_ ? HWxResult() : Fail(kCannotRead, 1308);
}
