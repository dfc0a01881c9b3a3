/*
 * Traces a face back through the steps of its body, and through the bodies from which those steps
 * took it over, using face names alone. Of finds the body and a name, then Before alternates
 * between StepOf, which finds the step where the name appeared, and SourceOf, which finds the body
 * and name it had earlier. Repeated continues the search from a pattern to what it repeated, and
 * Present goes the other way, to the bodies that have the face now. The code relies on changers
 * being sorted by chrono id and on names being mixed the same way as when the faces were made.
 */
#include "qn/feature/QNxFaceOrigin.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxPattern.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/part/QNxIFxPart.h"
#include "ulo/IFxInterfaceSet.h"
#include "zo/body/NameLog.h"
#include "zo/body/Parts.h"
#include "zo/cut/Operations.h"
#include "zo/entities/Entities.h"
#include "zo/handles/BodyRecord.h"
#include "zo/handles/UloKernelEntityWrapper.h"

namespace {
using zox::EntityKind;
using zox::EntityName;

// The bodies that a pattern repeats, or of which it repeats what features made, with the shapes that it found.
std::vector<std::pair<UloRef<QNxBody>, zox::TopologyPtr>> GetRepeated(const UloRef<QNxPattern>& pattern) {
  // Bodies patterned as a whole count with their shape before the pattern, those of participants
  // with their shape right after that feature. Participants that are no features are skipped. A
  // shape may be null, so callers have to check it.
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
}  // namespace

UloRef<QNxBody> QNxFaceOrigin::BodyOf(const ZOxENTITY& entity) {
  return BodyOf(entity.Record() ? entity.Record()->Wrapper() : UloRef<UloKernelEntityWrapper>());
}

UloRef<QNxBody> QNxFaceOrigin::BodyOf(const UloRef<UloKernelEntityWrapper>& wrapper) {
  auto* parts = wrapper ? FindInterface<IFxPart>(Ulo::InterfaceSet(wrapper), HWxGuidForIFxPart()) : nullptr;
  if (!parts || !parts->GetSegment()) return {};
  // A body id counts within one part, so a body found by it is accepted only if it has this very
  // wrapper.
  const auto bodyIn = [&wrapper](const UloRef<QNxPart>& part) {
    const UloRef<QNxBody> body = part ? part->GetBody(wrapper->BodyId()) : nullptr;
    return body && body->GetWrapper() == wrapper ? body : nullptr;
  };
  if (const UloRef<QNxBody> shown = bodyIn(parts->GetPart()); shown) return shown;
  if (const UloRef<QNxBody> flat = bodyIn(parts->GetFlatPatternPart()); flat) return flat;
  // Without the installed function, a body that is in neither of the two parts above gives null.
  return s_pFoldedPartFn ? bodyIn(s_pFoldedPartFn(wrapper)) : nullptr;
}

bool QNxFaceOrigin::IsIn(const zox::TopologyPtr& shape, EntityName face) {
  if (!shape) return false;
  // Origins pair a piece with its whole, and joined pairs a part with the face it went into. So a
  // split face is found by the name of the whole, and a merged one by the name of its part.
  const auto isPiece = [face](const auto& origin) { return origin.second == face; };
  const auto isPart = [face](const auto& part) { return part.first == face; };
  return zox::FindOwn(*shape, EntityKind::Face, face) != zox::kNoIndex ||
         std::ranges::any_of(shape->Links()->origins, isPiece) || std::ranges::any_of(shape->Links()->joined, isPart);
}

// With steps at 3, 5, 8 and 12 and place 10, the search starts with 3, 5 and 8. If the face is
// missing after 8, that step is dropped; if it is there after 5 but not after 3, the result is the
// step at 5.
UloRef<QNxFeature> QNxFaceOrigin::StepOf(const QNxBody& body, EntityName face, std::uint32_t place) {
  const auto& steps = body.GetChangers();
  const auto isEarlier = [place](const UloRef<QNxFeature>& step) { return step->GetChronoId() < place; };
  const auto lacks = [&](const UloRef<QNxFeature>& step) { return !IsIn(body.After(step), face); };
  auto end = std::partition_point(steps.begin(), steps.end(), isEarlier);
  while (end != steps.begin() && lacks(*(end - 1))) --end;
  // Either no earlier step left the face in the body, or the body had it before its first step.
  if (end == steps.begin() || IsIn(body.Before(steps.front()), face)) return {};
  // The binary search needs the face to be missing up to one step and present from there to the
  // end of the range.
  return *std::partition_point(steps.begin(), end, lacks);
}

// The names of a body's faces tell its source: what only one body has in the end keeps them. All else was renamed after
// the body that was to have it, or after that from which it came; features of earlier releases did so only with names
// that clashed. The changed body itself is no source: a feature may name what it makes of a face like a copy of that.
std::pair<UloRef<QNxBody>, EntityName> QNxFaceOrigin::SourceOf(const UloRef<QNxFeature>& step,
                                                               const UloRef<QNxBody>& body, EntityName face) {
  std::vector<UloRef<QNxBody>> sources;
  std::vector<zox::TopologyPtr> shapes;
  for (const UloRef<QNxBody>& used : step->GetUsedBodies()) {
    // Bodies without a shape before the step are left out, which keeps sources and shapes
    // parallel: the same index means the same body in both.
    const zox::TopologyPtr shape = used && used != body ? used->Before(step) : nullptr;
    if (!shape) continue;
    if (IsIn(shape, face)) return {used, face};
    sources.push_back(used);
    shapes.push_back(shape);
  }
  if (step->CountsInputs()) {
    // Names by place can't be worked back from the name alone. The naming is done again with the
    // same node id, blank and shapes in the same order, and then searched for the new name.
    const zox::TopologyPtr blank = sources.empty() ? nullptr : body->Before(step);
    if (!blank) return {};
    const std::vector<zox::NewNames> names = zox::DistinctNames(step->GetNodeId(), *blank, shapes);
    for (std::size_t i = 0; i < names.size(); ++i) {
      for (const auto& [before, now] : names[i]) {
        if (now == face) return {sources[i], before};
      }
    }
    return {};
  }
  for (std::size_t i = 0; i < sources.size(); ++i) {
    // The step may have mixed in the number of either the changed body or the source, so both are
    // tried. A name of 0 means no match.
    for (const UloRef<QNxBody>& owner : {body, sources[i]}) {
      if (const EntityName before = zox::NameBefore(*shapes[i], step->NameFor(owner), face))
        return {sources[i], before};
    }
  }
  return {};
}

QNxFaceOrigin QNxFaceOrigin::Of(const ZOxENTITY& face) {
  const UloRef<QNxBody> body = BodyOf(face);
  // For something other than a face, the body is still returned, with neither feature nor name.
  if (!body || !face || face.Kind() != EntityKind::Face) return {body, nullptr};
  const EntityName known = zox::KnownFaces(*face.Topology(), EntityKind::Face, face.Name()).front();
  return Before(body->GetFragment()->PresentChronoId(), body, known);
}

// Each round moves to the body from which the step took the face, under the name it had there. The
// loop ends when a step has no source or a body has no step to show.
QNxFaceOrigin QNxFaceOrigin::Before(std::uint32_t place, UloRef<QNxBody> body, EntityName face) {
  QNxFaceOrigin origin{std::move(body), nullptr, face};
  while (const UloRef<QNxFeature> step = StepOf(*origin.body, origin.face, place)) {
    origin.feature = step;
    const auto [source, before] = SourceOf(step, origin.body, origin.face);
    if (!source) break;
    origin.body = source;
    origin.face = before;
    // Later rounds look only at steps before this one, so the place falls each time and the loop
    // must end.
    place = step->GetChronoId();
  }
  return origin;
}

QNxFaceOrigin QNxFaceOrigin::Repeated() const {
  const UloRef<QNxPattern> pattern(feature);
  if (!pattern) return {};
  // Mixed names are compared, not taken apart: each candidate is mixed with the name of each
  // occurrence from 2 on. With three occurrences, 2 and 3 are tried.
  const auto isIt = [&](EntityName name) {
    for (std::uint32_t number = 2; number <= pattern->GetOccurrenceCount(); ++number) {
      if (zox::Mix(QNxFeatureFaces::NameOfOccurrence(*pattern, number), name) == face) return true;
    }
    return false;
  };
  for (const auto& [owner, shape] : GetRepeated(pattern)) {
    if (!shape) continue;
    for (const zox::Face& one : shape->Faces()) {
      // A piece of a split face is compared under the name of the whole.
      const EntityName name = zox::WholeOf(*shape, one.name);
      if (isIt(name)) return Before(pattern->GetChronoId(), owner, name);
    }
    for (const auto& [part, whole] : shape->Links()->joined) {  // it lies flush there
      if (isIt(part)) return Before(pattern->GetChronoId(), owner, part);
    }
  }
  return {};
}

ZOxFACE QNxFaceOrigin::Present() const {
  const UloRef<QNxPart> part = QNxFormInWork::Of(body);
  std::set<std::uint32_t> successors;
  QNxFeatureFaces::GetActiveSuccessorBodies(part, body->GetNodeId(), successors);
  // The set is sorted by id, so the lowest body id that still has a piece wins, and of its pieces
  // the first.
  for (const std::uint32_t id : successors) {
    const ZOxBODY shape = part->GetBody(id)->GetModelerBody();
    if (!shape) continue;
    const std::vector<std::uint32_t> pieces = zox::find_pieces(*shape.Topology(), EntityKind::Face, face);
    if (!pieces.empty()) return ZOxFACE(ZOxENTITY(shape, EntityKind::Face, pieces.front()));
  }
  return {};
}

UloRef<QNxFeature> QNxFeatureFaces::GetLatestFeatureFromFace(const ZOxENTITY& face) {
  const QNxFaceOrigin origin = QNxFaceOrigin::Of(face);
  // A face without a feature falls back to the first reader of its body, if there is one.
  if (origin.feature || !origin.body || origin.body->GetReaders().empty()) return origin.feature;
  return origin.body->GetReaders().front();
}

// Every face is traced by itself, so this costs one full search per face. Faces already in the
// list stay.
void QNxFeatureFaces::GetFeatureFaces(const UloRef<QNxFeature>& feature, const ZOxBODY& body,
                                      std::vector<ZOxFACE>& faces) {
  for (const ZOxFACE& face : zox::get_all_faces(body)) {
    if (QNxFaceOrigin::Of(face).feature == feature) faces.push_back(face);
  }
}

std::uint64_t QNxFeatureFaces::NameOfOccurrence(const QNxPattern& pattern, std::uint32_t number) {
  return zox::Mix(zox::NameOfNode(pattern.GetNodeId()), pattern.GetOccurrenceName(number));
}

void QNxFeatureFaces::GetActiveSuccessorBodies(const UloRef<QNxPart>& part, std::uint32_t first,
                                               std::set<std::uint32_t>& successors) {
  // The bodies seen end the walk where steps lead back to a body already visited, as a step that
  // changes a body also lists it as output.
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
        // If the step used the body up, all its outputs are followed. Otherwise only bodies that
        // began with this step are, such as one split off; another body that the step merely
        // changed has its own past and is left out.
        if (output && (usesUp || output->GetChangers().front() == step)) next.push_back(output);
      }
    }
  }
}
