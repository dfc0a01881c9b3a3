/*
 * Gives existing part families the names of their members and the link between member and factory
 * files. KVx::AddMemberNames sends a document one of two ways. A member is traced back to its
 * factory through its derived part, linked to it and given a table rebuilt from its row. A factory
 * gets a naming scheme, a column with member names and up-to-date factory rows.
 */
#include <algorithm>

#include "Main/Migrators/KVxMigrators.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "others/ufr/UFRx.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/part/QNxIFxDesel.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/YLxPartDeselUtil.h"

namespace {

// The origin of a member, as far as it still tells.
struct Origin {
  // Null if the copier of the derived part has no packet.
  UloRef<QNxDeselRowDescriptor> row;
  UloRef<QNxComponent> factory;  // null unless its file heads a family
  HWxPathLocation path;
};

// Fills the origin step by step and returns what it has as soon as a link is missing, so each
// field may be empty on its own.
Origin FindFactoryOfMember(const UloRef<QNxComponent>& member) {
  Origin origin;
  const UloRef<QNxDerivedPart> derived = YLxPartDeselUtil::GetDerivedPart(member);
  const UloRef<QNxDerivedPartCopier> copier = derived ? derived->GetDerivedPartCopier() : nullptr;
  if (!copier) return origin;
  if (QNxDPRearchPacket* packet = QNxDPRearchPacket::get(copier, false)) {
    // The row is taken over before the packet that holds it is destroyed.
    origin.row = packet->row;
    Ulo::Destroy(packet);
  }
  const UloRef<QNxComponentDef> definition = derived->GetCompDef();
  if (!definition) return origin;
  // The path is noted before the file is tested, so it is there as a fallback when no factory is
  // found.
  if (definition->GetUFRxInstance()) origin.path = definition->GetUFRxInstance()->PathLoc();
  const UFRxDocument* file = UFRx::DocumentOf(definition->GetComponent());
  if (file && file->IsFactory()) origin.factory = definition->GetComponent();
  return origin;
}

// Looks for the row of the factory's table that has the member's key values. If the table, the
// keys or the factory row are missing, it returns without a link, which the caller notices through
// IsFactoryMember().
void LinkToFactory(UFRxDocument* member, IFxDesel* family, const UloRef<QNxComponent>& factory) {
  const QNxDeselTable* table = YLxPartDeselUtil::FindDeselTable(SVxDocUtil::DocumentOf(factory));
  IFxDesel::Texts values, names;
  if (!table || !family->GetKeyValues(values) || !family->GetKeyNames(names)) return;
  const UFRxFactory* file = UFRx::DocumentOf(factory);
  const int row = YLxPartDeselUtil::FindRowMatchingTheseKeys(table, values, names);
  // No row has these keys, so the member is tied to the file of the factory without a certain row.
  if (row < 0) return member->MakeFactoryMember_MigratingToUFRx(file);
  if (const auto factoryRow = file->GetFactoryRow(YLxPartDeselUtil::GetRowName(table, row))) {
    member->MakeFactoryMember(*factoryRow);
    member->MemberInitializationComplete();
  }
}

void RebuildTable(const UloRef<QNxComponent>& member, const QNxDeselRowDescriptor& row) {
  const UloRef<QNxDeselTable> table(
      YLxPartSaveMemberRequest::UpdateMemberTable(member, row.GetHeadingRow(), row.GetDataRow()));
  table->SetRowValue(row.GetRowValue());
  const auto node = YLxPartDeselUtil::FindTopLevelTableNode(member->GetFragment());
  // Without a top-level node the updated table is not attached; otherwise node and table are made
  // to refer to each other.
  if (!node) return;
  node->SetTable(table);
  table->SetNode(node);
}

void MigrateMember(GZxSceneDoc* document, IFxDesel* family) {
  const UloRef<QNxComponent> component(document->GetDesignUnit());
  UFRxDocument* member = component ? UFRx::DocumentOf(component) : nullptr;
  if (!member) return;
  const Origin origin = FindFactoryOfMember(component);
  if (origin.factory) LinkToFactory(member, family, origin.factory);
  // Covers both a factory that was not found and a LinkToFactory that ended without a link.
  if (!origin.factory || !member->IsFactoryMember()) member->MakeFactoryMember_MigratingToUFRx(origin.path);
  if (origin.row) RebuildTable(component, *origin.row);
}

void AddMemberNames(QNxDeselTable* table, YLxCompNamingScheme& scheme) {
  // The old column count is the index of the column that is inserted at the end.
  const size_t rows = table->GetRowCount(), column = table->GetColumnCount();
  // The names get as many digits as the row count has, but at least two: 9 rows give 2 digits, 120
  // rows give 3.
  scheme.SetDigitCount(static_cast<uint32_t>(std::max<size_t>(std::to_string(rows).size(), 2)));
  table->InsertColumn(column);
  YLxPartDeselUtil::SetColumnLabel(table, static_cast<int>(column), QNxPartDeselUtil::GetMemberNameStr());
  // Row 0 gets no member name; the members start at row 1.
  for (size_t row = 1; row < rows; ++row) {
    std::wstring name, memberName;
    scheme.GetNewNames(table, name, memberName);
    table->SetField(row, column, memberName);
  }
  (void)YLxDeselTableUtil::ExportTable(table);
}

void MigrateFactory(GZxSceneDoc* document) {
  QNxDeselTable* table = YLxPartDeselUtil::FindDeselTable(document);
  if (!table) return;
  table->EnableHist(true);
  UloRef<YLxCompNamingScheme> scheme(table->GetNamingScheme());
  // A scheme that the table already has is kept, and a new one is stored in the table for later
  // names.
  if (!scheme) {
    scheme = Ulo::New<YLxCompNamingScheme>(Ulo::SegmentOf(table), document);
    table->SetNamingScheme(scheme);
  }
  // The test keeps a table that already has the column from getting a second one.
  if (YLxPartDeselUtil::GetMemberNameCol(table) < 0) AddMemberNames(table, *scheme);
  UFRxRep* rep = document->GetUFRxRep();
  if (!rep->Document()->IsFactory()) rep->Document()->CreateFactory(rep);
  // This comes last, when the member names are in the table and the document is a factory.
  YLxPartDeselUtil::UpdateUFRxFactoryRows(document, table);
}

}  // namespace

// The names of members and the link to their family came when families were already there.
void KVx::AddMemberNames(UloSegmentMigrationContext* context) {
  GZxSceneDoc* document = context ? SVxDocUtil::DocumentOf(context->Segment()) : nullptr;
  auto* family = document ? GZx::InterfaceSet(document)->Find<IFxDesel>(HWxGuidForIFxDesel()) : nullptr;
  if (!family) return;
  if (family->IsPartMemberDesel()) {
    MigrateMember(document, family);
  } else if (family->IsPartFactoryDesel()) {
    MigrateFactory(document);
  }
}
