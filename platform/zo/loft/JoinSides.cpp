/*
 * Walks the sides in order and merges each into the last one kept if tangents and normals agree
 * along their common border. SpeedOver tests this and returns the ratio of their speeds; Joined
 * stretches the second surface by that ratio and puts the poles together. The knots along the
 * border are taken from the first surface alone, so both must have the same ones. The last side is
 * not compared with the first again, so a ring keeps that border.
 */
#include "zo/loft/JoinSides.h"

#include <algorithm>

#include "zo/body/Reach.h"

namespace zox {
namespace {

using Surface = Handle(Geom_BSplineSurface);

constexpr double kExact = 1e-9;

struct Range {
  explicit Range(const Surface& surface) { surface->Bounds(from, to, start, end); }
  double from, to, start, end;
};

// How much faster the second surface sets out from the common border than the first one arrives there; 0 when they have
// a kink between them.
double SpeedOver(const Surface& before, const Surface& after) {
  const Range range(before), next(after);
  double ratio = 0;
  for (const double share : {0.0, 0.15, 0.35, 0.5, 0.65, 0.85, 1.0}) {
    const double place = range.start + share * (range.end - range.start);
    gp_Pnt point;
    gp_Vec arrives, setsOut, along;
    before->D1(range.to, place, point, arrives, along);
    after->D1(next.from, place, point, setsOut, along);
    // A border that shrinks to a point has no direction there and decides nothing. If that holds
    // for all samples, the ratio stays 0 and the sides remain apart.
    if (arrives.Magnitude() < kExact || setsOut.Magnitude() < kExact) continue;  // at a point
    const gp_Vec normal = arrives.Crossed(along), normalAfter = setsOut.Crossed(along);
    if (arrives.Angle(setsOut) > kSmoothCurves || normal.Angle(normalAfter) > kSmoothCurves) return 0;
    ratio = setsOut.Magnitude() / arrives.Magnitude();
  }
  return ratio;
}

// Makes one surface of two. Their poles on the common border are the same.
Surface Joined(const Surface& before, const Surface& after, double speed) {
  const int degree = std::max(before->UDegree(), after->UDegree());
  // This changes the surfaces that the handles share, not copies.
  before->IncreaseDegree(degree, before->VDegree());
  after->IncreaseDegree(degree, after->VDegree());
  const int first = before->NbUPoles(), count = first + after->NbUPoles() - 1, length = before->NbVPoles();
  TColgp_Array2OfPnt poles(1, count, 1, length);
  TColStd_Array2OfReal weights(1, count, 1, length);
  for (int u = 1; u <= count; ++u) {
    const Surface& from = u <= first ? before : after;
    // The common row of poles is taken once: 4 and 4 poles give 7, and u = 5 reads pole 2 of the
    // second.
    const int at = u <= first ? u : u - first + 1;
    for (int v = 1; v <= length; ++v) poles(u, v) = from->Pole(at, v), weights(u, v) = from->Weight(at, v);
  }
  const int border = before->NbUKnots(), knotCount = border + after->NbUKnots() - 1;
  TColStd_Array1OfReal knots(1, knotCount), along(1, before->NbVKnots());
  TColStd_Array1OfInteger times(1, knotCount), timesAlong(1, before->NbVKnots());
  // Arriving with speed 2 and setting out with 6 gives a ratio of 3; knots three times as far
  // apart bring the 6 down to 2.
  const double shift = before->UKnot(border) - after->UKnot(1) * speed;
  for (int i = 1; i <= knotCount; ++i) {
    const int next = i - border + 1;
    knots(i) = i <= border ? before->UKnot(i) : shift + speed * after->UKnot(next);
    times(i) = i == border ? degree : i < border ? before->UMultiplicity(i) : after->UMultiplicity(next);
  }
  before->VKnots(along);
  before->VMultiplicities(timesAlong);
  const Surface joined =
      new Geom_BSplineSurface(poles, weights, knots, along, times, timesAlong, degree, before->VDegree());
  // Multiplicity equal to the degree only keeps the surface connected at the border; one less
  // makes it continuous in the first derivative.
  joined->RemoveUKnot(border, degree - 1, 1e-7);  // it is as smooth as it looks
  return joined;
}

}  // namespace

void JoinSmoothSides(std::vector<LoftSide>& sides) {
  std::vector<LoftSide> joined;
  for (const LoftSide& side : sides) {
    const double speed = joined.empty() ? 0 : SpeedOver(joined.back().spline, side.spline);
    if (speed == 0) {
      joined.push_back(side);
      continue;
    }
    LoftSide& last = joined.back();
    const double border = last.corners.back();
    last.spline = Joined(last.spline, side.spline, speed);
    last.simple = {};
    for (std::size_t i = 1; i < side.corners.size(); ++i) {
      // Corners follow the stretched knots: after a border at 1, corners 0 and 1 with speed 3 add
      // one at 4.
      last.corners.push_back(border + speed * (side.corners[i] - side.corners.front()));
    }
  }
  sides = std::move(joined);
}

}  // namespace zox
