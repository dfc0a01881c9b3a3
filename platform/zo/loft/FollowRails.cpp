#include "zo/loft/FollowRails.h"

#include <algorithm>
#include <cmath>

#include "zo/loft/Loft.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\loft\\FollowRails"};
constexpr int kSteps = 12;          // in a span between two sections
constexpr double kMostKink = 1e-3;  // where a rail leaves the way on which the sides have to set out

double SpeedAt(const RowSpline& curve, double x) {
  return SlopeOf(curve.At(x).data(), curve.At(x, 1).data()).Magnitude();
}
double LengthOf(const RowSpline& curve) {
  constexpr int kParts = 32;
  double sum = 0;
  for (int i = 0; i < kParts; ++i) sum += SpeedAt(curve, (i + 0.5) / kParts) / kParts;
  return sum;
}

// The shares of two rails in a band: each pole goes with the second one by its share, and by the rest with the first.
struct Lead {
  std::size_t first = 0, second = 0;
  std::vector<double> shares;
};

// The shares for a band that reaches over this part of the way from rail to rail. They stand still at both rails, and
// go on evenly over a corner where the section is smooth.
std::vector<double> SharesOf(const Band& band, std::size_t section, double from, double to, double way) {
  const Row& row = band.rows[section];
  const RowSpline curve = band.CurveOf(row);
  const auto shareAt = [&](double at) {
    const double x = from + at * (to - from);
    return x * x * (3 - 2 * x);
  };
  const auto slope = [&](double x, double speed) { return 6 * x * (1 - x) * speed / way; };
  return band.Shares(row, shareAt, {slope(from, SpeedAt(curve, 0)), slope(to, SpeedAt(curve, 1))});
}

std::vector<Lead> LeadsOf(const std::vector<Rail>& rails, const Unled& unled, const std::vector<Band>& bands) {
  std::vector<double> corners{0};
  for (const Band& band : bands) corners.push_back(corners.back() + LengthOf(band.CurveOf(band.rows[unled.known])));
  const double round = corners.back();
  std::vector<Lead> leads;
  for (std::size_t k = 0; k < bands.size(); ++k) {
    const auto after = std::ranges::find_if(rails, [k](const Rail& rail) { return rail.corner > k; });
    const auto next = static_cast<std::size_t>(after - rails.begin());
    Lead& lead = leads.emplace_back();
    lead.first = next ? next - 1 : rails.size() - 1;
    lead.second = next % rails.size();
    const bool isOutside = !unled.isRing && (next == 0 || next == rails.size());
    if (isOutside) {
      lead.first = lead.second = next ? next - 1 : 0;
      lead.shares.assign(bands[k].Poles(), 0);
      continue;
    }
    const double start = corners[rails[lead.first].corner] - (next ? 0 : round);
    const double end = corners[rails[lead.second].corner] + (next == rails.size() ? round : 0);
    const double way = end - start;
    lead.shares = SharesOf(bands[k], unled.known, (corners[k] - start) / way, (corners[k + 1] - start) / way, way);
  }
  return leads;
}

// The way that a rail asks for at a place: how far the corner that it leads has to go, or a derivative of that
gp_Vec OffsetAt(const Rail& rail, const std::vector<Band>& bands, double place, int derivative) {
  constexpr double kStep = 1e-4;
  const bool isLast = rail.corner == bands.size();
  const Band& band = isLast ? bands.back() : bands[rail.corner];
  const std::size_t pole = isLast ? 4 * (band.Poles() - 1) : 0;
  const Row row = band.along.At(place);
  if (derivative == 0) return {PointOf(&row[pole]), rail.way.At(place)};
  if (derivative == 1) return rail.way.SlopeAt(place) - SlopeOf(&row[pole], &band.along.At(place, 1)[pole]);
  const double step = place < band.along.End() ? kStep : -kStep;
  const gp_Vec here = OffsetAt(rail, bands, place, 1), next = OffsetAt(rail, bands, place + step, 1);
  return (next * 4 - here * 3 - OffsetAt(rail, bands, place + 2 * step, 1)) / (2 * step);
}

// The poles, or a derivative of them, moved by what the rails ask for
Row Moved(const Band& band, const Lead& lead, const std::vector<gp_Vec>& offsets, double place, int derivative) {
  Row moved = band.along.At(place, derivative);
  const Row row = band.along.At(place);
  for (std::size_t pole = 0; pole < band.Poles(); ++pole) {
    const double share = lead.shares[pole];
    const gp_Vec by = (offsets[lead.first] * (1 - share) + offsets[lead.second] * share) * row[4 * pole + 3];
    moved[4 * pole] += by.X(), moved[4 * pole + 1] += by.Y(), moved[4 * pole + 2] += by.Z();
  }
  return moved;
}

// Whether a rail leaves the way on which the sides should set out. Rails win over that, but not by much: there would be
// a kink.
bool LeavesWay(const Rail& rail, const Unled& unled, const std::vector<Band>& bands, double place) {
  const std::size_t count = bands.size();
  const auto kinks = [&](const Band& band, double x) {
    const RowSpline curve = band.CurveOf(band.along.At(place)), slopes = band.CurveOf(band.along.At(place, 1));
    const Row at = curve.At(x);
    const gp_Vec along = SlopeOf(at.data(), curve.At(x, 1).data()), way = SlopeOf(at.data(), slopes.At(x).data());
    const gp_Vec led = rail.way.SlopeAt(place), normal = along.Crossed(way);
    return std::abs(led.Dot(normal)) > kMostKink * led.Magnitude() * normal.Magnitude();
  };
  return ((unled.isRing || rail.corner < count) && kinks(bands[rail.corner % count], 0)) ||
         ((unled.isRing || rail.corner > 0) && kinks(bands[(rail.corner + count - 1) % count], 1));
}

}  // namespace

HWxResult FollowRails(const std::vector<Rail>& rails, const Unled& unled, std::vector<Band>& bands) {
  const std::array<double, 2> ends = {unled.places.front(), unled.places.back()};
  for (const Rail& rail : rails) {
    for (const std::size_t end : {0, 1}) {
      if (unled.isHeld[end] && LeavesWay(rail, unled, bands, ends[end])) return Fail(E_LoftRails, 139);
    }
  }
  const std::vector<double> places = WithSteps(unled.places, kSteps);
  const std::vector<Lead> leads = LeadsOf(rails, unled, bands);
  const auto offsetsAt = [&](double place, int derivative) {
    std::vector<gp_Vec> offsets;
    for (const Rail& rail : rails) offsets.push_back(OffsetAt(rail, bands, place, derivative));
    return offsets;
  };
  std::vector<std::vector<Row>> rows(bands.size());
  for (const double place : places) {
    const std::vector<gp_Vec> offsets = offsetsAt(place, 0);
    for (std::size_t k = 0; k < bands.size(); ++k) rows[k].push_back(Moved(bands[k], leads[k], offsets, place, 0));
  }
  std::vector<std::array<std::vector<Row>, 2>> slopes(bands.size());
  for (int derivative = 1; derivative <= std::max(1, bands.front().along.degree / 2); ++derivative) {
    for (const std::size_t end : {0, 1}) {
      const std::vector<gp_Vec> offsets = offsetsAt(ends[end], derivative);
      for (std::size_t k = 0; k < bands.size(); ++k) {
        slopes[k][end].push_back(Moved(bands[k], leads[k], offsets, ends[end], derivative));
      }
    }
  }
  for (std::size_t k = 0; k < bands.size(); ++k) {
    bands[k].along = unled.isClosed ? RoundThrough(places, rows[k]) : Through(places, rows[k], slopes[k]);
  }
  return {};
}

}  // namespace zox
