/*
 * Links a standard to its object defaults, and these to styles and layers, all by reference. A
 * lookup goes from OWxStylesStandard through ObjectDefaults to the entry for a key, and from there
 * to the style and layer. The standard's reference may be unset, so check it before following it.
 */
#pragma once

#include <map>
#include <string>

#include "gz/GZxStyle.h"
#include "ulo/UloStream.h"

// Defaults that a drafting standard gives to objects: for each kind, by its key, the style and the layer that new ones
// get.

class OWxLayerStyle final : public GZxStyle {
  ULO_PERSISTENT(OWxLayerStyle, GZxStyle, 0)

 public:
  explicit OWxLayerStyle(const std::wstring& name) : GZxStyle(name) {}

 private:
  OWxLayerStyle() = default;
};

class OWxObjectDefaultsStyleEntry {
 public:
  OWxObjectDefaultsStyleEntry() = default;
  OWxObjectDefaultsStyleEntry(const UloRef<GZxStyle>& style, const UloRef<OWxLayerStyle>& layer)
      : style_(style), layer_(layer) {}

  const UloRef<GZxStyle>& ObjectStyle() const { return style_; }
  const UloRef<OWxLayerStyle>& Layer() const { return layer_; }
  // Compares the two references, not the contents of the styles they lead to.
  bool operator==(const OWxObjectDefaultsStyleEntry&) const = default;

  template <class Visit>
  void Members(Visit visit) {
    visit(style_);
    visit(layer_);
  }

 private:
  UloRef<GZxStyle> style_;
  UloRef<OWxLayerStyle> layer_;
};

class OWxObjectDefaultsStyle final : public GZxStyle {
  ULO_PERSISTENT(OWxObjectDefaultsStyle, GZxStyle, 10)

 public:
  explicit OWxObjectDefaultsStyle(const std::wstring& name) : GZxStyle(name) {}

  // The defaults of a kind of object; null when it has none.
  const OWxObjectDefaultsStyleEntry* ObjectDefaultsEntry(const std::string& key) const;
  // An entry is stored whole: to change only the layer, pass the present style along with it.
  void SetObjectDefaultsEntry(const std::string& key, const OWxObjectDefaultsStyleEntry& entry) {
    entries_.Put(key, entry);
  }

  template <class Archive>
  void Fields(Archive& a) {
    // The base part goes first; the order of these calls is the order in the archive.
    a.template Base<GZxStyle>(this);
    a(entries_);
  }

 private:
  OWxObjectDefaultsStyle() = default;

  // ObjectDefaultsEntry returns a pointer into this map, so don't hold it across changes to the
  // entries.
  UloField<std::map<std::string, OWxObjectDefaultsStyleEntry>> entries_;
};

class OWxStylesStandard final : public GZxStyle {
  ULO_PERSISTENT(OWxStylesStandard, GZxStyle, 0)

 public:
  explicit OWxStylesStandard(const std::wstring& name) : GZxStyle(name) {}

  const UloRef<OWxObjectDefaultsStyle>& ObjectDefaults() const { return defaults_; }
  void SetObjectDefaults(const UloRef<OWxObjectDefaultsStyle>& defaults) { defaults_ = defaults; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<GZxStyle>(this);
    a(defaults_);
  }

 private:
  OWxStylesStandard() = default;

  UloField<UloRef<OWxObjectDefaultsStyle>> defaults_;
};
