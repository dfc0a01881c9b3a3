#pragma once

#include <compare>
#include <cstddef>
#include <functional>
#include <type_traits>
#include <utility>

// Shares an object that counts its holders (AddRef, Release); the last holder to go deletes it.
template <class T>
class SmartPtr {
 public:
  constexpr SmartPtr() = default;
  constexpr SmartPtr(std::nullptr_t) {}
  SmartPtr(T* object) : object_(object) {
    if (object_) object_->AddRef();
  }
  SmartPtr(const SmartPtr& other) : SmartPtr(other.object_) {}
  SmartPtr(SmartPtr&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> SmartPtr(const SmartPtr<U>& other) : SmartPtr(static_cast<T*>(other.Get())) {}
  // Narrows by class: null when the object is of another class.
  template <class U>
  requires(!std::is_convertible_v<U*, T*>) explicit SmartPtr(const SmartPtr<U>& other)
      : SmartPtr(dynamic_cast<T*>(other.Get())) {}
  ~SmartPtr() {
    if (object_) object_->Release();
  }

  SmartPtr& operator=(SmartPtr other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }

  T* Get() const { return object_; }
  T* operator->() const { return object_; }
  T& operator*() const { return *object_; }
  explicit operator bool() const { return object_ != nullptr; }
  bool IsNull() const { return object_ == nullptr; }

  template <class U>
  bool operator==(const SmartPtr<U>& other) const {
    return object_ == other.Get();
  }
  bool operator==(const T* other) const { return object_ == other; }
  bool operator==(std::nullptr_t) const { return object_ == nullptr; }
  std::strong_ordering operator<=>(const SmartPtr& other) const {
    return std::compare_three_way()(object_, other.object_);
  }

 private:
  T* object_ = nullptr;
};

template <class T>
struct std::hash<SmartPtr<T>> {
  std::size_t operator()(const SmartPtr<T>& pointer) const noexcept { return std::hash<T*>()(pointer.Get()); }
};
