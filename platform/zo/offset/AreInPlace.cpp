#include "zo/offset/AreInPlace.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Geom_OffsetSurface.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

#include "zo/body/Kernel.h"
#include "zo/offset/FindPoint.h"
#include "zo/offset/PlainSurface.h"
#include "zo/offset/skins/MovedSurface.h"

namespace zox {
namespace {

// Whether a ring has grown together and passes its own axis.
bool CrossesItself(const TopoDS_Face& face) {
  const BRepAdaptor_Surface surface(face);
  if (surface.GetType() != GeomAbs_Torus) return false;
  const double ratio = surface.Torus().MajorRadius() / surface.Torus().MinorRadius();
  if (ratio >= 1) return false;
  constexpr double kTurn = 2 * std::numbers::pi;
  const double in = std::acos(-ratio), out = kTurn - in;  // between them it lies beyond the axis
  const auto reaches = [&](double turn) {
    return std::max(surface.FirstVParameter(), in + turn) + 1e-6 < std::min(surface.LastVParameter(), out + turn);
  };
  return reaches(-kTurn) || reaches(0) || reaches(kTurn);
}

// Whether an offset surface has passed the centre of its bends at a border: there it looks the other way.
bool IsTurnedOver(const TopoDS_Face& face) {
  if (Handle(Geom_OffsetSurface)::DownCast(BRep_Tool::Surface(face)).IsNull()) return false;
  const MovedSurface surface(face, 0);
  for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next()) {
    if (BRep_Tool::Degenerated(TopoDS::Edge(edge.Current()))) continue;
    for (const double way : {0.1, 0.5, 0.9}) {
      if (surface.IsFoldedOn(TopoDS::Edge(edge.Current()), face, way)) return true;
    }
  }
  return false;
}

// Whether the image of a face, offset by this distance along its normal, lies elsewhere.
bool IsMisplaced(const TopoDS_Face& source, const TopoDS_Face& image, double distance) {
  if (CrossesItself(image) || IsTurnedOver(image)) return true;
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
  for (TopExp_Explorer vertex(image, TopAbs_VERTEX); vertex.More(); vertex.Next()) {
    if (isOff(BRep_Tool::Pnt(TopoDS::Vertex(vertex.Current())))) return true;
  }
  return false;
}

// Whether faces lie behind those of the other side, or close to them.
bool RunThrough(const Topology& body, std::span<const std::uint32_t> faces, std::span<const double> distances,
                const FaceImages& images) {
  double least = 1e100;
  std::map<std::uint32_t, Bnd_Box> around;
  for (const std::uint32_t face : faces) {
    if (distances[face] == 0) continue;
    least = std::min(least, std::abs(distances[face]) - 1e-4);
    BRepBndLib::Add(body.Kernel().faces[face], around[face]);
  }
  for (auto& [face, box] : around) {
    if (least > 0 && !box.IsVoid()) box.Enlarge(least);
  }
  const auto isNear = [&](const gp_Pnt& point, std::uint32_t face) {
    const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(point);
    return BRepExtrema_DistShapeShape(vertex, body.Kernel().faces[face]).Value() < least;
  };
  for (const auto& [face, ownBox] : around) {
    for (const TopoDS_Shape& image : images(body.Kernel().faces[face])) {
      gp_Pnt point;
      gp_Vec out;
      if (image.ShapeType() != TopAbs_FACE || !FindPoint(TopoDS::Face(image), point, out)) continue;
      for (const auto& [other, box] : around) {
        if (other != face && !box.IsOut(point) && isNear(point, other)) return true;
      }
    }
  }
  return false;
}

}  // namespace

bool AreInPlace(const Topology& body, std::span<const std::uint32_t> faces, std::span<const double> distances,
                const FaceImages& images) {
  for (const std::uint32_t face : faces) {
    const TopoDS_Face& source = body.Kernel().faces[face];
    for (const TopoDS_Shape& image : images(source)) {
      if (image.ShapeType() == TopAbs_FACE && IsMisplaced(source, TopoDS::Face(image), distances[face])) return false;
    }
  }
  return !RunThrough(body, faces, distances, images);
}

}  // namespace zox
