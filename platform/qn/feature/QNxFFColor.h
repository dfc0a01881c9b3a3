/*
 * Ties a colour name and a type to one feature through the dependency inputs of a persistent
 * constraint. The feature is no field of its own: the constructor makes the node depend on it, and
 * the getter reads it back from the inputs.
 */
#pragma once

#include <string>

#include "qn/sketch/QNxConstraint.h"

// The appearance of one feature. It goes with the feature.
class QNxFFColor : public QNxConstraint {
  ULO_PERSISTENT(QNxFFColor, QNxConstraint, 2)
 public:
  enum EType : uint16_t { kFeature = 1, kFaces = 2 };

  QNxFFColor(const UloRef<QNxFragment>& fragment, const UloRef<QNxNode>& feature, uint16_t type, std::wstring name, int)
      : QNxConstraint(fragment), type_(type), color_(std::move(name)) {
    // GetColoredFeature relies on this being the first input, so anything else to depend on has to
    // come after it.
    DependOn(feature);
  }

  // Null once no input is left.
  UloRef<QNxNode> GetColoredFeature() const { return Inputs().empty() ? UloRef<QNxNode>() : Inputs().front(); }
  uint16_t GetFFColorType() const { return type_; }
  void SetFFColorType(uint16_t type) { type_ = type; }
  const std::wstring& GetColorName() const { return color_; }
  void SetColorName(std::wstring name) { color_ = std::move(name); }

  // The names under which faces keep the colour that they have from a feature
  static const wchar_t* GetFaceColorAttributeSetName() { return L"FeatureFaceColor"; }
  static const wchar_t* GetFaceColorAttributeName() { return L"Color"; }
  static const wchar_t* GetFeatureKeyAttributeName() { return L"FeatureKey"; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxConstraint>(this);
    a(type_);
    a(color_);
  }

 protected:
  QNxFFColor() = default;
  void InputDeleted(const UloRef<QNxNode>& feature) override;

 private:
  UloField<uint16_t> type_;
  UloField<std::wstring> color_;
};
