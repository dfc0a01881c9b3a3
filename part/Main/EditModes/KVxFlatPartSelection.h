#pragma once

#include "yl/select/KVxPartSelection.h"

class KVxPartRepresentation;

// The part of a flat pattern, picked as a whole.
class KVxFlatPartSelection final : public KVxPartSelection {
  AFX_RUNTIME_CLASS(KVxFlatPartSelection, KVxPartSelection)

 public:
  static constexpr std::uint32_t kKind = 372, kObjectKind = 0x9001E00;

  using KVxPartSelection::KVxPartSelection;

  UloRef<KVxPartRepresentation> FlatPattern() const;  // null for a part of no representation

  std::uint32_t Kind() const override { return kKind; }
  std::wstring TypeName() const override;
  bool CanDelete() const override;
  bool IsHealthy() const override;
  UloRef<UloIDed> GetPatient() const override;
  OWxPathedObject OnTarget() const override;
  const HWxHierPath* GetHierPath(const std::type_info& type) const override;

 private:
  mutable TQxScenePath scenePath_;  // of one that was picked in the browser, when it is first asked for
};
