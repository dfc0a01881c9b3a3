/*
 * Turns picked edges and loops of bodies into wires, and compares wires by the keys of their
 * curves. GetShapes finds each entity again through the feature step, gathers edges with their
 * names, and joins them at the end.
 */
#include "qn/sketch/QNxWire.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/compute/QNxFeatureStep.h"
#include "zo/body/Parts.h"
#include "zo/wires/PickedEdges.h"

ULO_REGISTER(QNxWire)
ULO_REGISTER(QNxWire2d)
ULO_REGISTER(QNxWire3d)
ULO_REGISTER(QNxEdgeWire)

zox::FeatureName QNxWire::NameOf(const QNxFeatureStep& step) { return step.Name(); }

// One common curve is enough; order and number do not matter.
bool QNxWire::HasCurveOf(const QNxWire& other) const {
  const std::vector<uint64_t> keys = GetCurveKeys();
  return std::ranges::any_of(other.GetCurveKeys(),
                             [&](uint64_t key) { return std::ranges::find(keys, key) != keys.end(); });
}

std::vector<uint64_t> QNxEdgeWire::GetCurveKeys() const {
  std::vector<uint64_t> keys;
  for (const UloRef<QNxMatchedEntity>& entity : entities_) {
    const UloRef<QNxBrepId> id = entity ? entity->GetId() : nullptr;
    // The body is mixed in, so that equal names in two bodies give different keys.
    if (id) keys.push_back(zox::Mix(id->GetBody().Key(), id->GetName()));
  }
  return keys;
}

HWxResult QNxEdgeWire::GetShapes(QNxFeatureStep& step, std::vector<zox::TopologyPtr>& wires) const {
  // Edges and names run in parallel: each push to one needs a push to the other.
  std::vector<zox::EdgeOf> edges;
  std::vector<zox::EntityName> names;
  for (const UloRef<QNxMatchedEntity>& entity : entities_) {
    QNxFeatureStep::Place place;
    HWX_TRY(step.Find(entity, place));
    for (size_t i = 0; i < place.entities.size(); ++i) {
      const uint32_t index = place.entities[i];
      if (place.kind == zox::EntityKind::Edge) {
        edges.push_back({place.shape, index});
        names.push_back(place.names[i]);
        continue;
      }
      // What is not an edge is taken as a loop. A range from 8 up to an end of 12 adds the edges
      // of coedges 8 to 11.
      const zox::IndexRange coedges = place.shape->Loops()[index].coedges;
      for (uint32_t at = coedges.first; at < coedges.End(); ++at) {
        edges.push_back({place.shape, place.shape->Coedges()[at].edge});
        names.push_back(zox::NameInLoop(*place.shape, edges.back().edge, place.names[i]));
      }
    }
  }
  return zox::JoinPicked(step.Name(), edges, names, wires);
}

QNxEdgeWire::QNxEdgeWire(const UloRef<QNxFragment>& fragment, const std::vector<UloRef<QNxMatchedEntity>>& entities)
    : QNxWire(fragment), entities_(entities) {}
