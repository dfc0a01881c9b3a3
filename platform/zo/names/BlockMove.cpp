/*
 * Lists the moves that lay one box against the corners of another, and applies moves to points,
 * directions and boxes. MovesBetween goes through the 48 right-angled turns and mirrorings and
 * hands each to AddMoves, which works out the scale and the shifts.
 */
#include "zo/names/BlockMove.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace zox {
namespace {

constexpr double kSame = 1e-5;

// By one turn: to all eight corners, less those that are reached together.
void AddMoves(BlockMove move, const Sides& from, const Sides& to, std::vector<BlockMove>& moves) {
  // Scale is still 1 and shift zero here, so this is the turn alone, from which both are derived
  // below.
  const Sides turned = move(from);
  const auto fits = [&](int axis, double scale) {
    return std::abs(SizeOf(turned, axis) * scale - SizeOf(to, axis)) < kSame;
  };
  const double scale = Diagonal(to) / Diagonal(from);
  if (std::abs(scale - 1) > 1e-6 && fits(0, scale) && fits(1, scale) && fits(2, scale)) move.scale = scale;
  for (int corner = 0; corner < 8; ++corner) {
    bool isNew = true;
    for (int axis = 0; axis < 3; ++axis) {
      const bool isHigh = corner >> axis & 1;
      const int side = isHigh ? axis + 3 : axis;
      // Where the sizes agree, the low and the high side need the same shift, so only the low one
      // counts. From 0..2 to 10..15 the shifts are 10 and 13; to 10..12 both are 10.
      isNew &= !(isHigh && fits(axis, move.scale));
      move.shift.SetCoord(axis + 1, to[side] - turned[side] * move.scale);
    }
    if (isNew) moves.push_back(move);
  }
}

}  // namespace

double SizeOf(const Sides& box, int axis) { return box[axis + 3] - box[axis]; }

double Diagonal(const Sides& box) { return std::hypot(SizeOf(box, 0), SizeOf(box, 1), SizeOf(box, 2)); }

bool AreEqual(const Sides& a, const Sides& b) {
  return std::ranges::equal(a, b, [](double one, double other) { return std::abs(one - other) < kSame; });
}

double Common(const Sides& a, const Sides& b) {
  double share = 1;
  for (int i = 0; i < 3; ++i) {
    const double both = std::min(a[i + 3], b[i + 3]) - std::max(a[i], b[i]);
    const double all = std::max(a[i + 3], b[i + 3]) - std::min(a[i], b[i]);
    if (all < 2 * kSame) continue;
    // Boxes that only touch share nothing. Otherwise the shares multiply: 0..4 and 2..6 have 2 of
    // 6 in common, a third.
    if (both < kSame) return 0;
    share *= both / all;
  }
  return share;
}

gp_XYZ BlockMove::Turned(const gp_XYZ& way) const {
  return {signs.X() * way.Coord(axes[0] + 1), signs.Y() * way.Coord(axes[1] + 1), signs.Z() * way.Coord(axes[2] + 1)};
}

gp_XYZ BlockMove::Back(const gp_XYZ& point) const {
  const gp_XYZ from = (point - shift) / scale;
  gp_XYZ back;
  // Turned takes coordinate i from axes[i], so this puts it back there. A sign undoes itself.
  for (int i = 0; i < 3; ++i) back.SetCoord(axes[i] + 1, signs.Coord(i + 1) * from.Coord(i + 1));
  return back;
}

Sides BlockMove::operator()(const Sides& box) const {
  const gp_XYZ a = (*this)(gp_XYZ(box[0], box[1], box[2])), b = (*this)(gp_XYZ(box[3], box[4], box[5]));
  Sides moved;
  // A negative sign swaps the low and the high side, so they are put in order again.
  for (int i = 0; i < 3; ++i) std::tie(moved[i], moved[i + 3]) = std::minmax({a.Coord(i + 1), b.Coord(i + 1)});
  return moved;
}

bool BlockMove::IsMirroring() const {
  // The axes are in cyclic order, as in 1, 2, 0, when the second follows the first. Swapping two
  // axes mirrors, and so does each negative sign; two such mirrorings make a turn.
  const bool isEven = (axes[1] - axes[0] + 3) % 3 == 1;
  return (signs.X() * signs.Y() * signs.Z() > 0) != isEven;
}

std::vector<BlockMove> MovesBetween(const Sides& from, const Sides& to) {
  std::vector<BlockMove> moves;
  BlockMove turn;
  do {
    for (int signs = 0; signs < 8; ++signs) {
      // The shift and scale of turn are never set, as AddMoves changes its own copy.
      turn.signs = {signs & 1 ? -1. : 1., signs & 2 ? -1. : 1., signs & 4 ? -1. : 1.};
      AddMoves(turn, from, to, moves);
    }
  } while (std::ranges::next_permutation(turn.axes).found);
  return moves;
}

}  // namespace zox
