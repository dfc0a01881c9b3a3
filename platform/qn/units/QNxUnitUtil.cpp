/*
 * Ties typed expressions to the parameters of a fragment and turns values into text for display.
 * An Expression evaluates what was typed and collects the parameters it names; the create and edit
 * functions test it and then hand its value, text and parameters to a QNxReal. Display goes the
 * other way, dividing an internal value by the unit to show and printing it with the digits that
 * the call, the context or the document sets.
 */
#include "qn/units/QNxUnitUtil.h"

#include <charconv>

#include "hwx/HWxText.h"
#include "qn/node/QNxFragment.h"

namespace {
// An expression with the parameters that it names.
struct Expression : QNxUnitEquationParser::Result {
  std::vector<UloRef<QNxScalar>> nodes;

  Expression(const std::wstring& typed, const QNxUnitContext& context, const UloRef<QNxFragment>& fragment,
             const QNxUnitComplex& expected) {
    const auto find = [&](std::wstring_view name) {
      // The context is asked first, so its parameter hides one of the same name in the fragment.
      const UloRef<QNxScalar> found = context.Lookup(name);
      return found || !fragment ? found : fragment->FindVariable(std::wstring(name));
    };
    Result::operator=(QNxUnitEquationParser::Evaluate(
        typed, expected, context.System(),
        [&](std::wstring_view name, QNxQuantity& value) { return QNxUnitUtil::GetQuantity(find(name), value); }));
    // Same order as parameters. An invalid expression has an empty list, so it gives no nodes
    // either.
    for (const std::wstring& name : parameters) nodes.push_back(find(name));
  }
};

// The text of an expression without the name that it gives to the parameter
std::wstring AfterName(const std::wstring& typed, const Expression& expression) {
  // The parser sets a name only when "=" follows it, so the search succeeds: "d = 5 mm" is cut
  // after the "=" and trimmed to "5 mm".
  const size_t from = expression.name.empty() ? 0 : typed.find(L'=') + 1;
  return std::wstring(HWxText::Trim(std::wstring_view(typed).substr(from)));
}

std::wstring Number(double value, std::chars_format format, int precision) {
  // Large enough for any double in fixed form: a sign, 309 digits, a point and the 17 decimals
  // that the clamp allows make 328 characters. The error code therefore goes unread.
  char text[400];
  const auto end = std::to_chars(text, text + sizeof text, value, format, std::clamp(precision, 0, 17));
  return std::wstring(text, end.ptr);
}

QNxUnit UnitOf(double scale, QNxUnitUtil::EFormatUnits kind) {
  // Indexed by kind, so the order must match EFormatUnits.
  constexpr QNxUnit::Type types[] = {QNxUnit::E_Meter, QNxUnit::E_Inch, QNxUnit::E_Radian, QNxUnit::E_Degree};
  return {types[kind], scale};
}

int Decimals(const QNxUnitContext& context, const QNxUnitComplex& unit) {
  if (!context.Manager()) return 3;
  // What is not an angle, a mass for instance, gets the decimals for lengths.
  const bool angle = unit.Dimension() == QNxUnitRadian().Dimension();
  return angle ? context.Manager()->AnglePrecision() : context.Manager()->LengthPrecision();
}

QNxUnitComplex LengthOf(const QNxUnitContext& context) {
  return QNxUnitComplex::Of(QNxUnitMeter().Dimension(), context.System());
}
QNxUnitComplex AngleOf(const QNxUnitContext& context) {
  return QNxUnitComplex::Of(QNxUnitRadian().Dimension(), context.System());
}

bool UnitNumber(const UloRef<QNxUnitManager>& manager, size_t dimension, long& unit) {
  const QNxUnitSystem* system = QNxUnitContext(manager).System();
  // Without a system the caller's number keeps its old value.
  if (system) unit = system->Unit(dimension).Number();
  return system != nullptr;
}
}  // namespace

bool QNxUnitUtil::GetQuantity(const UloRef<QNxScalar>& parameter, QNxQuantity& value) {
  const UloRef<QNxReal> real(parameter);
  // Other scalars than a QNxReal have no value here, which makes an expression that names one
  // invalid.
  if (!real) return false;
  value.value = real->GetValue();
  value.dimension = real->GetUnitType().Dimension();
  return true;
}

int QNxUnitUtil::IsValidEqn(const std::wstring& text, double& value, const QNxUnitContext& context,
                            const UloRef<QNxFragment>& fragment, const QNxUnitComplex& expected,
                            QNxUnitComplex* resultUnit) {
  const Expression expression(text, context, fragment, expected);
  if (!expression.valid) return E_Invalid;
  value = expression.value;
  // The unit comes from the dimension and the document, not from what was typed: "1 in" in a
  // millimetre document reports millimetres.
  if (resultUnit) *resultUnit = QNxUnitComplex::Of(expression.dimension, context.System());
  return expression.nodes.empty() ? E_Constant : E_WithParameters;
}

bool QNxUnitUtil::CreateRealAndEqn(const std::wstring& text, const QNxUnitContext& context,
                                   const UloRef<QNxFragment>& fragment, const QNxUnitComplex& unit,
                                   const std::wstring& name, UloRef<QNxReal>& real, UloRef<QNxEquation>& equation) {
  const Expression expression(text, context, fragment, unit);
  if (!expression.valid || !fragment) return false;
  // A name typed before "=" must still be free in the fragment. It takes precedence over the name
  // passed in, which is not looked up here.
  if (!expression.name.empty() && fragment->FindVariable(expression.name)) return false;
  real = QNx::Make<QNxReal>(fragment, expression.name.empty() ? name : expression.name, expression.value, false, false);
  equation = real->SetExpression(expression, AfterName(text, expression), expression.nodes, unit);
  return true;
}

bool QNxUnitUtil::EditRealAndEqn(const std::wstring& text, const QNxUnitContext& context,
                                 const UloRef<QNxFragment>& fragment, const QNxUnitComplex& unit,
                                 const UloRef<QNxReal>& real, UloRef<QNxEquation>& equation) {
  const Expression expression(text, context, fragment, unit);
  // Refuses an expression that leads back to the parameter itself: if b depends on a, a can't
  // become "b + 1".
  if (!expression.valid || !real || DependsOn(expression.nodes, real)) return false;
  // Renaming is the last step that can refuse, so the expression is not replaced when the new name
  // is turned down.
  if (!expression.name.empty() && !real->SetName(expression.name)) return false;
  equation = real->SetExpression(expression, AfterName(text, expression), expression.nodes, unit);
  return true;
}

bool QNxUnitUtil::CreateAngleAndEqn(const std::wstring& text, const QNxUnitContext& context,
                                    const UloRef<QNxFragment>& fragment, const std::wstring& name,
                                    UloRef<QNxReal>& real, UloRef<QNxEquation>& equation) {
  // A bare number takes the document's angle unit: "45" means 45 degrees where that is the degree.
  return CreateRealAndEqn(text, context, fragment, AngleOf(context), name, real, equation);
}

bool QNxUnitUtil::EditAngleAndEqn(const std::wstring& text, const QNxUnitContext& context,
                                  const UloRef<QNxFragment>& fragment, const UloRef<QNxReal>& real,
                                  UloRef<QNxEquation>& equation) {
  return EditRealAndEqn(text, context, fragment, AngleOf(context), real, equation);
}

bool QNxUnitUtil::EditDistanceAndEqn(const std::wstring& text, const QNxUnitContext& context,
                                     const UloRef<QNxFragment>& fragment, const UloRef<QNxReal>& real,
                                     UloRef<QNxEquation>& equation) {
  return EditRealAndEqn(text, context, fragment, LengthOf(context), real, equation);
}

std::vector<UloRef<QNxScalar>> QNxUnitUtil::GetDrivingParameters(const std::wstring& text,
                                                                 const UloRef<QNxFragment>& fragment) {
  // No unit is expected, so a result of any dimension will do. An invalid text gives an empty
  // list, just like one without parameters.
  return Expression(text, {}, fragment, {}).nodes;
}

std::wstring QNxUnitUtil::WithUnits(const std::wstring& text, const QNxUnitContext& context,
                                    const UloRef<QNxFragment>& fragment, const QNxDimension& dimension) {
  // In a millimetre document the length "2 + 3" becomes "(2 + 3) mm". A valid text also loses a
  // leading "name =", while an invalid one comes back as typed.
  const Expression expression(text, context, fragment, QNxUnitComplex::Of(dimension, context.System()));
  return expression.valid ? expression.text : text;
}

std::wstring QNxUnitUtil::Renamed(const std::wstring& text, const std::wstring& from, const std::wstring& to) {
  std::wstring renamed;
  size_t at = 0;
  for (const auto& token : QNxUnitEquationParser::Tokenizer(text)) {
    // Comparing whole tokens leaves longer names alone: renaming a to b turns "a + max(a, a1)"
    // into "b + max(b, a1)".
    if (text.compare(token.begin, token.end - token.begin, from) != 0) continue;
    renamed.append(text, at, token.begin - at).append(to);
    at = token.end;
  }
  return renamed.append(text, at);
}

bool QNxUnitUtil::DependsOn(const std::vector<UloRef<QNxScalar>>& named, const UloRef<QNxScalar>& parameter) {
  // The fragment is taken from the first parameter, so there has to be one.
  if (named.empty()) return false;
  const QNxNodes nodes(named.begin(), named.end());
  QNxNodeSet all(nodes);
  // If the dependencies can't be determined, the answer is yes, and EditRealAndEqn refuses the
  // edit rather than risk a loop.
  return !named.front()->GetFragment()->GetAllDependencies(nodes, all).IsOk() || all.Contains(parameter);
}

bool QNxUnitUtil::ConvertAndDisplayDouble(const QNxUnitContext& context, const QNxUnitComplex& from,
                                          const QNxUnitComplex& to, double value, std::wstring& text, int precision) {
  // An empty unit means that the value is internal already. Otherwise it passes through internal
  // units: 25.4 mm is 2.54 centimetres, and divided by 2.54 gives 1 in.
  if (!from.IsEmpty()) {
    if (from.Dimension() != to.Dimension()) return false;
    value *= from.ToInternal();
  }
  value /= to.ToInternal();
  // The argument goes before the context. If both are below 0, the document's decimals apply in
  // fixed form; otherwise the number counts significant digits.
  if (precision < 0) precision = context.generalPrecision;
  text = precision < 0 ? Number(value, std::chars_format::fixed, Decimals(context, to))
                       : Number(value, std::chars_format::general, precision);
  if (context.showUnits) text += L" " + to.Name();
  return true;
}

std::wstring QNxUnitUtil::Format(const QNxUnitContext&, double value, double scale, EFormatUnits kind, bool unitNames,
                                 int decimals) {
  const std::wstring number = Number(value, std::chars_format::fixed, decimals);
  // The scale serves to choose the unit's name; the value is printed as it comes and must already
  // be in that unit.
  return unitNames ? number + L" " + UnitOf(scale, kind).Name() : number;
}

std::wstring QNxUnitUtil::Format(double scale, EFormatUnits kind, bool unitNames) {
  return unitNames ? UnitOf(scale, kind).Name() : std::wstring();
}

std::wstring QNxUnitUtil::FormatNumeric(const QNxUnitContext& context, double value, int) {
  return Number(value, std::chars_format::general, context.generalPrecision < 0 ? 15 : context.generalPrecision);
}

bool QNxUnitUtil::GetLengthUnits(const UloRef<QNxUnitManager>& manager, long& unit) {
  return UnitNumber(manager, 0, unit);
}
bool QNxUnitUtil::GetAngleUnits(const UloRef<QNxUnitManager>& manager, long& unit) {
  return UnitNumber(manager, 1, unit);
}
bool QNxUnitUtil::GetMassUnits(const UloRef<QNxUnitManager>& manager, long& unit) {
  return UnitNumber(manager, 2, unit);
}
bool QNxUnitUtil::GetTimeUnits(const UloRef<QNxUnitManager>& manager, long& unit) {
  return UnitNumber(manager, 3, unit);
}

bool QNxUnitUtil::GetLengthUnitsPrecision(const UloRef<QNxUnitManager>& manager, long& decimals) {
  // Without a manager the caller's decimals stay as they were, and the result is false.
  if (manager) decimals = manager->LengthPrecision();
  return !!manager;
}
bool QNxUnitUtil::GetAngleUnitsPrecision(const UloRef<QNxUnitManager>& manager, long& decimals) {
  if (manager) decimals = manager->AnglePrecision();
  return !!manager;
}
