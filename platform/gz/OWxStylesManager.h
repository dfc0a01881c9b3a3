#pragma once

#include <string>
#include <vector>

#include "ulo/UloIDed.h"
#include "ulo/UloStream.h"

class GZxStyle;
class GZxStylesCollection;

// How a document shows its ground plane; the spacing is negative until the document's units are known.
class OWxSceneOptions {
 public:
  double GetGroundPlaneMinor() const { return minor_; }
  void SetGroundPlaneMinor(double spacing) { minor_ = spacing; }
  int GetGroundPlaneMajor() const { return major_; }
  void SetGroundPlaneMajor(int everyNth) { major_ = everyNth; }

  bool operator==(const OWxSceneOptions&) const = default;
  template <class V>
  void Members(V visit) {
    visit(minor_);
    visit(major_);
  }

 private:
  double minor_ = -1;
  int major_ = 10;
};

// The styles of a document or a library, in a collection for each kind.
class OWxStylesManager : public UloIDed {
  ULO_PERSISTENT(OWxStylesManager, UloIDed, 0)

 public:
  using Collection = UloRef<GZxStylesCollection>;
  using Style = UloRef<GZxStyle>;

  static constexpr const wchar_t* c_MaterialCollection = L"Material";
  static constexpr const wchar_t* c_RenderingCollection = L"Rendering";
  static constexpr const wchar_t* c_LightingCollection = L"Lighting";
  static constexpr const wchar_t* c_SheetMetalRulesCollection = L"SheetMetalRules";
  static constexpr const wchar_t* c_SheetMetalCollection = L"SheetMetalUnfold";
  static constexpr const wchar_t* c_TextStyleCollection = L"Text";

  // Null for a name that is none of the above.
  Collection GetStylesCollection(const std::wstring& name, const std::wstring& = {});
  const std::vector<Collection>& GetAllCollections();

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(collections_);
  }

 private:
  UloField<std::vector<Collection>> collections_;
};

// The styles of one document.
class OWxLocalStylesManager : public OWxStylesManager {
  ULO_PERSISTENT(OWxLocalStylesManager, OWxStylesManager, 0)

 public:
  // The style that stands in this document for one of a library: its copy, made when there is none of its name.
  Style CopyStyle(const Style& style);
  // By the text of GZxStyle::GetStyleReference; null when no style answers to it.
  Style GetStyleByReference(const std::wstring& reference);

  const OWxSceneOptions& GetSceneOptions() const { return sceneOptions_; }
  void SetSceneOptions(const OWxSceneOptions& options) { sceneOptions_ = options; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<OWxStylesManager>(this);
    a(sceneOptions_);
  }

 private:
  UloField<OWxSceneOptions> sceneOptions_;
};
