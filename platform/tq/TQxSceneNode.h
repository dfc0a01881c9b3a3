#pragma once

#include <vector>

#include "ulo/UloIDed.h"
#include "wrg/BBox.h"

class TQxAttributeStack;
class TQxGroupNode;
class TQxVisitor;

// A node of the scene of a document: shows a data-model object, or groups others. It may stand under several parents.
class TQxSceneNode : public UloIDed {
  ULO_PERSISTENT(TQxSceneNode, UloIDed, 0)

 public:
  // The object by which the tag map finds the node; null for a node that nobody looks for.
  virtual UloRefBase SceneObject() const { return {}; }
  // The node id of the body that a body node shows; else 0.
  uint32_t GetNodeId() const { return nodeId_; }
  const std::vector<UloRef<TQxGroupNode>>& GetParents() const { return parents_; }

  const UloRef<TQxAttributeStack>& GetAttributeStack() const { return attributes_; }
  void SetAttributeStack(const UloRef<TQxAttributeStack>& stack) { attributes_ = stack; }
  const UloRef<TQxAttributeStack>& MakeAttributeStack();  // when it has none yet

  // Shown or hidden by the user. Of a node of the data model that is its own answer, whatever shows it.
  bool IsVisible() const;
  void SetVisible(bool visible);

  // The box round all that is drawn, in the coordinates of the node; computed at each call.
  virtual BBox GetBoundingBox() const { return {}; }
  virtual WrgMatrix3d Matrix() const { return {}; }
  // Tells that what is drawn is out of date. Nothing is drawn here, so that it was said is all that is kept.
  void Invalidate(bool, uint32_t) { ++invalidations_; }
  void RebuildDisplayListIfNecessary() { ++invalidations_; }
  uint32_t Invalidations() const { return invalidations_; }

  // The whole tree below, depth first.
  virtual void Accept(TQxVisitor* visitor);

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(nodeId_);
    a(parents_);
    a(attributes_);
    a(visible_);
  }

 protected:
  TQxSceneNode() = default;
  void KeepNodeId(uint32_t id) { nodeId_ = id; }

  void OnDelete() override;
  void Appeared() override;
  void Vanished() override;
  // Whether the node is hidden together with its object, and not for itself.
  virtual bool HidesWithObject() const { return true; }

 private:
  friend class TQxGroupNode;

  UloField<uint32_t> nodeId_;
  UloField<std::vector<UloRef<TQxGroupNode>>> parents_;
  UloField<UloRef<TQxAttributeStack>> attributes_;
  UloField<bool> visible_ = true;
  uint32_t invalidations_ = 0;
};

class TQxGroupNode : public TQxSceneNode {
  ULO_PERSISTENT(TQxGroupNode, TQxSceneNode, 0)

 public:
  TQxGroupNode() = default;

  // At the end; the same child stands once.
  void AddChild(const UloRef<TQxSceneNode>& child);
  void RemoveChild(const UloRef<TQxSceneNode>& child);
  const std::vector<UloRef<TQxSceneNode>>& GetChildren() const { return children_; }
  // The first child of the class.
  template <class Node>
  UloRef<Node> FindChild() const {
    return UloRef<Node>::Trusted(FindChild(Node::Meta()));
  }
  UloRef<TQxSceneNode> FindChild(const UloMetaType* type) const;

  BBox GetBoundingBox() const override;
  void Accept(TQxVisitor* visitor) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<TQxSceneNode>(this);
    a(children_);
  }

 protected:
  void OnDelete() override;

 private:
  UloField<std::vector<UloRef<TQxSceneNode>>> children_;
};

// Called for every node of a tree; sorts them by class itself.
class TQxVisitor {
 public:
  virtual ~TQxVisitor() = default;
  virtual void Visit(TQxSceneNode&) {}
  virtual void VisitGroup(TQxGroupNode&) {}
};
