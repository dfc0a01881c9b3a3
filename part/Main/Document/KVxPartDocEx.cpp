/*
 * Leaves the edit mode that a part document is in and then shows the plain model. A table pairs
 * the getter of each mode's context with a function that builds the request ending that mode.
 * AskAndExitEditModes searches the table, has the document process the request, and may leave the
 * flat pattern with a second one. Selections and views are refreshed only if these requests
 * succeed.
 */
#include "Main/Document/KVxPartDocEx.h"

#include <algorithm>

#include "Main/Document/KVxPartDoc.h"
#include "Main/EditModes/SolidEditReq.h"
#include "Main/EditModes/SurfaceRepairReq.h"
#include "Main/Representations/SwitchRepresentationReq.h"
#include "gz/GZxSelectionSet.h"
#include "gz/SVxDocUtil.h"
#include "qn/part/QNxPart.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/YLxCommandCtx.h"

namespace {

using Context = YLxCommandCtx* (GZxSceneDoc::*)(bool create);

struct EditMode {
  Context context;
  GZxChangeRequest* (*leave)(const UloRef<QNxPart>& part);
};

template <class Request>
GZxChangeRequest* Leave(const UloRef<QNxPart>& part) {
  // Some requests need the part and others take nothing. The choice falls at compile time, so one
  // function type fits every row of the table.
  if constexpr (std::is_constructible_v<Request, const UloRef<QNxPart>&>) {
    return new Request(part);
  } else {
    return new Request;
  }
}

// The edit modes in the order in which they are asked; only the first one that is on is left.
constexpr Context flatPattern = &GZxSceneDoc::GetFlatPatternEditCtx;
constexpr EditMode editModes[] = {
    {&GZxSceneDoc::GetCommandCtx, &Leave<NFxSketchDetachReq>},
    {&GZxSceneDoc::GetCommandCtx3d, &Leave<H4xDetachSketch3dReq>},
    {&GZxSceneDoc::GetSolidEditCtx, &Leave<KVxEndSolidEditRequest>},
    {&GZxSceneDoc::GetSurfaceRepairCtx, &Leave<KVxEndSurfaceRepairRequest>},
    {&GZxSceneDoc::GetTSplineCtx, &Leave<NZxExitTSplineRequest>},
    {flatPattern, &Leave<RQxSwitchRepresentationRequest>},
    {&GZxSceneDoc::GetConstructionEnvCtx, &Leave<EVxEndConstructionEnvRequest>},
    {&GZxSceneDoc::Get3DPrintCtx, &Leave<JUx3DPrintEnvExitReq>},
};

// Passing false matters: with true, asking whether a mode is on would make its context.
bool IsOn(KVxPartDoc* document, Context context) { return IsOn((document->*context)(false)); }

// Shows the model as it is without the mode.
void ShowPlainModel(KVxPartDoc* document) {
  std::vector<GZxSceneDoc*> shown{document};
  GZxSceneDoc* active = SVxDocUtil::GetActiveDocument();
  // The active document goes first, and is not listed twice when it is this document.
  if (active && active != document) shown.insert(shown.begin(), active);
  for (GZxSceneDoc* one : shown) {
    one->GetPreviewSelectionSet()->RemoveAll();
    one->GetPreSelectionSet()->RemoveAll();
  }
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(document->GetPart());
  if (node) node->ReFacetBeforeSaving();
  for (GZxSceneDoc* one : shown) one->UpdateViews();
}

}  // namespace

HWxResult KVxPartDocEx::AskAndExitEditModes(KVxPartDoc* document, bool keepFlatPattern, bool, bool leaveFlatPattern,
                                            uint32_t) {
  const auto* mode = std::find_if(std::begin(editModes), std::end(editModes), [&](const EditMode& candidate) {
    // With keepFlatPattern true and leaveFlatPattern false the flat pattern is passed over; if no
    // other mode is on, the function returns below without any request.
    const bool stays = candidate.context == flatPattern && keepFlatPattern && !leaveFlatPattern;
    return !stays && IsOn(document, candidate.context);
  });
  if (mode == std::end(editModes)) return {};
  RemoveAll(document);
  HWxResult left = document->ProcessChangeRequest(mode->leave(document->GetPart()), false, true);
  // The other modes can be entered from the flat pattern. A quiet document keeps what it shows, unless told otherwise.
  const bool staysFlat = keepFlatPattern && !leaveFlatPattern && document->IsQuiet();
  // Say a sketch is open on the flat pattern, with keepFlatPattern true and leaveFlatPattern
  // false. The sketch is left first, then the flat pattern too, unless the document is quiet. If
  // leaving the sketch failed, the flat pattern is not tried.
  if (left.IsOk() && !staysFlat && IsOn(document, flatPattern)) {
    left = document->ProcessChangeRequest(new RQxSwitchRepresentationRequest, false, true);
  }
  if (left.IsOk()) ShowPlainModel(document);
  return left;
}

void KVxPartDocEx::UpdateViewsWithIdentifiedBrowserEntry(KVxPartDoc* document, const UloRef<QNxPart>& part) {
  document->UpdateAllViews();
  // Goes back through the document, so that the hook which PartDocExtra returns gets the call and
  // not just this object.
  document->ExpandPartRepEntry(part);
}
