/*
 * Evaluates the surface under a face as a point with its two first derivatives, and lists the
 * parameters at which its formula changes. The constructor settles the kind of surface and its
 * placement once, and later calls choose their way by these. Planes are worked out directly,
 * offset surfaces from the second derivatives of their basis surface, and the rest by the kernel.
 * Except for planes, the placement is applied last.
 */
#include "zo/body/ParameterSurface.h"

#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_BezierSurface.hxx>
#include <Geom_OffsetCurve.hxx>
#include <algorithm>
#include <cmath>
#include <numbers>

namespace zox {

// The kernel's own intervals leave out knots over which four derivatives go on.
Knots::Knots(const Adaptor3d_Curve& curve) {
  switch (curve.GetType()) {
    case GeomAbs_BSplineCurve:
      *this = Knots(curve.BSpline()->Knots(), curve.IsPeriodic() ? curve.Period() : 0);
      break;
    // An offset curve has the parameters of its basis curve, so the knots of that one serve
    // unchanged.
    case GeomAbs_OffsetCurve:
      *this = Knots(GeomAdaptor_Curve(curve.OffsetCurve()->BasisCurve()));
      break;
    case GeomAbs_Circle:
    case GeomAbs_Ellipse:
      *this = OfTurn();
      break;
    default:
      break;
  }
}

Knots::Knots(const TColStd_Array1OfReal& knots, double period) : at_(knots.begin(), knots.end()), period_(period) {
  // The last knot of a periodic spline is the first one a period later: of 0, 1, 2, 3 with period
  // 3, keeping the 3 would give that place twice.
  if (period_ > 0) at_.pop_back();
}

Knots Knots::OfTurn() {
  constexpr double kQuarter = std::numbers::pi / 2;
  Knots turn;
  turn.at_ = {0, kQuarter, 2 * kQuarter, 3 * kQuarter};
  turn.period_ = 4 * kQuarter;
  return turn;
}

std::vector<double> Knots::Between(double from, double to) const {
  std::vector<double> between;
  if (at_.empty()) return between;
  const double low = std::min(from, to), high = std::max(from, to);
  const double near = 1e-9 * (at_.back() - at_.front() + period_);
  // From 5 to 7 with the knots of a full turn, turns 0 to 2 are tried, and only 2π, about 6.28,
  // lies between.
  const int first = period_ > 0 ? static_cast<int>(std::floor((low - at_.back()) / period_)) : 0;
  const int last = period_ > 0 ? static_cast<int>(std::ceil((high - at_.front()) / period_)) : 0;
  for (int turn = first; turn <= last; ++turn) {
    for (const double knot : at_) {
      const double at = knot + turn * period_;
      if (at > low + near && at < high - near) between.push_back(at);
    }
  }
  if (from > to) std::ranges::reverse(between);
  return between;
}

ParameterSurface::ParameterSurface(const TopoDS_Face& face) {
  TopLoc_Location location;
  surface_.Load(BRep_Tool::Surface(face, location));
  kind_ = surface_.GetType();
  isMoved_ = !location.IsIdentity();
  if (isMoved_) place_ = location.Transformation();
  if (kind_ == GeomAbs_Plane) {
    plane_ = surface_.Plane();
    if (isMoved_) plane_.Transform(place_);
    return;
  }
  if (kind_ == GeomAbs_OffsetSurface) below_ = surface_.BasisSurface();
  FindKnots(below_.IsNull() ? surface_ : *below_);
}

void ParameterSurface::FindKnots(const Adaptor3d_Surface& surface) {
  switch (surface.GetType()) {
    case GeomAbs_BSplineSurface: {
      const Handle(Geom_BSplineSurface) spline = surface.BSpline();
      knots_[0] = Knots(spline->UKnots(), spline->IsUPeriodic() ? surface.UPeriod() : 0);
      knots_[1] = Knots(spline->VKnots(), spline->IsVPeriodic() ? surface.VPeriod() : 0);
      break;
    }
    case GeomAbs_SurfaceOfExtrusion:
      knots_[0] = Knots(*surface.BasisCurve());
      break;
    case GeomAbs_SurfaceOfRevolution:
      knots_[0] = Knots::OfTurn();
      knots_[1] = Knots(*surface.BasisCurve());
      break;
    case GeomAbs_Sphere:
    case GeomAbs_Torus:
      // kind_ is that of the face's surface, not of the argument: a sphere or torus gets knots
      // only below an offset.
      if (kind_ == GeomAbs_OffsetSurface) knots_[0] = knots_[1] = Knots::OfTurn();
      break;
    default:
      break;
  }
}

ParameterSurface::Spot ParameterSurface::At(double u, double v) const {
  Spot spot;
  if (kind_ == GeomAbs_Plane) {
    const gp_XYZ &x = plane_.Position().XDirection().XYZ(), &y = plane_.Position().YDirection().XYZ();
    return {plane_.Location().XYZ() + u * x + v * y, x, y};
  }
  if (kind_ == GeomAbs_OffsetSurface) {
    spot = OffsetAt(u, v);
  } else {
    gp_Pnt at;
    gp_Vec alongU, alongV;
    surface_.D1(u, v, at, alongU, alongV);
    spot = {at.XYZ(), alongU.XYZ(), alongV.XYZ()};
  }
  if (isMoved_) {
    // Derivatives turn and scale with the placement but are not shifted.
    const gp_Mat turn = place_.VectorialPart();
    place_.Transforms(spot.at);
    spot.alongU.Multiply(turn);
    spot.alongV.Multiply(turn);
  }
  return spot;
}

ParameterSurface::Spot ParameterSurface::OffsetAt(double u, double v) const {
  gp_Pnt at;
  gp_Vec alongU, alongV, uu, vv, uv;
  below_->D2(u, v, at, alongU, alongV, uu, vv, uv);
  const gp_XYZ normal = alongU.Crossed(alongV).XYZ();
  const double length = normal.Modulus(), distance = surface_.OffsetValue();
  // Written so that NaN ends here too. Without a normal the point stays on the basis surface, with
  // zero derivatives.
  if (!(length > 0)) return {at.XYZ(), {}, {}};
  const gp_XYZ out = normal / length;
  const auto turning = [&](const gp_Vec& change) {
    const gp_XYZ all = change.XYZ() / length;
    // A unit vector can only change across itself, so the share along the normal is taken out.
    return (all - out * out.Dot(all)) * distance;
  };
  Spot spot;
  spot.at = at.XYZ() + out * distance;
  spot.alongU = alongU.XYZ() + turning(uu.Crossed(alongV) + alongU.Crossed(uv));
  spot.alongV = alongV.XYZ() + turning(uv.Crossed(alongV) + alongU.Crossed(vv));
  // On a cylinder of radius 2 offset inwards by 3, the derivative around is scaled by 1 - 3/2 =
  // -0.5 while the one along the axis stays, so their cross product turns against the normal.
  spot.isFolded = spot.alongU.Crossed(spot.alongV).Dot(out) < 0;
  return spot;
}

}  // namespace zox
