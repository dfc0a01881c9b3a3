/*
 * Works out how straight pieces and arcs of a flat outline lie to each other and to points.
 * AreaBeside and CrossingsFrom give what one piece adds to a sum over a closed outline. AreApart
 * and IsCorner judge a pair, using the distances from ends first and the crossings of whole lines
 * or circles after that. AllThatMeet spares such tests for pairs whose boxes are clear of each
 * other.
 */
#include "zo/names/FlatPiece.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "zo/body/Reach.h"

namespace zox {
namespace {

constexpr double kRound = 2 * std::numbers::pi;

gp_Pnt2d PointAt(const FlatPiece& arc, double angle) {
  return arc.centre.Translated(arc.radius * gp_Vec2d(std::cos(angle), std::sin(angle)));
}
double StartAngle(const FlatPiece& arc) {
  return std::atan2(arc.start.Y() - arc.centre.Y(), arc.start.X() - arc.centre.X());
}

// Whether the arc passes the point, which lies on its circle.
bool Passes(const FlatPiece& arc, const gp_Pnt2d& point) {
  if (arc.IsWhole()) return true;
  const gp_Vec2d to(arc.centre, point);
  if (to.SquareMagnitude() == 0) return true;
  // Measured from the start in the direction of the arc, from 0 up to a full round. For a quarter
  // turn clockwise, a point 30 degrees clockwise from the start gives 30 and passes; one 30
  // degrees the other way gives 330 and doesn't.
  const double angle = gp_Vec2d(arc.centre, arc.start).Angle(to) * (arc.turn > 0 ? 1 : -1);
  return (angle < 0 ? angle + kRound : angle) <= std::abs(arc.turn);
}
bool Has(const FlatPiece& piece, const gp_Pnt2d& point) {
  if (piece.radius > 0) return Passes(piece, point);
  // Holds for points on the line of the piece: between the ends, both vectors point the same way.
  // The ends themselves give 0 and belong to it.
  return gp_Vec2d(piece.start, point).Dot(gp_Vec2d(point, piece.end)) >= 0;
}

// Where the whole lines or circles of two pieces cross, or come nearest to each other if they just miss.
std::vector<gp_Pnt2d> Crossings(const FlatPiece& a, const FlatPiece& b) {
  const auto both = [](const gp_Pnt2d& middle, const gp_Vec2d& along, double square) {
    // On a near miss the square is below zero. Taken as 0, it gives the nearest point twice.
    const gp_Vec2d aside = along * std::sqrt(std::max(0.0, square));
    return std::vector{middle.Translated(aside), middle.Translated(-aside)};
  };
  if (a.radius == 0) {
    const gp_Vec2d along = gp_Vec2d(a.start, a.end).Normalized(), to(a.start, b.centre);
    const gp_Pnt2d foot = a.start.Translated(along * to.Dot(along));
    const double distance = foot.Distance(b.centre);
    if (distance > b.radius + kNearest) return {};
    return both(foot, along, b.radius * b.radius - distance * distance);
  }
  const double between = a.centre.Distance(b.centre);
  const bool areApart = between > a.radius + b.radius + kNearest || between < std::abs(a.radius - b.radius) - kNearest;
  // Circles about one centre have no line between centres to work along. Where they coincide,
  // AreApart finds arcs that overlap by their ends.
  if (areApart || between < kNearest) return {};
  const gp_Vec2d to = gp_Vec2d(a.centre, b.centre) / between;
  // How far the line through both crossings lies from the first centre. With radii 5 and 5 and
  // centres 6 apart it is 3, and the crossings lie 4 to either side.
  const double along = (between * between + a.radius * a.radius - b.radius * b.radius) / (2 * between);
  return both(a.centre.Translated(to * along), to.GetNormal(), a.radius * a.radius - along * along);
}

bool LinesCross(const FlatPiece& a, const FlatPiece& b) {
  const auto side = [](const FlatPiece& line, const gp_Pnt2d& point) {
    return gp_Vec2d(line.start, line.end).Crossed(gp_Vec2d(line.start, point)) > 0;
  };
  return side(a, b.start) != side(a, b.end) && side(b, a.start) != side(b, a.end);
}

gp_Vec2d DirectionAt(const FlatPiece& piece, const gp_Pnt2d& end) {
  if (piece.radius == 0) return gp_Vec2d(piece.start, piece.end);
  // GetNormal turns clockwise, from (x, y) to (y, -x), so a counterclockwise arc needs the
  // opposite. The length is the radius, not 1.
  return gp_Vec2d(piece.centre, end).GetNormal() * (piece.turn > 0 ? -1 : 1);
}

}  // namespace

bool FlatPiece::IsWhole() const { return std::abs(turn) >= kRound; }

double FlatPiece::AreaBeside() const {
  // The triangle from the origin to both ends, plus the segment between chord and arc. Only the
  // sum round a closed outline is free of the origin; it is positive when that runs
  // counterclockwise. A whole circle gives half of radius² times 2 pi.
  return (start.XY().Crossed(end.XY()) + radius * radius * (turn - (IsWhole() ? 0 : std::sin(turn)))) / 2;
}

double FlatPiece::DistanceTo(const gp_Pnt2d& point) const {
  if (radius > 0) {
    // In the centre, too, Passes says yes, and the distance is the radius.
    if (Passes(*this, point)) return std::abs(centre.Distance(point) - radius);
    return std::min(start.Distance(point), end.Distance(point));
  }
  const gp_Vec2d along(start, end), to(start, point);
  const double share = std::clamp(to.Dot(along) / along.SquareMagnitude(), 0.0, 1.0);
  return (to - along * share).Magnitude();
}

int FlatPiece::CrossingsFrom(const gp_Pnt2d& point) const {
  const auto isAbove = [&](const gp_Pnt2d& one) { return one.Y() > point.Y(); };
  if (radius == 0) {
    // An end at the very height of the point counts as below. So a corner on the ray is counted
    // consistently by both its pieces, and level pieces, which would divide by zero, drop out
    // here.
    if (isAbove(start) == isAbove(end)) return 0;
    const double share = (point.Y() - start.Y()) / (end.Y() - start.Y());
    return start.X() + share * (end.X() - start.X()) > point.X();
  }
  // An arc in parts that only rise or only fall: between its top and its bottom
  const double first = StartAngle(*this), last = first + turn, half = std::numbers::pi;
  const double height = point.Y() - centre.Y();
  const double aside = std::sqrt(std::max(0.0, radius * radius - height * height));
  int crossings = 0;
  gp_Pnt2d from = start;
  for (double angle = first; angle != last;) {
    // Tops and bottoms lie at (step + 0.5) * pi. From angle 0 counterclockwise, turns is -0.5 and
    // step 0, so the first part ends at pi / 2. The 1e-9 keeps rounding from finding the same top
    // again, which would leave the loop standing still.
    const double turns = angle / half - 0.5,
                 step = turn > 0 ? std::floor(turns + 1e-9) + 1 : std::ceil(turns - 1e-9) - 1;
    const double next = turn > 0 ? std::min(last, (step + 0.5) * half) : std::max(last, (step + 0.5) * half);
    // The last part takes the end as given, not as computed, so that the next piece, starting
    // there, agrees on whether it is above.
    const gp_Pnt2d to = next == last ? end : PointAt(*this, next);
    const bool isRight = std::cos((angle + next) / 2) > 0;
    if (isAbove(from) != isAbove(to) && centre.X() + (isRight ? aside : -aside) > point.X()) ++crossings;
    from = to;
    angle = next;
  }
  return crossings;
}

void FlatBox::Add(const FlatBox& other) {
  for (const int axis : {0, 1}) {
    low[axis] = std::min(low[axis], other.low[axis]);
    high[axis] = std::max(high[axis], other.high[axis]);
  }
}

FlatBox BoxOf(const FlatPiece& piece) {
  const double reach = kNearest;
  const gp_Pnt2d &a = piece.start, &b = piece.end, &c = piece.centre;
  if (piece.radius > 0) {
    const double out = piece.radius + reach;
    // The box of the whole circle, even for a short arc: larger than needed, but it misses
    // nothing.
    return {{c.X() - out, c.Y() - out}, {c.X() + out, c.Y() + out}};
  }
  return {{std::min(a.X(), b.X()) - reach, std::min(a.Y(), b.Y()) - reach},
          {std::max(a.X(), b.X()) + reach, std::max(a.Y(), b.Y()) + reach}};
}

bool AreApart(const FlatPiece& a, const FlatPiece& b) {
  // Puts the straight piece first, as Crossings needs it.
  if (a.radius > 0 && b.radius == 0) return AreApart(b, a);
  const double nearest =
      std::min({a.DistanceTo(b.start), a.DistanceTo(b.end), b.DistanceTo(a.start), b.DistanceTo(a.end)});
  if (nearest <= kNearest) return false;
  if (b.radius == 0) return !LinesCross(a, b);
  return std::ranges::none_of(Crossings(a, b), [&](const gp_Pnt2d& point) { return Has(a, point) && Has(b, point); });
}

bool IsCorner(const FlatPiece& a, const FlatPiece& b, bool goRound) {
  if (!goRound && (a.DistanceTo(b.end) <= kNearest || b.DistanceTo(a.start) <= kNearest)) return false;
  const bool areLines = a.radius == 0 && b.radius == 0;
  const gp_Vec2d back = -DirectionAt(a, a.end), on = DirectionAt(b, b.start);
  const double least = areLines ? kNearest : kSmoothFaces;
  // The second piece runs back over the first. Going straight on is fine, as back and on are then
  // opposite and their product is negative.
  if (back.Dot(on) > 0 && std::abs(back.Crossed(on)) <= least * back.Magnitude() * on.Magnitude()) return false;
  // Two lines that don't overlap meet once at most, so they can't close an outline.
  if (areLines) return !goRound;
  const auto isElsewhere = [&](const gp_Pnt2d& point) {
    return point.Distance(b.start) > kNearest && !(goRound && point.Distance(a.start) <= kNearest) && Has(a, point) &&
           Has(b, point);
  };
  return std::ranges::none_of(a.radius == 0 ? Crossings(a, b) : Crossings(b, a), isElsewhere);
}

bool AllThatMeet(const std::vector<FlatBox>& boxes, const std::function<bool(std::size_t, std::size_t)>& passes) {
  if (boxes.empty()) return true;
  FlatBox all = boxes.front();
  for (const FlatBox& box : boxes) all.Add(box);
  // Sweeps along the direction in which the boxes spread furthest, where fewer of them tend to
  // overlap.
  const int axis = all.high[0] - all.low[0] >= all.high[1] - all.low[1] ? 0 : 1;
  std::vector<std::size_t> order(boxes.size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::sort(order, {}, [&](std::size_t box) { return boxes[box].low[axis]; });
  for (auto one = order.begin(); one != order.end(); ++one) {
    // Sorted by their low sides, all later boxes begin beyond this one as soon as one does. With
    // 0..3, 2..4 and 7..9, the first is compared with the second only.
    for (auto other = one + 1; other != order.end() && boxes[*other].low[axis] <= boxes[*one].high[axis]; ++other) {
      // Passes gets the lower index first, whatever the sorting did, so it may depend on the order
      // of the two.
      const auto [first, second] = std::minmax(*one, *other);
      if (boxes[first].Meets(boxes[second]) && !passes(first, second)) return false;
    }
  }
  return true;
}

}  // namespace zox
