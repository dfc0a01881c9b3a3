/*
 * Lets other modules ask for and set the styles of a part document without knowing its class. The
 * sheet metal rule and unfold styles each have a setter and a getter, and two flags tell whether
 * unfold style and material come from the rule instead. The update from a styles document has two
 * private helpers, one for material and appearance and one for flat pattern settings.
 */
#pragma once

#include "Interfaces/KVxIFxDocumentQueries.h"
#include "others/ifx/IFxStyleSupport.h"

class DYxUserSettingsAttribute;

class KVxIFxStylesDocSupport final : public KVxDocumentQuery<IFxStylesDocSupport> {
 public:
  explicit KVxIFxStylesDocSupport(KVxPartDoc* document) : KVxDocumentQuery(HWxGuidForIFxStylesDocSupport(), document) {}

  void SetRenderingStyle(const UloRef<GZxRenderingStyle>& style, bool asMaterial) override;
  bool ShouldRenderAsMaterial() override;
  bool CanSaveStyleToLibrary(const UloRef<GZxStyle>& style, std::wstring& message) override;

  bool SetSheetMetalRuleStyle(const UloRef<GZxStyle>& style) override;
  bool GetSheetMetalRuleStyle(UloRef<DYxSheetMetalRuleStyle>& style) override;
  bool SetSheetMetalUnfoldStyle(const UloRef<GZxStyle>& style) override;
  bool GetSheetMetalUnfoldStyle(UloRef<DYxSheetMetalUnfoldStyle>& style) override;
  bool UseRuleStyleUnfoldStyle() override;
  void SetUseRuleStyleUnfoldStyle(bool use) override;
  bool UseRuleStyleMaterialStyle() override;
  void SetUseRuleStyleMaterialStyle(bool use) override;
  bool GetThickness(double& thickness) override;

  bool ApplyDocumentMaterialToRuleStyle(const UloRef<GZxStyle>& rule) override;
  void ApplyDocumentThicknessToRuleStyle(const UloRef<GZxStyle>& rule) override;
  void UpdateFromStylesDocument(GZxSceneDoc* source, const Update& update, Clones& clones) override;

 private:
  // A part without sheet metal is an ordinary case, so test the result before using it.
  UloRef<DYxUserSettingsAttribute> Settings() const;  // null without sheet metal
  void TakeMaterialAndAppearance(GZxSceneDoc* source, const Update& update);
  void TakeFlatPatternSettings(GZxSceneDoc* source, const Update& update);
};
