#include "Request/CombineRequest.h"

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxValueState.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/FeatureVerbs.h"
#include "yl/feature/RollUtil.h"

namespace {
constexpr HWxSource Fail{"Request/CombineRequest"};
constexpr uint32_t kCannotCombine = 0xE04B63EB, kCannotRead = 0xE04B63EC, kCannotEdit = 0xE04B63ED,
                   kNoPart = 0xE04B63EE;

enum State : size_t { kBlank, kTools, kOperation, kKeepTools };

std::vector<UloRef<QNxBody>> Without(std::vector<UloRef<QNxBody>> bodies, const std::vector<UloRef<QNxBody>>& others) {
  std::erase_if(bodies,
                [&](const auto& body) { return std::find(others.begin(), others.end(), body) != others.end(); });
  return bodies;
}
}  // namespace

const RequestFacts RQxCombineCreateRequest::facts{L"Create Combine", 0x604B62A8, Fail,
                                                  kCannotCombine,    kNoPart,    0x501C300};
const RequestFacts RQxCombineEditRequest::facts{L"Edit Combine", 0x604B62AA, Fail, kCannotCombine, kNoPart};
const RequestFacts RQxCombineReadDataRequest::facts{L"Read Combine", 0x604B62A9, Fail, kCannotRead, kCannotRead};

HWxResult RQxCombineCreateRequest::ValidateInputs(GZxSceneDoc* document) {
  if (YLxRequestUtil::IsSheetMetalDocument(document)) return Fail(kCannotCombine, 101);
  return FeatureCreateRequest::ValidateInputs(document);
}

HWxResult RQxCombineCreateRequest::_Execute(GZxSceneDoc* document) {
  if (!data_) return Fail(kCannotCombine, 111);
  UloRef<QNxPart> part = data_->GetContainingPart();
  if (!part) return Fail(kNoPart, 112);
  UloRef<QNxFragment> fragment = part->GetFragment();
  if (!fragment) return Fail(kCannotCombine, 113);
  UloRef<QNxTemplate> combine = UloTemplateMgr::Get()->GetTemplate(QNxCombine::g_guid);
  if (!combine) return Fail(kCannotCombine, 114);

  feature_ = QNx::Make<QNxFeature>(fragment, combine, -2);
  part->MakeBrowserVisible(feature_, nullptr, nullptr, QNxBrowserUtil::eAfter);
  auto operation = QNx::Make<QNxOperationEnum>(fragment, data_->GetOperation());
  auto keepTools = QNx::Make<QNxBool>(fragment, data_->KeepToolBodies());
  feature_->SetState(kBlank, FeatureVerbs::NameBody(feature_, data_->GetBlankBody()));
  feature_->SetState(kTools, FeatureVerbs::NameBodies(feature_, data_->GetToolBodies()));
  feature_->SetState(kOperation, operation);
  feature_->SetState(kKeepTools, keepTools);
  FeatureVerbs::TellBodyManager(feature_);
  if (data_->KeepToolBodies()) FeatureVerbs::Show(data_->GetToolBodies(), false);

  if (!part->UpdateComponent(false, nullptr).IsOk()) return Fail(kCannotCombine, 115);
  FeatureVerbs::RedrawPart(part);
  YLxRequestUtil::RegisterRefs({feature_}, 0);
  return {};
}

HWxResult RQxCombineEditRequest::_Execute(GZxSceneDoc* document) {
  UloRef<QNxPart> part = FeatureFrame::PartOf(document);
  if (!part) return Fail(kNoPart, 121);
  if (!feature_) return Fail(kCannotEdit, 122);
  if (own_) (void)RollbackReq(part, feature_).Execute(document);

  const FeatureVerbs::BodiesBeforeEdit before(feature_);
  auto oldTools = feature_->State<QNxBodyStateSet>(kTools);
  const auto oldBodies = oldTools ? oldTools->GetBodies() : std::vector<UloRef<QNxBody>>();
  QNxNodeSet replaced;
  replaced.Add(feature_->GetStates()[kBlank]);
  replaced.Add(feature_->GetStates()[kTools]);

  auto blank = FeatureVerbs::NameBody(feature_, data_->GetBlankBody());
  auto tools = FeatureVerbs::NameBodies(feature_, data_->GetToolBodies());
  auto operation = feature_->State<QNxEnum>(kOperation);
  if (operation) operation->SetValue(static_cast<int16_t>(data_->GetOperation()));
  feature_->SetState(kOperation, operation);
  feature_->SetState(kBlank, blank);
  feature_->SetState(kTools, tools);
  if (auto keepTools = feature_->State<QNxBool>(kKeepTools); keepTools && keepTools->GetValue()) {
    FeatureVerbs::Show(Without(data_->GetToolBodies(), oldBodies), false);
    FeatureVerbs::Show(Without(oldBodies, data_->GetToolBodies()), true);
  }

  QNxNodeSet out;
  if (!replaced.IsEmpty() && !QNxFeatureUtil::DisconnectNodes(replaced, QNxNodeSet{feature_}, &out, true)) {
    return Fail(kCannotEdit, 123);
  }
  before.TellBodyManager();
  if (!part->UpdateComponent(false, nullptr).IsOk()) return Fail(kCannotEdit, 124);
  return {};
}

HWxResult RQxCombineReadDataRequest::_Execute(GZxSceneDoc* document) {
  if (!FeatureFrame::PartOf(document) || !feature_ || !data_) return Fail(kCannotRead, 131);
  data_->SetFeature(feature_);
  data_->SetFeatureName(feature_->GetName());
  auto blank = feature_->State<QNxMatchedBody>(kBlank);
  auto blankBodies = blank ? blank->GetBodies() : std::vector<UloRef<QNxBody>>();
  data_->SetBlankBody(blankBodies.size() == 1 ? blankBodies.front() : nullptr);
  if (auto tools = feature_->State<QNxBodyStateSet>(kTools)) data_->SetToolBodies(tools->GetBodies());
  if (auto operation = feature_->State<QNxEnum>(kOperation)) data_->SetOperation(operation->GetValue());
  if (auto keepTools = feature_->State<QNxBool>(kKeepTools)) data_->SetKeepToolBodies(keepTools->GetValue());
  return {};
}
