#include "zo/loft/MatchOutlines.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <numeric>

#include "zo/body/Reach.h"
#include "zo/loft/Loft.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\loft\\MatchOutlines"};
constexpr int kSamples = 48, kStarts = 4 * kSamples;
constexpr double kMiss = 1e-4;

using Point = std::complex<double>;  // in the plane of an outline

// The position of an outline: its centre, and the plane in which it is compared with others
struct Lie {
  gp_Pnt centre;
  gp_Vec normal, x;

  Point At(const gp_Pnt& point) const { return Along(gp_Vec(centre, point)); }
  Point Along(const gp_Vec& way) const { return {way.Dot(x), way.Dot(normal.Crossed(x))}; }
};

// Finds how outlines lie, so that neighbours look the same way along the loft. Side by side, their normals tell, or
// where a ring goes on from there.
std::vector<Lie> LiesOf(const std::vector<Outline>& outlines, bool isClosed) {
  std::vector<Lie> lies;
  for (const Outline& outline : outlines) lies.push_back({outline.Centre(), {}, {}});
  for (std::size_t i = 0; i < lies.size(); ++i) {
    const std::size_t before = i ? i - 1 : 0, after = std::min(before + 1, lies.size() - 1);
    gp_Vec way(lies[before].centre, lies[after].centre);
    way = way.Magnitude() > kNearest ? way.Normalized() : gp_Vec(0, 0, 1);
    gp_Vec& normal = lies[i].normal = outlines[i].NormalTo(way);
    if (i == 0) {
      if (normal.Dot(way) < 0) normal.Reverse();
      lies[0].x = gp_Ax2(gp_Pnt(), normal).XDirection();
      continue;
    }
    const gp_Vec& last = lies[i - 1].normal;
    const double here = normal.Dot(way), there = last.Dot(way);
    const bool isBeside = std::abs(here) < 1e-3 || std::abs(there) < 1e-3;
    const gp_Vec onwards = isClosed ? gp_Vec(lies[before].centre, lies[(i + 1) % lies.size()].centre) : last;
    if ((isBeside ? normal.Dot(onwards) : here * there) < 0) normal.Reverse();
    // The side turns with the normal, and not about it.
    const gp_Vec x = lies[i - 1].x, sum = last + normal;
    const double turn = 1 + last.Dot(normal);
    lies[i].x = turn > 1e-6 ? x - sum * (x.Dot(normal) / turn) : x - way * (2 * x.Dot(way));
  }
  return lies;
}

double Apart(const std::vector<Point>& points, const std::vector<Point>& others) {
  double sum = 0;
  for (std::size_t i = 0; i < points.size(); ++i) sum += std::norm(points[i] - others[i]);
  return sum;
}

// The points of an outline from each of its corners on
using Starts = std::vector<std::vector<Point>>;

// The best choice when an outline starts at a corner: the one at which the next outline starts then, and how far apart
// all are from there on
struct Choice {
  double apart = 0;
  std::size_t next = 0;
};
using Choices = std::vector<Choice>;  // for each corner

// The choices of all outlines along a way but the last, which has nothing to choose
std::vector<Choices> ChooseAlong(const std::vector<const Starts*>& way) {
  std::vector<Choices> all(way.size());
  all.back().resize(way.back()->size());
  for (std::size_t i = way.size() - 1; i-- > 0;) {
    for (const std::vector<Point>& points : *way[i]) {
      Choice& best = all[i].emplace_back(1e99);
      for (std::size_t next = 0; next < way[i + 1]->size(); ++next) {
        const double apart = Apart(points, (*way[i + 1])[next]) + all[i + 1][next].apart;
        if (apart < best.apart * (1 - 1e-9)) best = {apart, next};
      }
    }
  }
  return all;
}

class Matcher {
 public:
  Matcher(std::vector<Outline>& outlines, std::span<const gp_Ax3> frames, bool isClosed)
      : outlines_(outlines), marks_(outlines.size()) {
    if (frames.empty()) {
      lies_ = LiesOf(outlines, isClosed);
      return;
    }
    for (std::size_t i = 0; i < outlines.size(); ++i) {
      lies_.push_back({outlines[i].Centre(), frames[i].Direction(), frames[i].XDirection()});
    }
  }

  void TurnAround() {
    for (std::size_t i = 0; i < outlines_.size(); ++i) {
      if (outlines_[i].IsClosed() ? Area(i) < 0 : i > 0 && RunsAgainst(i, i - 1)) outlines_[i].Reverse();
    }
  }

  // Whether a closed loft of open outlines comes back turned over: such a band would have one side only.
  bool TurnsRound() const { return !outlines_[0].IsClosed() && RunsAgainst(0, outlines_.size() - 1); }

  void FindStarts() {
    const std::size_t first = MostCorners(), count = outlines_.size();
    if (!outlines_[first].IsRound()) StartAtCorners(first);
    for (std::size_t i = first; i-- > 0;) {
      if (outlines_[i].IsRound()) outlines_[i].StartAt(StartBeside(i, i + 1));
    }
    for (std::size_t i = first + 1; i < count; ++i) {
      if (outlines_[i].IsRound()) outlines_[i].StartAt(StartBeside(i, i - 1));
    }
  }
  // Whether the first outline would start elsewhere when it is told by the last one.
  bool IsTwistedRound() const {
    if (outlines_.front().IsRound() || outlines_.back().IsRound()) return false;
    const double start = StartBeside(0, outlines_.size() - 1), length = outlines_.front().Length();
    return std::min(start, length - start) > kNearest;
  }

  HWxResult Map(std::span<const MappedPoints> mapping);
  HWxResult DivideAlike();

 private:
  using Places = std::vector<double>;
  using Corners = std::vector<std::size_t>;

  std::size_t MostCorners() const {
    const auto corners = [](const Outline& one) { return one.IsRound() ? 0 : one.Stretches().size(); };
    return static_cast<std::size_t>(std::ranges::max_element(outlines_, {}, corners) - outlines_.begin());
  }
  std::vector<Point> PointsIn(std::size_t outline, int count = kSamples) const {
    std::vector<Point> points;
    for (const gp_Pnt& point : outlines_[outline].Points(count)) points.push_back(lies_[outline].At(point));
    return points;
  }
  double Area(std::size_t outline) const {
    const std::vector<Point> points = PointsIn(outline);
    double area = 0;
    for (std::size_t i = 0; i < points.size(); ++i) {
      area += (std::conj(points[i]) * points[(i + 1) % points.size()]).imag();
    }
    return area;
  }
  // Whether an outline runs against a known one. The ends of open outlines that are close belong together.
  bool RunsAgainst(std::size_t outline, std::size_t known) const {
    const auto ends = [this](std::size_t i) {
      const std::vector<Stretch>& stretches = outlines_[i].Stretches();
      return std::pair(stretches.front().Start(), stretches.back().End());
    };
    const auto [start, end] = ends(outline);
    const auto [startBefore, endBefore] = ends(known);
    const double same = start.SquareDistance(startBefore) + end.SquareDistance(endBefore);
    return same > start.SquareDistance(endBefore) + end.SquareDistance(startBefore);
  }
  double StartBeside(std::size_t outline, std::size_t known) const;
  Starts StartsOf(std::size_t outline) const;
  void StartAtCorners(std::size_t first);

  // The corners between two places
  static Corners CornersWithin(const Outline& outline, double from, double to) {
    Corners within;
    for (std::size_t i = 1; i < outline.Stretches().size(); ++i) {
      const double place = outline.PlaceOf(i);
      if (place > from + kNearest && place < to - kNearest) within.push_back(i);
    }
    return within;
  }
  struct Corner {
    Point at, before, after;  // the ways there, of length 1
  };
  std::vector<Corner> Laid(std::size_t outline, const Corners& corners, Point turn) const;
  Corners Pair(std::size_t outline, const Corners& corners, std::size_t master, const Corners& masters) const;

  std::vector<Outline>& outlines_;
  std::vector<Lie> lies_;
  std::vector<Places> marks_;  // of each outline: where mapped points divide it, with its start and end
};

Starts Matcher::StartsOf(std::size_t outline) const {
  const Outline& one = outlines_[outline];
  const double step = one.Length() / kSamples;
  Starts starts;
  for (std::size_t corner = 0; corner < one.Stretches().size(); ++corner) {
    std::vector<Point>& points = starts.emplace_back();
    const double place = one.PlaceOf(corner);
    for (int i = 0; i < kSamples; ++i) points.push_back(lies_[outline].At(one.At(place + i * step)));
  }
  return starts;
}

// Chooses as starts the corners that lie nearest to each other all along the loft, whichever ones the outlines were
// drawn from. Of equal ones the first outline keeps its start.
void Matcher::StartAtCorners(std::size_t first) {
  std::vector<Starts> starts(outlines_.size());
  std::array<std::vector<std::size_t>, 2> ways;  // backwards and onwards
  for (std::size_t i = first + 1; i-- > 0;) ways[0].push_back(i);
  for (std::size_t i = first; i < outlines_.size(); ++i) ways[1].push_back(i);
  std::array<std::vector<Choices>, 2> choices;
  for (std::size_t way = 0; way < 2; ++way) {
    std::erase_if(ways[way], [this](std::size_t i) { return outlines_[i].IsRound(); });
    std::vector<const Starts*> along;
    for (const std::size_t i : ways[way]) {
      if (starts[i].empty()) starts[i] = StartsOf(i);
      along.push_back(&starts[i]);
    }
    choices[way] = ChooseAlong(along);
  }
  const auto apart = [&](std::size_t corner) {
    return choices[0].front()[corner].apart + choices[1].front()[corner].apart;
  };
  const double slack = 1e-9 * outlines_[first].Length() * outlines_[first].Length();
  std::size_t start = 0;
  for (std::size_t corner = 1; corner < outlines_[first].Stretches().size(); ++corner) {
    if (apart(corner) + slack < apart(start)) start = corner;
  }
  std::vector<double> places(outlines_.size());
  for (std::size_t way = 0; way < 2; ++way) {
    std::size_t corner = start;
    for (std::size_t i = 0; i < ways[way].size(); ++i) {
      places[ways[way][i]] = outlines_[ways[way][i]].PlaceOf(corner);
      corner = choices[way][i][corner].next;
    }
  }
  for (std::size_t i = 0; i < outlines_.size(); ++i) {
    if (!outlines_[i].IsRound()) outlines_[i].StartAt(places[i]);
  }
}

double Matcher::StartBeside(std::size_t outline, std::size_t known) const {
  const Outline& one = outlines_[outline];
  const std::vector<Point> beside = PointsIn(known);
  if (!one.IsRound()) {
    const Starts there{beside}, here = StartsOf(outline);
    return one.PlaceOf(ChooseAlong({&there, &here}).front().front().next);
  }
  const auto apart = [&](const std::vector<Point>& points, int from) {
    double sum = 0;
    for (int i = 0; i < kSamples; ++i) {
      sum += std::norm(beside[static_cast<std::size_t>(i)] -
                       points[static_cast<std::size_t>((from + i * (kStarts / kSamples)) % kStarts)]);
    }
    return sum;
  };
  const std::vector<Point> points = PointsIn(outline, kStarts);
  int best = 0;
  for (int from = 1; from < kStarts; ++from) {
    if (apart(points, from) < apart(points, best) * (1 - 1e-9)) best = from;
  }
  // Between the places tried, the sum is a parabola.
  const double least = apart(points, best), before = apart(points, (best + kStarts - 1) % kStarts),
               after = apart(points, (best + 1) % kStarts), bend = before + after - 2 * least;
  const double between = bend > 0 ? (before - after) / bend / 2 : 0;
  const double step = one.Length() / kStarts;
  return (best + (std::abs(between) < 1e-6 ? 0 : between)) * step;
}

HWxResult Matcher::Map(std::span<const MappedPoints> mapping) {
  std::vector<Places> places(mapping.size());  // by mapped points, then by outline
  for (std::size_t i = 0; i < outlines_.size(); ++i) {
    for (std::size_t m = 0; m < mapping.size(); ++m) {
      double gap;
      double place = outlines_[i].NearestTo(mapping[m][i], gap);
      if (gap > kMiss) return Fail(E_LoftMapping, 205);
      if (m == 0 && outlines_[i].IsClosed()) outlines_[i].StartAt(place), place = 0;
      places[m].push_back(place);
    }
  }
  std::ranges::sort(places);
  for (std::size_t i = 0; i < outlines_.size(); ++i) {
    marks_[i] = {0};
    for (std::size_t m = 0; m < places.size(); ++m) {
      const bool isSame = m > 0 && std::abs(places[m][0] - places[m - 1][0]) < kNearest;
      const double step = m > 0 ? places[m][i] - places[m - 1][i] : kNearest;
      if (isSame ? std::abs(step) > kNearest : step < kNearest) return Fail(E_LoftMapping, 216);
      const bool isInside = places[m][i] > kNearest && places[m][i] < outlines_[i].Length() - kNearest;
      if (isSame || !isInside) continue;
      outlines_[i].Divide(places[m][i]);
      marks_[i].push_back(places[m][i]);
    }
    marks_[i].push_back(outlines_[i].Length());
    if (marks_[i].size() != marks_[0].size()) return Fail(E_LoftMapping, 223);
  }
  return {};
}

std::vector<Matcher::Corner> Matcher::Laid(std::size_t outline, const Corners& corners, Point turn) const {
  const std::vector<Stretch>& stretches = outlines_[outline].Stretches();
  const Lie& lie = lies_[outline];
  std::vector<Corner> laid;
  for (const std::size_t corner : corners) {
    const Stretch &before = stretches[corner - 1], &after = stretches[corner];
    const Point turned = turn / std::abs(turn);
    laid.push_back({lie.At(after.Start()) * turn, lie.Along(before.WayAt(before.to)) * turned,
                    lie.Along(after.WayAt(after.from)) * turned});
  }
  return laid;
}

// Finds for each corner the one of the master that it belongs to: those that lie and look most alike when both outlines
// are laid on each other. Their order stays.
Matcher::Corners Matcher::Pair(std::size_t outline, const Corners& corners, std::size_t master,
                               const Corners& masters) const {
  const std::vector<Point> points = PointsIn(outline), onto = PointsIn(master);
  Point turn = 0;
  double size = 0, sizeOnto = 0;
  for (std::size_t i = 0; i < points.size(); ++i) {
    turn += std::conj(points[i]) * onto[i];
    size += std::norm(points[i]), sizeOnto += std::norm(onto[i]);
  }
  turn = std::abs(turn) > 0 ? turn / std::abs(turn) : 1;
  const std::vector<Corner> own = Laid(outline, corners, turn / std::sqrt(size)),
                            others = Laid(master, masters, 1 / std::sqrt(sizeOnto));
  const std::size_t count = own.size(), most = others.size();
  // least[i][j]: the cost of the first i corners among the first j of the master
  std::vector<std::vector<double>> least(count + 1, std::vector<double>(most + 1, 1e99));
  std::ranges::fill(least[0], 0);
  const auto cost = [&](std::size_t i, std::size_t j) {
    const Corner &a = own[i], &b = others[j];
    return kSamples * std::norm(a.at - b.at) + 0.3 * (std::norm(a.before - b.before) + std::norm(a.after - b.after));
  };
  for (std::size_t i = 1; i <= count; ++i) {
    for (std::size_t j = i; j <= most; ++j) {
      least[i][j] = std::min(least[i][j - 1], least[i - 1][j - 1] + cost(i - 1, j - 1));
    }
  }
  Corners pairs(count);
  for (std::size_t i = count, j = most; i > 0; --j) {
    if (least[i][j] < least[i][j - 1]) pairs[--i] = j - 1;
  }
  return pairs;
}

// Gives corners without their like one: as far between the corners beside them as on the master.
HWxResult Matcher::DivideAlike() {
  for (std::size_t span = 0; span + 1 < marks_[0].size(); ++span) {
    std::vector<Corners> corners;
    for (std::size_t i = 0; i < outlines_.size(); ++i) {
      corners.push_back(CornersWithin(outlines_[i], marks_[i][span], marks_[i][span + 1]));
    }
    const auto master =
        static_cast<std::size_t>(std::ranges::max_element(corners, {}, &Corners::size) - corners.begin());
    const auto placesOn = [&](std::size_t outline, const Corners& within) {
      Places places{marks_[outline][span]};
      for (const std::size_t corner : within) places.push_back(outlines_[outline].PlaceOf(corner));
      places.push_back(marks_[outline][span + 1]);
      return places;
    };
    const Places onMaster = placesOn(master, corners[master]);
    for (std::size_t i = 0; i < outlines_.size(); ++i) {
      if (corners[i].size() == corners[master].size()) continue;
      const Places own = placesOn(i, corners[i]);
      Corners pairs = Pair(i, corners[i], master, corners[master]);
      for (std::size_t& pair : pairs) ++pair;
      pairs.insert(pairs.begin(), 0);
      pairs.push_back(corners[master].size() + 1);
      for (std::size_t known = 0; known + 1 < pairs.size(); ++known) {
        const std::size_t from = pairs[known], to = pairs[known + 1];
        for (std::size_t missing = from + 1; missing < to; ++missing) {
          const double share = (onMaster[missing] - onMaster[from]) / (onMaster[to] - onMaster[from]);
          outlines_[i].Divide(own[known] + share * (own[known + 1] - own[known]));
        }
      }
    }
  }
  const auto count = [](const Outline& outline) { return outline.Stretches().size(); };
  const bool areAlike = std::ranges::count(outlines_, count(outlines_[0]), count) == std::ssize(outlines_);
  return areAlike ? HWxResult() : Fail(E_LoftSections, 307);
}

}  // namespace

HWxResult MatchOutlines(std::vector<Outline>& outlines, std::span<const gp_Ax3> frames,
                        std::span<const MappedPoints> mapping, bool isClosed) {
  Matcher matcher(outlines, frames, isClosed);
  matcher.TurnAround();
  if (mapping.empty() && outlines[0].IsClosed()) {
    matcher.FindStarts();
    if (isClosed && matcher.IsTwistedRound()) return Fail(E_LoftSections, 317);
  }
  if (isClosed && matcher.TurnsRound()) return Fail(E_LoftSections, 318);
  HWX_TRY(matcher.Map(mapping));
  return matcher.DivideAlike();
}

}  // namespace zox
