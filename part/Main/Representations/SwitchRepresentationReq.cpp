/*
 * Switches a part document to another representation, and writes and reads the transcript line
 * that repeats the switch. Script and InitFromTranscript mirror each other: one replaces the GUID
 * of the folded part by that of the database, the other turns it back. _Execute leaves an open
 * sketch, settles the target and lets the document do the switch.
 */
#include "Main/Representations/SwitchRepresentationReq.h"

#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "others/yr/YRx3daView.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "ulo/UloDatabase.h"
#include "yl/YLxCommandCtx.h"
#include "yl/feature/FeatureRequest.h"

namespace {
constexpr HWxSource Fail{"SwitchRepresentationReq"};
constexpr uint32_t notSwitched = 0xE04B63D0;
const wchar_t* const targetKey = L"TargetGuid";

// The folded part goes by the GUID of the document on a line, so that the line can run on another one.
HWxGUID FoldedOf(GZxSceneDoc* document) {
  auto* part = dynamic_cast<KVxPartDoc*>(document);
  const UloRef<KVxPartRepresentationMgr> manager = part ? part->GetRepresentationManager() : nullptr;
  // Null for a document that is no part or has no manager.
  return manager ? manager->GetPrimaryRepresentationGUID() : HWxGUID();
}

// A sketch that was hidden before it was edited is hidden again.
void LeaveSketch(KVxPartDoc* document) {
  auto edits = [](YLxCommandCtx* context, auto get) { return IsOn(context) && (context->*get)(); };
  // The 3D sketch is looked at only if no planar sketch is being edited.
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
  // If the folded part is F and the database D, target F is written as D; a flat pattern keeps its
  // own GUID.
  HWxGUID target = FoldedOf(document) == target_ ? document->GetUloDb()->GetGuid() : target_;
  inputs(targetKey, target);
  HWX_TRY(inputs.Result());
  return FeatureFrame::WriteLine(document, kName, inputs.Text());
}

HWxResult RQxSwitchRepresentationRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  target_ = {};
  YLxLine inputs(line);
  inputs.Later(targetKey, target_);
  const HWxGUID recorded = SVxUtil::GetTranscriptMgr()->GetRecordedDatabaseGuid(line);
  // Compares with the database recorded in the line, not the current one, and takes the folded
  // part of the current document. Without the null check, a line with neither GUID would switch to
  // the folded part instead of the first inactive one.
  if (!recorded.IsNull() && target_ == recorded) target_ = FoldedOf(document);
  return inputs.Result();
}

HWxResult RQxSwitchRepresentationRequest::_Execute(GZxSceneDoc* document) {
  auto* part = dynamic_cast<KVxPartDoc*>(document);
  if (!part) return Fail(notSwitched, 92);
  LeaveSketch(part);
  const UloRef<KVxPartRepresentationMgr> representations = part->GetRepresentationManager();
  if (representations) {
    if (target_.IsNull()) target_ = representations->GetNonActiveRepGUID();
    // Already being there counts as success, but any sketch has been left by then.
    if (target_ == representations->GetActiveRepresentationGUID()) return {};
  }
  if (!part->SwitchActiveRepresentation(target_)) return Fail(notSwitched, 141);
  YRx3dAnnotationUtil::NotifyAutoScaleUpdateUI(part->GetPart());
  return {};
}
