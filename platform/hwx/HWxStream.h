#pragma once

#include <locale>
#include <utility>

// A stream of the standard library whose numbers are the same in every language; a plain one takes the language that
// the host has set for its process (the test `language` finds those).
template <class Stream>
class HWxStream : public Stream {
 public:
  template <class... T>
  HWxStream(T&&... arguments) : Stream(std::forward<T>(arguments)...) {
    this->imbue(std::locale::classic());
  }
};
