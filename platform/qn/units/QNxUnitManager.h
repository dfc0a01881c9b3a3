#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "qn/units/QNxUnit.h"
#include "ulo/UloIDed.h"

class QNxScalar;

// A simple unit of each kind; expressions without units mean these.
class QNxUnitSystem : public UloIDed {
  ULO_PERSISTENT(QNxUnitSystem, UloIDed, 1)
 public:
  QNxUnitSystem();

  const QNxUnit& Length() const { return Unit(0); }
  const QNxUnit& Angle() const { return Unit(1); }
  const QNxUnit& Mass() const { return Unit(2); }
  const QNxUnit& Time() const { return Unit(3); }
  const QNxUnit& Temp() const { return Unit(4); }
  const QNxUnit& Unit(size_t dimension) const { return units_->of[dimension]; }
  // Takes the place of the unit of its kind.
  void SetUnit(const QNxUnit& unit);

  QNxUnitComplex InstanceLength() const { return Length(); }
  QNxUnitComplex InstanceAngle() const { return Angle(); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(units_);
  }

 private:
  struct Units {
    std::array<QNxUnit, 5> of;
    template <class Visit>
    void Members(Visit visit) {
      for (QNxUnit& unit : of) visit(unit);
    }
  };
  UloField<Units> units_;
};

class QNxUnitSystemManager : public UloIDed {
  ULO_PERSISTENT(QNxUnitSystemManager, UloIDed, 1)
 public:
  QNxUnitSystemManager() = default;

  const UloRef<QNxUnitSystem>& CurrentUnitSystem() const { return current_; }
  void SetCurrentUnitSystem(const UloRef<QNxUnitSystem>& system) { current_ = system; }
  const std::vector<UloRef<QNxUnitSystem>>& CustomUnitSystems() const { return custom_; }
  void AddCustomUnitSystem(const UloRef<QNxUnitSystem>& system) { custom_.Append(system); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(current_);
    a(custom_);
  }

 private:
  UloField<UloRef<QNxUnitSystem>> current_;
  UloField<std::vector<UloRef<QNxUnitSystem>>> custom_;
};

// The units of a document, with the decimals that it shows
class QNxUnitManager : public UloIDed {
  ULO_PERSISTENT(QNxUnitManager, UloIDed, 1)
 public:
  QNxUnitManager() = default;
  // Makes one with a unit system in millimetres, degrees, kilograms, seconds and kelvins.
  static UloRef<QNxUnitManager> Make(UloSegment* segment);

  const UloRef<QNxUnitSystemManager>& System() const { return system_; }
  const QNxUnitSystem* CurrentSystem() const;  // null when there is none

  int LengthPrecision() const { return lengthPrecision_; }
  int AnglePrecision() const { return anglePrecision_; }
  void SetPrecision(int length, int angle);

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(system_);
    a(lengthPrecision_);
    a(anglePrecision_);
  }

 private:
  UloField<UloRef<QNxUnitSystemManager>> system_;
  UloField<int32_t> lengthPrecision_{3};
  UloField<int32_t> anglePrecision_{2};
};

// Tells for one call how values are written and names looked up.
class QNxUnitContext {
 public:
  using LookupFn = UloRef<QNxScalar> (*)(std::wstring_view name, void* context);

  QNxUnitContext(UloRef<QNxUnitManager> manager = {}) : manager_(std::move(manager)) {}

  const UloRef<QNxUnitManager>& Manager() const { return manager_; }
  const QNxUnitSystem* System() const { return manager_ ? manager_->CurrentSystem() : nullptr; }

  // Has names of parameters resolved here before the fragment does it.
  void SetLookupFnCtx(LookupFn function, void* context) {
    lookup_ = function;
    lookupContext_ = context;
  }
  UloRef<QNxScalar> Lookup(std::wstring_view name) const;

  // The significant digits; below 0 the document's decimals.
  int generalPrecision = -1;
  int anglePrecision = -1;
  bool showUnits = true;

 private:
  UloRef<QNxUnitManager> manager_;
  LookupFn lookup_ = nullptr;
  void* lookupContext_ = nullptr;
};

// Finds the units in which an object's values are shown. The documents tell here how.
struct QNxPPMUtil {
  using UnitMgrFn = std::function<UloRef<QNxUnitManager>(const UloRefBase& object)>;
  static void SetUnitMgrGetFcn(UnitMgrFn function);
  static UloRef<QNxUnitManager> GetUnitMgr(const UloRefBase& object);
};
