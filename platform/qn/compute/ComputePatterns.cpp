#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <ranges>
#include <set>
#include <utility>

#include "hwx/HWxProgress.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxChange.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/compute/QNxFittedCopy.h"
#include "qn/compute/QNxOccurrences.h"
#include "qn/compute/QNxTools.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxPattern.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "zo/body/KernelCall.h"
#include "zo/body/Measure.h"
#include "zo/body/Patience.h"
#include "zo/cut/Operations.h"
#include "zo/cut/WholeSurface.h"
#include "zo/names/NamedAs.h"
#include "zo/names/Names.h"

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputePatterns"};
constexpr uint32_t E_BadCount = 0xE00D0130, E_NoSpacing = 0xE00D0131, E_NothingToRepeat = 0xE00D0132,
                   E_NoBase = 0xE00D0133, E_TooMany = 0xE00D0135, E_AboveFeatures = 0xE00D0136,
                   E_CannotFollow = 0xE00D0138, E_TooFar = 0xE00D0139;
constexpr double kMostOccurrences = 10000, kTouching = 1e-6;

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
  if (number > 1 && std::abs(whole) <= tolerance) return Fail(E_NoSpacing, 65);
  if (number > 1 && std::abs(whole) > fullCircle + tolerance) return Fail(E_TooFar, 211);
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

// Groups of tools that are apart from each other. Those that overlap would cut each other into ever more pieces if they
// went at once; one by one, each would meet the edges that all others left.
std::vector<std::vector<zox::TopologyPtr>> InGroups(const std::vector<zox::TopologyPtr>& tools) {
  std::vector<std::vector<zox::TopologyPtr>> groups;
  std::vector<std::vector<BBox>> boxes;
  for (const zox::TopologyPtr& tool : tools) {
    const BBox box = zox::BoxOf(*tool);
    const auto isApart = [&](const std::vector<BBox>& group) {
      return std::ranges::none_of(group, [&](const BBox& other) { return box.Overlaps(other); });
    };
    const auto free = static_cast<std::size_t>(std::ranges::find_if(boxes, isApart) - boxes.begin());
    if (free == groups.size()) groups.emplace_back(), boxes.emplace_back();
    groups[free].push_back(tool);
    boxes[free].push_back(box);
  }
  return groups;
}

using Copy = QNxOccurrences::Copy;
using Original = QNxOccurrences::Original;
using Known = QNxOccurrences::Known;
using Shapes = QNxChange::Shapes;
using Shape = Shapes::value_type;

// Repeats each feature in the first of these ways that holds:
// - with its tool, which does the same everywhere, and what was done to the faces and edges of that (QNxFinish);
// - with what it changed in its own place, where its bodies are repeated with it, or as much of that is to be seen
//   (QNxChange), if possible in one cut with the feature before it;
// - computed anew on the body that is there, or with all copies in it (QNxFittedCopy).
// Tools that do the same to a body are used at once.
class Repetition {
 public:
  explicit Repetition(QNxFeatureStep& step) : step_(step), pattern_(step.Feature()) {}

  HWxResult Run() {
    const QNxOccurrences found(pattern_);
    if (found.AreTooMany()) return Fail(E_TooMany, 205);
    if (found.HasLoneMove()) return Fail(E_CannotFollow, 207);
    std::vector<std::vector<QNxTool>> tools;
    for (const Original& original : found.Originals()) {
      if (IsTakenIn(original.feature, found.Originals())) {
        finished_.insert(original.feature);
        tools.emplace_back();
      } else if (!FinishTools(found.Originals(), tools)) {
        HWX_TRY(FindTools(original, tools.emplace_back()));
      }
    }
    for (std::size_t i = 0; i < tools.size(); ++i) {
      const Original& original = found.Originals()[i];
      const bool isMark = original.feature && OnlyMarks(original.feature);
      if (isMark && CarryMarks(original.feature, tools)) finished_.insert(original.feature);
      if (!last_ && ComesLast(original, tools[i]) && !HasOwnBodies(original, found)) last_ = original.feature;
    }
    for (auto& [body, shape] : shapes_) shape = Before(body);
    const HWxProgress whole;
    for (std::size_t i = 0; i < tools.size(); ++i) {
      const HWxProgress progress = HWxProgress::Step(i, tools.size());
      HWX_TRY(Repeat(found.Originals()[i], tools[i], found));
    }
    for (const auto& [body, shape] : shapes_) step_.Leave(body, shape);
    return shapes_.empty() ? Fail(E_NothingToRepeat, 85) : HWxResult();
  }

 private:
  HWxResult Repeat(const Original& original, const std::vector<QNxTool>& tools, const QNxOccurrences& found) {
    if (finished_.contains(original.feature)) return {};
    if (last_ && original.feature == last_) return ChangeWhole(original, found);
    if (!tools.empty() && tools.front().end) return RepeatToEnds(original, tools, found);
    if (IsFitted(original.feature)) return RepeatFitted(original, tools, found);
    if (pattern_->FitsAll()) latest_ = {&original, {original.feature}, shapes_, {{tools, original.copies}}};
    return Repeat(tools, original.copies);
  }

  // A feature that has changed whole bodies does that again when all copies are there, if these don't lie apart from
  // the first one. Then nothing else may have changed the bodies since.
  bool ComesLast(const Original& original, const std::vector<QNxTool>& tools) {
    if (Follows(original.feature) != QNxFeatureKind::kWhole || original.copies.empty()) return false;
    const auto isAsItWas = [&](const UloRef<QNxBody>& body) {
      return step_.Before(body) == body->After(original.feature);
    };
    const QNxChange change(original.feature, tools, original.present);
    const auto meets = [&](const Copy& copy) { return change.MeetsFirst(copy.place); };
    return std::ranges::all_of(original.feature->GetOutputBodies(), isAsItWas) &&
           (change.Tools().empty() || std::ranges::any_of(original.copies, meets));
  }

  // The body as the copies find it
  zox::TopologyPtr Before(const UloRef<QNxBody>& body) {
    const zox::TopologyPtr before = step_.Before(body);
    return last_ && body->IsChangedBy(last_) ? body->Before(last_) : before;
  }

  HWxResult ChangeWhole(const Original& original, const QNxOccurrences& found) {
    std::vector<QNxFittedCopy::At> places;
    for (const Copy& copy : original.copies) places.push_back({copy.place, copy.names});
    std::vector<QNxFeatureStep::Use> changed;
    QNxFittedCopy fitted(pattern_, original.feature, found.Features());
    HWX_TRY(fitted.ChangeWhole(
        places, [&](const UloRef<QNxBody>& body) { return LookAt(shapes_, body); }, changed));
    bool isOther = false;
    for (const QNxFeatureStep::Use& use : changed) {
      isOther = isOther || !IsSame(*use.shape, *use.body->After(original.feature));
      QNxChange::ShapeOf(use.body, shapes_) = use.shape;
    }
    return isOther ? HWxResult() : Fail(E_CannotFollow, 210);
  }

  zox::TopologyPtr LookAt(const Shapes& shapes, const UloRef<QNxBody>& body) {
    const auto known = std::ranges::find(shapes, body, &Shape::first);
    return known == shapes.end() ? Before(body) : known->second;
  }

  // Whether a feature made bodies that another original has taken in, as a combination does with its tools. That
  // repeats all that has become of them.
  static bool IsTakenIn(const UloRef<QNxFeature>& feature, const std::vector<Original>& originals) {
    const std::vector<UloRef<QNxBody>> bodies = feature ? feature->GetOutputBodies() : std::vector<UloRef<QNxBody>>();
    return !bodies.empty() && std::ranges::all_of(bodies, [&](const UloRef<QNxBody>& body) {
      return std::ranges::any_of(originals, [&](const Original& other) {
        return other.feature && body->Before(other.feature) && !body->After(other.feature);
      });
    });
  }

  // Has the tool of an earlier original take over what the next one does to it.
  bool FinishTools(const std::vector<Original>& originals, std::vector<std::vector<QNxTool>>& tools) {
    const Original& next = originals[tools.size()];
    if (!pattern_->RepeatsTools() || !next.feature || !QNxFinish::Is(next.feature, pattern_)) return false;
    const QNxFinish finish(next.feature, tools);
    // What has changed the sides of a tool comes before.
    const auto changesSides = [&](const Original& original) {
      return Follows(original.feature) == QNxFeatureKind::kFaces && !finished_.contains(original.feature) &&
             !OnlyMarks(original.feature);
    };
    const auto changed = std::find_if(originals.begin(), originals.begin() + std::ssize(tools), changesSides);
    if (changed != originals.begin() + std::ssize(tools)) return false;
    for (std::size_t i = 0; i < tools.size(); ++i) {
      if (!originals[i].feature || originals[i].known != next.known) continue;
      for (QNxTool& tool : tools[i]) {
        if (!finish.Change(tool, originals[i].feature)) continue;
        tools.emplace_back();
        finished_.insert(next.feature);
        return true;
      }
    }
    return false;
  }

  HWxResult FindTools(const Original& original, std::vector<QNxTool>& tools) {
    if (original.body) {
      tools = {{original.body, QNxOperationEnum::E_Join, {original.shape}}};
      return Find(original.body);
    }
    const auto isUsedUp = [&](const UloRef<QNxBody>& body) { return body && body->IsConsumedBy(original.feature); };
    const bool isParted = Follows(original.feature) && !original.feature->GetKind()->hasTools &&
                          std::ranges::any_of(original.feature->GetUsedBodies(), isUsedUp);
    if (isParted) return Fail(E_NothingToRepeat, 208);
    for (const UloRef<QNxBody>& body : original.feature->GetOutputBodies()) HWX_TRY(Find(body));
    if (original.copies.empty()) return {};  // to look for its tools may take as long as the feature itself
    QNxToolSearch search(pattern_, SpaceOf(original));
    HWxResultMessageParent messages;
    const HWxResult asked = search.Run(original.feature);
    if (asked.IsOk()) tools = search.Found();
    for (QNxTool& tool : tools) {
      if (!tool.end) continue;
      const auto stays = [&](const Copy& copy) {
        return zox::StaysInSurface(*tool.end, original.present.inverse() * copy.place);
      };
      if (!pattern_->FitsAll()) tool.tool.above = nullptr;
      if (!pattern_->FitsAll() || std::ranges::all_of(original.copies, stays)) tool.end = nullptr;
    }
    if (asked.IsOk() || !Follows(original.feature)) return asked;
    messages.AbortMessages();  // it is computed anew in all places
    return {};
  }

  // Whether a feature has only marked its bodies, as a thread does.
  static bool OnlyMarks(const UloRef<QNxFeature>& feature) {
    return std::ranges::all_of(feature->GetOutputBodies(), [&](const UloRef<QNxBody>& body) {
      const zox::TopologyPtr before = body->Before(feature), after = body->After(feature);
      return before && after && before->Links() == after->Links();
    });
  }

  // Has tools carry the marks that such a feature gave to what they made. False when it has marked other faces, too.
  static bool CarryMarks(const UloRef<QNxFeature>& feature, std::vector<std::vector<QNxTool>>& all) {
    bool areCarried = true;
    for (const UloRef<QNxBody>& body : feature->GetOutputBodies()) {
      const zox::TopologyPtr before = body->Before(feature), after = body->After(feature);
      for (const zox::MarkRecord& record : after->GetMarks().Records()) {
        const bool isNew = !before->GetMarks().Find(record.kind, record.index, record.mark, record.key);
        if (!isNew || record.kind != zox::EntityKind::Face) continue;
        bool isCarried = false;
        for (std::vector<QNxTool>& tools : all) {
          for (QNxTool& tool : tools) isCarried |= Mark(tool, body, *after, record);
        }
        areCarried &= isCarried;
      }
    }
    return areCarried;
  }

  static bool Mark(QNxTool& tool, const UloRef<QNxBody>& body, const zox::Topology& from, zox::MarkRecord record) {
    const zox::EntityName face = from.Faces()[record.index].name;
    const auto isIt = [&](const zox::Face& one) { return from.ComesFrom(face, one.name); };
    const auto marked = std::ranges::find_if(tool.tool.shape->Faces(), isIt);
    if (tool.body != body || tool.end || marked == tool.tool.shape->Faces().end()) return false;
    zox::Marks marks = tool.tool.shape->GetMarks();
    record.index = static_cast<uint32_t>(marked - tool.tool.shape->Faces().begin());
    if (marks.Set(std::move(record))) tool.tool.shape = tool.tool.shape->WithMarks(std::move(marks));
    return true;
  }

  // Tools that are used together, and the copies that they make
  struct Batch {
    std::vector<QNxTool> tools;
    std::vector<Copy> copies;
  };
  using Batches = std::vector<Batch>;

  HWxResult Repeat(const Batches& batches) {
    for (const Batch& batch : batches) HWX_TRY(Repeat(batch.tools, batch.copies));
    return {};
  }

  HWxResult Repeat(const std::vector<QNxTool>& tools, std::span<const Copy> copies) {
    for (auto first = tools.begin(); first != tools.end();) {
      const auto isOther = [&](const QNxTool& tool) {
        return tool.body != first->body || tool.operation != first->operation;
      };
      const auto end = std::find_if(first, tools.end(), isOther);
      HWX_TRY(Use({first, end}, copies));
      first = end;
    }
    return {};
  }

  QNxFeatureKind::EFollows Follows(const UloRef<QNxFeature>& feature) const {
    return feature ? FollowsIn(pattern_, feature) : QNxFeatureKind::kNothing;
  }

  // Whether the feature has changed a body that was there before, and not with a tool that does the same everywhere.
  bool IsFitted(const UloRef<QNxFeature>& feature) const {
    const QNxFeatureKind* kind = feature ? feature->GetKind() : nullptr;
    const auto isChanged = [&](const UloRef<QNxBody>& body) { return body && body->Before(feature); };
    return kind && (Follows(feature) || (!kind->hasTools && pattern_->FitsAll())) &&
           std::ranges::any_of(feature->GetOutputBodies(), isChanged);
  }

  // Has the tools of each copy go as far as the face at which they end is there.
  HWxResult RepeatToEnds(const Original& original, const std::vector<QNxTool>& tools, const QNxOccurrences& found) {
    constexpr double kFound = 0.6;  // done by then, about
    latest_ = {};
    QNxFittedCopy fitted(pattern_, original.feature, found.Features());
    const auto look = [&](const UloRef<QNxBody>& body) { return LookAt(shapes_, body); };
    std::vector<QNxTool> placed;
    for (std::size_t i = 0; i < original.copies.size(); ++i) {
      const HWxProgress progress = HWxProgress::Step(i, original.copies.size(), 0, kFound);
      const std::size_t known = placed.size();
      HWX_TRY(FitTools(fitted, original.copies[i], look, placed));
      for (std::size_t t = 0; t < tools.size() && known + t < placed.size(); ++t) {
        const zox::TopologyPtr& above = tools[t].tool.above;
        if (above) HWX_TRY(Place(above, original.copies[i], placed[known + t].tool.above));
      }
    }
    std::ranges::stable_sort(placed, {}, [](const QNxTool& tool) { return tool.body->GetNodeId(); });
    const HWxProgress progress(kFound, 1);
    const Copy here;
    return Repeat(placed, {&here, 1});
  }

  static HWxResult FitTools(QNxFittedCopy& fitted, const Copy& copy, const QNxFeatureStep::Look& look,
                            std::vector<QNxTool>& placed) {
    std::vector<QNxTool> tools;
    HWX_TRY(fitted.FindTools({copy.place, copy.names}, look, tools));
    for (QNxTool& tool : tools) {
      HWX_TRY(Place(tool.tool.shape, copy, tool.tool.shape));
      placed.push_back(std::move(tool));
    }
    return {};
  }

  HWxResult RepeatFitted(const Original& original, const std::vector<QNxTool>& tools, const QNxOccurrences& found) {
    constexpr double kKnown = 0.1, kUsed = 0.2, kSorted = 0.4, kRepeated = 0.5, kFitted = 0.8;  // done by then, about
    const auto during = [](double from, double to, const auto& work) {
      const HWxProgress progress(from, to);
      return work();
    };
    const QNxChange change =
        during(0, kKnown, [&] { return QNxChange(original.feature, tools, original.present, LatestTools()); });
    if (HasOwnBodies(original, found) && RepeatAsItIs(original, change)) return {};
    const std::vector<Copy> copies = RepeatWithLatest(original, change, found.Features());
    if (copies.empty()) return {};
    latest_ = {};
    const Shapes before = shapes_;
    std::vector<Copy> same, others, unlike;
    const bool areAllUsed = during(kKnown, kUsed, [&] { return Sort(change, before, copies, same, others); });
    const Shapes withAll = shapes_;
    for (std::size_t i = 0; i < others.size(); ++i) {  // they may only hide parts of each other, or of the original
      const HWxProgress progress = HWxProgress::Step(i, others.size(), kUsed, kSorted);
      const Copy& copy = others[i];
      if (MeetsOthers(copy, original, change)) {
        Sort(change, Around(copy, change, before), {&copy, 1}, same, unlike);
      } else {
        unlike.push_back(copy);
      }
    }
    const bool areAllAlike = areAllUsed && unlike.empty();
    shapes_ = areAllAlike ? withAll : before;
    if (!areAllAlike && !same.empty()) {
      HWX_TRY(during(kSorted, kRepeated, [&] { return Repeat(change.Tools(), same); }));
    }
    if (Follows(original.feature) == QNxFeatureKind::kFaces && pattern_->FitsAll()) {
      change.KeepNames(areAllAlike ? original.copies : same, before, shapes_);
    }
    if (areAllAlike) return {};
    QNxFittedCopy fitted(pattern_, original.feature, found.Features());
    std::vector<QNxTool> placed;
    for (std::size_t i = 0; i < unlike.size(); ++i) {
      const HWxProgress progress = HWxProgress::Step(i, unlike.size(), kRepeated, kFitted);
      if (pattern_->FitsFeatures()) zox::Patience::Renew();  // others go on without what can't be fitted
      HWX_TRY(Fit(fitted, change, before, unlike[i], placed));
    }
    std::ranges::stable_sort(placed, {}, &QNxTool::operation);
    const Copy here;
    return during(kFitted, 1, [&] { return Repeat(placed, {&here, 1}); });
  }

  // Whether each copy of a feature has bodies of its own, which touch the others at most.
  bool HasOwnBodies(const Original& original, const QNxOccurrences& found) const {
    if (!pattern_->FitsAll() || !found.BringsBodies(original)) return false;
    std::vector<WrgMatrix3d> places{original.present};
    for (const Copy& copy : original.copies) places.push_back(copy.place);
    const auto areApart = [&](const zox::TopologyPtr& shape) {
      const BBox box = zox::BoxOf(*shape).GrownBy(-kTouching);
      for (std::size_t i = 0; i < places.size(); ++i) {
        for (std::size_t j = 0; j < i; ++j) {
          const bool mayMeet = box.TransformedBy(places[i]).Overlaps(box.TransformedBy(places[j]));
          if (mayMeet && !AreApart(*shape, places[i], places[j])) return false;
        }
      }
      return true;
    };
    return std::ranges::all_of(original.feature->GetOutputBodies(), [&](const UloRef<QNxBody>& body) {
      const zox::TopologyPtr before = body->Before(original.feature), after = body->After(original.feature);
      return before && after && areApart(before) && areApart(after);
    });
  }

  static bool AreApart(const zox::Topology& shape, const WrgMatrix3d& one, const WrgMatrix3d& other) {
    zox::TopologyPtr first, second, common;
    zox::Measures measures;
    const auto meet = [&]() -> HWxResult {
      HWX_TRY(zox::Transform(shape, one, first));
      HWX_TRY(zox::Transform(shape, other, second));
      HWX_TRY(zox::Combine(0, zox::EBoolean::Intersect, *first, {&second, 1}, common));
      return zox::Measure(*common, measures);
    };
    return zox::Attempt(meet) && measures.volume < kTouching;
  }

  // Repeats what a feature has changed without a look at the bodies, which are the same in all places.
  bool RepeatAsItIs(const Original& original, const QNxChange& change) {
    const Shapes before = shapes_;
    if (change.Tools().empty() || !zox::Attempt([&] { return Repeat(change.Tools(), original.copies); })) {
      shapes_ = before;
      return false;
    }
    latest_ = {};
    if (Follows(original.feature) == QNxFeatureKind::kFaces) change.KeepNames(original.copies, before, shapes_);
    return true;
  }

  // Whether a copy touches the original or another copy
  static bool MeetsOthers(const Copy& copy, const Original& original, const QNxChange& change) {
    return change.MeetsFirst(copy.place) || std::ranges::any_of(original.copies, [&](const Copy& other) {
             return other.names != copy.names && change.Meets(copy.place, other.place);
           });
  }

  // Does what was done last once more, with tools that do what the feature changes, too: these meet the body as it was,
  // not the many edges that the last ones have left. Answers the copies that are still to be made, for where something
  // is in the way or missing they are others.
  std::vector<Copy> RepeatWithLatest(const Original& original, const QNxChange& change,
                                     const QNxFittedCopy::Features& repeated) {
    const bool isSame = latest_.original && latest_.original->feature && latest_.original->known == original.known;
    if (!isSame || change.Tools().empty()) return original.copies;
    const Shapes before = shapes_;
    Batches batches = Latest(original.copies, change.Tools());
    if (!UseInstead(batches, before)) return original.copies;
    std::vector<Copy> others = FindOthers(original, change, before);
    if (!others.empty()) {
      batches = Latest(Without(original.copies, others), change.Tools());
      AddKinds(original, change, repeated, others, batches);
      Batches all = batches;
      std::ranges::copy(Latest(others), std::back_inserter(all));
      if (batches.empty() || !UseInstead(all, before)) {
        shapes_ = before;
        return original.copies;
      }
    }
    latest_.batches = std::move(batches);
    latest_.features.push_back(original.feature);
    return others;
  }

  // The copies that are not whole, now that all have been changed
  std::vector<Copy> FindOthers(const Original& original, const QNxChange& change, const Shapes& before) {
    const QNxChange::Areas old = change.See(before), now = change.See(shapes_);
    std::vector<Copy> others, hidden;
    for (const Copy& copy : original.copies) {
      if (change.IsWhole(old, now, copy.names)) continue;
      others.push_back(copy);
      if (MeetsOthers(copy, original, change)) hidden.push_back(copy);
    }
    return hidden.empty() ? others : Without(others, FindWholeAlone(hidden, change, WithoutLatest(change)));
  }

  // Where the body is another one, the feature is computed for a copy, and what it changes there is done to all others
  // that lie alike.
  void AddKinds(const Original& original, const QNxChange& change, const QNxFittedCopy::Features& repeated,
                std::vector<Copy>& others, Batches& batches) {
    // To look for those takes as long as to compute some copies, so there must be more, and not each another one.
    constexpr std::size_t kFew = 12;
    constexpr int kMostAlone = 2;
    const QNxFeatureKind::EFollows follows = Follows(original.feature);
    if (follows != QNxFeatureKind::kEdges && follows != QNxFeatureKind::kFaces) return;
    const auto isApart = [&](const Copy& copy) { return change.IsApart(copy, original.copies); };
    std::vector<Copy> apart;
    std::ranges::copy_if(others, std::back_inserter(apart), isApart);
    const Shapes all = shapes_;
    QNxFittedCopy fitted(pattern_, original.feature, repeated);
    for (int alone = 0; apart.size() > kFew && alone < kMostAlone;) {
      const Copy first = apart.front();
      std::vector<Copy> same;
      if (const std::optional<QNxChange> kind = FindKind(original.feature, fitted, first)) {
        same = FindWholeAlone(apart, *kind, latest_.before);
        std::ranges::copy(Latest(same, kind->Tools()), std::back_inserter(batches));
      }
      if (same.size() < 2) ++alone;
      others = Without(others, same);
      apart = Without(Without(apart, same), {first});
    }
    shapes_ = all;
  }

  std::optional<QNxChange> FindKind(const UloRef<QNxFeature>& feature, QNxFittedCopy& fitted, const Copy& copy) {
    zox::Patience::Renew();
    shapes_ = latest_.before;
    std::vector<QNxFeatureStep::Use> changed;
    const auto look = [&](const UloRef<QNxBody>& body) { return LookAt(shapes_, body); };
    const auto see = [&]() -> HWxResult {
      HWX_TRY(Repeat(Latest({copy})));
      return fitted.SeeChange({copy.place, copy.names}, look, changed);
    };
    QNxToolSearch search(pattern_, BBox());
    Shapes before, after;
    const auto compare = [&]() -> HWxResult {
      for (const QNxFeatureStep::Use& use : changed) {
        HWX_TRY(search.AddChange(use.body, *use.before, use.shape));
        before.emplace_back(use.body, *use.before);
        after.emplace_back(use.body, use.shape);
      }
      return {};
    };
    if (!zox::Attempt(see) || !zox::Attempt(compare)) return {};
    QNxChange kind(feature, search.Found(), before, after, {}, LatestTools());
    return kind.Tools().empty() ? std::nullopt : std::optional(std::move(kind));
  }

  static std::vector<Copy> Without(std::vector<Copy> copies, const std::vector<Copy>& some) {
    Known names;
    for (const Copy& copy : some) names.insert(copy.names);
    std::erase_if(copies, [&](const Copy& copy) { return names.contains(copy.names); });
    return copies;
  }

  // Uses these tools in the stead of the last ones, on the bodies as they were before those. False when that can't be
  // done, or when not all faces are known again.
  bool UseInstead(const Batches& batches, const Shapes& before) {
    const auto bringBackNames = [](Shape& now, const Shape& known) {
      now.second = zox::NamedAs(*known.second, now.second);
      return now.second != nullptr;
    };
    shapes_ = latest_.before;
    const bool isUsed = !batches.empty() && zox::Attempt([&] { return Repeat(batches); }) &&
                        std::ranges::equal(shapes_, before, bringBackNames);
    if (!isUsed) shapes_ = before;
    return isUsed;
  }

  // Finds the copies that are whole by themselves, and lack only what the original or others have of them. Those that
  // don't touch each other are tried at once.
  std::vector<Copy> FindWholeAlone(const std::vector<Copy>& copies, const QNxChange& change, const Shapes& bare) {
    std::vector<std::vector<Copy>> groups;
    for (const Copy& copy : copies) {
      const auto isApart = [&](const std::vector<Copy>& group) {
        return std::ranges::none_of(group, [&](const Copy& other) { return change.Meets(copy.place, other.place); });
      };
      const auto free = std::ranges::find_if(groups, isApart);
      (free == groups.end() ? groups.emplace_back() : *free).push_back(copy);
    }
    const Shapes all = shapes_;
    const auto see = [&](const Batches& batches) {
      shapes_ = bare;
      (void)zox::Attempt([&] { return Repeat(batches); });
      return change.See(shapes_);
    };
    std::vector<Copy> whole;
    for (const std::vector<Copy>& group : groups) {
      const QNxChange::Areas old = see(Latest(group)), now = see(Latest(group, change.Tools()));
      for (const Copy& copy : group) {
        if (change.IsWhole(old, now, copy.names)) whole.push_back(copy);
      }
    }
    shapes_ = all;
    return whole;
  }

  Shapes WithoutLatest(const QNxChange& change) const {
    Shapes bare = change.Without(latest_.before);
    for (const UloRef<QNxFeature>& feature : std::views::reverse(latest_.features)) {
      QNxToolSearch search(pattern_, BBox());
      for (const UloRef<QNxBody>& body : feature->GetOutputBodies()) {
        (void)zox::Attempt([&] { return search.AddChange(body, body->Before(feature), body->After(feature)); });
      }
      bare = QNxChange(feature, search.Found(), {}).Without(bare);
    }
    return bare;
  }

  // What was done last to these copies, with more tools united to it; nothing when these do something else to a body.
  Batches Latest(const std::vector<Copy>& copies, const std::vector<QNxTool>& more = {}) const {
    Known names;
    for (const Copy& copy : copies) names.insert(copy.names);
    Batches some;
    for (const Batch& batch : latest_.batches) {
      Batch part{batch.tools, {}};
      std::ranges::copy_if(batch.copies, std::back_inserter(part.copies),
                           [&](const Copy& copy) { return names.contains(copy.names); });
      if (part.copies.empty()) continue;
      if (!Unite(part.tools, more)) return {};
      some.push_back(std::move(part));
    }
    return some;
  }

  bool Unite(std::vector<QNxTool>& all, const std::vector<QNxTool>& tools) const {
    for (const QNxTool& more : tools) {
      const auto isAlike = [&](const QNxTool& tool) {
        return tool.body == more.body && tool.operation == more.operation;
      };
      if (more.operation == QNxOperationEnum::E_Intersect || !std::ranges::all_of(all, isAlike)) return false;
      zox::TopologyPtr& shape = all.front().tool.shape;
      const auto unite = [&] {
        return zox::Combine(step_.Name(), zox::EBoolean::Unite, *shape, {&more.tool.shape, 1}, shape);
      };
      if (!zox::Attempt(unite)) return false;
    }
    return true;
  }

  std::vector<QNxTool> LatestTools() const {
    return latest_.batches.empty() ? std::vector<QNxTool>() : latest_.batches.front().tools;
  }

  // What a copy finds: the original is not there yet, for where a label overlaps its copy, that is no higher.
  static Shapes Around(const Copy& copy, const QNxChange& change, const Shapes& before) {
    return change.MeetsFirst(copy.place) ? change.Without(before) : before;
  }

  // Uses what a feature changed in these places, and divides them into those where it does the same and the others.
  // False when it can't be used in all of them at once.
  bool Sort(const QNxChange& change, const Shapes& before, std::span<const Copy> copies, std::vector<Copy>& same,
            std::vector<Copy>& others) {
    shapes_ = before;
    const bool isKnown = !change.Tools().empty();
    const bool areUsed = isKnown && zox::Attempt([&] { return Repeat(change.Tools(), copies); });
    if (isKnown && !areUsed && copies.size() > 1) {
      Sort(change, before, copies.first(copies.size() / 2), same, others);
      Sort(change, before, copies.subspan(copies.size() / 2), same, others);
      return false;
    }
    const QNxChange::Areas old = change.See(before), now = change.See(shapes_);
    for (const Copy& copy : copies) (areUsed && change.IsWhole(old, now, copy.names) ? same : others).push_back(copy);
    return areUsed;
  }

  // Computes a copy anew. The tools that it finds are `placed`, and used with those of the others.
  HWxResult Fit(QNxFittedCopy& fitted, const QNxChange& change, const Shapes& before, const Copy& copy,
                std::vector<QNxTool>& placed) {
    const QNxFeatureKind::EFollows follows = Follows(change.Feature());
    const bool hasTools = follows == QNxFeatureKind::kBody;
    const Shapes found = hasTools ? Around(copy, change, before) : shapes_;
    const auto look = [&](const UloRef<QNxBody>& body) { return LookAt(found, body); };
    HWxResultMessageParent messages;
    HWxResult made;
    if (!follows || follows == QNxFeatureKind::kWhole) {
      made = Fail(E_CannotFollow, 209);
    } else if (hasTools) {
      made = FitTools(fitted, copy, look, placed);
    } else {
      std::vector<QNxFeatureStep::Use> changed;
      made = fitted.ChangeBodies({copy.place, copy.names}, look, changed);
      for (const QNxFeatureStep::Use& use : changed) QNxChange::ShapeOf(use.body, shapes_) = use.shape;
    }
    if (made.IsOk() || change.Tools().empty()) return made;
    const Shapes old = shapes_;
    HWX_TRY(Repeat(change.Tools(), {&copy, 1}));
    // A label that is engraved beside the body is none, as a hole.
    const auto isSame = [](const Shape& one, const Shape& other) { return IsSame(*one.second, *other.second); };
    const bool isBeside = hasTools && std::ranges::equal(old, shapes_, isSame);
    if (pattern_->FitsFeatures() && !isBeside) return made;
    messages.AbortMessages();
    return {};
  }

  HWxResult Find(const UloRef<QNxBody>& body) {
    if (std::ranges::find(shapes_, body, &Shape::first) != shapes_.end()) return {};
    const zox::TopologyPtr before = Before(body);
    if (!before) return Fail(E_NothingToRepeat, 112);
    shapes_.emplace_back(body, before);
    return {};
  }

  // The bodies as they are seen from the original when that stands in the place of a copy
  BBox SpaceOf(const Original& original) {
    BBox all, space;
    for (const UloRef<QNxBody>& body : original.feature->GetOutputBodies()) {
      all.AddBox(zox::BoxOf(*Before(body)));
    }
    for (const Copy& copy : original.copies) space.AddBox(all.TransformedBy(copy.place.inverse()));
    return space;
  }

  HWxResult Use(std::span<const QNxTool> tools, std::span<const Copy> copies) {
    const UloRef<QNxBody>& body = tools.front().body;
    HWX_TRY(Find(body));
    std::vector<zox::HoleTool> placed;
    for (const Copy& copy : copies) {
      for (const QNxTool& tool : tools) {
        zox::HoleTool& there = placed.emplace_back();
        HWX_TRY(Place(tool.tool.shape, copy, there.shape));
        if (tool.tool.above) HWX_TRY(Place(tool.tool.above, copy, there.above));
      }
    }
    std::vector<zox::TopologyPtr> moved;
    HWX_TRY(zox::OpenMouths(step_.Name(), placed, Before(body), moved));
    zox::TopologyPtr& shape = std::ranges::find(shapes_, body, &Shape::first)->second;
    double done = 0;
    for (const std::vector<zox::TopologyPtr>& group : InGroups(moved)) {
      const double share = static_cast<double>(group.size()) / static_cast<double>(moved.size());
      const HWxProgress progress(done, done + share);
      done += share;
      HWX_TRY(UseGroup(tools.front().operation, group, shape));
    }
    return tools.front().needsCheck ? CheckWhole(*shape) : HWxResult();
  }

  // The kernel may fail with all at once where it can use each. What lies in one of them need not lie in the next.
  HWxResult UseGroup(int operation, std::span<const zox::TopologyPtr> group, zox::TopologyPtr& shape) const {
    if (operation != QNxOperationEnum::E_Intersect || group.size() == 1) {
      const zox::TopologyPtr before = shape;
      HWxResultMessageParent messages;
      const HWxResult result = ApplyTools(step_.Name(), operation, *before, group, shape);
      if (result.IsOk() || group.size() == 1) return result;
      messages.AbortMessages();
      shape = before;
    }
    for (std::size_t i = 0; i < group.size(); ++i) HWX_TRY(UseGroup(operation, group.subspan(i, 1), shape));
    return {};
  }

  static HWxResult Place(const zox::TopologyPtr& shape, const Copy& copy, zox::TopologyPtr& placed) {
    HWX_TRY(zox::Transform(*shape, copy.place, placed));
    for (const zox::FeatureName name : copy.names) placed = zox::Renamed(*placed, name);
    return {};
  }

  QNxFeatureStep& step_;
  UloRef<QNxPattern> pattern_;
  std::set<UloRef<QNxFeature>> finished_;  // with the tools of others
  UloRef<QNxFeature> last_;                // is computed again when all copies are there
  Shapes shapes_;                          // as they are by now, in the order in which they were met
  // What was repeated with its tools, when nothing else has been since. In patterns of earlier releases it is nothing:
  // in another order of their faces some would get other names.
  struct {
    const Original* original = nullptr;
    std::vector<UloRef<QNxFeature>> features;
    Shapes before;
    Batches batches;
  } latest_;
};

using Places = HWxResult (*)(const QNxFeatureStep& step, const UloRef<QNxPattern>& pattern);
HWxResult Compute(QNxFeatureStep& step, Places place) {
  const UloRef<QNxPattern> pattern(step.Feature());
  if (!pattern) return Fail(E_NothingToRepeat, 190);
  const auto isBelow = [&](const UloRef<QNxNode>& node) {
    return node && node->GetChronoId() > pattern->GetChronoId();
  };
  if (std::ranges::any_of(pattern->GetParticipants(), isBelow)) return Fail(E_AboveFeatures, 206);
  HWX_TRY(place(step, pattern));
  return Repetition(step).Run();
}
}  // namespace

HWxResult ComputeRectangularPattern(QNxFeatureStep& step) { return Compute(step, &PlaceInRows); }
HWxResult ComputeCircularPattern(QNxFeatureStep& step) { return Compute(step, &PlaceInCircle); }
HWxResult ComputeMirrorPattern(QNxFeatureStep& step) { return Compute(step, &PlaceBehindMirror); }
HWxResult ComputeSketchPattern(QNxFeatureStep& step) { return Compute(step, &PlaceOnPoints); }
