/*
 * Decides whether a part document is out of date and brings it up to date with a single change
 * request. NeedsUpdate() gathers the possible reasons, and Update() picks the request by the first
 * one that fits, with open modes before derived sources and a plain update last.
 */
#include "Interfaces/KVxIFxUpdate.h"

#include "Main/Derived/DerivedPartReq.h"
#include "Main/Derived/KVxDerivedLink.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/EditModes/SolidEditReq.h"
#include "Main/EditModes/SurfaceRepairReq.h"
#include "gz/GZxSelectionSet.h"
#include "others/ufr/UFRx.h"
#include "qn/part/QNxPart.h"
#include "yl/YLxCommandCtx.h"
#include "yl/feature/RollUtil.h"

namespace {

// A missing part counts as up to date.
bool IsBehind(const UloRef<QNxPart>& part) {
  constexpr int waitsForUpdate = 3;
  return part && part->GetFragment()->GetFragmentState() == waitsForUpdate;
}

// The cast gives null for a context of another kind, which then counts as not rolled back.
bool IsRolledBack(const YLxCommandCtx* mode) {
  const auto* target = dynamic_cast<const YLxTargetCtx*>(mode);
  return IsOn(target) && target->IsRolledBack();
}

}  // namespace

bool KVxIFxUpdate::NeedsUpdate() {
  const UFRxComponent* component = UFRx::ComponentOf(document_->GetPart());
  return IsBehind(document_->GetPart()) || IsBehind(document_->GetPrimaryPart()) ||
         (component && component->Field(UFRxNotificationField::kShapeChangePending).CumulativeBool()) ||
         KVxDerivedLink::IsAnyOutOfDate(document_->GetPrimaryPart()) || IsRolledBack(document_->GetCommandCtx(false)) ||
         IsRolledBack(document_->GetCommandCtx3d(false)) || IsRolledBack(document_->GetTSplineCtx(false)) ||
         IsOn(document_->GetSolidEditCtx(false)) || IsOn(document_->GetSurfaceRepairCtx(false));
}

// Updates the part. Where a mode has rolled it back, leaving the mode does that.
HWxResult KVxIFxUpdate::Update() {
  document_->GetPreSelectionSet()->RemoveAll();
  // With nothing to update, this reports what is behind among the derived links and returns a
  // default result without a request.
  if (!NeedsUpdate()) return KVxDerivedLink::TellWhatIsBehind(document_->GetPrimaryPart()), HWxResult();
  SmartPtr<GZxChangeRequest> request;
  bool isUpdate = false;
  if (IsOn(document_->GetSolidEditCtx(false))) {
    request = new KVxEndSolidEditRequest;
  } else if (IsOn(document_->GetSurfaceRepairCtx(false))) {
    request = new KVxEndSurfaceRepairRequest;
  } else if (KVxDerivedLink::IsAnyOutOfDate(document_->GetPrimaryPart())) {
    request = new KVxUpdateDerivedRequest(document_->GetPrimaryPart());
  } else {
    const UloRef<QNxPart> primary = document_->GetPrimaryPart();
    // The primary part goes first if its fragment waits. Otherwise the document's current part is
    // updated, even if the reason was something else, such as a pending shape change.
    request = new KVxUpdateRequest(IsBehind(primary) ? primary : document_->GetPart());
    isUpdate = true;
  }
  // A failed request returns here, so the views are refreshed after success only.
  HWX_TRY(document_->ProcessChangeRequest(request, false, isUpdate));
  document_->UpdateViews();
  return {};
}
