#pragma once

#include <concepts>
#include <type_traits>
#include <utility>

#include "ulo/UloMetaType.h"

// Makes a persistent class that adds only its name to its base: made like it, stored like it, found by its own type.
#define QNX_PLAIN_CLASS(Class, BaseClass, revision)                                                          \
  class Class : public BaseClass {                                                                           \
    ULO_PERSISTENT(Class, BaseClass, revision)                                                               \
   public:                                                                                                   \
    template <class First, class... More>                                                                    \
    requires(!std::same_as<std::remove_cvref_t<First>, Class>) explicit Class(First&& first, More&&... more) \
        : BaseClass(std::forward<First>(first), std::forward<More>(more)...) {}                              \
                                                                                                             \
   protected:                                                                                                \
    Class() = default;                                                                                       \
  };
