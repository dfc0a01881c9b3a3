/*
 * Recognises when a side of a loft, given as a spline, is part of a cylinder, cone or torus, and
 * tells which part. The candidate surface is built from the end sections alone, so at first it is
 * only a guess. OnSurface then compares it with points of the spline, and only if they agree
 * follows the spline's edges to read off the range of both parameters. An empty result means that
 * the side stays a spline.
 */
#include "zo/loft/SimpleSide.h"

#include <Geom_Circle.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Line.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <array>
#include <cmath>
#include <functional>
#include <numbers>

namespace zox {
namespace {

constexpr double kNear = 1e-5, kExact = 1e-9;

// Of the other end only the centre and the radius are used; whether its arc is parallel shows in
// OnSurface::Lies. The height has a sign along the arc's axis, and the angle follows it: from
// radius 3 to a point at height 4 it is atan(-3/4), about -36.9°, so the cone narrows that way.
Handle(Geom_Surface) ConeBetween(const gp_Circ& arc, const gp_Pnt& centre, double radius) {
  const gp_Vec way(arc.Location(), centre);
  const double height = way.Dot(arc.Axis().Direction());
  // Without height the division below would break down. The way is longer than its height only if
  // the centre is off the axis.
  if (std::abs(height) < kNear || way.Magnitude() - std::abs(height) > kExact) return {};
  if (std::abs(radius - arc.Radius()) < kExact) return new Geom_CylindricalSurface(arc.Position(), arc.Radius());
  return new Geom_ConicalSurface(arc.Position(), std::atan((radius - arc.Radius()) / height), arc.Radius());
}

// The surface that an arc or a line of a section sweeps over when it turns about the axis of a bend
Handle(Geom_Surface) TurnedAbout(const gp_Ax1& axis, const Handle(Geom_Curve) & curve) {
  const Handle(Geom_Circle) arc = Handle(Geom_Circle)::DownCast(curve);
  const Handle(Geom_Line) line = Handle(Geom_Line)::DownCast(curve);
  // A line sweeps a cylinder only when it is parallel to the axis.
  if (arc.IsNull() && (line.IsNull() || !line->Lin().Direction().IsParallel(axis.Direction(), kExact))) return {};
  const gp_Pnt centre = arc.IsNull() ? line->Lin().Location() : arc->Circ().Location();
  const gp_Pnt foot =
      axis.Location().Translated(gp_Vec(axis.Direction()) * gp_Vec(axis.Location(), centre).Dot(axis.Direction()));
  const double radius = foot.Distance(centre);
  // An arc that reaches the axis would give a torus that cuts through itself.
  if (radius < kNear || (!arc.IsNull() && arc->Radius() > radius - kNear)) return {};
  // The X direction points to the section, so the turn starts near angle 0.
  const gp_Ax3 axes(foot, axis.Direction(), gp_Vec(foot, centre));
  if (arc.IsNull()) return new Geom_CylindricalSurface(axes, radius);
  return new Geom_ToroidalSurface(axes, radius, arc->Radius());
}

// A side in the parameters of a surface on which it lies. One of them goes round the section, the other along the loft.
class OnSurface {
 public:
  OnSurface(const Handle(Geom_Surface) & surface, const Handle(Geom_BSplineSurface) & spline)
      : surface_(surface), spline_(spline), finder_(new ShapeAnalysis_Surface(surface)) {
    spline->Bounds(round_[0], round_[1], along_[0], along_[1]);
  }

  bool Lies() const {
    for (const double x : {0.1, 0.5, 0.8}) {
      for (const double y : {0.0, 0.3, 0.5, 0.9}) {
        const gp_Pnt point = PointAt(x, y);
        const gp_Pnt2d at = finder_->ValueOfUV(point, kExact);
        // The first section is held to a tighter limit than the places further along the loft.
        if (surface_->Value(at.X(), at.Y()).Distance(point) > (y > 0 ? kNear : 1e-7)) return false;
      }
    }
    return true;
  }

  // The range of a parameter over the side, also when it goes all the way round: it is followed at equal steps.
  struct Range {
    double from, to;
  };
  Range Follow(int parameter, const std::function<gp_Pnt(double)>& pointAt) const {
    constexpr int kSteps = 8;
    const auto valueAt = [&](double share) { return finder_->ValueOfUV(pointAt(share), kExact).Coord(parameter); };
    const bool isAngle = parameter == 1 ? surface_->IsUPeriodic() : surface_->IsVPeriodic();
    Range range{valueAt(0), 0};
    double last = range.to = range.from;
    for (int i = 1; i <= kSteps; ++i) {
      const double next = valueAt(static_cast<double>(i) / kSteps);
      // An angle can jump by a whole turn between two steps. The remainder takes the short way:
      // from 6.0 to 0.2 it adds 0.48, not -5.8. This holds while one step turns by less than half
      // a circle, and lets the range end beyond 2π or below its start.
      range.to += isAngle ? std::remainder(next - last, 2 * std::numbers::pi) : next - last;
      last = next;
    }
    return range;
  }
  Range Round(int parameter, double y) const {
    return Follow(parameter, [&](double share) { return PointAt(share, y); });
  }
  Range Along(int parameter) const {
    return Follow(parameter, [&](double share) { return PointAt(0, share); });
  }

 private:
  gp_Pnt PointAt(double x, double y) const {
    return spline_->Value(round_[0] + x * (round_[1] - round_[0]), along_[0] + y * (along_[1] - along_[0]));
  }

  Handle(Geom_Surface) surface_;
  Handle(Geom_BSplineSurface) spline_;
  Handle(ShapeAnalysis_Surface) finder_;
  std::array<double, 2> round_, along_;
};

}  // namespace

LoftSide::Simple FindSimple(const Lofting& lofting, std::size_t side, const Handle(Geom_BSplineSurface) & spline) {
  const Lofting::Section &first = lofting.Sections().front(), &last = lofting.Sections().back();
  const auto find = [&](const Handle(Geom_Surface) & surface, bool isSwapped) -> LoftSide::Simple {
    if (surface.IsNull()) return {};
    const OnSurface on(surface, spline);
    if (!on.Lies()) return {};
    // Where the loft starts in a point, the angle round it is undefined, so the range is taken at
    // the last section.
    const OnSurface::Range round = on.Round(isSwapped ? 2 : 1, first.outline ? 0 : 1),
                           along = on.Along(isSwapped ? 1 : 2);
    return {surface, {round.from, along.from}, {round.to, along.to}, isSwapped};
  };
  const auto curveOf = [&](const Lofting::Section& section) {
    return section.outline ? section.outline->Stretches()[side].curve : Handle(Geom_Curve)();
  };
  const std::optional<gp_Circ> bend = lofting.Bend();
  // The first parameter of a surface turned about the bend is the angle along the loft, and the
  // second goes round the section; hence swapped.
  if (bend) return find(TurnedAbout(bend->Axis(), curveOf(first)), true);
  const Handle(Geom_Circle) from = Handle(Geom_Circle)::DownCast(curveOf(first)),
                            to = Handle(Geom_Circle)::DownCast(curveOf(last));
  if (!from.IsNull() && !to.IsNull())
    return find(ConeBetween(from->Circ(), to->Circ().Location(), to->Radius()), false);
  if (!from.IsNull() && !last.outline) return find(ConeBetween(from->Circ(), last.point, 0), false);
  // The cone starts from the last arc here, but the range is still followed from the first section
  // on.
  if (!to.IsNull() && !first.outline) return find(ConeBetween(to->Circ(), first.point, 0), false);
  return {};
}

}  // namespace zox
