/*
 * Gives the create, edit and read requests of a stitch their facts and finishes a create or an
 * edit. Once the base class has done its own last step, both pass the input data and the feature
 * to the same helper, so the data ends up with the feature and the gaps that stayed open. Reading
 * has no such step here.
 */
#include "Request/Stitch/KnitRequest.h"

#include "qn/feature/QNxFeatureKinds.h"
#include "yl/feature/ConsumeBodies.h"

namespace {
constexpr HWxSource Fail{"Request\\KnitRequest"};
constexpr uint32_t kNoPart = 0xE04B63B0, kCannotStitch = 0xE04B63B1, kCannotRead = 0xE04B63B2, kCannotEdit = 0xE04B63B3;

void TakeResult(KnitData& data, const UloRef<QNxFeature>& stitch) {
  // The list of stitched bodies comes from the data, so this relies on it still being the one that
  // the feature was computed with.
  ConsumeBodies(stitch, data.GetStitchedBodies());
  data.SetFeature(stitch);
  data.TakeGapData(stitch);
}
}  // namespace

constexpr RequestFamily kFamily{.fail = Fail, .kind = QNxKnit::g_guid, .firstRef = 0, .featureKey = L"Knit Feature"};
const RequestFacts RQxCreateKnitRequest::facts{kFamily,        L"Create Knit Data", 0x604B6263, {kCannotStitch, 144},
                                               {kNoPart, 148}, {kCannotStitch, 441}};
const RequestFacts RQxKnitEditDataRequest::facts{kFamily,        L"Edit Knit Data",  0x604B6265, {kCannotEdit, 1187},
                                                 {kNoPart, 812}, {kCannotEdit, 1094}};
const RequestFacts RQxKnitReadDataRequest::facts{
    kFamily, L"Read Knit Data", 0x604B6264, {kCannotRead, 667}, {kCannotRead, 663}};

HWxResult RQxCreateKnitRequest::_PostExecute(GZxSceneDoc* document) {
  // A failure ends the method here, and the data keeps its former feature and gaps.
  HWX_TRY(FeatureCreateRequest::_PostExecute(document));
  TakeResult(*data_, feature_);
  return {};
}

HWxResult RQxKnitEditDataRequest::_PostExecute(GZxSceneDoc* document) {
  HWX_TRY(FeatureEditRequest::_PostExecute(document));
  TakeResult(*data_, feature_);
  return {};
}
