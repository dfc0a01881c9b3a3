#include "Main/KVxPartDocEx.h"

#include "Main/KVxPartDoc.h"
#include "qn/QNxPart.h"
#include "yl/YLxCommandCtx.h"

namespace {

struct EditMode {
  YLxCommandCtx* (GZxSceneDoc::*context)(bool create);
  GZxChangeRequest* (*leave)(const UloRef<QNxPart>& part);
};

template <class Request>
GZxChangeRequest* Leave(const UloRef<QNxPart>& part) {
  return new Request(part);
}

// In the order in which they are asked; only the first one that is on is left.
constexpr EditMode editModes[] = {
    {&GZxSceneDoc::GetCommandCtx, &Leave<NFxSketchDetachReq>},
    {&GZxSceneDoc::GetCommandCtx3d, &Leave<H4xDetachSketch3dReq>},
    {&GZxSceneDoc::GetTSplineCtx, &Leave<NZxExitTSplineRequest>},
    {&GZxSceneDoc::GetConstructionEnvCtx, &Leave<EVxEndConstructionEnvRequest>},
    {&GZxSceneDoc::Get3DPrintCtx, &Leave<JUx3DPrintEnvExitReq>},
};

}  // namespace

HWxResult KVxPartDocEx::AskAndExitEditModes(KVxPartDoc* document, bool, bool, bool, uint32_t) {
  for (const EditMode& mode : editModes) {
    YLxCommandCtx* context = (document->*mode.context)(false);
    if (!context || !context->IsEnabled()) continue;
    RemoveAll(document);
    return document->ProcessChangeRequest(mode.leave(document->GetPart()), false, true);
  }
  return {};
}

void KVxPartDocEx::UpdateViewsWithIdentifiedBrowserEntry(KVxPartDoc* document, const UloRef<QNxPart>& part) {
  document->UpdateAllViews();
  document->ExpandPartRepEntry(part);
}
