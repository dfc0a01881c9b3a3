/*
 * Follows the tables of part families, in which the first row holds the column headings and each
 * further row a member. Most tests store a table as an older version would have, reopen the part
 * and check what was added: a column of member names, the matching rows in the part's file data,
 * and for a member document the link to its row in the factory. The last two tests use the present
 * form and check that names follow the table on opening, and that a member loses its link when it
 * is being deleted.
 */
#include <gtest/gtest.h>

#include "others/ufr/UFRx.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "support/OlderForm.h"
#include "yl/YLxPartDeselUtil.h"

namespace {

using Row = QNxDeselTable::Row;
const std::wstring kCore = L"KvRVSegment";
// The core version that the tables are stored with, old enough for names, file data and links to
// be made on opening.
constexpr uint32_t kBefore = 175;

// Fills a table and hangs it into the part by a node. The table is returned so that a test can
// still change it before the part is stored.
UloRef<QNxDeselTable> AddTable(KVxPartDoc* document, const std::vector<Row>& rows) {
  const UloRef<QNxFragment> fragment = document->GetPart()->GetFragment();
  const UloRef<QNxDeselTable> table(Ulo::New<QNxDeselTable>(document->GetRVSegment()));
  for (const Row& row : rows) table->AppendRow(row);
  QNx::Make<QNxDeselTableNode>(fragment, nullptr, QNxDeselTableNode::kTable)->SetTable(table);
  return table;
}

// The heading counts as a row: a count of 3 gives "Length", "1" and "2", which is two members. The
// heading is there even for a count of 0.
std::vector<Row> Lengths(size_t count) {
  std::vector<Row> rows{{L"Length"}};
  while (rows.size() < count) rows.push_back({std::to_wstring(rows.size())});
  return rows;
}

}  // namespace

TEST(OldFamilies, FactoriesGetNamesForTheirMembers) {
  struct Case {
    size_t rows;
    std::wstring first, last;
  };
  // Numbers are padded to the width that the members need, but to at least two digits. Seven rows
  // are six members, 01 to 06, and 150 rows are 149 members, 001 to 149.
  for (const Case& one : {Case{7, L"01", L"06"}, Case{150, L"001", L"149"}}) {
    Part part;
    AddTable(part, Lengths(one.rows));
    OpenOlder(part, {{kCore, {}, kBefore}});
    const QNxDeselTable* table = YLxPartDeselUtil::FindDeselTable(part);
    ASSERT_TRUE(table);
    EXPECT_EQ(table->GetColumnCount(), 2u);
    // Row 0 holds the headings, so the names are appended as column 1 and the members start at row
    // 1.
    EXPECT_EQ(table->GetField(0, 1), QNxPartDeselUtil::GetMemberNameStr());
    EXPECT_TRUE(table->GetField(1, 1).ends_with(L"-" + one.first));
    EXPECT_TRUE(table->GetField(one.rows - 1, 1).ends_with(L"-" + one.last));
    const UFRxDocument* file = part->GetUFRxRep()->Document();
    EXPECT_TRUE(file->IsFactory());
    // The file data has to know the member by the very name that was written into the table.
    EXPECT_TRUE(file->GetFactoryRow(table->GetField(1, 1)));
  }
}

TEST(OldFamilies, WithoutMembersAreReadyForThem) {
  Part part;
  // Without even a heading row, so opening has to create one whose first column is that of the
  // names.
  AddTable(part, {});
  OpenOlder(part, {{kCore, {}, kBefore}});
  const QNxDeselTable* table = YLxPartDeselUtil::FindDeselTable(part);
  EXPECT_EQ(table->GetRowCount(), 1u);
  EXPECT_EQ(YLxPartDeselUtil::GetMemberNameCol(table), 0);
  EXPECT_EQ(UloRef<YLxCompNamingScheme>(table->GetNamingScheme())->GetDigitCount(), 2u);
}

TEST(OldFamilies, NamesThatAreThereStay) {
  Part part;
  // The column of names exists already. Opening must neither add a second one nor replace "Short",
  // but still has to make the factory row for it.
  AddTable(part, {{L"Length", QNxPartDeselUtil::GetMemberNameStr()}, {L"1", L"Short"}});
  OpenOlder(part, {{kCore, {}, kBefore}});
  const QNxDeselTable* table = YLxPartDeselUtil::FindDeselTable(part);
  EXPECT_EQ(table->GetColumnCount(), 2u);
  EXPECT_EQ(table->GetField(1, 1), L"Short");
  EXPECT_TRUE(part->GetUFRxRep()->Document()->GetFactoryRow(L"Short"));
}

TEST(OldFamilies, MembersAreLinkedToTheirRow) {
  Part factory;
  AddTable(factory, {{L"Length", QNxPartDeselUtil::GetMemberNameStr()}, {L"1", L"Short"}, {L"2", L"Long"}});
  UFRxRep* rep = factory->GetUFRxRep();
  rep->Document()->CreateFactory(rep);
  // The rows are entered once the document has become a factory, and all is saved before the
  // members below refer to its file.
  YLxPartDeselUtil::UpdateUFRxFactoryRows(factory, YLxPartDeselUtil::FindDeselTable(factory));
  factory.Save();

  struct Case {
    std::wstring length, factory;
    // Tells whether the member can reach the factory. If it can, the length decides: 2 is in the
    // table and leads to the row "Long", while 3 is not and leaves only the factory's file. If it
    // cannot, the path that was stored is kept.
    bool isKnown;
  };
  for (const Case& one :
       {Case{L"2", L"Long", true}, Case{L"3", factory.File(), true}, Case{L"2", factory.File() + L".gone", false}}) {
    Part member;
    const UloRef<QNxFragment> fragment = member->GetPart()->GetFragment();
    UloSegment* segment = member->GetRVSegment();
    UFRxInstance* instance =
        member->GetUFRxRep()->AddInstance(HWxPathLocation(HWxPath(one.isKnown ? factory.File() : one.factory)));
    const UloRef<QNxComponentDef> definition(Ulo::New<QNxComponentDef>(
        segment, one.isKnown ? UloRef<QNxComponent>(factory->GetPart()) : nullptr, UloRef<UFRxInstance>(instance)));
    const auto copier = QNx::Make<QNxDerivedPartCopier>(fragment, definition, QNx::Make<QNxTransform>(fragment));
    QNx::Make<QNxDerivedPart>(fragment, copier);
    // This description of the row carries the value 5, while the member's own table is set to 1
    // below. That the reopened table reports 5 shows that it was rebuilt from the description.
    QNxDPRearchPacket::get(copier, true)->row =
        Ulo::New<QNxDeselRowDescriptor>(segment, Row{L"Length"}, Row{one.length}, 5u);
    const UloRef<QNxDeselTable> table = AddTable(member, {{L"Length"}, {one.length}});
    table->SetRowValue(1);
    table->SetDefaultRow(1);

    OpenOlder(member, {{kCore, {{"QNxDerivedPartCopier", 5}}, kBefore}});
    const UFRxDocument* file = member->GetUFRxRep()->Document();
    EXPECT_TRUE(file->IsFactoryMember());
    EXPECT_EQ(file->GetFactoryOrRow(), one.factory);
    const QNxDeselTable* rebuilt = YLxPartDeselUtil::FindDeselTable(member);
    EXPECT_EQ(rebuilt->GetRowValue(), 5u);
    EXPECT_EQ(rebuilt->GetField(1, 0), one.length);
    EXPECT_TRUE(rebuilt->GetNode());
  }
}

TEST(Families, NameTheMembersOfTheirTableWhenTheyAreOpened) {
  Part factory;
  const UloRef<QNxDeselTable> table = AddTable(factory, {{QNxPartDeselUtil::GetMemberNameStr()}, {L"Short"}});
  UFRxRep* rep = factory->GetUFRxRep();
  rep->Document()->CreateFactory(rep);
  rep->Document()->SetFactoryRows({L"Short"});
  // Added to the table after the factory rows were set, so the file data knows only "Short" until
  // the part is opened again.
  table->AppendRow({L"Long"});
  factory.Save();
  factory.Close();
  factory.Open();
  EXPECT_TRUE(factory->GetUFRxRep()->Document()->GetFactoryRow(L"Long"));
}

TEST(Families, LetMembersGoThatTheyGiveUp) {
  Part member;
  const UloRef<QNxFragment> fragment = member->GetPart()->GetFragment();
  // An empty definition: the link is judged here by the deleting flag, without a factory behind
  // it.
  const UloRef<QNxComponentDef> nothing;
  const auto family = QNx::Make<QNxDerivedPart>(
      fragment, QNx::Make<QNxDerivedPartCopier>(fragment, nothing, QNx::Make<QNxTransform>(fragment)));
  // The same call is made twice, before and after the flag is set, to show that the flag is what
  // breaks the link.
  member->OnPostFinalInitialize(false);
  EXPECT_FALSE(family->IsLinkBroken());
  member->GetUFRxRep()->SetMemberDeleting(true);
  member->OnPostFinalInitialize(false);
  EXPECT_TRUE(family->IsLinkBroken());
}
