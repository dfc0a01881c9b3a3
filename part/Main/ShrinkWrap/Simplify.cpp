#include "Main/ShrinkWrap/Simplify.h"

#include <tbb/parallel_for.h>
#include <tbb/task_arena.h>

#include <algorithm>
#include <atomic>
#include <map>
#include <unordered_map>

#include "Main/ShrinkWrap/KVxShrinkWrapFeatureValidator.h"
#include "hwx/HWxUtil.h"
#include "zo/CloseLoops.h"
#include "zo/KernelCall.h"
#include "zo/Operations.h"
#include "zo/Pieces.h"
#include "zo/SeenFaces.h"
#include "zo/Sharpen.h"

namespace {
constexpr HWxSource Fail{"Main\\Simplify"};
constexpr uint32_t kSomeStay = 0xA04BF290;
constexpr zox::FeatureId kFeature = 0x5357;  // the bodies get ids of their own when they are brought in

// One shape, wherever it stands
struct Shape {
  zox::TopologyPtr body;
  std::vector<zox::EntityId> kept;  // faces
  std::size_t left = 0;             // features that could not be removed
};

template <class Work>
void ForEach(std::size_t count, const Work& work) {
  static const bool isSerial = HWxUtil::EnvVarExistsAndIsNonzeroInteger("SHRINKWRAP_Compute_Non_Parallel");
  tbb::task_arena threads(isSerial ? 1 : tbb::task_arena::automatic);
  threads.execute([&] { tbb::parallel_for(std::size_t{0}, count, work); });
}

// What goes may leave others behind that stand alone now: the rest of a bore that it crossed.
template <class Choice>
void Remove(Shape& shape, const Choice& isChosen) {
  for (std::size_t left = 0; left == 0;) {
    std::vector<zox::SmallFeature> features = zox::FindSmallFeatures(*shape.body);
    std::erase_if(features, [&](const zox::SmallFeature& feature) { return !isChosen(*shape.body, feature); });
    if (features.empty()) return;
    const bool isDone =
        zox::Attempt([&] { return zox::WithoutFeatures(kFeature, shape.body, features, shape.body, left); });
    if (!isDone) left = features.size();
    shape.left += left;
  }
}

void SimplifyShape(Shape& shape, const ShrinkWrapOptions& options) {
  const KVxShrinkWrapFeatureValidator validator(options);
  if (options.removesFeatures) {
    Remove(shape,
           [&](const auto& body, const auto& feature) { return validator.IsValidFeature(body, feature, shape.kept); });
  }
  if (!options.patches && options.removesFeatures) return;
  Remove(shape, [&](const auto& body, const auto& feature) { return validator.IsPatched(body, feature, shape.kept); });
  if (shape.body->IsSolid()) return;
  const zox::Topology& sheet = *shape.body;
  (void)zox::Attempt([&] {
    return zox::CloseLoops(
        kFeature, sheet, [&](std::uint32_t loop) { return validator.IsPatched(sheet, loop); }, shape.body);
  });
}

// Of each face of the bodies whether somebody sees it
std::vector<std::vector<double>> SeenFacesOf(const std::vector<SourceBody>& bodies) {
  std::vector<zox::PlacedBody> placed;
  for (const SourceBody& body : bodies) placed.push_back({body.shape, body.place});
  return zox::FindSeenFaces(placed);
}

bool IsSeen(double share, const ShrinkWrapOptions& options) {
  constexpr double kShare = 0.15;  // of a face, at full visibility
  return share > options.visibility * kShare;
}

void DropHiddenParts(std::vector<SourceBody>& bodies, const ShrinkWrapOptions& options) {
  const std::vector<std::vector<double>> seen = SeenFacesOf(bodies);
  std::erase_if(bodies, [&](const SourceBody& body) {
    const auto& faces = seen[static_cast<std::size_t>(&body - bodies.data())];
    return std::ranges::none_of(faces, [&](double share) { return IsSeen(share, options); });
  });
}

// The bodies are in their places by now.
HWxResult DropHiddenFaces(std::vector<SourceBody>& bodies, const ShrinkWrapOptions& options) {
  const std::vector<std::vector<double>> seen = SeenFacesOf(bodies);
  std::vector<SourceBody> left;
  for (std::size_t i = 0; i < bodies.size(); ++i) {
    const auto isSeen = [&](std::uint32_t face) { return IsSeen(seen[i][face], options); };
    std::size_t count = 0;
    for (std::uint32_t face = 0; face < seen[i].size(); ++face) count += isSeen(face);
    if (count == 0) continue;
    left.push_back(std::move(bodies[i]));
    SourceBody& body = left.back();
    if (count == seen[i].size()) continue;
    HWX_TRY(zox::KeepFaces(*body.shape, isSeen, body.shape));
    if (!body.shape->IsSolid()) body.type = OWx::eSurface;
  }
  bodies = std::move(left);
  return {};
}

HWxResult PutInPlace(std::vector<SourceBody>& bodies) {
  std::atomic<bool> isDone = true;
  ForEach(bodies.size(), [&](std::size_t i) {
    SourceBody& body = bodies[i];
    if (!zox::Attempt([&] { return zox::Transform(*body.shape, body.place, body.shape); })) isDone = false;
    body.place = {};
  });
  return isDone ? HWxResult() : Fail(zox::E_KernelFailed, 114);
}
}  // namespace

HWxResult Simplify(std::vector<SourceBody>& bodies, const ShrinkWrapOptions& options) {
  if (options.hidden == ShrinkWrapOptions::kPartsGo) DropHiddenParts(bodies, options);
  std::vector<Shape> shapes;
  std::vector<std::size_t> shapeOf;  // of each body
  std::unordered_map<const zox::Topology*, std::size_t> known;
  std::map<SourceKey, std::vector<zox::EntityId>> kept;
  for (const KeptFace& face : options.kept) kept[face.body].push_back(face.face);
  for (const SourceBody& body : bodies) {
    const auto [shape, isNew] = known.try_emplace(body.shape.get(), shapes.size());
    if (isNew) shapes.push_back({body.shape, {}, 0});
    shapeOf.push_back(shape->second);
    if (const auto faces = kept.find(body.key); faces != kept.end()) {
      std::vector<zox::EntityId>& all = shapes[shape->second].kept;
      all.insert(all.end(), faces->second.begin(), faces->second.end());
    }
  }
  ForEach(shapes.size(), [&](std::size_t i) { SimplifyShape(shapes[i], options); });

  std::size_t left = 0;
  for (const Shape& shape : shapes) left += shape.left;
  if (left > 0) (void)HWxWarning(kSomeStay, {std::to_wstring(left)});
  for (std::size_t i = 0; i < bodies.size(); ++i) bodies[i].shape = shapes[shapeOf[i]].body;
  HWX_TRY(PutInPlace(bodies));
  return options.hidden == ShrinkWrapOptions::kFacesGo ? DropHiddenFaces(bodies, options) : HWxResult();
}
