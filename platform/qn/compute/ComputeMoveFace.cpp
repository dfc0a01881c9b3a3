/*
 * Moves chosen faces of one body, either by a distance or by a transform, and leaves the changed
 * shape on that body. ComputeMoveFace finds the faces through the step, turns them into names, and
 * calls one of two kernel operations depending on which input is there.
 */
#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxWorkGeometry.h"
#include "qn/units/QNxReal.h"
#include "zo/faces/Blends.h"
#include "zo/faces/MoveFaces.h"

using namespace QNxMoveFaceState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeMoveFace"};
constexpr uint32_t E_NoFaces = 0xE00D0150, E_NoMove = 0xE00D0309;
}  // namespace

HWxResult ComputeMoveFace(QNxFeatureStep& step) {
  QNxFeatureStep::Place place;
  HWX_TRY(step.Find(step.State<QNxFaceSet>(kFaces), place));
  if (!place.shape) return Fail(E_NoFaces, 21);
  const auto distance = step.State<QNxReal>(kDistance);
  const auto transform = step.State<QNxTransform>(kTransform);
  zox::TopologyPtr moved;
  // The distance wins if both inputs are present. The transform is only looked at, and only
  // required, when there is no distance.
  if (distance) {
    std::vector<zox::FaceDistance> faces;
    for (const uint32_t face : place.entities) {
      // The place holds indexes into the shape's faces, while the operation takes names. All faces
      // get the same distance.
      faces.push_back({place.shape->Faces()[face].name, distance->GetValue()});
    }
    HWX_TRY(zox::OffsetBlendedFaces(step.Name(), *place.shape, faces, moved));
  } else {
    if (!transform) return Fail(E_NoMove, 33);
    std::vector<zox::EntityName> faces;
    for (const uint32_t face : place.entities) faces.push_back(place.shape->Faces()[face].name);
    HWX_TRY(zox::MoveFaces(step.Name(), *place.shape, faces, transform->GetTransform(), moved));
  }
  step.Leave(place.body, moved);
  return {};
}
