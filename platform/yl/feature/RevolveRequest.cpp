#include "yl/feature/RevolveRequest.h"

#include "qn/feature/QNxStatePositions.h"
#include "qn/units/QNxReal.h"
#include "yl/feature/YLxWorkFeature.h"

using namespace QNxRevolutionState;

namespace {
constexpr HWxSource Fail{"yl\\RevolveRequest"};
constexpr uint32_t kNothing = 0xE00D0125, kNoPart = 0xE04BF202;
}  // namespace

const RequestFacts RQxRevolveCreateRequest::facts{.name = L"Create Revolution",
                                                  .identity = 0x604BF236,
                                                  .fail = Fail,
                                                  .noInput = kNothing,
                                                  .noPart = kNoPart,
                                                  .objectType = 0x5F00600,
                                                  .kind = QNxRevolution::g_guid};
const RequestFacts KVxRevolveEditRequest::facts{.name = L"Edit Revolution",
                                                .identity = 0x604BF237,
                                                .fail = Fail,
                                                .noInput = kNothing,
                                                .noPart = kNoPart,
                                                .kind = QNxRevolution::g_guid};
const RequestFacts KVxRevolveReadDataRequest::facts{.name = L"Read Revolution",
                                                    .identity = 0x604BF238,
                                                    .fail = Fail,
                                                    .noInput = kNothing,
                                                    .noPart = kNoPart,
                                                    .kind = QNxRevolution::g_guid};

KVX_REGISTER_REQUEST(RQxRevolveCreateRequest)
KVX_REGISTER_REQUEST(KVxRevolveEditRequest)

void RevolveData::Keys(YLxLine& line, bool) {
  PassProfile(line);
  YLxWorkFeature::Pass(line, L"Axis", GetContainingPart(), axis_);
  line.Later(L"Angle", angle_);
  PassSolid(line);
}

void RevolveData::States(FeatureStates& states) {
  states.Reference(kAxis, axis_);
  states.Parameter(kAngle, angle_, QNxUnitRadian());
  TakeSolid(states, Fail, kNothing);
}

std::vector<std::size_t> RevolveData::GetFamilyParameters() const { return {kAngle}; }
