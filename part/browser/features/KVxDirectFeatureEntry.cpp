/*
 * Keeps the row of a compound feature in step with the features it consists of. Touch passes the
 * touch on to the entries of the steps; in a folded part it then gathers the bodies that they put
 * out, places the row below them and records in E_BodiesHidden whether they are hidden.
 * ForegroundColor reads that bit.
 */
#include "browser/features/KVxDirectFeatureEntry.h"

#include <algorithm>

#include "browser/model/KVxBodyEntry.h"
#include "browser/model/KVxBodyMakers.h"
#include "browser/model/KVxBodyView.h"
#include "lh/KVxEntryManager.h"
#include "lh/KVxRowPlaces.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxFormInWork.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxDirectFeatureEntry)
ULO_REGISTER(KVxPartitionFeatureEntry)

COLORREF KVxCompoundFeatureEntry::ForegroundColor(const LHxContext& context) const {
  return KVx::ColorOfMaker(*this, StateFlagIsSet(E_BodiesHidden), context);
}

// The steps have no rows that could tell what is wrong with them.
std::wstring KVxCompoundFeatureEntry::StateIconTooltip(const LHxContext& context) const {
  std::wstring wrong = KVxEntryBase::StateIconTooltip(context);
  const UloRef<QNxBrowserCollector> feature(Subject());
  for (const UloRef<QNxNode>& step : feature ? feature->GetChildren() : QNxNodes()) {
    // The entry's own message goes first, then that of the first step that has one.
    if (wrong.empty()) wrong = GetTooltipFromHospital(step);
  }
  return wrong;
}

bool KVxCompoundFeatureEntry::Touch(KVxEntryManager* manager, ETouchHint hint, void* data) {
  const UloRef<QNxBrowserCollector> feature(Subject());
  if (feature && (hint & E_Own)) {  // the steps go grey with their bodies, also where a pattern lists them
    for (const UloRef<QNxNode>& step : feature->GetChildren()) {
      const UloRef<KVxEntryBase> entry(manager->FindBrowserEntry(step));
      if (entry) entry->Touch(manager, E_Own);
    }
  }
  if (KVx::IsInFoldedPart(feature)) {
    Bodies bodies;
    const uint32_t begin = CollectBodies(feature, bodies);
    if (manager && (hint & E_All)) StandBelow(manager, bodies, begin);
    const UloRef<QNxPart> part = QNxFormInWork::Of(feature);
    // Without bodies there is nothing to judge by, and the bit keeps its value.
    if (!bodies.empty()) SetStateFlag(E_BodiesHidden, KVx::AreHidden(Manager().Get(), part, bodies));
  }
  return KVxEntryBase::Touch(manager, hint, data);
}

// Answers the place of the earliest step.
uint32_t KVxCompoundFeatureEntry::CollectBodies(const UloRef<QNxBrowserCollector>& feature, Bodies& bodies) {
  // The largest value, so that the first step always replaces it or equals it: steps at 7, 4 and 9
  // answer 4. Without steps it is returned as it is.
  uint32_t begin = 0xFFFFFFFF;
  for (const UloRef<QNxNode>& child : feature->GetChildren()) {
    const UloRef<QNxFeature> step(child);
    if (!step) continue;
    begin = std::min(begin, step->GetChronoId());
    for (const UloRef<QNxBody>& body : step->GetOutputBodies()) {
      // A body that several steps change is taken once.
      if (body && std::find(bodies.begin(), bodies.end(), body) == bodies.end()) bodies.push_back(body);
    }
  }
  return begin;
}

void KVxCompoundFeatureEntry::StandBelow(KVxEntryManager* manager, const Bodies& bodies, uint32_t chronoId) {
  // Leaving comes first, so that a body which no step puts out any more does not keep the row.
  KVx::LeaveBodies(manager, this);
  for (const UloRef<QNxBody>& body : bodies) {
    const UloRef<KVxBodyEntry> entry = KVx::FindBodyEntry(manager, body);
    if (!entry || entry->AlreadyChild(this)) continue;
    KVxRowPlaces::PutBelowBody(entry, this, chronoId);
    entry->Touch(manager, E_All);
  }
}
