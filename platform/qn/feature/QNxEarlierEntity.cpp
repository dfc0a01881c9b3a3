/*
 * Traces a face, edge or vertex named at the end of the part back to the present step. A face is
 * followed step by step, possibly into other bodies. Other entities are found through the faces
 * that surround them: each is traced by itself, and the results are looked up together in the
 * present shape.
 */
#include "qn/feature/QNxEarlierEntity.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/compute/QNxUpdate.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxFragment.h"
#include "zo/body/Parts.h"
#include "zo/names/Bearings.h"

namespace {
using zox::EntityKind;
using zox::EntityName;

// The body as it had the entity last
zox::TopologyPtr LastWith(const QNxBody& body, EntityKind kind, EntityName name) {
  const auto has = [&](const zox::TopologyPtr& shape) { return shape && shape->Find(kind, name) != zox::kNoIndex; };
  const auto& steps = body.GetChangers();
  // Goes from the newest step to the oldest, so the first hit is the latest shape with the entity.
  for (auto step = steps.rbegin(); step != steps.rend(); ++step) {
    if (zox::TopologyPtr shape = body.After(*step); has(shape)) return shape;
  }
  return nullptr;
}

QNxEarlierEntity FindFace(UloRef<QNxBody> body, EntityName name) {
  const uint32_t present = body->GetFragment()->PresentChronoId();
  uint32_t place = QNxUpdate::kEnd;
  while (!QNxFaceOrigin::IsIn(body->Present(), name)) {
    const UloRef<QNxFeature> step = QNxFaceOrigin::StepOf(*body, name, place);
    // A step before the present one cannot explain why the face is missing now, so the search
    // gives up.
    if (!step || step->GetChronoId() < present) return {};
    const zox::TopologyPtr before = body->Before(step), after = body->After(step);
    std::pair<UloRef<QNxBody>, EntityName> source;
    // Climbs from a piece to the face it came from. If face 7 was split off face 3, and neither
    // the body before the step nor SourceOf knows 7, the next round tries 3.
    for (EntityName whole = name; whole && !source.first; whole = after->Origin(whole)) {
      source = QNxFaceOrigin::IsIn(before, whole) ? std::pair(body, whole) : QNxFaceOrigin::SourceOf(step, body, whole);
    }
    if (!source.first) return {};
    std::tie(body, name) = source;
    // Bounds the next StepOf call by this step, so the walk moves towards the start.
    place = step->GetChronoId();
  }
  return {body, name};
}
}  // namespace

QNxEarlierEntity QNxEarlierEntity::Find(const UloRef<QNxBody>& body, EntityKind kind, EntityName name) {
  const zox::TopologyPtr present = body->Present();
  if (present && present->Find(kind, name) != zox::kNoIndex) return {body, name};
  const zox::TopologyPtr last = LastWith(*body, kind, name);
  if (kind == EntityKind::Face && (!last || QNxFaceOrigin::IsIn(last, name))) return FindFace(body, name);
  QNxEarlierEntity found{present ? body : UloRef<QNxBody>()};
  if (!last) return found;
  zox::Bearings bearings;
  for (const EntityName face : zox::KnownFaces(*last, kind, name)) {
    const QNxEarlierEntity earlier = FindFace(body, face);
    // Faces that are lost or end in different bodies give no common place, so the name stays 0.
    if (!earlier.body || (!bearings.faces.empty() && earlier.body != found.body)) return found;
    found.body = earlier.body;
    bearings.faces.push_back(earlier.name);
  }
  if (kind == EntityKind::Vertex || bearings.faces.empty()) return found;
  std::ranges::sort(bearings.faces);
  const std::vector<EntityName> names = zox::Find(*found.body->Present(), kind, 0, bearings);
  // Only a single match is certain. With bearings 5 and 12 and two matches, an edge gets 0 and a
  // face gets 5, the lowest after sorting.
  found.name = names.size() == 1 ? names.front() : kind == EntityKind::Face ? bearings.faces.front() : 0;
  return found;
}
