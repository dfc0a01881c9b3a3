/*
 * Moves the part's browser entry below a document entry and back up, and checks which children go
 * along and in what order. DemotePartEntry makes a document entry the root and hands it the
 * entries that belong to the document; PromotePartEntry reverses this and gets rid of that root.
 * PromoteDeselTableEntry lifts just the member table out of the part entry. Calls that find
 * another shape return false, and the tests compare stored forms to show that most such refusals
 * change nothing.
 */
#include <gtest/gtest.h>

#include "Main/Document/KVxBrowserSearch.h"
#include "browser/model/KVxDeselTableEntry.h"
#include "browser/model/KVxFolderEntry.h"
#include "browser/model/KVxPartDocEntry.h"
#include "lh/LHxArrangement.h"
#include "lh/YLxEntries.h"
#include "qn/part/QNxPart.h"
#include "support/PartFixture.h"
#include "support/StoredForm.h"
#include "ulo/Ulo.h"

namespace {

struct BrowserShape : testing::Test {
  template <class Entry>
  UloRef<Entry> Add(const UloRef<LHxEntry>& parent) {
    return UloRef<Entry>(Ulo::New<Entry>(part->GetBrowserSegment(), parent, UloRef<UloIDed>(part->GetPart())));
  }
  UloRef<LHxEntry> AddMemberTable(const UloRef<LHxEntry>& parent) {
    const auto node = QNx::Make<QNxDeselTableNode>(part->GetPart()->GetFragment(), nullptr, QNxDeselTableNode::kTable);
    return Ulo::New<KVxDeselTableEntry>(part->GetBrowserSegment(), parent, node);
  }
  // Asked anew each time, because demoting and promoting replace the root.
  UloRef<LHxEntry> Root() { return KVx::RootEntry(part); }
  KVx::Entries Children(const UloRef<LHxEntry>& entry) { return KVx::Children(part, entry); }

  Part part;
  // Declared after part, since members are initialized in that order and Root needs the part. It
  // keeps hold of the part's entry while the root changes.
  UloRef<KVxPartEntry> partEntry{Root()};
};

}  // namespace

TEST_F(BrowserShape, ThePartGoesBelowItsDocumentAndBack) {
  // Taken before the document's entries are added, so it holds just what must stay with the part.
  const KVx::Entries plain = Children(partEntry);
  const KVx::Entries ofDocument{Add<YLxATFolderEntry>(partEntry), AddMemberTable(partEntry),
                                Add<YLxOleLinkEmbedFolderEntry>(partEntry)};
  ASSERT_TRUE(part->DemotePartEntry());
  const UloRef<KVxPartDocEntry> top(Root());
  ASSERT_TRUE(top);
  EXPECT_EQ(part->GetBrowserRoot(), UloRef<LHxEntry>(top));
  EXPECT_EQ(top->Part(), part->GetPart());
  // The document's entries keep their order and the part comes last.
  KVx::Entries below = ofDocument;
  below.push_back(partEntry);
  EXPECT_EQ(Children(top), below);
  EXPECT_EQ(Children(partEntry), plain);
  EXPECT_TRUE(partEntry->StateFlagIsSet(KVxPartEntry::E_Representation) &&
              partEntry->StateFlagIsSet(KVxPartEntry::E_Folded));
  EXPECT_FALSE(part->PromoteDeselTableEntry()) << "it is there already";

  // Read after the demotion, so that the difference at the end counts the promotion alone: one
  // full rebuild, not one for each entry moved.
  const uint32_t rebuilds = part->GetDefaultArrangement()->FullRebuilds();
  ASSERT_TRUE(part->PromotePartEntry());
  EXPECT_EQ(Root(), UloRef<LHxEntry>(partEntry));
  EXPECT_EQ(part->GetBrowserRoot(), UloRef<LHxEntry>(partEntry));
  // The reference is still held here but has become empty, which shows that the document entry was
  // deleted.
  EXPECT_FALSE(top);
  EXPECT_FALSE(partEntry->StateFlagIsSet(KVxPartEntry::E_Representation | KVxPartEntry::E_Folded));
  KVx::Entries all = plain;
  // Coming back, the document's entries go in front of the first folder. With children a, folder,
  // b and entries x, y, z the result is a, x, y, z, folder, b.
  const auto origin = std::ranges::find_if(all, [](const auto& entry) { return !!UloRef<KVxFolderEntry>(entry); });
  all.insert(origin, ofDocument.begin(), ofDocument.end());
  EXPECT_EQ(Children(partEntry), all);
  EXPECT_EQ(part->GetDefaultArrangement()->FullRebuilds(), rebuilds + 1);
}

TEST_F(BrowserShape, WhatHasAnotherShapeStaysAsItIs) {
  // The whole database is compared, so a refused call may not leave even a small trace.
  const StoredForm plain(*part->GetUloDb());
  EXPECT_FALSE(part->PromotePartEntry());
  EXPECT_FALSE(part->PromoteDeselTableEntry());
  EXPECT_TRUE(SameForm(plain, StoredForm(*part->GetUloDb())));

  ASSERT_TRUE(part->DemotePartEntry());
  // A document entry with no part entry below it: there is nothing to promote.
  Root()->RemoveChild(partEntry);
  const StoredForm empty(*part->GetUloDb());
  EXPECT_FALSE(part->PromotePartEntry());
  EXPECT_TRUE(SameForm(empty, StoredForm(*part->GetUloDb())));

  // Now the root is neither a part entry nor a document entry, so demoting has nothing to work on.
  part->GetDefaultArrangement()->SetRootEntry(Children(partEntry).front());
  const StoredForm other(*part->GetUloDb());
  EXPECT_FALSE(part->DemotePartEntry());
  EXPECT_TRUE(SameForm(other, StoredForm(*part->GetUloDb())));
}

TEST_F(BrowserShape, OnlyTheFirstRepresentationIsPromoted) {
  UloSegment* segment = part->GetBrowserSegment();
  const uint16_t root = segment->RootIndex(KVxPartDoc::RootPartEntryGuid(), false);
  // With this root empty, the test can tell whether the moves fill it in unasked.
  segment->SetRoot(root, UloRefBase());
  ASSERT_TRUE(part->DemotePartEntry());
  const UloRef<LHxEntry> top = Root();
  const UloRef<KVxPartEntry> second = Add<KVxPartEntry>(top);
  ASSERT_TRUE(part->PromotePartEntry());
  EXPECT_EQ(Root(), UloRef<LHxEntry>(partEntry));
  // The second part entry is not promoted in its turn; it loses its parent along with the document
  // entry.
  EXPECT_TRUE(second->Parents().empty());
  EXPECT_TRUE(segment->GetRoot(root).IsNull()) << "nobody has named the top yet";
}

TEST_F(BrowserShape, APartWithoutAFolderLeavesTheDocumentsEntriesWhereTheyWere) {
  ASSERT_TRUE(part->DemotePartEntry());
  const UloRef<LHxEntry> top = Root(), analysis = Add<YLxATFolderEntry>(top);
  // Children returns its own list, so removing entries from the part does not disturb the loop.
  for (const UloRef<LHxEntry>& entry : Children(partEntry)) {
    if (UloRef<KVxFolderEntry>(entry)) partEntry->RemoveChild(entry);
  }
  // False does not mean untouched here: the part entry becomes the root all the same, while the
  // old top lives on with its analysis entry because there was no folder to insert in front of.
  EXPECT_FALSE(part->PromotePartEntry());
  EXPECT_EQ(Root(), UloRef<LHxEntry>(partEntry));
  EXPECT_TRUE(top && top->AlreadyChild(analysis));
}

TEST_F(BrowserShape, TheMemberTableGoesUpOnce) {
  ASSERT_TRUE(part->DemotePartEntry());
  const UloRef<LHxEntry> table = AddMemberTable(partEntry);
  const KVx::Entries rows{table, partEntry};
  EXPECT_EQ(Children(Root()), rows) << "a new one finds its place itself";
  // Adding the table already put it below the document, so it is moved back by hand to give the
  // promotion something to do.
  Root()->RemoveChild(table);
  partEntry->AddChild(table);
  EXPECT_TRUE(part->PromoteDeselTableEntry());
  EXPECT_EQ(Children(Root()), rows);
  EXPECT_FALSE(partEntry->AlreadyChild(table));
  EXPECT_FALSE(part->PromoteDeselTableEntry());
}
