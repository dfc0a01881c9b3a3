#pragma once

#include <algorithm>
#include <concepts>
#include <iterator>
#include <optional>
#include <type_traits>
#include <utility>

#include "ulo/UloHeap.h"
#include "ulo/UloJournal.h"

// Notes that a field at this address changes; the journal when the old value must be kept.
UloJournal* UloChanging(const void* address);

namespace ulo {
template <class T>
concept List = requires(T& t, typename T::value_type v) {
  t.push_back(v);
  t.insert(t.begin(), v);
};
template <class T>
concept Map = requires {
  typename T::mapped_type;
};
template <class T>
concept Set = !Map<T> && requires {
  typename T::key_type;
};
template <class T>
concept Iterable = requires(const T& t) {
  std::begin(t);
  std::end(t);
};

// Large values say how much they hold by a function UloBytes(value).
template <class T>
size_t BytesOf(const T& value) {
  if constexpr (requires { UloBytes(value); }) return UloBytes(value);
  return 0;
}

template <class T>
struct ValueStep final : UloStep {
  ValueStep(T* target, T old) : target(target), old(std::move(old)) {}
  size_t HeldBytes() const { return BytesOf(old); }
  void Swap() override { std::swap(*target, old); }
  T* target;
  T old;
};

// Undo step of a list in which one element was put in (no value kept) or taken out.
template <class T>
struct ListStep final : UloStep {
  ListStep(T* target, size_t at, std::optional<typename T::value_type> value)
      : target(target), at(at), value(std::move(value)) {}
  void Swap() override {
    // Loading and migrating may have changed the list without a record.
    if (at > target->size() || (!value && at == target->size())) return;
    auto place = target->begin() + static_cast<std::ptrdiff_t>(at);
    if (value) {
      target->insert(place, std::move(*value));
      value.reset();
    } else {
      value.emplace(std::move(*place));
      target->erase(place);
    }
  }
  T* target;
  size_t at;
  std::optional<typename T::value_type> value;
};

template <class T>
struct ElementStep final : UloStep {
  ElementStep(T* target, size_t at, typename T::value_type old) : target(target), at(at), old(std::move(old)) {}
  void Swap() override {
    if (at < target->size()) std::swap((*target)[at], old);
  }
  T* target;
  size_t at;
  typename T::value_type old;
};

// Undo step of a map or set: the value that stood under one key.
template <class T>
struct KeyStep final : UloStep {
  using Node = typename T::node_type;
  KeyStep(T* target, typename T::key_type key, Node old) : target(target), key(std::move(key)), old(std::move(old)) {}
  size_t HeldBytes() const {
    if constexpr (Map<T>) return old ? BytesOf(old.mapped()) : 0;
    return 0;
  }
  void Swap() override {
    Node now = target->extract(key);
    if (old) target->insert(std::move(old));
    old = std::move(now);
  }
  T* target;
  typename T::key_type key;
  Node old;
};
}  // namespace ulo

// The one kind of member of a persistent object: reads as its value, keeps the old one when it is changed inside a
// transaction. Lives only in memory of a segment.
template <class T>
class UloField {
 public:
  using Value = T;

  UloField() = default;
  UloField(T value) : value_(std::move(value)) {}
  UloField(const UloField& other) : value_(other.value_) {}
  UloField& operator=(const UloField& other) { return *this = other.value_; }

  const T& Get() const { return value_; }
  operator const T&() const { return value_; }
  const T& operator*() const { return value_; }
  // The members of the value; for a reference or pointer those of its target.
  auto operator->() const {
    if constexpr (std::is_pointer_v<T> || requires(const T& t) { t.operator->(); }) {
      return value_;
    } else {
      return &value_;
    }
  }

  UloField& operator=(T value) {
    if constexpr (std::equality_comparable<T>) {
      if (value_ == value) return *this;
    }
    if (UloJournal* journal = UloChanging(this)) {
      journal->Push<ulo::ValueStep<T>>(UloHeap::SegmentOf(this), &value_, std::move(value_));
    }
    value_ = std::move(value);
    return *this;
  }

  // The whole value for changing. A copy is kept, so for small values only.
  T& Edit() {
    if (UloJournal* journal = UloChanging(this)) {
      auto* last = dynamic_cast<ulo::ValueStep<T>*>(journal->Last());
      if (!last || last->target != &value_) {
        journal->Push<ulo::ValueStep<T>>(UloHeap::SegmentOf(this), &value_, value_);
      }
    }
    return value_;
  }

  // The value itself, for loading: replaces it without a trace in the journal.
  T& Raw() { return value_; }

  auto begin() const requires ulo::Iterable<T> { return value_.begin(); }
  auto end() const requires ulo::Iterable<T> { return value_.end(); }
  size_t size() const requires ulo::Iterable<T> { return value_.size(); }
  bool empty() const requires ulo::Iterable<T> { return value_.empty(); }

  // Lists
  template <class E = T>
  void Append(typename E::value_type element) requires ulo::List<T> {
    Insert(value_.size(), std::move(element));
  }
  template <class E = T>
  void Insert(size_t at, typename E::value_type element) requires ulo::List<T> {
    if (UloJournal* journal = UloChanging(this)) {
      journal->Push<ulo::ListStep<T>>(UloHeap::SegmentOf(this), &value_, at, std::nullopt);
    }
    value_.insert(value_.begin() + static_cast<std::ptrdiff_t>(at), std::move(element));
  }
  void Erase(size_t at) requires ulo::List<T> {
    auto place = value_.begin() + static_cast<std::ptrdiff_t>(at);
    if (UloJournal* journal = UloChanging(this)) {
      journal->Push<ulo::ListStep<T>>(UloHeap::SegmentOf(this), &value_, at, std::move(*place));
    }
    value_.erase(place);
  }
  template <class E = T>
  void Replace(size_t at, typename E::value_type element) requires ulo::List<T> {
    if (UloJournal* journal = UloChanging(this)) {
      journal->Push<ulo::ElementStep<T>>(UloHeap::SegmentOf(this), &value_, at, std::move(value_[at]));
    }
    value_[at] = std::move(element);
  }
  // Takes out the first equal element; false when there is none.
  template <class E = T>
  bool Remove(const typename E::value_type& element) requires ulo::List<T> {
    auto found = std::find(value_.begin(), value_.end(), element);
    if (found == value_.end()) return false;
    Erase(static_cast<size_t>(found - value_.begin()));
    return true;
  }
  template <class E = T>
  bool Contains(const typename E::value_type& element) const requires ulo::List<T> {
    return std::find(value_.begin(), value_.end(), element) != value_.end();
  }

  // Maps and sets
  template <class E = T>
  void Put(typename E::key_type key, typename E::mapped_type mapped) requires ulo::Map<T> {
    Drop(key);
    Added(key);
    value_.emplace(std::move(key), std::move(mapped));
  }
  template <class E = T>
  bool Add(typename E::key_type key) requires ulo::Set<T> {
    if (value_.contains(key)) return false;
    Added(key);
    value_.insert(std::move(key));
    return true;
  }
  template <class E = T>
  bool Drop(const typename E::key_type& key) requires(ulo::Map<T> || ulo::Set<T>) {
    if (!value_.contains(key)) return false;
    UloJournal* journal = UloChanging(this);
    typename E::key_type kept = key;  // the argument may live in the node that goes
    auto node = value_.extract(kept);
    if (journal) {
      journal->Push<ulo::KeyStep<T>>(UloHeap::SegmentOf(this), &value_, std::move(kept), std::move(node));
    }
    return true;
  }

 private:
  template <class K>
  void Added(const K& key) {
    if (UloJournal* journal = UloChanging(this)) {
      journal->Push<ulo::KeyStep<T>>(UloHeap::SegmentOf(this), &value_, key, typename T::node_type{});
    }
  }

  T value_{};
};
