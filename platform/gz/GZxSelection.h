#pragma once

#include <cstdint>
#include <string>
#include <typeinfo>

#include "hwx/HWxSelection.h"
#include "ulo/UloRef.h"

class HWxHierPath;
class UloIDed;

// Base of everything that can be picked.
class GZxSelection : public HWxSelection {
  AFX_RUNTIME_CLASS(GZxSelection, HWxSelection)

 public:
  using CObject::IsKindOf;

  virtual std::uint32_t Kind() const { return 0; }
  virtual bool IsKindOf(std::uint32_t kind) const { return kind == Kind(); }
  virtual std::wstring TypeName() const { return {}; }
  // Compares classes and what is picked, not addresses and pick points.
  virtual bool IsEqual(const GZxSelection& other) const { return this == &other; }
  virtual bool CanDelete() const { return false; }
  virtual bool IsHealthy() const { return false; }
  virtual UloRef<UloIDed> GetPatient() const { return {}; }
  // The path to the pick of the given type (scene or browser path), or null.
  virtual const HWxHierPath* GetHierPath(const std::type_info& type) const { return nullptr; }
};
