#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "qn/units/QNxReal.h"
#include "qn/units/QNxUnitManager.h"

// Reads and writes expressions and values. An invalid text changes nothing; an empty unit expects none in particular. A
// unit manager may stand for the context.
class QNxUnitUtil {
 public:
  enum EEquation { E_Invalid, E_Constant, E_WithParameters };
  enum EFormatUnits { E_Meter, E_Inch, E_Radian, E_Degree };
  static constexpr int kDocumentPrecision = -1;

  // Reads an expression, and answers its value in internal units. A name before "=" must be one that a parameter can
  // have.
  static int IsValidEqn(const std::wstring& text, double& value, const QNxUnitContext& context,
                        const UloRef<QNxFragment>& fragment, const QNxUnitComplex& expected,
                        QNxUnitComplex* resultUnit = nullptr);
  static bool EqnIsDouble(const std::wstring& text, double& value, const QNxUnitContext& context,
                          const UloRef<QNxFragment>& fragment, const QNxUnitComplex& expected) {
    return IsValidEqn(text, value, context, fragment, expected) != E_Invalid;
  }

  // Makes a parameter of this name, or of the one before "=".
  static bool CreateRealAndEqn(const std::wstring& text, const QNxUnitContext& context,
                               const UloRef<QNxFragment>& fragment, const QNxUnitComplex& unit,
                               const std::wstring& name, UloRef<QNxReal>& real, UloRef<QNxEquation>& equation);
  static bool CreateAngleAndEqn(const std::wstring& text, const QNxUnitContext& context,
                                const UloRef<QNxFragment>& fragment, const std::wstring& name, UloRef<QNxReal>& real,
                                UloRef<QNxEquation>& equation);
  // Gives a parameter another expression; what uses it is computed again. False also for an expression that would
  // depend on itself.
  static bool EditRealAndEqn(const std::wstring& text, const QNxUnitContext& context,
                             const UloRef<QNxFragment>& fragment, const QNxUnitComplex& unit,
                             const UloRef<QNxReal>& real, UloRef<QNxEquation>& equation);
  static bool EditAngleAndEqn(const std::wstring& text, const QNxUnitContext& context,
                              const UloRef<QNxFragment>& fragment, const UloRef<QNxReal>& real,
                              UloRef<QNxEquation>& equation);
  static bool EditDistanceAndEqn(const std::wstring& text, const QNxUnitContext& context,
                                 const UloRef<QNxFragment>& fragment, const UloRef<QNxReal>& real,
                                 UloRef<QNxEquation>& equation);
  static bool GetQuantity(const UloRef<QNxScalar>& parameter, QNxQuantity& value);  // false for null
  // The parameters that an expression names
  static std::vector<UloRef<QNxScalar>> GetDrivingParameters(const std::wstring& text,
                                                             const UloRef<QNxFragment>& fragment);
  // The expression with every unit written out, so that documents with other units read the same; one that can't be
  // read stays as it is.
  static std::wstring WithUnits(const std::wstring& text, const QNxUnitContext& context,
                                const UloRef<QNxFragment>& fragment, const QNxDimension& dimension);
  // The expression with another name for a parameter
  static std::wstring Renamed(const std::wstring& text, const std::wstring& from, const std::wstring& to);
  // Whether an expression that names these would make the parameter depend on itself.
  static bool DependsOn(const std::vector<UloRef<QNxScalar>>& named, const UloRef<QNxScalar>& parameter);

  // Writes a value with so many significant digits, or with the decimals of the document. An empty `from`: internal
  // units.
  static bool ConvertAndDisplayDouble(const QNxUnitContext& context, const QNxUnitComplex& from,
                                      const QNxUnitComplex& to, double value, std::wstring& text,
                                      int precision = kDocumentPrecision);
  // Writes the value as it is, then the name of the unit; a scale of 0.001 makes metres millimetres.
  static std::wstring Format(const QNxUnitContext& context, double value, double scale, EFormatUnits kind,
                             bool unitNames, int decimals);
  static std::wstring Format(double scale, EFormatUnits kind, bool unitNames);
  static std::wstring FormatNumeric(const QNxUnitContext& context, double value, int = 1);

  // The units that a document shows, as the numbers of their names, and its decimals
  static bool GetLengthUnits(const UloRef<QNxUnitManager>& manager, long& unit);
  static bool GetAngleUnits(const UloRef<QNxUnitManager>& manager, long& unit);
  static bool GetMassUnits(const UloRef<QNxUnitManager>& manager, long& unit);
  static bool GetTimeUnits(const UloRef<QNxUnitManager>& manager, long& unit);
  static bool GetLengthUnitsPrecision(const UloRef<QNxUnitManager>& manager, long& decimals);
  static bool GetAngleUnitsPrecision(const UloRef<QNxUnitManager>& manager, long& decimals);
};
