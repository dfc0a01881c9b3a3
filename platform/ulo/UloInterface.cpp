/*
 * Keeps interface objects findable by GUID: they enter a set when constructed and leave it when
 * destroyed, and the set does not own them. A later object with the same GUID takes the entry
 * over.
 */
#include "ulo/UloInterface.h"

#include "ulo/Ulo.h"

IFxInterface* UloInterfaces::Find(const HWxGUID& guid) const {
  auto found = members_.find(guid);
  // Crosses from the registration base to the interface base of the same object; null when it has
  // none.
  return found == members_.end() ? nullptr : dynamic_cast<IFxInterface*>(found->second);
}

UloRegisteredInterface::UloRegisteredInterface(UloInterfaces* set, const HWxGUID& guid) : set_(set), guid_(guid) {
  if (set_) set_->members_[guid_] = this;
}

UloRegisteredInterface& UloRegisteredInterface::operator=(const UloRegisteredInterface& other) {
  if (this == &other) return *this;
  Leave();
  set_ = other.set_;
  guid_ = other.guid_;
  return *this;
}

UloRegisteredInterface::~UloRegisteredInterface() { Leave(); }

void UloRegisteredInterface::Leave() {
  if (!set_) return;
  auto found = set_->members_.find(guid_);
  // The entry may belong to a newer object by now, which must stay.
  if (found != set_->members_.end() && found->second == this) set_->members_.erase(found);
}

UloInterface::UloInterface(IFxInterfaceSet* set, const HWxGUID& guid)
    : UloRegisteredInterface(dynamic_cast<UloDatabaseInterfaces*>(set), guid) {}

UloStaticInterface::UloStaticInterface(const HWxGUID& guid) : UloRegisteredInterface(&Static(), guid) {}

UloInterfaces& UloStaticInterface::Static() {
  // Never deleted, so that static objects can still leave the set while the process ends, in
  // whatever order they go.
  static auto* interfaces = new UloInterfaces;
  return *interfaces;
}
