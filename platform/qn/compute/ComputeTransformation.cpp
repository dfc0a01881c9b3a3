/*
 * Combines the transforms of a feature into one matrix and applies it to each of its bodies.
 * MoveBy gives the same matrix to callers that have just the feature, without a step. Directions
 * are checked before the matrix is used, so a transform whose source is gone fails instead of
 * moving a body wrongly.
 */
#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxGeometry3.h"
#include "zo/cut/Stretch.h"

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeTransformation"};
constexpr uint32_t E_NoBody = 0xE00D0172, E_NoDirection = 0xE00D0220;

// Whether the edge or face that gave a direction is gone, or what places an axis can't be computed.
bool LacksDirection(const UloRef<QNxNode>& node) {
  // The search goes down through the inputs but stops at features and bodies, whose own state says
  // nothing about a lost direction.
  if (!node || UloRef<QNxFeature>(node) || UloRef<QNxBody>(node)) return false;
  return node->IsSick() || node->IsComatose() || std::ranges::any_of(node->Inputs(), LacksDirection);
}

std::vector<UloRef<QNxTransform>> MovesOf(const UloRef<QNxFeature>& feature) {
  const auto moves = feature->State<QNxTransformSet>(QNxTransformationState::kTransforms);
  return moves ? moves->GetTransforms() : std::vector<UloRef<QNxTransform>>();
}
}  // namespace

WrgMatrix3d MoveBy(const UloRef<QNxFeature>& transformation) {
  WrgMatrix3d all;
  // Each further transform is multiplied on from the left and so acts after those before it: A
  // followed by B gives B * A.
  for (const UloRef<QNxTransform>& move : MovesOf(transformation)) all.preMultBy(move->GetTransform());
  return all;
}

// Moves bodies by one transform after the other.
HWxResult ComputeTransformation(QNxFeatureStep& step) {
  const std::vector<UloRef<QNxTransform>> moves = MovesOf(step.Feature());
  if (std::ranges::any_of(moves, LacksDirection)) return Fail(E_NoDirection, 27);
  const WrgMatrix3d all = MoveBy(step.Feature());
  const std::vector<UloRef<QNxBody>> bodies = step.Bodies(QNxTransformationState::kBodies);
  if (bodies.empty()) return Fail(E_NoBody, 23);
  for (const UloRef<QNxBody>& body : bodies) {
    const zox::TopologyPtr before = step.Before(body);
    if (!before) return Fail(E_NoBody, 26);
    zox::TopologyPtr moved;
    HWX_TRY(zox::Stretch(*before, all, moved));
    step.Leave(body, moved);
  }
  return {};
}
