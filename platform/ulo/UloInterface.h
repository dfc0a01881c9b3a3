#pragma once

#include <string>
#include <unordered_map>

#include "ulo/IFxInterfaceSet.h"

class UloInterfaces;

// The part that UloInterface and UloStaticInterface share: an object's place in a set.
class UloRegisteredInterface {
 public:
  virtual HWxGUID VirtualGuid() { return guid_; }

 protected:
  UloRegisteredInterface(UloInterfaces* set, const HWxGUID& guid);
  UloRegisteredInterface(const UloRegisteredInterface& other) : set_(other.set_), guid_(other.guid_) {}
  UloRegisteredInterface& operator=(const UloRegisteredInterface& other);
  virtual ~UloRegisteredInterface();

  UloInterfaces* set_;

 private:
  void Leave();

  HWxGUID guid_;
};

class UloInterfaces : public IFxInterfaceSet {
 public:
  using IFxInterfaceSet::Find;
  IFxInterface* Find(const HWxGUID& guid) const override;
  void Erase(const HWxGUID& guid) { members_.erase(guid); }

 private:
  friend class UloRegisteredInterface;

  std::unordered_map<HWxGUID, UloRegisteredInterface*> members_;
};

class UloDatabaseInterfaces final : public UloInterfaces {};

// Second base of an interface object that belongs to a document: makes it known in the set of its database for as long
// as it lives. A copy is in no set by itself.
class UloInterface : public UloRegisteredInterface {
 public:
  UloInterface(IFxInterfaceSet* set, const HWxGUID& guid);
  ~UloInterface() override = default;
  virtual void Load(const std::string&) {}
  virtual std::string Store() { return {}; }

  UloDatabaseInterfaces* DatabaseInterfaces() const { return static_cast<UloDatabaseInterfaces*>(set_); }
};

// The same for an object that the whole process shares.
class UloStaticInterface : public UloRegisteredInterface {
 public:
  explicit UloStaticInterface(const HWxGUID& guid);
  ~UloStaticInterface() override = default;

  UloInterfaces* Interfaces() const { return set_; }
  static UloInterfaces& Static();
};
