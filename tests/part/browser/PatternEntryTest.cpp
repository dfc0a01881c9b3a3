/*
 * Checks the entry of a rectangular pattern, its folder of originals and its occurrence entries.
 * The fixture repeats the first of two blocks three times. A test then changes the pattern node,
 * touches the entry so that it follows, and compares either the rows shown or the identity of the
 * child entries.
 */
#include "browser/features/KVxPatternEntry.h"

#include "BodyViewTest.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/UloTemplateMgr.h"

namespace {
// Two blocks, the first of them repeated.
struct PatternEntry : BodyView {
  // The order counts: Feature(0) needs the blocks, and Repeat needs the pattern to be in the
  // browser, because it touches the entry found there.
  PatternEntry() {
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(AddBlock(part).IsOk());
    pattern = Make<QNxRectangularPattern>(UloTemplateMgr::Get()->GetTemplate(QNxRectangularArray::g_guid), -2);
    pattern->SetParticipants({Feature(0)});
    part->GetPart()->MakeBrowserVisible(pattern, nullptr, nullptr, QNxBrowserUtil::eAfter);
    Repeat(3);
  }
  void Repeat(uint32_t count) {
    pattern->SetOccurrences(std::vector<WrgMatrix3d>(count), count);
    Touch();
  }
  void Touch() { EntryOf()->Touch(manager.Get(), KVxEntryBase::E_All); }
  UloRef<KVxPatternEntry> EntryOf() const { return UloRef<KVxPatternEntry>(part->GetEntryOf(pattern)); }
  // Leaves out the folder of originals and keeps the order of the children, so occurrence 1 is at
  // place 0.
  std::vector<UloRef<KVxPatternOccuranceEntry>> Occurrences() const {
    std::vector<UloRef<KVxPatternOccuranceEntry>> found;
    for (const UloRef<LHxEntry>& child : EntryOf()->Children(anywhere)) {
      if (const UloRef<KVxPatternOccuranceEntry> one(child); one) found.push_back(one);
    }
    return found;
  }
  std::string Rows() const { return ShownBelow(Below(root), EntryOf()); }

  UloRef<QNxPattern> pattern;
};
}  // namespace

TEST_F(PatternEntry, ShowsWhatItRepeatsAndWhere) {
  EXPECT_EQ(Rows(), R"(
Rectangular Pattern1
  Originals
    Base1
  Occurrence
  Occurrence
  Occurrence)");
  EXPECT_EQ(EntryOf()->GetIconGuid(), QNxRectangularArray::g_guid);
  EXPECT_EQ(EntryOf()->GetHowToHelp(), L"KV_Rectangular_Pattern");

  pattern->SetParticipants({Feature(1)});
  pattern->SetPatternOfPart({Body(0), Body(1)});
  pattern->SetSuppressed(1, true);
  // Both 1 and 2 are marked, yet of the two rows left just the second is expected in brackets.
  pattern->SetSuppressed(2, true);
  Repeat(2);
  EXPECT_EQ(Rows(), R"(
Rectangular Pattern1
  Originals
    Base2
    Solid1
    Solid2
  Occurrence
  [Occurrence])");
  EXPECT_EQ(EntryOf()->GetIconGuid(), KVxPatternEntry::guidRectangularPOP);
}

TEST_F(PatternEntry, OccurrencesKeepTheirNumbers) {
  const auto before = Occurrences();
  Repeat(5);
  Repeat(2);
  // The first two must be the very same entries as before, not new ones with the same numbers. The
  // third was deleted, which leaves its reference empty.
  EXPECT_EQ(Occurrences(), (decltype(before){before[0], before[1]}));
  EXPECT_FALSE(before[2]);
  Repeat(4);
  ASSERT_EQ(Occurrences().size(), 4u);
  for (uint32_t i = 0; i < 4; ++i) EXPECT_EQ(Occurrences()[i]->Index(), i + 1);
}

TEST_F(PatternEntry, NodesStandBelowTheirOccurrence) {
  const UloRef<QNxFeature> copy = Feature(1);
  const UloRef<LHxEntry> entry = BodyView::EntryOf(copy);
  const auto made = pattern->GetOccurrenceCollection();
  // Occurrences are numbered from 1 here, so number 3 is found at place 2.
  made->SetOccurrenceNodes(3, {copy});
  Touch();
  EXPECT_EQ(QNxBrowserUtil::GetBrowserParent(copy), UloRef<QNxNode>(pattern));
  EXPECT_TRUE(Occurrences()[2]->AlreadyChild(entry));
  EXPECT_FALSE(root->AlreadyChild(entry));
  EXPECT_FALSE(EntryOf()->AlreadyChild(entry));
  const uint32_t place = copy->GetChronoId();
  // Moves the feature from occurrence 3 to occurrence 2. Its entry has to follow, while its place
  // in the part's own order remains.
  made->SetOccurrenceNodes(3, {});
  made->SetOccurrenceNodes(2, {copy});
  Touch();
  EXPECT_TRUE(Occurrences()[1]->AlreadyChild(entry));
  EXPECT_FALSE(Occurrences()[2]->AlreadyChild(entry));
  EXPECT_EQ(copy->GetChronoId(), place) << "the part stays as it is";
  copy->SetVisible(false);
  EXPECT_EQ(entry->Parents().size(), 2u) << "its occurrence and its body";
}

TEST_F(PatternEntry, TakesItsOwnEntriesAlong) {
  pattern->SetPatternOfPart({Body(0)});
  Touch();
  // With another document active, the delete and the undo below have to work on a part that is not
  // the active one.
  const Part other;  // the active document
  const std::string before = Tree();
  const LHxEntry::Entries children = EntryOf()->Children(anywhere), inFolder = children.front()->Children(anywhere);
  ASSERT_EQ(inFolder.size(), 2u);
  UloTransaction transaction(L"delete");
  Ulo::Delete(pattern);
  for (const UloRef<LHxEntry>& child : children) EXPECT_FALSE(child);
  // The folder held a feature and a body. The feature's entry outlives the pattern, while the
  // body's entry was there for the pattern and goes with it.
  EXPECT_TRUE(inFolder[0]) << "that of a feature";
  EXPECT_FALSE(inFolder[1]);
  transaction.Commit();
  EXPECT_TRUE(part->Undo());
  EXPECT_EQ(Tree(), before);
}

TEST_F(PatternEntry, ThatRepeatsItselfHasAnEnd) {
  // The pattern is its own original, so a listing that followed it down would never finish. Its
  // name must stand in the rows once, which makes the first and the last find the same place.
  pattern->SetParticipants({pattern});
  Touch();
  EXPECT_EQ(Rows().find("Rectangular Pattern1"), Rows().rfind("Rectangular Pattern1"));
  (void)part->GetPart()->UpdateComponent(false, nullptr);
}
