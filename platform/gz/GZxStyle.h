#pragma once

#include <map>
#include <string>

#include "ulo/UloIDed.h"

class GZxStylesCollection;

// A named way to show or treat something, such as a material. Belongs to a document or to a library.
class GZxStyle : public UloIDed {
  ULO_PERSISTENT(GZxStyle, UloIDed, 0)

 public:
  const std::wstring& GetStyleName() const { return name_; }
  virtual void SetStyleName(const std::wstring& name) { name_ = name; }
  // Stays when the style is renamed.
  const std::wstring& GetInternalName() const { return internalName_; }
  void SetInternalName(const std::wstring& name) { internalName_ = name; }
  const std::wstring& GetCategory() const { return category_; }
  void SetCategory(const std::wstring& category) { category_ = category; }
  const std::wstring& GetIdentifier() const { return identifier_; }
  void SetIdentifier(const std::wstring& identifier) { identifier_ = identifier; }

  // Whether the style belongs to its document; one of a library is copied before it is used.
  bool IsCached() const { return cached_; }
  void SetCached(bool cached) { cached_ = cached; }
  UloRef<GZxStylesCollection> GetCollection() const { return collection_; }
  // Text by which a document finds the style again; empty for none.
  static std::wstring GetStyleReference(const UloRef<GZxStyle>& style);

  // Uses are counted anew each time the document is read.
  void IncrementUseCount(const void* user);
  void DecrementUseCount(const void* user, int count = 1);
  void IncrementUseCountAfterReset(const void* user) { IncrementUseCount(user); }
  int GetUseCount() const;

  // Everything but the names.
  virtual void CopyValues(const GZxStyle& source);
  void MarkEdited(int = 1) { edited_ = true; }
  bool IsEdited() const { return edited_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(name_);
    a(internalName_);
    a(category_);
    a(identifier_);
    a(cached_);
    a(edited_);
    a(collection_);
  }

 protected:
  GZxStyle() = default;
  explicit GZxStyle(std::wstring name) : name_(std::move(name)) {}

 private:
  friend class GZxStylesCollection;

  UloField<std::wstring> name_;
  UloField<std::wstring> internalName_;
  UloField<std::wstring> category_;
  UloField<std::wstring> identifier_;
  UloField<bool> cached_;
  UloField<bool> edited_;
  UloField<UloRef<GZxStylesCollection>> collection_;
  UloField<std::map<const void*, int>> uses_;  // not stored
};
