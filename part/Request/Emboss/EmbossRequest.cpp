#include "Request/Emboss/EmbossRequest.h"

#include <cmath>
#include <numbers>

#include "gz/GZxSceneDoc.h"
#include "qn/body/QNxBody.h"
#include "zo/entities/Geometry.h"

namespace {
constexpr HWxSource Fail{"Request\\EmbossReq"};
constexpr std::uint32_t kCannotCreate = 0xE04B63A2, kCannotEdit = 0xE04B63A8, kCannotRead = 0xE04B63A9,
                        kBadValue = 0xE04B5828, kNoFaces = 0xE04B5840;

// The numbers of the checks, in their order.
struct Places {
  int noFragment, noUnits, badDepth, noDepth, badTaper, farTaper, noFaces;
};
constexpr Places kCreatePlaces{150, 154, 161, 164, 169, 172, 176},
    kEditPlaces{1104, 1108, 1115, 1118, 1123, 1126, 1130};

HWxResult Check(const EmbossData& data, const Places& at, const RequestError& noFragment) {
  if (!data.GetFragment()) return Fail(noFragment.code, at.noFragment);
  if (!data.GetUnitManager()) return Fail(kBadValue, at.noUnits);
  double depth = 0, taper = 0;
  if (!data.Convert2Value(data.GetDepthValue(), data.GetDistanceUnit(), depth)) return Fail(kBadValue, at.badDepth);
  if (!(depth > zox::get_resabs())) return Fail(kBadValue, at.noDepth);
  if (!data.Convert2Value(data.GetTaperValue(), data.GetAngleUnit(), taper)) return Fail(kBadValue, at.badTaper);
  if (!(std::abs(taper) <= std::numbers::pi)) return Fail(kBadValue, at.farTaper);
  return data.IsWrapToSurfs() && !data.HasWrapFaces() ? Fail(kNoFaces, at.noFaces) : HWxResult();
}
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxEmboss::g_guid};
const RequestFacts RQxEmbossCreateRequest::facts{
    kFamily, L"Create Emboss", 0x604B6258, {kCannotCreate, 142}, {kCannotCreate, 146}, {kCannotCreate, 506}};
const RequestFacts RQxEmbossEditRequest::facts{
    kFamily, L"Edit Emboss", 0x604B625A, {kCannotEdit, 1096}, {kCannotEdit, 1100}, {kCannotEdit, 1464}};
const RequestFacts RQxEmbossQueryRequest::facts{
    kFamily, L"Query Emboss", 0x604B6259, {kCannotRead, 912}, {kCannotRead, 917}};

template <class Frame>
HWxResult EmbossRequest<Frame>::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  HWX_TRY(Frame::InitFromTranscript(document, line));
  this->data_->SetDocument(document);
  this->data_->TakeUnits(document->GetUnitMgr());
  return {};
}

template <class Frame>
HWxResult EmbossRequest<Frame>::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(Frame::ValidateInputs(document));
  const bool creates = this->Facts().noInput.code == kCannotCreate;
  return Check(*this->data_, creates ? kCreatePlaces : kEditPlaces, this->Facts().noInput);
}

template class EmbossRequest<FeatureCreateRequest<EmbossData>>;
template class EmbossRequest<FeatureEditRequest<EmbossData>>;

HWxResult RQxEmbossQueryRequest::_Execute(GZxSceneDoc* document) {
  if (feature_ && data_ && !data_->GetContainingPart()) return Fail(kCannotRead, 917);
  return FeatureReadRequest::_Execute(document);
}
