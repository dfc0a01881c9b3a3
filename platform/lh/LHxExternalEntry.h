#pragma once

#include "lh/LHxEntry.h"

// A kind of entry of programs outside.
class LHxExternalEntryType {
 public:
  explicit LHxExternalEntryType(std::wstring name) : name_(std::move(name)) {}
  const std::wstring& Name() const { return name_; }

 private:
  std::wstring name_;
};

// An entry that shows nothing of the document: a name at a place.
class LHxExternalEntry : public LHxEntry {
  ULO_PERSISTENT(LHxExternalEntry, LHxEntry, 0)

 public:
  LHxExternalEntry(std::wstring name, std::wstring typeName, const UloRef<LHxArrangement>& arrangement)
      : LHxEntry(arrangement, nullptr), name_(std::move(name)), typeName_(std::move(typeName)) {}
  LHxExternalEntry(std::wstring name, std::wstring typeName, const UloRef<LHxEntry>& parent,
                   const UloRef<LHxEntry>& anchor = {}, bool before = true)
      : LHxEntry(parent, nullptr, anchor, before), name_(std::move(name)), typeName_(std::move(typeName)) {}

  static bool PathExists(const std::wstring& name, const UloRef<LHxArrangement>& arrangement);
  static bool PathExists(const std::wstring& name, const UloRef<LHxEntry>& parent);

  const std::wstring& Name() const { return name_; }
  const std::wstring& TypeName() const { return typeName_; }
  // Tells it from all others of the process; another one each time the document is open.
  uint32_t EntryId() const { return id_; }

  std::wstring Text(const LHxContext&) const override { return name_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<LHxEntry>(this);
    a(name_);
    a(typeName_);
  }

 protected:
  LHxExternalEntry() = default;

 private:
  UloField<std::wstring> name_;
  UloField<std::wstring> typeName_;
  uint32_t id_ = ++lastId_;
  static inline uint32_t lastId_ = 0;
};
