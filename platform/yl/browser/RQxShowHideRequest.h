#pragma once

#include "qn/node/QNxNodeSet.h"
#include "yl/YLxChildRequest.h"
#include "yl/browser/YLxDesignViewUtil.h"

// Shows or hides nodes; of a feature, the bodies that come out of it.
class RQxShowHideRequest final : public YLxChildRequest {
  GZX_REQUEST(RQxShowHideRequest, YLxChildRequest, L"RQxShowHideRequest")

 public:
  RQxShowHideRequest() = default;
  RQxShowHideRequest(QNxNodes nodes, bool show, YLxDesignViewUtil::EWhere where = YLxDesignViewUtil::E_ActiveView)
      : nodes_(std::move(nodes)), show_(show), where_(where) {}

  HWxResult ValidateInputs(GZxSceneDoc* document) override;  // users don't change what a locked design view shows
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override {
    line(L"Nodes", nodes_);
    line(L"Show", show_);
  }

 private:
  QNxNodes nodes_;
  bool show_ = true;
  YLxDesignViewUtil::EWhere where_ = YLxDesignViewUtil::E_ActiveView;  // a step of another request may mean all
};
