/*
 * Checks the entries of nodes that group features: compound features, edited solids and imported
 * files. Group or the edit requests create such a node, then the tests change its children, the
 * visibility of bodies or the model, and read back single rows or the printed tree. Some changes
 * reach a row at once and others wait for a Touch with the right hint, so the place of each Touch
 * is part of what is tested. Where several cases share one part, each runs in a transaction that
 * is aborted, so that the next one finds the part unchanged.
 */
#include "BodyViewTest.h"
#include "Main/EditModes/SolidEditReq.h"
#include "browser/features/KVxDirectFeatureEntry.h"
#include "browser/imported/KVxBaseSolidCollectorEntry.h"
#include "browser/imported/KVxIFOCollectorEntry.h"
#include "browser/model/KVxBodyView.h"
#include "lh/YLxBrowserIcons.h"
#include "others/wv/WVxDataAnalyst.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/node/QNxAttributes.h"
#include "qn/node/QNxEvents.h"
#include "qn/sketch/QNxSketch.h"
#include "support/RequestChecks.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"

// Entries of nodes that group features.
namespace {
// Foreground of a row that is not grey, the counterpart of COLOR_GRAYTEXT in the comparisons
// below.
constexpr COLORREF kNormal = 0xF000;

struct CollectorEntries : BodyView {
  CollectorEntries() {
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(AddBlock(part).IsOk());
  }
  // Steps that are computed in their group have never stood anywhere else.
  void Group(const UloRef<QNxBrowserCollector>& collector, const wchar_t* label, const QNxNodes& children) const {
    // The first child is the anchor, so children must not be empty and that child must already
    // have its place in the browser. The collector thereby takes over the position of its first
    // step.
    QNxBrowserUtil::MakeBrowserVisible(collector, nullptr, label, children.front(), QNxBrowserUtil::eBefore);
    for (const UloRef<QNxNode>& child : children) {
      // Two separate links are made: AddChild makes the node a member of the group, the next call
      // places its row below the collector.
      collector->AddChild(child);
      QNxBrowserUtil::AppendNestedBrowserChild(collector, child);
    }
    // Raised once all children are in, so that whoever handles the event sees the full group. The
    // children are touched after that, because their entries have to look for their place again.
    QNxNodeEvent::Raise(collector);
    for (const UloRef<QNxNode>& child : children) {
      if (const UloRef<KVxEntryBase> entry = EntryAt(child)) Touch(entry);
    }
  }
  std::string Bodies() const {
    const std::string tree = Tree();
    // Cuts the tree before the first feature at the top level. Nested rows have spaces after the
    // line break and do not match: "\n  Solid1\n    Base1\nBase2" is cut before "\nBase2". When
    // neither form is found, both positions are npos and the whole tree is returned.
    return tree.substr(0, std::min(tree.find("\nBase"), tree.find("\n[Base")));
  }
  UloRef<KVxEntryBase> EntryAt(const UloRef<QNxNode>& node) const {
    return UloRef<KVxEntryBase>(part->GetEntryOf(node));
  }
  LHxRow Row(const UloRef<LHxEntry>& entry) const { return Below(root).Row(entry); }
  void Touch(const UloRef<KVxEntryBase>& entry, uint32_t hint = KVxEntryBase::E_All) const {
    entry->Touch(manager.Get(), hint);
  }
  void Show(size_t body, bool visible) const {
    // Sets the scene node and touches no entry; a test that needs a refreshed row does that
    // itself.
    TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(Body(body))->SetVisible(visible);
  }
  bool IsDimmed(const UloRef<KVxEntryBase>& entry) const {
    // A row carries just an index, so it is compared with the index that the mapper gives for the
    // dimmed form of the same icon.
    return Row(entry).Icon == KVxEntryIconMapper::GetIconIndex(entry->GetIconGuid(), true);
  }
};
}  // namespace

// Both kinds, which differ in their icon alone.
TEST_F(CollectorEntries, ACompoundFeatureStandsBelowTheBodiesOfItsSteps) {
  using Partition = QNxPartitionFeature;
  // A null reference, passed for each number of the partition; the test reads entries and runs no
  // Update.
  const UloRef<QNxReal> value;
  // The flag tells whether the icon is dimmed when all bodies are hidden: true for the direct
  // feature, false for the partition.
  const std::pair<UloRef<QNxBrowserCollector>, bool> kinds[] = {
      {Make<QNxDirectFeature>(), true},
      {Make<Partition>(value, UloRef<QNxBool>(), value, value, value, value, Partition::Circles(),
                       Partition::Circles()),
       false}};
  for (const auto& [compound, dims] : kinds) {
    SCOPED_TRACE(compound.TypeOf()->Name());
    UloTransaction transaction(L"group");
    // Each step made one of the bodies, so the single compound must appear below both, each time
    // with both steps.
    Group(compound, L"Steps", {Feature(0), Feature(1)});
    EXPECT_EQ(Bodies(), R"(
Solid Bodies(2)
  Solid1
    Steps
      Base1
      Base2
  Solid2
    Steps
      Base1
      Base2)");
    const UloRef<KVxEntryBase> entry = EntryAt(compound);
    EXPECT_EQ(Row(entry).Text, L"Steps");
    EXPECT_TRUE(Row(entry).CanRename);

    // The first pass hides body 0, then body 1, and the row turns grey after the second. The next
    // pass shows body 0 first, which must already bring the normal colour back before the entry is
    // touched.
    for (const bool visible : {false, true}) {
      Show(0, visible);
      EXPECT_EQ(Row(entry).ForegroundColor, kNormal) << "one body is enough";
      Show(1, visible);
      Touch(entry, KVxEntryBase::E_Name);
      EXPECT_EQ(Row(entry).ForegroundColor, visible ? kNormal : GetSysColor(COLOR_GRAYTEXT));
      EXPECT_EQ(IsDimmed(entry), !visible && dims);
      EXPECT_EQ(IsDimmed(EntryAt(Feature(0))), !visible) << "the steps follow their bodies";
    }

    // The entry begins with three parents, the root and both bodies. Without Base1 it no longer
    // belongs below body 0, but a touch for name and state leaves all three; the full touch brings
    // them down to the root and body 1.
    compound->RemoveChild(Feature(0));
    Touch(entry, KVxEntryBase::E_Name | KVxEntryBase::E_State);
    EXPECT_EQ(entry->Parents().size(), 3u) << "moves only with a full touch";
    Touch(entry);
    EXPECT_EQ(entry->Parents(), (LHxEntry::Entries{root, EntryAt(Body(1))}));
    transaction.Abort();
  }
}

TEST_F(CollectorEntries, ACompoundFeatureStandsInTheOrderOfTheModel) {
  ASSERT_TRUE(Join(part, 0, 1, true).IsOk());
  const auto steps = Make<QNxDirectFeature>();
  // The compound is made after the combine, yet Group puts it where Base1 stood, so it has to be
  // listed before Combine1.
  Group(steps, L"Steps", {Feature(0)});
  EXPECT_EQ(Bodies(), R"(
Solid Bodies(2)
  Solid1
    Steps
      Base1
    Combine1
  Solid2
    [Base2])");
}

TEST_F(CollectorEntries, ASolidTakesThePlaceOfItsFeature) {
  const UloRef<QNxFeature> feature = Feature(1);
  const UloRef<KVxEntryBase> former = EntryAt(feature);
  const std::string before = ShownTree(part);
  ASSERT_TRUE(part->ProcessChangeRequest(new KVxSolidEditRequest(feature, {})).IsOk());
  ASSERT_TRUE(part->ProcessChangeRequest(new KVxEndSolidEditRequest).IsOk());
  // Both the reference taken before the edit and a new lookup must be empty: the feature's own
  // entry is gone, not just moved.
  EXPECT_FALSE(former || EntryAt(feature));
  // Starting and ending the edit are two requests, and each is one step to undo.
  for (int i = 0; i < 2; ++i) EXPECT_TRUE(part->Undo());
  EXPECT_EQ(EntryAt(feature), former);
  for (int i = 0; i < 2; ++i) EXPECT_TRUE(part->Redo());
  // The printed tree is the same as before the edit, although another entry now stands behind the
  // row.
  EXPECT_EQ(ShownTree(part), before);
  Touch(root);
  EXPECT_FALSE(EntryAt(feature)) << "the part lists what stands for it";
  const UloRef<KVxBaseSolidCollectorEntry> entry(KVx::GetEntryChildren(EntryAt(Body(1))).front());
  ASSERT_TRUE(entry);
  EXPECT_EQ(entry->Feature(), feature);
  EXPECT_EQ(entry->Parents().size(), 2u);
  ExpectStored(part);
}

TEST_F(CollectorEntries, ASolidFollowsItsFeature) {
  ASSERT_TRUE(part->ProcessChangeRequest(new KVxSolidEditRequest(Feature(1), {})).IsOk());
  ASSERT_TRUE(part->ProcessChangeRequest(new KVxEndSolidEditRequest).IsOk());
  // The solid has no variable of its own after the edit, so it is fetched as the subject of the
  // first row below its body.
  const UloRef<QNxNode> solid(KVx::GetEntryChildren(EntryAt(Body(1))).front()->Subject());
  // Each change is applied to the solid and not to the feature inside it; the expected text shows
  // that the feature's row follows. The lambdas run later, inside the transaction that the loop
  // opens.
  const struct {
    const char* name;
    std::function<HWxResult()> change;
    const char* bodies;
  } cases[] = {
      {"suppressed", [&] { return QNxFeatureUtil::SuppressFeatures({solid}); }, R"(
Solid Bodies(2)
  Solid1
    Base1
  Solid2
    [Base2 (Suppressed)])"},
      {"below the end of the part",
       [&] {
         const auto stop = part->GetPart()->GetStopNode();
         HWX_TRY(QNxBrowserUtil::DoReorderSurgery(part->GetPart(), stop, stop, solid, QNxBrowserUtil::eBefore));
         return Update();
       },
       R"(
Solid Bodies(2)
  Solid1
    Base1
  [Solid2]
    [Base2])"},
      {"used up",
       [&] {
         // The request gets a pointer to data, so data has to live until Execute returns.
         CombineData data = Joined(part, 0, 1);
         return SmartPtr<RQxCombineCreateRequest>(new RQxCombineCreateRequest(&data))->Execute(part);
       },
       R"(
Solid Bodies(1)
  Solid1
    Base1
    Combine1
      [Solid2]
        [Base2])"},
      {"deleted",
       [&] {
         QNxFeatureUtil::DeleteNodes({solid}, true);
         return Update();
       },
       R"(
Solid Bodies(1)
  Solid1
    Base1)"},
  };
  const std::string before = Tree();
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    UloTransaction transaction(L"change");
    EXPECT_TRUE(test.change().IsOk());
    EXPECT_EQ(Bodies(), test.bodies);
    transaction.Abort();
    EXPECT_EQ(Tree(), before);
  }
}

TEST_F(CollectorEntries, ASolidTellsOfTheStateOfItsBody) {
  using namespace YLxBrowserUtil;
  const auto solid = Make<QNxBaseSolidCollector>(L"Solid");
  Group(solid, L"Solid", {Feature(0)});
  const UloRef<KVxEntryBase> entry = EntryAt(solid);
  EXPECT_EQ(Row(entry).StateIcon, LHx::kNoIcon) << "nobody has checked it";
  // The attribute is created on the body, not on the solid. From here on the row has a result to
  // report, and it must follow each change of the attribute without a Touch.
  const UloRef<QNxBodyInfoAttr> info(Ulo::New<QNxBodyInfoAttr>(Body(0).Segment(), Body(0)));
  info->SetInfo(QNxBodyInfoAttr::kWarning);
  EXPECT_EQ(Row(entry).StateIcon, WarningIcon());
  info->SetSickBody(true);
  EXPECT_EQ(Row(entry).StateIcon, SanityErrorIcon()) << "the worse one";
  // Passing false clears both bits while the attribute stays. That is why the row shows a green
  // check here and no icon at the start: checked without a fault differs from never checked.
  info->SetInfo(QNxBodyInfoAttr::kWarning | QNxBodyInfoAttr::kSickBody, false);
  EXPECT_EQ(Row(entry).StateIcon, GreenCheckIcon());
  info->SetSickBody(true);
  EXPECT_EQ(Row(entry).StateIcon, GreenCheckIcon()) << "stays good";

  for (const bool visible : {false, true}) {
    Show(0, visible);
    Touch(entry, KVxEntryBase::E_Own);
    EXPECT_EQ(Row(entry).ForegroundColor, visible ? kNormal : GetSysColor(COLOR_GRAYTEXT));
    EXPECT_EQ(IsDimmed(entry), !visible);
  }
  // The flag is set on the entry by hand, so this tests the text alone and not the suppressing.
  entry->SetStateFlag(KVxEntryBase::kSuppressed);
  EXPECT_EQ(entry->Text(anywhere), L"Solid (Suppressed)");
}

TEST_F(CollectorEntries, ASolidOfAFileListsItsFaults) {
  const auto solid = Make<QNxBaseSolidCollector>(L"Solid");
  Group(solid, L"Solid", {Feature(0)});
  const auto file = Make<QNxImportFileObjectCollector>(L"file");
  // Groups are built from the inside out, because the solid must stand in the browser before it
  // can serve as the anchor of the file.
  Group(file, L"file", {solid});
  const UloRef<WVxDataAnalyst> analyst(Ulo::New<WVxDataAnalyst>(Ulo::SegmentOf(file), file));
  file->SetDataAnalyst(analyst);
  analyst->AddError(Feature(0)->State<QNxBody>(0), 1);
  // Cleared first, so that a set flag afterwards can only come from touching the solid; the file's
  // entry itself is not touched.
  EntryAt(file)->SetStateFlag(KVxIFOCollectorEntry::E_ContentHidden, false);
  Touch(EntryAt(solid));
  EXPECT_TRUE(EntryAt(file)->StateFlagIsSet(KVxIFOCollectorEntry::E_ContentHidden)) << "the file hears of it";
  EXPECT_EQ(ShownBelow(Below(root), EntryAt(solid)), R"(
Solid
  Self-intersecting Face (1)
    Self-intersecting Face 1)");
  EXPECT_NE(Row(EntryAt(solid)).IconTooltip, L"");
}

TEST_F(CollectorEntries, AFileIsGreyWhenNothingOfItIsSeen) {
  const ZOxBODY shape = Body(0)->GetModelerBody();
  // The shape of body 0 is used again, with false as the last argument; the result is Feature(2)
  // with body 2, which serves as the surface here.
  ASSERT_TRUE(part->ProcessChangeRequest(new RQxBaseCreateRequest(shape, part->GetPart(), false)).IsOk());
  const UloRef<QNxFeature> solid = Feature(0), surface = Feature(2);
  const auto sketch = Make<QNxSketch3d>();
  QNxBrowserUtil::MakeBrowserVisible(sketch, nullptr, nullptr, QNxBrowserUtil::eAfter);
  const auto sketchNode = TQxDataUtil::GetSceneTagMap()->GetScene<H4xSketch3dNode>(sketch);
  ASSERT_TRUE(sketchNode);
  // Hidden before it joins the file, so that adding it cannot by itself end the grey state.
  sketchNode->SetVisible(false);

  const auto file = Make<QNxImportFileObjectCollector>(L"file");
  // The children are added below with AddChild alone and keep their own rows, so the colour must
  // depend on membership and not on nesting in the browser.
  QNxBrowserUtil::MakeBrowserVisible(file, nullptr, L"plate.sat", nullptr, QNxBrowserUtil::eAfter);
  const UloRef<KVxEntryBase> entry = EntryAt(file);
  const auto expectGrey = [&](bool grey, const char* why) {
    // The colour of a file is refreshed by an E_Own touch, so each step is checked after one; text
    // colour and icon must agree.
    Touch(entry, KVxEntryBase::E_Own);
    EXPECT_EQ(Row(entry).ForegroundColor, grey ? GetSysColor(COLOR_GRAYTEXT) : kNormal) << why;
    EXPECT_EQ(IsDimmed(entry), grey) << why;
  };
  expectGrey(false, "nothing in it");
  file->AddChild(solid);
  expectGrey(true, "solids do not count");
  file->AddChild(surface);
  EXPECT_EQ(Row(entry).ForegroundColor, kNormal) << "also before a touch";
  expectGrey(false, "a surface");
  // Body 2 belongs to the surface. The solid stays visible throughout and still cannot keep the
  // file from turning grey.
  Show(2, false);
  expectGrey(true, "a hidden surface");
  file->AddChild(sketch);
  expectGrey(true, "a hidden sketch");
  sketchNode->SetVisible(true);
  expectGrey(false, "a sketch");
  EXPECT_TRUE(Row(entry).CanRename);
  entry->SetStateFlag(KVxEntryBase::kSuppressed);
  EXPECT_EQ(entry->Text(anywhere), L"plate.sat (Suppressed)");
}
