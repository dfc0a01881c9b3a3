#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "qn/feature/QNxState.h"
#include "qn/sketch/QNxConstraint.h"
#include "qn/units/QNxUnitEquationParser.h"
#include "ulo/UloStream.h"

class QNxEquation;
class QNxUnitContext;
class QNxUnitManager;

// A value that expressions can name: it has a name of its own in its fragment.
class QNxScalar : public QNxState {
  ULO_PERSISTENT(QNxScalar, QNxState, 0)
 public:
  // Renames it, and the expressions that name it follow. False, and nothing changes, when the name is taken or can't be
  // one.
  bool SetName(const std::wstring& name);

  // Marks a parameter that follows from others, and is not offered to the user.
  void SetInternalParameter(bool internal) { Mark(E_Internal, internal); }
  bool IsInternalParameter() const { return marks_ & E_Internal; }
  void SetUserParameter(bool user) { Mark(E_User, user); }
  bool IsUserParameter() const { return marks_ & E_User; }
  void SetAdaptiveParameter(bool adaptive) { Mark(E_Adaptive, adaptive); }
  bool IsDocumentParameter() const { return IsUserParameter(); }
  // Marks a parameter that follows one of another part.
  void SetDerivedParameter(bool derived) { derived ? SetFlag(kDerived) : ClearFlag(kDerived); }
  bool IsDerivedParameter() const { return IsFlagOn(kDerived); }
  bool EndsWithUsers() const override { return !IsUserParameter(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxState>(this);
    a(marks_);
  }

 protected:
  QNxScalar() = default;
  // Makes one under this name, or, when it is taken, under the next free one of a dimension.
  QNxScalar(const UloRef<QNxFragment>& fragment, const std::wstring& name);
  void OnDelete() override;

 private:
  enum EMark : uint8_t { E_Internal = 1, E_User = 2, E_Adaptive = 4 };
  static constexpr uint32_t kDerived = 0x1010000;
  void Mark(EMark mark, bool on) { marks_ = static_cast<uint8_t>(on ? marks_ | mark : marks_ & ~mark); }

  UloField<uint8_t> marks_;
};

// A constant expression
struct QNxExprNumeric {
  QNxUnitComplex unit;
  double value = 0;  // internal

  QNxExprNumeric(QNxUnitComplex itsUnit, double itsValue, int = -1) : unit(std::move(itsUnit)), value(itsValue) {}
};

// A parameter. Its value is kept in internal units; the equation, if there is one, computes it. However it is changed,
// the next update computes what depends on it.
class QNxReal : public QNxScalar {
  ULO_PERSISTENT(QNxReal, QNxScalar, 7)
 public:
  QNxReal(const UloRef<QNxFragment>& fragment, const std::wstring& name, double value, bool, bool);
  // Makes a plain value without a name.
  QNxReal(const UloRef<QNxFragment>& fragment, double value, bool);

  double GetValue() const { return value_; }
  void SetValue(double value);                   // ends its equation
  void Follow(double value) { value_ = value; }  // for the value that its driver has computed
  // Sets a value that waits until CommitPendingValue.
  void EditValue(double value, bool = true) { pending_ = value; }
  void CommitPendingValue();

  const QNxUnitComplex& GetUnitType() const { return unit_; }
  void SetUnitType(const QNxUnitComplex& unit);
  const UloRef<QNxEquation>& GetEquation() const { return equation_; }  // null for a constant
  void SetExpression(const QNxExprNumeric& constant);                   // ends its equation
  // Takes an expression that was read, as typed and with the parameters that it names.
  UloRef<QNxEquation> SetExpression(const QNxUnitEquationParser::Result& read, const std::wstring& typed,
                                    const std::vector<UloRef<QNxScalar>>& parameters, const QNxUnitComplex& unit);

  // The expression as typed, or the value with its unit, in the manager's units: a text that gives the same value
  // when it is read back.
  bool GetDisplayValue(const UloRef<QNxUnitManager>& manager, std::wstring& text) const;
  // The value as the context has values written
  std::wstring Format(const QNxUnitContext& context) const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxScalar>(this);
    a(value_);
    a(pending_);
    a(unit_);
    a(equation_);
  }

 protected:
  QNxReal() = default;
  void OnDelete() override;

 private:
  friend class QNxEquation;

  void EndEquation();

  UloField<double> value_;
  UloField<std::optional<double>> pending_;
  UloField<QNxUnitComplex> unit_;
  UloField<UloRef<QNxEquation>> equation_;
};

// The expression of a parameter. It depends on the parameters that it names, so it is computed when they change.
class QNxEquation : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxEquation, QNxDirectedConstraint, 3)
 public:
  explicit QNxEquation(const UloRef<QNxReal>& real);

  const std::wstring& GetText() const { return typed_; }         // as it was typed
  const std::wstring& GetCompleteText() const { return text_; }  // with every unit written out
  // Whether the typed text, read in these units, still gives the same.
  bool ReadsSame(const QNxUnitContext& context, const QNxUnitComplex& expected) const;

  HWxResult Compute(QNxComputeContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(real_);
    a(typed_);
    a(text_);
  }

 protected:
  QNxEquation() = default;

 private:
  friend class QNxReal;
  friend class QNxScalar;

  QNxUnitEquationParser::Result Evaluate(const std::wstring& text, const QNxUnitComplex& expected,
                                         const QNxUnitSystem* system) const;
  void SetParameters(const std::vector<UloRef<QNxScalar>>& parameters);
  void Rename(const std::wstring& from, const std::wstring& to);

  UloField<UloRef<QNxReal>> real_;
  UloField<std::wstring> typed_;
  UloField<std::wstring> text_;
};

struct QNxParamUtil {
  static std::vector<UloRef<QNxScalar>> GetNamedParameters(const UloRef<QNxFragment>& fragment);  // as they were made
  // Makes a copy that follows the source by EditDerivedParameter.
  static UloRef<QNxReal> Derive(const UloRef<QNxReal>& source, const UloRef<QNxFragment>& fragment,
                                const std::wstring& name);
  // Takes value, unit and what the expression gives over from the source.
  static void EditDerivedParameter(const UloRef<QNxReal>& source, const UloRef<QNxReal>& derived);
  static bool IsParamUsedInEquation(const UloRef<QNxScalar>& parameter);
};
