/*
 * Collects the real parameters of a feature into its dimension state, each marked as an angle or a
 * length by its unit. The functions differ in where they look for parameters, and all of them end
 * in Add. As Add drops missing ones, callers pass optional parameters and failed casts without a
 * check.
 */
#include "yl/feature/RQxFeatureDimUtil.h"

#include "qn/feature/QNxPattern.h"
#include "qn/node/QNxFragment.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"

ULO_REGISTER(YLxFeatureDimensionStateAttr)

void RQxFeatureDimUtil::Add(const Real& parameter, const Dimensions& state) {
  if (!parameter || !state) return;
  // Whatever does not have the dimension of the radian is listed as a length.
  const bool angle = parameter->GetUnitType().Dimension() == QNxUnitRadian().Dimension();
  state->AddDimInfo({angle ? E_Angle : E_Length, parameter});
}

void RQxFeatureDimUtil::CreateFilletDimStates(const UloRef<QNxEdgeRadSet>& radii, const UloRef<QNxEdgePointSet>& points,
                                              const Dimensions& state) {
  // Both sets go through one loop as their common base; either may be null.
  for (const UloRef<QNxSet>& set : {UloRef<QNxSet>(radii), UloRef<QNxSet>(points)}) {
    if (!set) continue;
    for (const UloRef<QNxNode>& member : set->Members()) {
      Add(Real(member), state);
      // The member may be a parameter itself or have parameters as inputs, so both are tried; a
      // cast that does not fit gives null.
      for (const UloRef<QNxNode>& input : member->Inputs()) Add(Real(input), state);
    }
  }
}

void RQxFeatureDimUtil::CreateChamferDimStates(const Real& distance, const Real& second,
                                               const UloRef<QNxChamferTypeEnum>& type, const Dimensions& state) {
  Add(distance, state);
  if (type && type->GetValue() != QNxChamferTypeEnum::E_EqualDistance) Add(second, state);
}

void RQxFeatureDimUtil::CreateShellDimStates(const UloRef<QNxThicknessOverrideSet>& overrides, const Real& thickness,
                                             const Dimensions& state) {
  Add(thickness, state);
  if (!overrides) return;
  for (const UloRef<QNxThicknessOverride>& one : overrides->GetOverrides()) Add(one->GetThickness(), state);
}

void RQxFeatureDimUtil::CreateThreadDimStates(const Real& length, const Real& offset, const Dimensions& state) {
  Add(length, state);
  Add(offset, state);
}

void RQxFeatureDimUtil::AddParameters(const UloRef<QNxPattern>& pattern) {
  // An existing state is kept and added to, not emptied.
  if (!pattern->GetDimInfoState()) {
    pattern->SetDimInfoState(QNx::Make<QNxFeatureDimInfoState>(pattern->GetFragment()));
  }
  // States that are no reals, such as a direction, become null here and are skipped.
  for (const UloRef<QNxState>& state : pattern->GetStates()) Add(Real(state), pattern->GetDimInfoState());
}
