/*
 * Tests the browser entries for the table of a part family: the table itself, a folder for its key
 * and a row for each member. The fixture builds a small table, gives each node its entries and
 * opens the part again. Whether the part is a factory, a catalog part or a member decides how the
 * entries look and which of them survive reading from an older form. Tests address entries by
 * their position in a list of object ids, since references do not outlive an opening. After a
 * change to the part or its nodes, a touch or another opening brings the entries up to date.
 */
#include "EntryTestBase.h"
#include "browser/model/KVxDeselTableEntry.h"
#include "hwx/HWxSwitched.h"
#include "hwx/HWxUtil.h"
#include "lh/YLxBrowserIcons.h"
#include "others/ufr/UFRx.h"
#include "qn/browser/QNxBrowserNodes.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/node/QNxAttributes.h"
#include "support/OlderForm.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "ulo/UloCloneCommander.h"

namespace {
using TableEntry = UloRef<KVxDeselTableEntry>;
using TableNode = UloRef<QNxDeselTableNode>;

const std::wstring kBrowser = L"KvBrowserSegment", kCore = L"KvRVSegment";
constexpr uint32_t kPresent = 108;  // version of the browser's segment

// The table of a family of two parts, with a folder for the one key. Rows stand below both.
struct MemberTable : Entries {
  MemberTable() {
    const UloRef<QNxDeselTable> table(Ulo::New<QNxDeselTable>(part->GetRVSegment()));
    // The first row holds the headings, so the members are rows 1 and 2 of the table.
    for (const QNxDeselTable::Row& row :
         {QNxDeselTable::Row{L"Length", QNxPartDeselUtil::GetMemberNameStr()}, {L"10", L"Short"}, {L"20", L"Long"}}) {
      table->AppendRow(row);
    }
    // The order of these calls gives the positions used in the tests: 0 is the table, 1 the
    // folder, 2 the row for 10 and 3 the row for 20.
    Shown(QNxDeselTableNode::kTable, L"Bolts", {});
    Shown(QNxDeselTableNode::kFolder, L"Length", {0});
    Shown(1, L"Length = 10", {1, 0});
    Shown(2, L"Length = 20", {1, 0});
    for (size_t i = 0; i < ids.size(); ++i) NodeOf(i)->SetTable(table);
    Reopen();  // from then on the part is known to have a family
    Touch();
  }

  // Below entries that there are.
  TableEntry Shown(int row, const std::wstring& name, const std::vector<size_t>& above) {
    // The first position in above is the parent of both node and entry. If there is more than one,
    // the last is a second place for the same node: {1, 0} puts a row below the folder and again
    // directly below the table. The row argument also takes kTable or kFolder.
    const TableNode node = Make<QNxDeselTableNode>(above.empty() ? UloRef<QNxNode>() : NodeOf(above.front()), row);
    node->SetName(name);
    const TableEntry entry(UloRef<LHxEntry>(Ask(node, nullptr, above.empty() ? Entry() : Entry(At(above.front())))));
    if (above.size() > 1) Ask(node, nullptr, At(above.back()));
    ids.push_back(entry->GetObjectId());
    return entry;
  }
  // Looks the entry up anew on every call, so it works after any opening. It gives null for an
  // entry that is gone, and callers that go on to use the result need one that is there.
  TableEntry At(size_t i) const { return TableEntry(part->GetBrowserSegment()->Find(ids.at(i))); }
  TableNode NodeOf(size_t i) const { return At(i)->Node(); }
  UloRef<QNxDeselTable> Table() const { return NodeOf(0)->Table(); }
  void Touch(KVxEntryBase::ETouchHint hint = KVxEntryBase::E_All) const {
    for (size_t i = 0; i < ids.size(); ++i) At(i)->Touch(manager.Get(), hint);
  }
  void MakeFactory() const { part->GetUFRxRep()->Document()->CreateFactory(part->GetUFRxRep()); }
  std::string Rows() const { return ShownBelow(Below(root), At(0)); }
  // Has to follow an opening before manager or root is used again, since both still refer to the
  // part as it was. At and NodeOf go through the part and do without it.
  void Reopened() {
    manager = part->GetEntryManager();
    root = UloRef<KVxPartEntry>(part->GetBrowserRoot());
  }
  void Reopen() {
    part.Save();
    part.Close();
    part.Open();
    Reopened();
  }

  std::vector<uint32_t> ids;
};
}  // namespace

TEST_F(MemberTable, RowsStandBelowTheirKeysOrByTheirNames) {
  MakeFactory();
  Touch();
  ExpectStored(part);
  for (const bool explicitKeys : {true, false}) {
    // The entries take the setting up when the part is opened again. With explicit keys the rows
    // stand in the folder under their key values; without them they stand directly below the table
    // under their member names, and the folder is not shown.
    Table()->SetExplicitKeys(explicitKeys);
    Reopen();
    EXPECT_EQ(Rows(),
              explicitKeys ? "\nTable\n  Length\n    Length = 10\n    Length = 20" : "\nTable\n  Short\n  Long");
  }
  part->GetDefaultArrangement()->SetFiltered(0x604B2BE0, true);
  EXPECT_EQ(Rows(), "");
}

TEST_F(MemberTable, EntriesLookLikeWhatTheyShow) {
  using Shows = KVxDeselTableEntry;
  const auto expect = [this](size_t at, Shows::EKind kind, const HWxGUID& icon, const wchar_t* help) {
    EXPECT_EQ(At(at)->GetKind(), kind);
    EXPECT_EQ(At(at)->GetIconGuid(), icon);
    EXPECT_EQ(At(at)->GetHowToHelp(), help);
  };
  expect(0, Shows::E_Table, Shows::guidDeselTable, L"KV_Table");
  expect(1, Shows::E_Folder, Shows::guidDeselTableFolder, L"");
  expect(2, Shows::E_Row, Shows::guidDeselTableAssmItem, L"");
  // The attribute turns the rows into catalog rows, but only a touch with E_Own notices; one with
  // E_State leaves the kind as it was.
  Ulo::New<QNxPrimaryGUIDAttribute>(part->GetRVSegment(), part->GetPart(), HWxGUID::New());
  Touch(KVxEntryBase::E_State);
  expect(2, Shows::E_Row, Shows::guidDeselTableAssmItem, L"");
  Touch(KVxEntryBase::E_Own);
  expect(2, Shows::E_CatalogRow, Shows::guidDeselTableuKestrelItem, L"KV_uKestrel");
  // The attribute is still there, so this also shows that being a factory counts for more than
  // being in a catalog.
  MakeFactory();
  Touch();
  expect(2, Shows::E_FactoryRow, Shows::guidDeselTableItem, L"");
}

TEST_F(MemberTable, TheActiveRowIsMarked) {
  const auto marked = [this] {
    std::vector<size_t> at;
    for (size_t i = 0; i < ids.size(); ++i) {
      if (At(i)->StateIcon(anywhere) == YLxBrowserUtil::ActiveRowIcon()) at.push_back(i);
    }
    return at;
  };
  NodeOf(2)->SetActiveRow(true);
  Touch(KVxEntryBase::E_Name);
  EXPECT_EQ(marked(), std::vector<size_t>());
  Touch(KVxEntryBase::E_State);
  EXPECT_EQ(marked(), std::vector<size_t>{2});
  MakeFactory();
  // Row 2 of the table is the entry at position 3. The node at position 2 is still flagged as
  // active, but that no longer counts.
  Table()->SetDefaultRow(2);
  Touch();
  EXPECT_EQ(marked(), std::vector<size_t>{3}) << "the table of a factory knows better";
}

TEST_F(MemberTable, GoesGreyWithWhatItStandsBelow) {
  // Only the outermost folder is put into the tree, after or before the stop node. The row has to
  // find its state through two parents, and turns grey when that folder comes after the stop node.
  const auto owner = Make<QNxBrowserFolder>();
  const auto node = Make<QNxDeselTableNode>(UloRef<QNxNode>(owner), QNxDeselTableNode::kTable);
  const auto row = Make<QNxDeselTableNode>(UloRef<QNxNode>(node), 1);
  const Entry entry = Ask(row);
  for (const auto place : {QNxBrowserUtil::eAfter, QNxBrowserUtil::eBefore}) {
    part->GetPart()->MakeBrowserVisible(owner, nullptr, part->GetPart()->GetStopNode(), place);
    entry->Touch(manager.Get(), KVxEntryBase::E_All);
    EXPECT_EQ(entry->ForegroundColor(anywhere) == GetSysColor(COLOR_GRAYTEXT), place == QNxBrowserUtil::eAfter);
  }
}

TEST_F(MemberTable, ANewOneBeginsAsTheLastOneEnded) {
  // The setting for explicit keys passes from this entry to its clone. It also outlives the
  // deletion of both, so the next table in the same session begins with it.
  At(0)->ListRows();
  UloCloneCommander commander;
  commander.Add(At(0));
  ASSERT_TRUE(commander.CloneObjects().IsOk());
  const TableEntry copy = commander.CloneOf(At(0));
  EXPECT_TRUE(copy->HasExplicitKeys());
  Ulo::Delete(copy);
  // From here on position 0 leads to nothing, so Touch, Table and Rows cannot be used in the rest
  // of this test.
  Ulo::Delete(At(0));
  EXPECT_TRUE(Shown(QNxDeselTableNode::kTable, L"Nuts", {})->HasExplicitKeys());
  Reopen();
  EXPECT_FALSE(At(ids.size() - 1)->HasExplicitKeys()) << "as the family says";
}

TEST_F(MemberTable, OfTheFirstRevisionsFindOutWhatTheyShow) {
  MakeFactory();
  Touch();
  const auto kinds = [this] {
    std::vector<int> found;
    for (size_t i = 0; i < ids.size(); ++i) found.push_back(At(i)->GetKind());
    return found;
  };
  // The kind of a row depends on the part as well as on the row, here on its being a factory. No
  // touch follows the opening, so reading alone has to arrive at the same kinds.
  const std::vector<int> before = kinds();
  for (const uint16_t revision : {0, 1}) {
    OpenOlder(part, {{kBrowser, {{"KVxDeselTableEntry", revision}}, kPresent}, {kCore, {}, 105}});
    EXPECT_EQ(kinds(), before) << revision;
  }
}

TEST_F(MemberTable, OfEarlierRevisionsListsItsRows) {
  // Leaves the rows below the folder only. The layout by names, which is expected after the second
  // opening, needs them directly below the table, so reading the older form must have put them
  // back there.
  for (const size_t row : {2, 3}) At(0)->RemoveChild(At(row));
  OpenOlder(part, {{kBrowser, {{"KVxDeselTableEntry", 3}}, kPresent}, {kCore, {}, 176}});
  Reopened();
  EXPECT_EQ(Rows(), "\nTable\n  Length\n    Length = 10\n    Length = 20");
  Reopen();
  EXPECT_EQ(Rows(), "\nTable\n  Short\n  Long");
}

TEST_F(MemberTable, MembersLoseWhatTheyRepeatOfTheirFactory) {
  MakeFactory();
  Shown(QNxDeselTableNode::kFolder, L"Width", {0});
  // Gives the folder at position 4 something other than rows, which is what later sets it apart
  // from the one at position 1.
  Ask(Make<QNxBrowserFolder>(), nullptr, At(4));
  Touch();
  // Reads the part in an older form and tells which positions still have an entry. Losses add up
  // over the calls, so the cases that keep everything come first.
  const auto left = [this] {
    OpenOlder(part, {{kBrowser, {{"KVxDeselTableEntry", 2}}, 100}});
    std::vector<size_t> there;
    for (size_t i = 0; i < ids.size(); ++i) {
      if (At(i)) there.push_back(i);
    }
    return there;
  };
  const std::vector<size_t> all{0, 1, 2, 3, 4};
  {
    // The block confines the switch to this one check.
    const HWxSwitched inVesper(
        HWxUtil::IsVesper, [](bool is) { HWxHost::Get().isVesper = is; }, true);
    EXPECT_EQ(left(), all);
  }
  Ulo::New<QNxPrimaryGUIDAttribute>(part->GetRVSegment(), part->GetPart(), HWxGUID::New());
  EXPECT_EQ(left(), all);
  part->GetPart()->DeleteAttribute(part->GetPart()->FindAttribute<QNxPrimaryGUIDAttribute>());
  EXPECT_EQ(left(), (std::vector<size_t>{0, 2, 3, 4})) << "a folder of nothing but rows";
  // With a row chosen, everything below the table goes, also the folder that was spared a moment
  // ago.
  Table()->SetRowValue(1);
  EXPECT_EQ(left(), std::vector<size_t>{0});
}
