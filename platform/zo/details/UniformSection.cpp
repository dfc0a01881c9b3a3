/*
 * Splits a solid at a plane, shifts the front part along the normal and unites it with the back
 * part. For a positive distance the section faces of the back part are thickened to bridge the
 * gap; for a negative one a second cut first takes a slice off the front part.
 */
#include "zo/details/UniformSection.h"

#include <cmath>

#include "wrg/WrgMatrix3d.h"
#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/cut/Operations.h"
#include "zo/cut/Sheets.h"
#include "zo/cut/Split.h"
#include "zo/offset/Thicken.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\UniformSection"};

// The faces in which the plane cuts the body are named `section`, or are pieces of that.
HWxResult Cut(FeatureName feature, const Topology& body, const WrgPoint3d& point, const WrgVector3d& normal,
              TopologyPtr& front, TopologyPtr& back, EntityName& section) {
  TopologyPtr plane;
  HWX_TRY(PlaneSheet(feature, point, normal, BoxOf(body), plane));
  section = Mix(feature, plane->Faces().front().name, static_cast<std::uint64_t>(EntityKind::Face));
  return Split(feature, body, *plane, &front, &back);
}

}  // namespace

HWxResult UniformSection(FeatureName feature, const Topology& body, const WrgPoint3d& point, const WrgVector3d& normal,
                         double distance, TopologyPtr& made) {
  if (!body.IsSolid() || !std::isfinite(distance) || std::abs(distance) < 1e-6) return Fail(E_BadInput, 37);
  TopologyPtr front, back, slice;
  EntityName section = 0;
  HWX_TRY(Cut(Mix(feature, 1), body, point, normal, front, back, section));
  // The first place is kept for the moved front part, which is made last.
  std::vector<TopologyPtr> tools(1);
  if (distance > 0) {
    std::vector<FaceDistance> gap;
    for (const Face& face : back->Faces()) {
      // The section can be several faces, as when the plane crosses both legs of a U.
      if (back->ComesFrom(face.name, section)) gap.push_back({face.name, distance});
    }
    HWX_TRY(Thicken(Mix(feature, 2), *back, gap, EThick::Solid, tools.emplace_back()));
  } else {
    // Keeps the front part alive while the cut writes its new one into the same variable.
    const TopologyPtr whole = front;
    // With -3 the second plane lies 3 further along the normal, and the shift below brings the
    // rest back by 3.
    HWX_TRY(Cut(Mix(feature, 2), *whole, point - normal.normal() * distance, normal, front, slice, section));
  }
  HWX_TRY(Transform(*front, WrgMatrix3d::translation(normal.normal() * distance), tools.front()));
  return Combine(feature, EBoolean::Unite, *back, tools, made);
}

}  // namespace zox
