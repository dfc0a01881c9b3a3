#include "others/yr/YLxIfx3daUtils.h"

#include "others/yr/YRx3daView.h"
#include "qn/part/QNxComponent.h"

UloRef<QNxNode> YLxIfx3daUtils::Get3daViewAsQNxNode(const UloRef<QNxComponent>& component) {
  return YLx3daFrameworkUtility().Get3daView(component);
}
