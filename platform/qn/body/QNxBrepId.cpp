#include "qn/body/QNxBrepId.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxFragment.h"
#include "ulo/UloGeometry.h"
#include "ulo/UloStream.h"
#include "zo/entities/Entities.h"
#include "zo/handles/UloKernelEntityWrapper.h"

ULO_REGISTER(QNxBrepId)
ULO_REGISTER(QNxFaceId)
ULO_REGISTER(QNxEdgeId)
ULO_REGISTER(QNxVertexId)
ULO_REGISTER(QNxLoopId)
ULO_REGISTER(QNxBoundedFaceId)
ULO_REGISTER(QNxKVBodyId)
ULO_REGISTER(QNxPMBodyId)

namespace {
// The only border of a face. Walls that run round have two or none.
uint32_t BorderOf(const zox::Topology& shape, uint32_t face) {
  uint32_t border = zox::kNoIndex;
  const zox::IndexRange loops = shape.Faces()[face].loops;
  for (uint32_t loop = loops.first; loop < loops.End(); ++loop) {
    if (!shape.Loops()[loop].external) continue;
    if (border != zox::kNoIndex) return zox::kNoIndex;
    border = loop;
  }
  return border;
}

ZOxENTITY FaceOfBorder(const ZOxENTITY& loop) {
  const ZOxFACE face = zox::get_face(loop);
  return face && BorderOf(*face.Topology(), face.Index()) == loop.Index() ? ZOxENTITY(face) : loop;
}

// The feature that made an entity. An edge has another name since a step that changed its ends: what made it is what
// made the faces beside it.
UloRef<QNxFeature> MakerOf(const UloRef<QNxBody>& body, const ZOxENTITY& entity) {
  if (!body) return {};
  const bool isThere = entity && !entity.Topology()->Joined(entity.Name());
  std::vector<zox::EntityName> faces;
  if (isThere) faces = zox::WholeFaces(*entity.Topology(), entity.Kind(), entity.Index());
  if (faces.empty()) return body->FindMaker(entity.Kind(), entity.Name());
  UloRef<QNxFeature> latest;
  for (const zox::EntityName face : faces) {
    const UloRef<QNxFeature> maker = body->FindMaker(zox::EntityKind::Face, face);
    if (maker && (!latest || latest->GetChronoId() < maker->GetChronoId())) latest = maker;
  }
  return latest;
}
}  // namespace

QNxBrepId::QNxBrepId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxENTITY& entity,
                     const UloRef<QNxNode>& output, uint32_t previous, int namingVersion, uint32_t member)
    : QNxDirectedConstraint(fragment, {MakerOf(body, entity)}, {output}),
      body_(body),
      name_(entity.Name()),
      kind_(entity.Kind()),
      previous_(previous),
      member_(member),
      namingVersion_(namingVersion) {
  TakeBearings(entity);
}

QNxLoopId::QNxLoopId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxENTITY& loop,
                     const UloRef<QNxNode>& matched, uint32_t previous, const UloRef<QNxOccurrence>&, int namingVersion,
                     uint32_t member)
    : QNxBrepId(fragment, body, FaceOfBorder(loop), matched, previous, namingVersion, member) {}

QNxKVBodyId::QNxKVBodyId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body,
                         const UloRef<QNxNode>& matched, const UloRef<QNxFeature>&)
    : QNxBrepId(fragment, body, ZOxENTITY(), matched, 0, NamingVersion_LATEST(), 0) {}

// Takes the bearings that are missing in a copy, and in records of earlier releases.
HWxResult QNxBrepId::Compute(QNxComputeContext*) {
  if (name_ && bearings_.Get() == zox::Bearings()) TakeBearings(GetEntity());
  return {};
}

ZOxBODY QNxBrepId::GetModelerBody() const { return body_.Get() ? body_->GetModelerBody() : ZOxBODY(); }

// Notes by what the entity is known. A face that is part of another one at present has only its name.
void QNxBrepId::TakeBearings(const ZOxENTITY& entity) {
  const zox::TopologyPtr& shape = entity.Topology();
  if (!shape || !name_ || shape->Find(kind_, name_) == zox::kNoIndex) return;
  bearings_ = zox::TakeBearings(*shape, kind_, entity.Index());
}

void QNxBrepId::Rename(zox::EntityName name, const UloRef<QNxBody>& body) {
  body_ = body;
  name_ = name;
  bearings_ = zox::Bearings();
  MarkEdited(true);
  const ZOxENTITY entity = GetEntity();
  if (!entity) return;  // its maker is copied along
  TakeBearings(entity);
  const UloRef<QNxNode> maker = MakerOf(body, entity);
  for (const UloRef<QNxNode>& input : std::vector<UloRef<QNxNode>>(Inputs())) {
    if (input != maker) StopDependingOn(input);
  }
  DependOn(maker);
}

std::vector<ZOxENTITY> QNxBrepId::GetNamed() const {
  if (!body_.Get()) return {ZOxENTITY()};
  (void)GetModelerBody();  // brings the handles to the present step
  const ZOxENTITY body = body_->GetWrapper()->GetHandle();
  std::vector<ZOxENTITY> named;
  const std::vector<UloRef<QNxFeature>>& steps = body_->GetChangers();
  for (auto step = steps.rbegin(); named.empty() && step != steps.rend(); ++step) {
    const zox::TopologyPtr shape = body_->After(*step);
    if (!shape) continue;
    for (const uint32_t at : FindIn(*shape)) {
      named.push_back(ZOxENTITY::Named(body, GetFoundKind(), shape->Name(GetFoundKind(), at)));
    }
  }
  if (named.empty()) named.push_back(ZOxENTITY::Named(body, kind_, name_));
  return named;
}

ZOxENTITY QNxBrepId::GetEntity() const {
  const ZOxBODY body = GetModelerBody();
  if (!name_) return body;
  const zox::TopologyPtr& shape = body.Topology();
  const std::vector<uint32_t> pieces = shape ? FindIn(*shape) : std::vector<uint32_t>();
  return pieces.empty() ? ZOxENTITY() : ZOxENTITY(body, GetFoundKind(), pieces.front());
}

std::vector<uint32_t> QNxBrepId::FindIn(const zox::Topology& shape) const {
  return zox::Find(shape, kind_, name_, bearings_);
}

std::vector<uint32_t> QNxLoopId::FindIn(const zox::Topology& shape) const {
  if (GetKind() == zox::EntityKind::Loop) return QNxBrepId::FindIn(shape);
  const uint32_t face = shape.Find(GetKind(), GetName());
  const uint32_t border = face == zox::kNoIndex ? face : BorderOf(shape, face);
  return border == zox::kNoIndex ? std::vector<uint32_t>() : std::vector{border};
}
