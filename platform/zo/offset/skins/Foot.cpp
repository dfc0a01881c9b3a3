/*
 * Finds points on moved surfaces by Newton steps. A Foot steps towards a point within its tangent
 * plane; MeetAt alternates between intersecting these planes and stepping all feet to the result,
 * and Meet repeats that for growing shares of the way when one go fails.
 */
#include "zo/offset/skins/Foot.h"

#include <algorithm>
#include <cmath>
#include <gp_Mat.hxx>
#include <vector>

namespace zox {

void Foot::StepTo(const gp_Pnt& point, double share) {
  const gp_Vec way(place.point, point);
  const double uu = place.u.Dot(place.u), uv = place.u.Dot(place.v), vv = place.v.Dot(place.v);
  // Least squares in the tangent plane; what stands off it is ignored. With u = (2, 0, 0), v = (0,
  // 1, 0) and way = (4, 3, 5), the step is (8 / 4, 12 / 4) = (2, 3).
  const double u = way.Dot(place.u), v = way.Dot(place.v), size = uu * vv - uv * uv;
  constexpr double kPole = 1e-12;  // from there, one of the ways leads nowhere
  at.ChangeCoord() += uu < kPole * vv   ? gp_XY(0, v / vv)
                      : vv < kPole * uu ? gp_XY(u / uu, 0)
                                        : gp_XY(u * vv - v * uv, v * uu - u * uv) / size;
  place = surface->At(at, share);
}

// Beside a crease, at which a moved surface tears, it may step to and fro.
bool Foot::IsBelow(const gp_Pnt& point, double precision) {
  // The start counts as well, so the foot never ends farther from the point than it began.
  Foot nearest = *this;
  for (int step = 0; step < 8; ++step) {
    StepTo(point);
    if (place.point.Distance(point) < nearest.place.point.Distance(point)) nearest = *this;
  }
  *this = nearest;
  return place.point.Distance(point) < precision;
}

// In each step, each of them counts as its
// tangent plane.
bool MeetAt(double share, std::span<Foot> feet, const gp_Pln* across, gp_Pnt& point) {
  // The stored places may belong to another share.
  for (Foot& foot : feet) foot.place = foot.surface->At(foot.at, share);
  for (int step = 0; step < 20; ++step) {
    gp_Mat normals;
    gp_XYZ heights;
    const auto add = [&](int row, const gp_Vec& normal, const gp_Pnt& on) {
      normals.SetRow(row, normal.XYZ());
      heights.SetCoord(row, normal.XYZ().Dot(on.XYZ()));
    };
    for (std::size_t i = 0; i < feet.size(); ++i) add(static_cast<int>(i) + 1, feet[i].Normal(), feet[i].place.point);
    // The plane takes the third row, so it goes with exactly two feet; without it there must be
    // three.
    if (across) add(3, across->Axis().Direction(), across->Location());
    // The normals have length 1, so this nears 0 as they come to lie in one plane and no single
    // point is left.
    if (!(std::abs(normals.Determinant()) > 1e-9)) return false;
    point = gp_Pnt(heights.Multiplied(normals.Inverted()));
    double off = 0;
    for (Foot& foot : feet) {
      foot.StepTo(point, share);
      off = std::max(off, foot.place.point.Distance(point));
    }
    if (off < 1e-9) return true;
    if (!(off < 1e3)) return false;
  }
  return false;
}

// Surfaces that go far are followed on their way.
bool Meet(std::span<Foot> feet, const gp_Pln* across, gp_Pnt& point) {
  const std::vector<Foot> start(feet.begin(), feet.end());
  for (const int steps : {1, 8}) {
    // A failed try has moved the feet, so the next one starts afresh. Within a try, each eighth
    // goes on from where the last one ended.
    std::ranges::copy(start, feet.begin());
    int step = 0;
    while (step < steps && MeetAt(static_cast<double>(step + 1) / steps, feet, across, point)) ++step;
    if (step == steps) return true;
  }
  return false;
}

}  // namespace zox
