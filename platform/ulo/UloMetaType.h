#pragma once

#include <cstdint>
#include <new>
#include <string_view>
#include <type_traits>
#include <typeinfo>

#include "hwx/HWxGUID.h"

class UloBaseStream;
class UloIDed;
class UloSegment;
class UloStream;

// The record of one persistent class, alive for the life of the process. Everything that is done to objects of the
// class without knowing it, loading first of all, goes through this record.
class UloMetaType {
 public:
  using Guid = HWxGUID;
  struct Row {
    std::string_view name;
    uint16_t revision;
    Guid id;
    const UloMetaType* base;
    size_t size;
    UloIDed* (*construct)(void* memory);  // null for an abstract class
    void (*save)(UloIDed* object, UloBaseStream& stream);
    void (*load)(UloIDed* object, UloStream& stream);
    const char* typeName;  // as the language has it
  };

  explicit UloMetaType(const Row& row);

  static const UloMetaType* Get(std::string_view name);  // null when no class of that name is registered
  static const UloMetaType* Get(const Guid& id);
  // The metatype of a class of which no more than the name need be known; null when it has none.
  template <class T>
  static const UloMetaType* OfDeclared() {
    static const UloMetaType* const type = GetPointedTo(typeid(T*).name());
    return type;
  }

  std::string_view Name() const { return row_.name; }
  const Guid& GetID() const { return row_.id; }
  uint16_t GetRevID() const { return row_.revision; }
  const UloMetaType* Base() const { return row_.base; }
  size_t Size() const { return row_.size; }
  unsigned Depth() const { return depth_; }

  bool IsMetaBaseOf(const UloMetaType* other) const {  // also of itself
    while (other && other->depth_ > depth_) other = other->row_.base;
    return other == this;
  }
  bool IsAMetaOf(const UloIDed* object) const;

  bool IsAbstract() const { return !row_.construct; }
  UloIDed* Construct(void* memory) const { return row_.construct(memory); }
  void Save(UloIDed* object, UloBaseStream& stream) const { row_.save(object, stream); }
  void Load(UloIDed* object, UloStream& stream) const { row_.load(object, stream); }

 private:
  static const UloMetaType* GetPointedTo(const char* pointerName);

  Row row_;
  unsigned depth_;
};

// Reaches what a persistent class keeps to itself.
struct UloAccess {
  template <class T>
  static UloIDed* Construct(void* memory) {
    return ::new (memory) T();
  }
  // A class without a Fields list of its own is described by its base class.
  template <class T, class Archive>
  static void Fields(UloIDed* object, Archive& archive) {
    T* self = static_cast<T*>(object);
    if constexpr (IsInherited<typename T::UloParent>(&T::template Fields<Archive>)) {
      archive.template Base<typename T::UloParent>(self);
    } else {
      self->T::Fields(archive);
    }
  }
  template <class T>
  static UloMetaType::Row Describe() {
    UloMetaType::Row row{T::kUloName,
                         T::kUloRevision,
                         T::kUloGuid[0] ? HWxGUID(T::kUloGuid) : HWxGUID::FromName(T::kUloName),
                         T::UloParent::Meta(),
                         sizeof(T),
                         nullptr,
                         &Fields<T, UloBaseStream>,
                         &Fields<T, UloStream>,
                         typeid(T).name()};
    if constexpr (!std::is_abstract_v<T>) row.construct = &Construct<T>;
    return row;
  }

  template <class T>
  static auto PostRestore(T* object, uint16_t stored) {
    return object->T::PostRestore(stored);
  }

 private:
  template <class Parent, class Declaring, class Archive>
  static constexpr bool IsInherited(void (Declaring::*)(Archive&)) {
    return std::is_base_of_v<Declaring, Parent>;
  }
};

// The records by class, as the parts of the system that name classes by type ask for them.
template <class T>
struct UloMeta {
  static const UloMetaType* Get() { return T::Meta(); }
  static const UloMetaType* _GetMeta(const T*) { return T::Meta(); }
};

// First line of a persistent class: class, base class, revision and, where it is fixed, the class GUID.
#define ULO_PERSISTENT(Class, BaseClass, revision, ...) \
 public:                                                \
  static const UloMetaType* Meta();                     \
  const UloMetaType* GetMeta() const override;          \
                                                        \
 private:                                               \
  friend struct ::UloAccess;                            \
  using UloParent = BaseClass;                          \
  static constexpr const char* kUloName = #Class;       \
  static constexpr uint16_t kUloRevision = revision;    \
  static constexpr const wchar_t* kUloGuid = ULO_GUID_OR_NONE(__VA_ARGS__);
#define ULO_GUID_OR_NONE(...) L"" __VA_ARGS__

// Once in the source file of the class: makes its record, before any document exists.
#define ULO_REGISTER(Class)                                      \
  const UloMetaType* Class::Meta() {                             \
    static const UloMetaType meta(UloAccess::Describe<Class>()); \
    return &meta;                                                \
  }                                                              \
  const UloMetaType* Class::GetMeta() const { return Meta(); }   \
  [[maybe_unused]] static const UloMetaType* const uloRegistered##Class = Class::Meta();
