/*
 * Tidies the browser entries of part family tables. DropTableEntries deletes entries that are no
 * longer used, and ListTableRows lets the table entries list their rows. Both ask the family
 * interface of the segment first and leave UKestrel factories alone.
 */
#include <algorithm>
#include <vector>

#include "Main/Migrators/KVxMigrators.h"
#include "browser/features/KVxFeatureEntry.h"
#include "browser/model/KVxDeselTableEntry.h"
#include "others/ufr/UFRx.h"
#include "qn/part/QNxIFxDesel.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/YLxPartDeselUtil.h"

namespace {

IFxDesel* FamilyOf(const UloSegmentMigrationContext* context) {
  return context ? FindInterface<IFxDesel>(Ulo::InterfaceSet(context->Segment()), HWxGuidForIFxDesel()) : nullptr;
}

// Whether the first entries below end in a feature, or in nothing.
bool LeadsToFeature(UloRef<KVxDeselTableEntry> entry) {
  // Depths 0 to 20 are looked at, which is 21 entries; a longer chain counts as leading to a
  // feature, and the limit also ends a walk through a cycle.
  constexpr int deepest = 20;
  for (int depth = 0; depth <= deepest; ++depth) {
    const LHxEntry::Entries& children = entry->Children({});
    if (children.empty()) return true;
    const UloRef<KVxDeselTableEntry> below(children.front());
    // The first child that is not a table entry decides.
    if (!below) return static_cast<bool>(UloRef<KVxFeatureEntry>(children.front()));
    entry = below;
  }
  return true;
}

}  // namespace

// Members used to repeat the folders and rows of their factory.
void KVx::DropTableEntries(UloSegmentMigrationContext* context) {
  IFxDesel* family = FamilyOf(context);
  if (family && family->IsUKestrelFactory()) return;
  const bool isFactory = family && family->IsPartFactoryDesel();
  // Entries are gathered first and deleted afterwards, because the loop still walks the collected
  // objects and LeadsToFeature their children.
  std::vector<std::pair<KVxDeselTableEntry::EKind, UloRef<KVxDeselTableEntry>>> dropped;
  ForEachCollected<KVxDeselTableEntry>(context, [&](const UloRef<KVxDeselTableEntry>& entry) {
    if (entry->GetKind() >= KVxDeselTableEntry::E_FirstForm) entry->Touch(nullptr, KVxEntryBase::E_All);
    const KVxDeselTableEntry::EKind kind = entry->GetKind();
    // An empty folder leads to nothing and so is not used, even in a factory. Outside a factory
    // everything but the table entry itself is dropped.
    const bool isUsed =
        kind == KVxDeselTableEntry::E_FactoryRow || (kind == KVxDeselTableEntry::E_Folder && !LeadsToFeature(entry));
    if (kind != KVxDeselTableEntry::E_Table && !(isFactory && isUsed)) dropped.emplace_back(kind, entry);
  });
  // Lower kinds are deleted first, and entries of the same kind keep the order in which they were
  // collected.
  std::ranges::stable_sort(dropped, {}, [](const auto& one) { return one.first; });
  for (const auto& [kind, entry] : dropped) Ulo::Delete(entry);
}

// The rows of a table used to stand below the folders of their keys only.
void KVx::ListTableRows(UloSegmentMigrationContext* context) {
  IFxDesel* family = FamilyOf(context);
  if (!family || family->IsUKestrelFactory()) return;
  const UFRxDocument* file = UFRx::DocumentOf(context->Segment());
  if (file && file->IsFactoryMember()) return;
  ForEachCollected<KVxDeselTableEntry>(context, [](const UloRef<KVxDeselTableEntry>& entry) {
    const UloRef<QNxDeselTableNode> node = entry->Node();
    const UloRef<QNxDeselTable> table = node ? node->Table() : nullptr;
    const bool isTable = entry->GetKind() == KVxDeselTableEntry::E_Table;
    // The import is tried only for a table entry that has a table, and its rows are listed only if
    // that succeeds.
    if (isTable && table && YLxDeselTableUtil::ImportTable(table.Get()).IsOk()) entry->ListRows();
  });
}
