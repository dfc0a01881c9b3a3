#include "Request/Properties/PropertySetReq.h"

static constexpr HWxSource kSource{"Request/Properties/PropertySetReq"};

const RequestFacts RQxCreatePropertyRequest::facts{{kSource}, L"Create Property", 0x604B67EB};
const RequestFacts RQxRemovePropertyRequest::facts{{kSource}, L"Remove Property", 0x604B67ED};
const RequestFacts RQxEditPropertySetRequest::facts{{kSource}, L"Edit PropertySet Name", 0x604B67E9};

void RQxCreatePropertyRequest::Inputs(YLxLine& line) {
  std::wstring text;
  if (line.IsWriting() && !name_.empty()) {
    OWxPropertySet* set = nullptr;
    line.Try(Find(set));
    const OWxProperty* property = set ? set->Property(name_) : nullptr;
    if (!property) line.Try(Fail(kNoProperty, 101));
    if (property) text = property->Value();
  }
  line(L"PropertyName", name_);
  line(L"PropertyValue", text);
  PassId(line, id_);
  PassFormat(line, L"PropertySetFmtid");
  if (line.IsReading()) value_ = {text};
}

HWxResult RQxCreatePropertyRequest::_Execute(GZxSceneDoc*) {
  OWxPropertySet* set = nullptr;
  HWX_TRY(Find(set));
  if (name_.empty()) return {};
  property_ = id_ ? set->CreateCustomProperty(id_, name_, value_) : set->CreateCustomProperty(name_, value_);
  return property_ ? HWxResult() : Fail(kNotCreated, 111);
}

void RQxRemovePropertyRequest::Inputs(YLxLine& line) {
  OWxPropertySet* set = nullptr;
  if (line.IsWriting()) line.Try(Find(set));  // the property itself is gone by then
  PassId(line, id_);
  PassFormat(line, L"PropertySetFmtid");
}

HWxResult RQxRemovePropertyRequest::_Execute(GZxSceneDoc*) {
  OWxProperty* property = nullptr;
  HWX_TRY(Find(id_, property));
  GetPropertySet(manager_)->Remove(property);
  return {};
}

void RQxEditPropertySetRequest::Inputs(YLxLine& line) {
  line(L"PropertySetName", name_);
  if (!line.IsReading()) return PassFormat(line, L"PropertySetFmtid");
  std::wstring text;
  line.Later(L"PropertySetFmtid", text);
  format_ = HWxGUID::FromText(text).value_or(HWxGUID());
  if (text.empty()) line.Try(Fail(kNoFormatRead, 131));
}

HWxResult RQxEditPropertySetRequest::_Execute(GZxSceneDoc*) {
  OWxPropertySet* set = nullptr;
  HWX_TRY(Find(set));
  set->DisplayName(name_);
  return {};
}
