/*
 * Moves an existing sketch to another plane or face, or turns its axis along an edge. Both
 * requests work on the aligner, a node among the inputs of the sketch's transform: the first puts
 * a new one in place of the old, the second sets the axis on the one that is there. Faces and
 * edges are held by name and are looked up in the part on execution.
 */
#include "yl/feature/SketchPlaceRequests.h"

#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxMatched.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/sketch/QNxWorkGeometry.h"
#include "yl/feature/PickList.h"

namespace {
constexpr HWxSource Fail{"yl\\SketchPlaceRequests"};
constexpr std::uint32_t kNoSketch = 0xE04BF271, kNoPlane = 0xE04BF270;

// At the present step
HWxResult Find(const UloRef<QNxPart>& part, _GeomId& id, ZOxENTITY& entity, UloRef<QNxBody>& body) {
  HWX_TRY(Picks::Find(part, id, {}, entity));
  // The callers need the body next to the entity to name it, so an entity without one fails.
  body = part->GetBody(entity);
  return body ? HWxResult() : Fail(kNoPlane, 31);
}

// Gives the first plane aligner among the inputs of the transform, or null. The transform itself
// must exist, which both callers check first.
UloRef<QNxPlaneAligner> AlignerOf(const UloRef<QNxPlanarSketch>& sketch) {
  for (const UloRef<QNxNode>& input : sketch->GetTransform()->Inputs()) {
    if (const UloRef<QNxPlaneAligner> aligner(input); aligner) return aligner;
  }
  return {};
}
}  // namespace

RQxReattachPartSketchRequest::RQxReattachPartSketchRequest(const UloRef<QNxPart>&, const UloRef<QNxBody>&,
                                                           const UloRef<QNxPlanarSketch>& sketch,
                                                           const UloRef<QNxPlane>& plane, const ZOxFACE& face, bool,
                                                           const UloRef<QNxNode>&, bool, bool, bool)
    : sketch_(sketch), plane_(plane), face_(zox::NameOf(face)) {}

void RQxReattachPartSketchRequest::Inputs(YLxLine& line) {
  line(L"Sketch", sketch_);
  line.IfAny(L"Plane", plane_);
  // Writing leaves the face out when there is a plane, as _Execute takes the plane first.
  if (!line.IsWriting() || !plane_) line.Later(L"Face", face_);
  face_.kind = static_cast<std::uint32_t>(zox::EntityKind::Face);  // a point alone doesn't tell
}

HWxResult RQxReattachPartSketchRequest::_Execute(GZxSceneDoc*) {
  const UloRef<QNxPart> part = QNxFormInWork::Of(sketch_);
  if (!part || !sketch_->GetTransform()) return Fail(kNoSketch, 57);
  const UloRef<QNxFragment> fragment = part->GetFragment();
  // Looked up before the new aligner is made, so that the two can't be mixed up.
  const UloRef<QNxPlaneAligner> before = AlignerOf(sketch_);
  if (plane_) {
    QNx::Make<QNxPlaneAligner>(fragment, plane_, sketch_->GetTransform());
  } else {
    ZOxENTITY face;
    UloRef<QNxBody> body;
    HWX_TRY(Find(part, face_, face, body));
    // This plane starts with default values. The face id gets it together with the face, and the
    // aligner then places the sketch by it.
    const auto onFace = QNx::Make<QNxPlane>(fragment, WrgPlane());
    QNx::Make<QNxFacePlaneId>(fragment, body, face, true, onFace, NamingVersion_LATEST());
    QNx::Make<QNxFaceAligner>(fragment, onFace, sketch_->GetTransform());
  }
  // The old aligner goes last: when the face isn't found, the request has returned above and the
  // sketch still has its former place.
  if (before) {
    sketch_->GetTransform()->StopDependingOn(before);
    QNxFeatureUtil::DeleteUnused(before);
  }
  sketch_->SetHealthy();
  return part->UpdateComponent(false, nullptr);
}

RQxEditCoordAxisReq::RQxEditCoordAxisReq(const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxBody>&,
                                         const ZOxEDGE& edge, bool, bool reversed, bool, int, const UloRef<QNxFeature>&,
                                         std::nullptr_t)
    : sketch_(sketch), edge_(zox::NameOf(edge)), reversed_(reversed) {}

void RQxEditCoordAxisReq::Inputs(YLxLine& line) {
  line(L"Sketch", sketch_);
  line(L"Edge", edge_);
  edge_.kind = static_cast<std::uint32_t>(zox::EntityKind::Edge);
  line(L"Reversed", reversed_);
}

HWxResult RQxEditCoordAxisReq::_Execute(GZxSceneDoc*) {
  const UloRef<QNxPart> part = QNxFormInWork::Of(sketch_);
  // No part, no transform and an aligner that isn't for a face all give null here and end in the
  // same error.
  const UloRef<QNxFaceAligner> aligner(part && sketch_->GetTransform() ? AlignerOf(sketch_) : nullptr);
  if (!aligner) return Fail(kNoSketch, 93);
  ZOxENTITY edge;
  UloRef<QNxBody> body;
  HWX_TRY(Find(part, edge_, edge, body));
  const auto along = QNx::Make<QNxMatchedEdge>(part->GetFragment());
  QNx::Make<QNxEdgeId>(part->GetFragment(), body, edge, along, 0u, nullptr, NamingVersion_LATEST());
  aligner->SetAxis(along, reversed_);
  return {};
}
