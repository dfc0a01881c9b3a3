/*
 * Defines appearances as persistent styles in two layers: the base holds the id of a library
 * material, and the derived class adds render attributes, a scale and two rotations. In both,
 * Fields hands the base to the archive before the fields of the class itself, so a new field has
 * to be listed there to be passed on.
 */
#pragma once

#include "gz/GZxStyle.h"
#include "tq/HQxStream.h"

// A style whose look comes from the material library.
class GZxVelmorStyleBase : public GZxStyle {
  ULO_PERSISTENT(GZxVelmorStyleBase, GZxStyle, 0)

 public:
  // Takes them over from the material library; a style has its own copy of them here.
  void UpdateVelmor() {}
  const std::wstring& GetVelmorMaterialId() const { return materialId_; }
  void SetVelmorMaterialId(const std::wstring& id) { materialId_ = id; }
  // Takes any style, so an override has to find out whether the source has these values at all.
  void CopyValues(const GZxStyle& source) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<GZxStyle>(this);
    a(materialId_);
  }

 protected:
  using GZxStyle::GZxStyle;

 private:
  UloField<std::wstring> materialId_;
};

// An appearance: colour and texture.
class GZxRenderingStyle : public GZxVelmorStyleBase {
  ULO_PERSISTENT(GZxRenderingStyle, GZxVelmorStyleBase, 0)

 public:
  explicit GZxRenderingStyle(const std::wstring& name) : GZxVelmorStyleBase(name) {}
  static GZxRenderingStyle* CreateDefaultStyle(UloSegment* segment, int = 0);
  static GZxRenderingStyle* CreateStyle(UloSegment* segment, const std::wstring& name, int = 0,
                                        const UloRef<GZxStyle>& source = {});

  const HQxMaterial& GetRenderAttributes() const { return material_; }
  void SetRenderAttributes(const HQxMaterial& material) { material_ = material; }
  float GetVelmorScale() const { return scale_; }
  void SetVelmorScale(float scale) { scale_ = scale; }
  // Separate from the texture rotation below, in type and in storage; setting one leaves the other
  // as it is.
  float GetVelmorRotation() const { return rotation_; }
  void SetVelmorRotation(float rotation) { rotation_ = rotation; }
  double GetTextureRotation() const { return textureRotation_; }  // degrees
  void SetTextureRotation(double degrees) { textureRotation_ = degrees; }
  void CopyValues(const GZxStyle& source) override;

  template <class Archive>
  void Fields(Archive& a) {
    // Names the direct base, which in turn passes on GZxStyle; naming GZxStyle here would leave
    // out the material id.
    a.template Base<GZxVelmorStyleBase>(this);
    a(material_);
    a(scale_);
    a(rotation_);
    a(textureRotation_);
  }

 private:
  GZxRenderingStyle() = default;

  UloField<HQxMaterial> material_;
  // Starts at 1, the neutral value of a scale, not at 0.
  UloField<float> scale_{1.0f};
  UloField<float> rotation_;
  UloField<double> textureRotation_;
};
