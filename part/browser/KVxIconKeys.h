#pragma once

#include "hwx/HWxGUID.h"

// Base of each entry class that has icon keys of its own.
template <class Entry>
struct KVxIconKeys;

#define ICON_KEYS(Entry, ...)       \
  template <>                       \
  struct KVxIconKeys<class Entry> { \
    __VA_ARGS__                     \
  };
#define KEY(Name, value) static constexpr HWxGUID Name{value};
#include "browser/KVxIconKeys.def"
#undef ICON_KEYS
#undef KEY
