/*
 * Stores facts about bodies, features, sketches and mesh features by node id, with the links
 * between features and bodies. The links are kept as two sets of pairs, one sorted by feature and
 * one by body, so that both directions can be read as a range; SetFeature and RemoveBody must
 * change the two together. PutAt skips a write that would change nothing, and the lists are built
 * anew on each call.
 */
#include "others/xt/XTxBodyManager.h"

#include <algorithm>

#include "others/xt/XTxPartResultUtil.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloSegment.h"

ULO_REGISTER(XTxBodyManager)

namespace {
using Ids = XTxBodyManager::Ids;

// An id that is not in the map gives the fallback and leaves the map without a new entry.
template <class Map, class Value = typename Map::mapped_type>
Value ValueAt(const Map& map, std::uint32_t id, const Value& otherwise = {}) {
  auto found = map.find(id);
  return found == map.end() ? otherwise : found->second;
}

// Puts a changed value only, so that telling the manager what it knows leaves no trace.
template <class Field, class Value>
void PutAt(Field& field, std::uint32_t id, const Value& value) {
  // An unknown id is put even when its value equals the default, since being in the map is a fact
  // of its own.
  auto found = field->find(id);
  if (found == field->end() || found->second != value) field.Put(id, value);
}

// Pairs sort by their first id, then by the second, so the matches form one run that starts at or
// after {first, 0}. With {4,9}, {7,2}, {7,5}, {8,1} and first 7, the result is 2, 5.
template <class Pairs>
Ids SecondsOf(const Pairs& pairs, std::uint32_t first) {
  Ids ids;
  for (auto at = pairs.lower_bound({first, 0}); at != pairs.end() && at->first == first; ++at) {
    ids.push_back(at->second);
  }
  return ids;
}

template <class Map, class Test>
void AppendWhere(const Map& map, Ids& ids, Test test) {
  // The map has no order, so the new ids are sorted, but only those: what the caller had in the
  // list keeps its place in front.
  const auto first = static_cast<std::ptrdiff_t>(ids.size());
  for (const auto& [id, value] : map) {
    if (test(value)) ids.push_back(id);
  }
  std::sort(ids.begin() + first, ids.end());
}
}  // namespace

XTxBodyManager::Body XTxBodyManager::GetBody(std::uint32_t body) const {
  // Spelled out because a default Body is current, which an unknown one must not be.
  return ValueAt(*bodies_, body, Body{false, false, false, false, false});
}

void XTxBodyManager::SetBody(std::uint32_t body, const Body& facts) { PutAt(bodies_, body, facts); }

void XTxBodyManager::RemoveBody(std::uint32_t body) {
  // GetFeatures() returns a list of its own, so the pairs can be dropped while it is walked.
  for (std::uint32_t feature : GetFeatures(body)) {
    featuresOfBodies_.Drop({body, feature});
    bodiesOfFeatures_.Drop({feature, body});
  }
  bodies_.Drop(body);
}

Ids XTxBodyManager::GetAllBodies() const {
  Ids ids;
  AppendWhere(*bodies_, ids, [](const Body&) { return true; });
  return ids;
}

Ids XTxBodyManager::GetConsumedBodies() const {
  Ids ids;
  AppendWhere(*bodies_, ids, [](const Body& body) { return body.consumed; });
  return ids;
}

void XTxBodyManager::GetCurrentSolidBodies(Ids& ids) const {
  AppendWhere(*bodies_, ids, [](const Body& body) { return body.current && !body.surface && !body.consumed; });
}

void XTxBodyManager::SetFeature(std::uint32_t feature, bool addsVolume, const Ids& bodies) {
  // Carries the comatose flag over from the old entry, as this call has no say in it.
  PutAt(features_, feature, Feature{addsVolume, ValueAt(*features_, feature).comatose});
  // Drops only the links that are gone. With old bodies 3, 5 and new ones 5, 8, body 3 loses its
  // pair in both sets, and 8 gets its pairs below.
  for (std::uint32_t old : SecondsOf(*bodiesOfFeatures_, feature)) {
    if (std::find(bodies.begin(), bodies.end(), old) != bodies.end()) continue;
    bodiesOfFeatures_.Drop({feature, old});
    featuresOfBodies_.Drop({old, feature});
  }
  for (std::uint32_t body : bodies) {
    bodiesOfFeatures_.Add({feature, body});
    featuresOfBodies_.Add({body, feature});
  }
}

void XTxBodyManager::RemoveFeature(std::uint32_t feature) {
  // The empty list drops the links in both directions. This call also writes an entry for the
  // feature, so the entry has to be dropped after it, not before.
  SetFeature(feature, false, {});
  features_.Drop(feature);
}

bool XTxBodyManager::HasFeatures(std::uint32_t body) const {
  auto at = featuresOfBodies_->lower_bound({body, 0});
  return at != featuresOfBodies_->end() && at->first == body;
}

Ids XTxBodyManager::GetFeatures(std::uint32_t body) const { return SecondsOf(*featuresOfBodies_, body); }

Ids XTxBodyManager::GetAffectedStaticBodies(std::uint32_t feature) const {
  Ids ids = SecondsOf(*bodiesOfFeatures_, feature);
  // The lowest feature id linked to a body counts as its maker. With body 9 linked to features 4
  // and 6, it is listed for 6 but not for 4. The lookup needs no check for the end, because a body
  // found in one set has its pair in the other.
  std::erase_if(ids, [&](std::uint32_t body) { return featuresOfBodies_->lower_bound({body, 0})->second == feature; });
  return ids;
}

bool XTxBodyManager::IsAddsVolume(std::uint32_t feature) const { return ValueAt(*features_, feature).addsVolume; }

void XTxBodyManager::SetComatose(std::uint32_t feature, bool comatose) {
  // A feature without an entry is ignored, so SetFeature() has to come first.
  if (features_->contains(feature)) PutAt(features_, feature, Feature{IsAddsVolume(feature), comatose});
}

void XTxBodyManager::GetFeatureIds(std::set<std::uint32_t>& ids) const {
  for (const auto& [id, feature] : *features_) ids.insert(id);
}

void XTxBodyManager::SetSketchVisible(std::uint32_t sketch, bool visible) {
  // Each sketch setter keeps the half that the other one sets; a new sketch starts visible and not
  // consumed.
  PutAt(sketches_, sketch, Shown{visible, ValueAt(*sketches_, sketch).off});
}

void XTxBodyManager::SetSketchConsumed(std::uint32_t sketch, bool consumed) {
  PutAt(sketches_, sketch, Shown{ValueAt(*sketches_, sketch).visible, consumed});
}

void XTxBodyManager::AddMeshFeature(std::uint32_t feature) {
  // Adding a known feature again must not reset its visibility or suppression.
  if (!meshFeatures_->contains(feature)) meshFeatures_.Put(feature, {});
}

void XTxBodyManager::AddMeshBody(std::uint32_t feature, std::uint32_t body, const BBox& box) {
  AddMeshFeature(feature);
  meshBodies_.Put({feature, body}, box);
}

void XTxBodyManager::SetMeshFeatureVisible(std::uint32_t feature, bool visible) {
  PutAt(meshFeatures_, feature, Shown{visible, ValueAt(*meshFeatures_, feature).off});
}

void XTxBodyManager::SetMeshFeatureSuppressed(std::uint32_t feature, bool suppressed) {
  PutAt(meshFeatures_, feature, Shown{ValueAt(*meshFeatures_, feature).visible, suppressed});
}

// Null without a database or without a result segment, so callers have to test it.
XTxBodyManager* XTxPartResultUtil::GetBodyManager(UloDatabase* database, bool) {
  UloSegment* results = database ? database->FindSegment(L"KvResultSegment") : nullptr;
  return results ? UloRef<XTxBodyManager>(results->GetRoot(0)).Get() : nullptr;
}
