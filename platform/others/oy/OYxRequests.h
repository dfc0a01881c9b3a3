#pragma once

#include "others/oy/OYxCollector.h"
#include "yl/YLxChildRequest.h"

// Empties a collector.
class OYxRemoveAllEntitiesRequest final : public YLxChildRequest {
  GZX_REQUEST(OYxRemoveAllEntitiesRequest, YLxChildRequest, L"OYxRemoveAllEntitiesRequest")

 public:
  explicit OYxRemoveAllEntitiesRequest(const UloRef<OYxCollector>& collector = {}) : collector_(collector) {}
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override { line(L"Collector", collector_); }

 private:
  UloRef<OYxCollector> collector_;
};
