#include "others/yr/YRx3daView.h"

#include "gz/GZxSceneDoc.h"
#include "qn/QNxComponent.h"
#include "qn/QNxFragment.h"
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

// Annotations stand below one parent each.
static UloRef<TQxGroupNode> Above(const UloRef<TQxSceneNode>& node) {
  return node->GetParents().empty() ? UloRef<TQxGroupNode>() : node->GetParents().front();
}

UloRef<YLx3daViewNode> YLx3daFrameworkUtility::Get3daViewNodeWithoutDC(const UloRef<TQxSceneNode>& node) const {
  UloRef<TQxSceneNode> above = node;
  while (above && !UloRef<YLx3daViewNode>(above)) above = Above(above);
  return UloRef<YLx3daViewNode>(above);
}

bool YLx3daFrameworkUtility::Find3daSceneNode(const UloRef<YLx3daViewNode>& view, const UloRef<QNxObject>& annotation,
                                              TQxScenePath& path) const {
  TQxScenePath::Nodes nodes;
  UloRef<TQxSceneNode> node = TQxDataUtil::GetSceneTagMap()->GetScene<YLx3DAnnotationNode>(annotation);
  for (; node; node = Above(node)) {
    nodes.push_back(node);
    if (node != view) continue;
    path = TQxScenePath({nodes.rbegin(), nodes.rend()});
    return true;
  }
  return false;
}
