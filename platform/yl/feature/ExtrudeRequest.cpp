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

// Of a feature the wires are known; they depend on their profile.
UloRef<QNxProfile> ProfileOf(const UloRef<QNxFeature>& extrusion) {
  const UloRef<QNxWireSet> wires = extrusion->State<QNxWireSet>(kProfile);
  return UloRef<QNxProfile>(wires && !wires->Inputs().empty() ? wires->Inputs().front() : nullptr);
}

HWxResult RunProfileRequest(GZxSceneDoc* document, ExtrudeData& data) {
  if (const SmartPtr<NFxProfileCreateReq>& request = data.GetProfileReq()) {
    HWX_TRY(request->Execute(document));
    data.SetProfile(request->GetProfile());
  }
  return data.GetProfile() && data.GetProfile()->GetPlanarSketch() ? HWxResult() : Fail(kNothing, 37);
}

// On replay the profile has a line of its own, before that of the extrusion.
HWxResult WriteProfileLine(GZxSceneDoc* document, const ExtrudeData& data) {
  return data.GetProfileReq() ? data.GetProfileReq()->Script(document) : HWxResult();
}

// What an edit replaces is cut off by the next update.
void Replace(const UloRef<QNxFeature>& extrusion, size_t position, const UloRef<QNxState>& state) {
  const UloRef<QNxState> old = extrusion->GetStates()[position];
  extrusion->SetState(position, state);
  if (old && old != state) QNxFeatureUtil::DisconnectNodes(old, QNxNodeSet{extrusion});
}

void SetProfile(const UloRef<QNxFeature>& extrusion, const UloRef<QNxProfile>& profile) {
  const UloRef<QNxProfile> old = ProfileOf(extrusion);
  if (old == profile) return;
  const UloRef<QNxPlanarSketch> sketch = profile->GetPlanarSketch(), before = old ? old->GetPlanarSketch() : nullptr;
  extrusion->SetState(kProfile, profile->GetWireSet());
  extrusion->SetState(kNormal, sketch->GetNormal());
  if (before && before != sketch) FeatureVerbs::ReleaseSketch(extrusion, before);
  if (old && old->GetWireSet()->Users().empty()) Ulo::Delete(old);
  FeatureVerbs::ConsumeSketch(extrusion, sketch);
}

void SetBodies(const UloRef<QNxFeature>& extrusion, const ExtrudeData& data) {
  const UloRef<QNxPart>& part = data.GetContainingPart();
  if (data.GetOperation() != QNxOperationEnum::E_Base) {
    Replace(extrusion, kNewBody, nullptr);
    Replace(extrusion, kBodies, FeatureVerbs::NameBodies(extrusion, data.GetBlankBodies()));
    return;
  }
  Replace(extrusion, kBodies, nullptr);
  if (extrusion->GetStates()[kNewBody]) return;
  bool made;
  const UloRef<QNxBody> body = CreateBodyUtil::GetNewSolidBody(part, made);
  extrusion->SetState(kNewBody, body);
  CreateBodyUtil::GetBodyNode(part, body);
}

// Makes the states of a new extrusion or changes those of one that there is.
HWxResult SetStates(GZxSceneDoc* document, const UloRef<QNxFeature>& extrusion, const ExtrudeData& data) {
  const UloRef<QNxFragment> fragment = extrusion->GetFragment();
  UloRef<QNxReal> distance = extrusion->State<QNxReal>(kDistance), taper = extrusion->State<QNxReal>(kTaper);
  HWX_TRY(FeatureVerbs::SetParameter(document, fragment, data.GetDistance(), QNxUnitMeter(), distance));
  HWX_TRY(FeatureVerbs::SetParameter(document, fragment, data.GetDraftAngle(), QNxUnitRadian(), taper));
  SetProfile(extrusion, data.GetProfile());
  SetBodies(extrusion, data);
  extrusion->SetState(kDistance, distance);
  extrusion->SetState(kTaper, taper);
  Replace(extrusion, kOperation, QNx::Make<QNxOperationEnum>(fragment, data.GetOperation()));
  Replace(extrusion, kReverse, QNx::Make<QNxBool>(fragment, data.GetReverse()));
  return {};
}
}  // namespace

const RequestFacts RQxExtrudeCreateRequest::facts{L"Create Extrusion", 0x604BF225, Fail, kNothing, kNoPart, 0x5F00500};
const RequestFacts KVxExtrudeEditRequest::facts{L"Edit Extrusion", 0x604BF226, Fail, kNothing, kNoPart};
const RequestFacts KVxExtrudeReadDataRequest::facts{L"Read Extrusion", 0x604BF227, Fail, kNothing, kNoPart};

KVX_REGISTER_REQUEST(RQxExtrudeCreateRequest)
KVX_REGISTER_REQUEST(KVxExtrudeEditRequest)

void ExtrudeData::Keys(YLxLine& line, bool) {
  line(L"Profile", profile_);
  line(L"Distance", distance_);
  line.Later(L"Taper", draftAngle_);
  line.Later(L"Reverse", reverse_);
  line(L"Operation", operation_);
  line.Later(L"Bodies", bodies_);
}

HWxResult RQxExtrudeCreateRequest::Script(GZxSceneDoc* document) {
  HWX_TRY(WriteProfileLine(document, *data_));
  return FeatureCreateRequest::Script(document);
}

HWxResult RQxExtrudeCreateRequest::_Execute(GZxSceneDoc* document) {
  HWX_TRY(RunProfileRequest(document, *data_));
  const UloRef<QNxPart>& part = data_->GetContainingPart();
  const UloRef<QNxFragment> fragment = part->GetFragment();
  feature_ = QNx::Make<QNxFeature>(fragment, UloTemplateMgr::Get()->GetTemplate(QNxExtrusion::g_guid), -2);
  part->MakeBrowserVisible(feature_, nullptr, nullptr, QNxBrowserUtil::eAfter);
  HWX_TRY(SetStates(document, feature_, *data_));
  const auto dimensions = QNx::Make<QNxFeatureDimInfoState>(fragment);
  RQxFeatureDimUtil::CreateExtrudeDimStates(feature_->State<QNxReal>(kTaper), dimensions);
  feature_->SetState(kDimensions, dimensions);
  FeatureVerbs::TellBodyManager(feature_);
  HWX_TRY(part->UpdateComponent(false, nullptr));
  FeatureVerbs::RedrawPart(part);
  YLxRequestUtil::RegisterRefs({feature_, feature_->GetStates()[kNewBody]});
  return {};
}

HWxResult KVxExtrudeEditRequest::Script(GZxSceneDoc* document) {
  HWX_TRY(WriteProfileLine(document, *data_));
  return FeatureEditRequest::Script(document);
}

HWxResult KVxExtrudeEditRequest::_Execute(GZxSceneDoc* document) {
  if (!feature_) return Fail(kNothing, 139);
  HWX_TRY(RunProfileRequest(document, *data_));
  const FeatureVerbs::BodiesBeforeEdit before(feature_);
  HWX_TRY(SetStates(document, feature_, *data_));
  before.TellBodyManager();
  return data_->GetContainingPart()->UpdateComponent(false, nullptr);
}

HWxResult KVxExtrudeReadDataRequest::_Execute(GZxSceneDoc* document) {
  if (!feature_ || !data_) return Fail(kNothing, 149);
  const auto textOf = [&](size_t position) {
    std::wstring text;
    if (const auto parameter = feature_->State<QNxReal>(position)) {
      parameter->GetDisplayValue(document->GetUnitMgr(), text);
    }
    return text;
  };
  const auto reverse = feature_->State<QNxBool>(kReverse);
  const auto operation = feature_->State<QNxOperationEnum>(kOperation);
  const auto bodies = feature_->State<QNxBodyStateSet>(kBodies);
  data_->SetFeature(feature_);
  data_->SetProfile(ProfileOf(feature_));
  data_->SetDistance(textOf(kDistance));
  data_->SetDraftAngle(textOf(kTaper));
  data_->SetReverse(reverse && reverse->GetValue());
  data_->SetOperation(operation ? operation->GetValue() : 0);
  data_->SetBlankBodies(bodies ? bodies->GetBodies() : std::vector<UloRef<QNxBody>>());
  return {};
}
