/*
 * Holds the stored representations of features from Keep until Clear, and tells observers when
 * they are to be migrated. RepMigrator goes through the features of its context and posts one
 * event for each part. The two event classes carry their feature as the subject of the event.
 */
#include "qn/feature/QNxFeatureMigration.h"

#include <set>
#include <unordered_map>

#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxFormInWork.h"
#include "ulo/UloNotifier.h"
#include "ulo/UloSegmentMigrator.h"

namespace {
enum ECode : uint32_t { kFeatureMigrate = 40, kFeatureRepMigrate = 41 };

std::unordered_map<UloRef<QNxFeature>, QNxFeatureRep>& Reps() {
  // Never deleted, so the map can still be used while static objects are being destroyed at exit.
  static auto* reps = new std::unordered_map<UloRef<QNxFeature>, QNxFeatureRep>;
  return *reps;
}

class RepMigrator final : public UloSegmentMigrator {
 public:
  RepMigrator() : UloSegmentMigrator(L"QNxFeatureRepMigrator") {}

  void Migrate(UloSegmentMigrationContext* context) override {
    // A context of another type gives null, and then the loop does not run.
    auto* features = dynamic_cast<UloSegmentMigrationContextUloRef*>(context);
    std::set<UloRef<QNxPart>> told;
    for (size_t i = 0; features && i < features->Objects(); ++i) {
      const UloRef<QNxFeature> feature(features->Object(i));
      const UloRef<QNxPart> part = QNxFormInWork::Of(feature);
      // Three features of one part lead to one event, with the first of them as its subject.
      // Features without a part are passed over.
      if (!part || !told.insert(part).second) continue;
      UloNotifier::NotifyOf(QNxFeatureRepMigrateEvent(feature, part), UloNotifier::kPost);
    }
  }
};
[[maybe_unused]] UloSegmentMigrator* const migrator = new RepMigrator;
}  // namespace

void QNxFeatureRepMigration::Keep(const UloRef<QNxFeature>& feature, QNxFeatureRep rep) {
  // Replaces what was kept for the same feature before.
  Reps()[feature] = std::move(rep);
}

const QNxFeatureRep* QNxFeatureRepMigration::GetFeatureRep(const UloRef<QNxFeature>& feature) {
  const auto found = Reps().find(feature);
  // The pointer leads into the map, so it must not be used after Clear.
  return found == Reps().end() ? nullptr : &found->second;
}

void QNxFeatureRepMigration::Clear() { Reps().clear(); }

QNxFeatureMigrateEvent::QNxFeatureMigrateEvent(const UloRef<QNxFeature>& feature, uint32_t revision)
    : UloEvent(feature, kFeatureMigrate), revision_(revision) {}

UloRef<QNxFeature> QNxFeatureMigrateEvent::Feature() const { return UloRef<QNxFeature>(SubjectRef()); }

UloRef<QNxTemplate> QNxFeatureMigrateEvent::Template() const {
  return Feature() ? Feature()->GetTemplate() : UloRef<QNxTemplate>();
}

QNxFeatureRepMigrateEvent::QNxFeatureRepMigrateEvent(const UloRef<QNxFeature>& feature, const UloRef<QNxPart>& part)
    : UloEvent(feature, kFeatureRepMigrate), part_(part) {}
