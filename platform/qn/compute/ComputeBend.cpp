/*
 * Bends a body along a straight sketch line. GetSize first completes radius and angle; the line,
 * the sketch's normal and the choices then fix where the arc begins and which side swings. The
 * body's earlier shape is looked up after that, bent, and replaced in the step by the result. A
 * missing line, a bad size or a missing body ends the work before anything is left.
 */
#include <cmath>
#include <numbers>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/sketch/QNxSketchCurve.h"
#include "qn/sketch/QNxWorkGeometry.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/body/Reach.h"
#include "zo/cut/Operations.h"
#include "zo/details/Bend.h"

using namespace QNxBendState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeBend"};
constexpr uint32_t E_NoLine = 0xE00D030A, E_NoSize = 0xE00D030B, E_NoBody = 0xE00D0110;

// Finds radius and angle by the two of radius, angle and length that are given.
HWxResult GetSize(const QNxFeatureStep& step, double& radius, double& angle) {
  // The value that was not given follows from arc = radius * angle: radius 2 and arc 3 give angle
  // 1.5. A zero divisor needs no test of its own, because the infinity, NaN or zero angle it leads
  // to fails the range check below.
  const int given = step.Choice(kGiven);
  const double arc = step.Value(kArc);
  radius = step.Value(kRadius), angle = step.Value(kAngle);
  if (given == QNxBendGivenEnum::E_RadiusAndArc) angle = arc / radius;
  if (given == QNxBendGivenEnum::E_ArcAndAngle) radius = arc / angle;
  return zox::IsLength(radius) && angle > 0 && angle < 2 * std::numbers::pi ? HWxResult() : Fail(E_NoSize, 43);
}
}  // namespace

HWxResult ComputeBend(QNxFeatureStep& step) {
  const auto line = step.State<QNxLine3>(kLine);
  const UloRef<QNxLine2> drawn = QNxSketchCurve::CurveOf(line);
  if (!drawn || line->IsNull()) return Fail(E_NoLine, 50);
  double radius, angle;
  HWX_TRY(GetSize(step, radius, angle));
  const int moved = step.Choice(kMoved);
  zox::BendForm form;
  form.normal = drawn->GetPlanarSketch()->GetTransform()->GetTransform() * WrgVector3d::kZAxis;
  form.radius = step.IsTrue(kFlip) ? -radius : radius;
  form.angle = angle;
  form.beyond = form.normal.cross(line->GetDirection()).normal() * (moved == QNxBendMovedEnum::E_Other ? -1 : 1);
  constexpr double kBefore[] = {0, 0.5, 1};  // shares of the arc on the near side of the line
  const int side = step.Choice(kSide);
  // Uses the unsigned radius, so flipping does not move the arc. With radius 2, angle 1.5 and side
  // 1 it begins 0.5 * 3 = 1.5 before the line; a side out of range begins it at the line.
  const double before = side >= 0 && side < 3 ? kBefore[side] * radius * angle : 0;
  form.point = line->GetLine3().startPoint() - form.beyond * before;

  const auto named = step.State<QNxMatchedBody>(kBody);
  const UloRef<QNxBody> body = named ? named->GetBody() : nullptr;
  const zox::TopologyPtr shape = step.Before(body);
  if (!shape) return Fail(E_NoBody, 65);
  zox::TopologyPtr bent;
  HWX_TRY(zox::Bend(step.Name(), *shape, form, bent));
  if (moved == QNxBendMovedEnum::E_Both) {  // each rises by half, and the middle of the arc stays where it was
    const WrgVector3d axis = form.beyond.cross(form.normal);
    // Turning back by half the angle about the arc's centre brings the middle of the arc to
    // form.point, and the shift by half the arc length takes it to its flat place. The sign
    // follows form.radius because a flipped bend turns the other way.
    const WrgMatrix3d back =
        WrgMatrix3d::rotation(std::copysign(angle / 2, -form.radius), axis, form.point + form.normal * form.radius);
    const WrgMatrix3d along = WrgMatrix3d::translation(form.beyond * (radius * angle / 2));
    HWX_TRY(zox::Transform(*bent, along * back, bent));
  }
  step.Leave(body, bent);
  return {};
}
