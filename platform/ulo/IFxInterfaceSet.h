#pragma once

#include "hwx/HWxGUID.h"
#include "hwx/IFxInterface.h"

// Interfaces by GUID: those of a document, or those of the process.
class IFxInterfaceSet {
 public:
  virtual IFxInterface* Find(const HWxGUID& guid) const = 0;  // null when there is none
  virtual ~IFxInterfaceSet() = default;

  // set->Find<IFxBody>(HWxGuidForIFxBody())
  template <class Interface>
  Interface* Find(const HWxGUID& guid) const {
    return dynamic_cast<Interface*>(Find(guid));
  }
};

// Looks in a set that may be missing:
//   if (auto* part = FindInterface<IFxPart>(GZx::InterfaceSet(document), HWxGuidForIFxPart())) …
template <class Interface>
Interface* FindInterface(const IFxInterfaceSet* set, const HWxGUID& guid) {
  return set ? set->Find<Interface>(guid) : nullptr;
}
