#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "afx/PropVariant.h"
#include "hwx/HWxGUID.h"
#include "hwx/HWxScopedValue.h"
#include "ulo/UloIDed.h"
#include "ulo/UloStream.h"

class OWxPropertyManager;
class OWxPropertySet;
class UloDatabase;

enum eOWxPropertyType : std::uint16_t {
  eOWxTextProperty = VT_LPWSTR,
  eOWxNumberProperty = VT_R8,
  eOWxDateProperty = VT_DATE,
  eOWxYesNoProperty = VT_BOOL
};

template <>
struct UloCodec<PROPVARIANT> {
  static void Put(UloBaseStream& s, const PROPVARIANT& value);
  static void Get(UloStream& s, PROPVARIANT& value);
};

// A document property: a named, typed value that counts its changes.
class OWxProperty : public UloIDed {
  ULO_PERSISTENT(OWxProperty, UloIDed, 0)

 public:
  OWxProperty(OWxPropertySet* set, std::uint32_t id, std::wstring name, PROPVARIANT value, bool ownsType);

  std::uint32_t Id() const { return id_; }
  const std::wstring& Name() const { return name_; }
  void Name(std::wstring name) { name_ = std::move(name); }
  const std::wstring& InternalName() const { return internalName_; }
  void InternalName(std::wstring name) { internalName_ = std::move(name); }

  std::wstring Value() const;
  // Reads the text as a value of the property's type; a text that is none changes nothing.
  void Value(const std::wstring& text);
  const PROPVARIANT& PropVariant() const { return value_; }
  void PropVariant(PROPVARIANT value);
  bool OwnedPropertyType() const { return ownsType_; }  // the type is fixed
  void ChangeTypeAndValue(VARTYPE type, const PROPVARIANT& value);
  void StoreIcon(void* icon) {}  // icons are the client's

  std::uint32_t Revision() const { return revision_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(set_);
    a(id_);
    a(name_);
    a(internalName_);
    a(value_);
    a(ownsType_);
    a(revision_);
  }

 private:
  OWxProperty() = default;

  UloField<UloRef<OWxPropertySet>> set_;
  UloField<std::uint32_t> id_;
  UloField<std::wstring> name_;
  UloField<std::wstring> internalName_;
  UloField<PROPVARIANT> value_;
  UloField<bool> ownsType_;
  UloField<std::uint32_t> revision_;
};

// Properties under one format GUID, found by id or by name.
class OWxPropertySet : public UloIDed {
  ULO_PERSISTENT(OWxPropertySet, UloIDed, 0)

 public:
  OWxPropertySet(OWxPropertyManager* manager, const HWxGUID& format, std::wstring name);

  const HWxGUID& Format() const { return format_; }
  const std::wstring& DisplayName() const { return name_; }
  void DisplayName(std::wstring name) { name_ = std::move(name); }
  OWxPropertyManager* Manager() const { return manager_.Get().Get(); }

  OWxProperty* Property(std::uint32_t id) const;
  OWxProperty* Property(const std::wstring& name) const;
  OWxProperty* PropertyExists(const std::wstring& name, bool = false) const { return Property(name); }
  // Adds a property; null for a name or id in use.
  OWxProperty* CreateCustomProperty(const std::wstring& name, const PROPVARIANT& value);
  OWxProperty* CreateCustomProperty(std::uint32_t id, const std::wstring& name, const PROPVARIANT& value);
  OWxProperty* CreateCustomProperty(eOWxPropertyType type, const std::wstring& name, const std::wstring& text);
  void Remove(OWxProperty* property);
  const std::vector<UloRef<OWxProperty>>& Properties() const { return properties_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(manager_);
    a(format_);
    a(name_);
    a(properties_);
  }

 protected:
  void OnDelete() override;

 private:
  friend class OWxPropertyManager;

  OWxPropertySet() = default;
  OWxProperty* Add(std::uint32_t id, const std::wstring& name, PROPVARIANT value, bool ownsType);

  UloField<UloRef<OWxPropertyManager>> manager_;
  UloField<HWxGUID> format_;
  UloField<std::wstring> name_;
  UloField<std::vector<UloRef<OWxProperty>>> properties_;
};

// The property sets of a document.
class OWxPropertyManager : public UloIDed {
  ULO_PERSISTENT(OWxPropertyManager, UloIDed, 0)

 public:
  // The manager with an id in an open document; null when the id is unknown. The default manager has the empty id.
  static OWxPropertyManager* Find(UloDatabase* database, const std::wstring& id);
  // Gives a new document its default manager with the properties that every document has.
  static OWxPropertyManager* CreateDefault(UloDatabase* database);

  const std::wstring& GetID() const { return id_; }
  OWxPropertySet* PropertySet(const HWxGUID& format) const;
  OWxProperty* Property(const HWxGUID& format, std::uint32_t id) const;
  // Adds a property set; null when there is one of that format.
  OWxPropertySet* CreateExternalPropertySet(const std::wstring& name, const HWxGUID& format, bool, bool = true);
  void Remove(OWxPropertySet* set);

  bool IsDirty() const { return dirty_; }
  void SetDirty(bool dirty) { dirty_ = dirty; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(id_);
    a(sets_);
  }

 private:
  UloField<std::wstring> id_;
  UloField<std::vector<UloRef<OWxPropertySet>>> sets_;
  UloField<bool> dirty_;  // of the open document, not stored
};

// Scopes for writes that keep the revision of a property, and the manager's dirty flag, as they are.
struct OWxPropertySuspendReving : HWxScopedValue<OWxPropertySuspendReving, const OWxProperty*> {
  using HWxScopedValue::HWxScopedValue;
};
struct OWxPropertySuspendDirty : HWxScopedValue<OWxPropertySuspendDirty, const OWxPropertyManager*> {
  using HWxScopedValue::HWxScopedValue;
};

namespace OWxPropertyUtil {
// Finds where a design-tracking property stands; only 20, the material name, is known.
bool GetDTPropInfo(int index, HWxGUID& format, std::uint32_t& id, VARTYPE& type);
}  // namespace OWxPropertyUtil
