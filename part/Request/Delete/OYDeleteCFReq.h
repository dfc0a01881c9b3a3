#pragma once

#include "others/oy/OYxCollector.h"
#include "yl/YLxChildRequest.h"

// Takes the construction environment of a part down: its folder goes, all its collectors are emptied, and the given one
// ends.
class OYDeleteCFReq final : public YLxChildRequest {
  GZX_REQUEST(OYDeleteCFReq, GZxChangeRequest, L"DeleteCFReq")
 public:
  explicit OYDeleteCFReq(const UloRef<OYxCollector>& collector = {})
      : YLxChildRequest(kName, 0x604B6224), collector_(collector) {}

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult CacheInputStrings() override { return KeepInputs(); }
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override { line(L"Collector", collector_); }

 private:
  UloRef<OYxCollector> collector_;
};
