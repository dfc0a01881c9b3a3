#include "others/ow/OWxPropertyManager.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "hwx/HWxText.h"
#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"

ULO_REGISTER(OWxProperty)
ULO_REGISTER(OWxPropertySet)
ULO_REGISTER(OWxPropertyManager)

namespace {
constexpr wchar_t kSegment[] = L"OWxPropertySegment";
constexpr HWxGUID kDesign{L"{32853F0F-3444-11D1-9E93-0060B03C1CA6}"};
constexpr HWxGUID kAppearance{L"{BB586990-AF3E-11D3-95A9-00A0C9B6E37A}"};
constexpr HWxGUID kCustom{L"{9929ADB8-6407-413E-B3DC-CB9AD2F564B7}"};
constexpr std::uint32_t kMaterialName = 20, kFirstCustomId = 1000;

struct Known {
  const HWxGUID& set;
  std::uint32_t id;
  const wchar_t* name;
};
constexpr Known kProperties[] = {{kDesign, kMaterialName, L"Material"},
                                 {kDesign, 28, L"Part Icon"},
                                 {kDesign, 71, L"Material Identifier"},
                                 {kDesign, 72, L"Appearance"},
                                 {kAppearance, 16, L"PartActiveColorStyle"}};

PROPVARIANT EmptyOf(VARTYPE type) {
  switch (type) {
    case VT_I4:
      return {std::int32_t{}};
    case VT_R8:
      return {0.0};
    case VT_DATE:
      return {OleDate{}};
    case VT_BOOL:
      return {false};
    case VT_LPWSTR:
      return {std::wstring()};
    default:
      return {};
  }
}

template <class Number>
std::wstring TextOf(Number number) {
  char buffer[32];
  return {buffer, std::to_chars(buffer, std::end(buffer), number).ptr};
}

template <class Number>
std::optional<Number> Parse(const std::wstring& text) {
  const std::string bytes = HWxText::ToUtf8(HWxText::Trim(text));
  Number number{};
  const auto [end, error] = std::from_chars(bytes.data(), bytes.data() + bytes.size(), number);
  if (error != std::errc() || end != bytes.data() + bytes.size()) return std::nullopt;
  return number;
}

std::optional<PROPVARIANT> Read(VARTYPE type, const std::wstring& text) {
  const auto as = [](auto number, auto make) -> std::optional<PROPVARIANT> {
    if (!number) return std::nullopt;
    return PROPVARIANT{make(*number)};
  };
  switch (type) {
    case VT_I4:
      return as(Parse<std::int32_t>(text), [](auto value) { return value; });
    case VT_R8:
      return as(Parse<double>(text), [](auto value) { return value; });
    case VT_DATE:
      return as(Parse<double>(text), [](auto days) { return OleDate{days}; });
    case VT_BOOL:
      for (bool value : {false, true}) {
        if (HWxText::EqualNoCase(HWxText::Trim(text), value ? L"true" : L"false")) return PROPVARIANT{value};
      }
      return std::nullopt;
    default:
      return PROPVARIANT{text};
  }
}

template <class T, class Test>
T* FindIn(const std::vector<UloRef<T>>& list, Test test) {
  auto found = std::find_if(list.begin(), list.end(), [&](const UloRef<T>& ref) { return ref && test(*ref); });
  return found == list.end() ? nullptr : found->Get();
}
}  // namespace

void UloCodec<PROPVARIANT>::Put(UloBaseStream& s, const PROPVARIANT& value) {
  s.Put(value.Type());
  std::visit(
      [&s]<class T>(const T& held) {
        if constexpr (std::is_same_v<T, OleDate>) {
          s.Put(held.days);
        } else if constexpr (!std::is_same_v<T, std::monostate>) {
          s.Put(held);
        }
      },
      value.value);
}

void UloCodec<PROPVARIANT>::Get(UloStream& s, PROPVARIANT& value) {
  value = EmptyOf(s.Get<VARTYPE>());
  std::visit(
      [&s]<class T>(T& held) {
        if constexpr (std::is_same_v<T, OleDate>) {
          s.Get(held.days);
        } else if constexpr (!std::is_same_v<T, std::monostate>) {
          s.Get(held);
        }
      },
      value.value);
}

OWxProperty::OWxProperty(OWxPropertySet* set, std::uint32_t id, std::wstring name, PROPVARIANT value, bool ownsType)
    : set_(set), id_(id), name_(name), internalName_(std::move(name)), value_(std::move(value)), ownsType_(ownsType) {}

std::wstring OWxProperty::Value() const {
  return std::visit(
      []<class T>(const T& held) -> std::wstring {
        if constexpr (std::is_same_v<T, std::wstring>) {
          return held;
        } else if constexpr (std::is_same_v<T, std::monostate>) {
          return {};
        } else if constexpr (std::is_same_v<T, bool>) {
          return held ? L"True" : L"False";
        } else if constexpr (std::is_same_v<T, OleDate>) {
          return TextOf(held.days);
        } else {
          return TextOf(held);
        }
      },
      value_->value);
}

void OWxProperty::Value(const std::wstring& text) {
  if (auto value = Read(value_->Type(), text)) PropVariant(std::move(*value));
}

void OWxProperty::PropVariant(PROPVARIANT value) {
  value_ = std::move(value);
  if (OWxPropertySuspendReving::Current() != this) revision_ = revision_ + 1;
  OWxPropertySet* set = set_.Get().Get();
  OWxPropertyManager* manager = set ? set->Manager() : nullptr;
  if (manager && OWxPropertySuspendDirty::Current() != manager) manager->SetDirty(true);
}

void OWxProperty::ChangeTypeAndValue(VARTYPE type, const PROPVARIANT& value) {
  if (value.Type() == type) {
    PropVariant(value);
  } else {
    PropVariant(EmptyOf(type));
  }
}

OWxPropertySet::OWxPropertySet(OWxPropertyManager* manager, const HWxGUID& format, std::wstring name)
    : manager_(manager), format_(format), name_(std::move(name)) {}

void OWxPropertySet::OnDelete() {
  for (const UloRef<OWxProperty>& property : properties_) Ulo::Delete(property);
  UloIDed::OnDelete();
}

OWxProperty* OWxPropertySet::Property(std::uint32_t id) const {
  return FindIn(properties_.Get(), [id](const OWxProperty& property) { return property.Id() == id; });
}

OWxProperty* OWxPropertySet::Property(const std::wstring& name) const {
  return FindIn(properties_.Get(), [&](const OWxProperty& property) { return property.Name() == name; });
}

OWxProperty* OWxPropertySet::Add(std::uint32_t id, const std::wstring& name, PROPVARIANT value, bool ownsType) {
  if (name.empty() || Property(id) || Property(name)) return nullptr;
  auto* property = Ulo::New<OWxProperty>(Segment(), this, id, name, std::move(value), ownsType);
  properties_.Append(property);
  return property;
}

OWxProperty* OWxPropertySet::CreateCustomProperty(std::uint32_t id, const std::wstring& name,
                                                  const PROPVARIANT& value) {
  return Add(id, name, value, false);
}

OWxProperty* OWxPropertySet::CreateCustomProperty(const std::wstring& name, const PROPVARIANT& value) {
  std::uint32_t id = kFirstCustomId;
  for (const UloRef<OWxProperty>& property : properties_) id = std::max(id, property->Id() + 1);
  return Add(id, name, value, false);
}

OWxProperty* OWxPropertySet::CreateCustomProperty(eOWxPropertyType type, const std::wstring& name,
                                                  const std::wstring& text) {
  auto value = Read(static_cast<VARTYPE>(type), text);
  return value ? CreateCustomProperty(name, *value) : nullptr;
}

void OWxPropertySet::Remove(OWxProperty* property) {
  if (properties_.Remove(UloRef<OWxProperty>(property))) Ulo::Delete(UloRef<OWxProperty>(property));
}

OWxPropertyManager* OWxPropertyManager::Find(UloDatabase* database, const std::wstring& id) {
  UloSegment* segment = database ? database->FindSegment(kSegment) : nullptr;
  auto* manager = segment ? UloRef<OWxPropertyManager>(segment->GetRoot(0)).Get() : nullptr;
  return manager && manager->GetID() == id ? manager : nullptr;
}

OWxPropertyManager* OWxPropertyManager::CreateDefault(UloDatabase* database) {
  UloSegment* segment = database ? database->CreateSegment(kSegment, nullptr) : nullptr;
  if (!segment) return nullptr;
  auto* manager = Ulo::New<OWxPropertyManager>(segment);
  segment->SetRoot(0, UloRef<OWxPropertyManager>(manager));
  manager->CreateExternalPropertySet(L"Design Tracking Properties", kDesign, false);
  manager->CreateExternalPropertySet(L"Appearance", kAppearance, false);
  manager->CreateExternalPropertySet(L"User Defined Properties", kCustom, false);
  for (const Known& known : kProperties) {
    manager->PropertySet(known.set)->Add(known.id, known.name, {std::wstring()}, true);
  }
  return manager;
}

OWxPropertySet* OWxPropertyManager::PropertySet(const HWxGUID& format) const {
  return FindIn(sets_.Get(), [&](const OWxPropertySet& set) { return set.Format() == format; });
}

OWxProperty* OWxPropertyManager::Property(const HWxGUID& format, std::uint32_t id) const {
  OWxPropertySet* set = PropertySet(format);
  return set ? set->Property(id) : nullptr;
}

OWxPropertySet* OWxPropertyManager::CreateExternalPropertySet(const std::wstring& name, const HWxGUID& format, bool,
                                                              bool) {
  if (format.IsNull() || PropertySet(format)) return nullptr;
  auto* set = Ulo::New<OWxPropertySet>(Segment(), this, format, name);
  sets_.Append(set);
  return set;
}

void OWxPropertyManager::Remove(OWxPropertySet* set) {
  if (sets_.Remove(UloRef<OWxPropertySet>(set))) Ulo::Delete(UloRef<OWxPropertySet>(set));
}

bool OWxPropertyUtil::GetDTPropInfo(int index, HWxGUID& format, std::uint32_t& id, VARTYPE& type) {
  if (index != 20) return false;
  format = kDesign;
  id = kMaterialName;
  type = VT_LPWSTR;
  return true;
}
