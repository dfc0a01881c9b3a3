/*
 * Keeps parameters, their names and the expressions that drive them. A parameter holds its value
 * in internal units; setting an expression hangs an equation on it, whose inputs are the
 * parameters it names, and setting a constant deletes that equation. In an update the equation
 * evaluates its complete text again and writes the value back. The table of variables in the
 * fragment has to agree with the names, so naming, renaming and deleting go through it.
 */
#include "qn/units/QNxReal.h"

#include "qn/node/QNxFragment.h"
#include "qn/units/QNxUnitEquationParser.h"
#include "qn/units/QNxUnitUtil.h"

static constexpr HWxSource Fail{"qn\\QNxReal"};

ULO_REGISTER(QNxScalar)
ULO_REGISTER(QNxReal)
ULO_REGISTER(QNxEquation)

QNxScalar::QNxScalar(const UloRef<QNxFragment>& fragment, const std::wstring& name) : QNxState(fragment) {
  if (name.empty() || !fragment) return;
  std::wstring own = name;
  while (!fragment->AddVariable(own, this)) own = fragment->GetDimensionName();
  // The base only stores the name: it is already in the table, and the own SetName would add it
  // again.
  QNxObject::SetName(own);
}

bool QNxScalar::SetName(const std::wstring& name) {
  const std::wstring old = GetName();
  if (name == old) return true;
  // The new name is added before the old one goes, so a refusal leaves the parameter under its old
  // name.
  if (!QNxUnitParserUtil::IsValidNameStr(name) || !GetFragment() || !GetFragment()->AddVariable(name, this)) {
    return false;
  }
  if (!old.empty()) GetFragment()->RemoveVariable(old);
  QNxObject::SetName(name);
  for (const UloRef<QNxNode>& user : Users()) {
    // Equations find their inputs by name, so their texts have to change with it.
    if (UloRef<QNxEquation> equation(user); equation) equation->Rename(old, name);
  }
  return true;
}

void QNxScalar::OnDelete() {
  if (GetFragment() && !GetName().empty()) GetFragment()->RemoveVariable(GetName());
  QNxState::OnDelete();
}

QNxReal::QNxReal(const UloRef<QNxFragment>& fragment, const std::wstring& name, double value, bool, bool)
    : QNxScalar(fragment, name), value_(value) {}

QNxReal::QNxReal(const UloRef<QNxFragment>& fragment, double value, bool) : QNxScalar(fragment, L""), value_(value) {}

void QNxReal::EndEquation() {
  const UloRef<QNxEquation> equation = equation_;
  if (equation.IsNull()) return;
  // Cleared before the deletion, so that a call that comes back here finds nothing to end.
  equation_ = nullptr;
  Ulo::Delete(equation);
}

void QNxReal::OnDelete() {
  EndEquation();
  QNxScalar::OnDelete();
}

void QNxReal::SetValue(double value) { SetExpression({unit_, value}); }

void QNxReal::SetUnitType(const QNxUnitComplex& unit) {
  unit_ = unit;
  // The unit takes part in the evaluation, so an equation has to run again; the number itself is
  // not converted here.
  equation_.Get() ? equation_->MarkEdited(true) : MarkEdited(true);
}

void QNxReal::CommitPendingValue() {
  // A waiting 0 counts too, since only an empty optional means that nothing waits.
  const std::optional<double> pending = pending_;
  if (!pending) return;
  SetValue(*pending);
  pending_ = std::nullopt;
}

void QNxReal::SetExpression(const QNxExprNumeric& constant) {
  EndEquation();
  value_ = constant.value;
  unit_ = constant.unit;
  MarkEdited(true);
}

UloRef<QNxEquation> QNxReal::SetExpression(const QNxUnitEquationParser::Result& read, const std::wstring& typed,
                                           const std::vector<UloRef<QNxScalar>>& parameters,
                                           const QNxUnitComplex& unit) {
  if (!equation_.Get()) equation_ = Ulo::New<QNxEquation>(Segment(), UloRef<QNxReal>(this));
  equation_->typed_ = typed;
  equation_->text_ = read.text;
  equation_->SetParameters(parameters);
  // Set now, so that GetValue gives the new value before the next update. The caller has to pass a
  // result that was valid, as that is not looked at here.
  value_ = read.value;
  unit_ = unit;
  equation_->MarkEdited(true);
  return equation_;
}

bool QNxReal::GetDisplayValue(const UloRef<QNxUnitManager>& manager, std::wstring& text) const {
  const QNxUnitContext context(manager);
  const QNxUnitComplex unit = unit_->InstanceAllDefaults(context.System());
  if (!equation_.Get()) {
    text = unit.ReconstructString(value_, QNxUnitComplex::E_ValueAndUnit);
    return true;
  }
  // What was typed without units means something else once the document has others.
  text = equation_->ReadsSame(context, unit) ? equation_->GetText() : equation_->GetCompleteText();
  return true;
}

std::wstring QNxReal::Format(const QNxUnitContext& context) const {
  std::wstring text;
  QNxUnitUtil::ConvertAndDisplayDouble(context, {}, unit_->InstanceAllDefaults(context.System()), value_, text);
  return text;
}

QNxEquation::QNxEquation(const UloRef<QNxReal>& real)
    : QNxDirectedConstraint(real->GetFragment(), {}, {real}), real_(real) {}

// Evaluates an expression. Names stand for the parameters that the equation depends on, wherever those live.
QNxUnitEquationParser::Result QNxEquation::Evaluate(const std::wstring& text, const QNxUnitComplex& expected,
                                                    const QNxUnitSystem* system) const {
  return QNxUnitEquationParser::Evaluate(text, expected, system, [this](std::wstring_view name, QNxQuantity& value) {
    const auto named = std::find_if(Inputs().begin(), Inputs().end(),
                                    [&](const UloRef<QNxNode>& input) { return input && input->GetName() == name; });
    return named != Inputs().end() && QNxUnitUtil::GetQuantity(UloRef<QNxScalar>(*named), value);
  });
}

bool QNxEquation::ReadsSame(const QNxUnitContext& context, const QNxUnitComplex& expected) const {
  // A 5 typed under millimetres was completed to 5 mm; under inches it completes to 5 in, and the
  // texts differ.
  return Evaluate(typed_, expected, context.System()).text == text_.Get();
}

HWxResult QNxEquation::Compute(QNxComputeContext*) {
  if (!real_.Get()) return {};
  // The complete text has its units, so no unit system is passed and a change of the document's
  // units leaves the value alone.
  const auto result = Evaluate(text_, real_->GetUnitType(), nullptr);
  if (!result.valid) return Fail(0xE04BF1E1, 111, real_->GetName(), typed_.Get());
  // Written directly, because SetValue would delete this equation. After a failure the last value
  // stays.
  real_->value_ = result.value;
  return {};
}

void QNxEquation::SetParameters(const std::vector<UloRef<QNxScalar>>& parameters) {
  // A copy, because StopDependingOn changes the inputs during the walk.
  const std::vector<UloRef<QNxNode>> before = Inputs();
  for (const UloRef<QNxNode>& input : before) {
    if (std::find(parameters.begin(), parameters.end(), UloRef<QNxScalar>(input)) == parameters.end()) {
      StopDependingOn(input);
    }
  }
  for (const UloRef<QNxScalar>& parameter : parameters) DependOn(parameter);
}

void QNxEquation::Rename(const std::wstring& from, const std::wstring& to) {
  typed_ = QNxUnitUtil::Renamed(typed_, from, to);
  text_ = QNxUnitUtil::Renamed(text_, from, to);
}

std::vector<UloRef<QNxScalar>> QNxParamUtil::GetNamedParameters(const UloRef<QNxFragment>& fragment) {
  std::vector<UloRef<QNxScalar>> parameters;
  if (!fragment) return parameters;
  for (const auto& [name, parameter] : fragment->Variables()) parameters.push_back(parameter);
  // Renaming a parameter does not touch its node id, so this order stays the same.
  std::sort(parameters.begin(), parameters.end(),
            [](const UloRef<QNxScalar>& a, const UloRef<QNxScalar>& b) { return a->GetNodeId() < b->GetNodeId(); });
  return parameters;
}

UloRef<QNxReal> QNxParamUtil::Derive(const UloRef<QNxReal>& source, const UloRef<QNxFragment>& fragment,
                                     const std::wstring& name) {
  const auto derived = QNx::Make<QNxReal>(fragment, name, source->GetValue(), false, false);
  // The constructor takes no unit, so this brings it. The copy is a constant without a dependency
  // on the source; a change there reaches it through EditDerivedParameter.
  derived->SetExpression({source->GetUnitType(), source->GetValue()});
  derived->SetDerivedParameter(true);
  return derived;
}

void QNxParamUtil::EditDerivedParameter(const UloRef<QNxReal>& source, const UloRef<QNxReal>& derived) {
  if (!source || !derived) return;
  // An equal copy is not marked edited, which spares what depends on it a new computation.
  if (source->GetValue() == derived->GetValue() && source->GetUnitType() == derived->GetUnitType()) return;
  derived->SetExpression({source->GetUnitType(), source->GetValue()});
}

bool QNxParamUtil::IsParamUsedInEquation(const UloRef<QNxScalar>& parameter) {
  if (!parameter) return false;
  const auto& users = parameter->Users();
  return std::any_of(users.begin(), users.end(),
                     [](const UloRef<QNxNode>& user) { return !!UloRef<QNxEquation>(user); });
}
