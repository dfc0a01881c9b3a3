/*
 * Describes an extrusion to the steps that feature requests share: the facts of its create, edit
 * and read requests, the keys of its inputs on a transcript line, and the positions of those
 * inputs among the states of the feature. One States function serves all three requests, so it
 * asks IsReading wherever reading differs from writing.
 */
#include "yl/feature/ExtrudeRequest.h"

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"
#include "yl/feature/Operations.h"

using namespace QNxExtrusionState;

namespace {
constexpr HWxSource Fail{"yl\\ExtrudeRequest"};
constexpr uint32_t kNothing = 0xE04BF274, kNoPart = 0xE04BF202;
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxExtrusion::g_guid};
// The last two errors are left out: a failed update returns its own result, and a feature of
// another kind is refused with kNothing.
const RequestFacts RQxExtrudeCreateRequest::facts{kFamily, L"Create Extrusion", 0x604BF225, kNothing, kNoPart};
const RequestFacts KVxExtrudeEditRequest::facts{kFamily, L"Edit Extrusion", 0x604BF226, kNothing, kNoPart};
const RequestFacts KVxExtrudeReadDataRequest::facts{kFamily, L"Read Extrusion", 0x604BF227, kNothing, kNoPart};

void ProfileSolidData::PassSolid(YLxLine& line) {
  line.Later(L"Reverse", reverse_);
  line(L"Operation", operation_, Operations::kOfSolids);
  line.Later(L"Bodies", bodies_);
  // The condition reads operation_, so the operation has to be passed before this.
  line.CountsIf(Operations::AreOnBodies(operation_), {L"Bodies"}, Operations::kOnBodies);
}

void ProfileSolidData::TakeSolid(FeatureStates& states, const HWxSource& fail, uint32_t noProfile) {
  const UloRef<QNxProfile> profile = GetProfile();
  if (!states.IsReading() && !(profile && profile->GetPlanarSketch())) return states.Try(fail(noProfile, 37));
  states.Wires(kProfile, profile_);
  states.Value<QNxOperationEnum>(kOperation, operation_);
  states.Value<QNxBool>(kReverse, reverse_);
  // When writing, one of the two positions is always cleared: an edit from a cut to a base
  // extrusion leaves no old bodies behind.
  if (states.IsReading() || operation_ != QNxOperationEnum::E_Base) {
    states.Clear(kNewBody);
    states.Bodies(kBodies, bodies_);
  } else {
    states.Clear(kBodies);
    states.NewBody(kNewBody);
  }
}

void ExtrudeData::Keys(YLxLine& line, bool) {
  PassProfile(line);
  line(L"Distance", distance_);
  line.Later(L"Taper", draftAngle_, "outwards above zero");
  PassSolid(line);
}

void ExtrudeData::States(FeatureStates& states) {
  states.Parameter(kDistance, distance_, QNxUnitMeter());
  states.Parameter(kTaper, draftAngle_, QNxUnitRadian());
  TakeSolid(states, Fail, kNothing);
  if (!states.IsReading() && GetProfile()) states.Set(kNormal, GetProfile()->GetPlanarSketch()->GetNormal());
  states.Dimensions(kDimensions, {kTaper});
}

std::vector<std::size_t> ExtrudeData::GetFamilyParameters() const { return {kDistance, kTaper}; }
