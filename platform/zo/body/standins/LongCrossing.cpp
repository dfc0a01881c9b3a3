#include <GeomInt_IntSS.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <IntPatch_ArcFunction.hxx>
#include <algorithm>
#include <cmath>

#include "zo/body/standins/KernelsOwn.h"

// Where two cones meet that open alike, the seam of one may never come nearer to the other, nor go away from it. The
// kernel follows it to the end of the world, which takes a minute. The functions below stand in for the kernel's own,
// since the dynamic linker finds them first: when that has begun, the cones get an end.
namespace {

constexpr long kMostPoints = 100'000;  // usually there are less than two thousand

struct TooFar {};
thread_local long* pointsLeft = nullptr;  // null where nobody waits for TooFar

// The side of a cone on which its radius is, as far as it is wide there from its tip, and as much again
Handle(Geom_Surface) WithEnd(const Handle(Geom_Surface) & surface) {
  const auto cone = Handle(Geom_ConicalSurface)::DownCast(surface);
  if (cone.IsNull()) return surface;
  const double tip = -cone->RefRadius() / std::sin(cone->SemiAngle());
  return new Geom_RectangularTrimmedSurface(cone, std::min(0.999 * tip, -tip), std::max(0.999 * tip, -tip), false);
}

}  // namespace

Standard_Boolean IntPatch_ArcFunction::Value(const Standard_Real at, Standard_Real& distance) {
  const auto own =
      zox::KernelsOwn<"_ZN20IntPatch_ArcFunction5ValueEdRd", bool(IntPatch_ArcFunction*, double, double&)>::Get();
  if (pointsLeft && --*pointsLeft < 0) throw TooFar();
  return own(this, at, distance);
}

void GeomInt_IntSS::Perform(const Handle(Geom_Surface) & first, const Handle(Geom_Surface) & second,
                            const Standard_Real tolerance, const Standard_Boolean fits,
                            const Standard_Boolean fitsOnFirst, const Standard_Boolean fitsOnSecond) {
  const auto own = zox::KernelsOwn<"_ZN13GeomInt_IntSS7PerformERKN11opencascade6handleI12Geom_SurfaceEES5_dbbb",
                                   void(GeomInt_IntSS*, const Handle(Geom_Surface)&, const Handle(Geom_Surface)&,
                                        double, bool, bool, bool)>::Get();
  long left = kMostPoints;
  pointsLeft = &left;
  try {
    own(this, first, second, tolerance, fits, fitsOnFirst, fitsOnSecond);
    pointsLeft = nullptr;
  } catch (const TooFar&) {
    pointsLeft = nullptr;
    own(this, WithEnd(first), WithEnd(second), tolerance, fits, fitsOnFirst, fitsOnSecond);
  } catch (...) {
    pointsLeft = nullptr;
    throw;
  }
}
