/*
 * Refreshes what is shown of a document's parts and builds texts for the browser from nodes and
 * features. The methods work on their arguments and keep no state between calls.
 */
#include "yl/YLxUtil.h"

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxUnitUtil.h"
#include "tq/KVxPartNode.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/JUxIFxMassProp.h"

void YLxUtil::UpdateMassProps(GZxSceneDoc* document, GZxSceneDoc*) {
  auto* shown = FindInterface<IFxMassProp>(GZx::InterfaceSet(document), HWxGuidForIFxMassProp());
  const UloRef<QNxPart> part(document->GetDesignUnit());
  // Without a reader of mass properties or without a part there is nothing to compute. The result
  // is passed on only when the computation succeeds.
  if (!shown || !part) return;
  ZOxMassPropState whole;
  if (shown->GetPartMassProperties({}, whole, part, 0)) shown->UpdateOWxMassProperties(whole, true, part);
}

std::wstring YLxUtil::GetBrowserName(const UloRef<QNxNode>& node) {
  return node ? node->GetBrowserLabel() : std::wstring();
}

void YLxFaceColorReq::InvalidateSceneBody(const UloRef<KVxPartNode>& part, const std::vector<ZOxENTITY>& faces) {
  // The faces only decide whether anything happens; it is the node of the whole part that is
  // invalidated.
  if (part && !faces.empty()) part->Invalidate(false, 6);
}

JUxFeatureAutonameUtil* JUxFeatureAutonameUtil::Get() {
  static JUxFeatureAutonameUtil util;
  return &util;
}

std::wstring JUxFeatureAutonameUtil::GetExtendedName(const UloRef<QNxFeature>& feature) const {
  GZxSceneDoc* document = feature ? SVxDocUtil::DocumentOf(feature) : nullptr;
  if (!document) return {};
  const QNxUnitContext units(document->GetUnitMgr());
  std::wstring dimensions;
  for (const UloRef<QNxState>& state : feature->GetStates()) {
    const UloRef<QNxReal> dimension(state);
    // Skips states that aren't dimensions, dimensions without a name and those whose value is
    // exactly 0.
    if (!dimension || dimension->GetName().empty() || dimension->GetValue() == 0) continue;
    dimensions += (dimensions.empty() ? L" (" : L" x ") + dimension->Format(units);
  }
  // With every dimension skipped the text is still empty, and no lone bracket may follow the name.
  return dimensions.empty() ? dimensions : dimensions + L")";
}
