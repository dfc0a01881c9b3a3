/*
 * Sets up the units of a document and finds them again. Make links a manager to a system manager
 * and its current system, the chain that CurrentSystem follows. An installed function tells which
 * manager belongs to an object; until SetUnitMgrGetFcn is called, GetUnitMgr gives an empty
 * reference.
 */
#include "qn/units/QNxUnitManager.h"

#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxUnitSystem)
ULO_REGISTER(QNxUnitSystemManager)
ULO_REGISTER(QNxUnitManager)

QNxUnitSystem::QNxUnitSystem()
    : units_(Units{{QNxUnitMeter(0.001), QNxUnitDegree(), QNxUnitOf<QNxUnit::E_Kilogram>(),
                    QNxUnitOf<QNxUnit::E_Second>(), QNxUnitOf<QNxUnit::E_Kelvin>()}}) {}

void QNxUnitSystem::SetUnit(const QNxUnit& unit) {
  for (QNxUnit& own : units_.Edit().of) {
    // Units are matched by dimension, so an inch replaces the millimetre; one that matches none of
    // the five changes nothing.
    if (own.Dimension() == unit.Dimension()) own = unit;
  }
}

UloRef<QNxUnitManager> QNxUnitManager::Make(UloSegment* segment) {
  UloRef<QNxUnitManager> manager = Ulo::New<QNxUnitManager>(segment);
  manager->system_ = Ulo::New<QNxUnitSystemManager>(segment);
  manager->system_->SetCurrentUnitSystem(Ulo::New<QNxUnitSystem>(segment));
  return manager;
}

const QNxUnitSystem* QNxUnitManager::CurrentSystem() const {
  const QNxUnitSystemManager* systems = system_.Get().Get();
  return systems ? systems->CurrentUnitSystem().Get() : nullptr;
}

void QNxUnitManager::SetPrecision(int length, int angle) {
  lengthPrecision_ = std::clamp(length, 0, 15);
  anglePrecision_ = std::clamp(angle, 0, 15);
}

UloRef<QNxScalar> QNxUnitContext::Lookup(std::wstring_view name) const {
  return lookup_ ? lookup_(name, lookupContext_) : UloRef<QNxScalar>();
}

static QNxPPMUtil::UnitMgrFn& UnitMgrFunction() {
  // Constructed at first use, so it can be set even while other statics are being initialised.
  static QNxPPMUtil::UnitMgrFn function;
  return function;
}

void QNxPPMUtil::SetUnitMgrGetFcn(UnitMgrFn function) { UnitMgrFunction() = std::move(function); }

UloRef<QNxUnitManager> QNxPPMUtil::GetUnitMgr(const UloRefBase& object) {
  return UnitMgrFunction() ? UnitMgrFunction()(object) : UloRef<QNxUnitManager>();
}
