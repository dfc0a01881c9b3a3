/*
 * Repeats along one or two directions what the pattern's features did to their bodies, or whole
 * bodies. Place comes first, because Repeat later reads the number of occurrences and their
 * transforms from the pattern. FindChanges then expresses the work to repeat as pieces of shape
 * added and removed, and Repeat joins or cuts moved copies of these. The shape of each body builds
 * up in one map, so that several changes to the same body add to each other.
 */
#include <cmath>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/feature/QNxPattern.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "zo/Operations.h"

using namespace QNxRectangularState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeRectangularPattern"};
constexpr uint32_t E_BadCount = 0xE00D0130, E_NoSpacing = 0xE00D0131, E_NothingToRepeat = 0xE00D0132;
constexpr double kMostOccurrences = 10000;

// One direction of the grid. The defaults, one occurrence and no step, stand for a direction that
// does not repeat.
struct Row {
  uint32_t count = 1;
  WrgVector3d step;
};

// The offset selects the states of the first or the second direction. If one of the three is
// absent, the row keeps its defaults and the result is still a success.
HWxResult ReadRow(const QNxFeatureStep& step, size_t at, Row& row) {
  const UloRef<QNxLine3> direction = step.State<QNxLine3>(at + kDirection);
  const UloRef<QNxReal> count = step.State<QNxReal>(at + kCount), spacing = step.State<QNxReal>(at + kSpacing);
  if (!direction || !count || !spacing) return {};
  // Written as a negated range so that NaN is refused too, before the value is rounded to an
  // integer.
  if (!(count->GetValue() >= 1 && count->GetValue() <= kMostOccurrences)) return Fail(E_BadCount, 32);
  row = {static_cast<uint32_t>(std::lround(count->GetValue())), direction->GetDirection() * spacing->GetValue()};
  // A zero step matters only if the row repeats, since its occurrences would coincide. A count of
  // 1.4 rounds to 1 and passes with no spacing, 2.5 rounds to 3 and fails.
  return row.count > 1 && row.step == WrgVector3d() ? Fail(E_NoSpacing, 34) : HWxResult();
}

// A pattern without parameters keeps the places that it was given.
HWxResult Place(const QNxFeatureStep& step, const UloRef<QNxPattern>& pattern) {
  if (!step.State<QNxLine3>(kDirection)) return {};
  Row first, second;
  HWX_TRY(ReadRow(step, 0, first));
  HWX_TRY(ReadRow(step, kSecond, second));
  // Each row may be within the limit and the grid still beyond it: 200 by 50 passes with 10000,
  // 200 by 51 fails with 10200.
  if (1.0 * first.count * second.count > kMostOccurrences) return Fail(E_BadCount, 43);
  std::vector<WrgMatrix3d> places;
  // The pattern is written to only if the count or a transform differs from what it holds.
  bool isNew = first.count * second.count != pattern->GetOccurrenceCount();
  for (uint32_t j = 0; j < second.count; ++j) {
    for (uint32_t i = 0; i < first.count; ++i) {
      // The first direction runs fastest, so occurrence numbers are j * first.count + i + 1. In a
      // grid of 3 by 2, i = 1 and j = 1 give number 5. Number 1 is the original, with no
      // translation.
      places.push_back(WrgMatrix3d::translation(first.step * i + second.step * j));
      // Numbers start at 1, so the size after the push is the number. A differing total has
      // already set isNew, which keeps this from asking the pattern for a number it may not have.
      isNew = isNew || !(pattern->GetOccurrenceTransform(static_cast<uint32_t>(places.size())) == places.back());
    }
  }
  if (isNew) pattern->SetOccurrences(std::move(places), first.count, second.count);
  return {};
}

// What a feature did to a body.
struct Change {
  UloRef<QNxBody> body;
  // Null means that there is nothing of this kind to repeat.
  zox::TopologyPtr added, removed;
};

HWxResult Difference(zox::FeatureId id, const zox::TopologyPtr& of, const zox::TopologyPtr& from,
                     zox::TopologyPtr& difference) {
  // Computes "from" minus "of". Without "from" the output stays as the caller set it, and without
  // "of" the whole of "from" is the difference.
  if (!from) return {};
  if (!of) {
    difference = from;
    return {};
  }
  HWX_TRY(zox::Combine(id, zox::EBoolean::Subtract, *from, {&of, 1}, difference));
  // A result without faces becomes null, which Repeat takes as no tool.
  if (difference->Faces().empty()) difference = nullptr;
  return {};
}

HWxResult FindChanges(QNxFeatureStep& step, const UloRef<QNxPattern>& pattern, std::vector<Change>& changes) {
  for (const UloRef<QNxBody>& body : pattern->GetSolidBodiesToPattern()) {
    // For a chosen body, its whole shape ahead of this step counts as added.
    changes.push_back({body, step.Before(body), nullptr});
  }
  for (const UloRef<QNxNode>& participant : pattern->GetParticipants()) {
    const UloRef<QNxFeature> feature(participant);
    if (!feature) continue;
    for (const UloRef<QNxBody>& body : feature->GetOutputBodies()) {
      const zox::TopologyPtr before = body->Before(feature), after = body->After(feature);
      Change& change = changes.emplace_back(Change{body, nullptr, nullptr});
      // Subtracting in both directions separates the two effects. For a hole, after minus before
      // is empty, and before minus after is the drilled-out piece.
      HWX_TRY(Difference(step.Id(), before, after, change.added));
      HWX_TRY(Difference(step.Id(), after, before, change.removed));
    }
  }
  return changes.empty() ? Fail(E_NothingToRepeat, 85) : HWxResult();
}

HWxResult Repeat(const QNxFeatureStep& step, const UloRef<QNxPattern>& pattern, const zox::TopologyPtr& tool,
                 int operation, zox::TopologyPtr& body) {
  std::vector<zox::TopologyPtr> tools;
  // Starts at 2 because occurrence 1 is the original, which the body already contains.
  for (uint32_t number = 2; tool && number <= pattern->GetOccurrenceCount(); ++number) {
    if (pattern->IsSuppressed(number)) continue;
    zox::TopologyPtr moved;
    HWX_TRY(zox::Transform(*tool, pattern->GetOccurrenceTransform(number), moved));
    tools.push_back(zox::Renamed(*moved, QNxFeatureFaces::NameOfOccurrence(*pattern, number)));
  }
  // The copies go in together in one operation. With no tool, or with all copies suppressed, the
  // body stays as it is.
  return tools.empty() ? HWxResult() : ApplyTools(step.Id(), operation, *body, tools, body);
}
}  // namespace

// Repeats what its features added to their bodies, and what they removed.
HWxResult ComputeRectangularPattern(QNxFeatureStep& step) {
  const UloRef<QNxPattern> pattern(step.Feature());
  HWX_TRY(Place(step, pattern));
  std::vector<Change> changes;
  HWX_TRY(FindChanges(step, pattern, changes));
  std::unordered_map<UloRef<QNxBody>, zox::TopologyPtr> shapes;
  for (const Change& change : changes) {
    // The first change to a body starts from its shape before the step. Later ones find the shape
    // in the map, with the earlier changes already in it.
    zox::TopologyPtr& shape = shapes.try_emplace(change.body, step.Before(change.body)).first->second;
    if (!shape) return Fail(E_NothingToRepeat, 112);
    // Joining comes before cutting, so the cuts of a change also go through the material that its
    // own copies have just added.
    HWX_TRY(Repeat(step, pattern, change.added, QNxOperationEnum::E_Join, shape));
    HWX_TRY(Repeat(step, pattern, change.removed, QNxOperationEnum::E_Cut, shape));
    step.Leave(change.body, shape);
  }
  return {};
}
