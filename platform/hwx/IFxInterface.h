#pragma once

#include "hwx/HWxGUID.h"

class IFxInterfaceSet;

// Root of the interfaces by which libraries reach each other: looked up by GUID in an interface set.
class IFxInterface {
 public:
  virtual ~IFxInterface() = default;
  virtual HWxGUID VirtualGuid() = 0;
  virtual IFxInterfaceSet* InterfaceSet() = 0;
  virtual const IFxInterfaceSet* InterfaceSet() const = 0;
};

// Base of interfaces that one object answers for the whole process.
class IFxStaticInterface : public IFxInterface {};
