/*
 * Switches a part document to another representation and carries the target through the
 * transcript. Execution first leaves a sketch that is being edited, then settles the target and
 * switches. A null target means the representation that isn't active, so a line without a GUID
 * toggles between the two.
 */
#include "Request/SwitchRepresentationReq.h"

#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "others/yr/YRx3daView.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "yl/YLxCommandCtx.h"
#include "yl/feature/FeatureRequest.h"

namespace {
constexpr HWxSource Fail{"SwitchRepresentationReq"};
constexpr uint32_t notSwitched = 0xE04B63D0;
const wchar_t* const targetKey = L"TargetGuid";

// A sketch that was hidden before it was edited is hidden again.
void LeaveSketch(KVxPartDoc* document) {
  // IsOn is tested first, so the sketch is only asked of a context that is on.
  auto edits = [](YLxCommandCtx* context, auto get) { return IsOn(context) && (context->*get)(); };
  // A plane sketch goes first; the context for sketches in space is looked at only when there is
  // none.
  if (YLxCommandCtx* plane = document->GetCommandCtx(false); edits(plane, &YLxCommandCtx::GetSketch)) {
    plane->Detach(!plane->GetSketch()->IsVisible());
  } else if (YLxCommandCtx* space = document->GetCommandCtx3d(false); edits(space, &YLxCommandCtx::GetSketch3d)) {
    space->Detach(!space->GetSketch3d()->IsVisible());
  }
}
}  // namespace

RQxSwitchRepresentationRequest::RQxSwitchRepresentationRequest(const HWxGUID& target)
    : GZxChangeRequest(UloDBCommandClassificationStates{2}), target_(target) {}

HWxStringResource RQxSwitchRepresentationRequest::GetRequestIdentity() const { return HWxStringResource(0x604B628D); }

HWxResult RQxSwitchRepresentationRequest::Script(GZxSceneDoc* document) {
  YLxLine inputs;
  inputs(targetKey, target_);
  HWX_TRY(inputs.Result());
  return FeatureFrame::WriteLine(document, kName, inputs.Text());
}

HWxResult RQxSwitchRepresentationRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  // Cleared so that a line without the key doesn't keep an older target.
  target_ = {};
  YLxLine inputs(line);
  inputs.Later(targetKey, target_);
  return inputs.Result();
}

HWxResult RQxSwitchRepresentationRequest::_Execute(GZxSceneDoc* document) {
  auto* part = dynamic_cast<KVxPartDoc*>(document);
  if (!part) return Fail(notSwitched, 92);
  LeaveSketch(part);
  const UloRef<KVxPartRepresentationMgr> representations = part->GetRepresentationManager();
  if (representations) {
    // The choice is stored in target_, so a Script call after this writes the representation that
    // was really taken.
    if (target_.IsNull()) target_ = representations->GetNonActiveRepGUID();
    // Already active counts as success, though the sketch has been left by then.
    if (target_ == representations->GetActiveRepresentationGUID()) return {};
  }
  if (!part->SwitchActiveRepresentation(target_)) return Fail(notSwitched, 141);
  YRx3dAnnotationUtil::NotifyAutoScaleUpdateUI(part->GetPart());
  return {};
}
