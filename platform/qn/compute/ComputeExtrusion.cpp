/*
 * Sweeps a profile along its normal into a solid and hands that on with the chosen operation.
 * MakeTool reads the inputs from the step's states, checks them and makes the shape, and
 * ComputeExtrusion passes the shape to LeaveSolid with the new body and the set of existing ones.
 * An input that fails ends the work before LeaveSolid is reached.
 */
#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "zo/body/Reach.h"
#include "zo/sweep/Profiles.h"

using namespace QNxExtrusionState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeExtrusion"};
constexpr uint32_t E_NoProfile = 0xE00D0122, E_NoDistance = 0xE00D0123;

HWxResult MakeTool(QNxFeatureStep& step, zox::TopologyPtr& tool) {
  const UloRef<QNxWireSet> profile = step.State<QNxWireSet>(kProfile);
  const UloRef<QNxVector3> normal = step.State<QNxVector3>(kNormal);
  if (!profile || profile->IsNull() || !normal) return Fail(E_NoProfile, 27);
  const UloRef<QNxReal> distance = step.State<QNxReal>(kDistance), taper = step.State<QNxReal>(kTaper);
  if (!distance || !zox::IsLength(distance->GetValue())) return Fail(E_NoDistance, 29);

  QNxFeatureStep::Outlines outlines;
  HWX_TRY(step.GetOutlines(kProfile, outlines));
  const UloRef<QNxBool> reverse = step.State<QNxBool>(kReverse);
  // The direction goes into the sign: a distance of 5 with kReverse set sweeps by -5 times the
  // normal. A missing kReverse counts as forward.
  const double along = reverse && reverse->GetValue() ? -distance->GetValue() : distance->GetValue();
  return zox::Extrude(step.Name(), outlines, normal->GetVector() * along, taper ? taper->GetValue() : 0, tool);
}
}  // namespace

HWxResult ComputeExtrusion(QNxFeatureStep& step) {
  zox::TopologyPtr made;
  HWX_TRY(MakeTool(step, made));
  return LeaveSolid(step, step.Choice(kOperation), step.State<QNxBody>(kNewBody), step.State<QNxBodyStateSet>(kBodies),
                    made);
}
