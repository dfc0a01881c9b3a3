/*
 * Holds a piece of a rational spline surface together with its bounds: a box, cones around its
 * directions and normals, and a measure of how far it strays from flat. Whole makes a piece from a
 * Band, and Halves parts one in the direction that is longer and more bent. Each half passes
 * through the same constructor, which computes its bounds afresh, while the constructor from two
 * pieces only merges bounds. Poles keep their weight multiplied in and lie row after row across,
 * so the pole at u, v has the number v * width_ + u.
 */
#include "zo/loft/SidePiece.h"

#include <cmath>
#include <numbers>
#include <numeric>

namespace zox {
namespace {

constexpr double kNone = 1e-15;
constexpr double kStraight = 0.1;  // what a length counts against a bend

// Rounding can put the cosine between two unit vectors just above 1, where acos has no value.
double AngleOf(double cosine) { return std::acos(std::clamp(cosine, -1.0, 1.0)); }

// How much a line of poles is bent, and a little of its length
double ReachOf(std::size_t last, const auto& poleAt) {
  // Poles at (0, 0), (1, 1), (2, 0) give 0.1 * 2.83 + 2 = 2.28, while an evenly spaced straight
  // line of length 2 gives 0.2.
  double reach = 0;
  for (std::size_t i = 0; i < last; ++i) reach += kStraight * (poleAt(i + 1) - poleAt(i)).Modulus();
  for (std::size_t i = 1; i < last; ++i) reach += (poleAt(i - 1) - poleAt(i) * 2 + poleAt(i + 1)).Modulus();
  return reach;
}

}  // namespace

Extent::Extent(std::span<const gp_XYZ> points) {
  for (const gp_XYZ& point : points) {
    for (std::size_t axis = 0; axis < 3; ++axis) {
      const double at = point.Coord(static_cast<int>(axis) + 1);
      ranges_[axis].Add({at, at});
    }
  }
}

void Extent::Add(const Extent& other) {
  for (std::size_t axis = 0; axis < 3; ++axis) ranges_[axis].Add(other.ranges_[axis]);
}

bool Extent::Meets(const Extent& other) const {
  return ranges_[0].Meets(other.ranges_[0]) && ranges_[1].Meets(other.ranges_[1]) && ranges_[2].Meets(other.ranges_[2]);
}

double Extent::Size() const { return std::max({ranges_[0].Length(), ranges_[1].Length(), ranges_[2].Length()}); }

Cone Cone::Around(std::vector<gp_XYZ> ways) {
  gp_XYZ sum;
  std::size_t count = 0;
  for (const gp_XYZ& way : ways) {
    const double length = way.Modulus();
    // Usable ways move to the front as unit vectors. The count never passes the way being read, so
    // nothing unread is overwritten.
    if (length > kNone) sum += ways[count++] = way / length;
  }
  const double length = sum.Modulus();
  // Ways that cancel out, or are all too short, have no middle direction; an angle of half a turn
  // then takes in every direction. The list must hold at least one way.
  if (length < kNone) return {ways.front(), std::numbers::pi};
  sum /= length;
  double least = 1;
  for (std::size_t i = 0; i < count; ++i) least = std::min(least, sum.Dot(ways[i]));
  return {sum, AngleOf(least)};
}

Cone Cone::With(const Cone& other) const {
  const gp_XYZ sum = axis + other.axis;
  const double length = sum.Modulus();
  return {length > kNone ? sum / length : axis, AngleWith(other)};
}

double Cone::AngleWith(const Cone& other) const {
  // Seen from the axis halfway between them, axes 60° apart with angles of 10° and 20° need 30° +
  // 20° = 50°.
  return AngleOf(axis.Dot(other.axis)) / 2 + std::max(angle, other.angle);
}

double SidePiece::Knots::PlaceOf(std::size_t pole) const {
  const auto first = values.begin() + static_cast<std::ptrdiff_t>(pole) + 1;
  // The mean of the knots that follow, as a share of the whole: with degree 3 and knots 0, 0, 0,
  // 0, 2, 2, 2, 2, pole 1 has the mean 2/3 and so the place 1/3.
  const double place = std::accumulate(first, first + static_cast<std::ptrdiff_t>(degree), 0.0);
  return (place / static_cast<double>(degree) - values.front()) / All().Length();
}

SidePiece SidePiece::Whole(const Band& band, std::size_t place) {
  Knots across{static_cast<std::size_t>(band.degree), {}};
  for (const double knot : band.knots) across.values.push_back(static_cast<double>(place) + knot);
  std::vector<Pole> poles;
  for (const Row& row : band.along.poles) {
    for (std::size_t i = 0; i < row.size(); i += 4) poles.push_back({row[i], row[i + 1], row[i + 2], row[i + 3]});
  }
  return {std::move(across), {static_cast<std::size_t>(band.along.degree), band.along.knots}, std::move(poles)};
}

SidePiece::SidePiece(Knots across, Knots along, std::vector<Pole> poles)
    : round_(std::move(across)),
      on_(std::move(along)),
      width_(round_.Poles()),
      length_(on_.Poles()),
      poles_(std::move(poles)),
      across_(round_.All()),
      along_(on_.All()) {
  points_.reserve(poles_.size());
  // With positive weights the surface stays within the hull of these points, so their box holds
  // all of it.
  for (const auto& [x, y, z, weight] : poles_) points_.emplace_back(x / weight, y / weight, z / weight);
  box_ = Extent(points_);
  FindWays();
  FindBend();
}

// The result has bounds but no poles, so Corners and Halves must not be called on it.
SidePiece::SidePiece(const SidePiece& one, const SidePiece& other)
    : across_(one.across_),
      along_(one.along_),
      box_(one.box_),
      ways_(one.ways_.With(other.ways_)),
      normals_(one.normals_.With(other.normals_)) {
  across_.Add(other.across_);
  along_.Add(other.along_);
  box_.Add(other.box_);
}

std::array<gp_XYZ, 4> SidePiece::Corners() const {
  const std::size_t right = width_ - 1, end = length_ - 1;
  return {At(0, 0), At(right, 0), At(right, end), At(0, end)};
}

void SidePiece::FindWays() {
  std::vector<gp_XYZ> ways, normals;
  for (std::size_t v = 0; v + 1 < length_; ++v) {
    for (std::size_t u = 0; u < width_; ++u) ways.push_back(At(u, v + 1) - At(u, v));
    for (std::size_t u = 0; u + 1 < width_; ++u) {
      // Each cell gives four normals, both edges across with both edges along, so 4 by 4 poles
      // give 36. The factors keep their order, or the normals would point to opposite sides. Both
      // directions need two poles at least, as Cone::Around can't take an empty list.
      for (const gp_XYZ& across : {At(u + 1, v) - At(u, v), At(u + 1, v + 1) - At(u, v + 1)}) {
        for (const std::size_t side : {u, u + 1}) normals.push_back(across.Crossed(At(side, v + 1) - At(side, v)));
      }
    }
  }
  ways_ = Cone::Around(std::move(ways));
  normals_ = Cone::Around(std::move(normals));
}

void SidePiece::FindBend() {
  const auto [a, b, c, d] = Corners();
  for (std::size_t v = 0; v < length_; ++v) {
    const double y = on_.PlaceOf(v);
    for (std::size_t u = 0; u < width_; ++u) {
      const double x = round_.PlaceOf(u);
      // This relies on Corners going round the piece, with c opposite a. Each pole is compared at
      // the place where it counts most, so an evenly spread flat piece yields 0.
      const gp_XYZ flat = (a * (1 - x) + b * x) * (1 - y) + (d * (1 - x) + c * x) * y;
      bend_ = std::max(bend_, (At(u, v) - flat).Modulus());
    }
  }
  // The patch between the corners strays as well: its middle lies this far from the middle of
  // either diagonal. A unit square with one corner lifted by 1 adds 0.25.
  bend_ += (a - b + c - d).Modulus() / 4;
}

// Parts splines of one form at an inner knot, or in the middle when there is none.
struct SidePiece::Cut {
  explicit Cut(const Knots& knots) : knots(knots) {
    const std::vector<double>& all = knots.values;
    const double middle = (all.front() + all.back()) / 2;
    const auto inner = all.begin() + static_cast<std::ptrdiff_t>(knots.degree) + 1;
    const auto end = all.end() - static_cast<std::ptrdiff_t>(knots.degree) - 1;
    const auto isNearer = [&](double one, double other) { return std::abs(one - middle) < std::abs(other - middle); };
    // With degree 3 and knots 0, 0, 0, 0, 1, 2, 3, 3, 3, 3 the middle is 1.5 and the first of two
    // equally near knots is taken: the cut is at 1, last is 4 and times is 1. A cut between knots
    // leaves times at 0.
    at = inner == end ? middle : *std::min_element(inner, end, isNearer);
    const auto [first, behind] = std::equal_range(all.begin(), all.end(), at);
    last = static_cast<std::size_t>(behind - all.begin()) - 1;
    times = static_cast<std::size_t>(behind - first);
    halves[0] = halves[1] = {knots.degree, std::vector<double>(knots.degree + 1, at)};
    halves[0].values.insert(halves[0].values.begin(), all.begin(), first);
    halves[1].values.insert(halves[1].values.end(), behind, all.end());
  }

  // Parts one spline, whose poles these are.
  void Part(std::vector<Pole>& line, std::vector<Pole>& first, std::vector<Pole>& second) const {
    const std::size_t degree = knots.degree, end = last - times;
    first.assign(line.begin(), line.begin() + static_cast<std::ptrdiff_t>(last - degree) + 1);
    second.assign(line.rbegin(), line.rend() - static_cast<std::ptrdiff_t>(end));
    for (std::size_t round = 1; round + times <= degree; ++round) {
      // Every round inserts the knot once more, going downwards because pole i needs its neighbour
      // as the round before left it. Cubic poles 0, 3, 3, 0 without inner knots, cut in the
      // middle, become 0, 1.5, 2.25, 2.25 and 2.25, 2.25, 1.5, 0. The given line is overwritten on
      // the way.
      for (std::size_t i = end; i >= last - degree + round; --i) {
        const double from = knots.values[i], share = (at - from) / (knots.values[i + degree - round + 1] - from);
        for (std::size_t k = 0; k < 4; ++k) line[i][k] = (1 - share) * line[i - 1][k] + share * line[i][k];
      }
      first.push_back(line[last - degree + round]);
      second.push_back(line[end]);
    }
    std::ranges::reverse(second);
  }

  const Knots& knots;
  double at;
  std::size_t last, times;  // of the knot
  std::array<Knots, 2> halves;
};

std::array<SidePiece, 2> SidePiece::Halves() const {
  const std::size_t right = width_ - 1, end = length_ - 1;
  double wide = 0, high = 0;
  for (const std::size_t v : {std::size_t{0}, end}) {
    wide += ReachOf(right, [&](std::size_t u) { return At(u, v); });
  }
  for (const std::size_t u : {std::size_t{0}, right}) {
    high += ReachOf(end, [&](std::size_t v) { return At(u, v); });
  }
  const bool isAcross = wide > high;
  const Cut cut(isAcross ? round_ : on_);
  const std::size_t lines = isAcross ? length_ : width_, count = isAcross ? width_ : length_;
  const std::array counts{cut.halves[0].Poles(), cut.halves[1].Poles()};
  std::array poles{std::vector<Pole>(lines * counts[0]), std::vector<Pole>(lines * counts[1])};
  std::array<std::vector<Pole>, 2> parts;
  std::vector<Pole> line(count);
  for (std::size_t i = 0; i < lines; ++i) {
    // A cut across takes the rows one by one and changes their width, so the halves are numbered
    // by their own counts below; a cut along takes the columns and keeps width_.
    for (std::size_t k = 0; k < count; ++k) line[k] = poles_[isAcross ? i * width_ + k : k * width_ + i];
    cut.Part(line, parts[0], parts[1]);
    for (const std::size_t half : {0, 1}) {
      for (std::size_t k = 0; k < counts[half]; ++k) {
        poles[half][isAcross ? i * counts[half] + k : k * width_ + i] = parts[half][k];
      }
    }
  }
  const auto make = [&](std::size_t half) {
    return SidePiece(isAcross ? cut.halves[half] : round_, isAcross ? on_ : cut.halves[half], std::move(poles[half]));
  };
  return {make(0), make(1)};
}

}  // namespace zox
