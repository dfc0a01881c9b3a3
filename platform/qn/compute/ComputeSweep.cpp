/*
 * Sweeps the outlines of a profile along one path, with at most one rail beside it, and leaves the
 * result as a sheet or a solid. The inputs are read from the state of the feature and checked
 * before anything is built, so a bad input returns an error without touching a body.
 */
#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "zo/sweep/Sweep.h"

using namespace QNxSweepState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeSweep"};
constexpr uint32_t E_NoProfile = 0xE00D0307, E_NoPath = 0xE00D0308;
}  // namespace

HWxResult ComputeSweep(QNxFeatureStep& step) {
  QNxFeatureStep::Outlines profile;
  std::vector<zox::TopologyPtr> path, rail;
  HWX_TRY(step.GetOutlines(kProfile, profile));
  HWX_TRY(step.GetWires(step.State<QNxWireSet>(kPath), path));
  HWX_TRY(step.GetWires(step.State<QNxWireSet>(kRail), rail));
  if (profile.wires.empty()) return Fail(E_NoProfile, 24);
  if (path.size() != 1 || rail.size() > 1) return Fail(E_NoPath, 25);
  zox::SweepForm form;
  form.isParallel = step.IsTrue(kParallel);
  form.taper = step.Value(kTaper);
  form.twist = step.Value(kTwist);
  // The rail is optional. Without one form.rail keeps its default, and the check above has already
  // refused a second.
  if (!rail.empty()) form.rail = rail.front();

  const bool isSheet = step.Choice(kOperation) == QNxOperationEnum::E_Surface;
  zox::TopologyPtr swept;
  HWX_TRY(
      zox::Sweep(step.Name(), profile, *path.front(), form, isSheet ? zox::ESweep::Sheet : zox::ESweep::Solid, swept));
  return LeaveSolidOrSheet(step, kOperation, kSheet, kBodies, swept, true);
}
