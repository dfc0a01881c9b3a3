#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "gz/GZxStyle.h"

// The styles of one kind in a document or library.
class GZxStylesCollection : public UloIDed {
  ULO_PERSISTENT(GZxStylesCollection, UloIDed, 0)

 public:
  using Style = UloRef<GZxStyle>;

  explicit GZxStylesCollection(std::wstring name) : name_(std::move(name)) {}

  const std::wstring& GetName() const { return name_; }
  std::size_t GetStylesCount() const { return styles_.size(); }
  const std::vector<Style>& GetStyles() const { return styles_; }
  std::vector<std::wstring> GetStyleNames() const;

  Style GetStyleByName(const std::wstring& name, int = 2) const;
  Style GetStyleByName(const std::wstring& name, const std::wstring& internalName, int = 2) const;
  Style GetStyleByInternalName(const std::wstring& internalName, int = 2) const;
  // The style with this text as its GZxStyle::GetStyleReference; null for a style of another collection.
  Style GetStyleByReference(const std::wstring& reference) const;

  Style AddStyle(const Style& style);
  Style AddStyleUnique(const Style& style);  // the one that is there already when its name is taken
  void RemoveStyle(const Style& style);
  Style GetDefaultStyle() const { return defaultStyle_; }
  void SetDefaultStyle(const Style& style) { defaultStyle_ = style; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(name_);
    a(styles_);
    a(defaultStyle_);
  }

 private:
  GZxStylesCollection() = default;
  template <class Fits>
  Style Find(Fits fits) const;

  UloField<std::wstring> name_;
  UloField<std::vector<Style>> styles_;
  UloField<Style> defaultStyle_;
};
