#include "Request/Extend/ExtendRequest.h"

#include "qn/feature/QNxFeatureKinds.h"

namespace {
constexpr HWxSource Fail{"Request\\ExtendReq"};
constexpr uint32_t kCannotExtend = 0xE04B63C7, kCannotRead = 0xE04B63C8, kCannotEdit = 0xE04B63C9;
}  // namespace

constexpr RequestFamily kFamily{
    .fail = Fail, .kind = ExtendUtil::GetExtendGuid(), .tellsOfCreate = false, .tellsOfEdit = false};
const RequestFacts RQxExtendCreateRequest::facts{
    kFamily, L"Create Extend", 0x604B6289, {kCannotExtend, 937}, {kCannotExtend, 471}, {kCannotExtend, 866}};
const RequestFacts RQxExtendEditRequest::facts{
    kFamily, L"Edit Extend", 0x604B628B, {kCannotEdit, 582}, {kCannotExtend, 471}, {kCannotEdit, 1568}};
const RequestFacts RQxExtendReadRequest::facts{kFamily, L"Query Extend", 0x604B628A, {kCannotRead, 1308}};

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
