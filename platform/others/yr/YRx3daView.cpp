#include "others/yr/YRx3daView.h"

#include "gz/GZxSceneDoc.h"
#include "qn/QNxComponent.h"
#include "qn/QNxFragment.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/UloStream.h"

ULO_REGISTER(YRx3daNode)
ULO_REGISTER(YRx3DAnnotation)
ULO_REGISTER(YRx3daToleranceFeature)
ULO_REGISTER(YRx3daDRF)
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
