/*
 * Gives faces a thickness by signed distances: as a separate sheet, as a solid that is joined or
 * cut, or by moving the faces of the body itself. FindAll gathers the faces by body, and a surface
 * result is finished early. Where the only target is also the only source, ResizeFillets and then
 * MoveFaces are tried; each returns success with a null result when it doesn't apply. What remains
 * goes through ThickenAll and is then combined with the target bodies.
 */
#include <algorithm>
#include <cmath>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/FaceOffsets.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "zo/cut/Pieces.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Reblend.h"
#include "zo/faces/Blends.h"
#include "zo/offset/LiftFaces.h"
#include "zo/offset/Thicken.h"

using namespace QNxThickenState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeThicken"};
constexpr uint32_t E_NoBody = 0xE00D0110, E_NoFaces = 0xE00D0142, E_SeveralBodies = 0xE00D0151;

// Faces come from one of two places. Without kIsSurface they are the picked faces, with the
// distances of their overrides; with it they are all faces of one surface body, under a single
// offset.
HWxResult FindAll(QNxFeatureStep& step, FaceOffsets& found) {
  if (!step.IsTrue(kIsSurface)) return FindFaces(step, step.State<QNxThicknessOverrideSet>(kFaces), found);
  const UloRef<QNxBody> surface = step.State<QNxBody>(kSurface);
  const zox::TopologyPtr shape = step.Before(surface);
  const UloRef<QNxReal> offset = step.State<QNxReal>(kOffset);
  if (!shape || !offset) return Fail(E_NoFaces, 32);
  for (const zox::Face& face : shape->Faces()) found[surface].push_back({face.name, offset->GetValue()});
  return {};
}

// Thickens faces of several bodies, each body by itself.
HWxResult ThickenAll(QNxFeatureStep& step, const FaceOffsets& found, zox::EThick way, zox::TopologyPtr& made) {
  std::vector<zox::TopologyPtr> parts;
  for (const auto& [body, faces] : found) {
    // The new slot in parts is handed over as the output. The reference is used during this call
    // alone, so the vector may move its elements when it grows later.
    HWX_TRY(zox::Thicken(step.Name(), *step.Before(body), faces, way, parts.emplace_back()));
  }
  // One part needs no putting together. Several are collected first and then united where their
  // lumps meet.
  if (parts.size() == 1) {
    made = parts.front();
    return {};
  }
  HWX_TRY(zox::PutTogether(step.Name(), parts, made));
  return zox::UniteMeetingLumps(step.Name(), made);
}

// A direct edit gives fillets another radius, as if their faces moved like those of other cylinders. Null when there
// are other faces among them.
HWxResult ResizeFillets(const QNxFeatureStep& step, const zox::TopologyPtr& solid,
                        const std::vector<zox::FaceDistance>& faces, zox::TopologyPtr& resized) {
  // The presence of kValueType marks a direct edit; its value is not read here.
  if (!step.State<QNxInt>(kValueType)) return {};
  const ZOxBODY body = zox::make_body(solid);
  std::vector<zox::BlendRadius> fillets;
  for (const auto& [name, distance] : faces) {
    double radius = 0;
    zox::EReblend_Convexity way{};
    const ZOxFACE face(ZOxENTITY::Named(body, zox::EntityKind::Face, name));
    // One face that is no fillet ends the attempt for all. The result is still null and no error
    // is returned, so the caller goes on to MoveFaces.
    if (!zox::IsReblendFaceForRadius(face, radius, way)) return {};
    // Moving a convex fillet outwards makes it larger, a concave one smaller. With radius 3 and
    // distance 1 the new radius is 4 or 2.
    fillets.push_back({name, way == zox::E_ReblendConvex ? radius + distance : radius - distance});
  }
  return zox::ResizeBlends(step.Name(), *solid, fillets, resized);
}

// Moves the faces of a solid, as a direct edit does, or where the fillets that run into them are to follow: what is
// joined to the solid, or cut from it, would leave a step beside these. Null when it is not so.
HWxResult MoveFaces(QNxFeatureStep& step, int operation, const zox::Topology& solid,
                    std::vector<zox::FaceDistance> faces, zox::TopologyPtr& moved) {
  const bool cuts = operation == QNxOperationEnum::E_Cut;
  if (!solid.IsSolid() || (!cuts && operation != QNxOperationEnum::E_Join)) return {};
  // A direct edit that joins goes ahead at once, without the tests for sign and neighbouring
  // fillets below.
  if (step.State<QNxInt>(kValueType) && !cuts) {
    return zox::OffsetBlendedFaces(step.Name(), solid, faces, moved, step.Feature()->CountsInputs());
  }
  if (!step.IsTrue(kBlend) && !step.IsTrue(kBlendAgain)) return {};
  std::vector<zox::EntityName> names;
  for (zox::FaceDistance& face : faces) {
    names.push_back(face.face);
    // Half of the thickness goes to each side, and only the half that the operation can use
    // counts: a distance of 4 becomes 2 for a join and -2 for a cut.
    if (step.IsTrue(kBothWays)) face.distance = std::abs(face.distance) * (cuts ? -0.5 : 0.5);
    // A join needs outward distances and a cut inward ones. A single face with the wrong sign or
    // with zero gives up the move for all of them.
    if (cuts ? face.distance >= 0 : face.distance <= 0) return {};  // changes nothing there
  }
  if (!zox::HasBlendsBeside(solid, names)) return {};
  return zox::OffsetBlendedFaces(step.Name(), solid, faces, moved, step.Feature()->CountsInputs());
}
}  // namespace

HWxResult ComputeThicken(QNxFeatureStep& step) {
  FaceOffsets found;
  HWX_TRY(FindAll(step, found));
  if (found.empty()) return Fail(E_NoFaces, 41);
  // The signs are turned before anything reads them, so every branch below sees the final
  // distances.
  if (step.IsTrue(kBackwards)) {
    for (auto& [_, own] : found) {
      for (zox::FaceDistance& face : own) face.distance = -face.distance;
    }
  }
  // The map has no fixed order, so the first entry can stand for the whole only when there is just
  // one. The lifting branch and the moving branch both make sure of that before they use faces.
  const auto& [source, faces] = *found.begin();
  const zox::TopologyPtr shape = step.Before(source);
  zox::TopologyPtr made;
  const int operation = step.Choice(kOperation);
  if (operation == QNxOperationEnum::E_Surface) {
    const bool lifts = step.IsTrue(kUpright);
    if (lifts && found.size() > 1) return Fail(E_SeveralBodies, 60);
    HWX_TRY(lifts ? zox::LiftFaces(step.Name(), *shape, faces, made)
                  : ThickenAll(step, found, zox::EThick::Sheet, made));
    step.Leave(step.State<QNxBody>(lifts ? kSheet : kNewSheet), made);
    return {};
  }
  const std::vector<UloRef<QNxBody>> bodies = step.Bodies(kBodies);
  if (bodies.empty()) return Fail(E_NoBody, 61);
  if (bodies == std::vector{source} && found.size() == 1) {
    const std::vector<zox::FaceDistance> own = InBody(*shape, faces);
    HWX_TRY(ResizeFillets(step, shape, own, made));
    // Tried only when no fillets were resized, as both write to made.
    if (!made) HWX_TRY(MoveFaces(step, operation, *shape, own, made));
    if (made) {
      step.Leave(source, made);
      return {};
    }
  }
  const bool isOfOwn = bodies == std::vector{source} && shape->IsSolid();
  // Both ways goes before the rest. Flush is for faces of the very solid that is the only target;
  // other targets get a solid of its own kind to combine with.
  const zox::EThick way = step.IsTrue(kBothWays) ? zox::EThick::Centred
                          : isOfOwn              ? zox::EThick::Flush
                                                 : zox::EThick::Solid;
  HWX_TRY(ThickenAll(step, found, way, made));
  // A solid that lost faces is a sheet; thickened it is a solid again.
  const zox::TopologyPtr before = step.Before(bodies.front());
  // A source that is a sheet is replaced by the thickened solid outright. It is not joined to or
  // cut by it, so kOperation plays no part in how the result is left.
  const bool becomesSolid = bodies.front() == source && !before->IsSolid();
  if (!becomesSolid) return LeaveSolidOrSheet(step, kOperation, kNewSheet, kBodies, made);
  step.Leave(bodies.front(), made);
  return {};
}
