#include "yl/browser/RQxShowHideRequest.h"

#include "qn/node/QNxNode.h"
#include "yl/browser/YLxDesignViewUtil.h"

YLX_REGISTER_REQUEST(RQxShowHideRequest)

static constexpr HWxSource Fail{"yl\\RQxShowHideRequest"};

HWxResult RQxShowHideRequest::_Execute(GZxSceneDoc*) {
  for (const UloRef<QNxNode>& node : nodes_) {
    if (!YLxDesignViewUtil::SetEntityVisible(node, show_)) return Fail(0xE04BF277, 20);
  }
  return {};
}
