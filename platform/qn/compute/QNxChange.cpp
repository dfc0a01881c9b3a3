/*
 * Tests whether a feature's tools reproduce its change, then judges by visible face areas whether
 * copies made with them came out whole. The constructor replays the tools on the bodies as they
 * were and drops them all if the result differs from what the feature left. It keeps three sets of
 * areas: before, after, and after the replay, and IsWhole measures a copy against these. KeepNames
 * gives faces their old names back, Meets and IsApart compare boxes only, and Without takes the
 * change out again.
 */
#include "qn/compute/QNxChange.h"

#include <algorithm>
#include <cmath>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/units/QNxEnum.h"
#include "zo/body/KernelCall.h"
#include "zo/body/Measure.h"
#include "zo/body/Parts.h"
#include "zo/cut/Operations.h"
#include "zo/cut/Sheets.h"
#include "zo/entities/SameMeeting.h"
#include "zo/names/Names.h"

namespace {
constexpr zox::FeatureName kFirst[] = {1};  // stands for the feature's own place
// kInexact is a share of an area, and kNear a length by which boxes grow. kNoise is a share in
// AreAlike but an absolute area in IsWhole, where it keeps the tolerance above zero when the
// expected change is zero.
constexpr double kInexact = 1e-4, kNoise = 1e-7, kNear = 1e-4;
constexpr double kRough = 5e-3;  // of what a round foot on a ball takes from the sides of a pin

// The shape is both input and result. A null shape gives false before the kernel is called.
bool Apply(const zox::TopologyPtr& tool, int operation, zox::TopologyPtr& shape) {
  return shape && zox::Attempt([&] { return ApplyTools(0, operation, *shape, {&tool, 1}, shape); });
}

// Compares volume and area, not form. The tolerance is relative to the first shape: a volume of
// 1000 may differ by 0.0001. A shape that is null or can't be measured is like nothing.
bool AreAlike(const zox::TopologyPtr& a, const zox::TopologyPtr& b) {
  zox::Measures one, other;
  const bool isMeasured = a && b && zox::Measure(*a, one).IsOk() && zox::Measure(*b, other).IsOk();
  return isMeasured && std::abs(one.volume - other.volume) <= kNoise * one.volume &&
         std::abs(one.area - other.area) <= kNoise * one.area;
}

// Places the same boxes twice and grows one side, so that copies which merely touch count as
// overlapping. Since boxes are compared, the answer can be true where the shapes themselves stay
// clear of each other.
bool Overlap(const std::vector<BBox>& boxes, const WrgMatrix3d& one, const WrgMatrix3d& other) {
  return std::ranges::any_of(boxes, [&](const BBox& box) {
    const BBox grown = box.TransformedBy(one).GrownBy(kNear);
    return std::ranges::any_of(boxes, [&](const BBox& met) { return grown.Overlaps(met.TransformedBy(other)); });
  });
}

// The bodies that tools change, each once
QNxChange::Shapes StatesOf(const std::vector<QNxTool>& tools, const auto& stateOf) {
  QNxChange::Shapes shapes;
  for (const QNxTool& tool : tools) {
    // Bodies keep the order in which the tools first name them. Lists made from the same tools can
    // therefore be compared position by position, as the constructor does.
    const bool isKnown = std::ranges::find(shapes, tool.body, &QNxChange::Shapes::value_type::first) != shapes.end();
    if (!isKnown) shapes.emplace_back(tool.body, stateOf(*tool.body));
  }
  return shapes;
}

const zox::TopologyPtr& StateOf(const UloRef<QNxBody>& body, const QNxChange::Shapes& shapes) {
  return std::ranges::find(shapes, body, &QNxChange::Shapes::value_type::first)->second;
}
}  // namespace

// The body must be in the list, as the search result is used unchecked.
zox::TopologyPtr& QNxChange::ShapeOf(const UloRef<QNxBody>& body, Shapes& shapes) {
  return std::ranges::find(shapes, body, &Shapes::value_type::first)->second;
}

QNxChange::QNxChange(const UloRef<QNxFeature>& feature, const std::vector<QNxTool>& tools, const WrgMatrix3d& place,
                     const std::vector<QNxTool>& beside)
    : QNxChange(feature, tools, StatesOf(tools, [&](const QNxBody& body) { return body.Before(feature); }),
                StatesOf(tools, [&](const QNxBody& body) { return body.After(feature); }), place, beside) {}

QNxChange::QNxChange(const UloRef<QNxFeature>& feature, const std::vector<QNxTool>& tools, const Shapes& before,
                     const Shapes& after, const WrgMatrix3d& place, const std::vector<QNxTool>& beside)
    : feature_(feature), tools_(tools), beside_(beside), place_(place) {
  // The replay works on a copy, because FindKept still needs the untouched shapes at the end.
  Shapes shapes = before;
  // See looks only at bodies that tools_ names, so both calls must come before tools_ may be
  // cleared.
  before_ = See(shapes);
  after_ = See(after);
  const bool areUsed = std::ranges::all_of(tools_, [&](const QNxTool& tool) {
    // The tools get names as if for a copy numbered 1. IsWhole looks up the same names in first_
    // through kFirst.
    return Apply(zox::Renamed(*tool.tool.shape, *kFirst), tool.operation, ShapeOf(tool.body, shapes));
  });
  // What is done to a sheet shows as a whole wherever it lies.
  const bool serves = areUsed && std::ranges::equal(shapes, after, [](const auto& made, const auto& wanted) {
                        // Bodies are paired by position, so both lists must hold the same bodies
                        // in the same order.
                        return wanted.second && wanted.second->IsSolid() && AreAlike(made.second, wanted.second);
                      });
  if (!serves) tools_.clear();
  for (const QNxTool& tool : tools_) {
    boxes_.push_back(zox::BoxOf(*tool.tool.shape));
    for (const zox::Face& face : tool.tool.shape->Faces()) faces_.emplace_back(tool.body, face.name);
  }
  for (const auto& [body, faces] : before_) {
    for (const auto& [face, area] : faces) {
      // Adds faces that the feature altered besides those of its tools. A face of area 50 counts
      // once it changes by more than 0.005; one that is gone reads as 0 and counts as well.
      if (std::abs(AreaIn(after_, body, face) - area) > kInexact * area) faces_.emplace_back(body, face);
    }
  }
  allBoxes_ = boxes_;
  for (const QNxTool& tool : beside_) allBoxes_.push_back(zox::BoxOf(*tool.tool.shape));
  // Shows the replayed shapes, not those that the feature left. It stays empty when the tools were
  // dropped.
  first_ = See(shapes);
  for (const QNxTool& tool : tools_) FindKept(tool, *StateOf(tool.body, before), *StateOf(tool.body, after));
}

void QNxChange::FindKept(const QNxTool& tool, const zox::Topology& before, const zox::Topology& after) {
  for (const zox::Face& face : tool.tool.shape->Faces()) {
    const std::uint32_t old = zox::FindOwn(before, zox::EntityKind::Face, face.name),
                        now = zox::FindOwn(after, zox::EntityKind::Face, face.name);
    // Only a tool face whose name the body carries both before and after is kept: such a face was
    // altered, not made or used up.
    if (old == zox::kNoIndex || now == zox::kNoIndex) continue;
    KeptFace kept{tool.body, face.name, nullptr, nullptr};
    const auto copy = [&]() -> HWxResult {
      HWX_TRY(zox::FaceSheet(0, before, old, kept.before));
      return zox::FaceSheet(0, after, now, kept.after);
    };
    if (zox::Attempt(copy)) kept_.push_back(std::move(kept));
  }
}

void QNxChange::KeepNames(std::span<const QNxOccurrences::Copy> copies, const Shapes& before, Shapes& after) const {
  // Moves the sheet to the copy's place and names the one face of the shape that it lies over.
  // With none or several the match is ambiguous, and the empty name makes the caller leave the
  // face alone.
  const auto nameIn = [](const zox::Topology& shape, const zox::TopologyPtr& sheet, const WrgMatrix3d& place) {
    zox::TopologyPtr there;
    if (!zox::Attempt([&] { return zox::Transform(*sheet, place, there); })) return zox::EntityName();
    const std::vector<std::uint32_t> found = zox::FindOver(*there, 0, shape);
    return found.size() == 1 ? shape.Faces()[found.front()].name : zox::EntityName();
  };
  for (auto& [body, shape] : after) {
    const zox::Topology& was = *std::ranges::find(before, body, &Shapes::value_type::first)->second;
    const auto isFree = [&](zox::EntityName name) {
      return zox::FindOwn(*shape, zox::EntityKind::Face, name) == zox::kNoIndex;
    };
    zox::NewNames names;
    for (const KeptFace& face : kept_) {
      if (face.body != body) continue;
      for (const QNxOccurrences::Copy& copy : copies) {
        const zox::EntityName old = nameIn(was, face.before, copy.place), brought = NameInCopy(copy.names, face.name);
        // Names that already descend from one another need no change.
        if (!old || shape->ComesFrom(old, brought) || shape->ComesFrom(brought, old)) continue;
        if (isFree(brought)) names.emplace(brought, old);  // it has become part of the old face
        // The second search runs only if the old name is no longer in the shape; otherwise a name
        // that is still in use would be given twice.
        const zox::EntityName now = isFree(old) ? nameIn(*shape, face.after, copy.place) : 0;
        if (now && !shape->ComesFrom(now, old)) names.emplace(now, old);  // a piece of it keeps its own name
      }
    }
    if (!names.empty()) shape = zox::Renamed(*shape, names);
  }
}

double QNxChange::AreaIn(const Areas& areas, const UloRef<QNxBody>& body, zox::EntityName face) {
  const auto known = std::ranges::find(areas, body, &Areas::value_type::first);
  // An unknown body or face counts as area 0, so callers can treat a face that isn't there as one
  // of which nothing is seen.
  if (known == areas.end()) return 0;
  const auto found = known->second.find(face);
  return found == known->second.end() ? 0 : found->second;
}

QNxChange::Areas QNxChange::See(const Shapes& shapes) const {
  Areas areas;
  for (const auto& [body, shape] : shapes) {
    const bool isChanged = std::ranges::find(tools_, body, &QNxTool::body) != tools_.end();
    if (isChanged && shape) areas.emplace_back(body, zox::AreasOf(*shape));
  }
  return areas;
}

// For a new face, old is 0: if the replay showed 20, the copy must show 20 within about 0.002, and
// 15 means that something hides part of it. For a face that was there already, the change counts:
// if the original went from 100 to 80, the copy's must lose 20 too, within about 0.1.
bool QNxChange::IsWhole(const Areas& before, const Areas& after, std::span<const zox::FeatureName> names) const {
  const auto isWhole = [&](const auto& of) {
    const auto& [body, face] = of;
    const zox::EntityName copy = NameInCopy(names, face);
    const double old = AreaIn(before, body, copy), now = AreaIn(after, body, copy);
    double first = AreaIn(first_, body, NameInCopy(kFirst, face));
    if (old > 0) {  // it changes the copy of another feature
      const double left = AreaIn(after_, body, face);
      // The original used this face up entirely, so a remainder at the copy means that it didn't
      // reach as far.
      if (left == 0 && now > 0) return false;
      first = left - AreaIn(before_, body, face);
    }
    return std::abs(now - old - first) <= (old > 0 ? kRough : kInexact) * std::abs(first) + kNoise;
  };
  // The underside of a boss that stands out over an edge grows by that of a foot, which hangs in the air there.
  const auto hasGrown = [&](const QNxTool& tool) {
    // A face counts as grown only if it gains area at the copy but gained none at the original.
    return std::ranges::any_of(tool.tool.shape->Faces(), [&](const zox::Face& face) {
      const zox::EntityName copy = NameInCopy(names, face.name);
      const double old = AreaIn(before, tool.body, copy), more = AreaIn(after, tool.body, copy) - old;
      return more > kInexact * old + kNoise &&
             AreaIn(after_, tool.body, face.name) <= AreaIn(before_, tool.body, face.name) + kNoise;
    });
  };
  return std::ranges::all_of(faces_, isWhole) && std::ranges::none_of(beside_, hasGrown);
}

bool QNxChange::Meets(const WrgMatrix3d& one, const WrgMatrix3d& other) const { return Overlap(boxes_, one, other); }

// Copies are told apart by their names, so the list may contain the copy itself. Unlike Meets,
// this includes the boxes of the tools beside.
bool QNxChange::IsApart(const QNxOccurrences::Copy& copy, std::span<const QNxOccurrences::Copy> all) const {
  const auto isMet = [&](const WrgMatrix3d& other) { return Overlap(allBoxes_, copy.place, other); };
  return !isMet(place_) && std::ranges::none_of(all, [&](const QNxOccurrences::Copy& other) {
    return other.names != copy.names && isMet(other.place);
  });
}

QNxChange::Shapes QNxChange::Without(Shapes shapes) const {
  for (const QNxTool& tool : tools_) {
    // A join is undone by a cut, any other operation by a join. The result of each tool is
    // ignored, so one failure doesn't stop the rest.
    const bool joins = tool.operation == QNxOperationEnum::E_Join;
    zox::TopologyPtr there;
    (void)(zox::Attempt([&] { return zox::Transform(*tool.tool.shape, place_, there); }) &&
           Apply(there, joins ? QNxOperationEnum::E_Cut : QNxOperationEnum::E_Join, ShapeOf(tool.body, shapes)));
  }
  return shapes;
}
