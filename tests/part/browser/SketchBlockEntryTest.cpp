/*
 * Tests how sketch blocks appear in the model browser: the folder of their definitions, the
 * instances placed in a sketch or in one another, and the scene nodes that draw them. The fixture
 * gives a part one definitions folder and one planar sketch, and the tests add blocks to these.
 * Rows are read through a context that holds the path of entries leading to them, because the look
 * of a row depends on that path. Where a test changes a node behind an entry, it touches the entry
 * before it reads the new state.
 */
#include "EntryTestBase.h"
#include "browser/geometry/KVxSketchEntry.h"
#include "browser/geometry/KVxSketchRigidSetEntries.h"
#include "lh/YLxBrowserIcons.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxGeometry3.h"
#include "support/RequestChecks.h"
#include "tq/YLxObjectNodes.h"

namespace {
// A block that is placed in a sketch, with another one in it.
struct SketchBlocks : Entries {
  // The members are initialised before this body runs, so the folder already has its entry when it
  // is put into the tree.
  SketchBlocks() { QNxBrowserUtil::MakeBrowserVisible(folderNode, nullptr, nullptr, QNxBrowserUtil::eAfter); }

  UloRef<QNxSketchRigidSetDef> Define(const wchar_t* name) const {
    const auto block = Make<QNxSketchRigidSetDef>();
    QNxBrowserUtil::MakeBrowserVisible(block, folderNode, name, nullptr, QNxBrowserUtil::eLastChild);
    return block;
  }
  // The instance belongs to the sketch even when it is meant to lie inside another block. That
  // nesting comes only from the parent entry the tests hand to Ask.
  UloRef<QNxRigidSetInstance2> Place(const UloRef<QNxSketchRigidSetDef>& block, const wchar_t* label) const {
    const UloRef<QNxRigidSetInstance2> placed(Ulo::New<QNxRigidSetInstance2>(Ulo::SegmentOf(sketch), sketch, block));
    placed->SetBrowserLabel(label);
    return placed;
  }
  LHxContext Through(LHxEntry::Entries path) const {
    return LHxContext(LHxAbsPath(part->GetDefaultArrangement(), std::move(path)));
  }
  // Tests compare this count with an earlier reading, so rebuilds caused by the set-up do not
  // matter.
  uint32_t Rebuilds() const { return part->GetDefaultArrangement()->FullRebuilds(); }

  // The order of declaration matters: each entry is asked for with the node declared just before
  // it.
  UloRef<QNxSketchRigidSetDefsFolder> folderNode = Make<QNxSketchRigidSetDefsFolder>();
  Entry folder = Ask(folderNode);
  UloRef<QNxPlanarSketch> sketch = Make<QNxPlanarSketch>(Make<QNxTransform>());
  Entry sketchEntry = Ask(sketch);
};
}  // namespace

TEST_F(SketchBlocks, TheirFolderShowsWhileItHasSome) {
  EXPECT_STREQ(ClassOf(folder), "KVxSketchRigidSetDefsFolderEntry");
  EXPECT_FALSE(Below(root).Row(folder).ShouldDisplay);
  uint32_t before = Rebuilds();
  const auto first = Define(L"Gear");
  EXPECT_TRUE(Below(root).Row(folder).ShouldDisplay);
  EXPECT_EQ(Below(root).Row(folder).Text, L"Sketch Blocks");
  EXPECT_EQ(Rebuilds(), before + 1);
  const auto second = Define(L"Tooth");
  EXPECT_EQ(Rebuilds(), before + 1) << "the folder was there already";

  before = Rebuilds();
  // Deleting either definition costs one rebuild, also the first, although the folder still has a
  // block then. From a count of n the two rounds expect n + 1 and n + 2.
  for (const UloRef<QNxSketchRigidSetDef>& block : {first, second}) {
    Ulo::Delete(block.Get());
    EXPECT_EQ(Rebuilds(), ++before);
  }
  EXPECT_FALSE(Below(root).Row(UloRef<KVxEntryBase>(part->GetEntryOf(folderNode))).ShouldDisplay);
}

TEST_F(SketchBlocks, AreGreyWithWhatTheyAreSeenThrough) {
  using E = KVxEntryBase;
  const auto gear = Define(L"Gear");
  const Entry definition(manager->FindBrowserEntry(gear));
  const Entry outer = Ask(Place(gear, L"Gear"), nullptr, sketchEntry);
  const Entry inner = Ask(Place(Define(L"Tooth"), L"Tooth"), nullptr, outer);
  // The flags go on the sketch and the outer block, not on the inner one whose row is read, so
  // what shows is inherited. Grey text and a dimmed icon are separate results: kInvisible dims the
  // icon but leaves the text alone, and kNormalColor takes back both effects of kBelowStopNode.
  const struct {
    uint32_t ofSketch, ofOuter;
    bool isGrey, isDimmed;
  } cases[] = {
      {0, 0, false, false},
      {0, E::kSuppressed, true, true},
      {E::kInactive, 0, true, true},
      {0, E::kInvisible, false, true},
      {E::kBelowStopNode, 0, true, true},
      {E::kBelowStopNode | E::kNormalColor, 0, false, false},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    // Clears what the case before has left on the two entries.
    for (const Entry& entry : {sketchEntry, outer}) entry->SetStateFlag(0xFFFFFFFF, false);
    sketchEntry->SetStateFlag(test.ofSketch);
    outer->SetStateFlag(test.ofOuter);
    const LHxRow row = Through({root, sketchEntry, outer}).Row(inner);
    EXPECT_EQ(row.ForegroundColor == GetSysColor(COLOR_GRAYTEXT), test.isGrey);
    EXPECT_EQ(row.Icon, KVxEntryIconMapper::GetIconIndex(inner->GetIconGuid(), test.isDimmed));
  }
  // The suppressed sketch is part of this path too, but the definition comes after it, and the
  // state above a definition does not reach the rows below.
  sketchEntry->SetStateFlag(E::kSuppressed);
  EXPECT_NE(Through({sketchEntry, definition}).Row(inner).ForegroundColor, GetSysColor(COLOR_GRAYTEXT))
      << "a definition is seen by itself";
}

TEST_F(SketchBlocks, KeepTheTailOfTheirNumberedLabels) {
  const auto gear = Define(L"Gear");
  const auto placed = Place(gear, L"Sketch Block Instance3:2");
  const UloRef<KVxSketchRigidSetInstEntry> entry(Ask(placed, nullptr, sketchEntry));
  // RefreshLabel weighs the text the entry has against the label of its node. With the node at
  // "Sketch Block Instance3:2", the text "Block3:2" becomes the whole label, while "Block3" has no
  // colon and so comes out without the ":2".
  const auto refreshed = [&entry](const wchar_t* label) {
    entry->Text(label);
    entry->RefreshLabel();
    return entry->Label();
  };
  entry->Touch(manager.Get(), KVxEntryBase::E_Name);
  EXPECT_EQ(entry->Label(), L"Sketch Block Instance3:2");
  EXPECT_EQ(refreshed(L"Block3:2"), L"Sketch Block Instance3:2");
  EXPECT_EQ(refreshed(L"Block3"), L"Sketch Block Instance3");
  placed->SetBrowserLabel(L"Drive");
  entry->Touch(manager.Get(), KVxEntryBase::E_All);
  EXPECT_EQ(refreshed(L"Drive:1"), L"Drive:1") << "it has no number";

  // The tooltip names the definition, not the label "Drive" that the instance bears by now.
  EXPECT_EQ(entry->IconTooltip(anywhere), L"Instance of \"Gear\"");
  ExpectStored(part);
}

TEST_F(SketchBlocks, FollowTheirNode) {
  const auto placed = Place(Define(L"Gear"), L"Gear");
  const Entry entry = Ask(placed, nullptr, sketchEntry);
  // Visibility is read from this scene node and adaptivity from the instance itself; one touch
  // with E_All has to fetch both.
  const auto shown = TQx::MakeChild<NFxRigidSetInstanceNode>(part->GetSceneRoot(), placed);
  shown->SetVisible(false);
  placed->SetFlag(QNxObject::kAdaptive);
  entry->Touch(manager.Get(), KVxEntryBase::E_All);
  EXPECT_TRUE(entry->StateFlagIsSet(KVxEntryBase::kInvisible));
  EXPECT_EQ(entry->StateIcon(anywhere), YLxBrowserUtil::IndependentAdaptivityStateIcon());
  // Taking both back shows that a touch also clears flags, not only sets them.
  shown->SetVisible(true);
  placed->ClearFlag(QNxObject::kAdaptive);
  entry->Touch(manager.Get(), KVxEntryBase::E_All);
  EXPECT_FALSE(entry->StateFlagIsSet(KVxEntryBase::kInvisible));
  EXPECT_EQ(entry->StateIcon(anywhere), LHx::kNoIcon);
}
