/*
 * Supplies default styles and layers for objects in a part document, reacts when a style has been
 * edited, and creates the default sheet metal styles during migration. Lookups go from the
 * document's current standard to its object defaults and end in an empty entry where a link is
 * absent. An edit is announced first, then carried into the sheet metal defaults or the
 * annotations, and may finish with an update of the part. The migration half has no document of
 * its own and finds the style collection through the object it is given.
 */
#include "Interfaces/KVxIFxObjectStyleSupport.h"

#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "gz/GZxStylesCollection.h"
#include "gz/OWxGlobalStylesManager.h"
#include "gz/OWxStyleRef.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxStringResource.h"
#include "others/dy/DYxSheetMetalStyles.h"
#include "others/ifx/IFxExport.h"
#include "others/yr/YRx3daView.h"
#include "others/yr/YRxStandards.h"
#include "qn/part/QNxPart.h"
#include "tq/TQxSceneNode.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloNotifier.h"

namespace {

// Ids of message texts, which become the names of the default styles. The unfold text is also the
// internal name that later lookups search for, so creation and search must load the same id.
constexpr uint32_t kDefaultUnfold = 0x602605CD, kDefaultRule = 0x604BA8D7, kMillimetres = 0x604B2D10;

// The styles of the object's document; for what belongs to none, those of the process.
UloRef<GZxStylesCollection> CollectionFor(const UloRefBase& object, const wchar_t* name) {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(object);
  if (!document) return OWxGlobalStylesManager::GetInstance().GetGlobalStylesCollection(name);
  // A document without a local styles manager yields null; there is no fallback to the global
  // styles, so callers have to test the result.
  const UloRef<OWxLocalStylesManager> styles = document->GetLocalStylesManager();
  return styles ? styles->GetStylesCollection(name) : nullptr;
}

OWxObjectDefaultsStyleEntry DefaultsOf(KVxPartDoc* document, const std::string& kind) {
  const YRxStandardManager* standards = document->GetStandardManager();
  const UloRef<OWxStylesStandard> standard = standards ? standards->GetCurrentStandardStyle() : nullptr;
  const UloRef<OWxObjectDefaultsStyle> defaults = standard ? standard->ObjectDefaults() : nullptr;
  const OWxObjectDefaultsStyleEntry* entry = defaults ? defaults->ObjectDefaultsEntry(kind) : nullptr;
  // The entry is copied, and a default one stands in when any link is absent. GetObjectStyle and
  // GetObjectLayer can therefore use the result without a test.
  return entry ? *entry : OWxObjectDefaultsStyleEntry();
}

// Draws the annotations of all representations anew.
void RedrawAnnotations(KVxPartDoc* document) {
  const UloRef<KVxPartRepresentationMgr> all = document->GetRepresentationManager();
  for (uint32_t i = 0; all && i < all->NumRepresentations(); ++i) {
    const UloRef<TQxSceneNode> node = YLx3daFrameworkUtility().Get3daViewNode(all->GetRepresentation(i)->GetPart());
    if (node) node->Invalidate(true, 0);
  }
  // The nodes belong to the given document, but the views refreshed are those of the active one,
  // which need not be the same.
  if (GZxSceneDoc* active = SVxDocUtil::GetActiveDocument()) active->UpdateAllViews();
}

}  // namespace

void KVxIFxObjectStyleSupport::GetObjectStyle(UloRef<GZxStyle>& style, const std::string& kind) {
  style = DefaultsOf(document_, kind).ObjectStyle();
}
void KVxIFxObjectStyleSupport::GetObjectLayer(UloRef<OWxLayerStyle>& layer, const std::string& kind) {
  layer = DefaultsOf(document_, kind).Layer();
}
void KVxIFxObjectStyleSupport::CreateLineStyle(HQxLineStyle& style, float scale, uint32_t type, float width) {
  style = YRxLineTypeUtil::CreateHQxLineStyle(scale, type, width);
}

void KVxIFxObjectStyleSupport::OnStyleEdited(const UloRef<GZxStyle>& style, bool rebuild) {
  if (!style) return;
  // Sent before anything below acts on the edit, and also when the sheet metal branch returns
  // early.
  UloNotifier::NotifyOf(OWxStyleEvent(style, OWxStyleEvent::kEdited), UloNotifier::kPre);
  if (UloRef<DYxSheetMetalRuleStyle>(style) || UloRef<DYxSheetMetalUnfoldStyle>(style)) {
    // A document with a subtype other than flat pattern ignores sheet metal styles. The return
    // also skips the rebuild, even when the caller asked for one.
    if (document_->GetDocSubType() && !document_->IsFlatPatternDocument()) return;
    YLxSheetMetalStyleUtil::UpdateSheetMetalDefaults(document_, style);
    auto* exports = FindInterface<IFxExport>(Ulo::StaticInterfaceSet(), HWxGuidForIFxExport());
    if (exports) exports->StyleEdited(style);
  }
  if (UloRef<YRxTextStyle>(style) || UloRef<YRxDimensionStyle>(style)) RedrawAnnotations(document_);
  if (rebuild) (void)UpdatePartForStyles();
}

HWxResult KVxIFxObjectStyleSupport::UpdatePartForStyles() {
  const UloRef<QNxPart> part = document_->GetPrimaryPart();
  HWxResult result = part ? part->UpdateComponent(false, nullptr) : HWxResult();
  // The views are refreshed whether or not the update succeeded. Without a primary part the
  // default result is returned.
  document_->UpdateAllViews();
  return result;
}

void KVxIFxObjectStyleMigrationSupportStatic::CreateDefaultUnfoldStyle(const UloRef<UloIDed>& object) {
  const auto styles = CollectionFor(object, DYxSheetMetalUnfoldStyle::m_sSheetMetalUnfoldCollectionName);
  if (!styles) return;
  const std::wstring name = HWxUtil::LoadHWxMessage(kDefaultUnfold);
  // Makes repeated calls harmless: a style that already has this internal name is kept as it is,
  // with whatever settings it has by now.
  if (styles->GetStyleByInternalName(name)) return;
  auto* style = DYxSheetMetalUnfoldStyle::CreateStyle(Ulo::SegmentOf(styles), name);
  // Needed for the lookup above to find the style next time, as it searches by internal name.
  style->SetInternalName(name);
  styles->AddStyleUnique(style);
}

void KVxIFxObjectStyleMigrationSupportStatic::CreateDefaultRuleStyles(const UloRef<GZxMaterialStyle>& material) {
  using Rule = DYxSheetMetalRuleStyle;
  const auto rules = CollectionFor(material, Rule::m_sSheetMetalCollectionName);
  if (!rules) return;
  // Comes before the rules are made, because each of them is given this unfold style below.
  CreateDefaultUnfoldStyle(material);
  const auto unfolds = CollectionFor(material, DYxSheetMetalUnfoldStyle::m_sSheetMetalUnfoldCollectionName);
  const UloRef<DYxSheetMetalUnfoldStyle> unfold(
      unfolds->GetStyleByInternalName(HWxUtil::LoadHWxMessage(kDefaultUnfold)));
  const std::wstring name = HWxUtil::LoadHWxMessage(kDefaultRule);
  // Two rules result: one under the plain name with an inch thickness, and one with "_" and the
  // millimetre text added to the name.
  const std::pair<std::wstring, const wchar_t*> made[] = {
      {name, L"0.120 in"}, {name + L"_" + HWxUtil::LoadHWxMessage(kMillimetres), L"0.500 mm"}};
  for (const auto& [ruleName, thickness] : made) {
    Rule* rule = Rule::CreateStyle(Ulo::SegmentOf(rules), ruleName);
    rule->SetThickness(thickness);
    // These values are written as expressions of the rule's own thickness. At 0.120 in the relief
    // depth comes to 0.060 in, the minimum remnant to 0.240 in and the two-bend intersection to
    // 0.480 in; at 0.500 mm they are 0.25 mm, 1.0 mm and 2.0 mm.
    rule->SetValue(Rule::E_ReliefDepth, L"#Thickness# * 0.5 ul");
    rule->SetValue(Rule::E_MinimumRemnant, L"#Thickness# * 2.0 ul");
    rule->SetValue(Rule::E_TwoBendIntersection, L"#Thickness# * 4 ul");
    rule->SetValue(Rule::E_ThreeBendIntersection, L"#BendRadius#");
    rule->SetUnfoldStyle(unfold);
    rule->SetMaterialStyle(material);
    rules->AddStyle(rule);
  }
}
