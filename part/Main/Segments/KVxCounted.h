#pragma once

#include <utility>

#include "ulo/UloStream.h"

// A list or map that is stored as a count and its elements, without the head that the store gives to its containers.
template <class Count, class Container>
struct KVxCounted {
  KVxCounted() = default;
  explicit KVxCounted(Container container) : all(std::move(container)) {}
  explicit operator const Container&() const { return all; }

  Container all;
};

template <class Count, class Container>
struct UloCodec<KVxCounted<Count, Container>> {
  static void Put(UloBaseStream& s, const KVxCounted<Count, Container>& counted) {
    s.Put(static_cast<Count>(counted.all.size()));
    for (const auto& element : counted.all) s.Put(element);
  }
  static void Get(UloStream& s, KVxCounted<Count, Container>& counted) {
    using Element = decltype(Free(static_cast<typename Container::value_type*>(nullptr)));
    for (auto left = s.GetCountOf<Count>(1); left > 0; --left) {
      counted.all.insert(counted.all.end(), s.Get<Element>());
    }
  }

 private:
  // The key of a map's element is constant only inside the map.
  template <class T>
  static T Free(T*);
  template <class Key, class Mapped>
  static std::pair<Key, Mapped> Free(std::pair<const Key, Mapped>*);
};
