/*
 * Thins out the bodies of an assembly: hidden bodies or faces go, small features are removed, and
 * the results end up in their final places. Simplify leads the way: it groups bodies that share a
 * shape, hands the distinct shapes to RemoveFeatures, gives the results back to the bodies and
 * then moves them. What is hidden is decided from the seen share of the faces, measured on the
 * placed bodies. The order matters: shapes can be shared only as long as the places are kept apart
 * from them, so PutInPlace comes after the features are gone.
 */
#include "Main/ShrinkWrap/Simplify.h"

#include <algorithm>
#include <atomic>
#include <map>
#include <unordered_map>

#include "Main/ShrinkWrap/RemoveFeatures.h"
#include "zo/body/KernelCall.h"
#include "zo/cut/Operations.h"
#include "zo/cut/Pieces.h"
#include "zo/simplify/SeenFaces.h"

namespace {
constexpr HWxSource Fail{"Main\\Simplify"};
constexpr uint32_t kSomeStay = 0xA04BF290;

// Tells of each face of the bodies how much of it is seen
std::vector<std::vector<double>> SeenFacesOf(const std::vector<SourceBody>& bodies) {
  std::vector<zox::PlacedBody> placed;
  for (const SourceBody& body : bodies) placed.push_back({body.shape, body.place});
  return zox::FindSeenFaces(placed);
}

bool IsSeen(double share, const ShrinkWrapOptions& options) {
  constexpr double kShare = 0.15;  // of a face, at full visibility
  // The limit scales with the visibility: at 1 a face needs more than 0.15 of itself seen, at 0.5
  // more than 0.075. A share equal to the limit counts as hidden, so at 0 a wholly hidden face
  // still does.
  return share > options.visibility * kShare;
}

void DropHiddenParts(std::vector<SourceBody>& bodies, const ShrinkWrapOptions& options) {
  const std::vector<std::vector<double>> seen = SeenFacesOf(bodies);
  // A body's index is worked out from its address, so the lambda must take it by reference; a copy
  // would lie outside the vector. A body without faces goes too, as none_of is true for an empty
  // list.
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
    // Nothing of this body is seen, so it is left out altogether instead of being kept without
    // faces.
    if (count == 0) continue;
    left.push_back(std::move(bodies[i]));
    SourceBody& body = left.back();
    if (count == seen[i].size()) continue;
    HWX_TRY(zox::KeepFaces(*body.shape, isSeen, body.shape));
    // Taking faces away can open a solid, and the type has to follow the shape.
    if (!body.shape->IsSolid()) body.type = OWx::eSurface;
  }
  bodies = std::move(left);
  return {};
}

std::map<SourceKey, std::vector<zox::EntityName>> CollectPreservedFaceIds(const ShrinkWrapOptions& options) {
  std::map<SourceKey, std::vector<zox::EntityName>> preserved;
  // Grouped by body: kept faces (A, 1), (B, 2), (A, 3) give A the list 1, 3 and B the list 2.
  for (const KeptFace& face : options.kept) preserved[face.body].push_back(face.face);
  return preserved;
}

HWxResult PutInPlace(std::vector<SourceBody>& bodies) {
  // Workers only ever turn this to false, so their order doesn't matter. One failure doesn't stop
  // the others, but makes the whole step fail at the end.
  std::atomic<bool> isDone = true;
  RunBodyWorkers(bodies.size(), [&](std::size_t i) {
    SourceBody& body = bodies[i];
    if (!zox::Attempt([&] { return zox::Transform(*body.shape, body.place, body.shape); })) isDone = false;
    // The shape now holds the place itself; left as it was, the place would be applied a second
    // time when SeenFacesOf measures the bodies again.
    body.place = {};
  });
  return isDone ? HWxResult() : Fail(zox::E_KernelFailed, 114);
}
}  // namespace

HWxResult Simplify(std::vector<SourceBody>& bodies, const ShrinkWrapOptions& options) {
  if (options.hidden == ShrinkWrapOptions::kPartsGo) DropHiddenParts(bodies, options);
  std::vector<BodyWorkItem> shapes;
  std::vector<std::size_t> shapeOf;  // of each body
  // Shapes count as equal when they are the same object. Bodies with shapes P, Q, P give the work
  // items P, Q and the indices 0, 1, 0 in shapeOf.
  std::unordered_map<const zox::Topology*, std::size_t> known;
  const std::map<SourceKey, std::vector<zox::EntityName>> preserved = CollectPreservedFaceIds(options);
  for (const SourceBody& body : bodies) {
    // The size is taken before the push below, so it is the index the new item will get.
    const auto [shape, isNew] = known.try_emplace(body.shape.get(), shapes.size());
    if (isNew) shapes.push_back({body.shape});
    shapeOf.push_back(shape->second);
    if (const auto faces = preserved.find(body.key); faces != preserved.end()) {
      // Bodies that share a shape add their kept faces to one list, so a face kept for one of them
      // is kept for the others.
      std::vector<zox::EntityName>& all = shapes[shape->second].preservedFaces;
      all.insert(all.end(), faces->second.begin(), faces->second.end());
    }
  }
  RemoveFeatures(shapes, options);

  std::size_t left = 0;
  // Counted once for each distinct shape, however many bodies use it. What stays is only warned
  // about; the request goes on.
  for (const BodyWorkItem& shape : shapes) left += shape.left.size();
  if (left > 0) (void)HWxWarning(kSomeStay, {std::to_wstring(left)});
  bool isAnyChanged = false;
  for (std::size_t i = 0; i < bodies.size(); ++i) {
    // Must be compared before the next line overwrites the old shape, and before PutInPlace, which
    // gives bodies new shapes even when no feature was removed.
    isAnyChanged |= bodies[i].shape != shapes[shapeOf[i]].body;
    bodies[i].shape = shapes[shapeOf[i]].body;
  }
  HWX_TRY(PutInPlace(bodies));
  if (options.hidden == ShrinkWrapOptions::kFacesGo) return DropHiddenFaces(bodies, options);
  // Some may only have been seen through holes that are closed now.
  if (options.hidden == ShrinkWrapOptions::kPartsGo && isAnyChanged) DropHiddenParts(bodies, options);
  return {};
}
