/*
 * Turns a closed or open set of profile outlines about an axis and passes the shape to LeaveSolid,
 * which gets the chosen operation and the bodies concerned.
 */
#include <numbers>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "zo/sweep/Profiles.h"

using namespace QNxExtrusionState;
using namespace QNxRevolutionState;

static constexpr HWxSource Fail{"qn\\compute\\ComputeRevolution"};
static constexpr uint32_t E_NoProfile = 0xE00D0125, E_NoAngle = 0xE00D0126;

HWxResult ComputeRevolution(QNxFeatureStep& step) {
  QNxFeatureStep::Outlines outlines;
  HWX_TRY(step.GetOutlines(kProfile, outlines));
  const UloRef<QNxLine3> axis = step.State<QNxLine3>(kAxis);
  if (outlines.wires.empty() || !axis) return Fail(E_NoProfile, 20);
  const UloRef<QNxReal> angle = step.State<QNxReal>(kAngle);
  // Angles are in radians. The small margin lets a full turn pass that rounding has made slightly
  // larger than 2 pi.
  constexpr double kMost = 2 * std::numbers::pi + 1e-6;
  // The negated test refuses NaN along with zero and negative angles.
  if (!angle || !(angle->GetValue() > 0 && angle->GetValue() < kMost)) return Fail(E_NoAngle, 22);
  const UloRef<QNxBool> reverse = step.State<QNxBool>(kReverse);
  // The stored angle is positive and the sign carries the direction: a quarter turn reversed goes
  // on as -pi/2.
  const double turn = reverse && reverse->GetValue() ? -angle->GetValue() : angle->GetValue();
  zox::TopologyPtr made;
  HWX_TRY(zox::Revolve(step.Name(), outlines, axis->GetLine3().startPoint(), axis->GetDirection(), turn, made,
                       step.Feature()->CountsInputs()));
  return LeaveSolid(step, step.Choice(kOperation), step.State<QNxBody>(kNewBody), step.State<QNxBodyStateSet>(kBodies),
                    made);
}
