#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxGeometry3.h"
#include "zo/Measure.h"
#include "zo/ReplaceFace.h"
#include "zo/Sheets.h"
#include "zo/Stitch.h"
#include "zo/Thicken.h"

using namespace QNxReplaceFaceState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeReplaceFace"};
constexpr uint32_t E_NoBody = 0xE00D0110, E_NoSurface = 0xE00D01C0;

// Copies of the new faces, one sheet for each body that they are of.
HWxResult GetSheets(QNxFeatureStep& step, std::vector<zox::TopologyPtr>& sheets) {
  const UloRef<QNxFaceSet> faces = step.State<QNxFaceSet>(kNewFaces);
  if (!faces) return {};
  std::vector<QNxFeatureStep::Place> places;
  for (const UloRef<QNxFace>& face : faces->GetFaces()) {
    const UloRef<QNxBody> body = face->GetInputBody();
    auto place = std::ranges::find(places, body, &QNxFeatureStep::Place::body);
    if (place == places.end()) place = places.emplace(place);
    HWX_TRY(step.Find(face, *place));
  }
  for (const QNxFeatureStep::Place& place : places) {
    std::vector<zox::FaceDistance> inPlace;
    for (const uint32_t face : place.entities) inPlace.push_back({place.shape->Faces()[face].id, 0});
    sheets.emplace_back();
    HWX_TRY(zox::Thicken(step.Id(), *place.shape, inPlace, zox::EThick::Sheet, sheets.back()));
  }
  return {};
}

// The new faces together are one surface, a plane is another one.
HWxResult GetSurface(QNxFeatureStep& step, const zox::Topology& blank, zox::TopologyPtr& surface) {
  std::vector<zox::TopologyPtr> sheets;
  HWX_TRY(GetSheets(step, sheets));
  const UloRef<QNxPlaneSet> planeSet = step.State<QNxPlaneSet>(kNewPlanes);
  const std::vector<UloRef<QNxPlane>> planes = planeSet ? planeSet->GetPlanes() : std::vector<UloRef<QNxPlane>>();
  if (planes.size() + !sheets.empty() != 1) return Fail(E_NoSurface, 50);
  if (!planes.empty()) {
    const WrgPlane& plane = planes.front()->GetPlane();
    return zox::PlaneSheet(step.Id(), plane.pointOnPlane(), plane.normal(), zox::BoxOf(blank), surface);
  }
  surface = sheets.front();
  constexpr double kTouching = 1e-5;
  return sheets.size() == 1 ? HWxResult() : zox::Stitch(step.Id(), sheets, kTouching, true, surface);
}
}  // namespace

HWxResult ComputeReplaceFace(QNxFeatureStep& step) {
  const UloRef<QNxMatchedBody> matched = step.State<QNxMatchedBody>(kBlank);
  const UloRef<QNxBody> blank = matched ? matched->GetBody() : nullptr;
  const zox::TopologyPtr before = step.Before(blank);
  if (!before) return Fail(E_NoBody, 66);
  QNxFeatureStep::Place old;
  HWX_TRY(step.Find(step.State<QNxFaceSet>(kExistingFaces), old));
  if (old.body != blank) return Fail(E_NoSurface, 69);

  zox::TopologyPtr surface, replaced = before;
  HWX_TRY(GetSurface(step, *before, surface));
  for (const uint32_t face : old.entities) {
    HWX_TRY(zox::ReplaceFace(step.Id(), *replaced, before->Faces()[face].id, *surface, replaced));
  }
  step.Leave(blank, replaced);
  return {};
}
