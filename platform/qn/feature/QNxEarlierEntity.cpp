#include "qn/feature/QNxEarlierEntity.h"

#include <set>

#include "qn/body/QNxBody.h"
#include "qn/compute/QNxUpdate.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxNameReader.h"
#include "qn/node/QNxFragment.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"
#include "zo/names/Names.h"

namespace {
using zox::EntityKind;
using zox::EntityName;
using Faces = std::vector<EntityName>;

bool LiesAt(const ZOxFACE& face, const WrgPoint3d& point) {
  WrgPoint3d closest;
  double distance;
  return zox::entity_point_distance(face, point, closest, distance).IsOk() && distance <= zox::get_resfit();
}

// The face that lies at a point and looks the same way
ZOxFACE FaceAt(const zox::TopologyPtr& shape, const WrgPoint3d& point, const WrgVector3d& normal) {
  if (!shape) return {};
  for (const ZOxFACE& face : zox::get_all_faces(zox::make_body(shape, ZOxScratchPartition::GetScratchPartition()))) {
    if (LiesAt(face, point) && zox::face_normal(face, point).dot(normal) > 1 - zox::get_resfit()) return face;
  }
  return {};
}

// Goes back over the steps that have put bodies together, as long as the face stays at the point.
void FollowPoint(const WrgPoint3d& point, UloRef<QNxBody>& body, EntityName& name) {
  const uint32_t present = body->GetFragment()->PresentChronoId();
  std::vector<UloRef<QNxFeature>> steps = body->GetChangers();
  for (; !steps.empty() && steps.back()->GetChronoId() >= present; steps.pop_back()) {
    const UloRef<QNxFeature> step = steps.back();
    if (step->GetUsedBodies().size() < 2) continue;
    const ZOxBODY after = zox::make_body(body->After(step), ZOxScratchPartition::GetScratchPartition());
    const ZOxFACE face(ZOxENTITY::Named(after, EntityKind::Face, name));
    if (!face || !LiesAt(face, point)) return;
    const WrgVector3d normal = zox::face_normal(face, point);
    if (FaceAt(body->Before(step), point, normal)) continue;
    for (const UloRef<QNxBody>& used : step->GetUsedBodies()) {
      const ZOxFACE part = used == body ? ZOxFACE() : FaceAt(used->Before(step), point, normal);
      if (!part) continue;
      body = used;
      name = part.Name();
      return FollowPoint(point, body, name);
    }
    return;
  }
}

Faces PartsOf(const zox::TopologyPtr& shape, EntityName whole) {
  Faces parts;
  if (!shape) return parts;
  for (const auto& [part, of] : shape->Links()->joined) {
    if (of == whole) parts.push_back(part);
  }
  return parts;
}

// The part of a face that is at a point, as the body had it before that place in the order; 0 for one that was always
// there.
EntityName FindPart(const UloRef<QNxBody>& body, EntityName whole, uint32_t place, const WrgPoint3d& point,
                    const WrgVector3d& normal) {
  const auto& steps = body->GetChangers();
  for (auto at = steps.rbegin(); at != steps.rend(); ++at) {
    const UloRef<QNxFeature> step = *at;
    const zox::TopologyPtr before = body->Before(step), after = body->After(step);
    const Faces parts = PartsOf(after, whole);
    if (step->GetChronoId() >= place || parts.size() == PartsOf(before, whole).size()) continue;
    if (!before) {  // the half of a split body
      const auto [source, earlier] = QNxFaceOrigin::SourceOf(step, body, whole);
      const EntityName there = source ? FindPart(source, earlier, step->GetChronoId(), point, normal) : 0;
      const auto isIt = [&](EntityName part) { return QNxFaceOrigin::SourceOf(step, body, part).second == there; };
      const auto part = std::ranges::find_if(parts, isIt);
      return there && part != parts.end() ? *part : 0;
    }
    const ZOxBODY was = zox::make_body(before, ZOxScratchPartition::GetScratchPartition());
    const ZOxFACE smaller(ZOxENTITY::Named(was, EntityKind::Face, whole));
    if (smaller && LiesAt(smaller, point)) continue;
    zox::NameLog log;
    QNxNameReader::Listen(step, log);
    for (const zox::TopologyPtr& apart : log.Apart()) {
      EntityName part = FaceAt(apart, point, normal).Name();
      while (const EntityName origin = part ? apart->Origin(part) : 0) part = origin;
      if (std::ranges::find(parts, part) != parts.end()) return part;
    }
    return 0;
  }
  return 0;
}

QNxEarlierEntity FindFace(UloRef<QNxBody> body, EntityName name, const WrgPoint3d* clicked) {
  if (clicked) FollowPoint(*clicked, body, name);
  const uint32_t present = body->GetFragment()->PresentChronoId();
  uint32_t place = QNxUpdate::kEnd;
  while (!QNxFaceOrigin::IsIn(body->Present(), name)) {
    const UloRef<QNxFeature> step = QNxFaceOrigin::StepOf(*body, name, place);
    if (!step || step->GetChronoId() < present) return {};
    const zox::TopologyPtr before = body->Before(step), after = body->After(step);
    std::pair<UloRef<QNxBody>, EntityName> source;
    for (EntityName whole = name; whole && !source.first; whole = after->Origin(whole)) {
      source = QNxFaceOrigin::IsIn(before, whole) ? std::pair(body, whole) : QNxFaceOrigin::SourceOf(step, body, whole);
    }
    if (!source.first) return {};
    std::tie(body, name) = source;
    place = step->GetChronoId();
  }
  return {body, name};
}

// The shape in which the body had the entity last
zox::TopologyPtr LastWith(const QNxBody& body, EntityKind kind, EntityName name) {
  const auto has = [&](const zox::TopologyPtr& shape) { return shape && shape->Find(kind, name) != zox::kNoIndex; };
  const auto& steps = body.GetChangers();
  for (auto step = steps.rbegin(); step != steps.rend(); ++step) {
    if (zox::TopologyPtr shape = body.After(*step); has(shape)) return shape;
  }
  return nullptr;
}

Faces FacesAround(const zox::Topology& shape, EntityKind kind, uint32_t index) {
  if (kind == EntityKind::Edge) return zox::FacesBeside(shape, index);
  if (kind == EntityKind::Vertex) return zox::FacesRound(shape, index);
  return {};
}

// The only edge between two faces, or at the end of one.
EntityName EdgeBetween(const zox::Topology& shape, const Faces& faces) {
  std::set<EntityName> edges;
  const auto faceOf = [&](const zox::Coedge& coedge) { return shape.Faces()[shape.Links()->FaceOf(coedge)].name; };
  for (const zox::Coedge& coedge : shape.Coedges()) {
    if (coedge.loop == zox::kNoIndex || !shape.ComesFrom(faceOf(coedge), faces.front())) continue;
    const bool isFree = coedge.partner == zox::kNoIndex;
    const bool isIt = isFree ? faces.size() == 1
                             : faces.size() == 2 && shape.ComesFrom(faceOf(shape.Coedges()[coedge.partner]), faces[1]);
    if (isIt) edges.insert(shape.Edges()[coedge.edge].name);
  }
  return edges.size() == 1 ? *edges.begin() : 0;
}
}  // namespace

ZOxENTITY QNxEarlierEntity::PartAt(const ZOxENTITY& face, const WrgPoint3d& point) {
  const UloRef<QNxBody> body = QNxFaceOrigin::BodyOf(face);
  if (!body || !face || face.Kind() != EntityKind::Face) return face;
  const zox::Topology& shape = *face.Topology();
  EntityName whole = shape.Name(EntityKind::Face, face.Index());
  while (const EntityName origin = shape.Origin(whole)) whole = origin;
  if (zox::find_pieces(shape, EntityKind::Face, whole).size() > 1) return face;  // each has its own name
  if (PartsOf(face.Topology(), whole).empty()) return face;
  const WrgVector3d normal = zox::face_normal(ZOxFACE(face), point);
  const EntityName part = FindPart(body, whole, body->GetFragment()->PresentChronoId(), point, normal);
  return part ? ZOxENTITY::Named(face, EntityKind::Face, part) : face;
}

QNxEarlierEntity QNxEarlierEntity::Find(const UloRef<QNxBody>& body, EntityKind kind, EntityName name,
                                        const WrgPoint3d* clicked) {
  if (kind == EntityKind::Face) return FindFace(body, name, clicked);
  const zox::TopologyPtr present = body->Present();
  if (present && present->Find(kind, name) != zox::kNoIndex) return {body, name};
  QNxEarlierEntity found{present ? body : UloRef<QNxBody>()};
  const zox::TopologyPtr last = LastWith(*body, kind, name);
  if (!last) return found;
  Faces faces;
  for (const EntityName face : FacesAround(*last, kind, last->Find(kind, name))) {
    const QNxEarlierEntity earlier = FindFace(body, face, clicked);
    if (!earlier.body || (!faces.empty() && earlier.body != found.body)) return found;
    found.body = earlier.body;
    faces.push_back(earlier.id);
  }
  if (kind == EntityKind::Edge && !faces.empty()) found.id = EdgeBetween(*found.body->Present(), faces);
  return found;
}
