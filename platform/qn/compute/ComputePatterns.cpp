/*
 * Works out where the occurrences of a pattern stand and then repeats the participants there. The
 * four public functions differ only in the placing function they hand to Compute, which checks the
 * participants, lets that function store the places on the pattern, and runs QNxRepetition. Rows,
 * circles and mirrors go through SetPlaces, while sketch points are set on the pattern directly.
 * If the direction, axis or plane is missing, the pattern keeps its stored places and is still
 * repeated.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/compute/QNxRepetition.h"
#include "qn/feature/QNxPattern.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxReal.h"

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputePatterns"};
constexpr uint32_t E_BadCount = 0xE00D0130, E_NoSpacing = 0xE00D0131, E_NothingToRepeat = 0xE00D0132,
                   E_NoBase = 0xE00D0133, E_AboveFeatures = 0xE00D0136, E_TooFar = 0xE00D0139;
constexpr double kMostOccurrences = 10000;

// Accepts whole numbers from 1 to the limit, with a little room for rounding: 3.0000000001 passes
// and 2.5 doesn't. A missing count reads as 0 and fails.
bool IsCount(const UloRef<QNxReal>& count) {
  const double value = count ? count->GetValue() : 0;
  return value >= 1 && value <= kMostOccurrences && std::abs(value - std::round(value)) < 1e-9;
}
// Call only after IsCount has passed, since the pointer is not checked here. Rounding matters:
// cutting off 2.9999999999 would give 2.
uint32_t CountOf(const UloRef<QNxReal>& count) { return static_cast<uint32_t>(std::lround(count->GetValue())); }

// Sets the places, if there are new ones: occurrences that stay where they are keep what is known of them.
void SetPlaces(const UloRef<QNxPattern>& pattern, std::vector<WrgMatrix3d> places, uint32_t count1, uint32_t count2) {
  bool isNew = places.size() != pattern->GetOccurrenceCount();
  for (uint32_t number = 1; number <= places.size(); ++number) {
    // Occurrences count from 1, the vector from 0. If the sizes differ, isNew is already true and
    // the transform isn't asked for, so no number beyond the stored occurrences is used.
    isNew = isNew || !(pattern->GetOccurrenceTransform(number) == places[number - 1]);
  }
  if (isNew) pattern->SetOccurrences(std::move(places), count1, count2);
}

// The defaults describe a single row without a step, which is what a missing second direction
// amounts to.
struct Row {
  uint32_t count = 1;
  WrgVector3d step;
};

// Both directions lie in the states in the same layout, so the offset at picks one: 0 for the
// first and kSecond for the second.
HWxResult ReadRow(const QNxFeatureStep& step, size_t at, Row& row) {
  using namespace QNxRectangularState;
  const UloRef<QNxLine3> direction = step.State<QNxLine3>(at + kDirection);
  const UloRef<QNxReal> count = step.State<QNxReal>(at + kCount), spacing = step.State<QNxReal>(at + kSpacing);
  // An incomplete row is no error and leaves the count at 1.
  if (!direction || !count || !spacing) return {};
  if (!IsCount(count)) return Fail(E_BadCount, 32);
  row = {CountOf(count), direction->GetDirection() * spacing->GetValue()};
  // Several occurrences without a step would all coincide. A single one needs no spacing.
  return row.count > 1 && row.step == WrgVector3d() ? Fail(E_NoSpacing, 34) : HWxResult();
}

// Places occurrences in rows. A pattern without parameters keeps the places that it was given.
HWxResult PlaceInRows(const QNxFeatureStep& step, const UloRef<QNxPattern>& pattern) {
  using namespace QNxRectangularState;
  if (!step.State<QNxLine3>(kDirection)) return {};
  Row first, second;
  HWX_TRY(ReadRow(step, 0, first));
  HWX_TRY(ReadRow(step, kSecond, second));
  // Each count may pass alone while the product doesn't: 200 by 100 makes 20000 and fails.
  if (1.0 * first.count * second.count > kMostOccurrences) return Fail(E_BadCount, 43);
  std::vector<WrgMatrix3d> places;
  // The first direction runs fastest. In a pattern of 3 by 2, occurrence 4 is the first one of the
  // second row, and occurrence 1 always has a zero shift.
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
  if (number > 1 && std::abs(whole) <= tolerance) return Fail(E_NoSpacing, 65);
  if (number > 1 && std::abs(whole) > fullCircle + tolerance) return Fail(E_TooFar, 211);
  // A full circle has as many gaps as occurrences: 4 in 360 degrees stand 90 apart. A part of a
  // circle has one fewer: 4 over 90 degrees stand 30 apart. With a single occurrence steps may be
  // 0, but then the loop below doesn't run.
  const uint32_t steps = std::abs(whole) > fullCircle - tolerance ? number : number - 1;
  std::vector<WrgMatrix3d> places(1);
  for (uint32_t i = 1; i < number; ++i) {
    // The angle keeps its sign, so a negative one turns the other way.
    places.push_back(WrgMatrix3d::rotation(whole * i / steps, axis->GetDirection(), axis->GetLine3().startPoint()));
  }
  SetPlaces(pattern, std::move(places), number, 1);
  return {};
}

// Builds the reflection from the images of the origin and the three axes. For the plane x=3 the
// origin goes to (6, 0, 0) and the X axis is reversed, so (1, 0, 0) lands on (5, 0, 0). The
// formula needs a normal of unit length.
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
  // A pattern of another kind gives no points and ends here, so driven is not null below.
  if (points.empty() || points.size() > kMostOccurrences) return Fail(E_BadCount, 97);
  driven->SetPoints(points);
  return {};
}

using Places = HWxResult (*)(const QNxFeatureStep& step, const UloRef<QNxPattern>& pattern);
// The placing function must run before the repetition, which is given only the step and no places.
HWxResult Compute(QNxFeatureStep& step, Places place) {
  const UloRef<QNxPattern> pattern(step.Feature());
  if (!pattern) return Fail(E_NothingToRepeat, 190);
  // A participant with a higher chrono id than the pattern is refused, while null participants are
  // passed over.
  const auto isBelow = [&](const UloRef<QNxNode>& node) {
    return node && node->GetChronoId() > pattern->GetChronoId();
  };
  if (std::ranges::any_of(pattern->GetParticipants(), isBelow)) return Fail(E_AboveFeatures, 206);
  HWX_TRY(place(step, pattern));
  return QNxRepetition(step).Run();
}
}  // namespace

HWxResult ComputeRectangularPattern(QNxFeatureStep& step) { return Compute(step, &PlaceInRows); }
HWxResult ComputeCircularPattern(QNxFeatureStep& step) { return Compute(step, &PlaceInCircle); }
HWxResult ComputeMirrorPattern(QNxFeatureStep& step) { return Compute(step, &PlaceBehindMirror); }
HWxResult ComputeSketchPattern(QNxFeatureStep& step) { return Compute(step, &PlaceOnPoints); }
