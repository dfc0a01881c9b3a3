/*
 * Removes chosen faces from a body in one of three ways. Healing passes their names to
 * zox::RemoveFaces; otherwise zox::KeepFaces keeps the rest, after WholeLumps has widened the
 * choice if whole lumps were asked for. The choice of whole lumps wins over healing.
 */
#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "zo/cut/Pieces.h"
#include "zo/simplify/RemoveFaces.h"

using namespace QNxDeleteFaceState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeDeleteFace"};
constexpr uint32_t E_NoFaces = 0xE00D0150;

// Chooses whole lumps or voids by their faces: a face of a void stands for the void, any other one for all that hangs
// together with it.
std::vector<bool> WholeLumps(const zox::Topology& body, const std::vector<bool>& chosen) {
  std::vector<bool> gone(chosen.size());
  for (uint32_t face = 0; face < chosen.size(); ++face) {
    if (!chosen[face]) continue;
    // The first shell of a lump is its outside, and later ones are voids. If a lump has shells 4
    // to 6, a face of shell 4 selects all three, a face of shell 5 that shell alone. The single
    // fill relies on the faces of neighbouring shells being numbered without gaps.
    const uint32_t shell = body.Faces()[face].shell;
    const zox::IndexRange all = body.Lumps()[body.Shells()[shell].lump].shells;
    const zox::IndexRange shells = shell == all.first ? all : zox::IndexRange{shell, 1};
    const uint32_t first = body.Shells()[shells.first].faces.first;
    std::fill(gone.begin() + first, gone.begin() + body.Shells()[shells.End() - 1].faces.End(), true);
  }
  return gone;
}
}  // namespace

HWxResult ComputeDeleteFace(QNxFeatureStep& step) {
  QNxFeatureStep::Place place;
  HWX_TRY(step.Find(step.State<QNxFaceSet>(kFaces), place));
  if (!place.shape) return Fail(E_NoFaces, 35);
  // One flag per face of the shape, by index, so that WholeLumps and the filter for KeepFaces can
  // look a face up directly.
  std::vector<bool> gone(place.shape->Faces().size());
  for (const uint32_t face : place.entities) gone[face] = true;
  zox::TopologyPtr rest;
  if (step.IsTrue(kHeal) && !step.IsTrue(kWholeLumps)) {
    std::vector<zox::EntityName> faces;
    for (const uint32_t face : place.entities) faces.push_back(place.shape->Faces()[face].name);
    HWX_TRY(zox::RemoveFaces(step.Name(), *place.shape, faces, rest));
  } else {
    if (step.IsTrue(kWholeLumps)) gone = WholeLumps(*place.shape, gone);
    HWX_TRY(zox::KeepFaces(
        *place.shape, [&](uint32_t face) { return !gone[face]; }, rest));
  }
  step.Leave(place.body, rest);
  return {};
}
