#include "qn/body/QNxBrepId.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxFragment.h"
#include "ulo/UloStream.h"
#include "zo/Entities.h"
#include "zo/UloKernelEntityWrapper.h"

ULO_REGISTER(QNxBrepId)
ULO_REGISTER(QNxFaceId)
ULO_REGISTER(QNxEdgeId)
ULO_REGISTER(QNxVertexId)
ULO_REGISTER(QNxLoopId)
ULO_REGISTER(QNxBoundedFaceId)
ULO_REGISTER(QNxKVBodyId)
ULO_REGISTER(QNxPMBodyId)

namespace {
// Walls that run round have two borders or none.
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
}  // namespace

QNxBrepId::QNxBrepId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxENTITY& entity,
                     const UloRef<QNxNode>& output, uint32_t previous, int namingVersion, uint32_t member)
    : QNxDirectedConstraint(fragment, {body ? body->FindMaker(entity.Kind(), entity.Id()) : nullptr}, {output}),
      body_(body),
      name_(entity.Id()),
      kind_(entity.Kind()),
      previous_(previous),
      member_(member),
      namingVersion_(namingVersion) {}

QNxLoopId::QNxLoopId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxENTITY& loop,
                     const UloRef<QNxNode>& matched, uint32_t previous, const UloRef<QNxOccurrence>&, int namingVersion,
                     uint32_t member)
    : QNxBrepId(fragment, body, FaceOfBorder(loop), matched, previous, namingVersion, member) {}

QNxKVBodyId::QNxKVBodyId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body,
                         const UloRef<QNxNode>& matched, const UloRef<QNxFeature>&)
    : QNxBrepId(fragment, body, ZOxENTITY(), matched, 0, NamingVersion_LATEST(), 0) {}

ZOxBODY QNxBrepId::GetModelerBody() const { return body_.Get() ? body_->GetModelerBody() : ZOxBODY(); }

void QNxBrepId::Rename(zox::EntityId name, const UloRef<QNxBody>& body) {
  body_ = body;
  name_ = name;
  MarkEdited(true);
  if (!GetEntity()) return;  // its maker is copied along
  const UloRef<QNxNode> maker = body->FindMaker(kind_, name);
  for (const UloRef<QNxNode>& input : std::vector<UloRef<QNxNode>>(Inputs())) {
    if (input != maker) StopDependingOn(input);
  }
  DependOn(maker);
}

ZOxENTITY QNxBrepId::GetNamed() const {
  (void)GetModelerBody();  // brings the handles to the present step
  return body_.Get() ? ZOxENTITY::Named(body_->GetWrapper()->GetHandle(), kind_, name_) : ZOxENTITY();
}

ZOxENTITY QNxBrepId::GetEntity() const {
  const ZOxBODY body = GetModelerBody();
  if (!name_) return body;
  const zox::TopologyPtr& shape = body.Topology();
  const std::vector<uint32_t> pieces = shape ? FindIn(*shape) : std::vector<uint32_t>();
  return pieces.empty() ? ZOxENTITY() : ZOxENTITY(body, GetFoundKind(), pieces.front());
}

std::vector<uint32_t> QNxBrepId::FindIn(const zox::Topology& shape) const {
  return zox::find_pieces(shape, kind_, name_);
}

std::vector<uint32_t> QNxLoopId::FindIn(const zox::Topology& shape) const {
  if (GetKind() == zox::EntityKind::Loop) return QNxBrepId::FindIn(shape);
  const uint32_t face = shape.Find(GetKind(), GetName());
  const uint32_t border = face == zox::kNoIndex ? face : BorderOf(shape, face);
  return border == zox::kNoIndex ? std::vector<uint32_t>() : std::vector{border};
}
