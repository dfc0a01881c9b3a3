#include "qn/compute/QNxChange.h"

#include <algorithm>
#include <cmath>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/units/QNxEnum.h"
#include "zo/body/KernelCall.h"
#include "zo/body/Measure.h"
#include "zo/cut/Operations.h"
#include "zo/names/Names.h"

namespace {
constexpr zox::FeatureName kFirst[] = {1};  // stands for the feature's own place
constexpr double kInexact = 1e-4, kNoise = 1e-7, kNear = 1e-4;

bool Apply(const zox::TopologyPtr& tool, int operation, zox::TopologyPtr& shape) {
  return shape && zox::Attempt([&] { return ApplyTools(0, operation, *shape, {&tool, 1}, shape); });
}

bool AreAlike(const zox::TopologyPtr& a, const zox::TopologyPtr& b) {
  zox::Measures one, other;
  const bool isMeasured = a && b && zox::Measure(*a, one).IsOk() && zox::Measure(*b, other).IsOk();
  return isMeasured && std::abs(one.volume - other.volume) <= kNoise * one.volume &&
         std::abs(one.area - other.area) <= kNoise * one.area;
}
}  // namespace

zox::TopologyPtr& QNxChange::ShapeOf(const UloRef<QNxBody>& body, Shapes& shapes) {
  return std::ranges::find(shapes, body, &Shapes::value_type::first)->second;
}

QNxChange::QNxChange(const UloRef<QNxFeature>& feature, const std::vector<QNxTool>& tools,
                     const std::vector<QNxTool>& beside)
    : feature_(feature), tools_(tools), beside_(beside) {
  Shapes shapes, after;
  for (const QNxTool& tool : tools_) {
    const bool isKnown = std::ranges::find(shapes, tool.body, &Shapes::value_type::first) != shapes.end();
    if (isKnown) continue;
    shapes.emplace_back(tool.body, tool.body->Before(feature));
    after.emplace_back(tool.body, tool.body->After(feature));
  }
  before_ = See(shapes);
  after_ = See(after);
  const bool serves = std::ranges::all_of(tools_, [&](const QNxTool& tool) {
    return Apply(zox::Renamed(*tool.tool.shape, *kFirst), tool.operation, ShapeOf(tool.body, shapes));
  });
  const bool isSame = std::ranges::equal(
      shapes, after, [](const auto& made, const auto& wanted) { return AreAlike(made.second, wanted.second); });
  if (!serves || !isSame) tools_.clear();
  for (const QNxTool& tool : tools_) boxes_.push_back(zox::BoxOf(*tool.tool.shape));
  first_ = See(shapes);
}

QNxChange::Areas QNxChange::See(const Shapes& shapes) const {
  Areas areas;
  for (const auto& [body, shape] : shapes) {
    const bool isChanged = std::ranges::find(tools_, body, &QNxTool::body) != tools_.end();
    if (isChanged && shape) areas.emplace_back(body, zox::AreasOf(*shape));
  }
  return areas;
}

bool QNxChange::IsWhole(const Areas& before, const Areas& after, std::span<const zox::FeatureName> names) const {
  const auto areaIn = [](const Areas& areas, const QNxTool& tool, zox::EntityName face) {
    const auto& faces = std::ranges::find(areas, tool.body, &Areas::value_type::first)->second;
    const auto found = faces.find(face);
    return found == faces.end() ? 0 : found->second;
  };
  const auto isWhole = [&](const QNxTool& tool) {
    return std::ranges::all_of(tool.tool.shape->Faces(), [&](const zox::Face& face) {
      const zox::EntityName copy = NameInCopy(names, face.name);
      const double old = areaIn(before, tool, copy), more = areaIn(after, tool, copy) - old;
      const double first = old > 0  // it changes the copy of another feature
                               ? areaIn(after_, tool, face.name) - areaIn(before_, tool, face.name)
                               : areaIn(first_, tool, NameInCopy(kFirst, face.name));
      return std::abs(more - first) <= kInexact * std::abs(first) + kNoise;
    });
  };
  // The underside of a boss that stands out over an edge grows by that of a foot, which hangs in the air there.
  const auto hasGrown = [&](const QNxTool& tool) {
    return std::ranges::any_of(tool.tool.shape->Faces(), [&](const zox::Face& face) {
      const zox::EntityName copy = NameInCopy(names, face.name);
      const double old = areaIn(before, tool, copy), more = areaIn(after, tool, copy) - old;
      return more > kInexact * old + kNoise &&
             areaIn(after_, tool, face.name) <= areaIn(before_, tool, face.name) + kNoise;
    });
  };
  return std::ranges::all_of(tools_, isWhole) && std::ranges::none_of(beside_, hasGrown);
}

bool QNxChange::Meets(const WrgMatrix3d& one, const WrgMatrix3d& other) const {
  return std::ranges::any_of(boxes_, [&](const BBox& box) {
    const BBox grown = box.TransformedBy(one).GrownBy(kNear);
    return std::ranges::any_of(boxes_, [&](const BBox& met) { return grown.Overlaps(met.TransformedBy(other)); });
  });
}

QNxChange::Shapes QNxChange::Without(Shapes shapes) const {
  for (const QNxTool& tool : tools_) {
    const bool joins = tool.operation == QNxOperationEnum::E_Join;
    (void)Apply(tool.tool.shape, joins ? QNxOperationEnum::E_Cut : QNxOperationEnum::E_Join,
                ShapeOf(tool.body, shapes));
  }
  return shapes;
}
