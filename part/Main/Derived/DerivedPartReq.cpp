#include "Main/Derived/DerivedPartReq.h"

#include "Main/Derived/KVxDerivedLink.h"
#include "Main/Derived/KVxSrvRootDPNode.h"
#include "gz/GZxSceneDoc.h"
#include "qn/compute/QNxSpoiltNodes.h"

namespace {
constexpr HWxSource Fail{"Request\\MakePart\\DerivedPartReq"};
constexpr uint32_t kNoPart = 0xE04BF211;
}  // namespace

HWxResult RQxDerivedPartRequest::_Execute(GZxSceneDoc*) {
  HWX_TRY(KVxDerivedLink::Make(*root_));
  return UloRef<QNxPart>(root_->GetTrgFragment()->GetContainer())->UpdateComponent(false, nullptr);
}

// Lines written by hand may leave the part to the document. Whatever form is shown, the folded one follows its sources.
HWxResult KVxUpdateDerivedRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  part_ = UloRef<QNxPart>(document ? document->GetPrimaryDesignUnit() : nullptr);
  return YLxChildRequest::InitFromTranscript(document, line);
}

HWxResult KVxUpdateDerivedRequest::_Execute(GZxSceneDoc*) {
  if (!part_) return Fail(kNoPart, 121);
  QNxSpoiltNodes spoilt(part_);
  KVxDerivedLink::FollowAll(part_);
  (void)part_->UpdateComponent(false, nullptr);
  spoilt.TellAsWarnings();  // what needs bodies that the sources no longer have
  return {};
}
