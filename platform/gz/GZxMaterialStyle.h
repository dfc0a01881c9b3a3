/*
 * Holds a material as a persistent style: its density, a reference to the appearance that shows
 * it, and two strings that place it in the material library. The appearance is a style of its own
 * and is only referred to here.
 */
#pragma once

#include "gz/GZxRenderingStyle.h"

// The material of a part
class GZxMaterialStyle : public GZxStyle {
  ULO_PERSISTENT(GZxMaterialStyle, GZxStyle, 0)

 public:
  explicit GZxMaterialStyle(const std::wstring& name) : GZxStyle(name) {}
  static GZxMaterialStyle* CreateDefaultStyle(UloSegment* segment, int = 0);
  static GZxMaterialStyle* CreateStyle(UloSegment* segment, const std::wstring& name, int = 0);

  double GetDensity() const { return density_; }  // g/cm³
  void SetDensity(double density) { density_ = density; }
  UloRef<GZxRenderingStyle> GetRenderingStyle() const { return renderingStyle_; }
  // The flag has no name and no effect here.
  void SetRenderingStyle(const UloRef<GZxRenderingStyle>& style, bool) { renderingStyle_ = style; }

  // The place of the material in the material library
  const std::wstring& GetAssetLibraryPath() const { return assetLibrary_; }
  const std::wstring& GetAssetInstanceId() const { return assetInstance_; }
  void SetAsset(const std::wstring& library, const std::wstring& instance) {
    assetLibrary_ = library;
    assetInstance_ = instance;
  }
  // The source is only known to be a GZxStyle, so its real class matters before more than the base
  // is read.
  void CopyValues(const GZxStyle& source) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<GZxStyle>(this);
    a(density_);
    a(renderingStyle_);
    a(assetLibrary_);
    a(assetInstance_);
  }

 private:
  GZxMaterialStyle() = default;

  // Stays 1.0 until a density is set or read.
  UloField<double> density_{1.0};
  UloField<UloRef<GZxRenderingStyle>> renderingStyle_;
  UloField<std::wstring> assetLibrary_;
  UloField<std::wstring> assetInstance_;
};
