/*
 * Tests how a part takes on materials, appearances and text styles. Look and Material make styles
 * outside the document, as a library would hold them, and the part has to work with copies in its
 * own database. The tests then follow what a new style brings with it: use counts, the density,
 * the attribute drawn in the scene and the announcements, which Announced collects by name. Some
 * save and reopen the part to see what is kept.
 */
#include <gtest/gtest.h>

#include "Main/Document/KVxTextStyleManager.h"
#include "Main/Segments/KVxAppData.h"
#include "gz/GZxMaterialStyle.h"
#include "gz/GZxStylesCollection.h"
#include "gz/OWxStylesManager.h"
#include "qn/part/QNxPart.h"
#include "support/PartFixture.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxAttributes.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/UloObjectObserver.h"

namespace {

// Hears which styles become active.
struct Announced : UloObjectObserver {
  // Registered for the phase before the change alone, so a style that becomes active is noted once
  // and not again afterwards.
  Announced() { UloNotifier::NotifyOnEventTo(UloObserveKey{&GZxStyle::Meta}, UloNotifier::kPre, this); }
  bool OnEvent(const UloEvent* event) override {
    if (event->Event() == OWxStyleEvent::kActiveChanges) names.push_back(Name(event->SubjectRef()));
    return false;
  }
  static std::wstring Name(const UloRefBase& style) { return UloRef<GZxStyle>(style)->GetStyleName(); }
  std::vector<std::wstring> names;
};

UloRef<GZxRenderingStyle> Look(const wchar_t* name) {
  return UloRef<GZxRenderingStyle>(GZxRenderingStyle::CreateStyle(Ulo::TransientSegment(), name));
}
UloRef<GZxMaterialStyle> Material(const wchar_t* name, double density) {
  const UloRef<GZxMaterialStyle> style(GZxMaterialStyle::CreateStyle(Ulo::TransientSegment(), name));
  style->SetDensity(density);
  // The material brings an appearance with a name of its own, so a test can tell by "Polished"
  // that the look came from the material.
  style->SetRenderingStyle(Look(L"Polished"), false);
  return style;
}

}  // namespace

TEST(PartStyles, ANewPartHasTheDefaults) {
  Part part;
  OWxLocalStylesManager& styles = *part->GetLocalStylesManager();
  const auto materials = styles.GetStylesCollection(OWxStylesManager::c_MaterialCollection);
  const auto looks = styles.GetStylesCollection(OWxStylesManager::c_RenderingCollection);
  EXPECT_EQ(materials->GetStylesCount(), 1u);
  EXPECT_EQ(looks->GetStylesCount(), 1u);
  EXPECT_EQ(UloRef<GZxStyle>(part->GetMaterialStyle()), materials->GetDefaultStyle());
  EXPECT_EQ(UloRef<GZxStyle>(part->GetRenderingStyle()), looks->GetDefaultStyle());
  EXPECT_EQ(part->GetMaterialStyle()->GetRenderingStyle(), part->GetRenderingStyle());
  EXPECT_TRUE(part->ShouldRenderAsMaterial());
}

TEST(PartStyles, AMaterialIsCopiedCountedAndGivesThePartItsDensity) {
  Part part;
  // Created after the part, so the defaults of a new part are not among the names.
  Announced announced;
  const UloRef<GZxMaterialStyle> before = part->GetMaterialStyle();
  const UloRef<GZxRenderingStyle> look = part->GetRenderingStyle();
  const UloRef<GZxMaterialStyle> steel = Material(L"Steel", 7.85);
  // Turned off first, since a part drawn as its material would take the new appearance along with
  // the material.
  part->SetRenderAsMaterial(false);
  part->SetMaterialStyle(steel, false);
  const UloRef<GZxMaterialStyle> active = part->GetMaterialStyle();
  EXPECT_NE(active, steel) << "a style of a library stays there";
  EXPECT_EQ(Ulo::DatabaseOf(active), part->GetUloDb());
  EXPECT_EQ(part->GetMaterialStyleName({}), L"Steel");
  EXPECT_EQ(part->GetMaterialStyleName(L"Steel"), L"");
  // The use moves from the old style to the new one, so the counts go from 1 to 0 and from 0 to 1.
  EXPECT_EQ(before->GetUseCount(), 0);
  EXPECT_EQ(active->GetUseCount(), 1);
  EXPECT_EQ(part->GetPart()->GetDensity(), 7.85);
  EXPECT_EQ(part->GetRenderingStyle(), look) << "an appearance that was chosen stays";
  EXPECT_EQ(announced.names, std::vector<std::wstring>{L"Steel"});

  // The density is changed behind the back of the style and the appearance is cleared. Setting the
  // active material again repairs both, even though the part is not drawn as its material, but it
  // announces just the appearance and does not count a second use.
  part->GetPart()->SetDensity(1);
  part->GetAppData()->renderingStyle = nullptr;
  part->SetMaterialStyle(active, false);
  EXPECT_EQ(part->GetPart()->GetDensity(), 7.85);
  EXPECT_EQ(part->GetRenderingStyle(), active->GetRenderingStyle());
  EXPECT_EQ(announced.names, (std::vector<std::wstring>{L"Steel", L"Polished"}));
  EXPECT_EQ(active->GetUseCount(), 1);
}

TEST(PartStyles, StylesOfAnotherDocumentAreCopied) {
  Part part;
  {
    // The other document is gone at the end of this block, before the part is saved, so a mere
    // reference to its styles would lead nowhere.
    Part other;
    other->SetMaterialStyle(Material(L"Steel", 7.85), false);
    other->SetRenderingStyle(Look(L"Red"));
    part->SetMaterialStyle(other->GetMaterialStyle(), false);
    part->SetRenderingStyle(other->GetRenderingStyle());
  }
  part.Save();
  part.Close();
  part.Open();
  EXPECT_EQ(part->GetMaterialStyleName({}), L"Steel");
  EXPECT_EQ(part->GetMaterialStyle()->GetDensity(), 7.85);
  EXPECT_EQ(part->GetRenderingStyle()->GetStyleName(), L"Red");
}

TEST(PartStyles, APartThatLooksAsItsMaterialTakesTheColourOfANewOne) {
  Part part;
  ASSERT_TRUE(part->ShouldRenderAsMaterial());
  part->SetMaterialStyle(Material(L"Steel", 7.85), false);
  EXPECT_EQ(part->GetRenderingStyle()->GetStyleName(), L"Polished");
  // The attribute on the root node is what the scene draws with, so it must follow the style of
  // the document.
  const auto drawn = part->GetRootPartNode()->GetAttributeStack()->Find<KVxPartDrawAttr>();
  EXPECT_EQ(drawn->GetStyle(), part->GetRenderingStyle());
}

TEST(PartStyles, AnAppearanceReachesTheSceneOnce) {
  Part part;
  Announced announced;
  const UloRef<KVxPartNode> node = part->GetRootPartNode();
  const auto drawn = node->GetAttributeStack()->Find<KVxPartDrawAttr>();
  const uint32_t intent = part->GetPart()->GetDesignIntent();
  part->SetRenderingStyle(Look(L"Red"));
  const UloRef<GZxRenderingStyle> red = part->GetRenderingStyle();
  EXPECT_EQ(red->GetStyleName(), L"Red");
  EXPECT_EQ(drawn->GetStyle(), red);
  EXPECT_EQ(red->GetUseCount(), 1);
  EXPECT_EQ(part->GetPart()->GetDesignIntent(), intent + 1);
  // Counted after the first change, so any further drawing must come from setting the same style
  // again.
  const uint32_t drawings = node->Invalidations();

  // The style is already active: no new drawing, no step of the design intent and no second
  // announcement.
  part->SetRenderingStyle(red);
  EXPECT_EQ(node->Invalidations(), drawings);
  EXPECT_EQ(part->GetPart()->GetDesignIntent(), intent + 1);
  EXPECT_EQ(announced.names, std::vector<std::wstring>{L"Red"});
}

TEST(PartStyles, TheDefaultMaterialStandsInForNone) {
  Part part;
  const UloRef<GZxMaterialStyle> standard = part->GetMaterialStyle();
  part->GetAppData()->materialStyle = nullptr;
  EXPECT_EQ(part->GetMaterialStyle(), standard);

  part->GetAppData()->materialStyle = nullptr;
  // Without the default in the collection nothing can stand in for the missing material, and the
  // part keeps the density of 3 set by hand.
  part->GetLocalStylesManager()->GetStylesCollection(OWxStylesManager::c_MaterialCollection)->RemoveStyle(standard);
  part->GetPart()->SetDensity(3);
  EXPECT_FALSE(part->GetMaterialStyle());
  EXPECT_EQ(part->GetMaterialStyleName({}), L"");
  EXPECT_EQ(part->GetPart()->GetDensity(), 3);
}

TEST(PartStyles, TextStylesGetIdsThatAreNeverUsedAgain) {
  Part part;
  // The second template starts as a copy of the first, which is already initialised at that point;
  // the next line makes them differ.
  HQxTextStyleTemplate plain{.font = L"Sans", .height = 0.3}, bold = plain;
  bold.bold = true;
  auto* styles = dynamic_cast<KVxTextStyleManager*>(part->GetTextStyleManager());
  ASSERT_TRUE(styles);
  // An id of -1 leaves the choice to the manager, which gives 1. The same template is not added
  // twice.
  EXPECT_EQ(styles->AddStyle(-1, plain), TQxTextStyleManager::E_Added);
  EXPECT_EQ(styles->AddStyle(-1, plain), TQxTextStyleManager::E_NotAdded);
  EXPECT_EQ(styles->AddStyle(7, bold), TQxTextStyleManager::E_Added);
  // With 1 and 7 taken, false gives the number after the highest, 8, and true gives the lowest
  // free one, 2.
  EXPECT_EQ(styles->GetAvailableId(false), 8);
  EXPECT_EQ(styles->GetAvailableId(true), 2);

  // Put straight into the scene manager and not into the part, yet the part finds it below.
  TQxDataUtil::GetSceneManager()->SetTextStyle(99, bold);
  part.Save();
  part.Close();
  part.Open();
  styles = dynamic_cast<KVxTextStyleManager*>(part->GetTextStyleManager());
  ASSERT_TRUE(styles && styles->GetStyle(1) && styles->GetStyle(7));
  EXPECT_FALSE(styles->GetStyle(1)->bold);
  EXPECT_TRUE(styles->GetStyle(7)->bold);
  EXPECT_TRUE(styles->GetStyle(99)) << "known to all scenes";
  EXPECT_FALSE(styles->GetStyle(2));
  // No style has the id 2, but it was handed out before the save. It counts as used even after
  // reopening, so the next one is 3.
  EXPECT_EQ(styles->GetAvailableId(true), 3);
}
