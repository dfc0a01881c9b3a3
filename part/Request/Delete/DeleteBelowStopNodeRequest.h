#pragma once

#include <string>
#include <vector>

#include "qn/browser/QNxBrowserNodes.h"
#include "qn/node/QNxNodeSet.h"
#include "yl/YLxChildRequest.h"

// Deletes all that stands below the end of a part.
class RQxDeleteBelowStopNodeRequest final : public YLxChildRequest {
  GZX_REQUEST(RQxDeleteBelowStopNodeRequest, GZxChangeRequest, L"Delete Below Stopnode")
 public:
  explicit RQxDeleteBelowStopNodeRequest(const UloRef<QNxStopNode>& stopNode = {}, bool sheetMetalPart = false)
      : YLxChildRequest(kName, 0x604B6278), stopNode_(stopNode), sheetMetalPart_(sheetMetalPart) {}

  HWxStringResource GetRequestIdentity() const override {
    return HWxStringResource(sheetMetalPart_ ? 0x604B6279 : 0x604B6278);
  }
  HWxResult _Execute(GZxSceneDoc* document) override;
  HWxResult _PostExecute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  UloRef<QNxStopNode> stopNode_;
  std::vector<std::wstring> deletedNames_;
  QNxNodeSet leftOut_;  // in the edit of a part family, where nothing is deleted
  bool sheetMetalPart_ = false;
};
