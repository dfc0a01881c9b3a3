#pragma once

#include <string>

#include "ulo/UloIDed.h"

class QNxAttribute;

// The base of all objects of the data model: a name, a label for the browser, health, and a chain of attributes.
class QNxObject : public UloIDed {
  ULO_PERSISTENT(QNxObject, UloIDed, 0)
 public:
  enum EFlag : uint32_t {
    kSick = 0x2,      // computed with a warning
    kComatose = 0x4,  // could not be computed
    kHealth = kSick | kComatose,
    kBehind = 0x10,  // waits for the next update
    kBeingCreated = 0x20,
    kShared = 0x40,
    kAdaptive = 0x400000,
  };

  bool IsFlagOn(uint32_t bits) const { return (FlagWord() & bits) != 0; }
  void SetFlag(uint32_t bits) { SetFlagWord(FlagWord() | bits); }
  void ClearFlag(uint32_t bits) { SetFlagWord(FlagWord() & ~bits); }

  void SetHealthy() { ClearFlag(kHealth); }
  void SetSick() { SetFlagWord((FlagWord() & ~kHealth) | kSick); }
  void SetComatose() { SetFlagWord((FlagWord() & ~kHealth) | kComatose); }
  bool IsHealthy() const { return !IsFlagOn(kHealth); }
  bool IsSick() const { return IsFlagOn(kSick); }
  bool IsComatose() const { return IsFlagOn(kComatose); }

  const std::wstring& GetName() const { return name_; }
  void SetName(std::wstring name) { name_ = std::move(name); }
  // The label, or the name until one is set
  virtual std::wstring GetBrowserLabel() const;
  virtual bool IsBrowserVisible() const;

  // The first attribute; the others hang on it by next().
  UloRef<QNxAttribute> GetAttributeChain() const { return attributes_; }
  void DeleteAttribute(const UloRef<QNxAttribute>& attribute);
  // Finds the first attribute of the class or a derived one; null when there is none.
  template <class T>
  UloRef<T> FindAttribute() const {
    return UloRef<T>::Trusted(FindAttribute(T::Meta()));
  }
  UloRefBase FindAttribute(const UloMetaType* type) const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(name_);
    a(label_);
    a.Back(attributes_);
  }

 protected:
  QNxObject() = default;
  void OnDelete() override;
  const std::wstring& KeptBrowserLabel() const { return label_; }
  void KeepBrowserLabel(std::wstring label) { label_ = std::move(label); }

 private:
  friend class QNxAttribute;
  friend class QNxNodeCopier;

  UloField<std::wstring> name_;
  UloField<std::wstring> label_;
  UloField<UloRef<QNxAttribute>> attributes_;
};
