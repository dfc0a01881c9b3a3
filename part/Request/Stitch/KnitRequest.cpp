#include "Request/Stitch/KnitRequest.h"

#include "qn/feature/QNxFeatureKinds.h"
#include "yl/feature/ConsumeBodies.h"

namespace {
constexpr HWxSource Fail{"Request\\KnitRequest"};
constexpr uint32_t kNoPart = 0xE04B63B0, kCannotStitch = 0xE04B63B1, kCannotRead = 0xE04B63B2, kCannotEdit = 0xE04B63B3;

void TakeResult(KnitData& data, const UloRef<QNxFeature>& stitch) {
  ConsumeBodies(stitch, data.GetStitchedBodies());
  data.SetFeature(stitch);
  data.TakeGapData(stitch);
}
}  // namespace

const RequestFacts RQxCreateKnitRequest::facts{.name = L"Create Knit Data",
                                               .identity = 0x604B6263,
                                               .fail = Fail,
                                               .noInput = {kCannotStitch, 144},
                                               .noPart = {kNoPart, 148},
                                               .objectType = 0x5010A00,
                                               .kind = QNxKnit::g_guid,
                                               .notUpdated = {kCannotStitch, 441},
                                               .firstRef = 0};
const RequestFacts RQxKnitEditDataRequest::facts{.name = L"Edit Knit Data",
                                                 .identity = 0x604B6265,
                                                 .fail = Fail,
                                                 .noInput = {kCannotEdit, 1187},
                                                 .noPart = {kNoPart, 812},
                                                 .kind = QNxKnit::g_guid,
                                                 .notUpdated = {kCannotEdit, 1094},
                                                 .featureKey = L"Knit Feature"};
const RequestFacts RQxKnitReadDataRequest::facts{.name = L"Read Knit Data",
                                                 .identity = 0x604B6264,
                                                 .fail = Fail,
                                                 .noInput = {kCannotRead, 667},
                                                 .noPart = {kCannotRead, 663},
                                                 .kind = QNxKnit::g_guid};

HWxResult RQxCreateKnitRequest::_PostExecute(GZxSceneDoc* document) {
  HWX_TRY(FeatureCreateRequest::_PostExecute(document));
  TakeResult(*data_, feature_);
  return {};
}

HWxResult RQxKnitEditDataRequest::_PostExecute(GZxSceneDoc* document) {
  HWX_TRY(FeatureEditRequest::_PostExecute(document));
  TakeResult(*data_, feature_);
  return {};
}
