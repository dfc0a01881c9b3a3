/*
 * Finds the bodies and nodes that belong to a part. Body nodes are listed by walking the children,
 * while a lookup by id or entity asks the part for the body and then the scene tag map for its
 * node. The part is held as the logical component, so lookups that go through it give null or
 * empty results until one is set.
 */
#include "tq/KVxPartNode.h"

#include "qn/body/QNxMultiBody.h"
#include "qn/part/QNxPart.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxAttributes.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"
#include "zo/handles/ZOxENTITY.h"

ULO_REGISTER(KVxPartNode)

namespace {
template <class Node>
UloRef<Node> SceneOf(const UloRefBase& object) {
  return TQxDataUtil::GetSceneTagMap()->GetScene<Node>(object);
}

// Answers the multi-body that holds the member, not the member itself, since one node shows them
// all. With members 11 and 12, asking for 12 gives the body of both.
UloRef<QNxBody> MultiBodyOf(const QNxPart& part, uint32_t memberId) {
  for (const UloRef<QNxBody>& body : part.GetBodies()) {
    UloRef<QNxMultiBody> several(body);
    if (!several) continue;
    const std::vector<uint32_t> ids = several->GetWrapperNodeIds();
    if (std::find(ids.begin(), ids.end(), memberId) != ids.end()) return body;
  }
  return {};
}
}  // namespace

KVxPartNode::KVxPartNode(const UloRef<QNxPart>& part) {
  SetLogicalComponent(part);
  MakeAttributeStack()->Push(UloRef<KVxPartDrawAttr>(Ulo::New<KVxPartDrawAttr>(Segment())));
}

UloRef<QNxPart> KVxPartNode::GetPart() const { return UloRef<QNxPart>(GetLogicalComponent()); }

void KVxPartNode::OnInitialize(const UloRef<QNxPart>& part) {
  // A node that is already bound keeps its part, and the map gets no second entry.
  if (GetLogicalComponent()) return;
  SetLogicalComponent(part);
  TQxDataUtil::GetSceneTagMap()->Add(part, this);
}

std::vector<UloRef<KVxBodyNode>> KVxPartNode::GetBodyNodes() const {
  std::vector<UloRef<KVxBodyNode>> nodes;
  for (const UloRef<TQxSceneNode>& child : GetChildren()) {
    if (UloRef<KVxBodyNode> node(child); node) nodes.push_back(node);
  }
  return nodes;
}

// Appends to the vector and keeps what the caller already has in it.
void KVxPartNode::GetSolidBodyNodes(std::vector<UloRef<KVxBodyNode>>& nodes) const {
  for (const UloRef<KVxBodyNode>& node : GetBodyNodes()) {
    if (node->GetType() == OWx::eSolid) nodes.push_back(node);
  }
}

UloRef<KVxBodyNode> KVxPartNode::GetBodyNode(uint32_t id, bool) const {
  const UloRef<QNxPart> part = GetPart();
  if (!part) return {};
  const UloRef<QNxBody> body = part->GetBody(id);
  // Members are searched only when the part finds no body under the id itself.
  return SceneOf<KVxBodyNode>(body ? body : MultiBodyOf(*part, id));
}

UloRef<KVxBodyNode> KVxPartNode::GetBodyNode(const ZOxENTITY& entity, bool) const {
  const UloRef<QNxPart> part = GetPart();
  return part ? SceneOf<KVxBodyNode>(part->GetBody(entity)) : nullptr;
}

std::vector<ZOxBODY> KVxPartNode::GetModelerBodies() const {
  std::vector<ZOxBODY> bodies;
  if (UloRef<QNxPart> part = GetPart()) part->GetModelerBodies(bodies);
  return bodies;
}

std::vector<ZOxBODY> KVxPartNode::GetSolidModelerBodies() const {
  std::vector<ZOxBODY> bodies;
  if (UloRef<QNxPart> part = GetPart()) part->GetSolidModelerBodies(bodies);
  return bodies;
}

UloRef<EVxInstanceNode> KVxPartNode::GetOYInstanceNode() const {
  // Looked up once, at the first call, so the type must be registered by then; a null result is
  // kept too.
  static const UloMetaType* type = UloMetaType::Get("EVxInstanceNode");  // of a library that builds on this one
  return type ? UloRef<EVxInstanceNode>::Trusted(FindChild(type)) : nullptr;
}

UloRef<YLxCOGNode> KVxPartNode::GetCOGNode() const { return SceneOf<YLxCOGNode>(GetLogicalComponent()); }
