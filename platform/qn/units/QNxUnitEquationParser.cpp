/*
 * Computes an expression while reading it, without building a tree. Tokenizer cuts the text into
 * tokens, and Reader descends over them from Sum through Product, Signed, WithUnit and Power to
 * Primary, which comes back to Sum for parentheses and arguments. Each step returns a Term with
 * its value, dimension and place in the text. Where a bare number gets a unit, Give converts the
 * value and notes the place, and Completed writes the noted units into the text at the end. A
 * failure clears ok_ and jumps to the end token, which stops the loops.
 */
#include "qn/units/QNxUnitEquationParser.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>

namespace {
constexpr QNxDimension kAngle{{0, 1, 0, 0, 0}};
// Bounds the recursion and so the use of the stack. Parentheses, arguments and chained powers
// count together: 200 open parentheses pass, the 201st fails.
constexpr int kDeepest = 200;

// The sort of value that a function takes and gives
enum Shape { E_Angle, E_ToAngle, E_Root, E_Keeps, E_Number, E_Alike, E_Power, E_Value };
struct Word {
  std::wstring_view text;
  Shape shape;
  // Set for the shapes that Apply handles, null for the others.
  double (*one)(double);
  // The number behind a constant; for min and max the sign by which Call compares.
  double value;
};
// StringCache gives these out by position, so a new word belongs at the end; one put in between
// would shift the numbers of those after it.
constexpr Word kWords[] = {
    {L"sin", E_Angle, std::sin, 0},
    {L"cos", E_Angle, std::cos, 0},
    {L"tan", E_Angle, std::tan, 0},
    {L"asin", E_ToAngle, std::asin, 0},
    {L"acos", E_ToAngle, std::acos, 0},
    {L"atan", E_ToAngle, std::atan, 0},
    {L"sqrt", E_Root, std::sqrt, 0},
    {L"abs", E_Keeps, std::fabs, 0},
    {L"floor", E_Number, std::floor, 0},
    {L"exp", E_Number, std::exp, 0},
    {L"ln", E_Number, std::log, 0},
    {L"log", E_Number, std::log10, 0},
    {L"PI", E_Value, nullptr, std::numbers::pi},
    {L"E", E_Value, nullptr, std::numbers::e},
    {L"ceil", E_Number, std::ceil, 0},
    {L"round", E_Number, std::round, 0},
    {L"min", E_Alike, nullptr, -1},
    {L"max", E_Alike, nullptr, 1},
    {L"pow", E_Power, nullptr, 0},
};

const Word* FindWord(std::wstring_view text) {
  const Word* found = std::find_if(std::begin(kWords), std::end(kWords), [&](const Word& w) { return w.text == text; });
  return found == std::end(kWords) ? nullptr : found;
}

bool IsDigit(wchar_t c) { return c >= L'0' && c <= L'9'; }
// Everything from 0xC0 up counts as a letter, so accented and Greek letters work in names, while
// the degree sign (0xB0) does not.
bool IsLetter(wchar_t c) { return (c >= L'a' && c <= L'z') || (c >= L'A' && c <= L'Z') || c == L'_' || c >= 0xC0; }

size_t EndOfName(std::wstring_view text, size_t at) {
  while (at < text.size() && (IsLetter(text[at]) || IsDigit(text[at]))) ++at;
  return at;
}

size_t EndOfNumber(std::wstring_view text, size_t at) {
  const auto digits = [&] {
    while (at < text.size() && IsDigit(text[at])) ++at;
  };
  digits();
  if (at < text.size() && text[at] == L'.') ++at;
  digits();
  // An exponent counts if a digit follows, perhaps after a sign: "2e3" is one number, but "2em"
  // ends after the 2 and leaves "em" to be read as a name.
  if (at < text.size() && (text[at] == L'e' || text[at] == L'E')) {
    const size_t sign = at + 1 < text.size() && (text[at + 1] == L'+' || text[at + 1] == L'-') ? 1 : 0;
    if (at + 1 + sign < text.size() && IsDigit(text[at + 1 + sign])) {
      at += 1 + sign;
      digits();
    }
  }
  return at;
}

// Units win over words, and what is neither counts as a parameter, whether or not one exists; that
// shows when Reader looks it up. Case matters: "PI" is the constant, "Pi" is not.
QNxUnitEquationParser::TokenKind KindOf(std::wstring_view name) {
  QNxUnit unit;
  if (QNxUnit::Find(name, unit)) return QNxUnitEquationParser::E_Unit;
  const Word* word = FindWord(name);
  if (!word) return QNxUnitEquationParser::E_Parameter;
  return word->shape == E_Value ? QNxUnitEquationParser::E_Constant : QNxUnitEquationParser::E_Function;
}

// A value with the place of its text, where a unit can be written in.
struct Term : QNxQuantity {
  size_t begin = 0;
  size_t end = 0;
  // False after a sum or product, which needs parentheses before a unit: "2 + 3" has to become "(2
  // + 3) mm", since "2 + 3 mm" ties the unit to the 3.
  bool atom = true;  // a unit may follow it as it stands

  // Being bare is not enough, because Product keeps the flag when one factor is bare: 2 * 5 mm is
  // bare but already has a length.
  bool TakesUnit() const { return bare && dimension.IsNone(); }
};

class Reader {
 public:
  // How a fraction before a unit is read: 1/2 in
  enum EFractions { E_OneByTwoInches, E_HalfAnInch };

  Reader(std::wstring_view text, const QNxUnitComplex& expected, const QNxUnitSystem* system,
         const QNxUnitEquationParser::Lookup& lookup, EFractions fractions)
      : fractions_(fractions),
        text_(text),
        expected_(expected),
        system_(system),
        lookup_(lookup),
        tokens_(QNxUnitEquationParser::Tokenizer(text)) {}

  QNxUnitEquationParser::Result Read() {
    QNxUnitEquationParser::Result result;
    // Only a word that can be a parameter is taken as the name before "="; "mm = 5" stays unread
    // here and fails later as an expression.
    if (tokens_.size() > 1 && Now().kind == QNxUnitEquationParser::E_Parameter && Char(tokens_[1]) == L'=') {
      result.name = Text(Now());
      next_ = 2;
    }
    const size_t begin = Now().begin;
    Term value = Sum();
    if (value.TakesUnit() && !expected_.IsEmpty()) Give(value, expected_);
    // Leftover tokens, as in "2 3", make the text invalid. The old ok_ has to stay in the test,
    // because Fail also leaves the reader on the end token.
    ok_ = ok_ && Now().kind == QNxUnitEquationParser::E_End;
    if (!expected_.IsEmpty()) ok_ = ok_ && value.dimension == expected_.Dimension();
    if (!ok_) return {};
    result.valid = true;
    result.value = value.value;
    result.dimension = value.dimension;
    result.text = Completed(begin);
    result.parameters = std::move(parameters_);
    return result;
  }

 private:
  using Token = QNxUnitEquationParser::Token;
  struct Written {
    size_t begin, end;
    bool atom;
    std::wstring unit;
  };

  const Token& Now() const { return tokens_[next_]; }
  std::wstring_view Text(const Token& token) const { return text_.substr(token.begin, token.end - token.begin); }
  wchar_t Char(const Token& token) const {
    return token.kind == QNxUnitEquationParser::E_Operator ? text_[token.begin] : L'\0';
  }
  bool Take(wchar_t sign) {
    if (Char(Now()) != sign) return false;
    ++next_;
    return true;
  }
  // Parks the reader on the end token, where Char matches no sign. Callers may therefore carry on
  // with the empty term they get; ok_ is not set back to true.
  Term Fail() {
    ok_ = false;
    next_ = tokens_.size() - 1;
    return {};
  }
  // Every result passes here: what is not finite is no value.
  Term Done(Term term, size_t begin) {
    // Catches division by zero, overflow, sqrt(-1) and ln(0) in one place, so the operations
    // themselves don't check.
    if (!std::isfinite(term.value)) return Fail();
    term.begin = begin;
    // The last token taken closes the term, so the place includes a closing parenthesis.
    term.end = next_ > 0 ? tokens_[next_ - 1].end : begin;
    return term;
  }

  // The expected unit goes first where its dimension fits: with inches expected, the 2 in "3 mm +
  // 2" means inches even in a millimetre document.
  QNxUnitComplex UnitOf(const QNxDimension& dimension) const {
    return !expected_.IsEmpty() && expected_.Dimension() == dimension ? expected_
                                                                      : QNxUnitComplex::Of(dimension, system_);
  }
  void Give(Term& term, const QNxUnitComplex& unit) {
    term.bare = false;
    term.dimension = unit.Dimension();
    // A unitless unit settles that the number is plain; there is nothing to convert or to write
    // into the text.
    if (term.dimension.IsNone()) return;
    // A bare 5 given millimetres becomes 5 * 0.1 = 0.5, as lengths are kept in centimetres.
    term.value *= unit.ToInternal();
    written_.push_back({term.begin, term.end, term.atom, unit.Name()});
  }
  // Gives a bare quantity the unit of the other one.
  void MakeAlike(Term& a, Term& b) {
    // Two bare numbers stay bare, so that their sum can still take a unit as a whole later on.
    if (a.TakesUnit() && b.TakesUnit()) return;
    if (a.TakesUnit()) Give(a, UnitOf(b.dimension));
    if (b.TakesUnit()) Give(b, UnitOf(a.dimension));
    a.bare = b.bare = false;
    if (a.dimension != b.dimension) Fail();
  }

  Term Sum() {
    Term sum = Product();
    while (ok_) {
      const bool minus = Char(Now()) == L'-';
      if (!minus && Char(Now()) != L'+') break;
      ++next_;
      Term next = Product();
      // Goes from left to right: in "2 + 3 + 4 mm" the bare 5 meets 4 mm and takes a length unit
      // for the whole "2 + 3". With millimetres that gives 0.5 + 0.4 = 0.9.
      MakeAlike(sum, next);
      sum.value += minus ? -next.value : next.value;
      sum.atom = false;
      sum = Done(sum, sum.begin);
    }
    return sum;
  }

  Term Product() {
    Term product = Signed();
    while (ok_) {
      const bool over = Char(Now()) == L'/';
      if (!over && Char(Now()) != L'*') break;
      ++next_;
      const Term next = Signed();
      product.value = over ? product.value / next.value : product.value * next.value;
      product.dimension.Add(next.dimension, over ? -1 : 1);
      // One bare factor is enough to let the product take a unit, so 2 * n can become a length
      // even if the parameter n is a plain number.
      product.bare = product.bare || next.bare;
      product.atom = false;
      product = Done(product, product.begin);
    }
    return product;
  }

  // The sign applies after powers and units are read, so -2^2 is -4. Signs may repeat, and two
  // minuses cancel out.
  Term Signed() {
    const size_t begin = Now().begin;
    bool minus = false;
    while (Char(Now()) == L'-' || Char(Now()) == L'+') minus ^= Char(tokens_[next_++]) == L'-';
    Term term = WithUnit();
    if (minus) term.value = -term.value;
    return Done(term, begin);
  }

  // A unit binds more tightly than "*" and "/" but less than a power: "2^3 mm" is 8 mm, while "1/2
  // in" divides 1 by 2 in.
  Term WithUnit() {
    Term term = Power();
    if (!ok_ || Now().kind != QNxUnitEquationParser::E_Unit) return term;
    if (!term.dimension.IsNone()) return Fail();
    QNxUnit unit;
    QNxUnit::Find(Text(Now()), unit);
    ++next_;
    // The power here belongs to the unit alone: "2 mm^2" is 2 * 0.1^2 = 0.02 square centimetres.
    const int power = Take(L'^') ? UnitPower() : 1;
    term.value *= std::pow(unit.ToInternal(), power);
    term.dimension.Add(unit.Dimension(), power);
    term.bare = term.atom = false;
    return Done(term, term.begin);
  }

  int UnitPower() {
    const bool minus = Take(L'-');
    // Anything but a number becomes 0, which the range test below turns down together with
    // fractions and powers above 9.
    const double power = Now().kind == QNxUnitEquationParser::E_Number ? Now().number : 0;
    if (power != std::floor(power) || power < 1 || power > 9) {
      Fail();
      return 1;
    }
    ++next_;
    return minus ? -static_cast<int>(power) : static_cast<int>(power);
  }

  Term Power() {
    const Term base = Primary();
    if (!ok_ || !Take(L'^')) return base;
    const bool minus = Take(L'-');
    if (!Deeper()) return Fail();
    // Calling itself for the exponent makes powers group from the right: 2^3^2 is 2^9 = 512. A
    // minus covers the whole exponent, so 2^-2^2 is 2^-4.
    Term exponent = Power();
    --depth_;
    if (minus) exponent.value = -exponent.value;
    return Done(Raise(base, exponent), base.begin);
  }

  Term Raise(Term base, const Term& exponent) {
    if (!exponent.dimension.IsNone()) return Fail();
    for (int& power : base.dimension.power) {
      // The powers of a dimension are whole numbers, so the result must be too: an area to the
      // power 0.5 is a length, but a length to the power 0.5 fails.
      const double raised = power * exponent.value;
      if (raised != std::round(raised) || std::abs(raised) > 9) return Fail();
      power = static_cast<int>(raised);
    }
    base.value = std::pow(base.value, exponent.value);
    return base;
  }

  Term Primary() {
    const Token token = Now();
    const size_t begin = token.begin;
    if (Take(L'(')) {
      Term inner = Inner();
      inner.atom = true;
      return Take(L')') ? Done(inner, begin) : Fail();
    }
    // The end token is refused before next_ moves on, which keeps next_ inside tokens_.
    if (token.kind == QNxUnitEquationParser::E_End) return Fail();
    ++next_;
    Term term;
    switch (token.kind) {
      case QNxUnitEquationParser::E_Number:
        term.value = token.number;
        term.bare = true;
        // Takes the fraction as one number before WithUnit sees the unit: "1/2 in" becomes 0.5 in,
        // that is 1.27 centimetres.
        if (fractions_ == E_HalfAnInch && IsFraction()) term.value /= tokens_[next_ + 1].number, next_ += 2;
        return Done(term, begin);
      case QNxUnitEquationParser::E_Constant:
        term.value = FindWord(Text(token))->value;
        term.bare = true;
        return Done(term, begin);
      case QNxUnitEquationParser::E_Unit: {
        QNxUnit unit;
        QNxUnit::Find(Text(token), unit);
        // A unit without a number means one of it, which lets "kg/m^3" be read as an ordinary
        // product.
        term.value = unit.ToInternal();
        term.dimension = unit.Dimension();
        return Done(term, begin);
      }
      case QNxUnitEquationParser::E_Function:
        return Done(Call(*FindWord(Text(token))), begin);
      case QNxUnitEquationParser::E_Parameter:
        return Parameter(token);
      default:
        return Fail();
    }
  }

  // Whether "/ number unit" follows
  bool IsFraction() const {
    // The order of the tests keeps the indexes in range: after an operator there is at least the
    // end token, and after a number one more.
    return Char(Now()) == L'/' && tokens_[next_ + 1].kind == QNxUnitEquationParser::E_Number &&
           tokens_[next_ + 2].kind == QNxUnitEquationParser::E_Unit;
  }

  Term Parameter(const Token& token) {
    Term term;
    // The lookup fills the quantity inside the term, which starts as not bare. A plain number from
    // a parameter thus doesn't take a unit in a sum unless the lookup marks it bare.
    if (!lookup_ || !lookup_(Text(token), term)) return Fail();
    if (std::find(parameters_.begin(), parameters_.end(), Text(token)) == parameters_.end()) {
      parameters_.emplace_back(Text(token));
    }
    return Done(term, token.begin);
  }

  Term Call(const Word& word) {
    if (!Take(L'(')) return Fail();
    Term value = Inner();
    if (word.shape == E_Alike || word.shape == E_Power) {
      if (!Take(L',')) return Fail();
      Term second = Inner();
      if (word.shape == E_Power) {
        value = Raise(value, second);
      } else {
        MakeAlike(value, second);
        // The sign turns one comparison into both functions: for 2 and 5, max has 3 * 1 > 0 and
        // takes the 5, min has 3 * -1 < 0 and keeps the 2.
        if ((second.value - value.value) * word.value > 0) value.value = second.value;
      }
    } else {
      value = Apply(word, value);
    }
    return Take(L')') ? value : Fail();
  }

  Term Apply(const Word& word, Term value) {
    if (word.shape == E_Angle) {
      // A bare argument means the document's angle unit, or the expected one if that is an angle:
      // with degrees, sin(30) is 0.5.
      if (value.TakesUnit()) Give(value, UnitOf(kAngle));
      if (value.dimension != kAngle) return Fail();
      value.dimension = {};
    } else if (word.shape == E_Root) {
      for (int& power : value.dimension.power) {
        // Halves the powers, which must be even: the root of 4 mm^2 is the root of 0.04, so 0.2
        // centimetres or 2 mm.
        if (power % 2) return Fail();
        power /= 2;
      }
    } else if (word.shape != E_Keeps && !value.dimension.IsNone()) {
      // The value is in internal units, so floor(2.5 mm) would round 0.25 centimetres; a plain
      // number is required instead.
      return Fail();
    }
    if (word.shape == E_ToAngle) {
      value.dimension = kAngle;
      // The result is in radians already. Left bare, it could be converted once more as if it were
      // in degrees.
      value.bare = false;
    }
    value.value = word.one(value.value);
    return value;
  }

  bool Deeper() { return ++depth_ <= kDeepest; }
  Term Inner() {
    if (!Deeper()) return Fail();
    Term inner = Sum();
    --depth_;
    return inner;
  }

  std::wstring Completed(size_t from) {
    // Units are noted in the order in which they are decided: in "2 + sin(30) * 1 mm" the 30 gets
    // its unit before the 2 does.
    std::sort(written_.begin(), written_.end(), [](const Written& a, const Written& b) { return a.begin < b.begin; });
    std::wstring text;
    for (const Written& unit : written_) {
      text += text_.substr(from, unit.begin - from);
      const std::wstring_view value = text_.substr(unit.begin, unit.end - unit.begin);
      text += unit.atom ? std::wstring(value) : L"(" + std::wstring(value) + L")";
      text += L" " + unit.unit;
      from = unit.end;
    }
    text += text_.substr(from);
    while (!text.empty() && text.back() == L' ') text.pop_back();
    return text;
  }

  EFractions fractions_;
  std::wstring_view text_;
  // Held by reference, like the lookup, and text_ is a view: what the caller passed must outlive
  // the Reader.
  const QNxUnitComplex& expected_;
  const QNxUnitSystem* system_;
  const QNxUnitEquationParser::Lookup& lookup_;
  std::vector<Token> tokens_;
  size_t next_ = 0;
  int depth_ = 0;
  bool ok_ = true;
  std::vector<Written> written_;
  std::vector<std::wstring> parameters_;
};
}  // namespace

std::vector<QNxUnitEquationParser::Token> QNxUnitEquationParser::Tokenizer(std::wstring_view text) {
  std::vector<Token> tokens;
  for (size_t at = 0; at < text.size();) {
    const wchar_t c = text[at];
    if (c == L' ' || c == L'\t') {
      ++at;
      continue;
    }
    // A character that fits nothing below becomes an unknown token of length one, so the loop
    // moves on and Primary or the end test rejects it.
    Token token{E_Unknown, at, at + 1};
    if (IsDigit(c) || (c == L'.' && at + 1 < text.size() && IsDigit(text[at + 1]))) {
      token.end = EndOfNumber(text, at);
      // EndOfNumber accepts plain digits, point, sign and "e", so narrowing the characters loses
      // nothing. The decimal sign is a point in any locale.
      const std::string digits(text.begin() + static_cast<std::ptrdiff_t>(at),
                               text.begin() + static_cast<std::ptrdiff_t>(token.end));
      const auto read = std::from_chars(digits.data(), digits.data() + digits.size(), token.number);
      // A number out of range, such as 1e999, stays unknown and makes the expression invalid.
      if (read.ec == std::errc()) token.kind = E_Number;
    } else if (IsLetter(c)) {
      token.end = EndOfName(text, at);
      token.kind = KindOf(text.substr(at, token.end - at));
    } else if (std::wstring_view(L"+-*/^(),=").find(c) != std::wstring_view::npos) {
      token.kind = E_Operator;
    }
    at = token.end;
    tokens.push_back(token);
  }
  // Reader relies on this last token: it looks at the current one without checking the size.
  tokens.push_back({E_End, text.size(), text.size()});
  return tokens;
}

std::wstring_view QNxUnitEquationParser::StringCache(size_t index) {
  return index < std::size(kWords) ? kWords[index].text : std::wstring_view();
}

QNxUnitEquationParser::Result QNxUnitEquationParser::Evaluate(std::wstring_view text, const QNxUnitComplex& expected,
                                                              const QNxUnitSystem* system, const Lookup& lookup) {
  // With a length expected, "1/2 in" fails here as one over a length, and the second reading makes
  // it half an inch. With nothing expected the first reading is valid and stands. The lookup can
  // be asked again in the second reading.
  const Result read = Reader(text, expected, system, lookup, Reader::E_OneByTwoInches).Read();
  return read.valid ? read : Reader(text, expected, system, lookup, Reader::E_HalfAnInch).Read();
}

bool QNxUnitParserUtil::IsValidConstantStr(std::wstring_view text) {
  return KindOf(text) == QNxUnitEquationParser::E_Constant;
}
bool QNxUnitParserUtil::IsValidFunctionStr(std::wstring_view text) {
  return KindOf(text) == QNxUnitEquationParser::E_Function;
}
bool QNxUnitParserUtil::IsValidUnitStr(std::wstring_view text) { return KindOf(text) == QNxUnitEquationParser::E_Unit; }
bool QNxUnitParserUtil::IsValidNameStr(std::wstring_view text) {
  // The spelling has to be tested first, because KindOf would call "a b" or "2a" a parameter too.
  return !text.empty() && IsLetter(text[0]) && EndOfName(text, 0) == text.size() &&
         KindOf(text) == QNxUnitEquationParser::E_Parameter;
}
