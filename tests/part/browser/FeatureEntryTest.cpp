/*
 * Checks what the row of a feature shows: icon, colour, text, tooltip, help topic and whether it
 * is displayed. Most tests take the one block of the fixture, change its entry, its body or a
 * setting, and read the row again. The last two replay recorded requests, since the names and
 * icons they look at come from how a feature was made.
 */
#include "BodyViewTest.h"
#include "Main/KVxSVxClientContext.h"
#include "gz/GZxPreferences.h"
#include "gz/SVxUtil.h"
#include "lh/YLxBrowserIcons.h"
#include "lh/YLxEntries.h"
#include "others/wv/WVxDataAnalyst.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/feature/QNxTemplate.h"
#include "qn/node/QNxAttributes.h"
#include "support/Lines.h"
#include "support/MadeKinds.h"
#include "support/Ok.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/YLxUtil.h"
#include "zo/entities/Bodies.h"

namespace {
// The key under which the arrangement filters features out.
constexpr uint32_t kHideFeatures = 0x604B2BCB;
constexpr COLORREF kNormal = 0xF000;

// One block: a feature with a body that is shown.
struct FeatureEntry : BodyView {
  // The entry is looked up once and held, so the tests change the same one that Row reads.
  FeatureEntry() {
    EXPECT_TRUE(AddBlock(part).IsOk());
    entry = EntryOf(Feature(0));
  }
  // Built anew at each call, seen from the root entry, so a test can change something and simply
  // ask again.
  LHxRow Row() const { return Below(root).Row(entry); }
  // The dimmed form of an icon has its own index under the same key, so both are told apart by
  // number.
  uint32_t IconOf(const HWxGUID& key, bool dimmed = false) const {
    return KVxEntryIconMapper::GetIconIndex(key, dimmed);
  }
  UloRef<KVxFeatureEntry> entry;
};
}  // namespace

TEST_F(FeatureEntry, TheStateDecidesOnIconAndColour) {
  using namespace YLxBrowserUtil;
  using F = KVxFeatureEntry;
  const HWxGUID &fillet = QNxFillet::g_guid, &move = QNxMoveFace::g_guidDirectMove, &loft = QNxLoft::g_guidSrf;
  // The table also fixes which state wins when several are set. Stretchy goes before the good
  // body, the good body before the broken link, and the broken link before the bad body:
  // E_GoodBody with E_BrokenLink gives the green check, E_BrokenLink with E_BadBody the broken
  // link. A warning changes the stretchy icon into its own form. kNormalColor takes the grey from
  // a suppressed entry but leaves its icon dimmed.
  const struct {
    // The key that is set at the entry; the icon shown can belong to another one, as for a shared
    // loft.
    HWxGUID key;
    uint32_t state;
    HWxGUID shown;
    bool dimmed;
    COLORREF color;
    uint32_t stateIcon;
  } cases[] = {
      {fillet, 0, fillet, false, kNormal, LHx::kNoIcon},
      {fillet, F::E_AllG2, F::guidFilletAllG2, false, kNormal, LHx::kNoIcon},
      {fillet, F::kSuppressed, fillet, true, GetSysColor(COLOR_GRAYTEXT), LHx::kNoIcon},
      {fillet, F::kSuppressed | F::kNormalColor, fillet, true, kNormal, LHx::kNoIcon},
      {fillet, F::kError, fillet, false, 0xC0, ErrorIcon()},
      {fillet, F::E_Adaptive, fillet, false, kNormal, StretchyIcon()},
      {fillet, uint32_t{F::E_Adaptive} | F::kWarning | F::E_GoodBody, fillet, false, kNormal, StretchyWarningIcon()},
      {fillet, F::E_GoodBody | F::E_BrokenLink, fillet, false, kNormal, GreenCheckIcon()},
      {fillet, F::E_BrokenLink | F::E_BadBody, fillet, false, kNormal, BreakLinkIcon()},
      {fillet, F::E_BadBody, fillet, false, kNormal, SanityErrorIcon()},
      {move, F::E_MovesBody, QNxTransformation::g_guidDirectMoveBody, false, kNormal, LHx::kNoIcon},
      {move, F::E_RotatesBody, move, false, kNormal, LHx::kNoIcon},
      {loft, F::E_Shared, F::guidSharedLoftSrf, false, kNormal, LHx::kNoIcon},
      {loft, 0, loft, false, kNormal, LHx::kNoIcon},
  };
  for (const auto& test : cases) {
    // Names the failing case by its index in the table, which works because the loop variable is a
    // reference into it.
    SCOPED_TRACE(&test - cases);
    entry->SetIconGuid(test.key);
    // All flags are cleared first, or those of the case before would still count.
    entry->SetStateFlag(0xFFFFFFFF, false);
    entry->SetStateFlag(test.state);
    // Comes after key and flags, since the icon is chosen from both: a fillet with E_AllG2 shows
    // another one than a plain fillet.
    entry->RefreshIcon();
    const LHxRow row = Row();
    EXPECT_EQ(row.Icon, IconOf(test.shown, test.dimmed));
    EXPECT_EQ(row.ForegroundColor, test.color);
    EXPECT_EQ(row.StateIcon, test.stateIcon);
  }
  // An empty key takes the override away.
  entry->SetIconGuid({});
  EXPECT_EQ(entry->GetIconGuid(), QNxBase::g_guid) << "taken from the template again";
}

TEST_F(FeatureEntry, AFeatureIsGreyWhenNothingThatItMakesIsSeen) {
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(Body(0));
  ASSERT_TRUE(node);
  // The block has one body, so hiding its node hides all that the feature makes. Colour and icon
  // follow without a refresh of the entry.
  node->SetVisible(false);
  EXPECT_EQ(Row().ForegroundColor, GetSysColor(COLOR_GRAYTEXT));
  EXPECT_EQ(Row().Icon, IconOf(QNxBase::g_guid, true));
  node->SetVisible(true);
  EXPECT_EQ(Row().ForegroundColor, kNormal) << "a body that is seen is enough";
  EXPECT_EQ(Row().Icon, IconOf(QNxBase::g_guid));
}

TEST_F(FeatureEntry, TheTextTellsWhatTheUserWantsToSee) {
  // The key is stored at the feature, and the entry has to be touched before it can tell of it.
  Ulo::New<QNxInstanceKeyAttribute>(Ulo::SegmentOf(Feature(0)), Feature(0), L"M6");
  entry->Touch(manager.Get(), KVxEntryBase::E_Name);
  // The key is there, but the preference still keeps it out of the name.
  EXPECT_EQ(Row().Text, L"Base1");
  GZxCatalogPreferences& catalog = SVxUtil::GetPreferences()->GetCatalogPreferences();
  catalog.instanceKeyInNames = true;
  entry->SetStateFlag(KVxEntryBase::kSuppressed);
  // The parts are put together in this order: label, key, state. The text for editing is the bare
  // label, so neither addition gets into a new name.
  EXPECT_EQ(Row().Text, L"Base1(M6) (Suppressed)");
  EXPECT_EQ(Row().EditableText, L"Base1");
  // The preferences are reached through a reference and outlive the test, so the value is put back
  // for those that follow.
  catalog.instanceKeyInNames = false;
}

TEST_F(FeatureEntry, HelpIsFoundByTheKindOfFeature) {
  // The topic hangs on the icon key alone, so one entry can play all these kinds. Solid and
  // surface thicken share a topic, the two bends have different ones, and a kind without a topic
  // gives an empty text.
  const std::pair<HWxGUID, const wchar_t*> cases[] = {{QNxThicken::g_guid, L"KV_Thicken"},
                                                      {QNxThicken::g_guidSrf, L"KV_Thicken"},
                                                      {QNxBend::g_guid, L"KV_Bend_Part"},
                                                      {DYxBend::g_guid, L"KV_Bend"},
                                                      {QNxBoundaryPatch3d::g_guid, L"KV_Boundary_Patch"},
                                                      {QNxCombine::g_guid, L""},
                                                      {KVxFeatureEntry::guidUnknownFeature, L""}};
  for (const auto& [key, topic] : cases) {
    entry->SetIconGuid(key);
    EXPECT_EQ(entry->GetHowToHelp(), topic);
  }
}

TEST_F(FeatureEntry, FeaturesAreHiddenTogetherButForThoseThatOthersReferTo) {
  EXPECT_TRUE(Row().ShouldDisplay);
  part->GetDefaultArrangement()->SetFiltered(kHideFeatures, true);
  EXPECT_FALSE(Row().ShouldDisplay);
  const UloRef<KVxFeatureEntry> found = KVxFeatureEntry::GetFeatureEntry(part, Feature(0));
  EXPECT_EQ(found, entry);
  // A body is no feature, so nothing is found for it.
  EXPECT_FALSE(KVxFeatureEntry::GetFeatureEntry(part, Body(0)));
  // The filter is still on. Having a reference entry is what makes the row appear again.
  EXPECT_TRUE(KVxFeatureEntry::CreateReferenceFeatureEntry(found));
  EXPECT_TRUE(Row().ShouldDisplay);
}

TEST_F(FeatureEntry, AnImportedBodyTellsOfItsFaults) {
  const auto file = Make<QNxImportFileObjectCollector>(L"file");
  QNxBrowserUtil::MakeBrowserVisible(file, nullptr, nullptr, QNxBrowserUtil::eAfter);
  // The feature becomes a child of the file in the model and, with the next call, in the browser.
  file->AddChild(Feature(0));
  QNxBrowserUtil::AppendNestedBrowserChild(file, Feature(0));
  EXPECT_EQ(Row().IconTooltip, L"The quality of the imported bodies has not been checked.");
  std::vector<ZOxENTITY> bad;
  bool checked = false, sound = false;
  const ZOxBODY shape = Feature(0)->State<QNxBody>(0)->GetModelerBody();
  // The outputs are not looked at. The call is made because the tooltip changes once the body has
  // been checked: the note that the check is due disappears.
  ASSERT_TRUE(zox::check_entity_quality(shape, bad, checked, sound).IsOk());
  EXPECT_EQ(Row().IconTooltip, L"") << "nothing is known of faults";
  const UloRef<WVxDataAnalyst> analyst(Ulo::New<WVxDataAnalyst>(Ulo::SegmentOf(file), file));
  file->SetDataAnalyst(analyst);
  analyst->AddError(Feature(0)->State<QNxBody>(0), 1);
  EXPECT_EQ(Row().IconTooltip, L"Bodies: 1\nErrors: 1");
  // The tooltip counts the fault at once, but the entries below the feature are listed after this
  // touch.
  entry->Touch(manager.Get(), KVxEntryBase::E_All);
  EXPECT_EQ(ShownBelow(Below(root), entry), R"(
Base1
  Self-intersecting Face (1)
    Self-intersecting Face 1)");
}

TEST_F(FeatureEntry, TheClientLoadsTheIconOfACatalogFeature) {
  // It is not passed to anything: while it exists, the entry asks it. It says yes for any target
  // but null, leaves the index alone and counts the calls.
  struct Client final : KVxSVxClientContext {
    bool LoadCustomIcon(const void* target, uint32_t&) override {
      ++asked;
      return target != nullptr;
    }
    int asked = 0;
  } client;
  const UloRef<QNxTemplate> made(
      Ulo::New<QNxTemplate>(part->GetRVSegment(), HWxGUID::New(), L"Gear", Feature(0)->GetTemplate()));
  // The flag and the icon attribute are set before the entry gets the key, so the template is
  // complete when the icon is looked for.
  made->SetTemplateFlag(QNxTemplate::kCatalogFeature);
  Ulo::New<QNxTemplateIconAttribute>(part->GetRVSegment(), made, std::vector<uint8_t>(40));
  entry->SetIconGuid(made->GetGUID());
  EXPECT_EQ(IconOf(made->GetGUID()), LHx::kNoIcon);
  // The second refresh finds the icon that the first one loaded, so the client is not asked again.
  for (int i = 0; i < 2; ++i) entry->RefreshIcon();
  EXPECT_EQ(client.asked, 1) << "once";
  EXPECT_EQ(Row().Icon, IconOf(made->GetGUID()));
  EXPECT_NE(Row().Icon, LHx::kNoIcon);
}

TEST(SurfaceFeatures, HaveTheNamesAndIconsOfSurfaces) {
  // A copy, so the request added below does not get into the shared table.
  std::vector<std::wstring> lines = MadeKinds()[0].start;  // a block
  lines.push_back(
      L"Create Thicken Data | Thicken Face Count = IntVect 1 | Thicken Faces = ENTITYVect @10,3,2 | Thicken Offset_1 = "
      L"String \"10 mm\" | Thicken Operation = Int 5 | Thicken Reverse = Bool false | Thicken Side = Int 0 | Thicken "
      L"Auto Face Chain = Bool false | Thicken Is Surf Body = Bool false |; 13");
  Part part;
  ASSERT_OK(Replay(part, lines));
  // The thicken was replayed last, so its feature stands at the end.
  const UloRef<QNxFeature> feature = part->GetPart()->GetAllFeatures().back();
  // The entry has the surface key and not QNxThicken::g_guid, and the label is numbered under the
  // surface name too.
  EXPECT_EQ(KVxFeatureEntry::GetFeatureEntry(part, feature)->GetIconGuid(), QNxThicken::g_guidSrf);
  EXPECT_EQ(feature->GetBrowserLabel(), L"Thicken Surface1");
}

TEST(ExtendedNames, TellWhatTheUserGave) {
  Part part;
  ASSERT_OK(Replay(part, MadeKinds()[0].start));
  // Goes on with the part as the first replay left it, since the shell needs the block.
  ASSERT_OK(ReplayNext(
      LR"(Create Shell | Thickness = String "wall = 5 mm" | Type = Int 0 | Blank bodies = UloRefVect 13.2 | )"
      LR"(RemovedFaces = ENTITYVect @5,3,4 | OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect  |; 13)"));
  // The thickness was given as "wall = 5 mm". The name shows its value with three decimals and
  // leaves out the word in front of it.
  EXPECT_EQ(JUxFeatureAutonameUtil::Get()->GetExtendedName(part->GetPart()->GetAllFeatures().back()), L" (5.000 mm)");
}
