#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class QNxUnitSystem;

// A dimension as powers of length, angle, mass, time and temperature
struct QNxDimension {
  std::array<int, 5> power{};

  bool IsNone() const { return *this == QNxDimension(); }
  // Adds the other one's powers, each taken so many times.
  QNxDimension& Add(const QNxDimension& other, int times = 1);
  bool operator==(const QNxDimension&) const = default;
};

// A simple unit: a kind, and how many of the kind's own unit it has (0.001 metres for the millimetre)
struct QNxUnit {
  enum Type : uint16_t {
    E_Constant = 1002,
    E_Meter = 3002,
    E_Inch = 3004,
    E_Kilogram = 4002,
    E_Pound = 4004,
    E_Second = 5002,
    E_Radian = 6002,
    E_Degree = 6003,
    E_Kelvin = 7002,
  };

  Type type = E_Constant;
  double factor = 1;

  // Finds a unit by the name that expressions use; false for a text that names none.
  static bool Find(std::wstring_view name, QNxUnit& unit);
  // The name; empty for a multiple that has none.
  std::wstring Name() const;
  int Number() const;  // stands for the name, never changed; 0 without a name
  QNxDimension Dimension() const;
  double ToInternal() const;  // how many centimetres, radians, kilograms, seconds or kelvins one of it has

  bool operator==(const QNxUnit& other) const;
  template <class Visit>
  void Members(Visit visit) {
    visit(type);
    visit(factor);
  }
};

template <QNxUnit::Type T>
struct QNxUnitOf : QNxUnit {
  explicit QNxUnitOf(double multiple = 1) : QNxUnit{T, multiple} {}
};
using QNxUnitConstant = QNxUnitOf<QNxUnit::E_Constant>;
using QNxUnitMeter = QNxUnitOf<QNxUnit::E_Meter>;
using QNxUnitInch = QNxUnitOf<QNxUnit::E_Inch>;
using QNxUnitRadian = QNxUnitOf<QNxUnit::E_Radian>;
using QNxUnitDegree = QNxUnitOf<QNxUnit::E_Degree>;

// A product of simple units over another one. An empty one stands where there may be no unit; unitless is not empty but
// over a QNxUnitConstant.
class QNxUnitComplex {
 public:
  enum Mode { E_ValueAndUnit = 1, E_UnitOnly = 2 };

  QNxUnitComplex() = default;
  QNxUnitComplex(const QNxUnit& unit) : numerator_{unit} {}
  QNxUnitComplex(std::vector<QNxUnit> numerator, std::vector<QNxUnit> denominator = {})
      : numerator_(std::move(numerator)), denominator_(std::move(denominator)) {}

  bool IsEmpty() const { return numerator_.empty() && denominator_.empty(); }
  QNxDimension Dimension() const;
  double ToInternal() const;
  std::wstring Name() const;  // "kg/m^3"

  // The unit of the same dimension in internal units, and in those of a document
  QNxUnitComplex BaseType() const;
  QNxUnitComplex InstanceAllDefaults(const QNxUnitSystem* system) const;
  static QNxUnitComplex Of(const QNxDimension& dimension, const QNxUnitSystem* system = nullptr);

  // Writes an internal value in this unit, with so many significant digits.
  std::wstring ReconstructString(double value, Mode mode, int digits = 15) const;

  bool operator==(const QNxUnitComplex&) const = default;
  template <class Visit>
  void Members(Visit visit) {
    visit(numerator_);
    visit(denominator_);
  }

 private:
  std::vector<QNxUnit> numerator_;
  std::vector<QNxUnit> denominator_;
};
