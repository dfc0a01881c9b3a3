#pragma once

// Objects by which other modules hook into this one. The newest stands at the head, which is the one that is called.
template <class T>
class KVxHeadChain {
 public:
  KVxHeadChain(const KVxHeadChain&) = delete;
  KVxHeadChain& operator=(const KVxHeadChain&) = delete;

  static T* Head() { return head_; }

 protected:
  KVxHeadChain() : next_(head_) { head_ = static_cast<T*>(this); }
  ~KVxHeadChain() {
    T** at = &head_;
    while (*at && *at != this) at = &(*at)->KVxHeadChain::next_;
    if (*at) *at = next_;
  }

 private:
  static inline constinit T* head_ = nullptr;
  T* next_;
};
