/*
 * Keeps a flat or round face as a few numbers, so that heights, normals and parameters of points
 * come from short formulas, and makes its surface anew at another height. Of comes first: it reads
 * the surface and the way the face looks, and gives nothing for other kinds of surface. SpotOf
 * brings a point down to its distance from the axis and its place along it, on which heights,
 * normals and the parameters on cones rest. Heights count along the face's normal, and sign_ turns
 * them into moves of the surface itself.
 */
#include "zo/offset/PlainSurface.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepTools.hxx>
#include <ElSLib.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Plane.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <TopoDS_Face.hxx>
#include <algorithm>
#include <cmath>
#include <numbers>

namespace zox {
namespace {

constexpr double kTurn = 2 * std::numbers::pi;
// Both the least radius a risen surface may have and the tolerance for making its face.
constexpr double kLeast = 1e-7;

// The kernel loses rings that are nearly whole, and any whose seam lies elsewhere.
constexpr double kAlmostWhole = 0.7 * kTurn;

// The constructor gives right-handed axes. Left-handed ones need their Y reversed again, or u
// would run the other way round.
gp_Ax3 Turned(const gp_Ax3& axes, double by) {
  const gp_Vec x = gp_Vec(axes.XDirection()) * std::cos(by) + gp_Vec(axes.YDirection()) * std::sin(by);
  gp_Ax3 turned(axes.Location(), axes.Direction(), gp_Dir(x));
  if (!axes.Direct()) turned.YReverse();
  return turned;
}

}  // namespace

std::optional<PlainSurface> PlainSurface::Of(const TopoDS_Face& face) {
  const BRepAdaptor_Surface surface(face, false);
  PlainSurface plain;
  plain.type_ = surface.GetType();
  switch (plain.type_) {
    case GeomAbs_Plane:
      plain.axes_ = surface.Plane().Position();
      break;
    case GeomAbs_Cylinder:
      plain.axes_ = surface.Cylinder().Position();
      plain.radius_ = surface.Cylinder().Radius();
      break;
    case GeomAbs_Cone:
      plain.axes_ = surface.Cone().Position();
      plain.radius_ = surface.Cone().RefRadius();
      plain.slope_ = surface.Cone().SemiAngle();
      break;
    case GeomAbs_Sphere:
      plain.axes_ = surface.Sphere().Position();
      // A sphere is treated as a ring whose radius_ is 0, so the default branches of HeightOf and
      // UpAt serve both.
      plain.minor_ = surface.Sphere().Radius();
      break;
    case GeomAbs_Torus:
      plain.axes_ = surface.Torus().Position();
      plain.radius_ = surface.Torus().MajorRadius();
      plain.minor_ = surface.Torus().MinorRadius();
      break;
    default:
      return {};
  }
  // Left-handed axes turn the surface's normal round, and so does a reversed face; both together
  // cancel out and give 1.
  plain.sign_ = (face.Orientation() == TopAbs_REVERSED) == plain.axes_.Direct() ? -1 : 1;
  return plain;
}

PlainSurface::Spot PlainSurface::SpotOf(const gp_Pnt& point) const {
  const gp_Vec off(axes_.Location(), point), axis = axes_.Direction();
  const double up = off.Dot(axis);
  const gp_Vec radial = off - axis * up;
  const double out = radial.Magnitude();
  // On the axis itself no direction leads outwards, so X stands in and callers still get a unit
  // vector.
  return {out > 0 ? radial / out : gp_Vec(axes_.XDirection()), out, up};
}

double PlainSurface::HeightOf(const gp_Pnt& point) const {
  const auto [radial, out, up] = SpotOf(point);
  switch (type_) {
    case GeomAbs_Plane:
      return sign_ * up;
    case GeomAbs_Cylinder:
      // In a hole of radius 5 sign_ is -1, so a point 4 from the axis has height -1 * (4 - 5) = 1:
      // the open side is up.
      return sign_ * (out - radius_);
    case GeomAbs_Cone:
      // Measured square to the slanting side. With radius_ 10 and a slope of 30 degrees, a point
      // 12 out at up 0 has height 2 * 0.866 = 1.73, not 2.
      return sign_ * ((out - radius_) * std::cos(slope_) - up * std::sin(slope_));
    default:
      return sign_ * (std::hypot(out - radius_, up) - minor_);
  }
}

gp_Vec PlainSurface::UpAt(const gp_Pnt& point) const {
  const auto [radial, out, up] = SpotOf(point);
  const gp_Vec axis = axes_.Direction();
  switch (type_) {
    case GeomAbs_Plane:
      return axis * sign_;
    case GeomAbs_Cylinder:
      return radial * sign_;
    case GeomAbs_Cone:
      return (radial * std::cos(slope_) - axis * std::sin(slope_)) * sign_;
    default: {
      const double length = std::hypot(out - radius_, up);
      // In the middle of a sphere or of a ring's tube all directions are equal, and dividing by
      // the length would fail.
      return length > 0 ? (radial * (out - radius_) + axis * up) * (sign_ / length) : radial * sign_;
    }
  }
}

gp_Pnt2d PlainSurface::ParametersOf(const gp_Pnt& point) const {
  double u = 0, v = 0;
  switch (type_) {
    case GeomAbs_Plane:
      ElSLib::PlaneParameters(axes_, point, u, v);
      break;
    case GeomAbs_Cylinder:
      ElSLib::CylinderParameters(axes_, radius_, point, u, v);
      break;
    case GeomAbs_Cone: {  // past the tip the kernel answers from the far side
      const auto [radial, out, up] = SpotOf(point);
      ElSLib::CylinderParameters(axes_, radius_, point, u, v);
      // The place along the slanting side. With radius_ 10 and 30 degrees, 11 out and 1.73 up give
      // 0.5 + 1.5 = 2.
      v = (out - radius_) * std::sin(slope_) + up * std::cos(slope_);
      break;
    }
    case GeomAbs_Sphere:
      ElSLib::SphereParameters(axes_, minor_, point, u, v);
      break;
    default:  // without its thickness a ring that passes its own axis answers from the near side too
      ElSLib::TorusParameters(axes_, radius_, 0, point, u, v);
  }
  return {u, v};
}

gp_Pnt2d PlainSurface::FootOf(const gp_Pnt& point) const {
  gp_Pnt2d foot = ParametersOf(point);
  if (type_ != GeomAbs_Cone) return foot;
  // The radius at v is radius_ + v * sine, and beyond is how far that has fallen below 0. With
  // radius_ 10 and sine 0.5, v = -24 gives 2, and 2 / 0.5 = 4 brings it back to the tip at -20.
  const double sine = std::sin(slope_), beyond = std::max(0.0, -radius_ - foot.Y() * sine);
  foot.SetY(foot.Y() + beyond / sine);
  return foot;
}

std::optional<gp_Pnt> PlainSurface::TipOf(const TopoDS_Face& face, double height) const {
  if (type_ != GeomAbs_Cone) return {};
  const auto tipAt = [&](double rise) {
    // The point on the axis where HeightOf gives the rise. With radius_ 10, 30 degrees and sign_
    // 1, a rise of 1 takes the tip from -17.32 to -19.32.
    const double up = -(radius_ * std::cos(slope_) + sign_ * rise) / std::sin(slope_);
    return axes_.Location().Translated(gp_Vec(axes_.Direction()) * up);
  };
  double u0, u1, v0, v1;
  BRepTools::UVBounds(face, u0, u1, v0, v1);
  const double tip = ParametersOf(tipAt(0)).Y();
  // Only a face with one end of its v range at the tip has a tip to give.
  if (std::min(std::abs(v0 - tip), std::abs(v1 - tip)) > 1e-6) return {};
  return tipAt(height);
}

// A cone's radius differs from place to place, so Risen judges it by its wide end instead.
bool PlainSurface::Vanishes(double height) const {
  switch (type_) {
    case GeomAbs_Cylinder:
      return radius_ + sign_ * height < kLeast;
    case GeomAbs_Sphere:
    case GeomAbs_Torus:
      return minor_ + sign_ * height < kLeast;
    default:
      return false;
  }
}

TopoDS_Face PlainSurface::Risen(double height, const Bnd_Box2d& parameters) const {
  double u0, v0, u1, v1;
  parameters.Get(u0, v0, u1, v1);
  if (Vanishes(height)) return {};
  gp_Ax3 axes = axes_;
  const double rise = sign_ * height;
  if (type_ == GeomAbs_Plane) {
    axes.Translate(gp_Vec(axes.Direction()) * rise);
    return BRepBuilderAPI_MakeFace(new Geom_Plane(axes), u0, u1, v0, v1, kLeast);
  }
  const bool isWhole = u1 - u0 > kAlmostWhole;
  // Starting at u0 keeps the seam out of the face: a range from 5.5 to 7 would cross it at 6.28,
  // but becomes 0 to 1.5.
  if (!isWhole) axes = Turned(axes, u0);
  const double turn = isWhole ? kTurn : u1 - u0;
  Handle(Geom_Surface) surface;
  switch (type_) {
    case GeomAbs_Cylinder:
      surface = new Geom_CylindricalSurface(axes, radius_ + rise);
      break;
    case GeomAbs_Cone: {  // from its wide end, for it stops at its tip
      const double sine = std::sin(slope_), cosine = std::cos(slope_);
      // The narrow end may pass the tip and have no radius to build from. With radius_ 10, 30
      // degrees, v from 0 to 4 and a rise of -12 it would have -0.39, while the wide end has 1.61.
      const double wide = sine > 0 ? v1 : v0, radius = radius_ + rise * cosine + wide * sine;
      if (radius < kLeast) return {};
      axes.Translate(gp_Vec(axes.Direction()) * (wide * cosine - rise * sine));
      surface = new Geom_ConicalSurface(axes, slope_, radius);
      // Now v counts from the wide end and is cut off at the tip: in that example -4 becomes
      // -3.22.
      v0 = std::max(v0 - wide, sine > 0 ? -radius / sine : -1e100);
      v1 = std::min(v1 - wide, sine < 0 ? -radius / sine : 1e100);
      break;
    }
    case GeomAbs_Sphere:
      surface = new Geom_SphericalSurface(axes, minor_ + rise);
      // The box may reach past the poles, where a sphere ends.
      v0 = std::max(v0, -kTurn / 4), v1 = std::min(v1, kTurn / 4);
      break;
    default:
      surface = new Geom_ToroidalSurface(axes, radius_, minor_ + rise);
      // A tube that is nearly whole is closed, like a nearly whole turn in u.
      if (v1 - v0 > kAlmostWhole) v0 = 0, v1 = kTurn;
  }
  return BRepBuilderAPI_MakeFace(surface, 0, turn, v0, v1, kLeast);
}

}  // namespace zox
