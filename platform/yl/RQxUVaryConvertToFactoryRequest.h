#pragma once

#include <string>
#include <vector>

#include "yl/YLxChildRequest.h"

class QNxDesignUnit;

// Makes a document the factory of the members that its table lists. The table has been written to a spreadsheet, which
// goes with the request.
class RQxUVaryConvertToFactoryRequest final : public YLxChildRequest {
  GZX_REQUEST(RQxUVaryConvertToFactoryRequest, YLxChildRequest, L"RQxUVaryConvertToFactoryRequest")

 public:
  RQxUVaryConvertToFactoryRequest() = default;
  RQxUVaryConvertToFactoryRequest(std::wstring spreadsheet, const UloRef<QNxDesignUnit>&, const std::vector<int>&)
      : spreadsheet_(std::move(spreadsheet)) {}
  ~RQxUVaryConvertToFactoryRequest() override;

  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  std::wstring spreadsheet_;
};
