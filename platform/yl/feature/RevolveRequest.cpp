/*
 * Passes the axis and angle of a revolution between the request line and the states of the
 * feature, and leaves the profile and the solid's options to the base class. Keys and States have
 * to cover the same inputs, or one would be lost on the way.
 */
#include "yl/feature/RevolveRequest.h"

#include "qn/feature/QNxStatePositions.h"
#include "qn/units/QNxReal.h"
#include "yl/feature/YLxWorkFeature.h"

using namespace QNxRevolutionState;

namespace {
constexpr HWxSource Fail{"yl\\RevolveRequest"};
constexpr uint32_t kNothing = 0xE00D0125, kNoPart = 0xE04BF202;
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxRevolution::g_guid};
const RequestFacts RQxRevolveCreateRequest::facts{kFamily, L"Create Revolution", 0x604BF236, kNothing, kNoPart};
const RequestFacts KVxRevolveEditRequest::facts{kFamily, L"Edit Revolution", 0x604BF237, kNothing, kNoPart};
const RequestFacts KVxRevolveReadDataRequest::facts{kFamily, L"Read Revolution", 0x604BF238, kNothing, kNoPart};

void RevolveData::Keys(YLxLine& line, bool) {
  PassProfile(line);
  YLxWorkFeature::Pass(line, L"Axis", GetContainingPart(), axis_);
  // May be left out: the angle then stays at "360 deg", a full turn.
  line.Later(L"Angle", angle_);
  PassSolid(line);
}

void RevolveData::States(FeatureStates& states) {
  states.Reference(kAxis, axis_);
  // The radian makes the parameter an angle; the text may use another unit, as the default does
  // with degrees.
  states.Parameter(kAngle, angle_, QNxUnitRadian());
  TakeSolid(states, Fail, kNothing);
}

std::vector<std::size_t> RevolveData::GetFamilyParameters() const { return {kAngle}; }
