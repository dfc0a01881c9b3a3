/*
 * Works out the size at which a derived work plane or axis is shown, by taking the extents of its
 * source's scene node over into the derived part. The source, the copier's transform and, for a
 * plane, the occurrence's matrix are gathered first. A plane and an axis then go separate ways,
 * because their corners end in different coordinates.
 */
#include "Main/Derived/KVxDerivedWorkFeature.h"

#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxDerivedPartUtil.h"
#include "qn/part/QNxDerived.h"
#include "qn/sketch/QNxGeometry3.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/Ulo.h"

namespace {

WrgMatrix3d CoordinatesOf(const UloRef<QNxPlane>& plane) {
  WrgPoint3d origin;
  WrgVector3d x, y;
  plane->GetPlane().getCoordSystem(origin, x, y);
  return {origin, x, y, x.cross(y)};
}

}  // namespace

bool GetDerivedWorkFeatureExtents(const UloRef<QNxNode>& node, WrgPoint3d& lowerLeft, WrgPoint3d& upperRight) {
  auto* derived = FindInterface<IFxDerivedPartUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxDerivedPartUtil());
  const UloRef<QNxNode> source = derived ? derived->GetSource(node) : nullptr;
  UloRef<QNxDerivedCollector> collector;
  QNxBodyOccKeyBuilder* occurrence = nullptr;
  // A null source also covers a missing interface, so derived is valid once GetCollector is
  // reached.
  if (!source || !derived->GetCollector(node, collector, occurrence) || !collector) return false;
  const UloRef<QNxDerivedCopier> copier = collector->GetDerivedCopier();
  const UloRef<QNxTransform> transform = copier ? copier->GetTransform() : nullptr;
  if (!transform) return false;
  const WrgMatrix3d placed = transform->GetTransform();

  const TQxSceneTagMap& scene = *TQxDataUtil::GetSceneTagMap();
  const UloRef<QNxPlane> from(source), to(node);
  if (from && to) {
    const auto shown = scene.GetScene<YLxWorkplaneNode>(from);
    if (!shown) return false;
    const WrgMatrix3d inAssembly = occurrence ? occurrence->GetMatrix() : WrgMatrix3d();
    // Read from the right: plane coordinates of the source, its part, the assembly, the derived
    // part, plane coordinates of the target. With parallel axes, no occurrence, a source plane at
    // z = 5 and a placement of 10 along x, the corner (-1, -1, 0) becomes (-1, -1, 5), (9, -1, 5)
    // and, from the target's origin (10, 0, 5), (-1, -1, 0) again.
    const WrgMatrix3d moved = CoordinatesOf(to).inverse() * placed * inAssembly * CoordinatesOf(from);
    const BBox box = shown->GetBoundingBox();
    // An empty box has no usable corners; both become the origin, and the call still succeeds.
    lowerLeft = box.IsEmpty() ? WrgPoint3d() : moved * box.Min();
    upperRight = box.IsEmpty() ? WrgPoint3d() : moved * box.Max();
    return true;
  }
  const auto axis = scene.GetScene<YLxWorkaxisNode>(UloRef<QNxLine3>(source));
  if (!axis || !axis->GetDisplayBoundary(lowerLeft, upperRight)) return false;
  lowerLeft = placed * lowerLeft;
  upperRight = placed * upperRight;
  return true;
}
