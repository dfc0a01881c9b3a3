/*
 * Tells how a face lies at a point beside it: the direction out across its border, the normal of
 * its surface, and its bend along a vector. The first comes from the edges of the face, the others
 * from derivatives of the surface where the point projects onto it. The queries use just what the
 * constructor has set up, so their order is free.
 */
#include "zo/loft/Neighbour.h"

#include <BRep_Tool.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <cmath>

#include "zo/body/EdgeFrame.h"
#include "zo/loft/Outline.h"

namespace zox {
namespace {

constexpr double kMostMiss = 1e-4;

}  // namespace

Neighbour::Neighbour(const TopoDS_Face& face)
    : face_(face), surface_(BRep_Tool::Surface(face)), finder_(new ShapeAnalysis_Surface(surface_)) {}

bool Neighbour::FindWayOut(const gp_Pnt& point, const gp_Vec& along, gp_Vec& out) const {
  double most = 0.9;  // a seam of the face may start there, too
  for (TopExp_Explorer edge(face_, TopAbs_EDGE); edge.More(); edge.Next()) {
    double first, last;
    const TopoDS_Edge& border = TopoDS::Edge(edge.Current());
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(border, first, last);
    // An edge that has shrunk to a point has no curve in space.
    if (curve.IsNull()) continue;
    const auto take = [&](double parameter) {
      const double share = (parameter - first) / (last - first);
      // The share counts the way the border runs: a quarter along its curve is 0.75 of a reversed
      // one.
      const EdgeFrame frame(border, face_, border.Orientation() == TopAbs_REVERSED ? 1 - share : share);
      const double alike = std::abs(frame.along.Dot(along));
      if (frame.point.Distance(point) < kMostMiss && alike > most) out = frame.out, most = alike;
    };
    take(first), take(last);
    const GeomAPI_ProjectPointOnCurve foot(point, curve, first, last);
    if (foot.NbPoints() > 0) take(foot.LowerDistanceParameter());
  }
  return most > 0.9;
}

gp_Vec Neighbour::NormalAt(const gp_Pnt& point) const {
  const Derivatives at = DerivativesAt(point);
  return at.u.Crossed(at.v).Normalized();
}

double Neighbour::BendAlong(const gp_Pnt& point, const gp_Vec& way) const {
  const Derivatives at = DerivativesAt(point);
  const gp_XY along = SharesOf(way, at.u, at.v);
  // The second derivative along the way, from its shares of u and v. Twice as long a way gives
  // four times the bend.
  const gp_Vec bend =
      at.uu * (along.X() * along.X()) + at.uv * (2 * along.X() * along.Y()) + at.vv * (along.Y() * along.Y());
  return bend.Dot(at.u.Crossed(at.v).Normalized());
}

Neighbour::Derivatives Neighbour::DerivativesAt(const gp_Pnt& point) const {
  gp_XY at = finder_->ValueOfUV(point, 1e-7).XY();
  Derivatives all;
  for (int step = 0; step < 4; ++step) {  // the finder is content with less than smooth sides need
    gp_Pnt on;
    surface_->D2(at.X(), at.Y(), on, all.u, all.v, all.uu, all.vv, all.uv);
    // A gap along the normal has no share in u or v, so a point off the surface still settles at
    // its foot.
    at += SharesOf(gp_Vec(on, point), all.u, all.v);
  }
  return all;
}

}  // namespace zox
