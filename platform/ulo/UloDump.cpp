#include "ulo/UloDump.h"

#include <cxxabi.h>

#include <typeindex>
#include <unordered_map>

#include "hwx/HWxFormat.h"
#include "hwx/HWxText.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloStream.h"

namespace {
struct NoRefs final : UloRefReader {
  UloRefBase Read(UloStream&) override { return {}; }
};

template <class T>
std::wstring ValueText(UloStream& stream) {
  T value = stream.Get<T>();
  if constexpr (std::is_same_v<T, std::wstring>) {
    return L"\"" + value + L"\"";
  } else if constexpr (std::is_same_v<T, std::string>) {
    return L"\"" + HWxText::FromUtf8(value) + L"\"";
  } else if constexpr (std::is_same_v<T, HWxGUID>) {
    return value.Text();
  } else if constexpr (std::is_floating_point_v<T>) {
    return HWx::FormatString16(L"%.17g", value);
  } else {
    return std::to_wstring(value);
  }
}

template <class... T>
auto TextFunctions() {
  return std::unordered_map<std::type_index, std::wstring (*)(UloStream&)>{{typeid(T), &ValueText<T>}...};
}

std::wstring BytesText(std::span<const std::byte> bytes) {
  std::wstring text;
  for (const std::byte byte : bytes) text += HWx::FormatString16(L"%02X ", static_cast<unsigned>(byte));
  return text;
}

std::string TypeText(const std::type_info& type) {
  int status = 0;
  std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status),
                                                   &std::free);
  return name ? name.get() : type.name();
}

// Keeps the references of one object, to name them.
struct RefKeeper final : UloRefWriter {
  void Write(UloBaseStream& stream, const UloRefBase& ref) override {
    stream.Put(static_cast<uint32_t>(refs.size()));
    refs.push_back(ref);
  }
  std::vector<UloRefBase> refs;
};

std::wstring AddressText(const UloRefBase& ref) {
  if (ref.IsNull()) return L"null";
  if (!ref.HasTarget()) return L"gone";
  UloAddress address = UloDatabase::AddressOf(ref);
  return address.segment + L" " + std::to_wstring(address.id);
}
}  // namespace

std::wstring ulo::Shown(const std::type_info& type, std::span<const std::byte> bytes, const RefText& ref) {
  static const auto known = TextFunctions<bool, char, int8_t, uint8_t, int16_t, uint16_t, int32_t, uint32_t, int64_t,
                                          uint64_t, float, double, std::string, std::wstring, HWxGUID>();
  NoRefs none;
  UloStream stream(none, bytes.data(), bytes.size());
  auto found = known.find(type);
  if (found != known.end()) return found->second(stream);
  const std::string name = TypeText(type);
  if (name.starts_with("UloRef<")) return ref(stream.Get<uint32_t>());
  if (!name.starts_with("std::vector<UloRef<")) return BytesText(bytes);
  std::wstring text;
  if (bytes.size() > 8) stream.Skip(16);  // in front of the elements
  while (bytes.size() > 8 && stream.Left()) text += (text.empty() ? L"" : L", ") + ref(stream.Get<uint32_t>());
  return text;
}

std::wstring ulo::NameOfField(std::span<const UloFieldMark> fields, size_t index) {
  const UloMetaType* part = fields[index].part;
  auto place = std::count_if(fields.begin(), fields.begin() + static_cast<std::ptrdiff_t>(index) + 1,
                             [part](const UloFieldMark& field) { return field.part == part; });
  return HWxText::FromUtf8(std::string(part->Name())) + L" " + std::to_wstring(place);
}

std::vector<std::pair<std::wstring, std::wstring>> ulo::Describe(UloIDed& object) {
  RefKeeper refs;
  UloBaseStream stream(refs);
  std::vector<UloFieldMark> fields;
  stream.NoteFields(&fields);
  stream.Object(&object);
  std::vector<std::pair<std::wstring, std::wstring>> lines;
  for (size_t i = 0; i < fields.size(); ++i) {
    size_t end = i + 1 < fields.size() ? fields[i + 1].from : stream.Size();
    std::span bytes(stream.Data() + fields[i].from, end - fields[i].from);
    lines.emplace_back(NameOfField(fields, i), Shown(*fields[i].type, bytes, [&refs](uint32_t place) {
                         return AddressText(refs.refs[place]);
                       }));
  }
  return lines;
}
