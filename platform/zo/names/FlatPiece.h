#pragma once

#include <functional>
#include <gp_Pnt2d.hxx>
#include <gp_Vec2d.hxx>
#include <vector>

namespace zox {

// A straight piece of an outline in a plane, an arc or a whole circle
struct FlatPiece {
  gp_Pnt2d start, end;
  gp_Pnt2d centre;
  double radius = 0;  // 0: straight
  double turn = 0;    // the angle of an arc, above zero when it runs counterclockwise

  bool IsWhole() const;       // a circle
  double AreaBeside() const;  // what it adds to the area of its outline
  double DistanceTo(const gp_Pnt2d& point) const;
  int CrossingsFrom(const gp_Pnt2d& point) const;  // of a ray along X
};

struct FlatBox {
  double low[2], high[2];

  bool Meets(const FlatBox& other) const {
    return low[0] <= other.high[0] && other.low[0] <= high[0] && low[1] <= other.high[1] && other.low[1] <= high[1];
  }
  void Add(const FlatBox& other);
};
FlatBox BoxOf(const FlatPiece& piece);  // wider by as much as two pieces have to keep apart

// Whether the two keep clear of each other.
bool AreApart(const FlatPiece& a, const FlatPiece& b);
// Whether the second piece begins where the first one ends, and they meet nowhere else. Of two that go round together
// the first one also begins where the second one ends.
bool IsCorner(const FlatPiece& a, const FlatPiece& b, bool goRound = false);

// Whether all pairs of boxes that meet pass. Looks only at those that lie above each other: there may be thousands.
bool AllThatMeet(const std::vector<FlatBox>& boxes, const std::function<bool(std::size_t, std::size_t)>& passes);

}  // namespace zox
