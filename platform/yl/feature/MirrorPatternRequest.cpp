/*
 * Connects the mirror feature with the general requests that create, edit and read features. The
 * three facts share one family, and MirrorPatternData adds the plane to the features that its base
 * class handles, both on the transcript line and in the feature's states.
 */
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

constexpr RequestFamily kFamily{Fail, QNxMirror::g_guid};
const RequestFacts RQxPartMirrorPatternCreateRequest::facts{kFamily, L"Create Mirror", 0x604BF23C, kNothing, kNoPart};
const RequestFacts RQxPartMirrorPatternEditRequest::facts{kFamily, L"Edit Mirror", 0x604BF23D, kNothing, kNoPart};
const RequestFacts RQxPartMirrorPatternReadDataRequest::facts{kFamily, L"Read Mirror", 0x604BF23E, kNothing, kNoPart};

void MirrorPatternData::Keys(YLxLine& line, bool creates) {
  KVxPatternData::Keys(line, creates);
  YLxWorkFeature::Pass(line, L"Plane", GetContainingPart(), plane_);
}

UloRef<QNxFeature> MirrorPatternData::MakeFeature(const UloRef<QNxTemplate>& made) const {
  // Uses the containing part directly, so it must be set before.
  return QNx::Make<QNxMirrorPattern>(GetContainingPart()->GetFragment(), made, -2);
}

void MirrorPatternData::States(FeatureStates& states) {
  // The features are passed first. A null plane is an error only when making or changing, since
  // reading is what fills it in.
  if (!PassFeatures(states) || !(states.IsReading() || plane_)) return states.Try(Fail(kNothing, 44));
  states.Reference(QNxMirrorState::kPlane, plane_);
}
