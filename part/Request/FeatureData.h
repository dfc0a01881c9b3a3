#pragma once

#include <cstdint>
#include <vector>

#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"

class QNxAssemblyFeatureData;
class QNxFeature;
class YLxComponentNode;
class ZOxBODY;

// Base of the input models of commands that share one dialog frame: all that the frame asks of them.
class FeatureData {
 public:
  virtual ~FeatureData() = default;

  virtual HWxResult GetAssemblyFeatureDataPacket(QNxAssemblyFeatureData& packet) { return {}; }
  virtual const UloRef<QNxFeature>& GetFeature() const = 0;  // null when one is to be made
  virtual void SetComponentNode(const UloRef<YLxComponentNode>& node) = 0;
  // The node of the component; with `rolled` a model may answer the one as it was before the feature.
  virtual const UloRef<YLxComponentNode>& GetComponentNode(bool rolled) const = 0;
  virtual void SetRolledComponentNode(const UloRef<YLxComponentNode>& node) = 0;
  virtual int GetBoolOp() { return 0; }

  // The preview; a model without one leaves these as they are.
  virtual bool ComputePreviewBodies(std::vector<ZOxBODY*>& bodies) { return false; }
  virtual bool ShowPreviewGraphics() { return false; }
  virtual bool EnoughForPreview() { return false; }
  virtual bool ShowPreviewBodyEdges() { return true; }

 protected:
  FeatureData() = default;
  FeatureData(const FeatureData&) = default;
  FeatureData& operator=(const FeatureData&) = default;

 private:
  bool flag_ = false;  // kept and copied for the commands
  std::uint32_t value_ = 0;
};

// The input model of a request, as the commands hold it.
template <class Data>
class FeatureDataOf : public Data, public FeatureData {
 public:
  using Data::Data;

  const UloRef<QNxFeature>& GetFeature() const override { return Data::GetFeature(); }
  void SetComponentNode(const UloRef<YLxComponentNode>& node) override { node_ = node; }
  const UloRef<YLxComponentNode>& GetComponentNode(bool rolled) const override { return rolled ? rolledNode_ : node_; }
  void SetRolledComponentNode(const UloRef<YLxComponentNode>& node) override { rolledNode_ = node; }

 private:
  UloRef<YLxComponentNode> node_;
  UloRef<YLxComponentNode> rolledNode_;
};
