/*
 * Collects the faces that border on wires, as pairs of body and face index. Wires made of edges
 * are looked up directly; a drawn wire counts only when its sketch lies on a face, which FaceUnder
 * finds by following the inputs of the sketch. AddBeside then walks the topology from there. A
 * face can appear more than once, since nothing removes duplicates.
 */
#include "qn/compute/FacesBeside.h"

#include <algorithm>

#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/sketch/QNxWire.h"
#include "qn/sketch/QNxWorkGeometry.h"

namespace {

// Adds the faces on the other side of the edges round a face or a loop.
void AddRound(const zox::TopologyPtr& body, const zox::IndexRange& coedges, std::vector<FaceBeside>& faces) {
  // The partner is the same edge as used by the face next to it. An open border has none and adds
  // nothing, so a square face of a closed box gives four entries, and one at the rim of a sheet
  // gives fewer.
  for (uint32_t at = coedges.first; at < coedges.End(); ++at) {
    const uint32_t partner = body->Coedges()[at].partner;
    if (partner != zox::kNoIndex) faces.push_back({body, body->Links()->FaceOf(body->Coedges()[partner])});
  }
}

// Loops and faces yield the neighbours across their borders but not the face itself. An edge
// yields the faces on both of its sides.
void AddBeside(const QNxFeatureStep::Place& place, std::vector<FaceBeside>& faces) {
  const zox::TopologyLinks& links = *place.shape->Links();
  for (const uint32_t entity : place.entities) {
    if (place.kind == zox::EntityKind::Loop) AddRound(place.shape, links.loops[entity].coedges, faces);
    if (place.kind == zox::EntityKind::Face) {
      const zox::IndexRange loops = links.faces[entity].loops;
      for (uint32_t loop = loops.first; loop < loops.End(); ++loop) {
        AddRound(place.shape, links.loops[loop].coedges, faces);
      }
    }
    if (place.kind == zox::EntityKind::Edge) {
      const zox::Coedge& first = links.coedges[links.edges[entity].coedge];
      // The second face comes first: that of the first coedge is the one that a solid loft takes the place of.
      if (first.partner != zox::kNoIndex) faces.push_back({place.shape, links.FaceOf(links.coedges[first.partner])});
      // A coedge without a loop bounds no face, so there is nothing to add for it.
      if (first.loop != zox::kNoIndex) faces.push_back({place.shape, links.FaceOf(first)});
    }
  }
}

// The face that a sketch was placed on; null when it lies elsewhere
UloRef<QNxBrepId> FaceUnder(const UloRef<QNxPlanarSketch>& sketch) {
  // Follows the sketch to its transform, an aligner, the plane of that and finally the face the
  // plane was taken from. The first face found is returned.
  if (!sketch || !sketch->GetTransform()) return {};
  for (const UloRef<QNxNode>& input : sketch->GetTransform()->Inputs()) {
    const UloRef<QNxPlaneAligner> aligner(input);
    const UloRef<QNxPlane> plane = aligner ? aligner->GetPlane() : UloRef<QNxPlane>();
    if (!plane) continue;
    for (const UloRef<QNxNode>& source : plane->Inputs()) {
      if (const UloRef<QNxFacePlaneId> face(source); face) return face;
    }
  }
  return {};
}

}  // namespace

// Null wires count as an empty set and succeed. The faces are added to what the list already
// holds.
HWxResult GetFacesBeside(QNxFeatureStep& step, const UloRef<QNxWireSet>& wires, std::vector<FaceBeside>& faces) {
  for (const UloRef<QNxWire>& wire : wires ? wires->GetWires() : std::vector<UloRef<QNxWire>>()) {
    if (const UloRef<QNxEdgeWire> edges(wire); edges) {
      for (const UloRef<QNxMatchedEntity>& entity : edges->GetEntities()) {
        QNxFeatureStep::Place place;
        HWX_TRY(step.Find(entity, place));
        AddBeside(place, faces);
      }
    } else if (const UloRef<QNxWire2d> drawn(wire); drawn) {
      const UloRef<QNxBrepId> face = FaceUnder(drawn->GetLoop()->GetSketch());
      QNxFeatureStep::Place place;
      // A sketch that lies on no face is no error; its wire simply adds nothing.
      if (face) HWX_TRY(step.Find(face, place));
      if (face) AddBeside(place, faces);
    }
  }
  return {};
}

// Answers from the links between nodes alone, without a step and without looking up any shape. One
// suitable wire is enough, and a wire of neither kind counts as none. Unlike in GetFacesBeside,
// wires must not be null.
bool HasFacesBeside(const UloRef<QNxWireSet>& wires) {
  return std::ranges::any_of(wires->GetWires(), [](const UloRef<QNxWire>& wire) {
    const UloRef<QNxWire2d> drawn(wire);
    return drawn ? !!FaceUnder(drawn->GetLoop()->GetSketch()) : !!UloRef<QNxEdgeWire>(wire);
  });
}
