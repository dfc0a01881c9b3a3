#include "others/yr/YRx3daView.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "qn/node/QNxFragment.h"
#include "qn/part/QNxComponent.h"
#include "tq/TQxScenePath.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/UloStream.h"

ULO_REGISTER(YRx3daViewBrowserRep)
ULO_REGISTER(YRx3daView)
ULO_REGISTER(YRx3daViewAttr)

UloRef<YRx3daView> YLx3daFrameworkUtility::Get3daView(GZxSceneDoc* document) const {
  return document ? Get3daView(document->GetDesignUnit()) : UloRef<YRx3daView>();
}

UloRef<YRx3daView> YLx3daFrameworkUtility::Get3daView(const UloRef<QNxObject>& object) const {
  UloRef<QNxObject> component = object;
  if (const UloRef<YRx3daNode> annotation(object); annotation) {
    component = annotation->GetFragment() ? annotation->GetFragment()->GetContainer() : nullptr;
  }
  const UloRef<YRx3daViewAttr> attribute = component ? component->FindAttribute<YRx3daViewAttr>() : nullptr;
  return attribute ? attribute->GetView() : UloRef<YRx3daView>();
}

UloRef<TQxSceneNode> YLx3daFrameworkUtility::Get3daViewNode(const UloRef<QNxObject>& component) const {
  const UloRef<YRx3daView> view = Get3daView(component);
  return view ? TQxDataUtil::GetSceneTagMap()->GetScene<TQxSceneNode>(view) : UloRef<TQxSceneNode>();
}

UloRef<YLx3daViewNode> YLx3daFrameworkUtility::Get3daViewNodeWithoutDC(const UloRef<TQxSceneNode>& node) const {
  const TQxScenePath path = TQxScenePath::To(node);
  const auto& nodes = path.GetNodes();
  const auto view = std::find_if(nodes.rbegin(), nodes.rend(),
                                 [](const UloRef<TQxSceneNode>& above) { return !!UloRef<YLx3daViewNode>(above); });
  return view == nodes.rend() ? UloRef<YLx3daViewNode>() : UloRef<YLx3daViewNode>(*view);
}

bool YLx3daFrameworkUtility::Find3daSceneNode(const UloRef<YLx3daViewNode>& view, const UloRef<QNxObject>& annotation,
                                              TQxScenePath& path) const {
  const TQxScenePath whole = TQxScenePath::To(TQxDataUtil::GetSceneTagMap()->GetScene<YLx3DAnnotationNode>(annotation));
  const auto from = std::find(whole.GetNodes().begin(), whole.GetNodes().end(), view);
  if (from == whole.GetNodes().end()) return false;
  path = TQxScenePath({from, whole.GetNodes().end()});
  return true;
}
