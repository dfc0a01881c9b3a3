/*
 * Creates and edits shrink-wraps: Inputs passes the link or assembly and the options through a
 * line, _Execute hands them to KVxDerivedLink and then updates the part.
 */
#include "Request/ShrinkWrapReq.h"

#include "Main/Derived/KVxDerivedLink.h"
#include "Request/Delete/DeleteRequest.h"
#include "gz/GZxSceneDoc.h"
#include "qn/compute/QNxSpoiltNodes.h"
#include "qn/part/QNxPart.h"

void KVxShrinkWrapRequest::Inputs(YLxLine& line) {
  line(L"Assembly", assembly_);
  options_.Keys(line);
}

HWxResult KVxShrinkWrapRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxPart> part(document ? document->GetPrimaryDesignUnit() : nullptr);
  HWX_TRY(KVxDerivedLink::Make(part, assembly_, options_));
  return part->UpdateComponent(false, nullptr);
}

void KVxEditShrinkWrapRequest::Inputs(YLxLine& line) {
  line(L"Shrink-Wrap", link_);
  const auto wrap = link_ ? link_->FindAttribute<KVxShrinkWrapAttribute>() : nullptr;
  // Options that a line written by hand leaves out come from the present ones. This must precede
  // options_.Keys, which reads them.
  if (line.IsByHand() && wrap) {
    ShrinkWrapOptions before = wrap->GetOptions();
    line.TakeOthersFrom([&](YLxLine& whole) { before.Keys(whole); });
  }
  options_.Keys(line);
}

// Edits the shrink-wrap. What was made of bodies that are left out now stays, and the user is told.
HWxResult KVxEditShrinkWrapRequest::_Execute(GZxSceneDoc* document) {
  QNxNodes leftOut;
  HWX_TRY(KVxDerivedLink::Change(link_, options_, leftOut));
  const UloRef<QNxPart> part(link_->GetFragment()->GetContainer());
  // Set up before the deletion and the update, and reports after both.
  QNxSpoiltNodes spoilt(part);
  if (!leftOut.empty()) {
    DeleteData rows{QNxNodeSet(leftOut)};
    // Things built on the left-out nodes must outlast them.
    rows.deleteDependents = false;
    HWX_TRY(SmartPtr<RQxDeleteRequest>(new RQxDeleteRequest(&rows))->Execute(document));
  }
  (void)part->UpdateComponent(false, nullptr);
  spoilt.TellAsWarnings();
  return {};
}
