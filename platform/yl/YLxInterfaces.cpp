#include "yl/YLxInterfaces.h"

#include "gz/OWxStylesManager.h"
#include "gz/SVxDocUtil.h"
#include "qn/part/QNxComponent.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "yl/YLxVelmorUtil.h"
#include "yl/browser/YLxDesignViewUtil.h"

bool YLxIFxStandardUtil::IsStyleExisting(const UloRef<QNxComponent>& component, const std::wstring& name) {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(component);
  return document &&
         !YLxVelmorUtil::GetStyleByAnyName(document, OWxStylesManager::c_RenderingCollection, name).IsNull();
}

bool YLxIFxSceneAccessUtil::GetDisplayCorners(const UloRef<QNxPlane>& plane, WrgPoint3d& lowerLeft,
                                              WrgPoint3d& upperRight) {
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<YLxWorkplaneNode>(plane);
  if (!node) return false;
  lowerLeft = node->GetLowerLeft();
  upperRight = node->GetUpperRight();
  return true;
}

void YLxIFxSceneAccessUtil::UpdateNodeVisibility(const UloRef<QNxNode>& node, bool visible) {
  YLxDesignViewUtil::SetEntityVisible(node, visible);
}
