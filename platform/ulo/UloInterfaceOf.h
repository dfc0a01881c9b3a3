#pragma once

#include "ulo/Ulo.h"
#include "ulo/UloInterface.h"

// An interface object of a document. Made with Ulo::New in a segment of its database, it is found there by its GUID:
//   class KVxIFxBody : public UloInterfaceOf<IFxBody> { KVxIFxBody() : UloInterfaceOf(HWxGuidForIFxBody()) {} … };
template <class Interface>
class UloInterfaceOf : public Interface, public UloInterface {
 public:
  explicit UloInterfaceOf(const HWxGUID& guid)
      : UloInterface(Ulo::InterfaceSet(static_cast<const void*>(this)), guid) {}

  HWxGUID VirtualGuid() override { return UloInterface::VirtualGuid(); }
  IFxInterfaceSet* InterfaceSet() override { return set_; }
  const IFxInterfaceSet* InterfaceSet() const override { return set_; }
};

// The same for an interface of the process: usually a static object.
template <class Interface>
class UloStaticInterfaceOf : public Interface, public UloStaticInterface {
 public:
  explicit UloStaticInterfaceOf(const HWxGUID& guid) : UloStaticInterface(guid) {}

  HWxGUID VirtualGuid() override { return UloStaticInterface::VirtualGuid(); }
  IFxInterfaceSet* InterfaceSet() override { return set_; }
  const IFxInterfaceSet* InterfaceSet() const override { return set_; }
};
