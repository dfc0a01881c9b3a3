/*
 * Checks how texts turn into parameters with equations, and how these follow each other when one
 * is edited, renamed or deleted. Make and Edit pass a text through QNxUnitUtil, Update recomputes
 * the part and returns the nodes that were computed, and Shown turns a parameter back into text.
 * Values are held in centimetres and radians whatever unit a text uses, so 10 mm is expected as 1.
 */
#include <gtest/gtest.h>

#include "Parts.h"
#include "qn/compute/QNxComputeContext.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/units/QNxUnitUtil.h"
#include "ulo/UloLoader.h"

namespace {
struct Parameters : testing::Test, TestPart {
  // Returns null when the text is refused. The unit applies to numbers written without one,
  // millimetres by default; the dimension name is for texts that bring no name of their own.
  UloRef<QNxReal> Make(const std::wstring& text, const QNxUnitComplex& unit = QNxUnitMeter(0.001)) {
    UloRef<QNxReal> real;
    UloRef<QNxEquation> equation;
    QNxUnitUtil::CreateRealAndEqn(text, units, fragment, unit, fragment->GetDimensionName(), real, equation);
    return real;
  }
  bool Edit(const UloRef<QNxReal>& real, const std::wstring& text) {
    UloRef<QNxEquation> equation;
    // Uses the unit type the parameter already has, so a bare number is read in that unit and a
    // text of another kind is refused.
    return QNxUnitUtil::EditRealAndEqn(text, units, fragment, real->GetUnitType(), real, equation);
  }
  std::wstring Shown(const UloRef<QNxReal>& real) {
    std::wstring text;
    EXPECT_TRUE(real->GetDisplayValue(units, text));
    return text;
  }
  // Hides the Update of TestPart. Each call has a context of its own, so the list covers that run
  // alone.
  QNxNodes Update() {
    QNxComputeContext context;
    EXPECT_TRUE(part->UpdateComponent(false, &context).IsOk());
    return context.ComputedNodes();
  }

  // Can use design here because the base TestPart is complete before this member is initialised.
  UloRef<QNxUnitManager> units = QNxUnitManager::Make(design);
};

bool Contains(const QNxNodes& nodes, const UloRef<QNxNode>& node) {
  return std::find(nodes.begin(), nodes.end(), node) != nodes.end();
}
}  // namespace

TEST_F(Parameters, FollowWhatTheyName) {
  const auto width = Make(L"width = 10"), height = Make(L"width * 2 + 5"), other = Make(L"7 mm");
  ASSERT_TRUE(width && height && other);
  EXPECT_EQ(width->GetName(), L"width");
  EXPECT_EQ(height->GetName(), L"d1");
  // 2 * 10 mm + 5 mm = 25 mm, held as 2.5.
  EXPECT_NEAR(height->GetValue(), 2.5, 1e-12);
  // Computes what is still pending, so that the next list shows only the effect of the edit.
  Update();

  ASSERT_TRUE(Edit(width, L"1 in"));
  const QNxNodes computed = Update();
  // 2 * 2.54 + 0.5 = 5.58; the bare 5 still means millimetres although width is now given in
  // inches.
  EXPECT_NEAR(height->GetValue(), 5.58, 1e-12);
  EXPECT_TRUE(Contains(computed, height->GetEquation()));
  EXPECT_FALSE(Contains(computed, other->GetEquation())) << "nothing that it names has changed";

  // A plain value replaces the equation of width, but height must go on following it: 2 * 1 + 0.5
  // = 2.5.
  width->SetValue(1);
  Update();
  EXPECT_FALSE(width->GetEquation());
  EXPECT_NEAR(height->GetValue(), 2.5, 1e-12);
  // 3 of a hundredth of a metre is 3, so height becomes 2 * 3 + 0.5 = 6.5.
  width->SetExpression({QNxUnitMeter(0.01), 3});
  Update();
  EXPECT_NEAR(height->GetValue(), 6.5, 1e-12) << "constants that change are followed like expressions";
  EXPECT_TRUE(QNxParamUtil::IsParamUsedInEquation(width));
  EXPECT_FALSE(QNxParamUtil::IsParamUsedInEquation(height));
}

TEST_F(Parameters, RefusedExpressionsChangeNothing) {
  const auto a = Make(L"a = 10");
  ASSERT_TRUE(Make(L"b = a + 1 mm") && Make(L"c = b * 2"));
  Update();
  const auto before = UloLoader::Save(*design);
  // In turn: a naming itself, a cycle through b, a longer one through c and b, a name in use, an
  // angle for a length, an unknown name, an empty text, and a unit as a name. Comparing the saved
  // bytes shows that a refusal leaves no trace in the segment.
  for (const wchar_t* text : {L"a", L"b", L"c + 1 mm", L"b = 3", L"5 deg", L"unknown", L"", L"mm = 3"}) {
    EXPECT_FALSE(Edit(a, text)) << std::string(text, text + wcslen(text));
    EXPECT_EQ(UloLoader::Save(*design), before);
  }
  for (const wchar_t* text : {L"a = 3", L"5 deg", L"1/0"}) EXPECT_FALSE(Make(text));
  double value = 42;
  EXPECT_FALSE(QNxUnitUtil::EqnIsDouble(L"c +", value, units, fragment, QNxUnitMeter()));
  // A refused text leaves the output value alone.
  EXPECT_EQ(value, 42);
  // Works without a unit manager or fragment as the text names nothing; 2 metres are 200
  // centimetres.
  EXPECT_TRUE(QNxUnitUtil::EqnIsDouble(L"2", value, {}, {}, QNxUnitMeter()));
  EXPECT_EQ(value, 200);
}

TEST_F(Parameters, NewNamesReachTheExpressions) {
  const auto a = Make(L"a = 10"), b = Make(L"a * 2 + a * a / a");
  // Renames and edits in one step. The name in b must change at each of its four places, and the
  // old name must be free afterwards.
  EXPECT_TRUE(Edit(a, L"length = 20 mm"));
  EXPECT_EQ(fragment->FindVariable(L"length"), UloRef<QNxScalar>(a));
  EXPECT_FALSE(fragment->FindVariable(L"a"));
  EXPECT_EQ(Shown(b), L"length * 2 + length * length / length");
  Update();
  // With a at 2, this is 2 * 2 + 2 * 2 / 2 = 6.
  EXPECT_NEAR(b->GetValue(), 6, 1e-12);
}

TEST_F(Parameters, TextsKeepTheirMeaningInOtherUnits) {
  const auto a = Make(L"a = 25.4"), b = Make(L"a + 2"), c = Make(L"90", QNxUnitDegree());
  const auto constant = QNx::Make<QNxReal>(fragment, L"constant", 2.54, false, false);
  constant->SetExpression({QNxUnitMeter(0.001), 2.54});
  EXPECT_EQ(Shown(a), L"25.4");
  EXPECT_EQ(Shown(b), L"a + 2");
  EXPECT_EQ(Shown(constant), L"25.4 mm");
  // Once inches are current, a bare 25.4 would mean something else, so the texts must show their
  // mm. The angle is not touched, and the constant, having no text of its own, is shown in the new
  // unit.
  units->System()->CurrentUnitSystem()->SetUnit(QNxUnitInch());
  EXPECT_EQ(Shown(a), L"25.4 mm");
  EXPECT_EQ(Shown(b), L"a + 2 mm");
  EXPECT_EQ(Shown(c), L"90");
  EXPECT_EQ(Shown(constant), L"1 in");
  for (const auto& real : {a, b, constant}) {
    double value = 0;
    // Reads each shown text back with inches as the default unit; a + 2 mm, for one, must give
    // 2.54 + 0.2 = 2.74 as before.
    EXPECT_TRUE(QNxUnitUtil::EqnIsDouble(Shown(real), value, units, fragment, QNxUnitInch()));
    EXPECT_NEAR(value, real->GetValue(), 1e-12);
  }
}

TEST_F(Parameters, ValuesAsTexts) {
  std::wstring text;
  QNxUnitContext context(units);
  const QNxUnitComplex mm = QNxUnitMeter(0.001);
  // Captures the context by reference, so the changes to precision and units further down apply to
  // later calls.
  const auto shown = [&](const QNxUnitComplex& from, const QNxUnitComplex& to, double value, int precision = -1) {
    return QNxUnitUtil::ConvertAndDisplayDouble(context, from, to, value, text, precision) ? text : L"refused";
  };
  // An empty source unit means the internal one: 0.05 cm is 0.5 mm.
  EXPECT_EQ(shown({}, mm, 0.05), L"0.500 mm");
  EXPECT_EQ(shown(QNxUnitInch(), mm, 1.0 / 3, 9), L"8.46666667 mm");
  // A length can't be converted to an angle.
  EXPECT_EQ(shown(QNxUnitInch(), QNxUnitDegree(), 1), L"refused");
  EXPECT_EQ(shown({}, QNxUnitDegree(), 1), L"57.30 deg");
  context.generalPrecision = 6;
  context.showUnits = false;
  EXPECT_EQ(shown({}, mm, 1.0 / 3), L"3.33333");
  EXPECT_EQ(QNxUnitUtil::Format(units, 10.0, 0.001, QNxUnitUtil::E_Meter, true, 0), L"10 mm");
  EXPECT_EQ(QNxUnitUtil::Format(units, 90.0, 1.0, QNxUnitUtil::E_Degree, true, 0), L"90 deg");
  EXPECT_EQ(QNxUnitUtil::Format(1.0, QNxUnitUtil::E_Radian, true), L"rad");
  long length = 0, angle = 0, none = 7;
  EXPECT_TRUE(QNxUnitUtil::GetLengthUnits(units, length) && QNxUnitUtil::GetAngleUnits(units, angle));
  EXPECT_NE(length, angle);
  // Without a unit manager the call fails and the output keeps its 7.
  EXPECT_FALSE(QNxUnitUtil::GetMassUnits({}, none));
  EXPECT_EQ(none, 7);
}

TEST_F(Parameters, AMissingParameterLeavesTheValue) {
  const auto a = Make(L"a = 10"), b = Make(L"a * 2");
  Update();
  Ulo::Delete(a);
  EXPECT_FALSE(part->UpdateComponent(false, nullptr).IsOk());
  EXPECT_TRUE(b->GetEquation()->IsComatose());
  // The equation can't be computed any more, but b keeps its last good value, 2 * 10 mm.
  EXPECT_NEAR(b->GetValue(), 2, 1e-12);
  // A text that no longer names the deleted parameter brings the equation back to health.
  ASSERT_TRUE(Edit(b, L"30"));
  Update();
  EXPECT_TRUE(b->GetEquation()->IsHealthy());
  EXPECT_EQ(fragment->Variables().size(), 1u);
}
