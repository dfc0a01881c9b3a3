#pragma once

#include "tq/TQxSceneNode.h"
#include "ulo/Ulo.h"

// Node of one data-model object, found by it in the tag map:
//   class YLxWorkplaneNode final : public TQxObjectNode<YLxWorkplaneNode, QNxPlane> { … };
template <class Self, class Object>
class TQxObjectNode : public TQxGroupNode {
 public:
  // Makes the node of an object below that of its part; null when the part has none.
  static UloRef<Self> BuildSceneNode(const UloRefBase& part, const UloRef<Object>& object);

  UloRefBase SceneObject() const override { return object_.Get(); }
  const UloRef<Object>& GetObject() const { return object_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<TQxGroupNode>(this);
    a(object_);
  }

 protected:
  explicit TQxObjectNode(const UloRef<Object>& object) : object_(object) {}

 private:
  UloField<UloRef<Object>> object_;
};

namespace TQx {
UloRef<TQxGroupNode> NodeOfPart(const UloRefBase& part);

// Makes a node in the segment of its parent, as the last child; null without a parent.
template <class Node, class... Args>
UloRef<Node> MakeChild(const UloRef<TQxGroupNode>& parent, Args&&... args) {
  TQxGroupNode* group = parent.Get();
  if (!group) return {};
  UloRef<Node> node(Ulo::New<Node>(group->Segment(), std::forward<Args>(args)...));
  group->AddChild(node);
  return node;
}
}  // namespace TQx

template <class Self, class Object>
UloRef<Self> TQxObjectNode<Self, Object>::BuildSceneNode(const UloRefBase& part, const UloRef<Object>& object) {
  return TQx::MakeChild<Self>(TQx::NodeOfPart(part), object);
}
