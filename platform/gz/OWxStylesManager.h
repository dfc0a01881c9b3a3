#pragma once

#include <set>
#include <string>
#include <vector>

#include "ulo/UloGeometry.h"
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

// The directions from which a document is looked at unless the user turns it: frames that lead from the document to the
// viewer. The compass shows where north is, in radians from the front.
struct OWxViewDefaults {
  WrgMatrix3d isometric, front, up;
  bool showsCompass = false;
  double compassAngle = 0;

  bool operator==(const OWxViewDefaults&) const = default;
  template <class V>
  void Members(V visit) {
    visit(isometric);
    visit(front);
    visit(up);
    visit(showsCompass);
    visit(compassAngle);
  }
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

  // The collection with one of the names above; null for any other name.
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
  ULO_PERSISTENT(OWxLocalStylesManager, OWxStylesManager, 1)

 public:
  // Values are those that hosts pass.
  enum EPurge {
    E_AllUnused = 0,  // also styles that only unused ones refer to
    E_Unreferred = 1
  };

  // The style that stands in this document for one of a library: its copy, made when there is none of its name.
  Style CopyStyle(const Style& style);
  // The style with this text as its GZxStyle::GetStyleReference; null when none answers to it.
  Style GetStyleByReference(const std::wstring& reference);

  // The styles that something in the document shows or is made with, in any of its forms, also what is suppressed, and
  // those that a collection has as its default. Further on, what these refer to.
  std::set<Style> GetUsedStyles();
  // Deletes the others. A document that can't be read as a whole keeps all.
  void PurgeStyles(EPurge purge);

  const OWxSceneOptions& GetSceneOptions() const { return sceneOptions_; }
  void SetSceneOptions(const OWxSceneOptions& options) { sceneOptions_ = options; }
  const OWxViewDefaults& GetViewDefaults() const { return viewDefaults_; }
  void SetViewDefaults(const OWxViewDefaults& views) { viewDefaults_ = views; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<OWxStylesManager>(this);
    a(sceneOptions_);
    a.Since(1, viewDefaults_, OWxViewDefaults());
  }

 private:
  UloField<OWxSceneOptions> sceneOptions_;
  UloField<OWxViewDefaults> viewDefaults_;
};
