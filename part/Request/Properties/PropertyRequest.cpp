#include "Request/Properties/PropertyRequest.h"

#include "gz/GZxSceneDoc.h"

HWxResult PropertyRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  manager_ = document->GetOWxPropertyManager({});
  return manager_ ? NamedRequest::InitFromTranscript(document, line) : Fail(kNoManager, 901);
}

HWxResult PropertyRequest::Find(OWxPropertySet*& set) const {
  if (!manager_) return Fail(kNoManager, 911);
  set = manager_->PropertySet(format_);
  return set ? HWxResult() : Fail(kNoSet, 912);
}

HWxResult PropertyRequest::Find(uint32_t id, OWxProperty*& property) const {
  OWxPropertySet* set = nullptr;
  HWX_TRY(Find(set));
  property = set->Property(id);
  return property ? HWxResult() : Fail(kNoProperty, 921);
}

void PropertyRequest::PassId(YLxLine& line, uint32_t& id) {
  auto number = static_cast<int32_t>(id);
  line(L"PropertyID", number);
  id = static_cast<uint32_t>(number);
}

void PropertyRequest::PassFormat(YLxLine& line, const wchar_t* key) {
  std::wstring text = format_.IsNull() ? std::wstring() : format_.Text();
  if (line.IsReading() || !text.empty()) line(key, text);
  if (line.IsReading()) format_ = HWxGUID::FromText(text).value_or(HWxGUID());
}
