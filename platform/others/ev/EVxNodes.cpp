/*
 * Gathers what the scene nodes of a construction environment hold: the box around the bodies, the
 * body nodes below the group, and their collectors.
 */
#include "others/ev/EVxNodes.h"

#include "zo/entities/Bodies.h"

ULO_REGISTER(EVxMultiBodyNode)
ULO_REGISTER(EVxInstanceNode)

BBox EVxMultiBodyNode::GetBoundingBox() const {
  // Without a collector or bodies the box stays as constructed.
  BBox box;
  std::vector<OYxRef> bodies;
  if (GetCollector()) GetCollector()->GetAllGeometries(bodies);
  for (const OYxRef& body : bodies) box.AddBox(zox::get_entity_box(body.GetTarget()));
  return box;
}

UloRef<EVxMultiBodyNode> EVxInstanceNode::GetMultiBodyNode() const {
  return group_.Get() ? group_->FindChild<EVxMultiBodyNode>() : UloRef<EVxMultiBodyNode>();
}

std::vector<UloRef<EVxMultiBodyNode>> EVxInstanceNode::GetMultiBodyNodes() const {
  std::vector<UloRef<EVxMultiBodyNode>> nodes;
  if (!group_.Get()) return nodes;
  for (const UloRef<TQxSceneNode>& child : group_->GetChildren()) {
    // Children of another type convert to null and are left out.
    if (const UloRef<EVxMultiBodyNode> node(child); node) nodes.push_back(node);
  }
  return nodes;
}

void EVxInstanceNode::GetCollectors(std::vector<UloRef<OYxCollector>>& collectors) const {
  // Appends without clearing the list; a node without a collector adds a null reference.
  for (const UloRef<EVxMultiBodyNode>& node : GetMultiBodyNodes()) collectors.push_back(node->GetCollector());
}
