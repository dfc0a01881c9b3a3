#pragma once

#include <cstdint>
#include <memory>
#include <type_traits>

#include "ulo/UloRef.h"

class UloIDed;

// The source of an event: a persistent object, or any other thing that is known by its address, such as the
// application.
class UloSource {
 public:
  UloSource(const UloRefBase& object) : ref_(object) {}
  template <class T>
  UloSource(const T* thing) {
    if constexpr (std::is_base_of_v<UloIDed, T>) {
      ref_ = UloRefBase(thing);
    } else if constexpr (std::is_polymorphic_v<T>) {
      address_ = dynamic_cast<const void*>(thing);
    } else {
      address_ = thing;
    }
  }

  const UloRefBase& Ref() const { return ref_; }  // null for a thing that is not persistent
  void* Address() const;
  uint64_t Key() const { return ref_.IsNull() ? kThing | reinterpret_cast<uintptr_t>(address_) : ref_.Key(); }

 private:
  static constexpr uint64_t kThing = uint64_t{1} << 63;

  UloRefBase ref_;
  const void* address_ = nullptr;
};

// Something that happens to its source. Raised through UloNotifier, before or after it happens.
class UloEvent {
 public:
  static constexpr uint32_t kDeleted = 0x10000;       // the source will be deleted
  static constexpr uint32_t kDatabaseGoes = 0x10001;  // it stays, but the database that holds it closes

  UloEvent(const UloSource& source, uint32_t code) : source_(source), code_(code) {}
  UloEvent& operator=(const UloEvent&) = delete;
  virtual ~UloEvent() = default;

  uint32_t Event() const { return code_; }
  const UloSource& Source() const { return source_; }
  UloRef<UloIDed> SubjectRef() const { return UloRef<UloIDed>::Trusted(source_.Ref()); }
  bool IsPost() const { return post_; }

  virtual bool Equal(const UloEvent& other) const;
  virtual std::unique_ptr<UloEvent> Clone() const;

 protected:
  UloEvent(const UloEvent&) = default;

 private:
  friend class UloNotifier;

  UloSource source_;
  uint32_t code_;
  mutable bool post_ = false;  // set by the notifier while it delivers
};
