#include "yl/YLxUtil.h"

#include "gz/GZxSceneDoc.h"
#include "qn/part/QNxPart.h"
#include "tq/KVxPartNode.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/JUxIFxMassProp.h"

void YLxUtil::UpdateMassProps(GZxSceneDoc* document, GZxSceneDoc*) {
  auto* shown = FindInterface<IFxMassProp>(GZx::InterfaceSet(document), HWxGuidForIFxMassProp());
  const UloRef<QNxPart> part(document->GetDesignUnit());
  if (!shown || !part) return;
  ZOxMassPropState whole;
  if (shown->GetPartMassProperties({}, whole, part, 0)) shown->UpdateOWxMassProperties(whole, true, part);
}

std::wstring YLxUtil::GetBrowserName(const UloRef<QNxNode>& node) {
  return node ? node->GetBrowserLabel() : std::wstring();
}

void YLxFaceColorReq::InvalidateSceneBody(const UloRef<KVxPartNode>& part, const std::vector<ZOxENTITY>& faces) {
  if (part && !faces.empty()) part->Invalidate(false, 6);
}

JUxFeatureAutonameUtil* JUxFeatureAutonameUtil::Get() {
  static JUxFeatureAutonameUtil util;
  return &util;
}
