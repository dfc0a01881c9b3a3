#include "yl/feature/ExtrudeRequest.h"

#include "gz/GZxSceneDoc.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeatureStates.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxProfile.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/CreateBodyUtil.h"
#include "yl/feature/FeatureVerbs.h"
#include "yl/feature/RQxFeatureDimUtil.h"

using namespace QNxExtrusionState;

namespace {
constexpr HWxSource Fail{"yl\\ExtrudeRequest"};
constexpr uint32_t kNothing = 0xE04BF274, kNoPart = 0xE04BF202;

}  // namespace

const RequestFacts RQxExtrudeCreateRequest::facts{.name = L"Create Extrusion",
                                                  .identity = 0x604BF225,
                                                  .fail = Fail,
                                                  .noInput = kNothing,
                                                  .noPart = kNoPart,
                                                  .objectType = 0x5F00500,
                                                  .kind = QNxExtrusion::g_guid};
const RequestFacts KVxExtrudeEditRequest::facts{L"Edit Extrusion", 0x604BF226, Fail, kNothing, kNoPart};
const RequestFacts KVxExtrudeReadDataRequest::facts{L"Read Extrusion", 0x604BF227, Fail, kNothing, kNoPart};

KVX_REGISTER_REQUEST(RQxExtrudeCreateRequest)
KVX_REGISTER_REQUEST(KVxExtrudeEditRequest)

std::vector<SmartPtr<GZxChangeRequest>> ExtrudeData::GetRequestsBefore() const {
  if (!profileRequest_) return {};
  return {profileRequest_};
}

void ExtrudeData::Keys(YLxLine& line, bool) {
  if (profileRequest_) profile_ = profileRequest_->GetProfile();
  line(L"Profile", profile_);
  line(L"Distance", distance_);
  line.Later(L"Taper", draftAngle_);
  line.Later(L"Reverse", reverse_);
  line(L"Operation", operation_);
  line.Later(L"Bodies", bodies_);
}

void ExtrudeData::States(FeatureStates& states) {
  if (!states.IsReading()) {
    profile_ = GetProfile();
    if (!profile_ || !profile_->GetPlanarSketch()) return states.Try(Fail(kNothing, 37));
  }
  states.Parameter(kDistance, distance_, QNxUnitMeter());
  states.Parameter(kTaper, draftAngle_, QNxUnitRadian());
  states.Wires(kProfile, profile_);
  if (profile_) states.Set(kNormal, profile_->GetPlanarSketch()->GetNormal());
  states.Value<QNxOperationEnum>(kOperation, operation_);
  states.Value<QNxBool>(kReverse, reverse_);
  if (states.IsReading() || operation_ != QNxOperationEnum::E_Base) {
    states.Clear(kNewBody);
    states.Bodies(kBodies, bodies_);
  } else {
    states.Clear(kBodies);
    states.NewBody(kNewBody);
  }
  states.Dimensions(kDimensions, {kTaper});
}
