/*
 * Checks the evaluation of expressions with units and the unit settings of a document. The tests
 * of expressions go through Evaluate, which hands the parser the Find lookup over a fixed table of
 * parameters, and compare the validity, the value and the completed text. Values come back in
 * centimetres and radians whatever unit is expected, so "1" with millimetres expected is 0.1. The
 * last test works on a database and lets a transaction lapse to see the units return.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "qn/units/QNxUnitEquationParser.h"
#include "qn/units/QNxUnitManager.h"
#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloTransaction.h"

namespace {
constexpr double pi = std::numbers::pi;

struct Parameter {
  const wchar_t* name;
  double value;
  // Exponents, length first and angle second: {{1}} is a length, {{0, 1}} an angle, and {} a plain
  // number.
  QNxDimension dimension;
};
// Parameters with their values in centimetres and radians
constexpr Parameter parameters[] = {
    {L"a", 2, {{1}}}, {L"b", 3, {}}, {L"tilt", pi / 6, {{0, 1}}}, {L"Größe_2", 5, {{1}}}};

// The parser calls this for names of parameters. An unknown name gives false and leaves value
// untouched.
bool Find(std::wstring_view name, QNxQuantity& value) {
  for (const Parameter& p : parameters) {
    if (p.name != name) continue;
    value.value = p.value;
    value.dimension = p.dimension;
    return true;
  }
  return false;
}

const QNxUnitComplex mm = QNxUnitMeter(0.001), inch = QNxUnitInch(), deg = QNxUnitDegree(), ul = QNxUnitConstant();
// The empty unit asks for no particular dimension: "7 kg/m^3" passes as 7 / 100^3 = 7e-6. Terms
// still have to fit each other, so "a + tilt" fails against it.
const QNxUnitComplex area({QNxUnitMeter(0.001), QNxUnitMeter(0.001)}), any;

QNxUnitEquationParser::Result Evaluate(std::wstring_view text, const QNxUnitComplex& expected) {
  return QNxUnitEquationParser::Evaluate(text, expected, nullptr, Find);
}

// Powers group from the right and bind tighter than the sign: 2^3^2 is 2^9 = 512 and -2^2 is -4.
// Division and subtraction group from the left, so 8/4/2 is 1 and 2-3-4 is -5.
TEST(Units, ValidExpressions) {
  const struct {
    const wchar_t* text;
    const QNxUnitComplex& expected;
    double value;
    // Plain numbers take on the unit that is expected or that their neighbours call for. "10 mm -
    // 2*3" becomes 10 mm - 6 mm, which is 1 - 0.6 = 0.4 cm; max(a, 30) gives 3, as 30 mm is more
    // than the 2 cm of a.
    const wchar_t* complete;  // null: as it is
  } cases[] = {
      {L"1", mm, 0.1, L"1 mm"},
      {L"0", deg, 0, L"0 deg"},
      {L"90 deg", deg, pi / 2, nullptr},
      {L"0.0 in", mm, 0, nullptr},
      {L"1.0 ul", ul, 1, nullptr},
      {L"0.125 in", mm, 0.3175, nullptr},
      {L"0.0001mm", mm, 0.00001, nullptr},
      {L"a * b", mm, 6, nullptr},
      {L"(PI rad)/2", deg, pi / 2, nullptr},
      {L" -5 ", inch, -12.7, L"-5 in"},
      {L"2+3 mm", mm, 0.5, L"2 mm+3 mm"},
      {L"10 mm - 2*3", mm, 0.4, L"10 mm - (2*3) mm"},
      {L"2*3 + 4", inch, 25.4, L"(2*3 + 4) in"},
      {L"(2+3)", mm, 0.5, L"(2+3) mm"},
      {L"a/b*2 + 1", mm, 2. * 2 / 3 + 0.1, L"a/b*2 + 1 mm"},
      {L"2 mm^2 + (3 mm)^2", area, 0.11, nullptr},
      {L"a^2", area, 4, nullptr},
      {L"sqrt(a*a*4)", mm, 4, nullptr},
      {L"sqrt(16)", mm, 0.4, L"sqrt(16) mm"},
      {L"2^3^2", ul, 512, nullptr},
      {L"-2^2", ul, -4, nullptr},
      {L"2^-1", ul, 0.5, nullptr},
      {L"8/4/2", ul, 1, nullptr},
      {L"2-3-4", ul, -5, nullptr},
      {L"--2", ul, 2, nullptr},
      {L"1.5e2 + .5 + 1.", ul, 151.5, nullptr},
      {L"sin(PI / 6)", ul, 0.5, L"sin((PI / 6) rad)"},
      {L"a * cos(60 deg)", mm, 1, nullptr},
      {L"acos(b - 2.5)", deg, pi / 3, nullptr},
      {L"tilt + 30", deg, pi / 3, L"tilt + 30 deg"},
      {L"max(a, 30)", mm, 3, L"max(a, 30 mm)"},
      {L"min(a, 30 mm)", mm, 2, nullptr},
      {L"round(b / 2) * 1 mm", mm, 0.2, nullptr},
      {L"pow(a, 2)", area, 4, nullptr},
      {L"Größe_2 / 2", mm, 2.5, nullptr},
      {L"7 kg/m^3", any, 7e-6, nullptr},
      {L"b + 2", any, 5, nullptr},
      {L"a + 2", any, 4, L"a + 2 cm"},
      {L"1 ft - 12 in", mm, 0, nullptr},
  };
  for (const auto& c : cases) {
    const auto result = Evaluate(c.text, c.expected);
    ASSERT_TRUE(result.valid) << std::string(c.text, c.text + wcslen(c.text));
    EXPECT_NEAR(result.value, c.value, 1e-12) << std::string(c.text, c.text + wcslen(c.text));
    EXPECT_EQ(result.text, c.complete ? c.complete : c.text);
    // Written out, it means the same whatever is expected.
    EXPECT_NEAR(Evaluate(result.text, any).value, result.value, 1e-12);
  }
}

TEST(Units, InvalidExpressions) {
  // One nests 100000 parentheses, the other as many powers, which group from the right. Both have
  // to end as invalid results and not exhaust the stack.
  const std::wstring deep(100000, L'('), powers = [] {
    std::wstring text = L"1";
    for (int i = 0; i < 100000; ++i) text += L"^1";
    return text;
  }();
  // The second member is a reference, so a row has to name a unit that lives on; a temporary would
  // be gone before the loop reads it.
  const std::pair<std::wstring, const QNxUnitComplex&> cases[] = {
      {L"", mm},
      {L" ", mm},
      {L"1 deg", mm},
      {L"1 ul", mm},
      {L"a * a", mm},
      {L"a + tilt", any},
      {L"1 mm + 1 ul", any},
      {L"unknown", mm},
      {L"1 +", mm},
      {L"* 1", mm},
      {L"(1", mm},
      {L"1)", mm},
      {L"1 2", mm},
      {L"1 mm mm", mm},
      {L"1..2", mm},
      {L"1/0", mm},
      {L"1/(1/0)", ul},
      {L"0/0", mm},
      {L"1e999", mm},
      {L"sqrt(-1)", ul},
      {L"sqrt(a)", any},
      {L"a^0.5", any},
      {L"2^a", any},
      {L"a^100000", any},
      {L"mm^1000000000000", any},
      {L"1 mm^0.5", any},
      {L"sin(a)", ul},
      {L"sin 1", ul},
      {L"max(1)", ul},
      {L"sin(1, 2)", ul},
      {L"exp(a)", ul},
      {L"1,5", mm},
      {L"0x10", mm},
      {L"1 $", mm},
      {L"x = ", mm},
      {L"mm = 5", mm},
      {L"PI = 3", ul},
      {L"x = y = 3", ul},
      {L"a.b", mm},
      {deep, mm},
      {powers, ul},
      {L"inf", ul},
      {L"nan", ul},
      {L"asin(2)", deg},
      {L"()", mm},
  };
  for (const auto& [text, expected] : cases) {
    // Cut to 30 characters, because two of the texts have 100000 or more.
    EXPECT_FALSE(Evaluate(text, expected).valid)
        << std::string(text.begin(), text.begin() + std::min<long>(text.size(), 30));
  }
}

TEST(Units, NamesInExpressions) {
  // The name before the equals sign is split off from the text. tilt / tilt cancels the angle, so
  // that both terms are lengths, and each parameter is listed once though it occurs twice.
  const auto named = Evaluate(L"width = 2 * a + tilt / tilt * a", mm);
  ASSERT_TRUE(named.valid);
  EXPECT_EQ(named.name, L"width");
  EXPECT_EQ(named.text, L"2 * a + tilt / tilt * a");
  EXPECT_EQ(named.parameters, (std::vector<std::wstring>{L"a", L"tilt"}));
  EXPECT_EQ(QNxUnitEquationParser::StringCache(12), L"PI");
  for (const wchar_t* text : {L"d0", L"_x", L"Breite"}) EXPECT_TRUE(QNxUnitParserUtil::IsValidNameStr(text));
  // Besides malformed names, those already taken by a unit, a function or a constant are refused.
  for (const wchar_t* text : {L"", L"0d", L"a b", L"mm", L"sin", L"PI", L"a-b"}) {
    EXPECT_FALSE(QNxUnitParserUtil::IsValidNameStr(text));
  }
}

TEST(Units, UnitsOfADocumentAreStoredAndUndone) {
  UloDatabase database;
  UloSegment* segment = database.CreateSegment(L"units", nullptr);
  database.StartTransacting();
  const UloRef<QNxUnitManager> manager = QNxUnitManager::Make(segment);
  // Fetched once and used to the end: the same object shows inches within the transaction and
  // millimetres after it.
  const QNxUnitSystem* system = manager->CurrentSystem();
  EXPECT_EQ(area.InstanceAllDefaults(system).Name(), L"mm^2");
  {
    UloTransaction transaction(L"inches");
    manager->System()->CurrentUnitSystem()->SetUnit(QNxUnitInch());
    EXPECT_EQ(QNxUnitComplex({QNxUnitMeter()}, {QNxUnitOf<QNxUnit::E_Second>()}).InstanceAllDefaults(system).Name(),
              L"in/s");
    EXPECT_EQ(system->Angle(), QNxUnitDegree());
  }
  // The transaction ended without Commit, which took the inches back.
  EXPECT_EQ(system->InstanceLength(), mm);
  EXPECT_EQ(mm.ReconstructString(2.54, QNxUnitComplex::E_ValueAndUnit), L"25.4 mm");
  EXPECT_EQ(area.BaseType().Name(), L"cm^2");
}
}  // namespace
