/*
 * Adds to the shared create, edit and read requests what is particular to patches: their facts and
 * error codes, a check of the weights, and a check that the feature at hand is a patch. For create
 * and edit the base validation runs first, and its failure is returned before anything is tested
 * here.
 */
#include "Request/BoundaryPatch/BP3dRequest.h"

namespace {
constexpr HWxSource Fail{"Request/BP3dRequest"};
constexpr std::uint32_t kNoPart = 0xE04B638C, kCannotCreate = 0xE04B63BB, kCannotEdit = 0xE04B63BC,
                        kCannotRead = 0xE04B63BD;

bool IsPatch(const UloRef<QNxFeature>& feature) {
  const HWxGUID kind = feature ? feature->GetTemplateGUID() : HWxGUID();
  return kind == QNxBoundaryPatch3d::g_guid || kind == QNxBoundaryPatch::g_guid;
}
}  // namespace

constexpr RequestFamily kFamily{
    .fail = Fail, .kind = QNxBoundaryPatch3d::g_guid, .featureKey = L"BoundaryPatch Feature"};
// Names no kind, because edit and read accept two; IsPatch tests for them instead.
constexpr RequestFamily kBothKinds{.fail = Fail, .featureKey = L"BoundaryPatch Feature"};
const RequestFacts RQxBP3dCreateRequest::facts{
    kFamily, L"Create BoundaryPatch3D Request", 0x604B6286, kCannotCreate, kNoPart, kCannotCreate};
const RequestFacts RQxBP3dEditRequest::facts{
    kBothKinds, L"Edit BoundaryPatch3D Request", 0x604B6288, kCannotEdit, 0xE04B63A1, kCannotEdit};
const RequestFacts RQxBP3dReadDataRequest::facts{kBothKinds, L"Read BoundaryPatch3D Request", 0x604B6287, kCannotRead};

HWxResult RQxBP3dCreateRequest::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(FeatureCreateRequest::ValidateInputs(document));
  return data_->AreWeightsOK() ? HWxResult() : Fail(kCannotCreate, 49);
}

HWxResult RQxBP3dEditRequest::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(FeatureEditRequest::ValidateInputs(document));
  // Comes before the weights, so that a feature of another kind is reported as such.
  if (!IsPatch(feature_)) return Fail(kCannotEdit, 54);
  return data_->AreWeightsOK() ? HWxResult() : Fail(kCannotCreate, 55);
}

// The kind is tested before the base starts to read.
HWxResult RQxBP3dReadDataRequest::_Execute(GZxSceneDoc* document) {
  return IsPatch(feature_) ? FeatureReadRequest::_Execute(document) : Fail(kCannotRead, 59);
}
