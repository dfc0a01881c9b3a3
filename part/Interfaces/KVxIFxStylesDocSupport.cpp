/*
 * Brings the styles of a part document into line with another document, and gives access to the
 * part's appearance and sheet metal settings. UpdateFromStylesDocument drives the transfer: it
 * purges, copies missing styles and updates shared ones, then takes defaults, material, values and
 * flat pattern settings. The Styles helper holds both style managers and treats two styles as the
 * same when their collection and style names agree. Masks in the update argument choose the
 * collections that take part. Later steps look styles up by name in the target, so they depend on
 * the copying step.
 */
#include "Interfaces/KVxIFxStylesDocSupport.h"

#include <algorithm>

#include "Main/Document/KVxPartDoc.h"
#include "gz/GZxStylesCollection.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxStringResource.h"
#include "others/dy/DYxSheetMetalStyles.h"
#include "others/ifx/IFxFlatPatternUtil.h"
#include "others/ow/OWxPropertyManager.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxUnitUtil.h"
#include "ulo/UloCloneCommander.h"
#include "yl/YLxPartDeselUtil.h"
#include "yl/YLxRequestUtil.h"

namespace {

// Together with kAppearance this addresses the document property in which SetRenderingStyle
// records the name of the appearance.
constexpr HWxGUID KVxAppearancePropertySetFMTID{L"{32853F0F-3444-11D1-9E93-0060B03C1CA6}"};
constexpr uint32_t kAppearance = 72;

using Support = IFxStylesDocSupport;
using Rule = DYxSheetMetalRuleStyle;
using Unfold = DYxSheetMetalUnfoldStyle;

// E_All accepts any collection, even one that is not in the table. Otherwise the collection must
// be in the table with its bit set: E_Materials alone lets the material collection through but not
// the rendering collection.
bool IsIn(const std::wstring& collection, uint32_t mask) {
  const std::pair<const wchar_t*, uint32_t> bits[] = {
      {OWxStylesManager::c_MaterialCollection, Support::E_Materials},
      {OWxStylesManager::c_RenderingCollection, Support::E_Appearances},
      {OWxStylesManager::c_TextStyleCollection, Support::E_Texts},
      {Rule::m_sSheetMetalCollectionName, Support::E_SheetMetalRules},
      {Unfold::m_sSheetMetalUnfoldCollectionName, Support::E_UnfoldRules}};
  return mask == Support::E_All ||
         std::ranges::any_of(bits, [&](const auto& bit) { return collection == bit.first && (mask & bit.second); });
}

// The styles that a style uses
std::vector<UloRef<GZxStyle>> UsedBy(const UloRef<GZxStyle>& style) {
  // A reference that is not set comes back as a null element, which `add` in TakeOver skips.
  if (const UloRef<Rule> rule(style); rule) return {rule->GetMaterialStyle(), rule->GetUnfoldStyle()};
  if (const UloRef<GZxMaterialStyle> material(style); material) return {material->GetRenderingStyle()};
  return {};
}

// Pairs the source manager with the target manager for one transfer. Both must be non-null, as the
// methods use them without a test; UpdateFromStylesDocument checks this before it goes on.
struct Styles {
  UloRef<OWxLocalStylesManager> from, to;
  bool ofSheetMetal;  // whether this part is made of it

  template <class Style>
  UloRef<Style> Find(const std::wstring& collection, const std::wstring& name) const {
    // A style that has the name but is of another type gives null.
    return UloRef<Style>(to->GetStylesCollection(collection)->GetStyleByName(name));
  }
  template <class Style>
  UloRef<Style> FindSame(const UloRef<Style>& style) const {
    // A null style, or one outside any collection, has no counterpart.
    const UloRef<GZxStylesCollection> collection = style ? style->GetCollection() : nullptr;
    return collection ? Find<Style>(collection->GetName(), style->GetStyleName()) : nullptr;
  }
  template <class Style>
  UloRef<Style> Own(const UloRef<Style>& style) const {
    return UloRef<Style>(to->CopyStyle(style));
  }
  bool IsTaken(const std::wstring& collection, uint32_t mask) const {
    // For a part that is not of sheet metal, the sheet metal collection is left out even under
    // E_All.
    return IsIn(collection, mask) && (ofSheetMetal || collection != OWxStylesManager::c_SheetMetalCollection);
  }

  // Gives a style that both documents have the source's values. Expressions of sheet metal stay, as parameters may
  // drive them.
  void Update(const UloRef<GZxStyle>& same, const UloRef<GZxStyle>& style) const {
    // For rules just the references are renewed. The unfold style is looked up and not copied,
    // because TakeOver has by then added it if it was missing.
    if (const UloRef<Rule> theirs(style), own(same); theirs && own) {
      if (theirs->GetMaterialStyle()) own->SetMaterialStyle(Own(theirs->GetMaterialStyle()));
      if (theirs->GetUnfoldStyle()) own->SetUnfoldStyle(FindSame(theirs->GetUnfoldStyle()));
    } else if (!UloRef<Unfold>(same)) {
      // An unfold style does not get here; its values are left to TakeAllValues.
      same->CopyValues(*style);
      // Whatever appearance the material holds after the copy goes through Own, so the one it ends
      // up with comes from the target manager.
      const UloRef<GZxMaterialStyle> material(same);
      if (material) material->SetRenderingStyle(Own(material->GetRenderingStyle()), false);
    }
  }

  // Styles that this document lacks are copied, with what they and the others use.
  Support::Clones TakeOver(uint32_t mask) const {
    UloCloneCommander commander;
    commander.MapSegment(Ulo::SegmentOf(from), Ulo::SegmentOf(to));
    std::vector<UloRef<GZxStyle>> missing;
    std::vector<std::pair<UloRef<GZxStyle>, UloRef<GZxStyle>>> known;
    const auto add = [&](const auto& again, const UloRef<GZxStyle>& style) -> void {
      // These tests also end the recursion. A style without a collection has nowhere to go, one
      // with a namesake is known already, and one in `missing` was reached earlier, for instance
      // through another rule with the same material.
      if (!style || !style->GetCollection() || FindSame(style) || std::ranges::count(missing, style)) return;
      missing.push_back(style);
      commander.Add(style);
      // The mask is not consulted for used styles. With E_SheetMetalRules alone, a missing rule
      // whose missing material has a missing appearance still puts all three on the list.
      for (const UloRef<GZxStyle>& used : UsedBy(style)) again(again, used);
    };
    for (const auto& collection : from->GetAllCollections()) {
      commander.MapObject(collection, to->GetStylesCollection(collection->GetName()));
      for (const UloRef<GZxStyle>& style : collection->GetStyles()) {
        const UloRef<GZxStyle> same = FindSame(style);
        // Done before the mask test, since a cloned style may refer to a style in a collection
        // that is not being taken.
        if (same) commander.MapObject(style, same);
        if (!IsTaken(collection->GetName(), mask)) continue;
        add(add, style);
        if (!same) continue;
        known.emplace_back(style, same);
        // A shared style is not cloned itself, but Update renews what it refers to, so used styles
        // that are missing must be cloned as well.
        for (const UloRef<GZxStyle>& used : UsedBy(style)) add(add, used);
      }
    }
    (void)commander.CloneObjects();
    Support::Clones clones;
    for (const UloRef<GZxStyle>& source : missing) {
      const UloRef<GZxStyle> clone = commander.CloneOf(source);
      // The clones join their collections before the loop over `known`, because Update finds
      // unfold styles by name there.
      to->GetStylesCollection(source->GetCollection()->GetName())->AddStyle(clone);
      clones.emplace(source, clone);
    }
    for (const auto& [style, same] : known) Update(same, style);
    return clones;
  }

  // A default without a namesake in the target is skipped and the old default stays. This has to
  // run after TakeOver so that styles just copied are found.
  void TakeDefaults(uint32_t mask) const {
    for (const auto& collection : from->GetAllCollections()) {
      const UloRef<GZxStyle> same = FindSame(collection->GetDefaultStyle());
      if (same && IsTaken(collection->GetName(), mask)) {
        to->GetStylesCollection(collection->GetName())->SetDefaultStyle(same);
      }
    }
  }
};

// A value that follows parameters stays as it is. Others get the source's value, written in the units of this document.
template <class Style>
void TakeValues(KVxPartDoc* document, GZxSceneDoc* source, const Style& from, const Style& to,
                const QNxUnitComplex& unit) {
  const UloRef<QNxFragment> fragment = document->GetPrimaryPart()->GetFragment();
  const QNxUnitContext context(document->GetUnitMgr());
  // E_Count is read from the style class behind the reference, so one template serves rules and
  // unfold styles.
  for (size_t i = 0; i < std::remove_cvref_t<decltype(*to)>::E_Count; ++i) {
    const std::vector<UloRef<QNxScalar>> driving = QNxUnitUtil::GetDrivingParameters(to->GetValue(i), fragment);
    const auto isOfDocument = [](const UloRef<QNxScalar>& parameter) { return parameter->IsDocumentParameter(); };
    const auto tokens = QNxUnitEquationParser::Tokenizer(to->GetValue(i));
    // Catches text that refers to something by name although no driving parameter was found for
    // it.
    const bool namesValues = to->GetValue(i).find(L'#') != std::wstring::npos ||
                             std::ranges::any_of(tokens, [](const QNxUnitEquationParser::Token& token) {
                               return token.kind == QNxUnitEquationParser::E_Parameter;
                             });
    // Decides whether the target keeps its text. Without driving parameters it does if the text
    // names something, so a plain 0.5 in is replaced. With driving parameters it does if they are
    // all document parameters; a single one of another kind lets the source's value in.
    if (driving.empty() ? namesValues : std::ranges::all_of(driving, isOfDocument)) continue;
    double value = 0;
    std::wstring text;
    const UloRef<QNxPart> sourcePart(source->GetPrimaryDesignUnit());
    // The source's text is evaluated with the source's own units and fragment, because its names
    // belong there. If it yields no number, the target's value stays.
    if (!sourcePart ||
        !QNxUnitUtil::EqnIsDouble(from->GetValue(i), value, source->GetUnitMgr(), sourcePart->GetFragment(), unit)) {
      continue;
    }
    // With millimeters as the unit, a source value of 1 in is written as 25.4 mm. An empty result
    // never overwrites the target.
    QNxUnitUtil::ConvertAndDisplayDouble(context, {}, unit, value, text, 9);
    if (!text.empty()) to->SetValue(i, text);
  }
}

// Pairs styles by name within one collection. Clones made by TakeOver are covered too, so their
// plain values are rewritten in this document's units.
template <class Style>
void TakeAllValues(KVxPartDoc* document, GZxSceneDoc* source, const Styles& styles, const wchar_t* collection,
                   const QNxUnitComplex& unit) {
  for (const UloRef<GZxStyle>& one : styles.from->GetStylesCollection(collection)->GetStyles()) {
    const UloRef<Style> from(one), to = styles.Find<Style>(collection, one->GetStyleName());
    if (from && to) TakeValues(document, source, from, to, unit);
  }
}

}  // namespace

// A null result is how the other methods recognize a part that is not of sheet metal.
UloRef<DYxUserSettingsAttribute> KVxIFxStylesDocSupport::Settings() const {
  return DYxUtil::GetMetalBendSettings(document_->GetPrimaryPart());
}

// A null style changes nothing. Otherwise the style's name is also written to the document
// property, if that exists, so that property and style agree.
void KVxIFxStylesDocSupport::SetRenderingStyle(const UloRef<GZxRenderingStyle>& style, bool asMaterial) {
  if (!style) return;
  document_->SetRenderingStyle(style);
  document_->SetRenderAsMaterial(asMaterial);
  OWxPropertyManager* properties = document_->GetOWxPropertyManager({});
  OWxProperty* name = properties ? properties->Property(KVxAppearancePropertySetFMTID, kAppearance) : nullptr;
  if (name) name->Value(style->GetStyleName());
}
bool KVxIFxStylesDocSupport::ShouldRenderAsMaterial() { return document_->ShouldRenderAsMaterial(); }

// `message` is filled when the library check refuses the style, with a different text for rules
// than for other styles. A null style gives false and leaves it as it was.
bool KVxIFxStylesDocSupport::CanSaveStyleToLibrary(const UloRef<GZxStyle>& style, std::wstring& message) {
  if (!style) return false;
  if (YLxSheetMetalStyleUtil::CanSaveToStylesLibrary(document_, style)) return true;
  message = HWxUtil::LoadHWxMessage(UloRef<Rule>(style) ? 0xE04B607F : 0xE04B6080);
  return false;
}

// False means either that the part has no sheet metal settings or that the style is not a rule.
bool KVxIFxStylesDocSupport::SetSheetMetalRuleStyle(const UloRef<GZxStyle>& style) {
  const UloRef<Rule> rule(style);
  const auto settings = Settings();
  if (!settings || !rule) return false;
  settings->SetSheetMetalRuleStyle(rule);
  return true;
}
// On false `style` keeps the caller's value. Settings can exist without a rule, hence the second
// test.
bool KVxIFxStylesDocSupport::GetSheetMetalRuleStyle(UloRef<Rule>& style) {
  const auto settings = Settings();
  if (!settings || !settings->GetSheetMetalRuleStyle()) return false;
  style = settings->GetSheetMetalRuleStyle();
  return true;
}
bool KVxIFxStylesDocSupport::SetSheetMetalUnfoldStyle(const UloRef<GZxStyle>& style) {
  const UloRef<Unfold> unfold(style);
  const auto settings = Settings();
  if (!settings || !unfold) return false;
  settings->SetSheetMetalUnfoldStyle(unfold);
  return true;
}
bool KVxIFxStylesDocSupport::GetSheetMetalUnfoldStyle(UloRef<Unfold>& style) {
  const auto settings = Settings();
  if (!settings || !settings->GetSheetMetalUnfoldStyle()) return false;
  style = settings->GetSheetMetalUnfoldStyle();
  return true;
}
bool KVxIFxStylesDocSupport::UseRuleStyleUnfoldStyle() { return Settings() && Settings()->UseRuleStyleUnfoldStyle(); }
// Without sheet metal settings this has no effect, and the getter above then reports false.
void KVxIFxStylesDocSupport::SetUseRuleStyleUnfoldStyle(bool use) {
  if (const auto settings = Settings()) settings->SetUseRuleStyleUnfoldStyle(use);
}
bool KVxIFxStylesDocSupport::UseRuleStyleMaterialStyle() {
  return Settings() && Settings()->UseRuleStyleMaterialStyle();
}
void KVxIFxStylesDocSupport::SetUseRuleStyleMaterialStyle(bool use) {
  if (const auto settings = Settings()) settings->SetUseRuleStyleMaterialStyle(use);
}
bool KVxIFxStylesDocSupport::GetThickness(double& thickness) {
  return Settings() && Settings()->GetThickness(thickness);
}

// Works on the document that the rule lives in, not on document_. True also covers having nothing
// to do, as with a style that is not a rule; false means that the document has no material.
bool KVxIFxStylesDocSupport::ApplyDocumentMaterialToRuleStyle(const UloRef<GZxStyle>& style) {
  const UloRef<Rule> rule(style);
  GZxSceneDoc* document = rule ? SVxDocUtil::DocumentOf(rule) : nullptr;
  if (!document) return true;
  if (!document->GetMaterialStyle()) return false;
  rule->SetMaterialStyle(document->GetMaterialStyle());
  return true;
}

void KVxIFxStylesDocSupport::ApplyDocumentThicknessToRuleStyle(const UloRef<GZxStyle>& style) {
  const UloRef<Rule> rule(style);
  GZxSceneDoc* document = rule ? SVxDocUtil::DocumentOf(rule) : nullptr;
  // The material goes first, and if the document has none the thickness is left alone as well.
  // `document` is tested again because the call also returns true when there is no document.
  if (!ApplyDocumentMaterialToRuleStyle(style) || !document) return;
  // Used when the rule's document has no sheet metal thickness to offer. The text carries its own
  // unit, so it does not depend on that document's units.
  std::wstring thickness = L"0.120 in";
  const auto settings = DYxUtil::GetMetalBendSettings(UloRef<QNxPart>(document->GetDesignUnit()));
  if (settings && settings->GetThicknessRef()) {
    settings->GetThicknessRef()->GetDisplayValue(document->GetUnitMgr(), thickness);
  }
  rule->SetThickness(thickness);
}

void KVxIFxStylesDocSupport::UpdateFromStylesDocument(GZxSceneDoc* source, const Update& update, Clones& clones) {
  if (!source || source == document_ || !document_->GetPrimaryPart()) return;
  const Styles styles{source->GetLocalStylesManager(), document_->GetLocalStylesManager(), !!Settings()};
  if (!styles.from || !styles.to) return;
  // Purging comes before copying; afterwards it could remove clones that nothing refers to yet.
  styles.to->PurgeStyles(update.purgesAll ? OWxLocalStylesManager::E_AllUnused : OWxLocalStylesManager::E_Unreferred);
  const Clones made = styles.TakeOver(update.copied);
  // The caller's map is added to, not replaced, so it can gather the clones of several updates.
  clones.insert(made.begin(), made.end());
  std::vector<UloRef<UloIDed>> known;
  for (const auto& [from, clone] : made) known.push_back(clone);
  std::ranges::sort(known);
  if (!known.empty()) YLxRequestUtil::RegisterRefs(known);
  styles.TakeDefaults(update.defaults);
  // Needs both bits, because the appearance to set depends on whether the source shows its
  // material's look.
  if ((update.defaults & E_Materials) && (update.defaults & E_Appearances)) TakeMaterialAndAppearance(source, update);
  if (update.views) styles.to->SetViewDefaults(styles.from->GetViewDefaults());
  // Either bit starts both passes, so taking rules also refreshes the values of shared unfold
  // styles.
  if (update.copied & (E_SheetMetalRules | E_UnfoldRules)) {
    const QNxUnitSystem* units = document_->GetUnitMgr()->CurrentSystem();
    // Meters stand in when the document has no current unit system. Unfold values are read as
    // plain constants, not lengths.
    const QNxUnitComplex length = units ? units->InstanceLength() : QNxUnitMeter();
    TakeAllValues<Rule>(document_, source, styles, Rule::m_sSheetMetalCollectionName, length);
    TakeAllValues<Unfold>(document_, source, styles, Unfold::m_sSheetMetalUnfoldCollectionName, QNxUnitConstant());
  }
  if (Settings()) TakeFlatPatternSettings(source, update);
}

void KVxIFxStylesDocSupport::TakeMaterialAndAppearance(GZxSceneDoc* source, const Update& update) {
  const Styles styles{source->GetLocalStylesManager(), document_->GetLocalStylesManager(), !!Settings()};
  const UloRef<GZxMaterialStyle> theirs = source->GetMaterialStyle();
  const UloRef<GZxRenderingStyle> theirLook = source->GetRenderingStyle();
  // A name given in the update goes before that of the source's material.
  const std::wstring name = update.material.empty() && theirs ? theirs->GetStyleName() : update.material;
  if (const auto material = styles.Find<GZxMaterialStyle>(OWxStylesManager::c_MaterialCollection, name)) {
    document_->SetMaterialStyle(material, false);
    YLxPartDeselUtil::ModifyRowProperty(document_, L"Physical", L"Material", name);
  }
  if (!theirLook) return;
  // Equal references mean that the source shows the look that belongs to its material.
  const bool asMaterial = theirs && theirs->GetRenderingStyle() == theirLook;
  const std::wstring look = update.appearance.empty() ? theirLook->GetStyleName() : update.appearance;
  const auto appearance = styles.Find<GZxRenderingStyle>(OWxStylesManager::c_RenderingCollection, look);
  // Skipped in one case: no appearance was named, the source follows its material and this
  // document already renders as material. A named appearance is set even then.
  if (appearance && (!update.appearance.empty() || !asMaterial || !ShouldRenderAsMaterial())) {
    SetRenderingStyle(appearance, asMaterial);
  }
}

void KVxIFxStylesDocSupport::TakeFlatPatternSettings(GZxSceneDoc* source, const Update& update) {
  constexpr uint32_t sheets = E_SheetMetalRules | E_UnfoldRules;
  auto* flatPatterns = FindInterface<IFxFlatPatternUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxFlatPatternUtil());
  const UloRef<QNxPart> own = document_->GetPrimaryPart(), theirs(source->GetPrimaryDesignUnit());
  // Both sheet metal bits are needed to count as taking defaults, while one of them in `copied` is
  // enough to enter the branch below.
  const bool takesDefaults = (update.defaults & sheets) == sheets;
  if (takesDefaults || (update.copied & sheets)) {
    // When styles were copied but defaults were not taken, the part is passed as both source and
    // target, so the other document's part is not involved.
    if (flatPatterns) flatPatterns->CarryOver(takesDefaults ? theirs : own, own, {}, update.flatPattern);
  } else if ((update.copied & update.defaults & E_Materials) && UseRuleStyleMaterialStyle()) {
    // Here no sheet metal styles were taken, but the material was. If the rule's material now
    // differs from the document's, the part stops following the rule, so that the document's
    // material holds.
    const UloRef<Rule> rule = Settings()->GetSheetMetalRuleStyle();
    if (rule && rule->GetMaterialStyle() != document_->GetMaterialStyle()) SetUseRuleStyleMaterialStyle(false);
  }
}
