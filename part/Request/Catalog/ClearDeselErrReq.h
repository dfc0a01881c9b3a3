#pragma once

#include "qn/node/QNxNode.h"
#include "yl/YLxChildRequest.h"

// Takes away the error that the member table has put on a node, and updates the part.
class KVxClearDeselErrorRequest final : public YLxChildRequest {
  GZX_REQUEST(KVxClearDeselErrorRequest, GZxChangeRequest, L"Clear Desel Error")

 public:
  explicit KVxClearDeselErrorRequest(const UloRef<QNxNode>& node = {})
      : YLxChildRequest(kName, 0x604B6220), node_(node) {}
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override { line(L"Desel Node", node_); }

 private:
  UloRef<QNxNode> node_;
};
