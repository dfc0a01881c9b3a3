#include "Request/Properties/PropertyReq.h"

static constexpr HWxSource kSource{"Request/Properties/PropertyReq"};

const RequestFacts RQxEditPropertyNameRequest::facts{{kSource}, L"Edit Property Name", 0x604B67EC};
const RequestFacts RQxEditPropertyValueRequest::facts{{kSource}, L"Edit Property Value", 0x604B67EC};

void RQxEditPropertyNameRequest::Inputs(YLxLine& line) {
  OWxProperty* property = nullptr;
  if (line.IsWriting()) line.Try(Find(id_, property));
  line(L"PropertyName", name_);
  PassId(line, id_);
  PassFormat(line, L"PropertySetFmtid");
  line(L"IsInternalName", internalName_);
}

HWxResult RQxEditPropertyNameRequest::_Execute(GZxSceneDoc*) {
  OWxProperty* property = nullptr;
  HWX_TRY(Find(id_, property));
  OWxPropertySet* set = nullptr;
  HWX_TRY(Find(set));
  const OWxProperty* other = set->Property(name_);
  if (!internalName_ && (name_.empty() || (other && other != property))) return Fail(kNotCreated, 121);
  internalName_ ? property->InternalName(name_) : property->Name(name_);
  return {};
}

void RQxEditPropertyValueRequest::Inputs(YLxLine& line) {
  OWxProperty* property = nullptr;
  if (line.IsWriting()) line.Try(Find(id_, property));
  std::wstring text = property ? property->Value() : std::wstring();
  PassId(line, id_);
  line(L"PropertyValue", text);
  PassFormat(line, L"PropertySetFmtid");
  if (line.IsReading()) value_ = {text};
}

HWxResult RQxEditPropertyValueRequest::_Execute(GZxSceneDoc*) {
  OWxProperty* property = nullptr;
  HWX_TRY(Find(id_, property));
  const auto* text = std::get_if<std::wstring>(&value_.value);
  if (value_.Type() == property->PropVariant().Type()) {
    property->PropVariant(value_);
  } else if (text && !property->OwnedPropertyType()) {
    property->Value(*text);
  } else {
    property->ChangeTypeAndValue(value_.Type(), value_);
  }
  return {};
}
