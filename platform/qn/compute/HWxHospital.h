#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "hwx/IFxInterface.h"
#include "ulo/UloIDed.h"

class UloDatabase;

// The objects of a document that could not be computed, each with what the user is told about it.
class HWxHospital : public UloIDed {
  ULO_PERSISTENT(HWxHospital, UloIDed, 0)
 public:
  static UloRef<HWxHospital> Of(const UloDatabase* database);  // null when the document has none

  void Admit(const UloRef<UloIDed>& patient, std::wstring text);
  void Discharge(const UloRef<UloIDed>& patient) { patients_.Drop(patient); }
  static void AdmitPatient(const UloRef<UloIDed>& patient,
                           std::wstring text);  // makes the hospital when it is the first
  static void DischargePatient(const UloRef<UloIDed>& patient);
  std::vector<UloRef<UloIDed>> GetPatients() const;               // without those that are gone
  std::wstring GetTooltip(const UloRef<UloIDed>& patient) const;  // empty for others

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(patients_);
  }

 protected:
  HWxHospital() = default;
  void Appeared() override;
  void Vanished() override;

 private:
  UloField<std::unordered_map<UloRef<UloIDed>, std::wstring>> patients_;
};

// Keeps objects out of the hospital as long as it lives.
class HWxHospitalDontAdmitPatients {
 public:
  HWxHospitalDontAdmitPatients() { ++open_; }
  ~HWxHospitalDontAdmitPatients() { --open_; }
  HWxHospitalDontAdmitPatients(const HWxHospitalDontAdmitPatients&) = delete;
  HWxHospitalDontAdmitPatients& operator=(const HWxHospitalDontAdmitPatients&) = delete;
  static bool IsOpen() { return open_ > 0; }

 private:
  static inline int open_ = 0;
};

// Makes the hospital of a document. Found in the interface set of its database, by HWxGuidForIFxHospital.
class IFxHospital : public IFxInterface {
 public:
  virtual UloRef<HWxHospital> MakeHospital() = 0;  // the one that the document has, or a new one; null when it has none
};

class QNxHospital : public HWxHospital {
  ULO_PERSISTENT(QNxHospital, HWxHospital, 3)
 public:
  explicit QNxHospital(bool) {}

 protected:
  QNxHospital() = default;
};
