#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "qn/units/QNxUnit.h"

class QNxUnitSystem;

// A value in internal units. It is bare as long as no unit was named, and may still stand for any dimension.
struct QNxQuantity {
  double value = 0;
  QNxDimension dimension;
  bool bare = false;
};

// Reads an expression: sums, products and powers of numbers with units, constants, functions and parameters, perhaps
// after "name =". A bare number in a sum takes the unit of what it is added to, a bare result the expected unit.
class QNxUnitEquationParser {
 public:
  enum TokenKind { E_End, E_Number, E_Unit, E_Function, E_Constant, E_Operator, E_Unknown, E_Parameter = 14 };
  struct Token {
    TokenKind kind = E_End;
    size_t begin = 0;
    size_t end = 0;
    double number = 0;  // for a number
  };
  // Finds the value of a parameter; false when there is none of that name.
  using Lookup = std::function<bool(std::wstring_view name, QNxQuantity& value)>;

  struct Result {
    bool valid = false;
    double value = 0;
    QNxDimension dimension;
    std::wstring name;                     // before the "="
    std::wstring text;                     // the expression with every unit written out: it means the same everywhere
    std::vector<std::wstring> parameters;  // those that the expression names, each once
  };

  static Result Evaluate(std::wstring_view text, const QNxUnitComplex& expected, const QNxUnitSystem* system,
                         const Lookup& lookup);

  static std::vector<Token> Tokenizer(std::wstring_view text);
  // The names of functions and constants by number; 12 is "PI".
  static std::wstring_view StringCache(size_t index);
};

// Tells which words can't be names of parameters.
struct QNxUnitParserUtil {
  static bool IsValidConstantStr(std::wstring_view text);
  static bool IsValidFunctionStr(std::wstring_view text);
  static bool IsValidUnitStr(std::wstring_view text);
  // Whether a parameter can have this name.
  static bool IsValidNameStr(std::wstring_view text);
};
