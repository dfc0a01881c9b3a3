/*
 * Recognizes fillets by their shape: a face counts when it has smooth edges on two sides and arcs
 * as its cross-sections. FilletSections makes both tests and gives the sections, or none for
 * anything else; the public functions only judge these by their radii, and by the side on which
 * the centre lies. Cylinders and tori give one exact section, free-form faces three measured ones.
 */
#include "zo/entities/Reblend.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <ElCLib.hxx>
#include <ElSLib.hxx>
#include <algorithm>
#include <cmath>
#include <gce_MakeCirc.hxx>
#include <gp_Circ.hxx>

#include "zo/body/Kernel.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"
#include "zo/entities/SmoothEdges.h"

namespace zox {
namespace {

// The arc in which a plane across the fillet cuts it
struct Section {
  double radius = 0;
  gp_Pnt centre;
};

// The face must still have its place in the topology; callers make sure of that first.
const TopoDS_Face& ShapeOf(const ZOxFACE& face) { return face.Topology()->Kernel().faces[face.Index()]; }

// The sections of a free-form face at three places along it: all of them arcs, or none.
std::vector<Section> SectionsAlong(const TopoDS_Face& face, const BRepAdaptor_Surface& surface, bool isAlongU) {
  double u0 = 0, u1 = 0, v0 = 0, v1 = 0;
  BRepTools::UVBounds(face, u0, u1, v0, v1);
  std::vector<Section> sections;
  // The middle comes first, because the callers take the centre of the first section and compare
  // it with the middle of the face.
  for (const double along : {0.5, 0.2, 0.8}) {
    const auto at = [&](double across) {
      return isAlongU ? surface.Value(u0 + along * (u1 - u0), v0 + across * (v1 - v0))
                      : surface.Value(u0 + across * (u1 - u0), v0 + along * (v1 - v0));
    };
    // Three points define the circle; when they lie on one line there is none, and the face is no
    // fillet this way.
    const gce_MakeCirc made(at(0), at(0.5), at(1));
    if (!made.IsDone()) return {};
    const gp_Circ& circle = made.Value();
    const double near = 1e-3 * circle.Radius();
    // Two more points must lie on the circle within a thousandth of its radius, 0.005 for a radius
    // of 5; otherwise the section is a curve of another kind.
    if (circle.Distance(at(0.25)) > near || circle.Distance(at(0.75)) > near) return {};
    sections.push_back({circle.Radius(), circle.Location()});
  }
  return sections;
}

std::vector<Section> SectionsOf(const TopoDS_Face& face) {
  const BRepAdaptor_Surface surface(face, false);
  const gp_Pnt middle = MiddleOf(face).point;
  double u = 0, v = 0;
  switch (surface.GetType()) {
    case GeomAbs_Cylinder: {
      const gp_Cylinder cylinder = surface.Cylinder();
      ElSLib::Parameters(cylinder, middle, u, v);
      // Here v is the distance along the axis, so the centre moves to the height of the middle of
      // the face.
      return {{cylinder.Radius(), cylinder.Location().Translated(gp_Vec(cylinder.Axis().Direction()) * v)}};
    }
    case GeomAbs_Torus: {
      const gp_Torus torus = surface.Torus();
      ElSLib::Parameters(torus, middle, u, v);
      // Here u is the angle round the main axis; the centre of the tube at that angle lies on the
      // circle of the major radius.
      return {{torus.MinorRadius(), ElCLib::CircleValue(u, torus.Position().Ax2(), torus.MajorRadius())}};
    }
    case GeomAbs_BSplineSurface: {
      const std::vector<Section> along = SectionsAlong(face, surface, true);
      // Which parameter runs along the fillet isn't known, so both ways are tried.
      return along.empty() ? SectionsAlong(face, surface, false) : along;
    }
    default:
      return {};
  }
}

// Whether the face lies between two faces into which it goes on.
bool IsBetweenSmoothEdges(const ZOxFACE& face) {
  const std::vector<ZOxEDGE> edges = get_all_edges(face);
  const auto isSide = [&](const ZOxEDGE& edge) {
    // On a cylinder only straight edges are sides; the arcs at its ends may be smooth too, where
    // another face goes on.
    return is_blend_smooth(edge) && (!is_CylindricalFace(face) || is_LinearEdge(edge));
  };
  return std::ranges::count_if(edges, isSide) >= 2;
}

std::vector<Section> FilletSections(const ZOxFACE& face) {
  std::vector<Section> sections;
  if (!face || !IsBetweenSmoothEdges(face)) return sections;
  (void)Attempt([&]() -> HWxResult {
    sections = SectionsOf(ShapeOf(face));
    return {};
  });
  return sections;
}

// No sections count as one radius, so a face that is no fillet isn't taken for one of variable
// radius. The tolerance is relative: 5 and 5.001 differ by 0.001, more than the 0.0005 allowed,
// and so are two radii.
bool HasOneRadius(const std::vector<Section>& sections) {
  const auto isSame = [&](const Section& section) {
    return std::abs(section.radius - sections.front().radius) < 1e-4 * section.radius;
  };
  return std::ranges::all_of(sections, isSame);
}

bool LooksAt(const TopoDS_Face& face, const gp_Pnt& centre) {
  const PointAndNormal middle = MiddleOf(face);
  // The normal points towards the centre on a hollow face, as in the wall of a hole, and away from
  // it on a bulging one.
  return middle.normal.Dot(gp_Vec(middle.point, centre)) > 0;
}

}  // namespace

bool IsReblendFaceForRadius(const ZOxFACE& face, double& radius, EReblend_Convexity& convexity) {
  const std::vector<Section> sections = FilletSections(face);
  // Radius and convexity stay as they were when the answer is false.
  if (sections.empty() || !HasOneRadius(sections)) return false;
  radius = sections.front().radius;
  convexity = LooksAt(ShapeOf(face), sections.front().centre) ? E_ReblendConcave : E_ReblendConvex;
  return true;
}

bool IsReblendFaceForVariableRadius(const ZOxFACE& face) { return !HasOneRadius(FilletSections(face)); }

bool IsReblendFace(const ZOxFACE& face) { return !FilletSections(face).empty(); }

double get_cylinder_radius(const ZOxFACE& face) {
  return is_CylindricalFace(face) ? BRepAdaptor_Surface(ShapeOf(face), false).Cylinder().Radius() : 0;
}

bool IsInnerCylinder(const ZOxFACE& face) {
  // A cylinder gives exactly one section, so front() is there once the kind has been tested.
  return is_CylindricalFace(face) && LooksAt(ShapeOf(face), SectionsOf(ShapeOf(face)).front().centre);
}

}  // namespace zox
