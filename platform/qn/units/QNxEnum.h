#pragma once

#include <string>
#include <string_view>

#include "qn/units/QNxValueState.h"

// A state that is one of a few values; any number can be stored.
class QNxEnum : public QNxValueState<uint16_t> {
  ULO_PERSISTENT(QNxEnum, QNxState, 0)
 public:
  QNxEnum(const UloRef<QNxFragment>& fragment, int value) : QNxValueState(fragment, static_cast<uint16_t>(value)) {}

 protected:
  QNxEnum() = default;
  // Whether the text of an enumeration has the value, and all values that it has, for people: "0 base, 1 cut"
  static bool Has(std::string_view enumerators, int value);
  static std::string Tell(std::string_view enumerators);
};

// Makes a kind of enumeration with the names of its values.
#define ENUM(Class, Values, ...)                                                        \
  class Class : public QNxEnum {                                                        \
    ULO_PERSISTENT(Class, QNxEnum, 0)                                                   \
   public:                                                                              \
    enum Values : int { __VA_ARGS__ };                                                  \
    static bool IsChoice(int value) { return Has(#__VA_ARGS__, value); }                \
    static std::string Choices() { return Tell(#__VA_ARGS__); }                         \
    Class(const UloRef<QNxFragment>& fragment, int value) : QNxEnum(fragment, value) {} \
                                                                                        \
   protected:                                                                           \
    Class() = default;                                                                  \
  };
#include "qn/units/QNxEnumKinds.def"
#undef ENUM
