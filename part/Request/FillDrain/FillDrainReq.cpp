/*
 * Describes the create, edit and read requests of the feature and adds the steps that the general
 * feature requests lack. Creating and editing both end by handing the limiting bodies to
 * ConsumeBodies, and editing checks beforehand whether a new body is acceptable.
 */
#include "Request/FillDrain/FillDrainReq.h"

#include "qn/feature/QNxFeatureKinds.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/ConsumeBodies.h"

namespace {
constexpr HWxSource Fail{"Request\\FillDrainReq"};
constexpr uint32_t kNoPart = 0xE04B638C, kCannotFill = 0xE04B63BF, kCannotRead = 0xE04B63C0, kCannotEdit = 0xE04B63C1;
}  // namespace

constexpr RequestFamily kFamily{
    .fail = Fail, .kind = QNxFillDrain::g_guid, .firstRef = 0, .featureKey = L"FillDrain Feature"};
const RequestFacts RQxFillDrainCreateRequest::facts{
    kFamily, L"Create FillDrain Request", 0x604B627C, {kCannotFill, 114}, {kNoPart, 118}, {kCannotFill, 417}};
// The pair of kCannotEdit and 1347 is also what ValidateInputs returns, so change both together.
const RequestFacts RQxFillDrainEditRequest::facts{
    kFamily, L"Edit FillDrain Request", 0x604B627E, {kCannotEdit, 1347}, {kNoPart, 945}, {kCannotEdit, 1314}};
const RequestFacts RQxFillDrainReadDataRequest::facts{
    kFamily, L"Read FillDrain Request", 0x604B627D, {kCannotRead, 700}, {kCannotRead, 696}};

HWxResult RQxFillDrainCreateRequest::_PostExecute(GZxSceneDoc* document) {
  HWX_TRY(FeatureCreateRequest::_PostExecute(document));
  // Comes after the base step, since it works on the finished feature_.
  ConsumeBodies(feature_, data_->GetLimitingBodies());
  return {};
}

HWxResult RQxFillDrainEditRequest::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(FeatureEditRequest::ValidateInputs(document));
  // SheetMetalEditOK is asked only when the new body option is set; without it the edit passes
  // this check.
  const bool isFree = !data_->GetCreateNewBodyOption() || YLxRequestUtil::SheetMetalEditOK(document, feature_);
  return isFree ? HWxResult() : Fail(kCannotEdit, 1347);
}

HWxResult RQxFillDrainEditRequest::_PostExecute(GZxSceneDoc* document) {
  HWX_TRY(FeatureEditRequest::_PostExecute(document));
  ConsumeBodies(feature_, data_->GetLimitingBodies());
  return {};
}
