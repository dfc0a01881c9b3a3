/*
 * Applies one visibility to a list of nodes, after the checks of the base class and of the active
 * design view's lock.
 */
#include "yl/browser/RQxShowHideRequest.h"

#include "gz/GZxDesignViewManager.h"
#include "gz/GZxSceneDoc.h"
#include "qn/node/QNxNode.h"

static constexpr HWxSource Fail{"yl\\RQxShowHideRequest"};

HWxResult RQxShowHideRequest::ValidateInputs(GZxSceneDoc* document) {
  HWX_TRY(YLxChildRequest::ValidateInputs(document));
  const UloRef<GZxDesignViewManager> views = document->GetDesignViewMgr();
  const UloRef<GZxDesignView> view = views ? views->GetActiveDesignView(false) : nullptr;
  return view && view->IsLocked() ? Fail(0xE04BF277, 14) : HWxResult();
}

HWxResult RQxShowHideRequest::_Execute(GZxSceneDoc*) {
  for (const UloRef<QNxNode>& node : nodes_) {
    // Stops at the first node that can't be changed; the nodes before it have been handled by
    // then.
    if (!YLxDesignViewUtil::SetEntityVisible(node, show_, where_)) return Fail(0xE04BF277, 20);
  }
  return {};
}
