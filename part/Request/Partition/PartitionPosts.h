#pragma once

#include <vector>

#include "Request/Partition/PartitionData.h"
#include "yl/feature/WireRequests.h"

class QNxBool;
class QNxPartitionFeature;
class QNxPlanarSketch;

// Draws the posts of a partition and their holes, and extrudes them. What it makes becomes part of the feature. The
// first post and the first hole have a dimension; the others follow them.
struct PartitionBuildState {
  using Circles = std::vector<UloRef<QNxArc2>>;

  explicit PartitionBuildState(PartitionData* data) : input(data) {}

  HWxResult BuildPostsAndHoles(GZxSceneDoc* document, const UloRef<QNxPlane>& plane, const UloRef<QNxBody>& postBody,
                               const UloRef<QNxBody>& holeBody, bool preview);
  HWxResult CreatePostAndHoleCircles(GZxSceneDoc* document, const WrgPoint3d& centre, double postRadius,
                                     double holeRadius, const WrgMatrix3d& toSketch, UloRef<QNxArc2>& post,
                                     UloRef<QNxArc2>& hole);
  HWxResult CheckRoom(double postRadius, double holeRadius) const;  // whether no two of them meet
  HWxResult ConstrainEqualRadii(GZxSceneDoc* document, const Circles& arcs);
  static HWxResult CheckPosts(const UloRef<QNxFeature>& post);  // each must stand on the body

  UloRef<QNxReal> postDiameter, depth, taper, tolerance;
  Circles posts, holes;  // one each for a point, in their order
  UloRef<QNxBool> flip;
  UloRef<QNxPlanarSketch> sketch;
  UloRef<QNxFeature> post, hole;
  PartitionData* input;

 private:
  HWxResult MakeParameters(GZxSceneDoc* document);
  HWxResult DrawCircles(GZxSceneDoc* document);
  HWxResult DimensionFirst(GZxSceneDoc* document);
  HWxResult ExtrudeCircles(GZxSceneDoc* document, const UloRef<QNxBody>& body, const Circles& circles,
                           const std::wstring& distance, const std::wstring& angle, bool join, bool preview,
                           UloRef<QNxFeature>& made);
};

namespace PartitionSketch {
// The area within the circles, as a profile of their sketch.
SmartPtr<NFxProfileCreateReq> ProfileOf(const UloRef<QNxPlanarSketch>& sketch,
                                        const PartitionBuildState::Circles& circles);
// Forbids the user to change an object by hand: QNxUserActionRestrictionsAttr
void Restrict(const UloRef<QNxObject>& object, std::uint32_t restrictions);
}  // namespace PartitionSketch
