/*
 * Hollows each chosen body into walls, leaving some faces open and giving others a thickness of
 * their own. FindFaces sorts both sets of faces by body, and each body then takes its share out
 * with Take. Whatever remains at the end belongs to a body that wasn't chosen, and fails the step.
 */
#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/FaceOffsets.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "zo/faces/HollowRounded.h"

using namespace QNxShellState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeShell"};
constexpr uint32_t E_NoBody = 0xE00D0110, E_OtherBody = 0xE00D0140, E_NoThickness = 0xE00D0141, E_AllOpen = 0xE00D0143;

// Extracting removes the entry, which the final check relies on. A body without an entry gets an
// empty list.
std::vector<zox::FaceDistance> Take(FaceOffsets& faces, const UloRef<QNxBody>& body, const zox::Topology& shape) {
  const auto node = faces.extract(body);
  return node ? InBody(shape, std::move(node.mapped())) : std::vector<zox::FaceDistance>();
}
}  // namespace

HWxResult ComputeShell(QNxFeatureStep& step) {
  const std::vector<UloRef<QNxBody>> bodies = step.Bodies(kBodies);
  if (bodies.empty()) return Fail(E_NoBody, 26);
  const double thickness = step.Value(kThickness);
  if (!(thickness > 0)) return Fail(E_NoThickness, 28);

  FaceOffsets removed, own;
  // The distance 0 only fills the field, as open faces are used by name alone.
  HWX_TRY(FindFaces(step, step.State<QNxFaceSet>(kRemoved), 0, removed));
  HWX_TRY(FindFaces(step, step.State<QNxThicknessOverrideSet>(kOwn), own));
  for (const UloRef<QNxBody>& body : bodies) {
    const zox::TopologyPtr before = step.Before(body);
    if (!before) return Fail(E_NoBody, 37);
    std::vector<zox::EntityName> open;
    for (const zox::FaceDistance& face : Take(removed, body, *before)) open.push_back(face.face);
    const auto isOpen = [&](const zox::Face& face) { return std::ranges::find(open, face.name) != open.end(); };
    // With all faces open there would be no wall left.
    if (std::ranges::all_of(before->Faces(), isOpen)) return Fail(E_AllOpen, 41);
    // A face that stands in two sets has the wall of the first, where the dialog shows it.
    std::vector<zox::FaceDistance> distances;
    for (const zox::FaceDistance& face : Take(own, body, *before)) {
      if (!(face.distance > 0)) return Fail(E_NoThickness, 42);
      // If a face comes with 2 and then with 5, the 2 stays.
      if (std::ranges::find(distances, face.face, &zox::FaceDistance::face) == distances.end())
        distances.push_back(face);
    }
    zox::TopologyPtr walls;
    HWX_TRY(zox::HollowRounded(step.Name(), *before, open, thickness, distances,
                               static_cast<zox::EWallSide>(step.Choice(kSide)), walls));
    step.Leave(body, walls);
  }
  // Can be decided only now, after each body has taken its entries.
  return removed.empty() && own.empty() ? HWxResult() : Fail(E_OtherBody, 49);
}
