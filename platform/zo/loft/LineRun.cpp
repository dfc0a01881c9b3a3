/*
 * Computes the outlines of a loft along a centre line by interpolating the sections in frames that
 * move with the line, then putting the result back into space. The constructor first finds how the
 * sections turn about the line, then stores each band as a spline in the turned frames. SetAreas
 * may add a spline of widths, which RowsAt applies around the centre of the outline before Span
 * fits the final bands. It must therefore run before Span. The line, bands and takeoffs are held
 * by reference and must outlive the object.
 */
#include "zo/loft/LineRun.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <math.hxx>
#include <math_Vector.hxx>
#include <numbers>

#include "zo/body/Reach.h"
#include "zo/loft/Loft.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\loft\\LineRun"};
constexpr int kRows = 16;  // between two sections, for each quarter turn of the line

std::size_t OrderOf(const Takeoff& takeoff) { return takeoff.empty() ? 0 : takeoff.front().size(); }

}  // namespace

LineRun::LineRun(const CentreLine& line, const std::vector<Band>& bands, const std::array<Takeoff, 2>& takeoffs,
                 bool isClosed)
    : line_(line), bands_(bands), takeoffs_(takeoffs), isClosed_(isClosed) {
  // Has to come first: ToFrame and LocalEnd go through FrameAt, which uses turns_. While FindTurns
  // itself runs, turns_ is still empty and the frames are those of the line.
  turns_ = FindTurns();
  const std::vector<double>& places = line.Places();
  for (std::size_t k = 0; k < bands.size(); ++k) {
    std::vector<Row> rows;
    for (std::size_t i = 0; i < places.size(); ++i) rows.push_back(ToFrame(bands[k].rows[i], places[i]));
    RowEnds ends;
    for (const bool isLast : {false, true}) {
      if (takeoffs[isLast].empty()) continue;
      ends[isLast] = LocalEnd(takeoffs[isLast][k], isLast ? bands[k].rows.back() : bands[k].rows.front(), isLast);
    }
    local_.push_back(isClosed ? RoundThrough(places, rows) : Through(places, rows, ends));
  }
}

LineRun::Frame LineRun::FrameAt(double place) const {
  const gp_Ax3 frame = line_.FrameAt(place);
  const double turn = turns_.poles.empty() ? 0 : turns_.At(place).front();
  const gp_Vec x(frame.XDirection()), y(frame.YDirection());
  return {frame.Location(),
          {x * std::cos(turn) + y * std::sin(turn), y * std::cos(turn) - x * std::sin(turn), frame.Direction()}};
}

Row LineRun::ToFrame(const Row& row, double place) const {
  const Frame frame = FrameAt(place);
  Row local = row;
  for (std::size_t i = 0; i < row.size(); i += 4) {
    // Rows hold coordinates multiplied by their weight, so the origin is multiplied too. With
    // weight 0.5, a stored 2 stands for 4; an origin at 3 leaves 0.5, which stands for 1.
    const gp_Vec from = gp_Vec(row[i], row[i + 1], row[i + 2]) - gp_Vec(frame.origin.XYZ()) * row[i + 3];
    for (std::size_t axis = 0; axis < 3; ++axis) local[i + axis] = from.Dot(frame.axes[axis]);
  }
  return local;
}

// The inverse of ToFrame at the same place; the weights pass through both unchanged.
Row LineRun::ToSpace(const Row& row, double place) const {
  const Frame frame = FrameAt(place);
  Row inSpace = row;
  for (std::size_t i = 0; i < row.size(); i += 4) {
    gp_Vec to = gp_Vec(frame.origin.XYZ()) * row[i + 3];
    for (std::size_t axis = 0; axis < 3; ++axis) to += frame.axes[axis] * row[i + axis];
    inSpace[i] = to.X(), inSpace[i + 1] = to.Y(), inSpace[i + 2] = to.Z();
  }
  return inSpace;
}

// Finds by how much each section turns against the one before it, when all that belongs together is laid on each other.
RowSpline LineRun::FindTurns() const {
  using Point = std::complex<double>;
  const std::vector<double>& places = line_.Places();
  std::vector<std::vector<Point>> sections;
  std::vector<Row> turns{{0}};
  for (std::size_t i = 0; i < places.size(); ++i) {
    std::vector<Point>& points = sections.emplace_back();
    Point centre = 0;
    for (const Band& band : bands_) {
      const Row local = ToFrame(band.rows[i], places[i]);
      for (std::size_t pole = 0; pole < local.size(); pole += 4) {
        points.emplace_back(local[pole] / local[pole + 3], local[pole + 1] / local[pole + 3]);
        centre += points.back();
      }
    }
    // Taking away the mean leaves only the rotation to compare, not a shift of the section in its
    // frame.
    for (Point& point : points) point -= centre / static_cast<double>(points.size());
    if (i == 0) continue;
    Point turn = 0;
    // The argument of this sum is the rotation that best lays the previous section on this one. A
    // point at 1 that moves to i gives i, a quarter turn. Poles are paired by their order, so the
    // sections must already correspond.
    for (std::size_t n = 0; n < points.size(); ++n) turn += std::conj(sections[i - 1][n]) * points[n];
    // Turns add up from section to section. Where the sum nearly vanishes, no direction is
    // preferred and the angle stays as it was.
    turns.push_back({turns.back()[0] + (std::abs(turn) > 1e-12 ? std::arg(turn) : 0)});
  }
  return isClosed_ ? RoundThrough(places, turns) : Through(places, turns);
}

// A takeoff as it is in the frames, which turn away from it
std::vector<Row> LineRun::LocalEnd(const std::vector<Row>& takeoff, const Row& row, bool isLast) const {
  const double end = isLast ? line_.Places().back() : 0, step = line_.Places().back() * (isLast ? -1e-4 : 1e-4);
  const auto rowAt = [&](double on) {
    // Continues the section by its given derivatives, as a Taylor series, and measures the slope
    // of that path in the moving frames. This way the motion of the frames is accounted for
    // without a formula of its own. The step points into the line from either end.
    Row next = Sum(row, takeoff[0], on);
    if (takeoff.size() > 1) next = Sum(next, takeoff[1], on * on / 2);
    return ToFrame(next, end + on);
  };
  const std::array<Row, 2> slopes = SlopesOf(rowAt, step);
  return {slopes.begin(), slopes.begin() + static_cast<std::ptrdiff_t>(takeoff.size())};
}

// Integrates the wedges between the frame's origin and the outline with Gauss points on each knot
// span. Area is signed: an outline that runs clockwise in the frame gives a negative one. Widths
// are not applied here.
LineRun::Enclosed LineRun::EnclosedAt(double place) const {
  constexpr int kPoints = 8;
  static const auto [points, weights] = [] {
    std::pair<math_Vector, math_Vector> gauss{{1, kPoints}, {1, kPoints}};
    math::GaussPoints(kPoints, gauss.first);
    math::GaussWeights(kPoints, gauss.second);
    return gauss;
  }();
  Enclosed enclosed;
  for (std::size_t k = 0; k < bands_.size(); ++k) {
    const RowSpline curve = bands_[k].CurveOf(local_[k].At(place));
    for (auto knot = curve.knots.begin(); knot + 1 != curve.knots.end(); ++knot) {
      const double half = (knot[1] - knot[0]) / 2;
      for (int i = 1; half > 0 && i <= kPoints; ++i) {
        const double x = knot[0] + half * (1 + points(i));
        const Row at = curve.At(x), slope = curve.At(x, 1);
        const gp_XY point(at[0] / at[3], at[1] / at[3]);
        const gp_Vec way = SlopeOf(at.data(), slope.data());
        const double area = point.Crossed({way.X(), way.Y()}) * weights(i) * half / 2;
        enclosed.area += area;
        // The centre of a thin triangle with its tip at the origin lies two thirds of the way out,
        // hence the factor.
        enclosed.centre += point * (area * 2 / 3);
      }
    }
  }
  if (enclosed.area != 0) enclosed.centre /= enclosed.area;
  return enclosed;
}

HWxResult LineRun::SetAreas(const std::vector<Area>& areas) {
  const std::vector<double>& places = line_.Places();
  std::vector<std::pair<double, double>> widths;  // by place
  for (const double place : places) widths.emplace_back(place, 1);
  for (const auto& [place, area, isFactor] : areas) {
    const double natural = isFactor ? 1 : EnclosedAt(place).area;
    // Written as a negation so that NaN is refused as well. A clockwise outline fails here too, as
    // its natural area is negative; a factor needs no natural area.
    if (!(area > kNearest * kNearest) || natural < kNearest * kNearest) return Fail(E_LoftArea, 165);
    if (place < -kNearest || place > places.back() + kNearest) return Fail(E_LoftArea, 166);
    const auto isThere = [&](const auto& width) { return std::abs(width.first - place) < kNearest; };
    const auto known = std::ranges::find_if(widths, isThere);
    if (known == widths.end()) {
      // Area grows with the square of the width: four times the area needs width 2. A place that
      // is already listed, such as a section, has its width replaced, so the last request there
      // wins.
      widths.emplace_back(place, std::sqrt(area / natural));
    } else {
      known->second = std::sqrt(area / natural);
    }
  }
  // Relies on the sections still being in front, in their order, so it must precede the sort. The
  // closing section is the first one again, and a request at the start overrides one at the end.
  if (isClosed_) widths[places.size() - 1].second = widths[0].second;
  std::ranges::sort(widths);
  std::vector<double> at, wide;
  for (const auto& [place, width] : widths) at.push_back(place), wide.push_back(width);
  widths_ = EvenlyThrough(at, wide, {!takeoffs_[0].empty(), !takeoffs_[1].empty()}, isClosed_);
  // Between valid widths the spline can still swing down to zero or below, where the outline would
  // collapse or turn over.
  for (int i = 0; i <= 400; ++i) {
    if (widths_.At(places.back() * i / 400).front() < kNearest) return Fail(E_LoftCrossesItself, 188);
  }
  return {};
}

double LineRun::AreaAt(double place, bool isNatural) const {
  const double width = isNatural || widths_.poles.empty() ? 1 : widths_.At(place).front();
  return EnclosedAt(place).area * width * width;
}

std::vector<Row> LineRun::RowsAt(double place) const {
  std::vector<Row> rows;
  const bool isWidened = !widths_.poles.empty();
  const double width = isWidened ? widths_.At(place).front() : 1;
  const gp_XY centre = isWidened ? EnclosedAt(place).centre : gp_XY();
  for (const RowSpline& local : local_) {
    Row row = local.At(place);
    for (std::size_t i = 0; isWidened && i < row.size(); i += 4) {
      // Scales about the centre, not the origin. With width 2, centre 1 and weight 1, a coordinate
      // of 3 becomes 6 - 1 = 5, twice as far from the centre.
      row[i] = row[i] * width + centre.X() * (1 - width) * row[i + 3];
      row[i + 1] = row[i + 1] * width + centre.Y() * (1 - width) * row[i + 3];
    }
    rows.push_back(ToSpace(row, place));
  }
  return rows;
}

// The quarter turns of the line in the span in which it turns most, at least one
int LineRun::QuarterTurns() const {
  const std::vector<double>& sections = line_.Places();
  double most = 0;
  for (std::size_t i = 0; i + 1 < sections.size(); ++i) {
    constexpr int kSteps = 8;
    double turn = 0;
    const double step = (sections[i + 1] - sections[i]) / kSteps;
    for (int at = 0; at < kSteps; ++at) {
      turn += line_.WayAt(sections[i] + at * step).Angle(line_.WayAt(sections[i] + (at + 1) * step));
    }
    most = std::max(most, turn);
  }
  // The small deduction keeps a turn of exactly 90 degrees at 1 despite rounding. A straight line
  // gives 0, which is raised to 1; 180 degrees give 2, and so 32 steps in each span.
  return std::clamp(static_cast<int>(std::ceil(most / (std::numbers::pi / 2) - 0.01)), 1, 32);
}

void LineRun::Span(std::vector<Band>& bands) const {
  const std::vector<double>& sections = line_.Places();
  const std::vector<double> places = WithSteps(sections, kRows * QuarterTurns());
  std::vector<std::vector<Row>> rows(bands.size());
  for (const double place : places) {
    std::vector<Row> here = RowsAt(place);
    for (std::size_t k = 0; k < bands.size(); ++k) rows[k].push_back(std::move(here[k]));
  }
  if (isClosed_) {
    for (std::size_t k = 0; k < bands.size(); ++k) {
      // Makes the ends equal to the last bit, as two evaluations may differ by rounding.
      rows[k].back() = rows[k].front();
      bands[k].along = RoundThrough(places, rows[k]);
    }
    return;
  }
  // Both ends get the same number of derivatives. If one takeoff gives two and the other end is
  // free, two are measured there as well.
  const std::size_t derivatives = std::max({std::size_t{1}, OrderOf(takeoffs_[0]), OrderOf(takeoffs_[1])});
  for (std::size_t k = 0; k < bands.size(); ++k) {
    RowEnds ends;
    for (const std::size_t end : {0, 1}) {
      const double step = (end ? -1e-4 : 1e-4) * sections.back();
      const auto rowAt = [&](double on) { return RowsAt((end ? sections.back() : 0) + on)[k]; };
      const std::array<Row, 2> slopes = SlopesOf(rowAt, step);
      ends[end] = {slopes.begin(), slopes.begin() + static_cast<std::ptrdiff_t>(derivatives)};
      // Given derivatives replace the measured ones; those that a shorter takeoff lacks stay as
      // measured.
      if (!takeoffs_[end].empty()) std::ranges::copy(takeoffs_[end][k], ends[end].begin());
    }
    bands[k].along = Through(places, rows[k], ends);
  }
}

}  // namespace zox
