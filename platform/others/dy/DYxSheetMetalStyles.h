#pragma once

#include <array>
#include <string>

#include "gz/GZxMaterialStyle.h"
#include "gz/OWxStylesManager.h"
#include "qn/node/QNxAttributes.h"
#include "qn/sketch/QNxConstraint.h"
#include "ulo/UloStream.h"

class GZxSceneDoc;
class QNxPart;
class QNxReal;

// Values of these styles are expressions. One may name other values of its rule: "#Thickness# * 0.5 ul".

// How a bent sheet is unfolded.
class DYxSheetMetalUnfoldStyle final : public GZxStyle {
  ULO_PERSISTENT(DYxSheetMetalUnfoldStyle, GZxStyle, 0)

 public:
  enum EValue : std::size_t { E_KFactor, E_SplineFactor, E_Count };
  static constexpr const wchar_t* m_sSheetMetalUnfoldCollectionName = OWxStylesManager::c_SheetMetalCollection;

  explicit DYxSheetMetalUnfoldStyle(const std::wstring& name) : GZxStyle(name) {}
  static DYxSheetMetalUnfoldStyle* CreateStyle(UloSegment* segment, const std::wstring& name, int = 3);

  const std::wstring& GetValue(std::size_t value) const { return (*values_)[value]; }
  void SetValue(std::size_t value, const std::wstring& text);
  void CopyValues(const GZxStyle& source) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<GZxStyle>(this);
    a(values_);
  }

 private:
  DYxSheetMetalUnfoldStyle() = default;

  UloField<std::vector<std::wstring>> values_ = std::vector<std::wstring>{L"0.44 ul", L"1.0 ul"};
};

// The rule that the sheets of a part follow: thickness, bends and how they are unfolded.
class DYxSheetMetalRuleStyle final : public GZxStyle {
  ULO_PERSISTENT(DYxSheetMetalRuleStyle, GZxStyle, 4)

 public:
  enum EValue : std::size_t {
    E_Thickness,
    E_BendRadius,
    E_ReliefWidth,
    E_ReliefDepth,
    E_MinimumRemnant,
    E_TransitionRadius,
    E_TwoBendIntersection,
    E_ThreeBendIntersection,
    E_GapSize,
    E_Count
  };
  static constexpr const wchar_t* m_sSheetMetalCollectionName = OWxStylesManager::c_SheetMetalRulesCollection;

  explicit DYxSheetMetalRuleStyle(const std::wstring& name) : GZxStyle(name) {}
  static DYxSheetMetalRuleStyle* CreateStyle(UloSegment* segment, const std::wstring& name, int = 3);

  const std::wstring& GetValue(std::size_t value) const { return (*values_)[value]; }
  void SetValue(std::size_t value, const std::wstring& text);
  void SetThickness(const std::wstring& text) { SetValue(E_Thickness, text); }
  const UloRef<GZxMaterialStyle>& GetMaterialStyle() const { return material_; }
  void SetMaterialStyle(const UloRef<GZxMaterialStyle>& style) { material_ = style; }
  const UloRef<DYxSheetMetalUnfoldStyle>& GetUnfoldStyle() const { return unfold_; }
  void SetUnfoldStyle(const UloRef<DYxSheetMetalUnfoldStyle>& style) { unfold_ = style; }
  void CopyValues(const GZxStyle& source) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<GZxStyle>(this);
    a(values_);
    a(material_);
    a(unfold_);
  }

 private:
  DYxSheetMetalRuleStyle() = default;

  UloField<std::vector<std::wstring>> values_ = std::vector<std::wstring>(E_Count);
  UloField<UloRef<GZxMaterialStyle>> material_;
  UloField<UloRef<DYxSheetMetalUnfoldStyle>> unfold_;
};

// The settings of a sheet need its thickness, also when no feature does.
class DYxSettingsConstraint final : public QNxDirectedConstraint {
  ULO_PERSISTENT(DYxSettingsConstraint, QNxDirectedConstraint, 0)
 public:
  DYxSettingsConstraint(const UloRef<QNxFragment>& fragment, const UloRef<QNxReal>& thickness);

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
  }

 private:
  DYxSettingsConstraint() = default;
};

// Mark of a part that is made of sheet metal: its rule, and the parameter of its thickness.
class DYxUserSettingsAttribute : public QNxValueAttribute<UloRef<QNxReal>, UloRef<DYxSheetMetalRuleStyle>,
                                                          UloRef<DYxSheetMetalUnfoldStyle>, bool, bool> {
  ULO_PERSISTENT(DYxUserSettingsAttribute, QNxAttribute, 15)
  DYxUserSettingsAttribute() = default;

 public:
  DYxUserSettingsAttribute(const UloRef<QNxPart>& part, const UloRef<QNxReal>& thickness);

  const UloRef<QNxReal>& GetThicknessRef() const { return Get<0>(); }
  bool GetThickness(double& thickness) const;  // false without the parameter
  const UloRef<DYxSheetMetalRuleStyle>& GetSheetMetalRuleStyle() const { return Get<1>(); }
  void SetSheetMetalRuleStyle(const UloRef<DYxSheetMetalRuleStyle>& style) { Set<1>(style); }
  const UloRef<DYxSheetMetalUnfoldStyle>& GetSheetMetalUnfoldStyle() const { return Get<2>(); }
  void SetSheetMetalUnfoldStyle(const UloRef<DYxSheetMetalUnfoldStyle>& style) { Set<2>(style); }
  bool UseRuleStyleUnfoldStyle() const { return Get<3>(); }
  void SetUseRuleStyleUnfoldStyle(bool use) { Set<3>(use); }
  bool UseRuleStyleMaterialStyle() const { return Get<4>(); }
  void SetUseRuleStyleMaterialStyle(bool use) { Set<4>(use); }
};

struct DYxUtil {
  static UloRef<DYxUserSettingsAttribute> GetMetalBendSettings(const UloRef<QNxPart>& part);  // null: no sheet metal
};

struct YLxSheetMetalStyleUtil {
  // A style can't be saved as long as styles that it uses have changes which the library lacks, or values are missing.
  static bool CanSaveToStylesLibrary(GZxSceneDoc* document, const UloRef<GZxStyle>& style);
  // The thickness of a part follows the rule that it uses.
  static void UpdateSheetMetalDefaults(GZxSceneDoc* document, const UloRef<GZxStyle>& style);
};
