#pragma once

#include <unordered_map>

#include "tq/TQxSceneNode.h"

class KVxSingleFeatureOutline;
class QNxBrowserCollector;
class QNxComponent;
class QNxFeature;
class QNxNode;

// Node of a component of the document.
class YLxComponentNode : public TQxGroupNode {
  ULO_PERSISTENT(YLxComponentNode, TQxGroupNode, 0)

 public:
  // An active node answers its bodies.
  bool IsActive() const { return active_; }
  void Activate() { active_ = true; }

  // The part whose body a body node shows.
  const UloRef<QNxComponent>& GetLogicalComponent() const { return component_; }
  void SetLogicalComponent(const UloRef<QNxComponent>& component) { component_ = component; }

  // Bodies that are rolled back show through the node itself: there is never a second one in its place.
  bool HasSurrogateNode() const { return false; }
  UloRef<YLxComponentNode> GetSurrogateNode() const { return {}; }

  // How single features are drawn while they are picked
  void AddFeatureOutline(const UloRef<QNxFeature>& feature, const UloRef<KVxSingleFeatureOutline>& outline);
  void InvalidateFeatureOutline(const UloRef<QNxNode>& feature);
  void InvalidateCompositeFeatureOutline(const UloRef<QNxBrowserCollector>& collector);
  UloRef<KVxSingleFeatureOutline> GetFeatureOutline(const UloRef<QNxFeature>& feature) const;  // null for none

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<TQxGroupNode>(this);
    a(component_);
    a(outlines_);
  }

 protected:
  YLxComponentNode() = default;

 private:
  UloField<bool> active_;  // not stored
  UloField<UloRef<QNxComponent>> component_;
  UloField<std::unordered_map<UloRef<QNxNode>, UloRef<KVxSingleFeatureOutline>>> outlines_;
};
