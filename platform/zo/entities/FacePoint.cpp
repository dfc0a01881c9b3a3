/*
 * Answers where a point or a ray lies to one face: the foot on its surface, inside, border or
 * outside, and the distances of the hits. Each question sets a default and hands WithShape a
 * lambda that overwrites it with the kernel's answer. A vanished face thus gives back the given
 * point, E_OutsideFace or no hits.
 */
#include "zo/entities/FacePoint.h"

#include <BRepClass_FaceClassifier.hxx>
#include <BRep_Tool.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <IntCurvesFace_Intersector.hxx>
#include <algorithm>
#include <gp_Lin.hxx>

#include "zo/body/Kernel.h"
#include "zo/entities/Geometry.h"

namespace zox {
namespace {

gp_Pnt ToPnt(const WrgPoint3d& p) { return {p.x, p.y, p.z}; }

// Asks the kernel about the shape of a face. Leaves the answer as it is when the face is gone or the kernel can't tell.
template <class Ask>
void WithShape(const ZOxFACE& face, Ask ask) {
  const std::uint32_t index = face.Index();
  if (index == kNoIndex) return;
  (void)Attempt([&]() -> HWxResult {
    ask(face.Topology()->Kernel().faces[index]);
    return {};
  });
}

}  // namespace

WrgPoint3d find_point_perp(const ZOxFACE& face, const WrgPoint3d& point) {
  WrgPoint3d foot = point;
  WithShape(face, [&](const TopoDS_Face& shape) {
    // NearestPoint throws when there is no projection; foot is assigned only after it, so it then
    // still holds the given point.
    const gp_Pnt nearest = GeomAPI_ProjectPointOnSurf(ToPnt(point), BRep_Tool::Surface(shape)).NearestPoint();
    foot = {nearest.X(), nearest.Y(), nearest.Z()};
  });
  return foot;
}

EInFace point_in_face(const WrgPoint3d& point, const ZOxFACE& face) {
  EInFace place = E_OutsideFace;
  WithShape(face, [&](const TopoDS_Face& shape) {
    const TopAbs_State state = BRepClass_FaceClassifier(shape, ToPnt(point), get_resabs()).State();
    // A state of TopAbs_UNKNOWN ends up as E_OutsideFace too.
    place = state == TopAbs_IN ? E_InFace : state == TopAbs_ON ? E_OnBorder : E_OutsideFace;
  });
  return place;
}

std::vector<double> ray_test_entity(const WrgPoint3d& start, const WrgVector3d& direction, const ZOxFACE& face) {
  std::vector<double> hits;
  WithShape(face, [&](const TopoDS_Face& shape) {
    IntCurvesFace_Intersector ray(shape, get_resabs());
    // gp_Dir scales the direction to length one, so the parameters are distances: along (0, 0, 2),
    // a face 10 above the start gives 10, not 5. The range from 0 leaves out what lies behind the
    // start.
    ray.Perform(gp_Lin(ToPnt(start), gp_Dir(direction.x, direction.y, direction.z)), 0, 1e8);
    for (int i = 1; i <= ray.NbPnt(); ++i) hits.push_back(ray.WParameter(i));
  });
  std::ranges::sort(hits);
  return hits;
}

}  // namespace zox
