/*
 * Moves the inputs of a sweep between a transcript line, the input model and the states of the
 * feature, with the same calls for reading and writing. The operation decides what the sweep
 * makes: a surface gets a sheet body of its own, while other operations work on target bodies.
 */
#include "Request/Sweep/SweepData.h"

#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxUnit.h"
#include "yl/feature/Operations.h"

using namespace QNxSweepState;

namespace {
constexpr HWxSource Fail{"Request\\SweepRequest"};
constexpr uint32_t kNoProfile = 0xE04BF2E5, kNoBody = 0xE04BF2E1;
}  // namespace

std::vector<std::size_t> SweepData::GetFamilyParameters() const { return {kTaper, kTwist}; }

void SweepData::Keys(YLxLine& line, bool) {
  line(L"Profile", profile_);
  line(L"Path", path_);
  line.Later(L"Rail", rail_);
  line(L"Operation", operation_, Operations::kAll);
  line.Later(L"Parallel", parallel_);
  line.Later(L"Taper", taper_);
  line.Later(L"Twist", twist_);
  line.IfAny(L"Bodies", bodies_);
  line.CountsIf(Operations::AreOnBodies(operation_), {L"Bodies"}, Operations::kOnBodies);
}

void SweepData::States(FeatureStates& states) {
  // Needed only for writing, as reading is what fills the curves.
  if (!states.IsReading() && !(profile_.Get() && path_.Get())) return states.Try(Fail(kNoProfile, 53));
  states.Wires(kProfile, profile_);
  states.Wires(kPath, path_);
  states.Wires(kRail, rail_);
  states.Value<QNxOperationEnum>(kOperation, operation_);
  states.Value<QNxBool>(kParallel, parallel_);
  states.Parameter(kTaper, taper_, QNxUnitRadian());
  states.Parameter(kTwist, twist_, QNxUnitRadian());
  if (operation_ == QNxOperationEnum::E_Surface) {
    // An edit may turn a solid into a surface or back, so each branch clears the state that
    // belongs to the other.
    states.Clear(kBodies);
    states.NewBody(kSheet, OWx::eSurface);
  } else {
    const auto profile = UloRef<QNxProfile>(profile_.Get());
    states.Clear(kSheet);
    if (!states.Targets(kBodies, operation_, bodies_, profile ? profile->GetPlanarSketch() : nullptr)) {
      return states.Try(Fail(kNoBody, 66));
    }
    // Only a newly created base body is registered, and only after Targets succeeded, because
    // front() needs a body in the set.
    if (states.IsCreating() && operation_ == QNxOperationEnum::E_Base && states.Result().IsOk()) {
      states.Register(states.Feature()->State<QNxBodyStateSet>(kBodies)->GetBodies().front());
    }
  }
  states.Dimensions(kDimensions, {kTaper});
}
