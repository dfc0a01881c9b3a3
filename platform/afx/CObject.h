#pragma once

#include <cstdint>
#include <new>

class CObject;

// The run-time record of a class: its name, its size, its base and how an object is made. AFX_RUNTIME_CLASS makes one
// for each class.
struct CRuntimeClass {
  const char* name;
  std::uint32_t size;
  std::uint32_t schema;
  CObject* (*create)();
  CRuntimeClass* (*base)();

  // A new object of the class; null for a class that has no default constructor, and when memory is short.
  CObject* CreateObject() const { return create(); }
  bool IsDerivedFrom(const CRuntimeClass* other) const;
};

class CObject {
 public:
  virtual ~CObject() = default;

  virtual CRuntimeClass* GetRuntimeClass() const { return GetThisClass(); }
  bool IsKindOf(const CRuntimeClass* other) const { return GetRuntimeClass()->IsDerivedFrom(other); }

  static CObject* CreateObject() { return new (std::nothrow) CObject; }
  static CRuntimeClass* _GetBaseClass() { return nullptr; }
  static CRuntimeClass* GetThisClass() {
    static constinit CRuntimeClass record{"CObject", sizeof(CObject), 0xFFFF, &CObject::CreateObject,
                                          &CObject::_GetBaseClass};
    return &record;
  }

 protected:
  CObject() = default;
  CObject(const CObject&) = default;
  CObject& operator=(const CObject&) = default;
};

inline bool CRuntimeClass::IsDerivedFrom(const CRuntimeClass* other) const {
  for (const CRuntimeClass* at = this; at; at = at->base()) {
    if (at == other) return true;
  }
  return false;
}

// First line of a class that is asked for its class at run time or made by name. The record's base may be another
// class than the C++ base. The default constructor may be protected.
#define AFX_RUNTIME_CLASS(Class, RecordBase)                                                                           \
 public:                                                                                                               \
  CRuntimeClass* GetRuntimeClass() const override { return GetThisClass(); }                                           \
  static CRuntimeClass* _GetBaseClass() { return RecordBase::GetThisClass(); }                                         \
  static CObject* CreateObject() {                                                                                     \
    return []<class T>(T*) -> CObject* {                                                                               \
      if constexpr (requires { new T; }) return new (std::nothrow) T;                                                  \
      else return nullptr;                                                                                             \
    }(static_cast<Class*>(nullptr));                                                                                   \
  }                                                                                                                    \
  static CRuntimeClass* GetThisClass() {                                                                               \
    static constinit CRuntimeClass record{#Class, sizeof(Class), 0xFFFF, &Class::CreateObject, &Class::_GetBaseClass}; \
    return &record;                                                                                                    \
  }                                                                                                                    \
                                                                                                                       \
 private:
