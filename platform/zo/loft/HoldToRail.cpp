/*
 * Bends one border of a band until its curves leave the rail in the tangent plane of a
 * neighbouring face, or with the curvature of that face. The band is sampled between the sections,
 * each sample gets a correction along the face normal, and a new spline through the sums replaces
 * band.along. At the sections the mismatch is only measured, not corrected. Every failure returns
 * before the band is written.
 */
#include "zo/loft/HoldToRail.h"

#include <algorithm>
#include <cmath>

#include "zo/body/Kernel.h"
#include "zo/loft/Neighbour.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\loft\\HoldToRail"};
constexpr int kSteps = 12;  // in a span between two sections
constexpr double kMostKink = 1e-3, kMostBend = 1e-2;

// The changing weight of a rational curve adds 2w'/w times the slope to its second derivative,
// which is taken off here.
gp_Vec BendOf(const Row& at, const Row& slope, const Row& bend) {
  return SlopeOf(at.data(), bend.data()) - SlopeOf(at.data(), slope.data()) * (2 * slope[3] / at[3]);
}

}  // namespace

HWxResult HoldToRail(const HeldBorder& held, Band& band) {
  const auto& [condition, places, isLast, bends] = held;
  std::vector<Neighbour> neighbours;
  for (const auto& [body, face] : condition.faces) {
    if (!body || face >= body->Faces().size()) return Fail(E_LoftCondition, 26);
    neighbours.emplace_back(body->Kernel().faces[face]);
  }
  const double border = isLast ? 1 : 0;
  bool isBesideFace = true, isBent = false;
  // By how much the side has to turn to the face at a place: less and less towards its other border
  const auto turnAt = [&](double place) {
    const Row row = band.along.At(place);
    const RowSpline curve = band.CurveOf(row);
    const Row at = curve.At(border);
    const gp_Pnt point = PointOf(at.data());
    const gp_Vec rail = SlopeOf(at.data(), band.CurveOf(band.along.At(place, 1)).At(border).data()).Normalized();
    gp_Vec out;
    const auto passes = [&](const Neighbour& face) { return face.FindWayOut(point, rail, out); };
    const auto face = std::ranges::find_if(neighbours, passes);
    Row turn(row.size());
    // Stays false once a place has no face beside it: later calls return zero turns, and the
    // failure is reported after the sampling.
    isBesideFace = isBesideFace && face != neighbours.end();
    if (!isBesideFace) return turn;
    const Row slope = curve.At(border, 1);
    const gp_Vec way = SlopeOf(at.data(), slope.data()), normal = face->NormalAt(point);
    // Only the part along the normal counts. With a way of length 20, a section may be off by
    // 0.02.
    double off = way.Dot(normal), most = kMostKink * way.Magnitude();
    if (bends) {
      const double wanted = face->BendAlong(point, way);
      off = BendOf(at, slope, curve.At(border, 2)).Dot(normal) - wanted;
      most += kMostBend * std::abs(wanted);
    }
    const bool isSection = std::ranges::binary_search(places, place);
    isBent = isBent || (isSection && std::abs(off) > most);
    // x(1 - x)² has slope 1 at x = 0, but neither value nor slope at x = 1; x²(x - 1) is its
    // mirror image. Adding -off times this cancels the slope off the face and leaves the far
    // border alone.
    const auto shareAt = [&](double x) { return isLast ? x * x * (x - 1) : x * (1 - x) * (1 - x); };
    const std::vector<double> shares =
        bends ? band.BendShares(row, isLast) : band.Shares(row, shareAt, {1 - border, border});
    for (std::size_t i = 0; !isSection && i < shares.size(); ++i) {
      const gp_Vec by = normal * (-off * shares[i] * row[4 * i + 3]);
      turn[4 * i] = by.X(), turn[4 * i + 1] = by.Y(), turn[4 * i + 2] = by.Z();
    }
    return turn;
  };
  const std::vector<double> fine = WithSteps(places, kSteps);
  std::vector<Row> rows;
  for (const double place : fine) rows.push_back(Sum(band.along.At(place), turnAt(place)));
  RowEnds ends;
  for (const std::size_t end : {0, 1}) {
    const double at = end ? places.back() : places.front(), step = (end ? -1e-3 : 1e-3) * places.back();
    const std::array<Row, 2> slopes = SlopesOf([&](double on) { return turnAt(at + on); }, step);
    // Degree 3 asks for one derivative at each end, degree 5 for two.
    for (int i = 1; i <= std::max(1, band.along.degree / 2); ++i) {
      ends[end].push_back(Sum(band.along.At(at, i), slopes[static_cast<std::size_t>(i) - 1]));
    }
  }
  if (!isBesideFace || isBent) return Fail(E_LoftCondition, 64);
  band.along = Through(fine, rows, ends);
  return {};
}

}  // namespace zox
