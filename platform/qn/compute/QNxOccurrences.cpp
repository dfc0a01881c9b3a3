/*
 * Expands a pattern, with the patterns nested in it, into a flat list of originals, each with the
 * places and names of its copies. Add multiplies the occurrences of one pattern with the copies
 * that lead to it and calls itself for an inner pattern; Put merges what is reached by several
 * ways. Features that move bodies are not repeated but kept in moves_, and their effect goes into
 * the places. The constructor sorts at the end, so the order of the list holds only after it.
 * AreTooMany has to be asked first, as the list is incomplete then.
 */
#include "qn/compute/QNxOccurrences.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/feature/QNxFeatureKinds.h"

namespace {
constexpr std::size_t kMostCopies = 100000;

// Features of earlier releases are repeated where they were made.
bool Moves(const UloRef<QNxPattern>& pattern, const UloRef<QNxFeature>& feature) {
  const QNxFeatureKind* kind = feature->GetKind();
  return kind && kind->compute == &ComputeTransformation && pattern->FitsAll();
}

// From where a feature was made to where the pattern finds it
WrgMatrix3d MoveUntil(const UloRef<QNxPattern>& pattern, const UloRef<QNxFeature>& feature) {
  WrgMatrix3d moved;
  if (feature->GetOutputBodies().empty()) return moved;
  // Only the first output body is asked for its moves. Each move is multiplied in from the left,
  // on top of those gathered before it.
  for (const UloRef<QNxFeature>& step : feature->GetOutputBodies().front()->GetChangers()) {
    const bool isBetween =
        step && feature->GetChronoId() < step->GetChronoId() && step->GetChronoId() < pattern->GetChronoId();
    if (isBetween && Moves(pattern, step)) moved.preMultBy(MoveBy(step));
  }
  return moved;
}
}  // namespace

QNxOccurrences::QNxOccurrences(const UloRef<QNxPattern>& pattern) {
  // Starts from a single copy without move or name. The first occurrence is left out here, as it
  // is the original itself.
  Add(pattern, {{}}, false, {});
  std::ranges::stable_sort(
      originals_, {}, [](const Original& original) { return original.feature ? original.feature->GetChronoId() : 0; });
}

void QNxOccurrences::Add(const UloRef<QNxPattern>& pattern, const std::vector<Copy>& outer, bool withFirst,
                         const WrgMatrix3d& present) {
  std::vector<Copy> copies;
  for (const Copy& copy : outer) {
    // An inner pattern is repeated with its first occurrence, since that is new at each outer
    // place. With 3 outer and 4 inner occurrences, none suppressed, 2 outer copies times 4 give 8.
    for (uint32_t number = withFirst ? 1 : 2; number <= pattern->GetOccurrenceCount(); ++number) {
      if (pattern->IsSuppressed(number)) continue;
      Copy& next = copies.emplace_back(Copy{copy.place * pattern->GetOccurrenceTransform(number), {}});
      if (number > 1) next.names.push_back(QNxFeatureFaces::NameOfOccurrence(*pattern, number));
      // The own name goes before those of the outer copy. Occurrence 2 of the inner pattern in
      // occurrence 3 of the outer one gives {inner 2, outer 3}; a first occurrence adds no name.
      next.names.insert(next.names.end(), copy.names.begin(), copy.names.end());
      if (copies.size() > kMostCopies) areTooMany_ = true;
      if (areTooMany_) return;
    }
  }
  for (const UloRef<QNxBody>& body : pattern->GetSolidBodiesToPattern()) {
    if (body) Put({{}, body, body->Before(pattern), present}, copies, {});
  }
  for (const UloRef<QNxNode>& participant : pattern->GetParticipants()) {
    const UloRef<QNxFeature> feature(participant);
    if (!feature || !feature->IsUnsuppressed() || feature->IsComatose()) continue;  // which is told there
    features_.insert(feature);
    const WrgMatrix3d moved = MoveUntil(pattern, feature);
    if (const UloRef<QNxPattern> inner(feature); inner) {
      std::vector<Copy> there = copies;
      for (Copy& copy : there) copy.place = copy.place * moved;
      Add(inner, there, true, present * moved);
    } else if (Moves(pattern, feature)) {
      moves_.push_back(feature);
    } else {
      Put({feature, {}, {}, present * moved}, copies, moved);
    }
  }
}

void QNxOccurrences::Put(Original original, const std::vector<Copy>& copies, const WrgMatrix3d& moved) {
  const auto isIt = [&](const Original& other) {
    return other.feature == original.feature && other.body == original.body && other.shape == original.shape;
  };
  auto known = std::ranges::find_if(originals_, isIt);
  if (known == originals_.end()) known = originals_.insert(known, std::move(original));
  for (const Copy& copy : copies) {
    // The names identify a copy. A feature picked both directly and within an inner pattern is
    // thus put only once at each place, with the first position that was found.
    if (known->known.insert(copy.names).second) known->copies.push_back({copy.place * moved, copy.names});
  }
}

bool QNxOccurrences::BringsBodies(const Original& original) const {
  const auto isBrought = [&](const UloRef<QNxFeature>& step) {
    if (!step || step->GetChronoId() >= original.feature->GetChronoId()) return true;
    const auto known = std::ranges::find(originals_, step, &Original::feature);
    // An earlier step that is an original must go to at least the same places: if this one goes to
    // {2} and {3} and the step only to {2}, the body is not brought along. A step that is not an
    // original counts only if it is among the repeated features, as moves and patterns are.
    return known == originals_.end() ? features_.contains(step) : std::ranges::includes(known->known, original.known);
  };
  return std::ranges::all_of(original.feature->GetOutputBodies(), [&](const UloRef<QNxBody>& body) {
    return std::ranges::all_of(body->GetChangers(), isBrought);
  });
}

bool QNxOccurrences::HasLoneMove() const {
  return std::ranges::any_of(moves_, [&](const UloRef<QNxFeature>& move) {
    const auto isMoved = [&](const UloRef<QNxBody>& body) { return body && body->IsChangedBy(move); };
    // A move is carried by an original that was made before it and has an output body that it
    // changes. Without one, its effect would be in no place at all.
    return std::ranges::none_of(originals_, [&](const Original& original) {
      return original.feature && original.feature->GetChronoId() < move->GetChronoId() &&
             std::ranges::any_of(original.feature->GetOutputBodies(), isMoved);
    });
  });
}
