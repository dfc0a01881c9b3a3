#include <numbers>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "zo/Coil.h"

using namespace QNxCoilState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeCoil"};
constexpr uint32_t E_NoProfile = 0xE00D0190, E_NoSize = 0xE00D0191, E_NoBody = 0xE00D0110;

bool IsSet(QNxFeatureStep& step, std::size_t position) {
  const UloRef<QNxBool> value = step.State<QNxBool>(position);
  return value && value->GetValue();
}

double ValueOf(QNxFeatureStep& step, std::size_t position) {
  const UloRef<QNxReal> value = step.State<QNxReal>(position);
  return value ? value->GetValue() : 0;
}

// Two of pitch, height and revolutions are given, and the ends rise less than the rest.
HWxResult GetPath(QNxFeatureStep& step, zox::CoilPath& path) {
  const UloRef<QNxCoilTypeEnum> type = step.State<QNxCoilTypeEnum>(kType);
  path.isSpiral = type && type->GetValue() == QNxCoilTypeEnum::E_Spiral;
  if (!path.isSpiral) {
    path.taper = ValueOf(step, kTaper);
    if (IsSet(step, kStartCondition)) path.start = {ValueOf(step, kStartFlat), ValueOf(step, kStartTransition)};
    if (IsSet(step, kEndCondition)) path.end = {ValueOf(step, kEndFlat), ValueOf(step, kEndTransition)};
  }
  const double lost = (path.start.Lost() + path.end.Lost()) / (2 * std::numbers::pi);
  path.pitch = ValueOf(step, kPitch);
  path.turns = ValueOf(step, kRevolutions);
  if (type && type->GetValue() == QNxCoilTypeEnum::E_Pitch) path.pitch = ValueOf(step, kHeight) / (path.turns - lost);
  if (type && type->GetValue() == QNxCoilTypeEnum::E_Revolutions) {
    path.turns = ValueOf(step, kHeight) / path.pitch + lost;
  }
  const bool fits = path.start.Angle() + path.end.Angle() <= path.turns * 2 * std::numbers::pi + 1e-9;
  return path.pitch > 0 && path.turns > 0 && fits ? HWxResult() : Fail(E_NoSize, 47);
}
}  // namespace

HWxResult ComputeCoil(QNxFeatureStep& step) {
  std::vector<zox::TopologyPtr> wires;
  HWX_TRY(step.GetWires(step.State<QNxWireSet>(kProfile), wires));
  const UloRef<QNxLine3> axis = step.State<QNxLine3>(kAxis);
  if (wires.empty() || !axis || axis->IsNull()) return Fail(E_NoProfile, 55);
  zox::CoilPath path;
  HWX_TRY(GetPath(step, path));
  path.point = axis->GetLine3().startPoint();
  path.axis = axis->GetDirection() * (IsSet(step, kReverse) ? -1 : 1);
  path.leftHanded = !IsSet(step, kRotation);

  const UloRef<QNxOperationEnum> operation = step.State<QNxOperationEnum>(kOperation);
  const bool isSheet = operation && operation->GetValue() == QNxOperationEnum::E_Surface;
  zox::TopologyPtr made;
  HWX_TRY(zox::Coil(step.Id(), wires, path, isSheet ? zox::ECoil::Sheet : zox::ECoil::Solid, made));
  if (isSheet) {
    const UloRef<QNxBody> sheet = step.State<QNxBody>(kSheet);
    if (!sheet) return Fail(E_NoBody, 69);
    step.Leave(sheet, made);
    return {};
  }
  const UloRef<QNxBodyStateSet> changed = step.State<QNxBodyStateSet>(kBodies);
  const std::vector<UloRef<QNxBody>> bodies = changed ? changed->GetBodies() : std::vector<UloRef<QNxBody>>();
  if (bodies.empty()) return Fail(E_NoBody, 75);
  return LeaveSolid(step, operation, bodies.front(), changed, made, true);
}
