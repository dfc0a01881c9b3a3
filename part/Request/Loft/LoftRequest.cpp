/*
 * Checks what a loft is to be made from before a create or edit request runs, and holds the facts
 * of the loft requests. Both ValidateInputs methods let their base class check first; then
 * CheckSets looks at counts, weights and angles, and CheckPicks at the sources, unless own_ is
 * set. The first failure ends the checks. CheckPicks also changes the data, as it removes empty
 * sets and places map points.
 */
#include "Request/Loft/LoftRequest.h"

#include <numbers>

#include "yl/YLxRequestUtil.h"

namespace {
constexpr HWxSource Fail{"Request\\RQLoftRequest"};
constexpr std::uint32_t kCannotCreate = 0xE04B6358, kCannotRead = 0xE04B6359, kCannotEdit = 0xE04B635A,
                        kNoPart = 0xE04B635B, kBadValue = 0xE04B5828, kOpenAndClosed = 0xE04B63E2;

// An angle counts only where a weight makes the sides keep to it.
HWxResult CheckValues(const LoftData& data, const LoftSet& set) {
  double weight, angle;
  // Written as !(weight >= 0) so that a NaN is refused too. A weight of 0 returns before the angle
  // is read. With a weight of 1, an angle of 90 degrees (about 1.57) passes, while 0 and pi
  // themselves are refused.
  if (!data.GetUnitlessDoubleFromString(set.GetWeightValue(), weight) || !(weight >= 0)) return Fail(kBadValue, 21);
  if (weight == 0) return {};
  const bool isAngle = data.GetAngleDoubleFromString(set.GetAngleValue(), angle);
  return isAngle && angle > 0 && angle < std::numbers::pi ? HWxResult() : Fail(kBadValue, 24);
}

HWxResult CheckSets(const LoftData& data, std::uint32_t cannot) {
  if (!data.GetFragment()) return Fail(cannot, 28);
  if (!data.GetUnitManager()) return Fail(kBadValue, 29);
  const int sections = static_cast<int>(data.GetLoftSetsSize()), rails = static_cast<int>(data.GetLoftGuideSetSize());
  if (sections < 2) return Fail(cannot, 31);
  for (int i = 0; i < sections; ++i) HWX_TRY(CheckValues(data, *data.GetLoftSet(i)));
  for (int i = 0; i < rails; ++i) {
    const LoftSet* rail = data.GetLoftGuideSet(i);
    bool atEnds = false;
    if (rail->GetTangentType() && !data.IsGuideAtSectionEnds(rail, atEnds)) return Fail(cannot, 36);
  }
  for (const LoftSet* guide : data.GetGuides()) {
    // The failure of CheckValues is replaced here, so a bad weight of a guide is reported with the
    // request's own code and not with kBadValue, as for a section.
    if (!CheckValues(data, *guide).IsOk()) return Fail(cannot, 39);
  }
  return {};
}

// Refuses a loft unless each section and rail is there, or has a request that can make it.
HWxResult CheckSources(GZxSceneDoc* document, const LoftData& data, std::uint32_t cannot) {
  const auto check = [&](const LoftSet& set) -> HWxResult {
    const LoftSetInputs inputs = set.GetInputs();
    const SmartPtr<GZxChangeRequest> request = set.GetRequest();
    // A null request means either that the inputs are stored or that nothing can make them; wires
    // or a point tell the two apart.
    if (!request) return inputs.GetWires() || inputs.GetPoint() ? HWxResult() : Fail(cannot, 50);
    return request->ValidateInputs(document).IsOk() ? HWxResult() : Fail(cannot, 51);
  };
  for (int i = 0; const LoftSet* section = data.GetLoftSet(i); ++i) HWX_TRY(check(*section));
  for (const LoftSet* guide : data.GetGuides()) HWX_TRY(check(*guide));
  return {};
}

// Checks the picks. What a line says was checked when it was written.
HWxResult CheckPicks(GZxSceneDoc* document, LoftData& data, bool creates, std::uint32_t cannot) {
  // Comes first, since CheckSources refuses a set that has neither inputs nor a request.
  data.RemoveEmptySets(creates);
  HWX_TRY(CheckSources(document, data, cannot));
  data.PlaceMapPoints();
  return data.AreSectionsAllClosedOrOpen() ? HWxResult() : Fail(kOpenAndClosed, 62);
}
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxLoft::g_guid};
const RequestFacts RQxLoftCreateRequest::facts{kFamily,        L"Create Loft Feature", 0x604B6226, {kCannotCreate, 101},
                                               {kNoPart, 102}, {kCannotCreate, 103}};
const RequestFacts KVxLoftCreateRequest::facts{kFamily,        L"Create Loft",      0x604B6226, {kCannotCreate, 101},
                                               {kNoPart, 102}, {kCannotCreate, 103}};
const RequestFacts RQxLoftEditRequest::facts{kFamily,        L"Edit Loft",      0x604B6228, {kCannotEdit, 111},
                                             {kNoPart, 112}, {kCannotEdit, 113}};
const RequestFacts RQxLoftQueryRequest::facts{kFamily, L"Query Loft", 0x604B6227, {kCannotRead, 121}, {kNoPart, 122}};

HWxResult RQxLoftCreateRequest::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(FeatureCreateRequest::ValidateInputs(document));
  HWX_TRY(CheckSets(*data_, kCannotCreate));
  return own_ ? HWxResult() : CheckPicks(document, *data_, true, kCannotCreate);
}

HWxResult RQxLoftEditRequest::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(FeatureEditRequest::ValidateInputs(document));
  HWX_TRY(CheckSets(*data_, kCannotEdit));
  // An edit can't change whether the loft is a surface.
  if (feature_ && feature_->IsSurfaceFeature() != data_->IsSurface()) return Fail(kCannotEdit, 142);
  const bool isBase = data_->GetBoolOp() == QNxOperationEnum::E_Base;
  if (isBase && !YLxRequestUtil::SheetMetalEditOK(document, feature_)) return Fail(kCannotEdit, 144);
  if (own_) return {};
  HWX_TRY(CheckPicks(document, *data_, false, kCannotEdit));
  // Comes last, so that a refused edit never gets here.
  data_->LetNewEndsGo(feature_);
  return {};
}

bool RQxLoftEditRequest::AddKRVCustomData(UsageData& data) {
  // Without data nothing is added, yet the answer is still true.
  if (data_) data.emplace_back(L"ALoftUIData", std::to_wstring(data_->GetKRVUIData()));
  return true;
}
