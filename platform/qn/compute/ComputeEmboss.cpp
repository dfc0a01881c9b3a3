/*
 * Raises or sinks the areas of a profile on a body. The entry point checks body, profile and
 * normal and derives the direction into the body; Make reads the rest and picks one of three
 * forms: up to the sketch plane, by a height along the direction, or wrapped onto faces. Failures
 * of the modelling call that have a meaning for this feature come back under its own codes, and a
 * success replaces the body's shape.
 */
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "zo/body/KernelCall.h"
#include "zo/details/Emboss.h"

using namespace QNxEmbossState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeEmboss"};
constexpr uint32_t E_Incomplete = 0xE00D0200, E_Misses = 0xE00D0201, E_CannotWrap = 0xE00D0202,
                   E_CannotRaise = 0xE00D0203;

// A switch that is absent from the state counts as off instead of failing the step.
bool IsSet(const QNxFeatureStep& step, size_t position) {
  const auto value = step.State<QNxBool>(position);
  return value && value->GetValue();
}

HWxResult Make(QNxFeatureStep& step, const zox::TopologyPtr& before, const WrgVector3d& into, zox::TopologyPtr& made) {
  QNxFeatureStep::Outlines outlines;
  HWX_TRY(step.GetOutlines(kProfile, outlines));
  const auto depth = step.State<QNxReal>(kDepth), taper = step.State<QNxReal>(kTaper);
  const auto operation = step.State<QNxOperationEnum>(kOperation);
  if (!depth || !taper || !operation) return Fail(E_Incomplete, 32);
  const bool sinks = operation->GetValue() == QNxOperationEnum::E_Cut;
  if (IsSet(step, kFromPlane)) {
    // From the plane, a cut removes what stands above and a join fills up to it, unless both ways
    // are wanted. The depth must be present here too, though its value is not used.
    const auto one = sinks ? zox::EToPlane::CutOff : zox::EToPlane::FillUp;
    const auto way = IsSet(step, kBothWays) ? zox::EToPlane::Both : one;
    return zox::EmbossToPlane(step.Name(), before, outlines, into, way, taper->GetValue(), made);
  }
  // Sinking is a negative height along the same direction: a cut of depth 3 gives -3.
  const double height = sinks ? -depth->GetValue() : depth->GetValue();
  if (!IsSet(step, kWraps)) return zox::Emboss(step.Name(), before, outlines, into, height, made);
  QNxFeatureStep::Place faces;
  HWX_TRY(step.Find(step.State<QNxFaceSet>(kWrapFaces), faces));
  // The face indexes are handed on without their shape, so they must refer to the very shape that
  // is embossed.
  if (faces.shape != before) return Fail(E_CannotWrap, 44);
  return zox::EmbossWrapped(step.Name(), before, outlines, into, faces.entities, height, made);
}
}  // namespace

// Embosses areas of a sketch. They stand out towards the direction, which is that of the sketch's normal.
HWxResult ComputeEmboss(QNxFeatureStep& step) {
  const auto matched = step.State<QNxMatchedBody>(kBody);
  const UloRef<QNxBody> body = matched ? matched->GetBody() : UloRef<QNxBody>();
  const zox::TopologyPtr before = step.Before(body);
  const auto profile = step.State<QNxWireSet>(kProfile);
  const auto normal = step.State<QNxVector3>(kNormal);
  if (!before || !profile || profile->IsNull() || !normal || normal->IsNull()) return Fail(E_Incomplete, 56);

  zox::TopologyPtr embossed;
  HWxResultMessageParent messages;
  // The direction points into the body, against the sketch's normal; the reverse switch makes it
  // run along the normal.
  const HWxResult made = Make(step, before, normal->GetVector() * (IsSet(step, kReverse) ? 1 : -1), embossed);
  // No effect means that the profile misses the body, and bad input that the areas cannot be
  // wrapped or raised. Other failures pass on unchanged through the HWX_TRY below.
  if (made.Code() == zox::E_NoEffect || made.Code() == zox::E_BadInput) {
    messages.AbortMessages();
    if (made.Code() == zox::E_NoEffect) return Fail(E_Misses, 64);
    return Fail(IsSet(step, kWraps) ? E_CannotWrap : E_CannotRaise, 65);
  }
  HWX_TRY(made);
  step.Leave(body, embossed);
  return {};
}
