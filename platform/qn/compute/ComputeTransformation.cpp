#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxGeometry3.h"
#include "zo/Operations.h"

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeTransformation"};
constexpr uint32_t E_NoBody = 0xE00D0172;
}  // namespace

// Moves its bodies by one transform after the other.
HWxResult ComputeTransformation(QNxFeatureStep& step) {
  WrgMatrix3d all;
  const auto moves = step.State<QNxTransformSet>(QNxTransformationState::kTransforms);
  for (const auto& move : moves ? moves->GetTransforms() : std::vector<UloRef<QNxTransform>>()) {
    all.preMultBy(move->GetTransform());
  }
  const std::vector<UloRef<QNxBody>> bodies = step.Bodies(QNxTransformationState::kBodies);
  if (bodies.empty()) return Fail(E_NoBody, 23);
  for (const UloRef<QNxBody>& body : bodies) {
    const zox::TopologyPtr before = step.Before(body);
    if (!before) return Fail(E_NoBody, 26);
    zox::TopologyPtr moved;
    HWX_TRY(zox::Transform(*before, all, moved));
    step.Leave(body, moved);
  }
  return {};
}
