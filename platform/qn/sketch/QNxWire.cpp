#include "qn/sketch/QNxWire.h"

#include "qn/compute/QNxFeatureStep.h"
#include "zo/Wires.h"

ULO_REGISTER(QNxWire)
ULO_REGISTER(QNxWire2d)
ULO_REGISTER(QNxWire3d)
ULO_REGISTER(QNxEdgeWire)

zox::FeatureId QNxWire::NameOf(const QNxFeatureStep& step) { return step.Id(); }

HWxResult QNxEdgeWire::GetShapes(QNxFeatureStep& step, std::vector<zox::TopologyPtr>& wires) const {
  std::vector<zox::EdgeOf> edges;
  for (const UloRef<QNxMatchedEntity>& entity : entities_) {
    QNxFeatureStep::Place place;
    HWX_TRY(step.Find(entity, place));
    for (const uint32_t index : place.entities) {
      if (place.kind == zox::EntityKind::Edge) {
        edges.push_back({place.shape, index});
        continue;
      }
      const zox::IndexRange coedges = place.shape->Loops()[index].coedges;
      for (uint32_t at = coedges.first; at < coedges.End(); ++at) {
        edges.push_back({place.shape, place.shape->Coedges()[at].edge});
      }
    }
  }
  return zox::JoinEdges(step.Id(), edges, wires);
}
