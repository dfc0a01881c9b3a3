/*
 * Replaces chosen faces of one body with surfaces made from other faces and from planes.
 * GetSurfaces builds the candidates, ShareOut assigns them to the faces by distance, and
 * PutInPlace carries out the replacement. When fillets are to be kept, they are taken off before
 * the distances are measured and put back after the replacement. The steps pass shapes along by
 * value of their result, and the body receives its new shape only after the last of them has
 * succeeded.
 */
#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxValueState.h"
#include "zo/body/KernelCall.h"
#include "zo/body/Measure.h"
#include "zo/cut/Sheets.h"
#include "zo/faces/Blends.h"
#include "zo/faces/ReplaceFace.h"
#include "zo/offset/Thicken.h"
#include "zo/surface/Stitch.h"

using namespace QNxReplaceFaceState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeReplaceFace"};
constexpr uint32_t E_NoBody = 0xE00D0110, E_NoSurface = 0xE00D01C0;

// Copies the new faces, as one sheet for each body that they are of.
HWxResult GetSheets(QNxFeatureStep& step, std::vector<zox::TopologyPtr>& sheets) {
  const UloRef<QNxFaceSet> faces = step.State<QNxFaceSet>(kNewFaces);
  if (!faces) return {};
  // One entry for each body, since a sheet is copied from a single shape.
  std::vector<QNxFeatureStep::Place> places;
  for (const UloRef<QNxFace>& face : faces->GetFaces()) {
    const UloRef<QNxBody> body = face->GetInputBody();
    auto place = std::ranges::find(places, body, &QNxFeatureStep::Place::body);
    // A body that is met for the first time gets an empty entry at the end, which Find then fills
    // with the face.
    if (place == places.end()) place = places.emplace(place);
    HWX_TRY(step.Find(face, *place));
  }
  for (const QNxFeatureStep::Place& place : places) {
    std::vector<zox::FaceDistance> inPlace;
    // A distance of 0 makes the sheet lie exactly on the face it is copied from.
    for (const zox::EntityName face : place.names) inPlace.push_back({face, 0});
    sheets.emplace_back();
    HWX_TRY(zox::Thicken(step.Name(), *place.shape, inPlace, zox::EThick::Sheet, sheets.back()));
  }
  return {};
}

// Finds the surfaces: new faces that hang together are one, each plane is another one.
HWxResult GetSurfaces(QNxFeatureStep& step, const zox::Topology& blank, std::vector<zox::TopologyPtr>& surfaces) {
  std::vector<zox::TopologyPtr> sheets;
  HWX_TRY(GetSheets(step, sheets));
  zox::TopologyPtr sheet = sheets.empty() ? nullptr : sheets.front();
  constexpr double kTouching = 1e-5;
  // Stitching comes before parting so that faces of different bodies that touch count as one
  // surface. A single sheet has nothing to be stitched to and goes straight on.
  if (sheets.size() > 1) HWX_TRY(zox::Stitch(step.Name(), sheets, kTouching, true, sheet));
  if (sheet) HWX_TRY(zox::PartSheets(step.Name(), *sheet, surfaces));
  const UloRef<QNxPlaneSet> planeSet = step.State<QNxPlaneSet>(kNewPlanes);
  const std::vector<UloRef<QNxPlane>> planes = planeSet ? planeSet->GetPlanes() : std::vector<UloRef<QNxPlane>>();
  for (size_t i = 0; i < planes.size(); ++i) {
    const WrgPlane& plane = planes[i]->GetPlane();
    // The first plane is offered the step's own name and each later one a name mixed with its
    // index, so that two planes of one step do not start from the same name.
    const zox::FeatureName name = step.NameFor(planes[i], i == 0 ? step.Name() : zox::Mix(step.Name(), i));
    // The box of the body tells how large a piece of the endless plane is needed.
    HWX_TRY(zox::PlaneSheet(name, plane.pointOnPlane(), plane.normal(), zox::BoxOf(blank), surfaces.emplace_back()));
  }
  return surfaces.empty() ? Fail(E_NoSurface, 50) : HWxResult();
}

// Gives each face the surface that is nearest to it, and those that are nearest to none but have it next to them.
HWxResult ShareOut(const zox::Topology& blank, const std::vector<zox::EntityName>& faces,
                   const std::vector<zox::TopologyPtr>& surfaces, std::vector<std::vector<zox::TopologyPtr>>& shares) {
  // Expects at least one surface, which GetSurfaces guarantees by failing on none. Afterwards
  // shares[i] holds the surfaces for faces[i], with its nearest one first.
  const size_t count = surfaces.size();
  // Rows are faces and columns are surfaces. They are kept because the second pass reads them by
  // column.
  std::vector<std::vector<double>> distances(faces.size());
  // A negative distance means that the surface can't serve the face, so it sorts behind all
  // others: of -1 and 3, 3 is the nearer. The smallest is thus negative only if all are.
  const auto nearer = [](double a, double b) { return a >= 0 && (b < 0 || a < b); };
  std::vector<bool> isTaken(count);
  shares.assign(faces.size(), {});
  for (size_t i = 0; i < faces.size(); ++i) {
    for (const auto& surface : surfaces) distances[i].push_back(zox::DistanceOver(blank, faces[i], *surface));
    const size_t nearest = std::ranges::min_element(distances[i], nearer) - distances[i].begin();
    if (distances[i][nearest] < 0) return Fail(E_NoSurface, 76);
    shares[i].push_back(surfaces[nearest]);
    // Several faces may take the same surface, which is how one plane comes to replace all of
    // them.
    isTaken[nearest] = true;
  }
  // Second pass, for surfaces that no face chose. If face A has distances 1, 4, 2 and face B has
  // 5, 1, 3, A takes the first surface and B the second. The third then goes to A, as 2 is less
  // than 3.
  for (size_t j = 0; j < count; ++j) {
    if (isTaken[j]) continue;
    const auto nearest = std::ranges::min_element(distances, nearer, [j](const auto& row) { return row[j]; });
    if ((*nearest)[j] < 0) return Fail(E_NoSurface, 75);
    shares[nearest - distances.begin()].push_back(surfaces[j]);
  }
  return {};
}

// Replaces one face after the other. Faces side by side may be in each other's way: one plane can take the place of all
// at once.
HWxResult PutInPlace(zox::FeatureName feature, const std::vector<zox::EntityName>& faces,
                     const std::vector<std::vector<zox::TopologyPtr>>& shares, zox::TopologyPtr& body) {
  // Works on a copy of the pointer, so that a failure leaves the caller's body as it was.
  zox::TopologyPtr replaced = body;
  const auto oneByOne = [&]() -> HWxResult {
    for (size_t i = 0; i < faces.size(); ++i) {
      HWX_TRY(zox::ReplaceFace(feature, *replaced, faces[i], shares[i], replaced));
    }
    return {};
  };
  // True if each face has exactly one surface and it is the same for all of them, the only case
  // that ReplaceTogether can be given.
  const auto isShared = [&](const auto& share) { return share.size() == 1 && share == shares.front(); };
  if (faces.size() < 2 || !std::ranges::all_of(shares, isShared)) {
    HWX_TRY(oneByOne());
  } else if (!zox::Attempt(oneByOne)) {
    // Starts again from the untouched body, because the failed attempt may already have replaced
    // some of the faces.
    HWX_TRY(zox::ReplaceTogether(feature, *body, faces, shares.front().front(), replaced));
  }
  body = replaced;
  return {};
}
}  // namespace

HWxResult ComputeReplaceFace(QNxFeatureStep& step) {
  const UloRef<QNxMatchedBody> matched = step.State<QNxMatchedBody>(kBlank);
  const UloRef<QNxBody> blank = matched ? matched->GetBody() : nullptr;
  const zox::TopologyPtr before = step.Before(blank);
  if (!before) return Fail(E_NoBody, 66);
  QNxFeatureStep::Place old;
  HWX_TRY(step.Find(step.State<QNxFaceSet>(kExistingFaces), old));
  // The faces must belong to the body that is to be changed, as their indices are looked up in its
  // shape below.
  if (old.body != blank) return Fail(E_NoSurface, 69);

  std::vector<zox::EntityName> faces;
  // Names are kept instead of indices, since the faces are looked up again in shapes that later
  // steps have changed.
  for (const uint32_t face : old.entities) faces.push_back(before->Faces()[face].name);
  std::vector<zox::TopologyPtr> surfaces;
  HWX_TRY(GetSurfaces(step, *before, surfaces));

  // Fillets beside the faces step aside, and are made anew between the new ones.
  const UloRef<QNxBool> blends = step.State<QNxBool>(kAutoBlend);
  zox::TopologyPtr replaced = before;
  std::vector<zox::Blend> aside;
  if (blends && blends->GetValue()) HWX_TRY(zox::TakeBlendsAway(step.Name(), *before, faces, replaced, aside));
  std::vector<std::vector<zox::TopologyPtr>> shares;
  // Measured on the shape without the fillets, the same one in which the faces are then replaced.
  HWX_TRY(ShareOut(*replaced, faces, surfaces, shares));
  HWX_TRY(PutInPlace(step.Name(), faces, shares, replaced));
  if (!aside.empty()) HWX_TRY(zox::BlendAgain(step.Name(), *replaced, aside, replaced));
  step.Leave(blank, replaced);
  return {};
}
