/*
 * Decides what a part needs once its stored data has been migrated, and does it. Migrate takes the
 * part from the migration's interface set and either leaves it alone, cleans up its nodes, or
 * updates it, depending on the kind of migration. An update can be checked by comparing the volume
 * before and after. Only an update that ends without pending errors and without a volume mismatch
 * clears the old notes about patterns and resets the result.
 */
#include "Interfaces/KVxIFxMigrationImplementor.h"

#include "Main/Migrators/KVxMigrators.h"
#include "gz/GZxSceneDoc.h"
#include "hwx/HWxResultMessageParent.h"
#include "hwx/HWxUtil.h"
#include "others/dy/DYxSheetMetalStyles.h"
#include "qn/compute/HWxHospital.h"
#include "qn/feature/QNxPattern.h"
#include "qn/part/QNxIFxPart.h"
#include "ulo/UloDatabase.h"
#include "yl/JUxIFxMassProp.h"

namespace {

constexpr HWxSource Fail{"Interfaces\\KVxIFxMigrationImplementor"};
constexpr uint32_t kLastToUpdate = 4046;  // what later builds wrote needs no update

// A flat pattern is only right after an update.
bool IsExpected(GZxIFxMigration& migration, const UloRef<QNxPart>& part) {
  return migration.IsSanctioned() ||
         (DYxUtil::GetMetalBendSettings(part) && migration.Document()->GetUloDb()->FindSegment(L"DyBrepSegment"));
}

// 0 when it is unknown.
double VolumeOf(const UloRef<QNxPart>& part) {
  // A part whose volume really is 0 looks the same as one whose volume is unknown, and Rebuild
  // skips its comparison for both.
  auto* mass = FindInterface<IFxMassProp>(Ulo::InterfaceSet(part), HWxGuidForIFxMassProp());
  ZOxMassPropRequestor onlyVolume;
  onlyVolume.wanted = ZOxMassPropState::eVolume;
  ZOxMassPropState state;
  const bool isKnown = mass && mass->GetPartMassProperties(onlyVolume, state, part, 0);
  return isKnown && (state.valid & ZOxMassPropState::eVolume) ? state.volume : 0;
}

// Forgets what an earlier version noted about patterns that are fine now.
void DischargePatterns(const UloRef<QNxPart>& part) {
  const UloRef<HWxHospital> hospital = HWxHospital::Of(Ulo::DatabaseOf(part));
  // Both arms of the conditional yield a vector by value, so the loop walks a list of its own and
  // Discharge cannot disturb the iteration.
  for (const UloRef<UloIDed>& patient : hospital ? hospital->GetPatients() : std::vector<UloRef<UloIDed>>()) {
    const UloRef<QNxPattern> pattern(patient);
    if (pattern && pattern->IsHealthy()) hospital->Discharge(patient);
  }
}

HWxResult Rebuild(const UloRef<QNxPart>& part, bool all) {
  const bool checksVolume = HWxUtil::IsEnvVarDefined("CorvantaDiagnostics");
  const double before = checksVolume ? VolumeOf(part) : 0;
  HWxResult result = part->UpdateComponent(all, nullptr);
  const double after = checksVolume ? VolumeOf(part) : 0;
  // Without the environment variable both volumes are 0 and the update's own result is returned.
  // With it, 1000 before and 1000.4 after give a ratio of 1.0004 and pass, while 1001 gives 1.001
  // and replaces the result by the failure below.
  if (before == 0 || after == 0 || (after / before >= 0.9995 && after / before <= 1.0005)) return result;
  return Fail(0xE04BA355, 142, Ulo::DatabaseOf(part)->PathLocation().DisplayName());
}

}  // namespace

KVxIFxMigrationImplementor* KVxIFxMigrationImplementor::Instance() {
  static KVxIFxMigrationImplementor implementor;
  return &implementor;
}

void KVxIFxMigrationImplementor::Migrate(HWxResult& result, GZxIFxMigration& migration) {
  result = {};
  auto* interface = FindInterface<IFxPart>(migration.InterfaceSet(), HWxGuidForIFxPart());
  const UloRef<QNxPart> part = interface ? interface->GetPart() : nullptr;
  if (!part || migration.IsOfKind(IFxMigration::E_LeaveAlone)) return;
  const bool all = migration.IsOfKind(IFxMigration::E_RebuildFully);
  if (!all && !migration.IsOfKind(IFxMigration::E_Rebuild)) {
    // No update was asked for, so cleaning the nodes is enough. A part that is not loaded is left
    // to the named migrator instead of being cleaned here.
    if (part.IsLoaded()) {
      KVx::CleanBehindNodes(part);
    } else {
      Ulo::LeaveToMigrator(L"KVxCleanBehindNodes", Ulo::SegmentOf(part), part, true);
    }
    return;
  }

  // Neither branch stops the update; they only report it. Version 4046 itself is still within the
  // range that raises no alert.
  if (IsExpected(migration, part)) {
    HWx::DiagnosticBox(L"Sanctioned exceptional update of part during migration");
  } else if (HWxVersionInfo::UniqueMoo(migration.GetStoredVersion()) > kLastToUpdate) {
    HWx::BugAlertBox(L"Dubious update of part during migration", true, nullptr);
  }
  HWxResultMessageParent messages;
  result = Rebuild(part, all);
  // The code is the one Rebuild returns for a volume mismatch. In both cases the result and the
  // messages stay as they are and no pattern is discharged. Otherwise the remaining messages are
  // dropped and the result is reset, so what UpdateComponent returned counts only if an error is
  // pending too.
  if (result == 0xE04BA355 || messages.HasPending(HWxResult::E_Error, true)) return;
  messages.AbortMessages();
  DischargePatterns(part);
  result = {};
}
