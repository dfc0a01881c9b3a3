#include "qn/feature/QNxFaceOrigin.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxPattern.h"
#include "qn/part/QNxIFxPart.h"
#include "ulo/IFxInterfaceSet.h"
#include "zo/BodyRecord.h"
#include "zo/Entities.h"
#include "zo/UloKernelEntityWrapper.h"

namespace {
using zox::EntityId;
using zox::EntityKind;

EntityId Whole(const zox::Topology& shape, EntityId face) {
  while (const EntityId whole = shape.Origin(face)) face = whole;
  return face;
}

// Or pieces of it.
bool HasFace(const zox::TopologyPtr& shape, EntityId face) {
  if (!shape) return false;
  const auto isPiece = [face](const auto& origin) { return origin.second == face; };
  return shape->Find(EntityKind::Face, face) != zox::kNoIndex || std::ranges::any_of(shape->Links()->origins, isPiece);
}

// The step of the body at which a face appeared that it has at a place in the order; null when it came with it.
UloRef<QNxFeature> FindStep(const QNxBody& body, EntityId face, std::uint32_t place) {
  const auto& steps = body.GetChangers();
  const auto isEarlier = [place](const UloRef<QNxFeature>& step) { return step->GetChronoId() < place; };
  const auto lacks = [&](const UloRef<QNxFeature>& step) { return !HasFace(body.After(step), face); };
  const auto end = std::partition_point(steps.begin(), steps.end(), isEarlier);
  if (end == steps.begin() || HasFace(body.Before(steps.front()), face)) return {};
  const auto step = std::partition_point(steps.begin(), end, lacks);
  return step == end ? UloRef<QNxFeature>() : *step;
}

// The bodies that a pattern repeats, or of which it repeats what features made, with the shapes that it found.
std::vector<std::pair<UloRef<QNxBody>, zox::TopologyPtr>> GetRepeated(const UloRef<QNxPattern>& pattern) {
  std::vector<std::pair<UloRef<QNxBody>, zox::TopologyPtr>> repeated;
  for (const UloRef<QNxBody>& body : pattern->GetSolidBodiesToPattern()) {
    if (body) repeated.emplace_back(body, body->Before(pattern));
  }
  for (const UloRef<QNxNode>& participant : pattern->GetParticipants()) {
    const UloRef<QNxFeature> feature(participant);
    if (!feature) continue;
    for (const UloRef<QNxBody>& body : feature->GetOutputBodies()) {
      if (body) repeated.emplace_back(body, body->After(feature));
    }
  }
  return repeated;
}

ZOxFACE FindPresent(const UloRef<QNxBody>& body, EntityId face) {
  const UloRef<QNxPart> part(body->GetFragment()->GetContainer());
  std::set<std::uint32_t> successors;
  QNxFeatureFaces::GetActiveSuccessorBodies(part, body->GetNodeId(), successors);
  for (const std::uint32_t id : successors) {
    const ZOxBODY shape = part->GetBody(id)->GetModelerBody();
    if (!shape) continue;
    const std::vector<std::uint32_t> pieces = zox::find_pieces(*shape.Topology(), EntityKind::Face, face);
    if (!pieces.empty()) return ZOxFACE(ZOxENTITY(shape, EntityKind::Face, pieces.front()));
  }
  return {};
}

UloRef<QNxBody> FindSource(const QNxFeature& step, const UloRef<QNxBody>& body, EntityId face) {
  for (const UloRef<QNxBody>& used : step.GetUsedBodies()) {
    if (used && used != body && HasFace(used->Before(&step), face)) return used;
  }
  return {};
}
}  // namespace

UloRef<QNxBody> QNxFaceOrigin::BodyOf(const ZOxENTITY& entity) {
  return BodyOf(entity.Record() ? entity.Record()->Wrapper() : UloRef<UloKernelEntityWrapper>());
}

UloRef<QNxBody> QNxFaceOrigin::BodyOf(const UloRef<UloKernelEntityWrapper>& wrapper) {
  auto* parts = wrapper ? FindInterface<IFxPart>(Ulo::InterfaceSet(wrapper), HWxGuidForIFxPart()) : nullptr;
  if (!parts || !parts->GetSegment()) return {};
  const UloRef<QNxPart> folded(parts->GetSegment()->GetRoot(0));  // also while the flat pattern is shown
  for (const UloRef<QNxPart>& part : {parts->GetPart(), folded, parts->GetFlatPatternPart()}) {
    const UloRef<QNxBody> body = part ? part->GetBody(wrapper->BodyId()) : nullptr;
    if (body && body->GetWrapper() == wrapper) return body;
  }
  return {};
}

QNxFaceOrigin QNxFaceOrigin::Of(const ZOxENTITY& face) {
  QNxFaceOrigin origin{BodyOf(face), nullptr};
  if (!origin.body || !face || face.Kind() != EntityKind::Face) return origin;
  const EntityId whole = Whole(*face.Topology(), face.Id());
  std::uint32_t place = origin.body->GetFragment()->PresentChronoId();
  while (const UloRef<QNxFeature> step = FindStep(*origin.body, whole, place)) {
    origin.feature = step;
    const UloRef<QNxBody> source = FindSource(*step, origin.body, whole);
    if (!source) break;
    origin.body = source;
    place = step->GetChronoId();
  }
  return origin;
}

UloRef<QNxFeature> QNxFeatureFaces::GetLatestFeatureFromFace(const ZOxENTITY& face) {
  const QNxFaceOrigin origin = QNxFaceOrigin::Of(face);
  if (origin.feature || !origin.body || origin.body->GetReaders().empty()) return origin.feature;
  return origin.body->GetReaders().front();
}

void QNxFeatureFaces::GetFeatureFaces(const UloRef<QNxFeature>& feature, const ZOxBODY& body,
                                      std::vector<ZOxFACE>& faces) {
  for (const ZOxFACE& face : zox::get_all_faces(body)) {
    if (QNxFaceOrigin::Of(face).feature == feature) faces.push_back(face);
  }
}

std::uint64_t QNxFeatureFaces::NameOfOccurrence(const QNxPattern& pattern, std::uint32_t number) {
  return zox::Mix(pattern.GetNodeId(), number);
}

ZOxFACE QNxFeatureFaces::GetRepeatedFace(const ZOxENTITY& face) {
  const UloRef<QNxPattern> pattern(QNxFaceOrigin::Of(face).feature);
  if (!pattern) return {};
  const EntityId whole = Whole(*face.Topology(), face.Id());
  for (const auto& [body, shape] : GetRepeated(pattern)) {
    if (!shape) continue;
    for (const zox::Face& one : shape->Faces()) {
      const EntityId id = Whole(*shape, one.id);
      for (std::uint32_t number = 2; number <= pattern->GetOccurrenceCount(); ++number) {
        if (zox::Mix(NameOfOccurrence(*pattern, number), id) == whole) return FindPresent(body, id);
      }
    }
  }
  return {};
}

void QNxFeatureFaces::GetActiveSuccessorBodies(const UloRef<QNxPart>& part, std::uint32_t first,
                                               std::set<std::uint32_t>& successors) {
  std::set<std::uint32_t> seen;
  std::vector<UloRef<QNxBody>> next{part->GetBody(first)};
  while (!next.empty()) {
    const UloRef<QNxBody> body = next.back();
    next.pop_back();
    if (!body || !seen.insert(body->GetNodeId()).second) continue;
    if (body->IsLeft()) successors.insert(body->GetNodeId());
    for (const UloRef<QNxFeature>& step : body->GetChangers()) {
      const bool usesUp = body->IsConsumedBy(step);
      for (const UloRef<QNxBody>& output : step->GetOutputBodies()) {
        if (output && (usesUp || output->GetChangers().front() == step)) next.push_back(output);
      }
    }
  }
}
