/*
 * Lengthens sheet bodies at chosen edges, either by a distance or up to a plane or face. The edges
 * are grouped by body; for an extension up to a goal, GetGoal builds a sheet to stop at for each
 * body in turn, as its size depends on that body's box. zox::ExtendSurface does the work, and the
 * new shape is left in the step.
 */
#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxEnum.h"
#include "zo/body/KernelCall.h"
#include "zo/body/Measure.h"
#include "zo/cut/Sheets.h"
#include "zo/cut/WholeSurface.h"
#include "zo/surface/ExtendSurface.h"

using namespace QNxExtendState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeExtend"};
constexpr uint32_t E_NoEdges = 0xE00D01E0, E_NoGoal = 0xE00D01E1, E_NotReached = 0xE00D01E2, E_NotFree = 0xE00D01E3,
                   E_BadDistance = 0xE00D01E4, E_Crosses = 0xE00D01E5;

// A box in which the surface may meet a slanted one, far away
BBox FarAround(const BBox& box, const WrgPoint3d& goal) {
  BBox wide = box;
  wide.AddPoint(goal);
  // Grows the body's box by 20 times the diagonal of the box that also holds the goal. If that
  // diagonal is 10, the box gains 200, room enough to meet a goal at a shallow slant.
  return box.GrownBy(20 * (wide.Max() - wide.Min()).length());
}

// Finds where a body ends: a plane or the surface of a face.
HWxResult GetGoal(QNxFeatureStep& step, const zox::Topology& body, zox::TopologyPtr& goal) {
  const BBox box = zox::BoxOf(body);
  // A plane takes precedence; the face is looked at when there is none.
  if (const auto plane = step.State<QNxPlane>(kToPlane)) {
    const WrgPlane& at = plane->GetPlane();
    return zox::PlaneSheet(step.Name(), at.pointOnPlane(), at.normal(), FarAround(box, at.pointOnPlane()), goal);
  }
  QNxFeatureStep::Place place;
  const auto face = step.State<QNxFace>(kToFace);
  if (!face) return Fail(E_NoGoal, 52);
  HWX_TRY(step.Find(face, place));
  HWX_TRY(zox::FaceSheet(step.Name(), *place.shape, place.entities.front(), goal));
  if (!step.IsTrue(kExtendsTermination)) return {};
  const bool isFlat = goal->Faces().front().kind == zox::SurfaceKind::Plane;
  // A flat face can be widened far out, whereas a curved one is extended over the boxes of the
  // body and the face only.
  BBox around = isFlat ? FarAround(box, zox::BoxOf(*goal).Min()) : box;
  around.AddBox(zox::BoxOf(*goal));
  // Holds the face's sheet as the input while goal receives the output. The attempt may fail
  // without failing the step, and the goal is then the face within its own edges.
  const zox::TopologyPtr own = goal;
  zox::Attempt([&] { return zox::WholeSurface(step.Name(), *own, around, box.Min(), goal); });  // or it stays as it is
  return {};
}
}  // namespace

HWxResult ComputeExtend(QNxFeatureStep& step) {
  std::vector<QNxFeatureStep::Place> places;
  HWX_TRY(step.FindByBody(step.State<QNxEdgeSet>(kEdges), places));
  if (places.empty()) return Fail(E_NoEdges, 42);
  const bool isUpTo = step.Choice(kTermination) == QNxTerminationEnum::E_ToSurface;
  zox::Extension extension;
  // Every choice except stretching follows the neighbouring edges.
  extension.followsEdges = step.Choice(kExtension) != QNxEdgeExtensionEnum::E_Stretch;
  if (!isUpTo) {
    extension.distance = step.Value(kDistance);
    if (!(extension.distance > 0)) return Fail(E_BadDistance, 76);
  }
  for (const QNxFeatureStep::Place& place : places) {
    if (isUpTo) HWX_TRY(GetGoal(step, *place.shape, extension.goal));
    std::vector<zox::EntityName> edges;
    for (const uint32_t edge : place.entities) edges.push_back(place.shape->Edges()[edge].name);
    zox::TopologyPtr extended;
    const HWxResult done = zox::ExtendSurface(step.Name(), *place.shape, edges, extension, extended);
    // These three outcomes must be translated before the HWX_TRY below, which would return them
    // under their general codes: the goal is not reached, an edge is not free, or the extended
    // surface crosses itself.
    if (done.Code() == zox::E_NoEffect) return Fail(E_NotReached, 96);
    if (done.Code() == zox::E_BadInput) return Fail(E_NotFree, 97);
    if (done.Code() == zox::E_InvalidResult) return Fail(E_Crosses, 98);
    HWX_TRY(done);
    step.Leave(place.body, extended);
  }
  return {};
}
