/*
 * Checks that the entries of a browser tree follow the nodes of a part. Nodes are made, moved and
 * renamed, and the tests then compare the labels below the root, or the entry that the manager
 * finds for a node, with what is expected. Touch and RefreshLabel are called by hand where state
 * or a new prefix has to reach an entry. The later tests cover rollback, deletion, and a stored
 * copy that goes on following its own nodes.
 */
#include "Browser.h"
#include "qn/browser/EntryPrefixMapper.h"
#include "qn/browser/QNxBrowserNodes.h"
#include "qn/browser/QNxBrowserUtil.h"

namespace {
using Texts = std::vector<std::wstring>;

struct Follow : Browser {
  // The null parent puts the folder at the top level. Without an anchor it goes behind the folders
  // already there, so making a and then b gives the rows a, b.
  UloRef<QNxNode> Folder(const std::wstring& label, const UloRef<QNxNode>& anchor = {},
                         QNxBrowserUtil::EInsertionLocationType where = QNxBrowserUtil::eAfter) {
    const auto node = QNx::Make<QNxBrowserFolder>(part->GetFragment());
    QNxBrowserUtil::MakeBrowserVisible(node, nullptr, label, anchor, where);
    return node;
  }
  // Comes out empty for a node that has no entry, so a test can also use it to check that an entry
  // is absent.
  UloRef<NodeEntry> EntryOf(const UloRef<UloIDed>& node) const {
    return UloRef<NodeEntry>(UloRef<KVxEntryBase>(manager->FindBrowserEntry(node)));
  }
  Texts Top() const { return Labels(root); }
};
}  // namespace

TEST_F(Follow, EntriesStandWhereTheirNodesStand) {
  // Declarators are initialised from left to right, so b already exists when c is placed before
  // it.
  const auto a = Folder(L"a"), b = Folder(L"b"), c = Folder(L"c", b, QNxBrowserUtil::eBefore);
  EXPECT_EQ(Top(), (Texts{L"a", L"c", L"b"}));

  QNxBrowserUtil::AppendNestedBrowserChild(b, a);
  EXPECT_EQ(Top(), (Texts{L"c", L"b"}));
  EXPECT_EQ(Labels(EntryOf(b)), (Texts{L"a"}));

  // First and last are both b, a run of one row: c, b becomes b, c.
  ASSERT_TRUE(QNxBrowserUtil::DoReorderSurgery(part, b, b, c, QNxBrowserUtil::eBefore).IsOk());
  EXPECT_EQ(Top(), (Texts{L"b", L"c"}));
  QNxBrowserUtil::RemoveBrowserChild(nullptr, c);
  EXPECT_EQ(Top(), (Texts{L"b"}));
  EXPECT_TRUE(EntryOf(c)) << "stays known and is placed again";
  Folder(L"d");
  // The placement starts afresh: c does not return to its old row behind b but goes behind d,
  // which was added meanwhile.
  QNxBrowserUtil::MakeBrowserVisible(c, nullptr, nullptr, QNxBrowserUtil::eAfter);
  EXPECT_EQ(Top(), (Texts{L"b", L"d", L"c"}));
}

TEST_F(Follow, RowsMoveTogether) {
  const auto a = Folder(L"a"), b = Folder(L"b"), c = Folder(L"c"), d = Folder(L"d");
  const UloRef<QNxNode> end = part->GetStopNode();
  // The stop node gets its entry by hand, so that its row appears in Top() and its moves can be
  // compared as well.
  manager->MapSubjectToEntry(end, Ulo::New<NodeEntry>(segment, root, end, nullptr, true));
  end->SetBrowserLabel(L".");
  // Each move starts from the rows the one before it left, so the order of this table matters. A
  // run covers everything from first to last: with c, d, b, ., a the run from the stop node to a
  // is two rows, and placing it after c gives c, ., a, d, b.
  const struct {
    UloRef<QNxNode> first, last, anchor;
    Texts rows;
  } moves[] = {{end, end, a, {L"a", L".", L"b", L"c", L"d"}}, {end, end, d, {L"a", L"b", L"c", L"d", L"."}},
               {a, b, c, {L"c", L"a", L"b", L"d", L"."}},     {a, b, end, {L"c", L"d", L".", L"a", L"b"}},
               {end, a, b, {L"c", L"d", L"b", L".", L"a"}},   {end, a, c, {L"c", L".", L"a", L"d", L"b"}}};
  for (const auto& move : moves) {
    ASSERT_TRUE(
        QNxBrowserUtil::DoReorderSurgery(part, move.first, move.last, move.anchor, QNxBrowserUtil::eAfter).IsOk());
    EXPECT_EQ(Top(), move.rows);
  }
}

TEST_F(Follow, LinksThatEntriesMakeThemselvesStay) {
  const auto a = Folder(L"a"), b = Folder(L"b");
  const auto body = QNx::Make<QNxBodyFolder>(part->GetFragment(), 0);
  QNxBrowserUtil::MakeBrowserVisible(body, nullptr, nullptr, QNxBrowserUtil::eAfter);
  EXPECT_FALSE(EntryOf(body)) << "made by who makes the folder";
  const auto shown = Make(root), group = Make(root);
  shown->SetSubject(body);
  // The subject of this group is itself an entry, that of b, which is what makes the group stand
  // in for b as a parent below.
  group->SetSubject(EntryOf(b));
  shown->AddChild(EntryOf(a));
  QNxBrowserUtil::AppendNestedBrowserChild(b, a);
  EXPECT_EQ(EntryOf(a)->Parents(), (LHxEntry::Entries{shown, EntryOf(b)}));
  EntryOf(b)->RemoveChild(EntryOf(a));
  group->AddChild(EntryOf(a));
  // Changing the node gives its entry an occasion to be placed again. If the group did not count
  // as b, the entry of a would turn up directly below the entry of b once more.
  a->SetVisible(false);
  EXPECT_EQ(EntryOf(a)->Parents(), (LHxEntry::Entries{shown, group})) << "a group of the parent's entry counts for it";
}

TEST_F(Follow, ATouchBringsStateAndNameAndKeepsTheClassesBits) {
  const HWxGUID& key = QNxNode::Meta()->GetID();
  EntryPrefixMapper::RegisterPrefixId(key, 0x604B5F50);
  const std::wstring prefix = EntryPrefixMapper::GetPrefix(key);
  const auto node = Folder(L"first");
  const auto entry = EntryOf(node);
  // The entry splits such a label into the registered prefix and the number 12. That is why it can
  // later show another prefix with the same number.
  node->SetBrowserLabel(prefix + L"12");
  EXPECT_TRUE(entry->IsNumbered());
  EXPECT_EQ(entry->Number(), 12);
  EntryPrefixMapper::RegisterPrefixId(key, 0x604B5F51);
  entry->RefreshLabel();
  EXPECT_EQ(entry->Label(), EntryPrefixMapper::GetPrefix(key) + L"12") << "the prefix of today";
  node->SetBrowserLabel(L"own");
  EXPECT_EQ(entry->Label(), L"own");

  node->SetVisible(false);
  // The node is now hidden and sick, and one touch has to carry both over. The warning arrives,
  // but the invisible bit is cleared again by the entry class, which also sets its own bit.
  node->SetSick();
  entry->Touch(manager.Get(), KVxEntryBase::E_State);
  EXPECT_TRUE(entry->StateFlagIsSet(KVxEntryBase::kWarning));
  EXPECT_TRUE(entry->StateFlagIsSet(NodeEntry::kOwnBit));
  EXPECT_FALSE(entry->StateFlagIsSet(KVxEntryBase::kInvisible)) << "the class has the last word";
  node->SetDirectlySuppressed();
  entry->Touch(manager.Get(), KVxEntryBase::E_State);
  EXPECT_EQ(entry->ForegroundColor(LHxContext()), GetSysColor(COLOR_GRAYTEXT));
  EXPECT_EQ(entry->IconIndex(), KVxEntryIconMapper::GetIconIndex(key, KVxEntryIconMapper::E_Alternate));
  // Without this check the one above would also pass if both icons were the same.
  EXPECT_NE(entry->IconIndex(), KVxEntryIconMapper::GetIconIndex(key, KVxEntryIconMapper::E_Normal));
  EXPECT_EQ(KVxEntryIconMapper::GetIconIndex(HWxGUID::FromName("nobody's"), false), LHx::kNoIcon);
}

TEST_F(Follow, EntriesGoWithTheirNodesAndComeBack) {
  const auto a = Folder(L"a"), b = Folder(L"b");
  const auto before = Stored();
  {
    // Never committed, so leaving the block rolls everything in it back: the deletion of a, the
    // new folder c, and d below b.
    UloTransaction aborted(L"aborted");
    const auto entry = EntryOf(a);
    Folder(L"c");
    Ulo::Delete(a);
    EXPECT_FALSE(entry);
    EXPECT_EQ(Top(), (Texts{L"b", L"c"}));
    QNxBrowserUtil::AppendNestedBrowserChild(b, Folder(L"d"));
  }
  EXPECT_EQ(Stored(), before);
  EXPECT_EQ(Top(), (Texts{L"a", L"b"}));
  // The restored entry must also observe its node again, not just show the old label.
  a->SetBrowserLabel(L"again");
  EXPECT_EQ(Top(), (Texts{L"again", L"b"}));

  UloTransaction unobserved(L"unobserved");
  // With its observation ended, the entry cannot react to the deletion itself, so the manager has
  // to take it away.
  EntryOf(b)->StopObservingSubject();
  Ulo::Delete(b);
  EXPECT_EQ(Top(), (Texts{L"again"})) << "deleted by the manager";
}

TEST_F(Follow, AStoredBrowserGoesOnFollowing) {
  const auto a = Folder(L"a");
  // The copies are fetched by root index after loading, so the part and the manager must each be a
  // root of their segment.
  design->SetRoot(0, part);
  segment->SetRoot(1, manager);
  UloDatabase copy;
  HWxResult partial;
  UloSegment* designCopy = copy.CreateSegment(L"design", nullptr);
  UloSegment* browserCopy = copy.CreateSegment(L"browser", nullptr);
  ASSERT_TRUE(UloLoader::Load(*designCopy, UloLoader::Save(*design), partial).IsOk());
  ASSERT_TRUE(UloLoader::Load(*browserCopy, UloLoader::Save(*segment), partial).IsOk());
  ASSERT_TRUE(partial.IsOk());
  EXPECT_EQ(UloLoader::Save(*browserCopy), UloLoader::Save(*segment));

  const UloRef<QNxPart> loaded(designCopy->GetRoot(0));
  const UloRef<KVxEntryManager> follower(browserCopy->GetRoot(1));
  // Node ids survive storing, so the id of a finds its counterpart in the copy.
  const UloRef<QNxNode> node = loaded->GetFragment()->GetNode(a->GetNodeId());
  node->SetBrowserLabel(L"renamed");
  KVxEntryBase* entry = follower->FindBrowserEntry(node);
  ASSERT_TRUE(entry);
  EXPECT_EQ(entry->Label(), L"renamed");
  EXPECT_EQ(EntryOf(a)->Label(), L"a");
  Ulo::Delete(node);
  EXPECT_FALSE(follower->FindBrowserEntry(node));
}
