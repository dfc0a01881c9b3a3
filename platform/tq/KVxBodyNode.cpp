/*
 * Links a scene node to a body of the model and fetches shapes from that body on each request
 * instead of keeping copies. The constructor copies the id, type, use and multi-body flag into the
 * node. Queries by member id try the body as a multi-body first, and otherwise treat the node as
 * its own single member. The display list is made on first request and deleted together with the
 * node.
 */
#include "tq/KVxBodyNode.h"

#include "qn/body/QNxMultiBody.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxDisplayList.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"
#include "zo/entities/Bodies.h"

ULO_REGISTER(KVxBodyNode)
ULO_REGISTER(DYxBodyNode)

KVxBodyNode::KVxBodyNode(const UloRef<KVxPartNode>& partNode, const UloRef<QNxBody>& body) : body_(body) {
  if (partNode) SetLogicalComponent(partNode->GetLogicalComponent());
  if (!body) return;
  KeepNodeId(body->GetNodeId());
  type_ = body->GetType();
  use_ = body->GetUse();
  SetNodeFlag(kMultiBody, static_cast<bool>(UloRef<QNxMultiBody>(body)));
}

ZOxBODY KVxBodyNode::GetModelerBody() const { return body_.Get() ? body_->GetModelerBody() : ZOxBODY(); }

ZOxBODY KVxBodyNode::GetModelerBody(uint32_t memberId) const {
  if (UloRef<QNxMultiBody> several(body_.Get()); several) return several->GetModelerBody(memberId);
  // A plain node answers only to its own id: if that is 7, asking for 7 gives the body and asking
  // for 8 an empty one.
  return memberId == TQxSceneNode::GetNodeId() ? GetModelerBody() : ZOxBODY();
}

std::vector<ZOxBODY> KVxBodyNode::GetModelerBodies() const {
  return body_.Get() ? body_->GetModelerBodies() : std::vector<ZOxBODY>();
}

BBox KVxBodyNode::GetBoundingBox() const { return zox::get_entity_box(GetModelerBodies()); }

std::vector<uint32_t> KVxBodyNode::GetNodeIds() const {
  if (UloRef<QNxMultiBody> several(body_.Get()); several) return several->GetWrapperNodeIds();
  return {TQxSceneNode::GetNodeId()};
}

uint32_t KVxBodyNode::GetNodeId(const ZOxBODY& member) const {
  UloRef<QNxMultiBody> several(body_.Get());
  return several ? several->GetBodyNodeId(member) : 0;
}

int KVxBodyNode::GetType() const { return body_.Get().IsLoaded() ? body_->GetType() : type_.Get(); }
int KVxBodyNode::GetUse() const { return body_.Get().IsLoaded() ? body_->GetUse() : use_.Get(); }

UloRef<TQxBodyDisplayList> KVxBodyNode::GetDisplayList() {
  if (!displayList_.Get()) displayList_ = UloRef<TQxBodyDisplayList>(Ulo::New<TQxBodyDisplayList>(Segment()));
  return displayList_;
}

void KVxBodyNode::OnDelete() {
  Ulo::Delete(displayList_.Get());
  YLxComponentNode::OnDelete();
}
