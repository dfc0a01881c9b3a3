#include <algorithm>
#include <cmath>
#include <numbers>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/feature/QNxPattern.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "zo/body/Measure.h"
#include "zo/body/Parts.h"
#include "zo/cut/Operations.h"
#include "zo/names/Names.h"

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputePatterns"};
constexpr uint32_t E_BadCount = 0xE00D0130, E_NoSpacing = 0xE00D0131, E_NothingToRepeat = 0xE00D0132,
                   E_NoBase = 0xE00D0133;
constexpr double kMostOccurrences = 10000;

bool IsCount(const UloRef<QNxReal>& count) {
  const double value = count ? count->GetValue() : 0;
  return value >= 1 && value <= kMostOccurrences && std::abs(value - std::round(value)) < 1e-9;
}
uint32_t CountOf(const UloRef<QNxReal>& count) { return static_cast<uint32_t>(std::lround(count->GetValue())); }

// Sets the places, if there are new ones: occurrences that stay where they are keep what is known of them.
void SetPlaces(const UloRef<QNxPattern>& pattern, std::vector<WrgMatrix3d> places, uint32_t count1, uint32_t count2) {
  bool isNew = places.size() != pattern->GetOccurrenceCount();
  for (uint32_t number = 1; number <= places.size(); ++number) {
    isNew = isNew || !(pattern->GetOccurrenceTransform(number) == places[number - 1]);
  }
  if (isNew) pattern->SetOccurrences(std::move(places), count1, count2);
}

struct Row {
  uint32_t count = 1;
  WrgVector3d step;
};

HWxResult ReadRow(const QNxFeatureStep& step, size_t at, Row& row) {
  using namespace QNxRectangularState;
  const UloRef<QNxLine3> direction = step.State<QNxLine3>(at + kDirection);
  const UloRef<QNxReal> count = step.State<QNxReal>(at + kCount), spacing = step.State<QNxReal>(at + kSpacing);
  if (!direction || !count || !spacing) return {};
  if (!IsCount(count)) return Fail(E_BadCount, 32);
  row = {CountOf(count), direction->GetDirection() * spacing->GetValue()};
  return row.count > 1 && row.step == WrgVector3d() ? Fail(E_NoSpacing, 34) : HWxResult();
}

// Places occurrences in rows. A pattern without parameters keeps the places that it was given.
HWxResult PlaceInRows(const QNxFeatureStep& step, const UloRef<QNxPattern>& pattern) {
  using namespace QNxRectangularState;
  if (!step.State<QNxLine3>(kDirection)) return {};
  Row first, second;
  HWX_TRY(ReadRow(step, 0, first));
  HWX_TRY(ReadRow(step, kSecond, second));
  if (1.0 * first.count * second.count > kMostOccurrences) return Fail(E_BadCount, 43);
  std::vector<WrgMatrix3d> places;
  for (uint32_t j = 0; j < second.count; ++j) {
    for (uint32_t i = 0; i < first.count; ++i) {
      places.push_back(WrgMatrix3d::translation(first.step * i + second.step * j));
    }
  }
  SetPlaces(pattern, std::move(places), first.count, second.count);
  return {};
}

// Places occurrences in a circle. The angle is that from the first to the last; in a full circle the last stands in
// front of the first again.
HWxResult PlaceInCircle(const QNxFeatureStep& step, const UloRef<QNxPattern>& pattern) {
  using namespace QNxCircularState;
  const UloRef<QNxLine3> axis = step.State<QNxLine3>(kAxis);
  if (!axis) return {};
  const UloRef<QNxReal> count = step.State<QNxReal>(kCount), angle = step.State<QNxReal>(kAngle);
  if (!IsCount(count)) return Fail(E_BadCount, 60);
  constexpr double fullCircle = 2 * std::numbers::pi, tolerance = 1e-9;
  const double whole = angle ? angle->GetValue() : 0;
  const uint32_t number = CountOf(count);
  const bool isPlaced = std::abs(whole) > tolerance && std::abs(whole) <= fullCircle + tolerance;
  if (number > 1 && !isPlaced) return Fail(E_NoSpacing, 65);
  const uint32_t steps = std::abs(whole) > fullCircle - tolerance ? number : number - 1;
  std::vector<WrgMatrix3d> places(1);
  for (uint32_t i = 1; i < number; ++i) {
    places.push_back(WrgMatrix3d::rotation(whole * i / steps, axis->GetDirection(), axis->GetLine3().startPoint()));
  }
  SetPlaces(pattern, std::move(places), number, 1);
  return {};
}

HWxResult PlaceBehindMirror(const QNxFeatureStep& step, const UloRef<QNxPattern>& pattern) {
  const UloRef<QNxPlane> plane = step.State<QNxPlane>(QNxMirrorState::kPlane);
  if (!plane) return {};
  const WrgVector3d normal = plane->GetPlane().normal();
  const auto mirrored = [&normal](const WrgVector3d& v) { return v - normal * (2 * v.dot(normal)); };
  const WrgVector3d toPlane = plane->GetPlane().closestPointTo({}).asVector();
  const WrgMatrix3d mirror(WrgPoint3d() + toPlane * 2, mirrored(WrgVector3d::kXAxis), mirrored(WrgVector3d::kYAxis),
                           mirrored(WrgVector3d::kZAxis));
  SetPlaces(pattern, {WrgMatrix3d(), mirror}, 2, 1);
  return {};
}

HWxResult PlaceOnPoints(const QNxFeatureStep&, const UloRef<QNxPattern>& pattern) {
  const UloRef<QNxSketchDrivenPattern> driven(pattern);
  if (driven && driven->HasLostBase()) return Fail(E_NoBase, 96);
  const std::vector<UloRef<QNxPoint2>> points = driven ? driven->FindPoints() : std::vector<UloRef<QNxPoint2>>();
  if (points.empty() || points.size() > kMostOccurrences) return Fail(E_BadCount, 97);
  driven->SetPoints(points);
  return {};
}

// The material that a feature added to a body, and what it removed
struct Change {
  UloRef<QNxBody> body;
  zox::TopologyPtr added, removed;
};

// Where a feature touched its body, the occurrences show faces that go by those of the body. What lies flush with one
// there does, too, and so does one that had to get another name: both depend on how much is touched.
zox::TopologyPtr KnownByContact(zox::FeatureName id, const zox::TopologyPtr& of, const zox::Topology& from,
                                const zox::Topology& difference) {
  const zox::NewNames distinct = zox::DistinctNames(id, from, {&of, 1}).front();
  std::unordered_map<zox::EntityName, zox::EntityName> touched;  // {name in the difference, that in the body}
  for (const zox::Face& face : of->Faces()) {
    const auto now = distinct.find(face.name);
    touched.emplace(now == distinct.end() ? face.name : now->second, face.name);
  }
  zox::Origins origins;
  for (std::uint32_t i = 0; i < difference.Faces().size(); ++i) {
    std::vector<zox::EntityName> names{difference.Faces()[i].name};
    for (const std::uint32_t part : zox::PartsOf(difference, i)) {
      names.push_back(difference.Links()->joined[part].first);
    }
    const auto one = std::ranges::find_if(names, [&](zox::EntityName name) { return touched.contains(name); });
    if (one == names.end()) continue;
    for (const zox::EntityName name : names) {
      if (name != touched[*one] && !difference.Origin(name)) origins.emplace_back(name, touched[*one]);
    }
  }
  return zox::WithOrigins(difference, origins);
}

HWxResult Difference(zox::FeatureName id, const zox::TopologyPtr& of, const zox::TopologyPtr& from,
                     zox::TopologyPtr& difference) {
  if (!from) return {};
  if (!of) {
    difference = from;
    return {};
  }
  HWX_TRY(zox::Combine(id, zox::EBoolean::Subtract, *from, {&of, 1}, difference));
  difference = difference->Faces().empty() ? nullptr : KnownByContact(id, of, *from, *difference);
  return {};
}

// Whether there are others than the first one, which is there already.
bool HasMoreOccurrences(const QNxPattern& pattern) {
  for (uint32_t number = 2; number <= pattern.GetOccurrenceCount(); ++number) {
    if (!pattern.IsSuppressed(number)) return true;
  }
  return false;
}

HWxResult FindChanges(QNxFeatureStep& step, const UloRef<QNxPattern>& pattern, std::vector<Change>& changes) {
  const bool isRepeated = HasMoreOccurrences(*pattern);
  for (const UloRef<QNxBody>& body : pattern->GetSolidBodiesToPattern()) {
    changes.push_back({body, step.Before(body), nullptr});
  }
  for (const UloRef<QNxNode>& participant : pattern->GetParticipants()) {
    const UloRef<QNxFeature> feature(participant);
    if (!feature) continue;
    for (const UloRef<QNxBody>& body : feature->GetOutputBodies()) {
      const zox::TopologyPtr before = body->Before(feature), after = body->After(feature);
      Change& change = changes.emplace_back(Change{body, nullptr, nullptr});
      if (!isRepeated) continue;  // to cut for it may take as long as the feature itself
      HWX_TRY(Difference(step.Name(), before, after, change.added));
      HWX_TRY(Difference(step.Name(), after, before, change.removed));
    }
  }
  return changes.empty() ? Fail(E_NothingToRepeat, 85) : HWxResult();
}

bool Overlap(const BBox& a, const BBox& b) {
  return a.Min().x < b.Max().x && b.Min().x < a.Max().x && a.Min().y < b.Max().y && b.Min().y < a.Max().y &&
         a.Min().z < b.Max().z && b.Min().z < a.Max().z;
}

// Groups of tools that are apart from each other. Those that overlap would cut each other into ever more pieces if they
// went at once; one by one, each would meet the edges that all others left.
std::vector<std::vector<zox::TopologyPtr>> InGroups(const std::vector<zox::TopologyPtr>& tools) {
  std::vector<std::vector<zox::TopologyPtr>> groups;
  std::vector<std::vector<BBox>> boxes;
  for (const zox::TopologyPtr& tool : tools) {
    const BBox box = zox::BoxOf(*tool);
    const auto isApart = [&](const std::vector<BBox>& group) {
      return std::ranges::none_of(group, [&](const BBox& other) { return Overlap(box, other); });
    };
    const auto free = static_cast<std::size_t>(std::ranges::find_if(boxes, isApart) - boxes.begin());
    if (free == groups.size()) groups.emplace_back(), boxes.emplace_back();
    groups[free].push_back(tool);
    boxes[free].push_back(box);
  }
  return groups;
}

HWxResult Repeat(const QNxFeatureStep& step, const UloRef<QNxPattern>& pattern, const zox::TopologyPtr& tool,
                 int operation, zox::TopologyPtr& body) {
  std::vector<zox::TopologyPtr> tools;
  for (uint32_t number = 2; tool && number <= pattern->GetOccurrenceCount(); ++number) {
    if (pattern->IsSuppressed(number)) continue;
    zox::TopologyPtr moved;
    HWX_TRY(zox::Transform(*tool, pattern->GetOccurrenceTransform(number), moved));
    tools.push_back(zox::Renamed(*moved, QNxFeatureFaces::NameOfOccurrence(*pattern, number)));
  }
  for (const std::vector<zox::TopologyPtr>& group : InGroups(tools)) {
    const zox::TopologyPtr before = body;
    HWX_TRY(ApplyTools(step.Name(), operation, *before, group, body));
  }
  return {};
}

// Repeats what the features of the pattern added to their bodies, and what they removed.
HWxResult RepeatChanges(QNxFeatureStep& step, const UloRef<QNxPattern>& pattern) {
  std::vector<Change> changes;
  HWX_TRY(FindChanges(step, pattern, changes));
  std::unordered_map<UloRef<QNxBody>, zox::TopologyPtr> shapes;
  for (const Change& change : changes) {
    zox::TopologyPtr& shape = shapes.try_emplace(change.body, step.Before(change.body)).first->second;
    if (!shape) return Fail(E_NothingToRepeat, 112);
    HWX_TRY(Repeat(step, pattern, change.added, QNxOperationEnum::E_Join, shape));
    HWX_TRY(Repeat(step, pattern, change.removed, QNxOperationEnum::E_Cut, shape));
    step.Leave(change.body, shape);
  }
  return {};
}

using Places = HWxResult (*)(const QNxFeatureStep& step, const UloRef<QNxPattern>& pattern);
HWxResult Compute(QNxFeatureStep& step, Places place) {
  const UloRef<QNxPattern> pattern(step.Feature());
  if (!pattern) return Fail(E_NothingToRepeat, 190);
  HWX_TRY(place(step, pattern));
  return RepeatChanges(step, pattern);
}
}  // namespace

HWxResult ComputeRectangularPattern(QNxFeatureStep& step) { return Compute(step, &PlaceInRows); }
HWxResult ComputeCircularPattern(QNxFeatureStep& step) { return Compute(step, &PlaceInCircle); }
HWxResult ComputeMirrorPattern(QNxFeatureStep& step) { return Compute(step, &PlaceBehindMirror); }
HWxResult ComputeSketchPattern(QNxFeatureStep& step) { return Compute(step, &PlaceOnPoints); }
