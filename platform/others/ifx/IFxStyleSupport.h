#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

#include "hwx/HWxResult.h"
#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class DYxSheetMetalRuleStyle;
class DYxSheetMetalUnfoldStyle;
class GZxMaterialStyle;
class GZxRenderingStyle;
class GZxSceneDoc;
class GZxStyle;
class OWxLayerStyle;
class UloIDed;
struct HQxLineStyle;

// Services of a document for the modules that edit styles.
class IFxObjectStyleSupport : public IFxInterface {
 public:
  // The style that the drafting standard in use gives to new objects of a kind; null when it says nothing of them.
  virtual void GetObjectStyle(UloRef<GZxStyle>& style, const std::string& kind) = 0;
  virtual void GetObjectLayer(UloRef<OWxLayerStyle>& layer, const std::string& kind) = 0;
  virtual void CreateLineStyle(HQxLineStyle& style, float scale, uint32_t type, float width) = 0;
  // Tells of the change. The thickness of a sheet-metal part follows its rule.
  virtual void OnStyleEdited(const UloRef<GZxStyle>& style, bool rebuild) = 0;
  virtual HWxResult UpdatePartForStyles() = 0;
};

class IFxObjectStyleMigrationSupportStatic : public IFxStaticInterface {
 public:
  // Makes the style where an object belongs: in its document, or among the styles of the process.
  virtual void CreateDefaultUnfoldStyle(const UloRef<UloIDed>& object) = 0;
  virtual void CreateDefaultRuleStyles(const UloRef<GZxMaterialStyle>& material) = 0;
};

// The styles of a part. Without sheet metal there is no rule: getters answer false and leave the output as it is.
class IFxStylesDocSupport : public IFxInterface {
 public:
  enum EStyles : uint32_t {  // collections, in masks
    E_Materials = 0x02,
    E_Appearances = 0x04,
    E_Texts = 0x10,
    E_SheetMetalRules = 0x20,
    E_UnfoldRules = 0x40,
    E_All = 0xFFFF
  };
  using Clones = std::unordered_map<UloRef<GZxStyle>, UloRef<GZxStyle>>;  // copy by its source
  struct Update {
    uint32_t copied = 0;                // collections whose styles are taken over
    uint32_t defaults = 0;              // those of which also the default
    std::wstring material, appearance;  // empty: as the source has them
    int flatPattern = 0;                // handed on to the sheet-metal module
    bool purgesAll = false;             // of the styles that nothing uses also those that others of them refer to
    bool views = false;                 // also from where the source is looked at
  };

  virtual void SetRenderingStyle(const UloRef<GZxRenderingStyle>& style, bool asMaterial) = 0;
  virtual bool ShouldRenderAsMaterial() = 0;
  virtual bool CanSaveStyleToLibrary(const UloRef<GZxStyle>& style, std::wstring& message) = 0;

  virtual bool SetSheetMetalRuleStyle(const UloRef<GZxStyle>& style) = 0;
  virtual bool GetSheetMetalRuleStyle(UloRef<DYxSheetMetalRuleStyle>& style) = 0;
  virtual bool SetSheetMetalUnfoldStyle(const UloRef<GZxStyle>& style) = 0;
  virtual bool GetSheetMetalUnfoldStyle(UloRef<DYxSheetMetalUnfoldStyle>& style) = 0;
  virtual bool UseRuleStyleUnfoldStyle() = 0;
  virtual void SetUseRuleStyleUnfoldStyle(bool use) = 0;
  virtual bool UseRuleStyleMaterialStyle() = 0;
  virtual void SetUseRuleStyleMaterialStyle(bool use) = 0;
  virtual bool GetThickness(double& thickness) = 0;

  // A rule takes over what its document has. False when that has no material.
  virtual bool ApplyDocumentMaterialToRuleStyle(const UloRef<GZxStyle>& rule) = 0;
  virtual void ApplyDocumentThicknessToRuleStyle(const UloRef<GZxStyle>& rule) = 0;

  // Brings the styles up to date with those of another document. A style that both have keeps its identity here. Own
  // styles that nothing uses are gone afterwards.
  virtual void UpdateFromStylesDocument(GZxSceneDoc* source, const Update& update, Clones& clones) = 0;
};
