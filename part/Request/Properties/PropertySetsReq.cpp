#include "Request/Properties/PropertySetsReq.h"

#include "gz/GZxSceneDoc.h"

static constexpr HWxSource kSource{"Request/Properties/PropertySetsReq"};

const RequestFacts RQxCreatePropertySetRequest::facts{{kSource}, L"Create PropertySet", 0x604B67E8};
const RequestFacts RQxRemovePropertySetRequest::facts{{kSource}, L"Remove PropertySet", 0x604B67EA};

HWxResult PropertySetsRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  YLxLine inputs(line);
  std::wstring id;
  inputs.Later(L"PropertyManagerId", id);
  HWX_TRY(inputs.Result());
  manager_ = document->GetOWxPropertyManager(id);
  return manager_ ? NamedRequest::InitFromTranscript(document, line) : Fail(kNoManager, 101);
}

void PropertySetsRequest::PassManager(YLxLine& line) {
  if (!line.IsWriting() || !manager_) return;
  std::wstring id = manager_->GetID();
  line(L"PropertyManagerId", id);
}

HWxResult PropertySetsRequest::TakeManager(GZxSceneDoc* document) {
  if (!manager_) manager_ = document->GetOWxPropertyManager({});
  return manager_ ? HWxResult() : Fail(kNoManager, 111);
}

void RQxCreatePropertySetRequest::Inputs(YLxLine& line) {
  PassManager(line);
  line(L"PropertySetName", name_);
  if (line.IsWriting() && format_.IsNull()) line.Try(Fail(kNoFormat, 121));
  PassFormat(line, L"PropertySetFMTID");
}

HWxResult RQxCreatePropertySetRequest::_Execute(GZxSceneDoc* document) {
  HWX_TRY(TakeManager(document));
  set_ = manager_->CreateExternalPropertySet(name_, format_, false, true);
  return set_ ? HWxResult() : Fail(kSetNotCreated, 131);
}

void RQxRemovePropertySetRequest::Inputs(YLxLine& line) {
  PassManager(line);
  PassFormat(line, L"PropertySetFMTID");
}

HWxResult RQxRemovePropertySetRequest::_Execute(GZxSceneDoc* document) {
  HWX_TRY(TakeManager(document));
  OWxPropertySet* set = nullptr;
  HWX_TRY(Find(set));
  manager_->Remove(set);
  return {};
}
