/*
 * Picks a body by rules that go from certain to arbitrary. A rule answers null when it finds no
 * single candidate, and Choose then goes on to the next. The rules share one list of candidates,
 * the solid bodies that have a shape.
 */
#include "qn/part/QNxAutoselectUtil.h"

#include <algorithm>
#include <cmath>

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"

static std::vector<UloRef<QNxBody>> SolidsWithShape(const UloRef<QNxPart>& part) {
  std::vector<UloRef<QNxBody>> bodies = part ? part->GetSolidBodies() : std::vector<UloRef<QNxBody>>();
  // Bodies without a shape must not count: of two solids, one of them empty, the other is still
  // the only choice.
  std::erase_if(bodies, [](const UloRef<QNxBody>& body) { return body->IsNull(); });
  return bodies;
}

UloRef<QNxBody> QNxAutoselectUtil::Choose(const UloRef<QNxPart>& part, const UloRef<QNxPlanarSketch>& sketch) {
  UloRef<QNxBody> body = BasicSelectionRule(part);
  if (!body && sketch) body = PlanarSketchBasedSelection(part, sketch);
  return body ? body : LastChanceSelection(part);
}

UloRef<QNxBody> QNxAutoselectUtil::BasicSelectionRule(const UloRef<QNxPart>& part) {
  const std::vector<UloRef<QNxBody>> bodies = SolidsWithShape(part);
  return bodies.size() == 1 ? bodies.front() : UloRef<QNxBody>();
}

UloRef<QNxBody> QNxAutoselectUtil::PlanarSketchBasedSelection(const UloRef<QNxPart>& part,
                                                              const UloRef<QNxPlanarSketch>& sketch) {
  const WrgMatrix3d plane = sketch->GetTransform()->GetTransform();
  const WrgVector3d normal = plane * WrgVector3d::kZAxis;
  const auto liesOn = [&](const ZOxFACE& face) {
    // The distance between the planes is measured along the normal. With the sketch at height 3
    // and normal z, a face point (5, 2, 3) gives 0 and lies on it; a point at height 1 gives 2 and
    // does not. Only the plane is compared, not whether the sketch falls within the edges of the
    // face.
    return zox::is_PlanarFace(face) && zox::plane_normal(face).isParallelTo(normal) &&
           std::abs((zox::plane_point(face) - plane * WrgPoint3d()).dot(normal)) < zox::get_resabs();
  };
  std::vector<UloRef<QNxBody>> bodies = SolidsWithShape(part);
  std::erase_if(bodies, [&](const UloRef<QNxBody>& body) {
    return std::ranges::none_of(zox::get_all_faces(body->GetModelerBody()), liesOn);
  });
  return bodies.size() == 1 ? bodies.front() : UloRef<QNxBody>();
}

UloRef<QNxBody> QNxAutoselectUtil::LastChanceSelection(const UloRef<QNxPart>& part) {
  const std::vector<UloRef<QNxBody>> bodies = SolidsWithShape(part);
  const auto changed = [](const UloRef<QNxBody>& body) {
    // The last changer decides by its chrono id; a body without changers ranks as 0.
    return body->GetChangers().empty() ? 0 : body->GetChangers().back()->GetChronoId();
  };
  // Among equals max_element gives the first, so the first solid wins when none was changed. The
  // end means that there are no candidates.
  const auto last = std::ranges::max_element(bodies, {}, changed);
  return last == bodies.end() ? UloRef<QNxBody>() : *last;
}
