/*
 * Finds where a line meets the sections of a loft and carries a frame along it with as little
 * turning as possible. StandOn has to succeed first: it sets the start, the places and the stored
 * frames, on which NearestTo and FrameAt rely. FrameAt then goes on from the stored frame before a
 * place.
 */
#include "zo/loft/CentreLine.h"

#include <algorithm>
#include <cmath>

#include "zo/loft/Loft.h"
#include "zo/loft/PlacesInOrder.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\loft\\CentreLine"};
constexpr double kMiss = 1e-4;
// Serves the search for cuts as well as the stored frames. Two cuts within one step leave the same
// sign at both its ends and go unseen.
constexpr int kSteps = 400;

// The place at which a line cuts a plane next to the centre of what lies in it; below zero when it doesn't.
double CutOf(const Outline& line, const CentreLine::Stand& stand) {
  const auto height = [&](double place) { return gp_Vec(stand.centre, line.At(place)).Dot(stand.normal); };
  double nearest = -1, least = 1e99;
  const auto take = [&](double place) {
    const double apart = line.At(place).Distance(stand.centre);
    if (apart < least) nearest = place, least = apart;
  };
  const double step = line.Length() / kSteps;
  for (int i = 0; i < kSteps; ++i) {
    double from = i * step, to = from + step;
    const double start = height(from);
    // A line that just begins or ends in the plane may show no change of sign, so its ends count
    // when they are this near.
    if (i == 0 && std::abs(start) < kMiss) take(0);
    if (i == kSteps - 1 && std::abs(height(line.Length())) < kMiss) take(line.Length());
    if ((start < 0) == (height(to) < 0)) continue;
    while (to - from > 1e-12 * line.Length()) {
      const double middle = (from + to) / 2;
      // Neighbouring numbers have no middle between them; without this the loop might not end.
      if (middle == from || middle == to) break;
      ((height(middle) < 0) == (start < 0) ? from : to) = middle;
    }
    take((from + to) / 2);
  }
  return nearest;
}

// Takes a frame to another place by two reflections: the first one to the point there, the second one to the direction.
gp_Ax3 MovedOn(const gp_Ax3& frame, const gp_Pnt& to, const gp_Vec& way) {
  const auto reflected = [](const gp_Vec& vector, const gp_Vec& across) {
    const double square = across.SquareMagnitude();
    return square < 1e-24 ? vector : vector - across * (2 * vector.Dot(across) / square);
  };
  const gp_Vec step(frame.Location(), to);
  const gp_Vec x = reflected(frame.XDirection(), step), along = reflected(frame.Direction(), step);
  // On a straight line the first reflection turns the direction round and the second turns it
  // back, while x stays. This counts on `way` having length 1.
  return {to, way, reflected(x, way - along)};
}

}  // namespace

HWxResult CentreLine::StandOn(const std::vector<Stand>& stands, bool isClosed) {
  const auto find = [&](const Outline& line) {
    std::vector<double> places;
    for (const Stand& stand : stands) {
      double gap;
      // A normal is either of length 1 or zero, which marks a point.
      const bool isPoint = stand.normal.Magnitude() < 0.5;
      places.push_back(isPoint ? line.NearestTo(stand.centre, gap) : CutOf(line, stand));
      if (places.back() < 0) return std::vector<double>();
    }
    return places;
  };
  places_ = PlacesInOrder(line_, isClosed, find);
  if (places_.empty()) return Fail(E_LoftPath, 72);
  // Has to be set before the frames are made, as At and WayAt add it.
  start_ = places_.front();
  for (double& place : places_) place -= start_;
  const gp_Vec way = line_.WayAt(start_);
  frames_ = {gp_Ax3(At(0), way)};
  for (int i = 1; i <= kSteps; ++i) {
    const double place = places_.back() * i / kSteps;
    frames_.push_back(MovedOn(frames_.back(), At(place), WayAt(place)));
  }
  return {};
}

double CentreLine::NearestTo(const gp_Pnt& point) const {
  double gap;
  const double place = line_.NearestTo(point, gap) - start_;
  // With length 10 and start 4, a point found at 1 gives -3 and so 7. Tiny negative places stay,
  // so that a point on the first section doesn't jump to the end.
  return line_.IsClosed() && place < -kMiss ? place + line_.Length() : place;
}

gp_Ax3 CentreLine::FrameAt(double place) const {
  const double step = places_.back() / kSteps;
  // Places outside the range go on from the first or last frame.
  const int before = std::clamp(static_cast<int>(place / step), 0, kSteps);
  return MovedOn(frames_[static_cast<std::size_t>(before)], At(place), WayAt(place));
}

}  // namespace zox
