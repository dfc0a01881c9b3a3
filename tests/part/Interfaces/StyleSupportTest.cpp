/*
 * Drives the style interfaces that a part document and the static interface set hand out, and
 * checks their effect on the part's own styles, attributes and properties. Four of the tests act
 * on one part and the styles support found in its interface set; the last one takes its support
 * from the static set. Styles are made in the segment of the collection or manager that is to hold
 * them and then added. Edits are not picked up by themselves: a test changes a style and then
 * reports it through OnStyleEdited, and the effect is read back afterwards.
 */
#include "others/ifx/IFxStyleSupport.h"

#include "gz/GZxStylesCollection.h"
#include "gz/OWxGlobalStylesManager.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/dy/DYxSheetMetalStyles.h"
#include "others/ifx/IFxExport.h"
#include "others/ow/OWxPropertyManager.h"
#include "others/yr/YRx3daView.h"
#include "others/yr/YRxStandards.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxUnitUtil.h"
#include "support/Family.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "support/RequestChecks.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloInterfaceOf.h"
#include "ulo/UloTransaction.h"

namespace {
using Rule = DYxSheetMetalRuleStyle;
using Support = IFxStylesDocSupport;

UloRef<GZxStylesCollection> Styles(KVxPartDoc* document, const wchar_t* name) {
  return document->GetLocalStylesManager()->GetStylesCollection(name);
}
// Creates the rule in the segment of the part's own rule collection and sets its thickness before
// adding it. The thickness is an expression as text, so it may carry a unit (3 mm) or refer to
// another value (#BendRadius#).
UloRef<Rule> AddRule(KVxPartDoc* document, const wchar_t* name, const wchar_t* thickness) {
  const auto rules = Styles(document, Rule::m_sSheetMetalCollectionName);
  const UloRef<Rule> rule(Rule::CreateStyle(Ulo::SegmentOf(rules), name));
  rule->SetThickness(thickness);
  rules->AddStyle(rule);
  return rule;
}

// Collects the styles reported through the export interface. Nothing registers it by a separate
// call: constructing an instance is enough to receive reports, so where it is declared decides
// which edits it sees.
struct Exported : UloStaticInterfaceOf<IFxExport> {
  Exported() : UloStaticInterfaceOf(HWxGuidForIFxExport()) {}
  void StyleEdited(const UloRef<GZxStyle>& style) override { styles.push_back(style); }
  std::vector<UloRef<GZxStyle>> styles;
};

// The part must stay declared before the support reference, because members are initialised in
// that order and the reference is looked up in the part's interface set.
struct StyleSupport : testing::Test {
  // Gives the part the settings attribute whose thickness the styles support reads and writes. The
  // starting value 0.2 differs from the rule's 3 mm, which reads as 0.3 here, so a thickness that
  // was never carried over would show.
  UloRef<DYxUserSettingsAttribute> MakeSheetMetal() {
    const UloRef<QNxPart> model = part->GetPart();
    const auto thickness = QNx::Make<QNxReal>(model->GetFragment(), L"Thickness", 0.2, false, false);
    thickness->SetUnitType(QNxUnitMeter());
    return UloRef<DYxUserSettingsAttribute>(
        Ulo::New<DYxUserSettingsAttribute>(Ulo::SegmentOf(model), model, thickness));
  }
  // Dereferences the found interface at once, so it suits only interfaces that the part's set
  // really has.
  template <class Interface>
  Interface& Get(const HWxGUID& guid) {
    return *GZx::InterfaceSet(part.Get())->Find<Interface>(guid);
  }

  Part part;
  Support& styles = Get<Support>(HWxGuidForIFxStylesDocSupport());
};
}  // namespace

TEST_F(StyleSupport, SheetMetalFollowsItsRule) {
  auto& edits = Get<IFxObjectStyleSupport>(HWxGuidForIFxObjectStyleSupport());
  UloTransaction transaction(L"rule");
  const UloRef<Rule> rule = AddRule(part, L"Thin", L"3 mm");
  // An arbitrary value that no rule here uses; it must survive the failing GetThickness below.
  double thickness = 7;
  UloRef<Rule> used;
  // Since each call has to return false, the chain runs through all four. The rule already exists,
  // but the part has neither the settings attribute nor the sheet metal subtype yet.
  EXPECT_FALSE(styles.SetSheetMetalRuleStyle(rule) || styles.GetThickness(thickness) ||
               styles.GetSheetMetalRuleStyle(used) || styles.UseRuleStyleMaterialStyle());
  EXPECT_EQ(thickness, 7);

  const auto settings = MakeSheetMetal();
  part->SetDocSubType(KVxFlatPatternSubTypeCLSID);
  // A material is a style but no rule, so it is refused, and the getter shows that the refusal
  // left no rule set.
  EXPECT_FALSE(styles.SetSheetMetalRuleStyle(part->GetMaterialStyle()) || styles.GetSheetMetalRuleStyle(used));
  EXPECT_TRUE(styles.SetSheetMetalRuleStyle(rule) && styles.GetSheetMetalRuleStyle(used));
  EXPECT_EQ(used, rule);
  // Declared only now, so that the list compared below holds just the one edit reported after it.
  const Exported exported;
  edits.OnStyleEdited(rule, true);
  EXPECT_EQ(exported.styles, std::vector{UloRef<GZxStyle>(rule)});
  EXPECT_TRUE(styles.GetThickness(thickness));
  EXPECT_NEAR(thickness, 0.3, 1e-12);
  // Zero, negative, too large for a double (the limit is about 1.8e308), a unit of mass, and no
  // number at all: each leaves the last good thickness of 0.3 in place.
  for (const wchar_t* none : {L"0 mm", L"-1 mm", L"1e400 mm", L"2 kg", L"thick"}) {
    rule->SetThickness(none);
    edits.OnStyleEdited(rule, true);
    EXPECT_NEAR(settings->GetThicknessRef()->GetValue(), 0.3, 1e-12) << none;
  }
  // A fresh GUID matches no known subtype, so the edit to 5 mm must not reach the settings, where
  // it would read as 0.5. A null style is tolerated as well.
  part->SetDocSubType(HWxGUID::New());
  rule->SetThickness(L"5 mm");
  edits.OnStyleEdited(rule, true);
  edits.OnStyleEdited(nullptr, true);
  EXPECT_NEAR(settings->GetThicknessRef()->GetValue(), 0.3, 1e-12) << "this kind of document has no sheets";

  // Now the value flows the other way: the settings still hold 0.3, so the rule's 5 mm becomes 3
  // mm, and the rule takes over the part's material.
  styles.ApplyDocumentThicknessToRuleStyle(rule);
  EXPECT_EQ(rule->GetValue(Rule::E_Thickness), L"3 mm");
  EXPECT_EQ(rule->GetMaterialStyle(), part->GetMaterialStyle());
  // Without the attribute there is no document thickness to read, and the rule gets the default
  // 0.120 in instead.
  part->GetPart()->DeleteAttribute(settings);
  styles.ApplyDocumentThicknessToRuleStyle(rule);
  EXPECT_EQ(rule->GetValue(Rule::E_Thickness), L"0.120 in");
  transaction.Commit();
  ExpectStored(part);
}

TEST_F(StyleSupport, ObjectsLookAsTheStandardInUseSays) {
  auto& objects = Get<IFxObjectStyleSupport>(HWxGuidForIFxObjectStyleSupport());
  // Starts out filled, so that the check below proves the lookup empties its argument when it
  // finds nothing.
  UloRef<GZxStyle> style = part->GetMaterialStyle();
  UloRef<OWxLayerStyle> layer;
  objects.GetObjectStyle(style, "Note");
  EXPECT_FALSE(style) << "no standard is in use";

  UloTransaction transaction(L"standard");
  UloSegment* segment = Ulo::SegmentOf(part->GetStandardManager());
  const UloRef<YRxTextStyle> text(Ulo::New<YRxTextStyle>(segment, L"Text"));
  const UloRef<OWxLayerStyle> notes(Ulo::New<OWxLayerStyle>(segment, L"Notes"));
  const UloRef<OWxObjectDefaultsStyle> defaults(Ulo::New<OWxObjectDefaultsStyle>(segment, L"Defaults"));
  const UloRef<OWxStylesStandard> standard(Ulo::New<OWxStylesStandard>(segment, L"Standard"));
  // One entry pairs the text style with the layer for a kind of object. The lookup goes from the
  // current standard to its defaults to this entry, and the test adds these links step by step.
  defaults->SetObjectDefaultsEntry("Note", {text, notes});
  part->GetStandardManager()->SetCurrentStandardStyle(standard);
  objects.GetObjectLayer(layer, "Note");
  EXPECT_FALSE(layer) << "it has no defaults";
  standard->SetObjectDefaults(defaults);
  transaction.Commit();
  ExpectStored(part);

  // The interface is fetched anew after ExpectStored, and the styles are compared by name rather
  // than with the objects made above.
  auto& opened = Get<IFxObjectStyleSupport>(HWxGuidForIFxObjectStyleSupport());
  opened.GetObjectStyle(style, "Note");
  opened.GetObjectLayer(layer, "Note");
  ASSERT_TRUE(style && layer);
  EXPECT_EQ(style->GetStyleName(), L"Text");
  EXPECT_EQ(layer->GetStyleName(), L"Notes");
  // The layer still holds Notes from the previous call; a kind without an entry has to clear it.
  opened.GetObjectLayer(layer, "Dimension");
  EXPECT_FALSE(layer);

  const auto view = QNx::Make<YRx3daView>(part->GetPart()->GetFragment());
  Ulo::New<YRx3daViewAttr>(part->GetRVSegment(), part->GetPart(), view);
  const auto node = YLx3daViewNode::BuildSceneNode(part->GetPart(), view);
  // Compared as a difference, since building the node may already have counted some. Editing the
  // material leaves the view alone, while editing the text style that the standard uses
  // invalidates it exactly once.
  const uint32_t before = node->Invalidations();
  opened.OnStyleEdited(part->GetMaterialStyle(), false);
  EXPECT_EQ(node->Invalidations(), before);
  opened.OnStyleEdited(style, false);
  EXPECT_EQ(node->Invalidations(), before + 1);
}

TEST_F(StyleSupport, StylesComeFromAnotherDocument) {
  Part source;
  const auto theirMaterials = Styles(source, OWxStylesManager::c_MaterialCollection);
  const auto ownMaterials = Styles(part, OWxStylesManager::c_MaterialCollection);
  const UloRef<GZxMaterialStyle> steel(GZxMaterialStyle::CreateStyle(Ulo::SegmentOf(theirMaterials), L"Steel"));
  const UloRef<GZxRenderingStyle> grey(GZxRenderingStyle::CreateStyle(Ulo::SegmentOf(theirMaterials), L"Grey"));
  Styles(source, OWxStylesManager::c_RenderingCollection)->AddStyle(grey);
  steel->SetDensity(7.8);
  steel->SetRenderingStyle(grey, false);
  theirMaterials->AddStyle(steel);
  theirMaterials->SetDefaultStyle(steel);
  // Changes the source's first material, so that the part's own first material can be seen to take
  // over 2.5 while remaining the same object.
  UloRef<GZxMaterialStyle>(theirMaterials->GetStyles().front())->SetDensity(2.5);
  AddRule(source, L"Thin", L"0.1 in");
  AddRule(source, L"Own", L"0.1 in");

  AddRule(source, L"New", L"0.1 in");
  const OWxViewDefaults views{{}, {}, WrgMatrix3d::translation({0, 0, 1}), true, 0.5};
  source->GetLocalStylesManager()->SetViewDefaults(views);

  const UloRef<GZxStyle> known = ownMaterials->GetStyles().front();
  // Two rules that also exist in the source with 0.1 in. Thin has a plain value and becomes 2.54
  // mm (0.1 × 25.4); Own refers to another value and keeps its expression.
  const UloRef<Rule> thin = AddRule(part, L"Thin", L"3 mm"), own = AddRule(part, L"Own", L"#BendRadius#");
  // The use counts keep these two rules through the update. Spare has none and is deleted, after
  // which its reference tests false.
  thin->IncrementUseCount(part.Get());
  own->IncrementUseCount(part.Get());
  const UloRef<Rule> spare = AddRule(part, L"Spare", L"1 mm");
  const UloRef<QNxDeselTable> family = MakeFamily(part, {L"Small", L"Large"});
  family->InsertColumn(1);
  // Row 0 holds the column headings and the members follow, so after the update the material's
  // name is expected in row 1 (Small) and not in row 2 (Large).
  family->SetField(0, 1, L"Physical:Material");
  Support::Clones clones;
  Support::Update update;
  // Appearances are not asked for, yet Grey has to arrive because Steel uses it.
  update.copied = Support::E_Materials | Support::E_SheetMetalRules;
  update.defaults = Support::E_All;
  update.material = L"Steel";
  // A null source must do nothing; the empty map proves that no style was cloned.
  styles.UpdateFromStylesDocument(nullptr, update, clones);
  EXPECT_TRUE(clones.empty());
  styles.UpdateFromStylesDocument(source.Get(), update, clones);
  EXPECT_EQ(ownMaterials->GetStyles().front(), known) << "it keeps its identity";
  EXPECT_EQ(UloRef<GZxMaterialStyle>(known)->GetDensity(), 2.5);
  const UloRef<GZxMaterialStyle> copy(ownMaterials->GetStyleByName(L"Steel"));
  ASSERT_TRUE(copy);
  // The map leads from the source's style to its copy in the part.
  EXPECT_EQ(clones[steel], copy);
  EXPECT_EQ(ownMaterials->GetDefaultStyle(), copy);
  EXPECT_EQ(part->GetMaterialStyle(), copy);
  EXPECT_EQ(Ulo::DatabaseOf(copy->GetRenderingStyle()), part->GetUloDb()) << "with what it uses";
  EXPECT_EQ(thin->GetValue(Rule::E_Thickness), L"2.54 mm");
  EXPECT_EQ(own->GetValue(Rule::E_Thickness), L"#BendRadius#") << "it follows another value";
  const UloRef<Rule> added(Styles(part, Rule::m_sSheetMetalCollectionName)->GetStyleByName(L"New"));
  ASSERT_TRUE(added);
  EXPECT_EQ(added->GetValue(Rule::E_Thickness), L"2.54 mm");
  EXPECT_FALSE(spare) << "nothing uses it";
  EXPECT_EQ(Ulo::DatabaseOf(UloRef<GZxMaterialStyle>(known)->GetRenderingStyle()), part->GetUloDb());
  EXPECT_EQ(family->GetField(1, 1), L"Steel");
  EXPECT_EQ(family->GetField(2, 1), L"");

  const UloRef<OWxLocalStylesManager> manager = part->GetLocalStylesManager();
  EXPECT_EQ(manager->GetViewDefaults(), OWxViewDefaults());
  update.views = true;
  {
    // The update gets a transaction of its own, so that the single undo below takes back the
    // views.
    UloTransaction transaction(L"views");
    styles.UpdateFromStylesDocument(source.Get(), update, clones);
    transaction.Commit();
  }
  EXPECT_EQ(manager->GetViewDefaults(), views);
  EXPECT_TRUE(part->Undo());
  EXPECT_EQ(manager->GetViewDefaults(), OWxViewDefaults());
  // Set again after the undo, so that what ExpectStored examines has views other than the
  // defaults.
  manager->SetViewDefaults(views);
  ExpectStored(part);
}

TEST_F(StyleSupport, AppearancesAreNamedInTheProperties) {
  const auto looks = Styles(part, OWxStylesManager::c_RenderingCollection);
  const UloRef<GZxRenderingStyle> red(GZxRenderingStyle::CreateStyle(Ulo::SegmentOf(looks), L"Red"));
  looks->AddStyle(red);
  red->SetCached(true);
  styles.SetRenderingStyle(nullptr, true);
  styles.SetRenderingStyle(red, false);
  EXPECT_EQ(part->GetRenderingStyle(), red);
  EXPECT_FALSE(styles.ShouldRenderAsMaterial());
  constexpr HWxGUID design{L"{32853F0F-3444-11D1-9E93-0060B03C1CA6}"};
  // Setting the appearance also writes its name into this property.
  EXPECT_EQ(part->GetOWxPropertyManager({})->Property(design, 72)->Value(), L"Red");

  std::wstring message;
  const UloRef<Rule> rule = AddRule(part, L"Rule", L"1 mm");
  EXPECT_TRUE(styles.CanSaveStyleToLibrary(red, message) && styles.CanSaveStyleToLibrary(rule, message));
  EXPECT_TRUE(message.empty());
  rule->SetMaterialStyle(part->GetMaterialStyle());
  // The rule could be saved before; now it refers to a material with unsaved edits, and that alone
  // makes it refused, with a message.
  part->GetMaterialStyle()->MarkEdited();
  EXPECT_FALSE(styles.CanSaveStyleToLibrary(rule, message));
  EXPECT_FALSE(message.empty());
  // The message is still filled from the refusal above, so only the returned value says something
  // here.
  EXPECT_FALSE(styles.CanSaveStyleToLibrary(nullptr, message));
}

TEST_F(StyleSupport, OlderDocumentsGetTheDefaultRules) {
  auto& support = *Ulo::StaticInterfaceSet()->Find<IFxObjectStyleMigrationSupportStatic>(
      HWxGuidForIFxObjectStyleMigrationSupportStatic());
  // Null is tolerated. The call with the part comes before the rules are made, and the rules are
  // then expected to have an unfold style.
  support.CreateDefaultUnfoldStyle(nullptr);
  support.CreateDefaultUnfoldStyle(part->GetPart());
  // The object passed in decides where the rules go: the part's material leads to the part's own
  // collection, and null further down leads to the global one.
  support.CreateDefaultRuleStyles(part->GetMaterialStyle());
  const auto rules = Styles(part, Rule::m_sSheetMetalCollectionName);
  ASSERT_EQ(rules->GetStylesCount(), 2u);
  const UloRef<Rule> inches(rules->GetStyles()[0]), millimetres(rules->GetStyles()[1]);
  EXPECT_EQ(inches->GetValue(Rule::E_Thickness), L"0.120 in");
  EXPECT_EQ(millimetres->GetStyleName(), L"Default Rule_mm");
  EXPECT_EQ(millimetres->GetValue(Rule::E_MinimumRemnant), L"#Thickness# * 2.0 ul");
  EXPECT_EQ(millimetres->GetMaterialStyle(), part->GetMaterialStyle());
  EXPECT_TRUE(inches->GetUnfoldStyle());
  const auto global =
      OWxGlobalStylesManager::GetInstance().GetGlobalStylesCollection(Rule::m_sSheetMetalCollectionName);
  // The global collection outlives this test, so the two new rules are checked as an increase and
  // not as a total.
  const size_t before = global->GetStylesCount();
  support.CreateDefaultRuleStyles(nullptr);
  EXPECT_EQ(global->GetStylesCount(), before + 2);
}
