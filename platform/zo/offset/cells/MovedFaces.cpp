/*
 * Makes the finite faces that cut space: moved surfaces trimmed wide enough to run past their new
 * neighbours, plus walls and tubes where moving opens a gap. Extents begins with the parameter
 * boxes of the old faces, widens them along edges, at corners and at tips, and last takes back the
 * sides that must stay ends. MakeMovedFaces then raises each surface within its box and closes the
 * gaps over edges. Where faces stand and meet comes from the swept space, which has to be fully
 * built before.
 */
#include "zo/offset/cells/MovedFaces.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRepTools.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "zo/body/Kernel.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\MovedFaces"};
constexpr double kTurn = 2 * std::numbers::pi;
constexpr std::array kPlaces{0.0, 0.25, 0.5, 0.75, 1.0};  // along an edge

// How far each face has to go on, by its parameters
class Extents {
 public:
  Extents(const Topology& body, const SweptSpace& swept) : swept_(swept), boxes_(swept.Faces().count) {
    for (std::uint32_t i = 0; i < boxes_.size(); ++i) {
      double u0, u1, v0, v1;
      BRepTools::UVBounds(body.Kernel().faces[swept.Faces().first + i], u0, u1, v0, v1);
      boxes_[i].Update(u0, v0, u1, v1);
    }
    // The boxes as the body has them: EndAtSmoothSides runs last and puts sides back to these.
    const std::vector<Bnd_Box2d> own = boxes_;
    for (const SweptSpace::Edge& edge : swept.Edges()) {
      if (Continue(edge)) continue;
      ContinueAcross(edge.first.face, edge.second.face);
      ContinueAcross(edge.second.face, edge.first.face);
    }
    for (const SweptSpace::Corner& corner : swept.Corners()) Continue(corner);
    for (std::uint32_t face = swept.Faces().first; face < swept.Faces().End(); ++face) {
      if (swept.TipOf(face)) Reach(face, *swept.TipOf(face));
    }
    EndAtSmoothSides(own);
  }

  const Bnd_Box2d& Of(std::uint32_t face) const { return boxes_[face - swept_.Faces().first]; }

 private:
  // Over a sharp edge a little beyond the moved neighbour, over a smooth one not at all: but a flat face that ended at
  // a bent smooth edge would only touch it, and be lost. False when the moved faces no longer meet all along the edge.
  bool Continue(const SweptSpace::Edge& edge) {
    if (edge.isSmooth) ContinueOverVanished(edge);
    const bool isLine = edge.curve.GetType() == GeomAbs_Line;
    // A round edge is closed by a tube or a wall, and along a straight smooth one no face has to
    // grow.
    if (edge.isRound || (edge.isSmooth && isLine)) return true;
    bool meets = true;
    const double margin = 0.3 * swept_.Farthest();
    // Three points do for a line; a curve gets 25, and ReachBetween makes up for what lies between
    // them.
    const int steps = isLine ? 2 : 24;
    std::array<std::vector<gp_Pnt2d>, 2> ways;
    for (int i = 0; i <= steps; ++i) {
      gp_Pnt point;
      const double share = static_cast<double>(i) / steps;
      const std::array sides{swept_.SideAt(edge, false, share, point), swept_.SideAt(edge, true, share, point)};
      // Moves the point from the old edge to where the moved faces meet. Where they do not, the
      // point is of no use, and the result tells the caller.
      if (!edge.isSmooth && !swept_.Meet(std::array{sides[0].face, sides[1].face}, point)) {
        meets = false;
        continue;
      }
      for (const std::size_t side : {0, 1}) {
        if (edge.isSmooth && swept_.SurfaceOf(sides[side].face).IsRoundByU()) continue;
        Reach(sides[side].face, point);
        // With a farthest move of 10 this is 3 beyond the meeting, so that the two faces cross
        // rather than just touch.
        ways[side].push_back(Reach(sides[side].face, point.Translated(sides[side].out * margin)));
      }
    }
    ReachBetween(edge.first.face, ways[0]);
    ReachBetween(edge.second.face, ways[1]);
    return meets;
  }

  // Where a neighbour draws back, up to where its own surface goes on behind that
  void ContinueAcross(std::uint32_t face, std::uint32_t next) {
    // Looks on the far side of the neighbour for a face that lies in the same surface and moves
    // alike. Say two flats at one level, parted by a rib that they rise over, both move by 2: each
    // is continued up to the other's edge.
    const std::span<const std::uint32_t> pieces = swept_.SmoothNeighboursOf(next);
    const auto isNext = [&](std::uint32_t other) {
      return other == next || std::ranges::find(pieces, other) != pieces.end();
    };
    for (const SweptSpace::Edge& edge : swept_.Edges()) {
      for (const bool isSecond : {false, true}) {
        const std::uint32_t behind = (isSecond ? edge.second : edge.first).face;
        // Compared exactly: two faces of one surface stay in one surface just when they move by
        // the same distance.
        if (behind == face || swept_.DistanceOf(behind) != swept_.DistanceOf(face)) continue;
        if (!isNext((isSecond ? edge.first : edge.second).face) || !GoesOnIn(face, edge, isSecond)) continue;
        for (const double share : kPlaces) {
          gp_Pnt point;
          swept_.SideAt(edge, isSecond, share, point);
          Reach(face, point);
        }
      }
    }
  }

  bool GoesOnIn(std::uint32_t face, const SweptSpace::Edge& edge, bool second) const {
    for (const double share : kPlaces) {
      gp_Pnt point;
      const SweptSpace::Side side = swept_.SideAt(edge, second, share, point);
      const PlainSurface& surface = swept_.SurfaceOf(face);
      // Both tests are needed, since a face can lie in the same surface and look the other way.
      if (std::abs(surface.HeightOf(point)) > 1e-6 || surface.UpAt(point).Dot(side.up) < 1 - 1e-6) return false;
    }
    return true;
  }

  // Where a smooth neighbour vanishes, up to the one behind that
  void ContinueOverVanished(const SweptSpace::Edge& edge) {
    const bool isSecond = swept_.Vanishes(edge.first.face);
    // Goes on only if exactly one side vanishes; isSecond then names the one that stays.
    if (isSecond == swept_.Vanishes(edge.second.face)) return;
    for (const std::uint32_t behind : swept_.SmoothNeighboursOf((isSecond ? edge.first : edge.second).face)) {
      for (const double share : kPlaces) {
        gp_Pnt point;
        const SweptSpace::Side side = swept_.SideAt(edge, isSecond, share, point);
        // Neither test depends on the share, so one look settles it for this neighbour.
        if (behind == side.face || swept_.Vanishes(behind)) break;
        if (!swept_.Meet(std::array{side.face, behind}, point)) continue;
        Reach(side.face, point.Translated(side.out * (0.3 * swept_.Farthest())));
      }
    }
  }

  // A curve may turn between two of its points.
  void ReachBetween(std::uint32_t face, const std::vector<gp_Pnt2d>& way) {
    for (std::size_t i = 1; i + 1 < way.size(); ++i) {
      gp_Pnt2d turn = way[i];
      for (const int axis : {1, 2}) {
        const double before = way[i - 1].Coord(axis), at = way[i].Coord(axis), after = way[i + 1].Coord(axis);
        // Skipped unless the middle value stands out above or below both others, which also keeps
        // the divisor below from being zero.
        if ((at - before) * (at - after) <= 0) continue;
        // The peak of the parabola through three evenly spaced values: for 0, 3 and 2 it is 3 - 4
        // / (8 * -4) = 3.125.
        turn.SetCoord(axis, at - (after - before) * (after - before) / (8 * (before - 2 * at + after)));
      }
      boxes_[face - swept_.Faces().first].Add(turn);
    }
  }

  void Continue(const SweptSpace::Corner& corner) {
    if (corner.rounds.empty()) {  // else tubes close the gap
      for (const auto& [face, end] : corner.passed) ContinueAcross(face, end);
    }
    for (const gp_Pnt& point : corner.meetings) {
      for (const std::uint32_t face : corner.faces) {
        // The meeting was found from some of the faces at the corner. Others take it only if it
        // lies on their moved surface too; else they would grow for nothing.
        if (std::abs(swept_.SurfaceOf(face).HeightOf(point) - swept_.DistanceOf(face)) < 1e-6) Reach(face, point);
      }
    }
    for (const auto& [way, sides] : corner.rounds) {  // the tube there ends at the others
      const gp_Vec first = swept_.SurfaceOf(sides[0]).UpAt(corner.point),
                   second = swept_.SurfaceOf(sides[1]).UpAt(corner.point);
      for (const std::uint32_t face : corner.faces) {
        if (face == sides[0] || face == sides[1]) continue;
        for (const gp_Vec& up : {first, second, (first + second).Normalized()}) {
          // Beyond the tube, whose radius is no more than that distance: at 10, the face reaches
          // 13 out along both normals and midway between them. The signed distance makes this work
          // inwards as well.
          Reach(face, corner.point.Translated(up * (1.3 * swept_.DistanceOf(sides[0]))));
        }
      }
    }
  }

  // A side along which a face goes over smoothly into others that move alike stays its end. Beyond it, the face would
  // run along them so closely that the kernel finds no way between them.
  void EndAtSmoothSides(const std::vector<Bnd_Box2d>& own) {
    std::vector<Sides> smooth(own.size());
    for (const SweptSpace::Edge& edge : swept_.Edges()) {
      const std::uint32_t first = edge.first.face, second = edge.second.face;
      const bool moveAlike =
          swept_.DistanceOf(first) == swept_.DistanceOf(second) && !swept_.Vanishes(first) && !swept_.Vanishes(second);
      if (!edge.isSmooth || !moveAlike) continue;
      for (const bool isSecond : {false, true}) {
        const std::uint32_t face = (isSecond ? second : first) - swept_.Faces().first;
        AddSmooth(edge, isSecond, own[face], smooth[face]);
      }
    }
    for (std::size_t face = 0; face < own.size(); ++face) {
      const Sides before = SidesOf(own[face]);
      Sides now = SidesOf(boxes_[face]);
      for (std::size_t side = 0; side < now.size(); ++side) {
        const std::size_t along = 1 - side % 2;
        // Smooth edges must take up the whole side. One that is 10 long is put back if they add up
        // from 4 and 6, but stays widened if just the 4 is smooth.
        if (smooth[face][side] > (before[along + 2] - before[along]) * (1 - 1e-6)) now[side] = before[side];
      }
      // Emptied first, since Update can only widen.
      boxes_[face].SetVoid();
      boxes_[face].Update(now[0], now[1], now[2], now[3]);
    }
  }

  using Sides = std::array<double, 4>;  // least u and v, and greatest

  static Sides SidesOf(const Bnd_Box2d& box) {
    Sides sides;
    box.Get(sides[0], sides[1], sides[2], sides[3]);
    return sides;
  }

  // Adds to the side on which a smooth edge lies how much of it that takes.
  void AddSmooth(const SweptSpace::Edge& edge, bool second, const Bnd_Box2d& own, Sides& smooth) const {
    // Start, middle and end must share the side; a curve that merely touches it does not count.
    std::array<gp_Pnt2d, 3> way;
    for (std::size_t i = 0; i < way.size(); ++i) {
      gp_Pnt point;
      const SweptSpace::Side side = swept_.SideAt(edge, second, static_cast<double>(i) / 2, point);
      way[i] = ParametersNear(own, side.face, point);
    }
    const Sides sides = SidesOf(own);
    for (std::size_t side = 0; side < sides.size(); ++side) {
      const int across = side % 2 == 0 ? 1 : 2, along = 3 - across;
      const auto isOnSide = [&](const gp_Pnt2d& at) { return std::abs(at.Coord(across) - sides[side]) < 1e-6; };
      if (std::ranges::all_of(way, isOnSide)) smooth[side] += std::abs(way[2].Coord(along) - way[0].Coord(along));
    }
  }

  gp_Pnt2d ParametersNear(const Bnd_Box2d& box, std::uint32_t face, const gp_Pnt& point) const {
    const PlainSurface& surface = swept_.SurfaceOf(face);
    gp_Pnt2d at = surface.ParametersOf(point);
    double u0, v0, u1, v1;
    box.Get(u0, v0, u1, v1);
    // Round parameters repeat with each turn. For a box from 6 to 7, a point at 0.3 is taken as
    // 0.3 + 6.28 = 6.58; otherwise the box would grow nearly all the way round.
    if (surface.IsRoundByU()) at.SetX(at.X() + kTurn * std::round(((u0 + u1) / 2 - at.X()) / kTurn));
    if (surface.IsRoundByV()) at.SetY(at.Y() + kTurn * std::round(((v0 + v1) / 2 - at.Y()) / kTurn));
    return at;
  }

  gp_Pnt2d Reach(std::uint32_t face, const gp_Pnt& point) {
    Bnd_Box2d& box = boxes_[face - swept_.Faces().first];
    const gp_Pnt2d at = ParametersNear(box, face, point);
    box.Add(at);
    return at;
  }

  const SweptSpace& swept_;
  std::vector<Bnd_Box2d> boxes_;
};

// Past an end where a neighbour may move away
std::pair<gp_Pnt, gp_Pnt> LineOf(const SweptSpace::Edge& edge, double further) {
  // goesOn counts as 0 or 1: with 20 further and just the first set, the line starts 20 early and
  // ends where it did. Meant for lines, whose parameter is a length.
  return {edge.curve.Value(edge.curve.FirstParameter() - further * edge.goesOn[0]),
          edge.curve.Value(edge.curve.LastParameter() + further * edge.goesOn[1])};
}

// Where a face parts from a smooth neighbour, or from one that stays, it stands on their edge.
HWxResult MakeWall(const SweptSpace& swept, const SweptSpace::Edge& edge, TopoDS_Shape& wall) {
  // Low is the one that moves less. The wall stands between the two heights along the normal of
  // the other: with 2 and 5 it goes from 2 to 5, and inwards from -2 to -5.
  SweptSpace::Side low = edge.first, high = edge.second;
  if (std::abs(swept.DistanceOf(low.face)) > std::abs(swept.DistanceOf(high.face))) std::swap(low, high);
  const double from = swept.DistanceOf(low.face), to = swept.DistanceOf(high.face);
  if (edge.curve.GetType() == GeomAbs_Line) {
    const auto [start, end] = LineOf(edge, 2 * swept.Farthest());
    const gp_Vec foot = high.up * from;
    const TopoDS_Edge line = BRepBuilderAPI_MakeEdge(start.Translated(foot), end.Translated(foot));
    wall = BRepPrimAPI_MakePrism(line, high.up * (to - from)).Shape();
  } else if (edge.curve.GetType() == GeomAbs_Circle) {
    const gp_Pnt start = edge.curve.Value(edge.curve.FirstParameter());
    const gp_Vec up = swept.SurfaceOf(high.face).UpAt(start);
    const TopoDS_Edge line = BRepBuilderAPI_MakeEdge(start.Translated(up * from), start.Translated(up * to));
    const double turn = edge.curve.LastParameter() - edge.curve.FirstParameter();
    wall = BRepPrimAPI_MakeRevol(line, edge.curve.Circle().Axis(), turn).Shape();
  } else {
    return Fail(E_InvalidResult, 128);
  }
  return {};
}

// About a ridge beyond which its moved faces never meet again
HWxResult MakeTube(const SweptSpace& swept, const SweptSpace::Edge& edge, TopoDS_Shape& tube) {
  // The lesser way, so that the tube ends where the wall of the same edge starts: with moves of 3
  // and 5, the tube has radius 3 and the wall covers 3 to 5.
  const double radius =
      std::min(std::abs(swept.DistanceOf(edge.first.face)), std::abs(swept.DistanceOf(edge.second.face)));
  if (edge.curve.GetType() == GeomAbs_Line) {
    const auto [start, end] = LineOf(edge, 2 * swept.Farthest());
    const double side = swept.DistanceOf(edge.first.face) < 0 ? -1 : 1;
    // About their cross product, one normal turns to the other by less than half a turn, so the
    // angle used below is the gap itself. Inwards, both are flipped to point the way the faces
    // move.
    const gp_Vec from = edge.first.up * side, to = edge.second.up * side, axis = from.Crossed(to);
    // The cylinder grows along its axis, so it has to start at the end from which that points
    // along the edge.
    const gp_Pnt& foot = axis.Dot(gp_Vec(start, end)) > 0 ? start : end;
    const Handle(Geom_Surface) round = new Geom_CylindricalSurface(gp_Ax3(foot, axis, from), radius);
    tube = BRepBuilderAPI_MakeFace(round, 0, from.Angle(to), 0, start.Distance(end), 1e-7);
  } else if (edge.curve.GetType() == GeomAbs_Circle && edge.curve.Circle().Radius() > radius) {
    const gp_Circ circle = edge.curve.Circle();
    // No bounds are given, so an arc gets the full ring too. A circle no wider than the tube is
    // refused, as the ring would run into itself.
    tube = BRepBuilderAPI_MakeFace(new Geom_ToroidalSurface(circle.Position(), circle.Radius(), radius), 1e-7);
  } else {
    return Fail(E_InvalidResult, 147);
  }
  return {};
}

}  // namespace

HWxResult MakeMovedFaces(const Topology& body, const SweptSpace& swept, std::vector<MovedFace>& faces) {
  const Extents extents(body, swept);
  for (std::uint32_t face = swept.Faces().first; face < swept.Faces().End(); ++face) {
    const TopoDS_Face moved = swept.SurfaceOf(face).Risen(swept.DistanceOf(face), extents.Of(face));
    if (!moved.IsNull()) faces.push_back({moved, EntityKind::Face, face});
  }
  for (const SweptSpace::Edge& edge : swept.Edges()) {
    const double first = swept.DistanceOf(edge.first.face), second = swept.DistanceOf(edge.second.face);
    const bool vanishes = swept.Vanishes(edge.first.face) || swept.Vanishes(edge.second.face);
    TopoDS_Shape tube, wall;
    if (edge.isRound && first != 0 && second != 0) HWX_TRY(MakeTube(swept, edge, tube));
    // A sharp edge that is not round needs no closing, as its faces were continued until they
    // meet. Where one side of a round edge stays, there is just the wall, from 0 on.
    if ((edge.isRound || edge.isSmooth) && first != second && !vanishes) HWX_TRY(MakeWall(swept, edge, wall));
    // A closing that was not made is a null shape, in which the explorer finds nothing.
    for (const TopoDS_Shape& closing : {tube, wall}) {
      for (TopExp_Explorer face(closing, TopAbs_FACE); face.More(); face.Next()) {
        faces.push_back({TopoDS::Face(face.Current()), EntityKind::Edge, edge.index});
      }
    }
  }
  return {};
}

}  // namespace zox
