/*
 * Shows a family table, its folders and its rows in the browser, and picks for each row the text
 * and visibility that suit its place. Touch takes name, state and kind from the subject node.
 * PositionInTable reads the path in the context, finds the table above and tells Text and
 * ShouldDisplay whether the row is seen among its keys or by its name. Whether keys are explicit
 * is cached in explicitKeys_, and a static passes the last table's answer to new entries.
 * PostRestore collects entries of older revisions for migration.
 */
#include "browser/model/KVxDeselTableEntry.h"

#include <algorithm>
#include <iterator>

#include "browser/model/KVxPartEntry.h"
#include "hwx/HWxUtil.h"
#include "lh/YLxBrowserIcons.h"
#include "others/ufr/UFRx.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/part/QNxIFxDesel.h"
#include "qn/part/QNxIFxPart.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloSegmentMigrator.h"
#include "ulo/UloSegmentType.h"
#include "yl/YLxPartDeselUtil.h"

ULO_REGISTER(KVxDeselTableEntry)

namespace {
using Icons = KVxIconKeys<KVxDeselTableEntry>;

struct Kind {
  const HWxGUID& icon;
  const wchar_t* help = L"";
};
// Indexed by the value of EKind, so the order must follow E_Table to E_CatalogRow, 0 to 4.
constexpr Kind kinds[] = {
    {Icons::guidDeselTable, L"KV_Table"},
    {Icons::guidDeselTableFolder},
    {Icons::guidDeselTableItem},
    {Icons::guidDeselTableAssmItem},
    {Icons::guidDeselTableuKestrelItem, L"KV_uKestrel"},
};
constexpr Kind unknownKind{Icons::guidDeselTable};

// E_FirstForm (100) is treated as a table. E_SecondForm (101) lies past the end of kinds and gets
// unknownKind, the table icon without help.
const Kind& KindOf(const KVxDeselTableEntry& entry) {
  const auto kind = entry.GetKind() == KVxDeselTableEntry::E_FirstForm ? KVxDeselTableEntry::E_Table : entry.GetKind();
  return kind < std::size(kinds) ? kinds[kind] : unknownKind;
}

IFxDesel* FamilyOf(const UloIDed* object) {
  return FindInterface<IFxDesel>(Ulo::InterfaceSet(object), HWxGuidForIFxDesel());
}

// The table of a family whose members are files; null for other tables.
const QNxDeselTable* FactoryTable(const QNxDeselTableNode& node) {
  const UFRxDocument* file = UFRx::DocumentOf(&node);
  QNxDeselTable* table = file && file->IsFactory() ? node.Table().Get() : nullptr;
  return table && YLxDeselTableUtil::ImportTable(table).IsOk() ? table : nullptr;
}

// The node that the whole table stands below; null for none.
UloRef<QNxNode> OwnerOf(const QNxDeselTableNode& node) {
  QNxNodeSet seen;  // a damaged file may have a ring
  UloRef<QNxNode> owner = node.Parent();
  // Climbs while the parent is itself a table node. If a row's parents are a folder and then a
  // table, both are passed and the table's own parent is returned.
  for (UloRef<QNxDeselTableNode> above{owner}; above; above = UloRef<QNxDeselTableNode>(owner)) {
    if (!seen.Add(owner)) return {};
    owner = above->Parent();
  }
  return owner;
}

// The entry of the folded model, below that of the document.
bool IsOneFormOfPart(const UloRef<LHxEntry>& entry) {
  const UloRef<KVxPartEntry> part(entry);
  return part && part->IsFolded() && !part->Parents().empty();
}
}  // namespace

KVxDeselTableEntry::KVxDeselTableEntry(const UloRef<LHxArrangement>& arrangement,
                                       const UloRef<QNxDeselTableNode>& subject)
    : KVxEntryFrame(arrangement, subject) {
  Begin();
}

// With the folded model as parent, the entry moves one level up: the parent of the folded model
// becomes the parent, the folded model becomes the anchor, and before is forced to true.
// IsOneFormOfPart has checked that there is a parent, so front() is valid.
KVxDeselTableEntry::KVxDeselTableEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxDeselTableNode>& subject,
                                       const UloRef<LHxEntry>& anchor, bool before)
    : KVxEntryFrame(IsOneFormOfPart(parent) ? parent->Parents().front() : parent, subject,
                    IsOneFormOfPart(parent) ? parent : anchor, before || IsOneFormOfPart(parent)) {
  Begin();
}

void KVxDeselTableEntry::Begin() {
  explicitKeys_ = lastExplicitKeys_;
  if (const UloRef<QNxDeselTableNode> node = Node()) {
    Text(node->Name());
    activeRow_ = node->IsActiveRow() != 0;
  }
  RefreshIcon();
}

void KVxDeselTableEntry::Vanished() {
  if (kind_ == E_Table && explicitKeys_) lastExplicitKeys_ = *explicitKeys_;
}

bool KVxDeselTableEntry::HasExplicitKeys() const {
  if (!explicitKeys_) {
    IFxDesel* family = FamilyOf(this);
    explicitKeys_ = family && family->GetExplicitKeys();
  }
  return *explicitKeys_;
}

void KVxDeselTableEntry::ListRows() {
  explicitKeys_ = true;
  for (const LHxAbsPath& path : BuildPathsDownwards()) {
    const UloRef<KVxDeselTableEntry> row(path.Entry());
    const UloRef<QNxDeselTableNode> node = row ? row->Node() : nullptr;
    if (!node || node->GetRowIndex() < 0) continue;
    // The row gains the table as a parent, which lets PositionInTable tell E_ByName from E_ByKeys.
    // rowName_ is filled for Text, which uses it when keys are not explicit.
    AddChild(row);
    row->rowName_ = YLxPartDeselUtil::GetRowName(node->Table().Get(), node->GetRowIndex());
  }
}

KVxDeselTableEntry::EPosition KVxDeselTableEntry::PositionInTable(const LHxContext& context, bool& explicitKeys) const {
  if (kind_ == E_Table) {
    explicitKeys = HasExplicitKeys();
    return E_Single;
  }
  const LHxEntry::Entries& path = context.Path().GetEntries();
  UloRef<KVxDeselTableEntry> above;
  // Walks from the end of the path towards its start and leaves out index 0: a path of 4 is tried
  // at 3, 2 and 1. It stops at the nearest table, or at an entry of another class, which makes
  // above null and the result E_Elsewhere.
  for (size_t i = path.size(); i-- > 1;) {
    above = UloRef<KVxDeselTableEntry>(path[i]);
    if (!above || above->kind_ == E_Table) break;
  }
  if (!above || above->kind_ != E_Table) return E_Elsewhere;
  explicitKeys = above->HasExplicitKeys();
  if (kind_ == E_Folder) return E_ByKeys;
  if (Parents().size() == 1) return E_Single;
  if (Parents().size() != 2) return E_Elsewhere;
  // The path may end with this row or with its parent. Ending in table, folder, row gives the
  // folder and so E_ByKeys; ending in table, row gives the table and so E_ByName.
  const UloRef<LHxEntry>& parent = path.back() == UloRef<LHxEntry>(this) ? path[path.size() - 2] : path.back();
  return parent == above ? E_ByName : E_ByKeys;
}

uint32_t KVxDeselTableEntry::StateIcon(const LHxContext& context) const {
  return activeRow_ ? YLxBrowserUtil::ActiveRowIcon() : KVxEntryFrame::StateIcon(context);
}

std::wstring KVxDeselTableEntry::Text(const LHxContext& context) const {
  if (kind_ == E_Table) return HWxUtil::LoadHWxMessage(0xE04B319F);
  IFxDesel* family = kind_ == E_Folder ? nullptr : FamilyOf(this);
  if (family && !family->IsUKestrelFactory()) {
    bool explicitKeys = false;
    const EPosition position = PositionInTable(context, explicitKeys);
    if (!explicitKeys && (position == E_ByName || position == E_Single)) return rowName_;
  }
  return KVxEntryFrame::Text(context);
}

bool KVxDeselTableEntry::ShouldDisplay(const LHxContext& context) const {
  if (!KVxEntryFrame::ShouldDisplay(context)) return false;
  IFxDesel* family = FamilyOf(this);
  if (!family || family->IsUKestrelFactory()) return true;
  bool explicitKeys = false;
  const EPosition position = PositionInTable(context, explicitKeys);
  // With explicit keys the E_ByKeys place is shown and E_ByName hidden; without them it is the
  // other way round, so a row with two parents appears in one of them. Folders count as E_ByKeys.
  // E_Single and E_Elsewhere are shown either way.
  return position == E_ByKeys ? explicitKeys : position != E_ByName || !explicitKeys;
}

bool KVxDeselTableEntry::CanExpand(const LHxContext& context) const {
  // Children judge themselves by the path, so they need one that includes this entry.
  const LHxContext below(context.Path().Extended(this));
  return std::ranges::any_of(Children(context),
                             [&below](const UloRef<LHxEntry>& child) { return child && child->ShouldDisplay(below); });
}

std::wstring KVxDeselTableEntry::GetHowToHelp() const { return KindOf(*this).help; }
const HWxGUID& KVxDeselTableEntry::GetIconGuid() const { return KindOf(*this).icon; }

bool KVxDeselTableEntry::Touch(KVxEntryManager* manager, ETouchHint hint, void* data) {
  if (const UloRef<QNxDeselTableNode> node = Node()) {
    const auto asksFor = [hint](ETouchHint one) { return hint == E_All || hint == one; };
    const QNxDeselTable* ofFactory = FactoryTable(*node);
    if (asksFor(E_Name)) {
      Text(node->Name());
      if (ofFactory) rowName_ = YLxPartDeselUtil::GetRowName(ofFactory, node->GetRowIndex());
    }
    if (asksFor(E_State)) RefreshState(*node, ofFactory);
    if (asksFor(E_Own)) RefreshKind(*node);
  }
  return KVxEntryBase::Touch(manager, hint, data);
}

// A table goes grey with the node that it stands below.
void KVxDeselTableEntry::RefreshState(const QNxDeselTableNode& node, const QNxDeselTable* ofFactory) {
  UpdateNodeState(&node);
  if (const UloRef<QNxNode> owner = OwnerOf(node)) {
    const UloRef<QNxPart> part = QNxFormInWork::Of(owner);
    // With an owner but no part the flag is cleared; without an owner it is not set here at all.
    SetStateFlag(kBelowStopNode, part && part->IsTruncated(owner));
  }
  const int row = node.GetRowIndex(), active = YLxPartDeselUtil::GetDefaultRow(ofFactory);
  // When both numbers are valid, the default row of the table decides: row 2 with default 2 is
  // active. If either is negative, the node's own mark counts.
  activeRow_ = row >= 0 && active >= 0 ? row == active : node.IsActiveRow() != 0;
}

// Table and folder are told by special row numbers; other numbers need the interfaces. If neither
// interface is found, kind_ stays as it was, so a restored 100 or 101 may remain.
void KVxDeselTableEntry::RefreshKind(const QNxDeselTableNode& node) {
  const int row = node.GetRowIndex();
  const UFRxDocument* file = UFRx::DocumentOf(&node);
  if (row == QNxDeselTableNode::kTable) {
    kind_ = E_Table;
  } else if (row == QNxDeselTableNode::kFolder) {
    kind_ = E_Folder;
  } else if (IFxDesel* family = FamilyOf(&node)) {
    kind_ = file && file->IsFactory() ? E_FactoryRow : family->IsUKestrelFactory() ? E_CatalogRow : E_Row;
  } else if (FindInterface<IFxPart>(Ulo::InterfaceSet(&node), HWxGuidForIFxPart())) {
    kind_ = E_CatalogRow;
  }
}

HWxResult KVxDeselTableEntry::PostClone(const UloIDed& source, UloCloneCommander& commander) {
  // explicitKeys_ is not among the stored Fields and is copied by hand; an unknown answer stays
  // unknown.
  explicitKeys_ = static_cast<const KVxDeselTableEntry&>(source).explicitKeys_;
  return KVxEntryFrame::PostClone(source, commander);
}

// Finds what earlier revisions lack, when all of the document is there. The kinds of the second one differ.
HWxResult KVxDeselTableEntry::PostRestore(uint16_t stored) {
  const auto collect = [this](UloSegment* segment, uint32_t number) {
    if (auto* context = Ulo::SegmentMigrationContextUloRef(segment, Meta(), number)) context->Add(UloRefBase(this));
  };
  // In revision 1 a stored folder becomes 101 so that the next line collects it. Revision 0 stored
  // no kind, and Fields supplies 100, which is collected too.
  if (stored == 1 && kind_ == E_Folder) kind_ = E_SecondForm;
  if (stored < 2 && kind_ >= E_FirstForm) collect(UloSegmentType::FindRVSegment(this), stored);
  if (HWxUtil::IsVesper() || stored == Meta()->GetRevID()) return {};
  // A table of revisions 1 to 3 goes to the context of its subject's segment; other kinds older
  // than 3 go to that of their own segment. An entry of revision 0 has kind 100 here, not E_Table,
  // and takes the second way.
  if (kind_ == E_Table) {
    collect(Ulo::SegmentOf(Subject()), 4);
  } else if (stored < 3) {
    collect(Segment(), 2);
  }
  return {};
}
