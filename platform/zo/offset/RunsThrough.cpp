/*
 * Two checks on an offset that the kernel calls done. One takes a point on each image and measures
 * how far it is from the other source faces that moved. The other measures a point and, for simple
 * surfaces, the corners of one image against the surface it came from. Both allow 1e-4 for
 * tolerance.
 */
#include "zo/offset/RunsThrough.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "zo/body/Kernel.h"
#include "zo/offset/FindPoint.h"
#include "zo/offset/PlainSurface.h"

namespace zox {
namespace {

// Whether a ring has grown together and passes its own axis.
bool CrossesItself(const TopoDS_Face& face) {
  const BRepAdaptor_Surface surface(face);
  if (surface.GetType() != GeomAbs_Torus) return false;
  const double ratio = surface.Torus().MajorRadius() / surface.Torus().MinorRadius();
  if (ratio >= 1) return false;
  constexpr double kTurn = 2 * std::numbers::pi;
  // At v the ring is major + minor * cos(v) away from its axis, so it is beyond it where cos(v) <
  // -ratio. With radii 1 and 2 the ratio is 0.5, and that is from 120 to 240 degrees.
  const double in = std::acos(-ratio), out = kTurn - in;  // between them it lies beyond the axis
  const auto reaches = [&](double turn) {
    return std::max(surface.FirstVParameter(), in + turn) + 1e-6 < std::min(surface.LastVParameter(), out + turn);
  };
  return reaches(-kTurn) || reaches(0) || reaches(kTurn);
}

}  // namespace

bool RunsThrough(const Topology& body, IndexRange faces, std::span<const double> distances, const FaceImages& images) {
  double least = 1e100;
  std::vector<Bnd_Box> around(faces.count);
  for (std::uint32_t i = 0; i < faces.count; ++i) {
    if (distances[faces.first + i] == 0) continue;
    // The smallest distance sets the limit for all faces: with 2 and 5 it is 1.9999. A face that
    // stays put keeps a void box, which every point is out of, so nothing is measured against it.
    least = std::min(least, std::abs(distances[faces.first + i]) - 1e-4);
    BRepBndLib::Add(body.Kernel().faces[faces.first + i], around[i]);
  }
  for (Bnd_Box& box : around) {
    if (least > 0 && !box.IsVoid()) box.Enlarge(least);
  }
  for (std::uint32_t i = 0; i < faces.count; ++i) {
    if (distances[faces.first + i] == 0) continue;
    for (const TopoDS_Shape& image : images(body.Kernel().faces[faces.first + i])) {
      if (image.ShapeType() != TopAbs_FACE) continue;
      gp_Pnt point;
      gp_Vec out;
      const bool isFound = FindPoint(TopoDS::Face(image), point, out);
      for (std::uint32_t other = 0; isFound && other < faces.count; ++other) {
        // A point outside the enlarged box is further than the limit from the face, which saves
        // the costly exact distance.
        if (other == i || around[other].IsOut(point)) continue;
        const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(point);
        const TopoDS_Face& face = body.Kernel().faces[faces.first + other];
        if (BRepExtrema_DistShapeShape(vertex, face).Value() < least) return true;
      }
    }
  }
  return false;
}

bool IsMisplaced(const TopoDS_Face& source, const TopoDS_Face& image, double distance) {
  if (CrossesItself(image)) return true;
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(source);
  const std::optional<PlainSurface> plain = PlainSurface::Of(source);
  const auto isOff = [&](const gp_Pnt& point) {
    if (plain) return std::abs(std::abs(plain->HeightOf(point)) - std::abs(distance)) > 1e-4;  // also past a tip
    const GeomAPI_ProjectPointOnSurf nearest(point, surface);
    return nearest.NbPoints() == 0 || std::abs(nearest.LowerDistance() - std::abs(distance)) > 1e-4;
  };
  gp_Pnt inside;
  gp_Vec out;
  if (!FindPoint(image, inside, out) || isOff(inside)) return true;
  // Past the end of a spline the nearest point is on its border.
  if (GeomAdaptor_Surface(surface).GetType() >= GeomAbs_BezierSurface) return false;
  // Only planes, cylinders, cones, balls and rings come here: the kernel's list puts Bezier and
  // later kinds, among them extruded and revolved ones, after these.
  for (TopExp_Explorer vertex(image, TopAbs_VERTEX); vertex.More(); vertex.Next()) {
    if (isOff(BRep_Tool::Pnt(TopoDS::Vertex(vertex.Current())))) return true;
  }
  return false;
}

}  // namespace zox
