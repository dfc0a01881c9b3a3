/*
 * Sums up each face of a body by its kind of surface, position, direction, lengths and box, so
 * that faces of different bodies can be compared without names. LooksOf reads the faces one by one
 * through LookOf, then adds the lump and the neighbours, which are indices into the same list.
 * Moved carries a look along with a BlockMove. CanBe is the loose comparison, and HasSurfaceOf
 * builds on it to ask for the same surface.
 */
#include "zo/names/FaceLook.h"

#include <BRepAdaptor_Surface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <algorithm>
#include <cmath>

#include "zo/body/ExactBox.h"
#include "zo/body/Kernel.h"

namespace zox {
namespace {

constexpr double kSame = 1e-5;        // of places on one surface
constexpr double kLooksAlike = 0.97;  // cosine of 14 degrees
constexpr double kParallel = 1 - 1e-9;

// Tells a hollow face by its normal in the middle, compared with the way out from the axis, from
// the centre of a sphere, or from the middle of the tube of a torus. For a torus radii[0] must be
// set before the call, as it leads from the axis to the tube.
void ReadRound(FaceLook& look, SurfaceKind kind, const gp_Ax1& axis, const TopoDS_Face& face) {
  const PointAndNormal middle = MiddleOf(face);
  look.kind = kind, look.at = axis.Location().XYZ(), look.direction = axis.Direction().XYZ();
  const gp_XYZ out = middle.point.XYZ() - look.at;
  const gp_XYZ fromAxis = kind == SurfaceKind::Sphere ? out : out - look.direction * out.Dot(look.direction);
  const gp_XYZ fromMiddle = kind == SurfaceKind::Torus ? out - fromAxis.Normalized() * look.radii[0] : fromAxis;
  look.isHollow = fromMiddle.Dot(middle.normal.XYZ()) < 0;
}

// Cuts at its border leave a free-form surface its poles.
void ReadPoles(FaceLook& look, const Handle(Geom_BSplineSurface) & surface) {
  const TColgp_Array2OfPnt& poles = surface->Poles();
  const auto pole = [&](int u, int v) { return poles(u, v).XYZ(); };
  look.at = pole(1, 1);
  // The two diagonals of the net of poles. Turns leave them as they are, and a scaling changes
  // them like radii.
  look.radii = {(pole(poles.UpperRow(), poles.UpperCol()) - look.at).Modulus(),
                (pole(poles.UpperRow(), 1) - pole(1, poles.UpperCol())).Modulus()};
}

FaceLook LookOf(const TopoDS_Face& face) {
  FaceLook look;
  const BRepAdaptor_Surface surface(face);
  switch (surface.GetType()) {
    case GeomAbs_Cylinder:
      look.radii[0] = surface.Cylinder().Radius();
      ReadRound(look, SurfaceKind::Cylinder, surface.Cylinder().Axis(), face);
      break;
    case GeomAbs_Cone:
      // Without its sign, as the axis of the same cone may be given either way round. The apex and
      // this angle take the place of radii, which stay 0.
      look.angle = std::abs(surface.Cone().SemiAngle());
      ReadRound(look, SurfaceKind::Cone, {surface.Cone().Apex(), surface.Cone().Axis().Direction()}, face);
      break;
    case GeomAbs_Sphere:
      look.radii[0] = surface.Sphere().Radius();
      // A sphere has no axis. The direction only fills the field, and neither CanBe nor
      // HasSurfaceOf lets it decide.
      ReadRound(look, SurfaceKind::Sphere, {surface.Sphere().Location(), gp::DZ()}, face);
      break;
    case GeomAbs_Torus:
      look.radii = {surface.Torus().MajorRadius(), surface.Torus().MinorRadius()};
      ReadRound(look, SurfaceKind::Torus, surface.Torus().Axis(), face);
      break;
    default: {
      const PointAndNormal middle = MiddleOf(face);
      look.kind = surface.GetType() == GeomAbs_Plane ? SurfaceKind::Plane : SurfaceKind::Spline;
      look.at = middle.point.XYZ(), look.direction = middle.normal.XYZ();
      if (surface.GetType() == GeomAbs_BSplineSurface) ReadPoles(look, surface.BSpline());
    }
  }
  const BBox box = BoxOf(face);
  look.box = {box.Min().x, box.Min().y, box.Min().z, box.Max().x, box.Max().y, box.Max().z};
  return look;
}

}  // namespace

bool FaceLook::IsRound() const {
  return kind != SurfaceKind::Plane && kind != SurfaceKind::Spline && kind != SurfaceKind::Revolution;
}

bool FaceLook::CanBe(const FaceLook& other) const {
  if (kind != other.kind || isHollow != other.isHollow) return false;
  const double turn = direction.Dot(other.direction);
  // The axis of a round face may point either way, so only its line counts. The normal of a plane
  // must agree in sign too: 10 degrees apart gives 0.985 and passes, while the opposite side gives
  // -1.
  return kind == SurfaceKind::Sphere || (IsRound() ? std::abs(turn) : turn) > kLooksAlike;
}

bool FaceLook::HasSurfaceOf(const FaceLook& other) const {
  if (!CanBe(other)) return false;
  const gp_XYZ between = other.at - at;
  // The points may lie anywhere on a plane or along an axis, so only the distance across counts.
  // Planes with normal Z through (0, 0, 5) and (3, 4, 5) are 0 apart. For the other kinds the
  // points themselves must coincide.
  const double apart = kind == SurfaceKind::Plane      ? std::abs(between.Dot(direction))
                       : kind == SurfaceKind::Cylinder ? between.Crossed(direction).Modulus()
                                                       : between.Modulus();
  return apart < kSame && std::abs(radii[0] - other.radii[0]) < kSame && std::abs(radii[1] - other.radii[1]) < kSame &&
         std::abs(angle - other.angle) < kSame &&
         (kind == SurfaceKind::Spline || kind == SurfaceKind::Sphere ||
          std::abs(direction.Dot(other.direction)) > kParallel);
}

FaceLook FaceLook::Moved(const BlockMove& move) const {
  FaceLook moved = *this;
  // The direction is only turned, so it keeps its length of 1, which the comparisons by cosine
  // need. Angles and hollowness outlast such a move.
  moved.direction = move.Turned(direction), moved.at = move(at), moved.box = move(box);
  for (double& radius : moved.radii) radius *= move.scale;
  return moved;
}

std::vector<FaceLook> LooksOf(const Topology& body) {
  std::vector<FaceLook> looks;
  looks.reserve(body.Faces().size());
  for (std::size_t i = 0; i < body.Faces().size(); ++i) {
    looks.push_back(LookOf(body.Kernel().faces[i]));
    looks.back().lump = body.Shells()[body.Faces()[i].shell].lump;
  }
  for (const Coedge& coedge : body.Coedges()) {
    if (coedge.partner == kNoIndex || coedge.loop == kNoIndex) continue;
    const std::uint32_t face = body.Links()->FaceOf(coedge),
                        other = body.Links()->FaceOf(body.Coedges()[coedge.partner]);
    // A seam has the same face on both sides and makes no neighbour.
    if (face != other) looks[face].next.push_back(other), looks[other].next.push_back(face);
  }
  for (FaceLook& look : looks) {
    // Faces may share several edges, and both coedges of an edge may report the same pair. Sorting
    // brings the repeats together, as unique only drops adjacent ones.
    std::ranges::sort(look.next);
    look.next.erase(std::unique(look.next.begin(), look.next.end()), look.next.end());
  }
  return looks;
}

}  // namespace zox
