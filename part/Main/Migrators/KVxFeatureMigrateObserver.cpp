/*
 * Gives migrated features the dimensions that they show, and the scene node of a part the outlines
 * of its features. The observer registers itself for feature events and acts on two kinds. For a
 * single feature it looks up the template in a table and calls the function found there, which
 * fills the dimension state unless that is filled already. For a part it builds outlines from the
 * stored reps, patterns after what they repeat, and then clears those reps. The answer to an event
 * is false in either case.
 */
#include "Main/Migrators/KVxFeatureMigrateObserver.h"

#include <algorithm>
#include <iterator>
#include <unordered_set>

#include "qn/browser/QNxBrowserCollector.h"
#include "qn/feature/QNxFeatureMigration.h"
#include "qn/feature/QNxPattern.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxValueState.h"
#include "tq/KVxPartNode.h"
#include "tq/KVxSingleFeatureOutline.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/feature/RQxFeatureDimUtil.h"

namespace {

using Feature = UloRef<QNxFeature>;
using Dimensions = UloRef<QNxFeatureDimInfoState>;
using Util = RQxFeatureDimUtil;

// Gives a feature the dimensions that it shows: a state at a position that its kind gives, filled by `build`.
template <class Build>
void MigrateDimensions(const Feature& feature, size_t position, Build build) {
  const UloRef<QNxFragment> fragment = feature->GetFragment();
  Dimensions dimensions = feature->State<QNxFeatureDimInfoState>(position);
  if (!dimensions) {
    dimensions = QNx::Make<QNxFeatureDimInfoState>(fragment);
    // The feature holds the state before it is filled, so the builder works on the object that
    // stays with the feature.
    feature->SetState(position, dimensions);
  }
  // A state that already has content is kept, so a second event for the same feature neither
  // rebuilds it nor adds attributes.
  if (!dimensions->IsNull()) return;
  build(dimensions);
  Util::CreateDimensionAttrs(dimensions, fragment, feature);
}

void MigrateFillet(const Feature& feature) {
  // Positions belong to the kind of feature: a fillet reads its radii and points at 0 and 1 and
  // keeps its dimensions at 7, while a shell reads 2 and 3 and keeps them at 5.
  MigrateDimensions(feature, 7, [&](const Dimensions& dimensions) {
    Util::CreateFilletDimStates(feature->State<QNxEdgeRadSet>(0), feature->State<QNxEdgePointSet>(1), dimensions);
  });
}

void MigrateChamfer(const Feature& feature) {
  MigrateDimensions(feature, 8, [&](const Dimensions& dimensions) {
    Util::CreateChamferDimStates(feature->State<QNxReal>(2), feature->State<QNxReal>(3),
                                 feature->State<QNxChamferTypeEnum>(4), dimensions);
  });
}

void MigrateShell(const Feature& feature) {
  MigrateDimensions(feature, 5, [&](const Dimensions& dimensions) {
    Util::CreateShellDimStates(feature->State<QNxThicknessOverrideSet>(2), feature->State<QNxReal>(3), dimensions);
  });
}

void MigrateThread(const Feature& feature) {
  MigrateDimensions(feature, 8, [&](const Dimensions& dimensions) {
    const UloRef<QNxBool> fullLength = feature->State<QNxBool>(1);
    // Leaves only the builder: a full-length thread keeps an empty state, and MigrateDimensions
    // still goes on to the attributes.
    if (fullLength && fullLength->GetValue()) return;
    Util::CreateThreadDimStates(feature->State<QNxReal>(3), feature->State<QNxReal>(4), dimensions);
  });
}

void MigrateTaper(const Feature& feature) {
  MigrateDimensions(feature, 5, [&](const Dimensions& dimensions) {
    Util::CreateTaperDimStates(feature->State<QNxReal>(3), dimensions);
  });
}

void MigrateSweep(const Feature& feature) {
  MigrateDimensions(feature, 7, [&](const Dimensions& dimensions) {
    Util::CreateSweepDimStates(feature->State<QNxReal>(3), dimensions);
  });
}

// The builder is a template argument so that each instance has the plain signature that a table
// row stores.
template <void (*build)(const UloRef<QNxPattern>&)>
void MigratePattern(const Feature& feature) {
  const UloRef<QNxPattern> pattern(feature);
  // A pattern is asked for its state directly instead of by position. A missing state counts like
  // an empty one and is left to the builder.
  if (!pattern || (pattern->GetDimInfoState() && !pattern->GetDimInfoState()->IsNull())) return;
  build(pattern);
  // Asked for again, because the state may have been null until the builder ran.
  Util::CreateDimensionAttrs(pattern->GetDimInfoState(), pattern->GetFragment(), feature);
}

struct Row {
  HWxGUID made;  // the template of such features
  void (*migrate)(const Feature& feature);
};

// Mirrors and splits show no dimensions; extrusions get theirs with the segment that they are in.
constexpr Row rows[] = {
    {QNxFillet::g_guid, &MigrateFillet},
    {DYxFillet::g_guid, &MigrateFillet},
    {QNxRectangularArray::g_guid, &MigratePattern<Util::CreateRectangularArrayDimStates>},
    {QNxPolarArray::g_guid, &MigratePattern<Util::CreatePolarArrayDimStates>},
    {QNxShell::g_guid, &MigrateShell},
    {QNxChamfer::g_guid, &MigrateChamfer},
    {QNxThread::g_guid, &MigrateThread},
    {QNxTaperEdge::g_guid, &MigrateTaper},
    {QNxTaperShadow::g_guid, &MigrateTaper},
    {QNxSweep::g_guid, &MigrateSweep},
};

void AddOutline(const UloRef<KVxPartNode>& node, const Feature& feature) {
  const QNxFeatureRep* rep = QNxFeatureRepMigration::GetFeatureRep(feature);
  // The caller still counts a feature without a stored rep as done, so patterns that repeat it do
  // not wait for it.
  if (!rep) return;
  node->AddFeatureOutline(feature, UloRef<KVxSingleFeatureOutline>(Ulo::New<KVxSingleFeatureOutline>(
                                       Ulo::SegmentOf(node), feature, rep->box, rep->curves, rep->points)));
}

// Patterns come after what they repeat, which may be patterns too.
void MigrateOutlines(const UloRef<KVxPartNode>& node, std::vector<Feature> features) {
  std::unordered_set<UloRefBase> done;
  // Participants that are not features never hold a pattern back.
  auto waits = [&done](const UloRef<QNxNode>& item) { return Feature(item) && !done.contains(item); };
  // Suppose the list is P2, P1, F, where P2 repeats P1 and P1 repeats F. The first pass outlines F
  // and puts off both patterns, the second handles P1, the third P2.
  while (!features.empty()) {
    std::vector<Feature> later;
    for (const Feature& feature : features) {
      const UloRef<QNxPattern> pattern(feature);
      if (pattern && std::ranges::any_of(pattern->GetParticipants(), waits)) {
        later.push_back(feature);
        continue;
      }
      pattern ? node->InvalidateFeatureOutline(pattern) : AddOutline(node, feature);
      done.insert(feature);
    }
    // A pass that put off everything would repeat without end. The list is still whole at this
    // point, so the loop below handles what is left.
    if (later.size() == features.size()) break;  // they repeat features that the part does not have
    features = std::move(later);
  }
  // Empty after a normal end, so this acts only on patterns whose wait could not be met.
  for (const Feature& pattern : features) node->InvalidateFeatureOutline(pattern);
}

void MigrateReps(const UloRef<QNxPart>& part) {
  const UloRef<KVxPartNode> node(TQxDataUtil::GetSceneTagMap()->GetScene<YLxComponentNode>(part));
  if (node) {
    MigrateOutlines(node, part->GetAllFeatures());
    for (const UloRef<QNxNode>& one : part->GetFragment()->GetNodes()) {
      const UloRef<QNxBrowserCollector> collector(one);
      // One direct child that is a feature is enough; deeper levels are not searched here.
      if (collector &&
          std::ranges::any_of(collector->GetChildren(), [](const auto& child) { return !!Feature(child); })) {
        node->InvalidateCompositeFeatureOutline(collector);
      }
    }
    node->Invalidate(false, 6);
  }
  // Stands outside the test of the node, so the reps are dropped even for a part without one.
  // AddOutline reads them, so this has to stay last.
  QNxFeatureRepMigration::Clear();
}

}  // namespace

KVxFeatureMigrateObserver::KVxFeatureMigrateObserver() {
  UloNotifier::NotifyOnEventTo(QNxFeature::bObserveBit, UloNotifier::kPost, this);
}

bool KVxFeatureMigrateObserver::OnEvent(const UloEvent* event) {
  if (auto* one = dynamic_cast<const QNxFeatureMigrateEvent*>(event)) {
    const UloRef<QNxTemplate> made = one->Template();
    // A missing template matches no row, because it is tested before its GUID is read; features of
    // kinds outside the table are left as they are.
    const auto row = std::ranges::find_if(rows, [&](const Row& row) { return made && row.made == made->GetGUID(); });
    if (row != std::end(rows)) row->migrate(one->Feature());
  } else if (auto* all = dynamic_cast<const QNxFeatureRepMigrateEvent*>(event)) {
    MigrateReps(all->Part());
  }
  return false;
}
