/*
 * Intersects a ray with the faces of a body and returns the least parameter among the hits. The
 * direction is normalised on the way, so that parameter is a distance.
 */
#include "zo/entities/ZOxRayTestBody.h"

#include <IntCurvesFace_ShapeIntersector.hxx>
#include <gp_Lin.hxx>

#include "zo/body/Kernel.h"
#include "zo/entities/Geometry.h"

std::optional<double> ZOxRayTestBody::test(const WrgPoint3d& start, const WrgVector3d& direction,
                                           const zox::Topology& body) {
  std::optional<double> first;
  // A direction without length can't be normalised: gp_Dir would throw.
  if (!(direction.length() > 0) || body.Faces().empty()) return first;
  (void)zox::Attempt([&]() -> HWxResult {
    IntCurvesFace_ShapeIntersector ray;
    ray.Load(body.Kernel().shape, zox::get_resabs());
    const gp_Lin line(gp_Pnt(start.x, start.y, start.z), gp_Dir(direction.x, direction.y, direction.z));
    // Hits behind the start or beyond 1e8 don't count.
    ray.Perform(line, 0, 1e8);  // PerformNearest frees memory the wrong way
    for (int i = 1; i <= ray.NbPnt(); ++i) first = std::min(first.value_or(1e9), ray.WParameter(i));
    return {};
  });
  return first;
}
