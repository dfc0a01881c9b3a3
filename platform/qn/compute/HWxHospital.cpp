/*
 * Finds the one hospital of a database through a process-wide map that Appeared fills and Vanished
 * empties. The static AdmitPatient and DischargePatient start from the patient's database and hand
 * over to the hospital registered there; of the two, only admission may have one made. An open
 * HWxHospitalDontAdmitPatients stops both ways of admitting, but not discharge.
 */
#include "qn/compute/HWxHospital.h"

#include "hwx/HWxGuidForIFx.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

ULO_REGISTER(HWxHospital)
ULO_REGISTER(QNxHospital)

namespace {
std::unordered_map<const UloDatabase*, UloRef<HWxHospital>>& Hospitals() {
  // Allocated once and never deleted, so the map still exists while other statics are destroyed at
  // exit.
  static auto* hospitals = new std::unordered_map<const UloDatabase*, UloRef<HWxHospital>>;
  return *hospitals;
}
}  // namespace

UloRef<HWxHospital> HWxHospital::Of(const UloDatabase* database) {
  const auto found = Hospitals().find(database);
  return found == Hospitals().end() ? UloRef<HWxHospital>() : found->second;
}

void HWxHospital::Appeared() {
  if (const UloDatabase* database = Ulo::DatabaseOf(this)) Hospitals()[database] = UloRef<HWxHospital>(this);
}

void HWxHospital::Vanished() { Hospitals().erase(Ulo::DatabaseOf(this)); }

void HWxHospital::Admit(const UloRef<UloIDed>& patient, std::wstring text) {
  if (patient && !HWxHospitalDontAdmitPatients::IsOpen()) patients_.Put(patient, std::move(text));
}

void HWxHospital::AdmitPatient(const UloRef<UloIDed>& patient, std::wstring text) {
  if (HWxHospitalDontAdmitPatients::IsOpen()) return;
  UloRef<HWxHospital> hospital = Of(Ulo::DatabaseOf(patient));
  // The interface set is asked only when no hospital is registered. Without the interface, or when
  // it makes none, the patient is dropped silently.
  auto* ofDocument =
      hospital ? nullptr : FindInterface<IFxHospital>(Ulo::InterfaceSet(patient), HWxGuidForIFxHospital());
  if (ofDocument) hospital = ofDocument->MakeHospital();
  if (hospital) hospital->Admit(patient, std::move(text));
}

void HWxHospital::DischargePatient(const UloRef<UloIDed>& patient) {
  if (const UloRef<HWxHospital> hospital = Of(Ulo::DatabaseOf(patient))) hospital->Discharge(patient);
}

std::vector<UloRef<UloIDed>> HWxHospital::GetPatients() const {
  std::vector<UloRef<UloIDed>> patients;
  for (const auto& [patient, text] : patients_) {
    if (patient) patients.push_back(patient);
  }
  // The hash map has no dependable order; sorting keeps the list independent of it.
  std::sort(patients.begin(), patients.end());
  return patients;
}

std::wstring HWxHospital::GetTooltip(const UloRef<UloIDed>& patient) const {
  const auto found = patients_->find(patient);
  return found == patients_.end() ? std::wstring() : found->second;
}
