#pragma once

#include "qn/node/QNxNodeSet.h"
#include "yl/YLxChildRequest.h"

// Shows or hides nodes; of a feature, the bodies that come out of it.
class RQxShowHideRequest final : public YLxChildRequest {
  GZX_REQUEST(RQxShowHideRequest, YLxChildRequest, L"RQxShowHideRequest")

 public:
  RQxShowHideRequest() = default;
  RQxShowHideRequest(QNxNodes nodes, bool show) : nodes_(std::move(nodes)), show_(show) {}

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
};
