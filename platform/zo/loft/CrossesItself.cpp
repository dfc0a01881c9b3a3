#include "zo/loft/CrossesItself.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <gp_Ax2.hxx>
#include <gp_XY.hxx>

#include "zo/Triangles.h"

namespace zox {
namespace {

constexpr int kPlaces = 12, kPoints = 8;  // in a span, and on a band
constexpr double kNone = 1e-6, kWithin = 1e-3;

// Round the sides at one place
struct Round {
  std::vector<gp_Pnt> points;
  std::vector<gp_Vec> ways;  // along the loft
  gp_Pnt centre;
  gp_Vec normal;  // as long as twice the area

  Round(const std::vector<Band>& bands, double place, int pointsOnBand, bool isRing) {
    for (const Band& band : bands) {
      const RowSpline curve = band.CurveOf(band.along.At(place)), slope = band.CurveOf(band.along.At(place, 1));
      const bool isLast = &band == &bands.back();
      for (int i = 0; i < pointsOnBand + (isLast && !isRing); ++i) {
        const double x = static_cast<double>(i) / pointsOnBand;
        const Row at = curve.At(x);
        points.push_back(PointOf(at.data()));
        ways.push_back(SlopeOf(at.data(), slope.At(x).data()));
      }
    }
    gp_XYZ sum;
    for (const gp_Pnt& point : points) sum += point.XYZ();
    centre = gp_Pnt(sum / static_cast<double>(points.size()));
    for (std::size_t i = 0; i < points.size(); ++i) {
      normal += gp_Vec(centre, points[i]).Crossed(gp_Vec(centre, points[(i + 1) % points.size()]));
    }
  }

  std::vector<gp_XY> Flat() const {
    const gp_Ax2 plane(centre, normal);
    const gp_Vec x(plane.XDirection()), y(plane.YDirection());
    std::vector<gp_XY> flat;
    for (const gp_Pnt& point : points) flat.emplace_back(gp_Vec(centre, point).Dot(x), gp_Vec(centre, point).Dot(y));
    return flat;
  }
  bool CrossesItself() const {
    const std::vector<gp_XY> flat = Flat();
    const std::size_t count = flat.size();
    const auto liesBetween = [&](std::size_t i, std::size_t j) {  // the ends of one part, on both sides of the other
      const gp_XY &from = flat[i], way = flat[(i + 1) % count] - from;
      return way.Crossed(flat[j] - from) * way.Crossed(flat[(j + 1) % count] - from) < 0;
    };
    for (std::size_t i = 0; i < count; ++i) {
      for (std::size_t j = i + 2; j < count; ++j) {
        if ((j + 1) % count != i && liesBetween(i, j) && liesBetween(j, i)) return true;
      }
    }
    return false;
  }
};

// A quick look: the sides run back, the outline crosses itself, or what lies between two sections goes beyond them.
bool MayCross(const std::vector<Band>& bands, const std::vector<double>& places, bool isRing) {
  for (std::size_t span = 0; span + 1 < places.size(); ++span) {
    const auto roundAt = [&](double share) {
      return Round(bands, places[span] + (places[span + 1] - places[span]) * share, kPoints, isRing);
    };
    const Round start = roundAt(0), end = roundAt(1);
    const auto liesOutside = [&](const gp_Pnt& point) {
      return gp_Vec(start.centre, point).Dot(start.normal) < -kNone ||
             gp_Vec(end.centre, point).Dot(end.normal) > kNone;
    };
    for (int i = 0; i <= kPlaces; ++i) {
      const Round here = roundAt(static_cast<double>(i) / kPlaces);
      if (isRing && here.normal.Magnitude() < kNone) continue;  // a point
      const gp_Vec along = isRing ? here.normal : gp_Vec(start.centre, end.centre);
      const auto runsBack = [&](const gp_Vec& way) { return way.Dot(along) <= 0; };
      if (std::ranges::any_of(here.ways, runsBack)) return true;
      if (isRing && (here.CrossesItself() || std::ranges::any_of(here.points, liesOutside))) return true;
    }
  }
  return false;
}

// The sides as triangles
class Net {
 public:
  Net(const std::vector<Band>& bands, const std::vector<double>& places, bool isRing) {
    for (std::size_t span = 0; span + 1 < places.size(); ++span) {
      const double step = (places[span + 1] - places[span]) / kPlaces;
      for (int i = 0; i < kPlaces; ++i) rounds_.emplace_back(bands, places[span] + i * step, 2 * kPoints, isRing);
    }
    rounds_.emplace_back(bands, places.back(), 2 * kPoints, isRing);
    for (std::size_t row = 0; row + 1 < rounds_.size(); ++row) {
      for (std::size_t i = 0; i < Width() - !isRing; ++i) {
        const std::size_t next = (i + 1) % Width();
        triangles_.Add({At(row, i), At(row, next), At(row + 1, next)});
        triangles_.Add({At(row, i), At(row + 1, next), At(row + 1, i)});
      }
    }
  }

  bool CrossesItself() { return triangles_.CrossEachOther(); }

  // Whether the sides, or the area at the other end, run through the area of the first or the last section.
  bool CrossesEnd(bool isLast) const {
    const Round& end = isLast ? rounds_.back() : rounds_.front();
    if (end.normal.Magnitude() < kNone) return false;
    const std::vector<gp_XY> border = end.Flat();
    const gp_Ax2 plane(end.centre, end.normal);
    const auto passes = [&](const gp_Pnt& one, const gp_Pnt& other) {
      const gp_Vec from(end.centre, one), to(end.centre, other);
      const double before = from.Dot(plane.Direction()), after = to.Dot(plane.Direction());
      if (before * after >= 0) return false;
      const gp_Vec at = from + (to - from) * (before / (before - after));
      return IsWithin(border, {at.Dot(plane.XDirection()), at.Dot(plane.YDirection())});
    };
    for (std::size_t row = 1; row + 2 < rounds_.size(); ++row) {
      for (std::size_t i = 0; i < Width(); ++i) {
        if (passes(At(row, i), At(row + 1, i))) return true;
      }
    }
    const Round& other = isLast ? rounds_.front() : rounds_.back();
    const auto within = [&](std::size_t i) {  // for the borders may meet
      const gp_Pnt& point = other.points[i % Width()];
      return point.Translated(gp_Vec(point, other.centre) * kWithin);
    };
    for (std::size_t i = 0; i < Width(); ++i) {
      if (passes(within(i), within(i + 1))) return true;
    }
    return false;
  }

 private:
  std::size_t Width() const { return rounds_.front().points.size(); }
  const gp_Pnt& At(std::size_t row, std::size_t column) const { return rounds_[row].points[column]; }
  static bool IsWithin(const std::vector<gp_XY>& border, const gp_XY& point) {
    bool isWithin = false;
    for (std::size_t i = 0; i < border.size(); ++i) {
      const gp_XY &a = border[i], &b = border[(i + 1) % border.size()];
      const bool isPassed = (a.Y() > point.Y()) != (b.Y() > point.Y());
      if (isPassed && point.X() < a.X() + (point.Y() - a.Y()) / (b.Y() - a.Y()) * (b.X() - a.X())) isWithin = !isWithin;
    }
    return isWithin;
  }

  std::vector<Round> rounds_;
  Triangles triangles_;
};

}  // namespace

bool CrossesItself(const std::vector<Band>& bands, const std::vector<double>& places, bool isRing, bool hasCaps) {
  if (!MayCross(bands, places, isRing)) return false;
  Net net(bands, places, isRing);
  return net.CrossesItself() || (hasCaps && (net.CrossesEnd(false) || net.CrossesEnd(true)));
}

}  // namespace zox
