/*
 * Runs, changes and reads back the steps of a direct edit. A step is an ordinary request, such as
 * a push of faces or a transform, inside one that lends it the composers of the direct model while
 * it runs. Creating takes the resulting feature into a direct feature and notes its kind there;
 * editing runs the step again and renews the kind. Reading goes by that kind to choose the inner
 * reader and the mode, so FindKind and the table of modes have to agree. Modifying deletes or
 * suppresses steps and removes the direct feature when its last step is gone.
 */
#include "Request/DirectEdit/DirectRequest.h"

#include "Request/Delete/DeleteRequest.h"
#include "Request/DeleteFace/DelFaceRequest.h"
#include "Request/MoveBodies/TransformRequest.h"
#include "Request/PushFace/PushFaceRequest.h"
#include "Request/SuppressReq.h"
#include "Request/Thicken/ThickenRequest.h"
#include "gz/GZxSceneDoc.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "yl/YLxRequestUtil.h"

namespace {
constexpr HWxSource Fail{"DirectRequest"};
constexpr uint32_t kCannotMake = 0xE04B6401, kCannotModify = 0xE04B6402, kCannotEdit = 0xE04B6403,
                   kCannotRead = 0xE04B6404;
using Kind = QNxDirectFeatureChildAttr;

// Tells by the model it takes whether a request is of a certain kind. It gives null for another
// kind and for no request at all.
template <class Data>
FeatureRequest<Data>* StepOf(const SmartPtr<GZxChangeRequest>& request) {
  return dynamic_cast<FeatureRequest<Data>*>(request.Get());
}

UloRef<QNxFeature> FeatureOf(const SmartPtr<GZxChangeRequest>& step) {
  if (const auto* moves = StepOf<TransformData>(step)) return moves->GetFeature();
  if (const auto* pushes = StepOf<MoveFaceData>(step)) return pushes->GetFeature();
  if (const auto* thickens = StepOf<ThickenData>(step)) return thickens->GetFeature();
  if (const auto* deletes = StepOf<DelFaceData>(step)) return deletes->GetFeature();
  return {};
}

bool IsSnap(const TransformData& data) {
  // The first move alone decides. A step without moves is no snap.
  return data.GetMove(0) && data.GetMove(0)->GetType() == TransformMove::kSnapToBed;
}

// Finds the kind by the request of the step and the mode; false when they don't fit together.
bool FindKind(const SmartPtr<GZxChangeRequest>& step, DirectData::EDirectMode mode, uint16_t& kind) {
  if (const auto* moves = StepOf<TransformData>(step); moves && moves->GetData()) {
    // A snap has no mode of its own: it runs under E_MoveBody and is told from a plain move by its
    // data.
    kind = mode == DirectData::E_RotateBody  ? Kind::kRotateBody
           : mode == DirectData::E_ScaleBody ? Kind::kScaleBody
           : IsSnap(*moves->GetData())       ? Kind::kSnapToBed
                                             : Kind::kMoveBody;
    // Relies on the three body modes standing side by side in the enum. kind is filled even when
    // this is false, so callers must look at the result first.
    return mode >= DirectData::E_MoveBody && mode <= DirectData::E_ScaleBody;
  }
  if (StepOf<MoveFaceData>(step)) {
    kind = mode == DirectData::E_MoveFace ? Kind::kMoveFaces : Kind::kRotateFaces;
    return mode == DirectData::E_MoveFace || mode == DirectData::E_RotateFace;
  }
  kind = mode == DirectData::E_Size ? Kind::kThicken : Kind::kDeleteFaces;
  // The request has to match the mode, too: a thicken request under E_DeleteFace gives false.
  return mode == DirectData::E_Size ? !!StepOf<ThickenData>(step)
                                    : mode == DirectData::E_DeleteFace && StepOf<DelFaceData>(step);
}
}  // namespace

const RequestFacts KVxCreateDirectRequest::facts{{Fail}, L"Create Direct Data", 0x604B62C1, kCannotMake};
const RequestFacts KVxEditDirectRequest::facts{{Fail}, L"Edit Direct Data", 0x604B62C3, kCannotEdit};
const RequestFacts KVxModifyDirectRequest::facts{{Fail}, L"Modify Direct Data", 0, kCannotModify};
const RequestFacts KVxDirectReadDataRequest::facts{{Fail}, L"Read Direct Data", 0x604B62C2, kCannotRead};

// Needs a step and a model, which both callers check before. feature is set even when the step
// fails, and may then be null.
HWxResult DirectStepRequest::RunStep(GZxSceneDoc* document, UloRef<QNxFeature>& feature) {
  const SmartPtr<GZxChangeRequest> step = FirstRequest();
  const auto* moves = StepOf<TransformData>(step);
  const auto* pushes = StepOf<MoveFaceData>(step);
  const auto setComposer = [&](const TransformMove::Composer& composer) {
    if (pushes && pushes->GetData()) {
      // A push takes its move from the composer when it is of the direct kind. The kind stays set
      // after the composer has been taken out.
      pushes->GetData()->SetMove(TransformMove::kDirect);
      pushes->GetData()->GetMove().SetComposer(composer);
    }
    if (!moves || !moves->GetData()) return;
    for (const std::unique_ptr<TransformMove>& move : moves->GetData()->GetMoves()) move->SetComposer(composer);
  };
  const auto* thickens = StepOf<ThickenData>(step);
  const auto setOffsetComposer = [&](const ThickenData::Composer& composer) {
    if (thickens && thickens->GetData()) thickens->GetData()->SetComposer(composer);
  };
  // The lambdas hold this request and call the model through it, so they may not outlive the run.
  setComposer([this](auto&... made) { return data_->Compose(made...); });
  setOffsetComposer([this](auto&... offset) { return data_->ComposeOffset(offset...); });
  HWxResultMessageParent messages;
  HWxResult made = step->Execute(document);
  // The inner models may live on after this request. A composer left in them would reach for a
  // request that is gone, so both are emptied whether the step succeeded or not.
  setComposer({});
  setOffsetComposer({});
  if (moves && !made.IsOk()) {  // such a move is none of the user's own
    constexpr uint32_t kNotMoved = 0xE04B63F1;
    // The code for a move that didn't happen becomes kCannotEdit, and other failures of a
    // transform become kCannotMake. The messages gathered during the run go along with the new
    // result.
    made = Fail(made.Code() == kNotMoved ? kCannotEdit : kCannotMake, 69);
    made.Adopt(messages);
  }
  // Asked for after the run, because a step that creates has no feature before it.
  feature = FeatureOf(step);
  return made;
}

// The model may name a feature that an earlier step began and that went when it was undone.
KVxCreateDirectRequest::KVxCreateDirectRequest(GZxChangeRequest* step, DirectData* data)
    : DirectStepRequest(step, data) {
  if (data && !data->GetDirectFeature()) data->SetDirectFeature(nullptr);
}

HWxResult KVxCreateDirectRequest::_Execute(GZxSceneDoc* document) {
  if (IsEmpty() || !data_) return {};
  const UloRef<QNxPart> part = FeatureFrame::PartOf(document);
  uint16_t kind = 0;
  // Checked before anything is made, so a step that doesn't fit its mode leaves no empty direct
  // feature behind.
  if (!part || !FindKind(FirstRequest(), data_->GetDirectMode(), kind)) return Fail(kCannotMake, 68);
  UloRef<QNxDirectFeature> whole = data_->GetDirectFeature();
  if (!whole) {
    whole = QNx::Make<QNxDirectFeature>(part->GetFragment());
    part->MakeBrowserVisible(whole, nullptr, nullptr, QNxBrowserUtil::eAfter);
    YLxRequestUtil::RegisterRefs({whole});
  }
  HWX_TRY(CompoundFeature::MakeBehind(whole, [&]() -> HWxResult {
    UloRef<QNxFeature> feature;
    HWX_TRY(RunStep(document, feature));
    // Has to come before the kind is set: the attribute that holds the kind belongs to a child of
    // the direct feature.
    CompoundFeature::TakeIn(whole, {feature});
    feature->FindAttribute<QNxDirectFeatureChildAttr>()->SetKind(kind);
    return part->UpdateComponent(false, nullptr);
  }));
  // Set when all has succeeded, so that after a failure the model doesn't name a feature that the
  // failed step began.
  data_->SetDirectFeature(whole);
  return {};
}

void KVxEditDirectRequest::TakeWhatStays(GZxSceneDoc* document, YLxLine& line) {
  const UloRef<QNxFeature> feature = FeatureOf(FirstRequest());
  if (!feature) return line.LeaveOthers();
  // A second model takes the present state of the step, and the line fills the keys it leaves out
  // from there. Changing the distance along X alone thus keeps the other distances, the angle and
  // the picks.
  DirectData before(data_->GetContainingComp());
  const SmartPtr<KVxDirectReadDataRequest> read = new KVxDirectReadDataRequest(&before, feature);
  line.Try(read->Execute(document));
  line.TakeOthersFrom([&](YLxLine& whole) { before.Keys(whole); });
}

HWxResult KVxEditDirectRequest::_Execute(GZxSceneDoc* document) {
  if (IsEmpty() || !data_) return {};
  // A feature without the attribute is no step of a direct edit and can't be edited as one.
  UloRef<QNxFeature> feature = FeatureOf(FirstRequest());
  const auto step = feature ? feature->FindAttribute<QNxDirectFeatureChildAttr>() : nullptr;
  uint16_t kind = 0;
  if (!step || !FindKind(FirstRequest(), data_->GetDirectMode(), kind)) return Fail(kCannotEdit, 92);
  HWX_TRY(RunStep(document, feature));
  // An edit may turn one kind into another, such as a body move into a turn. The kind is renewed
  // after the run, so a failed edit keeps the old one.
  step->SetKind(kind);
  return {};
}

void DirectSteps::Keys(YLxLine& line) {
  line(L"Direct containing component", part);
  line(L"Direct Feature Collector", feature);
  // The flag goes first and decides whether the nodes follow, so a line that deletes nothing has
  // no key for them.
  bool deletes = !deleted.empty();
  line(L"IsDeleteSub", deletes);
  if (deletes) line(L"Direct Feature Delete Nodes", deleted);
}

KVxModifyDirectRequest::KVxModifyDirectRequest(GZxChangeRequest* change, DirectData* data, const QNxNodeSet& deleted) {
  AddRequest(change);
  if (!data) return;
  // Copies what the request needs and keeps no pointer to data. Without data nothing is copied.
  own_ = std::make_unique<DirectSteps>(UloRef<QNxPart>(data->GetContainingComp()));
  own_->feature = data->GetDirectFeature();
  own_->deleted = deleted.Nodes();
  data_ = own_.get();
}

HWxStringResource KVxModifyDirectRequest::GetRequestIdentity() const {
  return IsEmpty() ? HWxStringResource() : FirstRequest()->GetRequestIdentity();
}

HWxResult KVxModifyDirectRequest::_Execute(GZxSceneDoc* document) {
  if (IsEmpty() || !data_) return {};
  const GZxChangeRequest* change = FirstRequest().Get();
  const bool deletes = dynamic_cast<const RQxDeleteRequest*>(change);
  if (!deletes && !dynamic_cast<const SuppressionRequest*>(change)) return Fail(kCannotModify, 124);
  const UloRef<QNxDirectFeature>& whole = data_->feature;
  if (!whole) return Fail(kCannotModify, 125);
  // The steps leave the direct feature while their nodes still exist, since the delete below
  // removes them. Suppressed steps stay where they are.
  for (const UloRef<QNxNode>& step : data_->deleted) {
    if (deletes && step) whole->RemoveChild(step);
  }
  HWX_TRY(GZxCompositChangeRequest::_Execute(document));
  // The feature is asked for again because the delete may have taken it, too. If its one step is
  // deleted, it has no children left and goes as well.
  if (deletes && whole && whole->GetChildren().empty()) {
    QNxFeatureUtil::DeleteNodes(QNxNodeSet{whole}, true);
  } else if (whole) {
    whole->MarkEdited(true);  // its row may stand below fewer bodies
    return FeatureFrame::PartOf(document)->UpdateComponent(false, nullptr);
  }
  return {};
}

HWxResult KVxDirectReadDataRequest::_Execute(GZxSceneDoc* document) {
  if (!data_ || !step_) return Fail(kCannotRead, 134);
  const auto step = step_->FindAttribute<QNxDirectFeatureChildAttr>();
  // The feature is no direct step, which is no failure: the model stays as it was.
  if (!step) return {};
  // The kind is the index, so the order has to follow the numbers of the kinds. E_MoveBody stands
  // here twice because a plain move and a snap share that mode.
  constexpr DirectData::EDirectMode kModes[] = {
      DirectData::E_MoveFace,   DirectData::E_RotateFace, DirectData::E_Size,     DirectData::E_MoveBody,
      DirectData::E_RotateBody, DirectData::E_DeleteFace, DirectData::E_MoveBody, DirectData::E_ScaleBody};
  const UloRef<QNxDirectFeature> whole(step->GetParent());
  // The table has eight entries, so a kind of 8 or more fails here before it is used as an index.
  if (step->GetKind() >= std::size(kModes) || !whole) return Fail(kCannotRead, 141);
  SmartPtr<GZxNoTxnRequest> read;
  switch (step->GetKind()) {
    case Kind::kThicken:
      // Empties the set first, so that faces already in the model don't stay among those of the
      // step.
      data_->GetThickenData()->ClearFacesSet();
      read = new RQxThickenReadDataRequest(data_->GetThickenData(), step_);
      break;
    case Kind::kDeleteFaces:
      read = new RQxDelFaceReadDataRequest(data_->GetDelFaceData(), step_);
      break;
    case Kind::kMoveFaces:
    case Kind::kRotateFaces:
      read = new KVxPushFaceReadDataReq(data_->GetMoveFaceData(), step_);
      break;
    // Takes the body kinds: move, turn, scale and snap are all kept in the one transform model.
    default:
      read = new RQxTransformReadDataRequest(data_->GetMoveBodyData(), step_);
  }
  HWX_TRY(document->ProcessQueryRequest(read));
  // The mode and the feature are set once the inner read has succeeded, and before ReadComposer,
  // which fills in the rest of the model.
  data_->SetDirectMode(kModes[step->GetKind()]);
  data_->SetDirectFeature(whole);
  data_->ReadComposer(document, step_);
  return {};
}
