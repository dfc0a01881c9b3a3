#include "zo/loft/CrossesItself.h"

#include <cmath>
#include <deque>
#include <numbers>

#include "zo/body/Reach.h"
#include "zo/loft/SidePiece.h"

namespace zox {
namespace {

constexpr double kSame = 1e-12, kRight = std::numbers::pi / 2;
constexpr double kLeast = 1e-5;              // of the loft: smaller pieces that hang together count as smooth
constexpr double kWithin = 1e-3;             // of the way from a border to the middle
constexpr double kClear = 1e-3;              // of a piece: shorter lines don't tell where they lead
constexpr std::size_t kBorder = 32;          // points on a round band
constexpr int kAtOnce = 256, kMost = 50000;  // pairs; a right loft seldom needs a tenth

// The area within a border, in the plane that touches it from outside
class FlatArea {
 public:
  FlatArea(std::span<const gp_XYZ> border, const gp_XYZ& outside) : border_(border) {
    for (const gp_XYZ& point : border) centre_ += point / static_cast<double>(border.size());
    for (std::size_t i = 0; i < border.size(); ++i) {
      normal_ += (border[i] - centre_).Crossed(border[(i + 1) % border.size()] - centre_);
    }
    const double area = normal_.Modulus();
    if (area < kSame) return;
    normal_ /= normal_.Dot(outside) < 0 ? -area : area;
    double most = 0;
    for (const gp_XYZ& point : border) most = std::max(most, HeightOf(point));
    centre_ += normal_ * most;
  }

  const gp_XYZ& Centre() const { return centre_; }
  double HeightOf(const gp_XYZ& point) const { return normal_.Dot(point - centre_); }
  // Whether a line passes through the area, with this much room on all sides.
  bool IsPassed(const gp_XYZ& from, const gp_XYZ& to, double room) const {
    const double before = HeightOf(from), after = HeightOf(to);
    if (std::min(before, after) > -room || std::max(before, after) < room) return false;
    return Contains(from + (to - from) * (before / (before - after)), room);
  }

 private:
  bool Contains(const gp_XYZ& point, double room) const {
    double turn = 0;
    for (std::size_t i = 0; i < border_.size(); ++i) {
      const gp_XYZ from = border_[i] - point, to = border_[(i + 1) % border_.size()] - point, side = to - from;
      const double share = std::clamp(-from.Dot(side) / side.SquareModulus(), 0.0, 1.0);
      if ((from + side * share).Modulus() < room) return false;
      turn += std::atan2(normal_.Dot(from.Crossed(to)), from.Dot(to));
    }
    return std::abs(turn) > kRight;
  }

  std::span<const gp_XYZ> border_;
  gp_XYZ centre_, normal_;
};

// An end of a loft with a flat face there
class End {
 public:
  End(const std::vector<Band>& bands, bool isLast)
      : border_(BorderOf(bands, isLast)), area_(border_, out_), box_(border_) {}

  bool IsPoint() const { return box_.Size() < kNearest; }
  const FlatArea& Area() const { return area_; }
  const Extent& Box() const { return box_; }
  bool Passes(const End& other) const {
    const auto within = [&](std::size_t i) {  // for the borders may meet
      const gp_XYZ& point = border_[i % border_.size()];
      return point + (area_.Centre() - point) * kWithin;
    };
    for (std::size_t i = 0; i < border_.size(); ++i) {
      if (other.area_.IsPassed(within(i), within(i + 1), kNearest)) return true;
    }
    return false;
  }

 private:
  std::vector<gp_XYZ> BorderOf(const std::vector<Band>& bands, bool isLast) {
    std::vector<gp_XYZ> border;
    for (const Band& band : bands) {
      const double place = isLast ? band.along.End() : band.along.Start();
      const RowSpline curve = band.CurveOf(band.along.At(place)), slope = band.CurveOf(band.along.At(place, 1));
      const std::size_t count = band.degree == 1 ? band.Poles() - 1 : kBorder;
      for (std::size_t i = 0; i < count; ++i) {
        const double x = static_cast<double>(i) / static_cast<double>(count);
        const Row at = curve.At(x);
        border.push_back(PointOf(at.data()).XYZ());
        out_ += SlopeOf(at.data(), slope.At(x).data()).XYZ() * (isLast ? 1 : -1);
      }
    }
    return border;
  }

  gp_XYZ out_;
  std::vector<gp_XYZ> border_;
  FlatArea area_;
  Extent box_;
};

bool HaveNoPoles(const SidePiece& one, const SidePiece& other) {
  return one.Points().empty() || other.Points().empty();
}

// Whether one can see both pieces from some side with nothing of them behind anything else.
bool LieOpen(const SidePiece& one, const SidePiece& other) {
  return one.Normals().AngleWith(other.Normals()) + one.Ways().AngleWith(other.Ways()) < kRight;
}

// Whether two pieces are surely apart, or in one plane, where they don't pass through each other.
bool AreApart(const SidePiece& one, const SidePiece& other) {
  if (!one.Box().Meets(other.Box())) return true;
  if (HaveNoPoles(one, other)) return false;
  const auto areParted = [&](const gp_XYZ& way) {
    const auto rangeOf = [&](const SidePiece& piece) {
      Range range;
      for (const gp_XYZ& point : piece.Points()) range.Add({way.Dot(point), way.Dot(point)});
      return range;
    };
    Range range = rangeOf(one);
    const Range its = rangeOf(other);
    const bool meet = range.Meets(its);
    range.Add(its);
    return !meet || range.Length() < kNearest * way.Modulus();
  };
  const auto middleOf = [](const SidePiece& piece) {
    const auto [a, b, c, d] = piece.Corners();
    return a + b + c + d;
  };
  return areParted(one.Normals().axis) || areParted(other.Normals().axis) || areParted(middleOf(other) - middleOf(one));
}

bool Passes(const SidePiece& piece, const FlatArea& area, double room) {
  const std::array<gp_XYZ, 4> corners = piece.Corners();
  for (std::size_t i = 0; i < 4; ++i) {
    if (area.IsPassed(corners[i], corners[(i + 1) % 4], room)) return true;
  }
  return false;
}

// Whether a piece clearly passes through the other, however they are bent.
bool Passes(const SidePiece& one, const SidePiece& other) {
  const double room = one.Bend() + other.Bend() + kNearest;
  if (room > other.Box().Size() / 4) return false;
  const auto [a, b, c, d] = other.Corners();
  const std::array lower{a, b, c}, upper{a, c, d};
  const gp_XYZ& normal = other.Normals().axis;
  return Passes(one, FlatArea(lower, normal), room) || Passes(one, FlatArea(upper, normal), room);
}

// Whether the lines of a piece across the loft shrink to a point and are reversed behind it. Where those of all sides
// do so at once, as those of a triangle, no two sides pass through each other beside that point.
bool IsTurned(const SidePiece& piece) {
  const auto [a, b, c, d] = piece.Corners();
  return (b - a).Dot(c - d) < -std::pow(piece.Box().Size() * kClear, 2);
}

// Halves the sides until all pieces are apart, or two clearly cross.
class Sides {
 public:
  Sides(const std::vector<Band>& bands, bool isRing, bool isClosed) : isRing_(isRing), isClosed_(isClosed) {
    for (std::size_t i = 0; i < bands.size(); ++i) pieces_.push_back(SidePiece::Whole(bands[i], i));
    halves_.resize(pieces_.size());
    whole_ = Join(0, pieces_.size());
    least_ = pieces_[whole_].Box().Size() * kLeast;
  }

  // Whether two sides cross. Some pairs are followed down to their smallest pieces, while the others wait: else a long
  // fold that is none would hide a crossing beside it, or the many small pieces a crossing that lies deeper.
  bool Cross() {
    std::deque<Pair> waiting{{whole_, whole_}};
    for (int count = 0; !waiting.empty() && count < kMost;) {
      std::vector<Pair> open{waiting.front()};
      waiting.pop_front();
      for (const int end = count + kAtOnce; count < end && !open.empty(); ++count) {
        const Pair pair = open.back();
        open.pop_back();
        if (Cross(pair, open)) return true;
      }
      waiting.insert(waiting.end(), open.begin(), open.end());
    }
    return false;
  }

  bool Pass(const End& end) { return Pass(whole_, end); }

 private:
  using Index = std::size_t;
  using Pair = std::array<Index, 2>;

  Index Add(SidePiece piece, const Pair& halves) {
    pieces_.push_back(std::move(piece));
    halves_.push_back(halves);
    return pieces_.size() - 1;
  }
  Index Join(Index first, Index last) {
    if (last - first == 1) return first;
    const Index middle = (first + last) / 2, one = Join(first, middle), other = Join(middle, last);
    return Add({pieces_[one], pieces_[other]}, {one, other});
  }
  Pair HalvesOf(Index piece) {
    if (halves_[piece][1] == 0) {
      std::array<SidePiece, 2> halves = pieces_[piece].Halves();
      const Index first = Add(std::move(halves[0]), {}), second = Add(std::move(halves[1]), {});
      halves_[piece] = {first, second};
    }
    return halves_[piece];
  }

  bool HangTogether(const SidePiece& one, const SidePiece& other) const {
    const auto touch = [](const Range& a, const Range& b, double round) {
      return a.Meets(b, kSame) || (round > 0 && std::max(a.to, b.to) - std::min(a.from, b.from) > round - kSame);
    };
    const SidePiece& whole = pieces_[whole_];
    return touch(one.Across(), other.Across(), isRing_ ? whole.Across().Length() : 0) &&
           touch(one.Along(), other.Along(), isClosed_ ? whole.Along().Length() : 0);
  }

  // Whether the pieces of a pair clearly cross. `open` gets the pairs that have to be looked at more closely.
  bool Cross(const Pair& pair, std::vector<Pair>& open) {
    auto [smaller, larger] = pair;
    if (pieces_[smaller].Box().Size() > pieces_[larger].Box().Size()) std::swap(smaller, larger);
    const SidePiece &one = pieces_[smaller], &other = pieces_[larger];
    if (smaller != larger && AreApart(one, other)) return false;
    const bool hang = HangTogether(one, other);
    if (hang && LieOpen(one, other)) return false;
    if (hang && other.Box().Size() < least_) return smaller == larger && IsTurned(one);
    if (smaller != larger && !HaveNoPoles(one, other)) {
      if (Passes(one, other) || Passes(other, one)) return true;
      if (!hang && one.Bend() + other.Bend() < kNearest) return false;
    }
    const auto [first, second] = HalvesOf(larger);
    if (smaller == larger) {
      open.insert(open.end(), {{first, first}, {second, second}, {first, second}});
    } else {
      open.insert(open.end(), {{smaller, first}, {smaller, second}});
    }
    return false;
  }

  bool Pass(Index index, const End& end) {
    const SidePiece& piece = pieces_[index];
    if (!piece.Box().Meets(end.Box())) return false;
    if (!piece.Points().empty()) {
      Range heights;
      for (const gp_XYZ& point : piece.Points()) {
        const double height = end.Area().HeightOf(point);
        heights.Add({height, height});
      }
      if (heights.from > -kNearest || heights.to < kNearest) return false;
      if (Passes(piece, end.Area(), piece.Bend() + kNearest)) return true;
      if (piece.Bend() < kNearest) return false;
    }
    const auto [first, second] = HalvesOf(index);
    return Pass(first, end) || Pass(second, end);
  }

  bool isRing_, isClosed_;
  std::vector<SidePiece> pieces_;
  std::vector<Pair> halves_;  // of each piece, once they are made
  Index whole_ = 0;
  double least_ = 0;
};

}  // namespace

bool CrossesItself(const LoftForm& form, const Lofting& lofting) {
  const std::vector<Band>& bands = lofting.Bands();
  Sides sides(bands, lofting.IsRing(), form.isClosed);
  if (!form.isSheet && !form.isClosed) {
    const End first(bands, false), last(bands, true);
    if (!first.IsPoint() && !last.IsPoint() && (first.Passes(last) || last.Passes(first))) return true;
    if ((!first.IsPoint() && sides.Pass(first)) || (!last.IsPoint() && sides.Pass(last))) return true;
  }
  return sides.Cross();
}

}  // namespace zox
