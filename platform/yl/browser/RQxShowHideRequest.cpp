#include "yl/browser/RQxShowHideRequest.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "yl/browser/YLxDesignViewUtil.h"

YLX_REGISTER_REQUEST(RQxShowHideRequest)

static constexpr HWxSource Fail{"yl\\RQxShowHideRequest"};

HWxResult RQxShowHideRequest::_Execute(GZxSceneDoc*) {
  const auto set = [this](const UloRef<QNxNode>& node) { return YLxDesignViewUtil::SetEntityVisible(node, show_); };
  for (const UloRef<QNxNode>& node : nodes_) {
    if (!node) continue;
    const UloRef<QNxFeature> feature(node);
    const bool isSet =
        feature ? std::all_of(feature->GetOutputBodies().begin(), feature->GetOutputBodies().end(), set) : set(node);
    if (!isSet) return Fail(0xE04BF277, 20);
    node->SetVisible(show_);  // last: the browser then looks at the node again
  }
  return {};
}
