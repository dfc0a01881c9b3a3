#pragma once

#include "others/oy/OYxCollector.h"
#include "tq/TQxObjectNode.h"

class KVxPartNode;

// Shows the bodies of a construction environment.
class EVxMultiBodyNode final : public TQxObjectNode<EVxMultiBodyNode, OYxCollector> {
  ULO_PERSISTENT(EVxMultiBodyNode, TQxGroupNode, 0)

 public:
  EVxMultiBodyNode(const UloRef<KVxPartNode>& partNode, const UloRef<OYxCollector>& collector)
      : TQxObjectNode(collector) {}

  const UloRef<OYxCollector>& GetCollector() const { return GetObject(); }
  // The collector has its bodies ready, or is about to lose them.
  void OnInitialize(const UloRef<OYxCollector>& collector) { Invalidate(true, 6); }
  void OnTerminate() { Invalidate(true, 6); }
  bool IsOpaque() const { return !translucent_; }
  void SetOpaque(bool opaque) { translucent_ = !opaque; }
  BBox GetBoundingBox() const override;

  template <class Archive>
  void Fields(Archive& a) {
    TQxObjectNode::Fields(a);
    a(translucent_);
  }

 private:
  EVxMultiBodyNode() : TQxObjectNode({}) {}

  UloField<bool> translucent_;
};

// The place of a construction environment in the scene of its part.
class EVxInstanceNode final : public TQxObjectNode<EVxInstanceNode, OYxCollector> {
  ULO_PERSISTENT(EVxInstanceNode, TQxGroupNode, 0)

 public:
  // The group holds the nodes of the environment, in a segment of their own.
  EVxInstanceNode(const UloRef<KVxPartNode>& partNode, const UloRef<TQxGroupNode>& group,
                  const UloRef<OYxCollector>& collector)
      : TQxObjectNode(collector), group_(group) {}

  const UloRef<TQxGroupNode>& GetOYRootNode() const { return group_; }
  UloRef<EVxMultiBodyNode> GetMultiBodyNode() const;  // the first one
  std::vector<UloRef<EVxMultiBodyNode>> GetMultiBodyNodes() const;
  void GetCollectors(std::vector<UloRef<OYxCollector>>& collectors) const;
  BBox GetBoundingBox() const override { return group_.Get() ? group_->GetBoundingBox() : BBox(); }

  template <class Archive>
  void Fields(Archive& a) {
    TQxObjectNode::Fields(a);
    a(group_);
  }

 private:
  EVxInstanceNode() : TQxObjectNode({}) {}

  UloField<UloRef<TQxGroupNode>> group_;
};
