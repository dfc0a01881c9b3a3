#include "Request/ShrinkWrapReq.h"

#include "Main/Derived/KVxDerivedLink.h"
#include "gz/GZxSceneDoc.h"
#include "qn/part/QNxPart.h"

void KVxShrinkWrapRequest::Inputs(YLxLine& line) {
  line(L"Assembly", assembly_);
  options_.Keys(line);
}

HWxResult KVxShrinkWrapRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxPart> part(document ? document->GetDesignUnit() : nullptr);
  HWX_TRY(KVxDerivedLink::Make(part, assembly_, options_));
  return part->UpdateComponent(false, nullptr);
}
