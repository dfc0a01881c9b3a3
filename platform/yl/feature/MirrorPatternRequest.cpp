#include "yl/feature/MirrorPatternRequest.h"

#include "qn/feature/QNxPattern.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/UloTemplateMgr.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/YLxWorkFeature.h"

namespace {
constexpr HWxSource Fail{"yl\\MirrorPatternRequest"};
constexpr uint32_t kNothing = 0xE04BF275, kNoPart = 0xE04BF202;
}  // namespace

const RequestFacts RQxPartMirrorPatternCreateRequest::facts{.name = L"Create Mirror",
                                                            .identity = 0x604BF23C,
                                                            .fail = Fail,
                                                            .noInput = kNothing,
                                                            .noPart = kNoPart,
                                                            .objectType = 0x5F01200,
                                                            .kind = QNxMirror::g_guid};
const RequestFacts RQxPartMirrorPatternEditRequest::facts{.name = L"Edit Mirror",
                                                          .identity = 0x604BF23D,
                                                          .fail = Fail,
                                                          .noInput = kNothing,
                                                          .noPart = kNoPart,
                                                          .kind = QNxMirror::g_guid};
const RequestFacts RQxPartMirrorPatternReadDataRequest::facts{.name = L"Read Mirror",
                                                              .identity = 0x604BF23E,
                                                              .fail = Fail,
                                                              .noInput = kNothing,
                                                              .noPart = kNoPart,
                                                              .kind = QNxMirror::g_guid};

KVX_REGISTER_REQUEST(RQxPartMirrorPatternCreateRequest)
KVX_REGISTER_REQUEST(RQxPartMirrorPatternEditRequest)

void MirrorPatternData::Keys(YLxLine& line, bool creates) {
  KVxPatternData::Keys(line, creates);
  YLxWorkFeature::Pass(line, L"Plane", GetContainingPart(), plane_);
}

UloRef<QNxFeature> MirrorPatternData::MakeFeature(const UloRef<QNxTemplate>& made) const {
  return QNx::Make<QNxMirrorPattern>(GetContainingPart()->GetFragment(), made, -2);
}

void MirrorPatternData::States(FeatureStates& states) {
  if (!PassFeatures(states) || !(states.IsReading() || plane_)) return states.Try(Fail(kNothing, 44));
  states.Reference(QNxMirrorState::kPlane, plane_);
}
