#include "Main/ShrinkWrap/RemoveFeatures.h"

#include <tbb/parallel_for.h>
#include <tbb/task_arena.h>

#include <algorithm>
#include <cmath>

#include "Main/ShrinkWrap/KVxShrinkWrapFeatureValidator.h"
#include "hwx/HWxUtil.h"
#include "zo/body/KernelCall.h"
#include "zo/entities/Geometry.h"
#include "zo/simplify/Sharpen.h"
#include "zo/surface/CloseLoops.h"

namespace {
using Validator = KVxShrinkWrapFeatureValidator;
using zox::SmallFeature;

constexpr zox::FeatureName kFeature = 0x5357;  // the bodies get ids of their own when they are brought in

bool IsPreserved(const BodyWorkItem& item, std::uint32_t face) {
  return std::ranges::find(item.preservedFaces, item.body->Faces()[face].name) != item.preservedFaces.end();
}

// Whether it has a hole in it that is to stay
template <class Choice>
bool HasHoleThatStays(const SmallFeature& feature, const std::vector<SmallFeature>& all, const Choice& isChosen) {
  const auto isIn = [&](std::uint32_t face) { return std::ranges::find(feature.faces, face) != feature.faces.end(); };
  return std::ranges::any_of(all, [&](const SmallFeature& hole) {
    return hole.kind == SmallFeature::Hole && hole.isCut && hole.faces.size() < feature.faces.size() &&
           std::ranges::all_of(hole.faces, isIn) && !isChosen(hole);
  });
}

// What goes may leave others behind that stand alone now: the rest of a bore that it crossed. What stays is tried once.
template <class Choice>
void RemoveWhere(BodyWorkItem& item, const Choice& isChosen) {
  std::set<std::vector<zox::EntityName>> tried;
  const auto isNew = [&](const SmallFeature& feature) {
    std::vector<zox::EntityName> faces;
    for (const std::uint32_t face : feature.faces) faces.push_back(item.body->Faces()[face].name);
    std::ranges::sort(faces);
    return tried.insert(std::move(faces)).second;
  };
  while (true) {
    const std::vector<SmallFeature> all = zox::FindSmallFeatures(*item.body);
    std::vector<SmallFeature> features = all;
    std::erase_if(features, [&](const SmallFeature& feature) {
      return !isChosen(feature) || HasHoleThatStays(feature, all, isChosen) ||
             std::ranges::any_of(feature.faces, [&](auto face) { return IsPreserved(item, face); }) || !isNew(feature);
    });
    if (features.empty()) break;
    std::size_t left = 0;
    (void)zox::Attempt([&] { return zox::WithoutFeatures(kFeature, item.body, features, item.body, left); });
  }
  for (const std::vector<zox::EntityName>& faces : tried) {
    const auto isThere = [&](auto face) { return item.body->Find(zox::EntityKind::Face, face) != zox::kNoIndex; };
    if (std::ranges::all_of(faces, isThere)) item.left.insert(faces);
  }
}

// Holes and cuts whose rims are all chosen. A surface has nothing behind them and grows over them.
template <class Choice>
void PatchLoops(BodyWorkItem& item, const Choice& isChosen) {
  RemoveWhere(item, [&](const SmallFeature& feature) {
    return feature.isCut && !feature.IsBlend() && std::ranges::all_of(feature.rims, isChosen);
  });
  if (item.body->IsSolid()) return;
  const zox::TopologyPtr sheet = item.body;
  const auto isOpen = [&](std::uint32_t loop) {
    return !IsPreserved(item, sheet->Loops()[loop].face) && isChosen(loop);
  };
  const bool isClosed = zox::Attempt([&] { return zox::CloseLoops(kFeature, *sheet, isOpen, item.body); });
  if (!isClosed) item.left.insert({sheet->Faces().front().name});
}

// Without features, the limits of holes are those of any rim.
void PatchHoles(BodyWorkItem& item, const ShrinkWrapOptions& options) {
  if (!options.holes.isOn) return;
  const std::optional<Validator::SizeWindow> window = GetHoleWindow(options);
  PatchLoops(item,
             [&](std::uint32_t loop) { return !window || window->Contains(zox::GetLoopPerimeter(*item.body, loop)); });
}

// A hole ends in circles; any other loop is that of a cut.
bool IsHoleLoop(const zox::Topology& body, std::uint32_t loop) {
  const zox::IndexRange range = body.Loops()[loop].coedges;
  return std::ranges::all_of(
      std::span(body.Coedges()).subspan(range.first, range.count),
      [&](const zox::Coedge& coedge) { return body.Edges()[coedge.edge].kind == zox::CurveKind::Circle; });
}

// Closes what no removed feature covered, however small.
void PatchHolesAndCutLoops(BodyWorkItem& item, const ShrinkWrapOptions& options) {
  PatchLoops(item, [&](std::uint32_t loop) {
    const bool isHole = IsHoleLoop(*item.body, loop);
    const ShrinkWrapOptions::Limit& limit = isHole ? options.holes : options.cutLoops;
    if (!limit.isOn || limit.isAnySize) return limit.isOn;
    const double most = isHole ? limit.most * M_PI : limit.most;
    return Validator::SizeWindow{0, most + zox::get_resabs()}.Contains(zox::GetLoopPerimeter(*item.body, loop));
  });
}

// A surface has no features, only holes.
void RemoveFeaturesOnBody(BodyWorkItem& item, const Validator& validator, const ShrinkWrapOptions& options) {
  if (!options.removesFeatures || !item.body->IsSolid()) return PatchHoles(item, options);
  RemoveWhere(item, [&](const SmallFeature& feature) { return validator.IsValidFeature(*item.body, feature); });
  if (options.patches) PatchHolesAndCutLoops(item, options);
}
}  // namespace

void RunBodyWorkers(std::size_t count, const std::function<void(std::size_t)>& work) {
  static const bool isSerial = HWxUtil::EnvVarExistsAndIsNonzeroInteger("SHRINKWRAP_Compute_Non_Parallel");
  tbb::task_arena threads(isSerial ? 1 : tbb::task_arena::automatic);
  threads.execute([&] { tbb::parallel_for(std::size_t{0}, count, work); });
}

void RemoveFeatures(std::vector<BodyWorkItem>& items, const ShrinkWrapOptions& options) {
  Validator validator;
  ApplySizeWindows(options, validator);
  RunBodyWorkers(items.size(), [&](std::size_t i) { RemoveFeaturesOnBody(items[i], validator, options); });
}
