/*
 * Changes whether a node is seen, either everywhere or at one path. The first goes through the
 * node's own visibility, the second through an attribute on its stack, so undoing one leaves the
 * other as it was. Null nodes are passed over.
 */
#include "tq/YLxSceneNodeUtil.h"

#include "tq/TQxAttributes.h"
#include "tq/TQxSceneNode.h"
#include "ulo/Ulo.h"

namespace {
void Show(const UloRef<TQxSceneNode>& node, bool visible) {
  if (TQxSceneNode* target = node.Get()) target->SetVisible(visible);
}
}  // namespace

bool YLxSceneNodeUtil::IsNodeUserVisible(const UloRef<TQxSceneNode>& node) {
  TQxSceneNode* target = node.Get();
  return target && target->IsVisible();
}

void YLxSceneNodeUtil::MakeNodeUserVisible(const UloRef<TQxSceneNode>& node) { Show(node, true); }
void YLxSceneNodeUtil::MakeNodeUserInvisible(const UloRef<TQxSceneNode>& node) { Show(node, false); }

void YLxSceneNodeUtil::MakeNodeOccurenceVisible(const UloRef<TQxSceneNode>& node, const TQxScenePath& path) {
  TQxSceneNode* target = node.Get();
  if (!target) return;
  // Made in the node's own segment, and given its path before the stack gets it.
  UloRef<TQxSceneVisibilityAttr> attribute(Ulo::New<TQxSceneVisibilityAttr>(target->Segment(), true));
  attribute->SetPendingPath(path);
  target->MakeAttributeStack()->Push(attribute);
}

void YLxSceneNodeUtil::RemoveOccurenceVisibilityAttribute(const UloRef<TQxSceneNode>& node) {
  TQxSceneNode* target = node.Get();
  if (!target || !target->GetAttributeStack()) return;
  UloRef<TQxSceneVisibilityAttr> attribute = target->GetAttributeStack()->Find<TQxSceneVisibilityAttr>();
  // Off the stack before deletion, so the stack does not keep a deleted attribute.
  target->GetAttributeStack()->Remove(attribute);
  Ulo::Delete(attribute);
}
