#pragma once

#include "qn/node/QNxNodeSet.h"
#include "yl/feature/NamedRequest.h"

// Nodes of a part that are to be switched off or on, in an order.
class SuppressData {
 public:
  explicit SuppressData(const QNxNodeSet& features) : features_(features) {}
  virtual ~SuppressData() = default;
  const QNxNodeSet& GetFeatures() const { return features_; }

 private:
  QNxNodeSet features_;
};

// Switches nodes off or on, and with a group, such as a client feature, what it holds.
HWxResult SwitchFeatures(const QNxNodeSet& nodes, bool suppresses);

// Base of the requests that switch features off and on. Features that can't be computed any more, or not yet, are shown
// so; only a feature that is switched on and fails ends the request.
class SuppressionRequest : public ModelRequest<SuppressData, NamedRequest> {
 public:
  HWxResult _PreExecute(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;
  HWxResult _PostExecute(GZxSceneDoc* document) override;

 protected:
  SuppressionRequest(bool suppresses, SuppressData* data) : ModelRequest(data), suppresses_(suppresses) {}
  void Inputs(YLxLine& line) override;

 private:
  QNxNodeSet GetFeatures() const { return data_ ? data_->GetFeatures() : QNxNodeSet(); }

  bool suppresses_;
};

class RQxSuppressRequest final : public SuppressionRequest {
  KVX_REQUEST(RQxSuppressRequest, GZxChangeRequest)
 public:
  explicit RQxSuppressRequest(SuppressData* data = nullptr) : SuppressionRequest(true, data) {}
};

class RQxUnsuppressRequest final : public SuppressionRequest {
  KVX_REQUEST(RQxUnsuppressRequest, GZxChangeRequest)
 public:
  explicit RQxUnsuppressRequest(SuppressData* data = nullptr) : SuppressionRequest(false, data) {}
};
