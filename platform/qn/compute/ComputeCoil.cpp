/*
 * Sweeps a profile along a helix or a flat spiral about an axis line. GetPath works out pitch,
 * turns and end conditions; the entry point adds the axis, its direction and the handedness, and
 * has zox::Coil make a solid or, for a surface operation, a sheet. LeaveSolidOrSheet then applies
 * the result to the bodies, with the check for faults switched on.
 */
#include <numbers>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxEnum.h"
#include "zo/sweep/Coil.h"

using namespace QNxCoilState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeCoil"};
constexpr uint32_t E_NoProfile = 0xE00D0190, E_NoSize = 0xE00D0191;

// Reads the path of the coil. Two of pitch, height and revolutions are given, and the ends rise less than the rest.
HWxResult GetPath(QNxFeatureStep& step, zox::CoilPath& path) {
  const int type = step.Choice(kType);
  path.isSpiral = type == QNxCoilTypeEnum::E_Spiral;
  if (!path.isSpiral) {
    path.taper = step.Value(kTaper);
    if (step.IsTrue(kStartCondition)) path.start = {step.Value(kStartFlat), step.Value(kStartTransition)};
    if (step.IsTrue(kEndCondition)) path.end = {step.Value(kEndFlat), step.Value(kEndTransition)};
  }
  // Turns by which the ends fall short in height, so height = pitch * (turns - lost). With height
  // 9, pitch 2 and 0.5 turns lost, the turns are 9 / 2 + 0.5 = 5; the other way round, 9 / (5 -
  // 0.5) gives pitch 2. A spiral keeps the default ends.
  const double lost = (path.start.Lost() + path.end.Lost()) / (2 * std::numbers::pi);
  path.pitch = step.Value(kPitch);
  path.turns = step.Value(kRevolutions);
  if (type == QNxCoilTypeEnum::E_Pitch) path.pitch = step.Value(kHeight) / (path.turns - lost);
  if (type == QNxCoilTypeEnum::E_Revolutions) {
    path.turns = step.Value(kHeight) / path.pitch + lost;
  }
  // Both ends together must fit into the whole turning: for one turn, angles of 3 and 3 fit into
  // 6.28, 3.5 and 3 do not. The small margin lets ends that fill the coil exactly pass despite
  // rounding.
  const bool fits = path.start.Angle() + path.end.Angle() <= path.turns * 2 * std::numbers::pi + 1e-9;
  return path.pitch > 0 && path.turns > 0 && fits ? HWxResult() : Fail(E_NoSize, 47);
}
}  // namespace

HWxResult ComputeCoil(QNxFeatureStep& step) {
  QNxFeatureStep::Outlines outlines;
  HWX_TRY(step.GetOutlines(kProfile, outlines));
  const UloRef<QNxLine3> axis = step.State<QNxLine3>(kAxis);
  if (outlines.wires.empty() || !axis || axis->IsNull()) return Fail(E_NoProfile, 55);
  zox::CoilPath path;
  HWX_TRY(GetPath(step, path));
  path.point = axis->GetLine3().startPoint();
  path.axis = axis->GetDirection() * (step.IsTrue(kReverse) ? -1 : 1);
  path.leftHanded = !step.IsTrue(kRotation);

  const bool isSheet = step.Choice(kOperation) == QNxOperationEnum::E_Surface;
  zox::TopologyPtr made;
  HWX_TRY(zox::Coil(step.Name(), outlines, path, isSheet ? zox::ECoil::Sheet : zox::ECoil::Solid, made));
  return LeaveSolidOrSheet(step, kOperation, kSheet, kBodies, made, true);
}
