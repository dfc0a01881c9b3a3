#pragma once

#include <algorithm>
#include <cstring>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

#include "ulo/UloField.h"
#include "ulo/UloIDed.h"
#include "ulo/UloMetaType.h"
#include "ulo/UloPool.h"
#include "ulo/UloRef.h"
#include "ulo/UloRevisions.h"

class UloBaseStream;
class UloStream;

// How a value of type T is stored. Types of other libraries specialise it, or have a Fields list of their own.
template <class T>
struct UloCodec;

// Gives the stored form of references and classes; the two sides belong to the segment that is saved or loaded.
class UloRefWriter {
 public:
  virtual ~UloRefWriter() = default;
  virtual void Write(UloBaseStream& stream, const UloRefBase& ref) = 0;

  UloPools pools;
  bool shared = false;  // a clone keeps these references, even when their targets are cloned too
  bool back = false;    // these lead to what uses the object or stands above it
};
class UloRefReader {
 public:
  virtual ~UloRefReader() = default;
  virtual UloRefBase Read(UloStream& stream) = 0;

  UloPools pools;
};

// A mark in the stored form of an object: where one of its fields stands.
struct UloFieldMark {
  const UloMetaType* part;  // the class that has the field
  const std::type_info* type;
  size_t from;
};

// Takes the fields of objects and writes them, little-endian.
class UloBaseStream {
 public:
  static constexpr bool kLoading = false;

  explicit UloBaseStream(UloRefWriter& refs) : refs_(&refs) {}

  // Writes objects as earlier revisions of the named classes had them, removed base classes among them.
  void WriteAsRevisions(const UloRevisions& older) { older_ = older; }
  uint16_t RevisionOf(const UloMetaType* type) const {
    return older_.empty() ? type->GetRevID() : older_.Find(type->Name(), type->GetRevID());
  }
  void NoteFields(std::vector<UloFieldMark>* marks) { marks_ = marks; }
  void Object(UloIDed* object) {
    part_ = object->GetMeta();
    revision_ = RevisionOf(part_);
    part_->Save(object, *this);
  }

  // The steps of a Fields list
  template <class B>
  void Base(B* self) {
    auto own = std::pair(std::exchange(revision_, RevisionOf(B::Meta())), std::exchange(part_, B::Meta()));
    UloAccess::Fields<B>(self, *this);
    std::tie(revision_, part_) = own;
  }
  template <class T>
  void operator()(UloField<T>& field) {
    if (marks_) [[unlikely]]
      Mark(typeid(T));
    Put(field.Get());
  }
  // References that a clone has in common with its source, even when their targets are cloned too.
  template <class T>
  void Shared(UloField<T>& field) {
    refs_->shared = true;
    (*this)(field);
    refs_->shared = false;
  }
  // References to what uses the object or stands above it: whoever asks what an object consists of leaves them out.
  template <class T>
  void Back(UloField<T>& field) {
    refs_->back = true;
    (*this)(field);
    refs_->back = false;
  }
  // A field that older revisions lack; they read it as `otherwise`.
  template <class T, class D>
  void Since(uint16_t revision, UloField<T>& field, const D& otherwise) {
    if (revision_ >= revision) (*this)(field);
  }
  // A value that was stored in the revisions from `first` to `last` only; what was read is dropped.
  template <class T>
  void Dropped(uint16_t first, uint16_t last, const T& written) {
    if (revision_ >= first && revision_ <= last) Put(written);
  }
  // A base class that is no more: `fields` takes what it had stored, Revision() being that of the base meanwhile.
  template <class Fields>
  void Removed(std::string_view base, Fields fields) {
    if (older_.empty()) return;
    const uint16_t stored = older_.Find(base, UloRevisions::kAbsent);
    if (stored == UloRevisions::kAbsent) return;
    uint16_t own = std::exchange(revision_, stored);
    fields(*this);
    revision_ = own;
  }
  // A field whose width on disk is not that of its type.
  template <class Stored, class T>
  void As(UloField<T>& field) {
    if (marks_) [[unlikely]]
      Mark(typeid(Stored));
    Put(static_cast<Stored>(field.Get()));
  }
  uint16_t Revision() const { return revision_; }

  template <class T>
  void Put(const T& value) {
    UloCodec<T>::Put(*this, value);
  }
  void PutRef(const UloRefBase& ref) { refs_->Write(*this, ref); }
  template <class P>
  P& Pool() {
    return refs_->pools.Get<P>();
  }
  void PutBytes(const void* data, size_t size) {
    if (!size) return;  // the data may be null then
    if (static_cast<size_t>(end_ - next_) < size) Grow(size);
    std::memcpy(next_, data, size);
    next_ += size;
  }

  size_t Size() const { return static_cast<size_t>(next_ - buffer_.get()); }
  const std::byte* Data() const { return buffer_.get(); }
  void Overwrite(size_t at, uint32_t value) { std::memcpy(buffer_.get() + at, &value, sizeof value); }

 private:
  void Mark(const std::type_info& type);
  void Grow(size_t size);

  UloRefWriter* refs_;
  std::unique_ptr<std::byte[]> buffer_;
  std::byte* next_ = nullptr;
  std::byte* end_ = nullptr;
  uint16_t revision_ = 0;
  const UloMetaType* part_ = nullptr;
  std::vector<UloFieldMark>* marks_ = nullptr;
  UloRevisions older_;
};

// Reads what UloBaseStream has written, at whatever revision; everything that it is told is checked against the
// bytes that are left.
class UloStream {
 public:
  static constexpr bool kLoading = true;

  UloStream(UloRefReader& refs, const std::byte* data, size_t size) : refs_(&refs), next_(data), end_(data + size) {}

  void Object(UloIDed* object, const UloStoredClass& stored) {
    stored_ = &stored;
    revision_ = stored.revisions.back();
    stored.type->Load(object, *this);
  }

  template <class B>
  void Base(B* self) {
    uint16_t base = stored_->revisions[B::Meta()->Depth()];
    if (base == UloRevisions::kAbsent) return;
    uint16_t own = std::exchange(revision_, base);
    UloAccess::Fields<B>(self, *this);
    revision_ = own;
  }
  template <class Fields>
  void Removed(std::string_view base, Fields fields) {
    const uint16_t stored = stored_->removed.Find(base, UloRevisions::kAbsent);
    if (stored == UloRevisions::kAbsent) return;
    uint16_t own = std::exchange(revision_, stored);
    fields(*this);
    revision_ = own;
  }
  template <class T>
  void Shared(UloField<T>& field) {
    (*this)(field);
  }
  template <class T>
  void Back(UloField<T>& field) {
    (*this)(field);
  }
  template <class T>
  void operator()(UloField<T>& field) {
    Get(field.Raw());
  }
  template <class T, class D>
  void Since(uint16_t revision, UloField<T>& field, const D& otherwise) {
    if (revision_ >= revision) {
      Get(field.Raw());
    } else {
      field.Raw() = T(otherwise);
    }
  }
  template <class T>
  void Dropped(uint16_t first, uint16_t last, const T&) {
    if (revision_ >= first && revision_ <= last) Get<T>();
  }
  template <class Stored, class T>
  void As(UloField<T>& field) {
    field.Raw() = static_cast<T>(Get<Stored>());
  }
  uint16_t Revision() const { return revision_; }

  template <class T>
  void Get(T& value) {
    UloCodec<T>::Get(*this, value);
  }
  template <class T>
  T Get() {
    T value{};
    Get(value);
    return value;
  }
  UloRefBase GetRef() { return refs_->Read(*this); }
  template <class P>
  P& Pool() {
    return refs_->pools.Get<P>();
  }
  void GetBytes(void* data, size_t size) {
    Need(size);
    std::memcpy(data, next_, size);
    next_ += size;
  }
  const std::byte* Skip(size_t size) {
    Need(size);
    return std::exchange(next_, next_ + size);
  }
  size_t Left() const { return static_cast<size_t>(end_ - next_); }
  // A count of things that take at least `each` bytes.
  template <class Count>
  Count GetCountOf(size_t each) {
    Count count = Get<Count>();
    Need(count * each);
    return count;
  }
  uint32_t GetCount(size_t each) { return GetCountOf<uint32_t>(each); }
  [[noreturn]] static void Damaged(int line);

 private:
  void Need(size_t size) const {
    if (Left() < size) Damaged(101);
  }

  UloRefReader* refs_;
  const std::byte* next_;
  const std::byte* end_;
  uint16_t revision_ = 0;
  const UloStoredClass* stored_ = nullptr;
};

template <class T>
requires(std::is_arithmetic_v<T> || std::is_enum_v<T>) struct UloCodec<T> {
  static void Put(UloBaseStream& s, T value) { s.PutBytes(&value, sizeof value); }
  static void Get(UloStream& s, T& value) { s.GetBytes(&value, sizeof value); }
};
template <>
struct UloCodec<bool> {
  static void Put(UloBaseStream& s, bool value) { UloCodec<uint8_t>::Put(s, value); }
  static void Get(UloStream& s, bool& value) { value = s.Get<uint8_t>() != 0; }
};
template <>
struct UloCodec<HWxGUID> {
  static void Put(UloBaseStream& s, const HWxGUID& value) { s.PutBytes(value.Bytes().data(), 16); }
  static void Get(UloStream& s, HWxGUID& value) {
    std::array<uint8_t, 16> bytes;
    s.GetBytes(bytes.data(), 16);
    value = HWxGUID::FromBytes(bytes);
  }
};
template <>
struct UloCodec<std::string> {
  static void Put(UloBaseStream& s, const std::string& value);
  static void Get(UloStream& s, std::string& value);
};
template <>
struct UloCodec<std::wstring> {  // UTF-16
  static void Put(UloBaseStream& s, const std::wstring& value);
  static void Get(UloStream& s, std::wstring& value);
};
template <class T>
struct UloCodec<UloRef<T>> {
  static void Put(UloBaseStream& s, const UloRef<T>& value) { s.PutRef(value); }
  static void Get(UloStream& s, UloRef<T>& value) {
    value = UloRef<T>::Trusted(s.GetRef());
    const UloMetaType *stored = value.TypeOf(), *wanted = UloMetaType::OfDeclared<T>();
    if (stored && wanted && !wanted->IsMetaBaseOf(stored)) UloStream::Damaged(102);
  }
};
template <class A, class B>
struct UloCodec<std::pair<A, B>> {
  static void Put(UloBaseStream& s, const std::pair<A, B>& value) {
    s.Put(value.first);
    s.Put(value.second);
  }
  static void Get(UloStream& s, std::pair<A, B>& value) {
    s.Get(value.first);
    s.Get(value.second);
  }
};
template <class... T>
struct UloCodec<std::tuple<T...>> {
  static void Put(UloBaseStream& s, const std::tuple<T...>& value) {
    std::apply([&s](const T&... each) { (s.Put(each), ...); }, value);
  }
  static void Get(UloStream& s, std::tuple<T...>& value) {
    std::apply([&s](T&... each) { (s.Get(each), ...); }, value);
  }
};
template <class T>
struct UloCodec<std::optional<T>> {
  static void Put(UloBaseStream& s, const std::optional<T>& value) {
    s.Put(value.has_value());
    if (value) s.Put(*value);
  }
  static void Get(UloStream& s, std::optional<T>& value) {
    value.reset();
    if (s.Get<bool>()) s.Get(value.emplace());
  }
};
// Values that list their members: template <class V> void Members(V visit) { visit(a); visit(b); }
template <class T>
requires requires(T& t) {
  t.Members([](auto&) {});
}
struct UloCodec<T> {
  static void Put(UloBaseStream& s, const T& value) {
    const_cast<T&>(value).Members([&s](auto& member) { s.Put(member); });
  }
  static void Get(UloStream& s, T& value) {
    value.Members([&s](auto& member) { s.Get(member); });
  }
};

namespace ulo {
inline constexpr uint32_t kListMark = 0x30000002, kMapMark = 0x30000006, kTypeCode = 0x80000000;
void ExpectMark(UloStream& s, uint32_t mark);
}  // namespace ulo

template <ulo::List T>
requires(!std::is_same_v<T, std::wstring> && !std::is_same_v<T, std::string>) struct UloCodec<T> {
  static void Put(UloBaseStream& s, const T& list) {
    s.Put(ulo::kListMark);
    s.Put(static_cast<uint32_t>(list.size()));
    if (list.empty()) return;
    s.Put(static_cast<uint32_t>(list.size()));  // capacity
    s.Put(ulo::kTypeCode);
    for (const typename T::value_type& element : list) s.Put(element);
  }
  static void Get(UloStream& s, T& list) {
    ulo::ExpectMark(s, ulo::kListMark);
    list.clear();
    uint32_t count = s.GetCount(1);
    if (!count) return;
    s.Get<uint32_t>();
    s.Get<uint32_t>();
    list.reserve(count);
    for (uint32_t i = 0; i < count; ++i) list.push_back(s.template Get<typename T::value_type>());
  }
};
// Maps and sets, hashed ones too, are stored in ascending order, so that equal values have equal bytes.
template <class T>
requires(ulo::Map<T> || ulo::Set<T>) struct UloCodec<T> {
  static void Put(UloBaseStream& s, const T& map) {
    s.Put(ulo::kMapMark);
    s.Put(static_cast<uint32_t>(map.size()));
    if (map.empty()) return;
    s.Put(ulo::kTypeCode);
    s.Put(ulo::kTypeCode);
    std::vector<const typename T::value_type*> sorted;
    sorted.reserve(map.size());
    for (const auto& element : map) sorted.push_back(&element);
    std::sort(sorted.begin(), sorted.end(), [](auto* a, auto* b) { return Key(*a) < Key(*b); });
    for (auto* element : sorted) {
      s.Put(Key(*element));
      if constexpr (ulo::Map<T>) s.Put(element->second);
    }
  }
  static void Get(UloStream& s, T& map) {
    ulo::ExpectMark(s, ulo::kMapMark);
    map.clear();
    uint32_t count = s.GetCount(1);
    if (!count) return;
    s.Get<uint32_t>();
    s.Get<uint32_t>();
    for (uint32_t i = 0; i < count; ++i) {
      auto key = s.template Get<typename T::key_type>();
      if constexpr (ulo::Map<T>) {
        map.emplace(std::move(key), s.template Get<typename T::mapped_type>());
      } else {
        map.insert(std::move(key));
      }
    }
  }

 private:
  static const typename T::key_type& Key(const typename T::value_type& element) {
    if constexpr (ulo::Map<T>) {
      return element.first;
    } else {
      return element;
    }
  }
};
