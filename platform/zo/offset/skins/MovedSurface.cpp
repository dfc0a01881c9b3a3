/*
 * Computes points and derivatives of a surface that is shifted along its normals, and turns it
 * into one that the kernel can store. At starts from the unmoved surface at each call, and leaves
 * places where one derivative vanishes to AtPole. Within returns the surface itself, a plain
 * offset, or a spline fitted through points from At, whose spans are divided until it keeps close
 * enough. The parameters stay those of the face throughout, so that curves on it can still be
 * used.
 */
#include "zo/offset/skins/MovedSurface.h"

#include <BRep_Tool.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_ElementarySurface.hxx>
#include <Geom_OffsetSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Standard_ConstructionError.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <algorithm>
#include <functional>

#include "zo/loft/RowSpline.h"
#include "zo/offset/skins/Breaks.h"

namespace zox {
namespace {

// How far a fitted spline may be off: the first where the surface is smooth, up to the second
// beside creases at which it tears.
constexpr double kPrecision = 5e-6, kRoughest = 2e-4;
constexpr int kMostSteps = 64;
constexpr double kPole = 1e-9;  // at which one derivative is so much shorter than the other one

struct Rectangle {
  double u0, u1, v0, v1;

  explicit Rectangle(const Geom_Surface& surface) { surface.Bounds(u0, u1, v0, v1); }
  // The box gives both lower bounds first and then both upper ones, hence the crossed order.
  explicit Rectangle(const Bnd_Box2d& box) { box.Get(u0, v0, u1, v1); }
  bool Holds(const Rectangle& other) const {
    return u0 <= other.u0 && u1 >= other.u1 && v0 <= other.v0 && v1 >= other.v1;
  }
};

// Fits in two rounds: at a place in u it finds the poles along v and strings them into one row,
// then it fits such rows along u as if they were points. With 5 poles along v, a row has 15
// numbers.
Handle(Geom_BSplineSurface) Follow(const MovedSurface& surface, const Breaks& u, const Breaks& v) {
  std::size_t width = 0;
  const auto across = [&](double at) {
    Row row;
    const std::vector<Row> poles = PolesFor(Breaks::kDegree, v.Flat(), [&](double along) -> Row {
      const gp_Pnt point = surface.At({at, along}).point;
      return {point.X(), point.Y(), point.Z()};
    });
    for (const Row& pole : poles) row.insert(row.end(), pole.begin(), pole.end());
    width = poles.size();
    return row;
  };
  const std::vector<Row> rows = PolesFor(Breaks::kDegree, u.Flat(), across);
  // Rows run along u and columns along v, as the knots are passed below. The width is known only
  // after the rows were made.
  TColgp_Array2OfPnt poles(1, static_cast<int>(rows.size()), 1, static_cast<int>(width));
  for (int i = 1; i <= poles.ColLength(); ++i) {
    const double* pole = rows[static_cast<std::size_t>(i) - 1].data();
    for (int j = 1; j <= poles.RowLength(); ++j, pole += 3) poles(i, j) = gp_Pnt(pole[0], pole[1], pole[2]);
  }
  return new Geom_BSplineSurface(poles, u.Knots(), v.Knots(), u.Multiplicities(), v.Multiplicities(), Breaks::kDegree,
                                 Breaks::kDegree);
}

// The number of steps for each span, so that a spline keeps to the surface along these lines. It is farthest off in the
// middle of its spans.
int StepsFor(const Breaks& breaks, const Breaks& lines, const std::function<gp_Pnt(double at, double line)>& pointAt) {
  // Fillets have creases, at which the surface tears. The spline closes that, and is off beside it.
  const auto precisionOn = [&](double line) {
    double tear = 0;
    for (std::size_t i = 1; i + 1 < breaks.at.size(); ++i) {
      const double beside = 1e-9 * (breaks.at.back() - breaks.at.front());
      tear = std::max(tear, pointAt(breaks.at[i] - beside, line).Distance(pointAt(breaks.at[i] + beside, line)));
    }
    // A tenth of the tear, within the two bounds: a tear of 1e-3 allows 1e-4, one of 0.01 allows
    // 2e-4, and none at all 5e-6.
    return std::clamp(tear / 10, kPrecision, kRoughest);
  };
  const auto keeps = [&](const Breaks& fine, double line, double precision) {
    const auto rowAt = [&](double at) -> Row {
      const gp_Pnt point = pointAt(at, line);
      return {point.X(), point.Y(), point.Z()};
    };
    const RowSpline spline{Breaks::kDegree, fine.Flat(), PolesFor(Breaks::kDegree, fine.Flat(), rowAt)};
    for (std::size_t i = 0; i + 1 < fine.at.size(); ++i) {
      const double middle = (fine.at[i] + fine.at[i + 1]) / 2;
      const Row on = spline.At(middle);
      if (pointAt(middle, line).Distance({on[0], on[1], on[2]}) > precision) return false;
    }
    return true;
  };
  // Shared by the lines: a later line starts with the steps that an earlier one needed, so the
  // result suits them together. If 64 aren't enough it becomes 128, which Within takes as a
  // failure.
  int steps = 1;
  for (std::size_t i = 0; i + 1 < lines.at.size(); ++i) {
    // Lines halfway between the breaks are tried too, as the surface may bend there more than on
    // the breaks themselves.
    for (const double share : {0.0, 0.5, 1.0}) {
      const double line = lines.at[i] + share * (lines.at[i + 1] - lines.at[i]);
      const double precision = precisionOn(line);
      while (steps <= kMostSteps && !keeps(breaks.Finer(steps), line, precision)) steps *= 2;
    }
  }
  return steps;
}

}  // namespace

// The distance is meant along the face's normal, which on a reversed face runs against that of its
// surface, so the sign changes.
MovedSurface::MovedSurface(const TopoDS_Face& face, double distance)
    : surface_(BRep_Tool::Surface(face)), shift_(face.Orientation() == TopAbs_REVERSED ? -distance : distance) {
  // Taken off first, because an offset surface may lie beneath the trimming, and because the
  // surface is also asked beyond its border.
  if (const auto trimmed = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface_)) {
    surface_ = trimmed->BasisSurface();
  }
  if (const auto offset = Handle(Geom_OffsetSurface)::DownCast(surface_)) {
    surface_ = offset->BasisSurface();
    // Both shifts run along the same normals and add up: an offset of 2 that moves by 3 lies 5
    // from its basis.
    shift_ += offset->Offset();
  }
  // Anything but a plane, cylinder, cone, sphere or torus counts as a spline here, surfaces of
  // extrusion and revolution included.
  isSpline_ = !surface_->IsKind(STANDARD_TYPE(Geom_ElementarySurface));
}

// At a pole all lines of the other parameter come together, and the surface goes on over it. The normal and its change
// are what they run to there.
MovedSurface::Place MovedSurface::AtPole(const gp_Pnt2d& parameters, double share) const {
  Place place;
  gp_Vec uu, vv, uv, uuu, vvv, uuv, uvv;
  surface_->D3(parameters.X(), parameters.Y(), place.point, place.u, place.v, uu, vv, uv, uuu, vvv, uuv, uvv);
  const Rectangle all(*surface_);
  // The derivative that vanishes tells by which parameter one goes round the pole; the other one
  // leads into it.
  const bool isByU = place.u.SquareMagnitude() < place.v.SquareMagnitude();
  const bool isAtEnd = isByU ? parameters.Y() > (all.v0 + all.v1) / 2 : parameters.X() > (all.u0 + all.u1) / 2;
  // Just beside the pole the vanishing derivative is the mixed one times the distance to it. That
  // distance is negative at the end of the range, and the cross product turns round when v
  // vanishes instead of u, so the sign depends on both.
  const double side = isByU == isAtEnd ? -1 : 1;
  gp_Vec &off = isByU ? place.v : place.u, &round = isByU ? place.u : place.v;
  const gp_Vec across = uv.Crossed(off) * side;
  const double size = across.Magnitude();
  if (!(size > 0)) throw Standard_ConstructionError("a surface has no normal");
  place.before = across / size;
  // The half comes from the second term of the series for the vanishing derivative. What the
  // normal changes along itself is then taken out, as a unit normal only turns.
  const gp_Vec turn = ((isByU ? uvv : uuv).Crossed(off) / 2 + uv.Crossed(isByU ? vv : uu)) * (side / size);
  off += (turn - place.before * place.before.Dot(turn)) * (shift_ * share);
  // A zero here would leave no normal to work with. A tiny vector square to the other derivative
  // makes u cross v point along the normal again.
  round = (isByU ? off.Crossed(place.before) : place.before.Crossed(off)) * kPole;
  place.point.Translate(place.before * (shift_ * share));
  return place;
}

MovedSurface::Place MovedSurface::At(const gp_Pnt2d& parameters, double share) const {
  Place place;
  gp_Vec uu, vv, uv;
  surface_->D2(parameters.X(), parameters.Y(), place.point, place.u, place.v, uu, vv, uv);
  const double sizeU = place.u.Magnitude(), sizeV = place.v.Magnitude();
  if (sizeU < kPole * sizeV || sizeV < kPole * sizeU) return AtPole(parameters, share);
  place.before = place.u.Crossed(place.v);
  if (shift_ == 0) return place;
  const double size = place.before.Magnitude();
  // Written this way round so that a size that isn't a number is refused as well.
  if (!(size > 0)) throw Standard_ConstructionError("a surface has no normal");
  const gp_Vec normal = place.before / size;
  // How much the unit normal turns for one step of a parameter, times the shift. On a cylinder of
  // radius 5 that moves inwards by 2, the derivative around it shrinks from 5 to 3; at 6 it would
  // be -1, and the place counts as folded.
  const auto turn = [&](const gp_Vec& step) { return (step - normal * normal.Dot(step)) * (shift_ * share / size); };
  // Kept aside, because the next line still needs the unmoved u.
  const gp_Vec u = place.u + turn(uu.Crossed(place.v) + place.u.Crossed(uv));
  place.v += turn(uv.Crossed(place.v) + place.u.Crossed(vv));
  place.u = u;
  place.point.Translate(normal * (shift_ * share));
  return place;
}

bool MovedSurface::IsFoldedOn(const TopoDS_Edge& edge, const TopoDS_Face& face, double way) const {
  double from, to;
  const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(edge, face, from, to);
  return At(curve->Value(from + way * (to - from))).IsFolded();
}

Breaks MovedSurface::LinesBetween(int parameter, double from, double to) const {
  const auto spline = Handle(Geom_BSplineSurface)::DownCast(surface_);
  // Without knots there are no lines inside, and the whole range is one span.
  if (spline.IsNull()) return {from, to};
  return parameter == 1 ? Breaks(from, to, spline->UDegree(), spline->UKnots(), spline->UMultiplicities())
                        : Breaks(from, to, spline->VDegree(), spline->VKnots(), spline->VMultiplicities());
}

Handle(Geom_Surface) MovedSurface::Within(const Bnd_Box2d& parameters) const {
  const Rectangle box(parameters);
  // An unmoved spline can be used as it is only if the box lies within its bounds; an edge that
  // now runs beyond them needs a surface that was fitted further out.
  if (shift_ == 0 && (!isSpline_ || Rectangle(*surface_).Holds(box))) return surface_;
  // A plane or cylinder remains one when it is offset, so nothing has to be fitted.
  if (!isSpline_) return Handle(Geom_OffsetSurface)(new Geom_OffsetSurface(surface_, shift_))->Surface();
  const Breaks u = LinesBetween(1, box.u0, box.u1), v = LinesBetween(2, box.v0, box.v1);
  for (const double at : u.at) {
    for (const double along : v.at) {
      // Tested where the lines cross, before the costly fit, as a folded surface would be of no
      // use.
      if (At({at, along}).IsFolded()) return {};
    }
  }
  const int stepsU = StepsFor(u, v, [&](double at, double line) { return At({at, line}).point; });
  // The roles are swapped: steps along v are tested on lines of constant u.
  const int stepsV = StepsFor(v, u, [&](double at, double line) { return At({line, at}).point; });
  if (std::max(stepsU, stepsV) > kMostSteps) return {};
  return Follow(*this, u.Finer(stepsU), v.Finer(stepsV));
}

}  // namespace zox
