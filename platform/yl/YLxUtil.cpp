#include "yl/YLxUtil.h"

#include "qn/QNxNode.h"
#include "tq/KVxPartNode.h"
#include "zo/ZOxENTITY.h"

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
