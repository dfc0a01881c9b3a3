/*
 * Keeps both sides of each scene link in step: a group lists its children, and a child lists the
 * groups it stands under. AddChild and RemoveChild change the two lists together, and deletion
 * unlinks a node from its parents, and a group from its children too. Appeared and Vanished enter
 * the node in the tag map and take it out, so that a lookup by object follows the node's life.
 */
#include "tq/TQxSceneNode.h"

#include "qn/node/QNxNode.h"
#include "tq/TQxAttributes.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/Ulo.h"
#include "ulo/UloChain.h"
#include "ulo/UloLinks.h"
#include "ulo/UloStream.h"

ULO_REGISTER(TQxSceneNode)
ULO_REGISTER(TQxGroupNode)

namespace {
const UloChain parents(&TQxSceneNode::Meta, [](const UloIDed& node, UloChain::Refs& next) {
  const auto& all = static_cast<const TQxSceneNode&>(node).GetParents();
  next.assign(all.begin(), all.end());
});
const UloChain children(&TQxGroupNode::Meta, [](const UloIDed& node, UloChain::Refs& next) {
  const auto& all = static_cast<const TQxGroupNode&>(node).GetChildren();
  next.assign(all.begin(), all.end());
});
}  // namespace

void TQxSceneNode::Accept(TQxVisitor* visitor) { visitor->Visit(*this); }

const UloRef<TQxAttributeStack>& TQxSceneNode::MakeAttributeStack() {
  if (!attributes_.Get()) attributes_ = UloRef<TQxAttributeStack>(Ulo::New<TQxAttributeStack>(Segment()));
  return attributes_;
}

// If the node hides with its object and that is a QNxNode, the object answers, so several nodes
// showing it agree; otherwise visible_ decides.
bool TQxSceneNode::IsVisible() const {
  const UloRef<QNxNode> shown(HidesWithObject() ? SceneObject() : UloRefBase());
  return shown ? shown->IsVisible() : visible_.Get();
}

void TQxSceneNode::SetVisible(bool visible) {
  const UloRef<QNxNode> shown(HidesWithObject() ? SceneObject() : UloRefBase());
  if (shown) {
    shown->SetVisible(visible);
  } else {
    visible_ = visible;
  }
}

void TQxSceneNode::OnDelete() {
  // RemoveChild shortens parents_ during the loop, so the loop runs over a copy.
  const std::vector<UloRef<TQxGroupNode>> parents = parents_;
  for (const UloRef<TQxGroupNode>& parent : parents) {
    if (TQxGroupNode* group = parent.Get()) group->RemoveChild(this);
  }
  if (const UloRef<TQxAttributeStack> own = attributes_) {
    // The list is read from the stack, so the stack itself goes last.
    for (const UloRef<TQxOccSpecAttribute>& attribute : own->GetAttributes()) Ulo::Delete(attribute);
    Ulo::Delete(own);
  }
}

void TQxSceneNode::Appeared() { TQxDataUtil::GetSceneTagMap()->Add(SceneObject(), this); }
void TQxSceneNode::Vanished() { TQxDataUtil::GetSceneTagMap()->Remove(SceneObject(), this); }

void TQxGroupNode::AddChild(const UloRef<TQxSceneNode>& child) {
  // Only the group itself is refused as a loop; callers must not close a longer one, such as A
  // under B under A, because Accept and GetBoundingBox recurse through the children.
  if (!child || child == UloRef<TQxGroupNode>(this) || child->parents_.Contains(this)) return;
  child->parents_.Append(this);
  children_.Append(child);
}

void TQxGroupNode::RemoveChild(const UloRef<TQxSceneNode>& child) {
  if (!UloRemoveLast(children_, child)) return;
  if (TQxSceneNode* node = child.Get()) UloRemoveLast(node->parents_, UloRef<TQxGroupNode>(this));
}

UloRef<TQxSceneNode> TQxGroupNode::FindChild(const UloMetaType* type) const {
  for (const UloRef<TQxSceneNode>& child : children_) {
    if (type->IsMetaBaseOf(child.TypeOf())) return child;
  }
  return {};
}

BBox TQxGroupNode::GetBoundingBox() const {
  BBox box;
  for (const UloRef<TQxSceneNode>& child : children_) {
    // A child's box is in its own coordinates: a box from 0 to 1 whose matrix shifts by 5 adds 5
    // to 6 here.
    if (TQxSceneNode* node = child.Get()) box.AddBox(node->GetBoundingBox().TransformedBy(node->Matrix()));
  }
  return box;
}

void TQxGroupNode::Accept(TQxVisitor* visitor) {
  visitor->VisitGroup(*this);
  const std::vector<UloRef<TQxSceneNode>> children = children_;  // a visitor may change the tree
  for (const UloRef<TQxSceneNode>& child : children) {
    if (TQxSceneNode* node = child.Get()) node->Accept(visitor);
  }
}

// Children are unlinked, not deleted, since they may stand under other groups.
void TQxGroupNode::OnDelete() {
  while (!children_.empty()) RemoveChild(children_->back());
  TQxSceneNode::OnDelete();
}
