/*
 * Offers the functions of namespace KVx as named segment migrators. A table pairs each name with a
 * function and with the kind of context it works on, and MakeMigrators wraps each row in a
 * Migrator that passes its calls on to the row. MakeMigrators has to run before EndMigrators,
 * which destroys what it made. The code for cleaning behind flags, which is one of these
 * migrations, stands at the end.
 */
#include "Main/Migrators/KVxMigrators.h"

#include <memory>
#include <vector>

#include "Main/Document/KVxPartDoc.h"
#include "browser/features/KVxMeshFeatureEntry.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/part/QNxIFxPart.h"
#include "qn/part/QNxPart.h"

namespace {

using Context = std::unique_ptr<UloSegmentMigrationContext>;
// Returns the base pointer type, so that instances for different context classes fit the same
// function pointer in Row.
template <class T>
Context Allocate(UloSegment* segment) {
  return std::make_unique<T>(segment);
}

// A row with two values gets a context that collects object references; a third value replaces
// this default, as the row for AddMeshFeatures does to have its browser entries at hand.
struct Row {
  const wchar_t* name;
  void (*migrate)(UloSegmentMigrationContext* context);
  Context (*allocate)(UloSegment* segment) = &Allocate<UloSegmentMigrationContextUloRef>;
};

// The table must outlive the migrators, since they refer to its rows. CleanBehindNodes is
// overloaded, and the type of Row::migrate picks the version that takes a context. One function
// may serve several names, as RefreshEntries does.
constexpr Row rows[] = {
    {L"KVxCleanBehindNodes", &KVx::CleanBehindNodes},
    {L"KVxAppSegPartRepresentationMgrMigrator", &KVx::AddRepresentationMgr},
    {L"KVxAppSegFlatPatternOrientationMgrMigrator", &KVx::AddOrientationMgr},
    {L"KVxLHxSegPartEntryMigrator", &KVx::DemotePartEntry},
    {L"KVxLHxSegDeselEntryMigrator", &KVx::PromoteMemberTable},
    {L"KVxRVSegPartRepresentationMgrMigrator", &KVx::AddFoldedRepresentation},
    {L"DYxVQKFlatPatternOrientationMgrInitMigrator", &KVx::InitOrientations},
    {L"KVxFlatPartMigrator", &KVx::ObserveExtents},
    {L"MSBMassPropSegmentMigrator", &KVx::MigrateMassProps},
    {L"KVxAppDataUpdatePropertyMigrator", &KVx::UpdateMaterialName},
    {L"KVxAppDataAppearancePropertyMigrator", &KVx::AddAppearance},
    {L"KVxAppDataMaterialIDPropertyMigrator", &KVx::AddMaterialId},
    {L"KVxAddBodyFoldersMigrator", &KVx::AddBodyFolderEntries},
    {L"KVxPopulateBodyFoldersMigrator", &KVx::AddBodyFolders},
    {L"KVxMapBodyFoldersMigrator", &KVx::MapBodyFolders},
    {L"KVxAddAnnotationBrowserEntriesMigrator", &KVx::AddAnnotationEntries},
    {L"EVxMultiGroupMigrator", &KVx::AddConstructionGroups},
    {L"KVxAddDesignViewMigrator", &KVx::AddDesignViews},
    {L"KVxExtrusionMigrator", &KVx::AddTaperDimensions},
    {L"KVxUvaryMemberNameMigrator", &KVx::AddMemberNames},
    {L"KVxCGEntryVisibilityMigrator", &KVx::RefreshEntries},
    {L"KVxSetKVxCGEntryBaseMigrator", &KVx::FindOriginFeatures},
    {L"KVxFullyConstrainedSketchMigrator", &KVx::FindSketchConstraints},
    {L"KVxDeselTableEntryMigrator", &KVx::RefreshEntries},
    {L"KVxDeselTableEntryDeleteMigrator", &KVx::DropTableEntries},
    {L"KVxDeselTableEntryListViewMigrator", &KVx::ListTableRows},
    {L"KVx3daEntryMigrator", &KVx::FindAnnotationLabels},
    {L"KVxMeshFeatureToXTxBodyManagerMigrator", &KVx::AddMeshFeatures, &Allocate<KVxMigrateKVxMeshFeatureEntryContext>},
    {L"KVxSyncMeshFeatureVisibilityAndSuppressionMigrator", &KVx::SyncMeshFeatures},
};

class Migrator final : public UloSegmentMigrator {
 public:
  explicit Migrator(const Row& row) : UloSegmentMigrator(row.name), row_(row) {}
  void Migrate(UloSegmentMigrationContext* context) override { row_.migrate(context); }
  Context AllocateContext(UloSegment* segment) override { return row_.allocate(segment); }

 private:
  // Refers to an element of `rows`, which has static storage; a temporary Row must not be passed
  // to the constructor.
  const Row& row_;
};

// A plain pointer, so nothing is destroyed on its own when static objects end; the migrators live
// until EndMigrators is called.
std::vector<std::unique_ptr<Migrator>>* migrators = nullptr;

}  // namespace

namespace KVx {

void MakeMigrators() {
  migrators = new std::vector<std::unique_ptr<Migrator>>;
  for (const Row& row : rows) migrators->push_back(std::make_unique<Migrator>(row));
}

// Taking them from the back destroys the migrators in the reverse order of their creation, which
// the destructor of the vector alone would not promise.
void EndMigrators() {
  while (!migrators->empty()) migrators->pop_back();
  delete migrators;
}

KVxPartDoc* DocumentOf(const UloSegmentMigrationContext* context) {
  return context ? KVxPartDoc::Of(context->Segment()) : nullptr;
}

// Looks only at the first collected object, and does nothing if there is none or if it is not a
// part.
void CleanBehindNodes(UloSegmentMigrationContext* context) {
  auto* collected = dynamic_cast<UloSegmentMigrationContextUloRef*>(context);
  if (!collected || collected->Objects() == 0) return;
  const UloRef<QNxPart> part(collected->Object(0));
  if (part) CleanBehindNodes(part);
}

// Clears the flag on the nodes of the part itself and then on those of its flat pattern, which is
// a part with a fragment of its own. Without the part interface or a flat pattern only the first
// step takes place.
void CleanBehindNodes(const UloRef<QNxPart>& part) {
  QNxNodeUtil::UnsetBehindFlag(part->GetFragment()->GetNodes());
  auto* interface = Ulo::InterfaceSet(part)->Find<IFxPart>(HWxGuidForIFxPart());
  const UloRef<QNxPart> flat = interface ? interface->GetFlatPatternPart() : UloRef<QNxPart>();
  if (flat) QNxNodeUtil::UnsetBehindFlag(flat->GetFragment()->GetNodes());
}

}  // namespace KVx
