/*
 * Describes a unit as a type with a factor, and a compound unit as lists of these above and below
 * a fraction line. One table ties types to their dimension and internal unit, another ties names
 * to units. Values are kept in centimetres, radians, kilograms, seconds and kelvins, and are
 * divided by ToInternal when they are written out.
 */
#include "qn/units/QNxUnit.h"

#include <charconv>
#include <cmath>
#include <numbers>

#include "qn/units/QNxUnitManager.h"

namespace {
struct Kind {
  QNxUnit::Type type;
  int base;  // of the internal units; none for unitless
  double toInternal;
};
// A unit is worth toInternal times its factor: a foot is an inch with factor 12, so 12 * 2.54 =
// 30.48 centimetres.
constexpr Kind kKinds[] = {
    {QNxUnit::E_Constant, -1, 1},      {QNxUnit::E_Meter, 0, 100},  {QNxUnit::E_Inch, 0, 2.54},
    {QNxUnit::E_Radian, 1, 1},         {QNxUnit::E_Kilogram, 2, 1}, {QNxUnit::E_Degree, 1, std::numbers::pi / 180},
    {QNxUnit::E_Pound, 2, 0.45359237}, {QNxUnit::E_Second, 3, 1},   {QNxUnit::E_Kelvin, 4, 1},
};

struct Named {
  std::wstring_view name;
  QNxUnit::Type type;
  double factor;
};
// The names of units. Their numbers are places in this table: append only.
constexpr Named kNames[] = {
    {L"ul", QNxUnit::E_Constant, 1},    {L"mm", QNxUnit::E_Meter, 0.001}, {L"cm", QNxUnit::E_Meter, 0.01},
    {L"m", QNxUnit::E_Meter, 1},        {L"in", QNxUnit::E_Inch, 1},      {L"ft", QNxUnit::E_Inch, 12},
    {L"deg", QNxUnit::E_Degree, 1},     {L"rad", QNxUnit::E_Radian, 1},   {L"kg", QNxUnit::E_Kilogram, 1},
    {L"g", QNxUnit::E_Kilogram, 0.001}, {L"lbmass", QNxUnit::E_Pound, 1}, {L"s", QNxUnit::E_Second, 1},
    {L"K", QNxUnit::E_Kelvin, 1},       {L"km", QNxUnit::E_Meter, 1000},  {L"micron", QNxUnit::E_Meter, 1e-6},
    {L"yd", QNxUnit::E_Inch, 36},
};

// Internal units in the order of the dimensions.
constexpr QNxUnit kInternal[] = {{QNxUnit::E_Meter, 0.01},
                                 {QNxUnit::E_Radian, 1},
                                 {QNxUnit::E_Kilogram, 1},
                                 {QNxUnit::E_Second, 1},
                                 {QNxUnit::E_Kelvin, 1}};

const Kind& KindOf(QNxUnit::Type type) {
  for (const Kind& kind : kKinds) {
    if (kind.type == type) return kind;
  }
  // A type that is not in the table counts as a plain number, with no dimension and a multiplier
  // of 1.
  return kKinds[0];
}

// Whether two factors are the same: computed multiples, such as 25.4 / 25400, still have their name.
bool Same(double a, double b) { return std::abs(a - b) <= 1e-12 * std::abs(b); }

std::wstring Product(const std::vector<QNxUnit>& units, const wchar_t* sign) {
  std::wstring text;
  for (size_t i = 0; i < units.size();) {
    // Only equal neighbours are joined: m, m, s gives m^2*s, but m, s, m gives m*s*m.
    size_t end = i + 1;
    while (end < units.size() && units[end] == units[i]) ++end;
    if (i > 0) text += sign;
    text += units[i].Name();
    if (end - i > 1) text += L"^" + std::to_wstring(end - i);
    i = end;
  }
  return text;
}
}  // namespace

QNxDimension& QNxDimension::Add(const QNxDimension& other, int times) {
  for (size_t i = 0; i < power.size(); ++i) power[i] += times * other.power[i];
  return *this;
}

bool QNxUnit::Find(std::wstring_view name, QNxUnit& unit) {
  // Names match exactly, so K is found and k is not. On a miss the caller's unit is left as it
  // was.
  for (const Named& named : kNames) {
    if (named.name != name) continue;
    unit = {named.type, named.factor};
    return true;
  }
  return false;
}

int QNxUnit::Number() const {
  // Counts from 1, as 0 means that the unit has no name: metres with factor 0.01 are number 3, cm.
  int number = 1;
  for (const Named& named : kNames) {
    if (named.type == type && Same(factor, named.factor)) return number;
    ++number;
  }
  return 0;
}

std::wstring QNxUnit::Name() const {
  const int number = Number();
  return number ? std::wstring(kNames[number - 1].name) : std::wstring();
}

QNxDimension QNxUnit::Dimension() const {
  QNxDimension dimension;
  if (const int base = KindOf(type).base; base >= 0) dimension.power[static_cast<size_t>(base)] = 1;
  return dimension;
}

double QNxUnit::ToInternal() const { return KindOf(type).toInternal * factor; }

bool QNxUnit::operator==(const QNxUnit& other) const { return type == other.type && Same(factor, other.factor); }

QNxDimension QNxUnitComplex::Dimension() const {
  QNxDimension dimension;
  for (const QNxUnit& unit : numerator_) dimension.Add(unit.Dimension());
  for (const QNxUnit& unit : denominator_) dimension.Add(unit.Dimension(), -1);
  return dimension;
}

double QNxUnitComplex::ToInternal() const {
  // For kg*m/s^2 this gives 1 * 100 / 1 / 1 = 100.
  double factor = 1;
  for (const QNxUnit& unit : numerator_) factor *= unit.ToInternal();
  for (const QNxUnit& unit : denominator_) factor /= unit.ToInternal();
  return factor;
}

std::wstring QNxUnitComplex::Name() const {
  std::wstring name = numerator_.empty() ? L"ul" : Product(numerator_, L"*");
  // Different lower units are divided one after another, so kg over m, s, s reads kg/m/s^2. With
  // nothing above, the name begins with ul.
  return denominator_.empty() ? name : name + L"/" + Product(denominator_, L"/");
}

QNxUnitComplex QNxUnitComplex::Of(const QNxDimension& dimension, const QNxUnitSystem* system) {
  QNxUnitComplex made;
  for (size_t i = 0; i < dimension.power.size(); ++i) {
    const QNxUnit unit = system ? system->Unit(i) : kInternal[i];
    const int power = dimension.power[i];
    auto& side = power > 0 ? made.numerator_ : made.denominator_;
    // The size of a power is the number of copies: 1 in length and -2 in time gives cm/s^2 in
    // internal units. Power 0 adds none.
    side.insert(side.end(), static_cast<size_t>(std::abs(power)), unit);
  }
  // A pure number still gets a unit above the line, and so the name ul.
  if (made.numerator_.empty()) made.numerator_.push_back(QNxUnitConstant());
  return made;
}

QNxUnitComplex QNxUnitComplex::BaseType() const { return Of(Dimension()); }
QNxUnitComplex QNxUnitComplex::InstanceAllDefaults(const QNxUnitSystem* system) const {
  return Of(Dimension(), system);
}

std::wstring QNxUnitComplex::ReconstructString(double value, Mode mode, int digits) const {
  if (mode == E_UnitOnly) return Name();
  char text[64];
  // to_chars writes a decimal point whatever the locale is. An internal 30.48 in feet gives 1 ft.
  const auto end = std::to_chars(text, text + sizeof text, value / ToInternal(), std::chars_format::general, digits);
  return std::wstring(text, end.ptr) + L" " + Name();
}
