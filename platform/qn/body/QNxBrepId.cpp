/*
 * Remembers a face, edge, vertex, loop or whole body by name and kind, and finds it again in
 * whatever shape the body has later. The constructor takes bearings while the entity is at hand;
 * lookups use them together with the name. GetEntity searches the present shape and GetNamed goes
 * back through the steps of the body, both by way of the virtual FindIn, which a loop record
 * overrides to get from faces to their borders. Rename points a record at another entity.
 */
#include "qn/body/QNxBrepId.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxFragment.h"
#include "ulo/UloGeometry.h"
#include "ulo/UloStream.h"
#include "zo/body/Parts.h"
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
// A border goes by the name of its face, or of the part of that which was meant.
ZOxENTITY FaceOfBorder(const ZOxENTITY& loop) {
  const ZOxFACE face = zox::get_face(loop);
  // A hole is not the border of its face, so it comes back unchanged and keeps its own kind, by
  // which FindIn of the loop record later tells the two cases apart.
  if (!face || zox::BorderOf(*face.Topology(), face.Index()) != loop.Index()) return loop;
  const zox::Topology& shape = *face.Topology();
  const std::vector<zox::EntityName> known = zox::KnownFaces(shape, loop.Kind(), loop.Name());
  return ZOxENTITY::Named(face, face.Kind(), zox::NameBy(shape, face.Kind(), face.Index(), known));
}

// The feature that made an entity. An edge has another name since a step that changed its ends: what made it is what
// made the faces beside it.
UloRef<QNxFeature> MakerOf(const UloRef<QNxBody>& body, const ZOxENTITY& entity) {
  if (!body) return {};
  std::vector<zox::EntityName> faces;
  if (entity) faces = zox::KnownFaces(*entity.Topology(), entity.Kind(), entity.Name());
  if (faces.empty()) return body->FindMaker(entity.Kind(), entity.Name());
  UloRef<QNxFeature> latest;
  for (const zox::EntityName face : faces) {
    const UloRef<QNxFeature> maker = body->FindMaker(zox::EntityKind::Face, face);
    // The youngest maker wins: for faces made by features with chrono ids 10 and 20 it is the one
    // with 20. A face without a known maker is passed over.
    if (maker && (!latest || latest->GetChronoId() < maker->GetChronoId())) latest = maker;
  }
  return latest;
}
// The bearings of revision 3
struct FirstBearings {
  std::vector<zox::EntityName> faces, signs;
  std::vector<std::pair<zox::EntityName, zox::EntityName>> joined;  // faces that were part of these
  uint32_t twins = 0;
  std::vector<WrgPoint3d> places;

  template <class V>
  void Members(V visit) {
    visit(faces);
    visit(signs);
    visit(joined);
    visit(twins);
    visit(places);
  }
};
}  // namespace

void QNxBrepId::TakeFirst(UloStream& stream) {
  FirstBearings first = stream.Get<FirstBearings>();
  // The brace list fills the members by position. The third stays empty, and the joined faces that
  // were read are dropped.
  bearings_.Raw() = {std::move(first.faces), std::move(first.signs), {}, first.twins, std::move(first.places)};
}

void QNxBrepId::TakeFirst(UloBaseStream& stream) {
  const zox::Bearings& now = bearings_;
  stream.Put(FirstBearings{now.faces, now.signs, {}, now.twins, now.places});
}

QNxBrepId::QNxBrepId(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& body, const ZOxENTITY& entity,
                     const UloRef<QNxNode>& output, uint32_t previous, int namingVersion, uint32_t member)
    : QNxDirectedConstraint(fragment, {MakerOf(body, entity)}, {output}),
      body_(body),
      name_(entity.Name()),
      kind_(entity.Kind()),
      previous_(previous),
      member_(member),
      namingVersion_(namingVersion) {
  // Reads name_ and kind_, so it can only run once the fields are set.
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
  // A whole body has the name 0 and needs no bearings. If the entity is not found, the bearings
  // stay empty and the next Compute tries again.
  if (name_ && bearings_.Get() == zox::Bearings()) TakeBearings(GetEntity());
  return {};
}

ZOxBODY QNxBrepId::GetModelerBody() const { return body_.Get() ? body_->GetModelerBody() : ZOxBODY(); }

void QNxBrepId::TakeBearings(const ZOxENTITY& entity) {
  if (!name_ || !entity.Topology()) return;
  const zox::Topology& shape = *entity.Topology();
  // A copy may know its edge by the faces on both sides only.
  const bool isBetween = kind_ == zox::EntityKind::Edge && shape.Find(kind_, name_) == zox::kNoIndex;
  // Takes the present name only when the search gives a single edge; with two the choice would be
  // open, and the old name stays. FindIn still uses the old bearings, so this comes before they
  // are replaced.
  if (isBetween && FindIn(shape).size() == 1) name_ = entity.Name();
  bearings_ = zox::TakeBearings(shape, kind_, name_);
}

void QNxBrepId::Rename(zox::EntityName name, const UloRef<QNxBody>& body) {
  body_ = body;
  name_ = name;
  // Bearings of the former entity would mislead the search in GetEntity, so they go first.
  bearings_ = zox::Bearings();
  MarkEdited(true);
  const ZOxENTITY entity = GetEntity();
  if (!entity) return;  // its maker is copied along
  TakeBearings(entity);
  const UloRef<QNxNode> maker = MakerOf(body, entity);
  // Runs over a copy because StopDependingOn changes the inputs.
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
  // A sheet may have been split since, but before that its border has its own names: nothing else is as sure.
  const auto isBorder = [this](const UloRef<QNxFeature>& step) {
    const zox::TopologyPtr shape = kind_ == zox::EntityKind::Edge ? body_->After(step) : nullptr;
    const uint32_t edge = shape ? shape->Find(kind_, name_) : zox::kNoIndex;
    return edge != zox::kNoIndex && zox::FacesAround(*shape, kind_, edge).size() == 1;
  };
  if (std::ranges::any_of(steps, isBorder)) return {ZOxENTITY::Named(body, kind_, name_)};
  // Goes from the last step back and stops at the first that still has the entity. If the third of
  // three steps used it up and the second had parted it in two, the result is those two pieces,
  // and the first step is not looked at.
  for (auto step = steps.rbegin(); named.empty() && step != steps.rend(); ++step) {
    const zox::TopologyPtr shape = body_->After(*step);
    if (!shape) continue;
    for (const zox::EntityName name : FindIn(*shape)) named.push_back(ZOxENTITY::Named(body, GetFoundKind(), name));
  }
  if (named.empty()) named.push_back(ZOxENTITY::Named(body, kind_, name_));
  return named;
}

ZOxENTITY QNxBrepId::GetEntity() const {
  const ZOxBODY body = GetModelerBody();
  if (!name_) return body;
  const zox::TopologyPtr& shape = body.Topology();
  const std::vector<zox::EntityName> pieces = shape ? FindIn(*shape) : std::vector<zox::EntityName>();
  return pieces.empty() ? ZOxENTITY() : ZOxENTITY::Named(body, GetFoundKind(), pieces.front());
}

std::vector<zox::EntityName> QNxBrepId::FindIn(const zox::Topology& shape) const {
  return zox::Find(shape, kind_, name_, bearings_);
}

std::vector<zox::EntityName> QNxLoopId::FindIn(const zox::Topology& shape) const {
  if (GetKind() == zox::EntityKind::Loop) return QNxBrepId::FindIn(shape);
  std::vector<zox::EntityName> borders;
  // A border is stored as its face, so the face is searched for, and each piece of it gives its
  // own border. A face without one is left out, so there may be fewer borders than pieces.
  for (const zox::EntityName face : QNxBrepId::FindIn(shape)) {
    const uint32_t border = zox::BorderOf(shape, shape.Find(GetKind(), face));
    if (border == zox::kNoIndex) continue;
    borders.push_back(zox::NameBy(shape, GetFoundKind(), border, zox::KnownFaces(shape, GetKind(), face)));
  }
  return borders;
}
