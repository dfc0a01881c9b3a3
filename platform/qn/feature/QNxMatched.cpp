/*
 * Resolves the entities and bodies that features use as states. A matched entity stores no name
 * itself: it reaches the identity record through its inputs, and that record gives the body, the
 * present entity or the pieces in another shape. A matched body keeps its own list besides, which
 * its record doesn't affect.
 */
#include "qn/feature/QNxMatched.h"

#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "ulo/UloStream.h"
#include "zo/entities/Entities.h"

ULO_REGISTER(QNxMatchedEntity)
ULO_REGISTER(QNxFace)
ULO_REGISTER(QNxEdge)
ULO_REGISTER(QNxMatchedFace)
ULO_REGISTER(QNxImmediateFace)
ULO_REGISTER(QNxMatchedEdge)
ULO_REGISTER(QNxMatchedVertex)
ULO_REGISTER(QNxMatchedLoop)
ULO_REGISTER(QNxMatchedBody)

namespace {
UloRef<QNxBrepId> IdOf(const QNxNode& matched) {
  // The first identity record among the inputs counts; inputs of other classes are passed over.
  for (const UloRef<QNxNode>& input : matched.Inputs()) {
    if (const UloRef<QNxBrepId> id(input); id) return id;
  }
  return {};
}
}  // namespace

UloRef<QNxBrepId> QNxMatchedEntity::GetId() const { return IdOf(*this); }

UloRef<QNxBody> QNxMatchedEntity::GetInputBody() const {
  const UloRef<QNxBrepId> id = GetId();
  return id ? id->GetBody() : nullptr;
}

ZOxENTITY QNxMatchedEntity::GetEntity() const {
  const UloRef<QNxBrepId> id = GetId();
  return id ? id->GetEntity() : ZOxENTITY();
}

void QNxMatchedEntity::PassValue(const UloRef<QNxMatchedEntity>& target, int) const {
  if (!target) return;
  const UloRef<QNxBrepId> old = target->GetId();
  // The old record goes first. IdOf takes the first that it finds, so with both linked the target
  // could keep reading the old name.
  if (old) target->StopDependingOn(old);
  target->DependOn(GetId());
}

std::vector<ZOxENTITY> QNxMatchedEntity::FindIn(const ZOxBODY& body) const {
  const UloRef<QNxBrepId> id = GetId();
  const zox::TopologyPtr& shape = body.Topology();
  if (!id || !shape) return {};
  std::vector<ZOxENTITY> pieces;
  // One name can give several entities: a face split in two yields two. Without a record or a
  // shape the result is empty.
  for (const zox::EntityName name : id->FindIn(*shape)) {
    pieces.push_back(ZOxENTITY::Named(body, id->GetFoundKind(), name));
  }
  return pieces;
}

std::vector<ZOxLOOP> QNxMatchedLoop::GetLoops() const { return zox::get_all_loops(GetEntity()); }

void QNxMatchedBody::SetBodies(std::vector<UloRef<QNxBody>> bodies) {
  std::erase_if(bodies, [](const UloRef<QNxBody>& body) { return body.IsNull(); });
  bodies_ = std::move(bodies);
}

std::vector<UloRef<QNxBody>> QNxMatchedBody::GetBodies() const {
  std::vector<UloRef<QNxBody>> bodies = bodies_;
  // Filtered again at each read, since a body can go after SetBodies has stored it.
  std::erase_if(bodies, [](const UloRef<QNxBody>& body) { return !body; });
  return bodies;
}

UloRef<QNxBody> QNxMatchedBody::GetBody() const {
  const std::vector<UloRef<QNxBody>> bodies = GetBodies();
  return bodies.empty() ? UloRef<QNxBody>() : bodies.front();
}

UloRef<QNxBody> QNxMatchedBody::GetInputBody() const {
  // Goes by the record, not by bodies_, so it can differ from GetBody.
  const UloRef<QNxBrepId> id = IdOf(*this);
  return id ? id->GetBody() : nullptr;
}

void QNxFace::GetFaceForPreview(const ZOxBODY& body, std::vector<ZOxFACE>& faces) const {
  for (const ZOxENTITY& entity : FindIn(body)) faces.emplace_back(entity);
}

void QNxEdge::GetEdgeForPreview(const ZOxBODY& body, std::vector<ZOxEDGE>& edges) const {
  for (const ZOxENTITY& entity : FindIn(body)) edges.emplace_back(entity);
}

// A null body leaves the list empty, and IsNull is then true.
void QNxMatchedBody::SetBody(const UloRef<QNxBody>& body) { SetBodies({body}); }
