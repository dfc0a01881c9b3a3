#pragma once

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "hwx/HWxResult.h"
#include "others/ow/OWxPropertyManager.h"
#include "ulo/UloIDed.h"
#include "ulo/UloInterfaceOf.h"
#include "zo/handles/XTxName.h"

class IUnknown;
class UloKernelEntityWrapper;
class UloSegmentType;
class ZOxENTITY;

// Texts and numbers under one name.
class OWxAttribSet : public UloIDed {
  ULO_PERSISTENT(OWxAttribSet, UloIDed, 0)

 public:
  explicit OWxAttribSet(std::wstring name) : name_(std::move(name)) {}

  const std::wstring& GetName() const { return name_; }
  const std::map<std::wstring, PROPVARIANT>& GetAttributes() const { return attributes_; }
  bool Has(const std::wstring& attribute) const { return attributes_->contains(attribute); }
  void Set(const std::wstring& attribute, const PROPVARIANT& value) { attributes_.Put(attribute, value); }
  bool Remove(const std::wstring& attribute) { return attributes_.Drop(attribute); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(name_);
    a(attributes_);
  }

 private:
  OWxAttribSet() = default;

  UloField<std::wstring> name_;
  UloField<std::map<std::wstring, PROPVARIANT>> attributes_;
};

// The attribute sets of one entity.
class OWxAttribHolder : public UloIDed {
  ULO_PERSISTENT(OWxAttribHolder, UloIDed, 0)

 public:
  using Owner = std::pair<UloRef<UloKernelEntityWrapper>, XTxName>;  // a body and one of its entities

  explicit OWxAttribHolder(const Owner& owner) : owner_(owner) {}

  const Owner& GetOwner() const { return owner_; }
  const std::vector<UloRef<OWxAttribSet>>& GetSets() const { return sets_; }
  OWxAttribSet* FindSet(const std::wstring& name) const;  // null when there is none
  OWxAttribSet* CreateSet(const std::wstring& name);      // the one that is there already when the name is taken
  void RemoveSet(OWxAttribSet* set);

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(owner_);
    a(sets_);
  }

 protected:
  void OnDelete() override;

 private:
  OWxAttribHolder() = default;

  UloField<Owner> owner_;
  UloField<std::vector<UloRef<OWxAttribSet>>> sets_;
};

// Attributes of the entities of a document, beside the marks that the modeler keeps.
class IFxAttribHost : public IFxInterface {
 public:
  // Succeeds with a null holder when the entity has none; fails for an entity that is in no body of the document. What
  // a face had when it was split holds for each piece until that has a holder of its own.
  virtual HWxResult FindHolder(const ZOxENTITY& entity, OWxAttribHolder*& holder) = 0;
  virtual HWxResult CreateHolder(const ZOxENTITY& entity, OWxAttribHolder*& holder) = 0;  // its own, made once
  virtual void RemoveHolder(OWxAttribHolder* holder) = 0;
};

class OWxAttribHostFactory {
 public:
  // Makes the host of a document and its place among the interfaces.
  void Create(UloSegment* segment, UloDatabase* database, IUnknown* document);
};

class OWxIFxAttribHost : public UloInterfaceOf<IFxAttribHost> {
 public:
  explicit OWxIFxAttribHost(UloDatabase* database);

  static UloSegmentType* AttribSegType();
  static std::wstring GetSegmentName() { return L"OWxAttributeSegment"; }
  static OWxAttribHostFactory* CreateAttribHostFactory();

  HWxResult FindHolder(const ZOxENTITY& entity, OWxAttribHolder*& holder) override;
  HWxResult CreateHolder(const ZOxENTITY& entity, OWxAttribHolder*& holder) override;
  void RemoveHolder(OWxAttribHolder* holder) override;

 private:
  UloDatabase* database_;
};
