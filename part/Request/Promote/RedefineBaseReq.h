#pragma once

#include "Request/Promote/BodiesRequest.h"

// Gives a base feature another body. What is built on it stays wherever the new body has faces that stand for the old
// ones.
class RQxRedefineBaseRequest final : public BodiesRequest {
  KVX_REQUEST(RQxRedefineBaseRequest, GZxChangeRequest)
 public:
  RQxRedefineBaseRequest() = default;
  RQxRedefineBaseRequest(PromoteData* data, const UloRef<OYxCollector>& collector) : BodiesRequest(data) {
    if (data) data->SetCollector(collector);
  }

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Keys(YLxLine& line) override { data_->RedefineKeys(line); }

 private:
  zox::TopologyPtr exchanged_;  // with another program: others read it from a file beside the recording
};
