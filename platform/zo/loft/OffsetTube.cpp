/*
 * Moves the faces of a solid whose four-edged sides run round between two flat ends, and builds
 * the solid anew. RingAt reads off the sides in order with their corners, and MovedSide gives
 * points on a moved side. Tube first solves for the corners where two sides meet a moved end, then
 * for points along the edges between those corners, and makes splines from the results. OffsetTube
 * adds the flat ends, orients the shell and names the faces. A point on an edge is solved once and
 * serves both sides beside it, so that their borders agree.
 */
#include "zo/loft/OffsetTube.h"

#include <BOPTools_AlgoTools.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepGProp.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GProp_GProps.hxx>
#include <Geom_BezierSurface.hxx>
#include <Geom_Plane.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <gp_Pln.hxx>
#include <gp_Pnt2d.hxx>
#include <map>
#include <math_Gauss.hxx>
#include <math_Matrix.hxx>
#include <optional>

#include "zo/Kernel.h"
#include "zo/MoveSplines.h"
#include "zo/loft/CrossesItself.h"
#include "zo/loft/Skin.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\loft\\OffsetTube"};
// Corners are matched within 10 * kNear. Solve stops early below kExact, and settles for kNear /
// 10 when its rounds run out. kClose is how far a spline may stray from its moved side.
constexpr double kNear = 1e-6, kExact = 1e-10, kClose = 1e-5;
constexpr int kDegree = 5;

// One of the sides, moved. Its first parameter goes round the tube, the second from end to end; both are 0 to 1 on the
// face, and it goes on beyond.
class MovedSide {
 public:
  // From the first end, one way round, to the other end and back
  static std::optional<MovedSide> Make(const TopoDS_Face& face, const std::array<gp_Pnt, 4>& corners, double distance) {
    // Finds at which corner of the surface's range each given corner lies. Two vectors from the
    // first one then carry places into that range, even if it runs backwards or has u and v
    // swapped. A face that doesn't reach the corners of its surface gives nothing, since places
    // from 0 to 1 would miss its edges.
    MovedSide side;
    side.surface_ = SurfaceOf(face, corners);
    double u0, u1, v0, v1;
    side.surface_->Bounds(u0, u1, v0, v1);
    std::array<gp_Pnt2d, 4> at;
    for (std::size_t i = 0; i < 4; ++i) {
      const std::array<gp_Pnt2d, 4> all{{{u0, v0}, {u1, v0}, {u1, v1}, {u0, v1}}};
      const auto lies = [&](const gp_Pnt2d& there) {
        return side.surface_->Value(there.X(), there.Y()).Distance(corners[i]) < 10 * kNear;
      };
      const auto found = std::ranges::find_if(all, lies);
      if (found == all.end()) return {};
      at[i] = *found;
    }
    side.start_ = at[0];
    side.round_ = gp_Vec2d(at[0], at[1]);
    side.on_ = gp_Vec2d(at[0], at[3]);
    side.distance_ = distance;
    // The crossed derivatives may point against the normal of the face. A distance of 2 then
    // becomes -2 along them, which leads the same way in space.
    if (side.NormalAt({0.5, 0.5}).Dot(MiddleOf(face).normal) < 0) side.distance_ = -distance;
    return side;
  }

  gp_Pnt At(const gp_XY& place) const {
    gp_Pnt point;
    const gp_Vec normal = NormalAt(place, &point);
    return point.Translated(normal * distance_);
  }

 private:
  static Handle(Geom_Surface) SurfaceOf(const TopoDS_Face& face, const std::array<gp_Pnt, 4>& corners) {
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
    // A plane has no finite bounds to take places from, so a patch between the four corners
    // replaces it. Its poles let u run from the first corner to the second, and v from the first
    // to the fourth.
    if (!surface->IsKind(STANDARD_TYPE(Geom_Plane))) return surface;
    TColgp_Array2OfPnt poles(1, 2, 1, 2);
    poles(1, 1) = corners[0], poles(2, 1) = corners[1], poles(2, 2) = corners[2], poles(1, 2) = corners[3];
    return new Geom_BezierSurface(poles);
  }
  // Crosses u and v in the order of the surface, whichever way the places run, so the sign that
  // Make settles holds for the whole side.
  gp_Vec NormalAt(const gp_XY& place, gp_Pnt* point = nullptr) const {
    const gp_XY at = start_.XY() + round_.XY() * place.X() + on_.XY() * place.Y();
    gp_Pnt there;
    gp_Vec u, v;
    surface_->D1(at.X(), at.Y(), there, u, v);
    if (point) *point = there;
    return u.Crossed(v).Normalized();
  }

  Handle(Geom_Surface) surface_;
  gp_Pnt2d start_;
  gp_Vec2d round_, on_;
  double distance_ = 0;
};

// Steps to where all that the function answers is 0. An unknown on which it hardly depends stays as it is.
template <std::size_t Count, class Function>
bool Solve(std::array<double, Count>& unknowns, const Function& function) {
  // Gauss-Newton, with slopes from small forward steps. The unknowns are shares of a side, so one
  // round moves them by a fifth of it at most, and a poor slope can't throw the search far off.
  constexpr double kStep = 1e-6, kFirm = 1e-13, kLongest = 0.2;
  constexpr int kSize = static_cast<int>(Count);
  const auto missOf = [](const auto& rest) {
    return std::abs(*std::ranges::max_element(rest, {}, [](double one) { return std::abs(one); }));
  };
  for (int round = 0; round < 40; ++round) {
    const auto rest = function(unknowns);
    if (missOf(rest) < kExact) return true;
    math_Matrix slopes(1, static_cast<int>(rest.size()), 1, kSize);
    math_Vector miss(1, slopes.RowNumber()), steps(1, kSize);
    for (int i = 1; i <= kSize; ++i) {
      std::array<double, Count> beside = unknowns;
      beside[static_cast<std::size_t>(i) - 1] += kStep;
      const auto there = function(beside);
      for (int k = 1; k <= slopes.RowNumber(); ++k) {
        const auto at = static_cast<std::size_t>(k) - 1;
        slopes(k, i) = (there[at] - rest[at]) / kStep;
        miss(k) = -rest[at];
      }
    }
    // The least squares form allows more answers than unknowns. The little that is added to the
    // diagonal keeps the matrix solvable when one of its columns is nearly 0.
    math_Matrix squares = slopes.Transposed() * slopes;
    double all = 0;
    for (int i = 1; i <= kSize; ++i) all += squares(i, i);
    for (int i = 1; i <= kSize; ++i) squares(i, i) += kFirm * all;
    const math_Gauss gauss(squares);
    if (!gauss.IsDone()) return false;
    gauss.Solve(slopes.Transposed() * miss, steps);
    const double longest = steps.Norm();
    if (longest > kLongest) steps *= kLongest / longest;
    for (int i = 1; i <= kSize; ++i) unknowns[static_cast<std::size_t>(i) - 1] += steps(i);
  }
  // Rounding can keep the miss just above kExact for good, so less than 1e-7 still counts as
  // solved after the last round.
  return missOf(function(unknowns)) < kNear / 10;
}

// The faces of a tube. At each side the first end has the edge from the first to the second corner.
struct Ring {
  // The second one stays open until the first side leads to it.
  std::array<std::uint32_t, 2> ends{kNoIndex, kNoIndex};
  std::vector<std::uint32_t> sides;
  std::vector<std::array<gp_Pnt, 4>> corners;
};

// Tries a face as the first end. Its edges must lead to one side each, and these with two ends
// must make up the whole body: a box has 4 + 2 = 6 faces. From the edge at this end, the opposite
// edge of the side leads to the other end, which must be the same flat face for all sides.
std::optional<Ring> RingAt(const Topology& body, std::uint32_t end) {
  const auto& faces = body.Faces();
  const auto isFlat = [&](std::uint32_t face) {
    return face != kNoIndex && faces[face].kind == SurfaceKind::Plane && faces[face].loops.count == 1;
  };
  if (!isFlat(end)) return {};
  Ring ring{.ends = {end, kNoIndex}};
  const IndexRange border = body.Loops()[faces[end].loops.first].coedges;
  if (border.count + 2 != faces.size()) return {};
  for (std::uint32_t i = border.first; i < border.End(); ++i) {
    const std::uint32_t near = body.Coedges()[i].partner;
    if (near == kNoIndex) return {};
    const std::uint32_t side = body.Links()->FaceOf(body.Coedges()[near]);
    const IndexRange round = body.Loops()[body.Coedges()[near].loop].coedges;
    if (faces[side].loops.count != 1 || round.count != 4) return {};
    // Two coedges further in a loop of four is the opposite one. From the last this wraps round:
    // (3 + 2) % 4 = 1.
    const Coedge &first = body.Coedges()[near], &far = body.Coedges()[round.first + (near - round.first + 2) % 4];
    if (far.partner == kNoIndex) return {};
    const std::uint32_t other = body.Links()->FaceOf(body.Coedges()[far.partner]);
    if (!isFlat(other) || (ring.ends[1] != kNoIndex && ring.ends[1] != other)) return {};
    ring.ends[1] = other;
    ring.sides.push_back(side);
    const auto pointAt = [&](std::uint32_t vertex) { return BRep_Tool::Pnt(body.Kernel().vertices[vertex]); };
    const TopologyLinks& links = *body.Links();
    // Partners run opposite ways, so going from end to start follows the border of the first end.
    // The second corner of a side is thus the first of the next side, on which Behind relies.
    ring.corners.push_back({pointAt(links.EndOf(first)), pointAt(links.StartOf(first)), pointAt(links.EndOf(far)),
                            pointAt(links.StartOf(far))});
  }
  return ring;
}

std::optional<Ring> FindRing(const Topology& body) {
  std::optional<Ring> ring;
  for (std::uint32_t face = 0; face < body.Faces().size() && !ring; ++face) ring = RingAt(body, face);
  return ring;
}

// The moved sides up to where they meet each other and the moved ends
class Tube {
 public:
  Tube(std::vector<MovedSide> sides, const std::array<gp_Pln, 2>& ends) : sides_(std::move(sides)), ends_(ends) {}

  bool FindCorners() {
    for (const std::size_t end : {0, 1}) {
      for (std::size_t edge = 0; edge < sides_.size(); ++edge) {
        // The unknowns are the place round the side before the edge, the one round the side behind
        // it, the shift between them, and how far along. The search starts at the corner as it was
        // before the move.
        std::array<double, 4> at{1, 0, 0, static_cast<double>(end)};
        const auto miss = [&](const std::array<double, 4>& there) {
          const auto [before, after] = Places(there, there[3]);
          const gp_Pnt point = sides_[edge].At(before);
          const gp_XYZ gap = point.XYZ() - Behind(edge).At(after).XYZ();
          // Three coordinates of the gap and the height above the moved end make four equations
          // for the four unknowns.
          return std::array{gap.X(), gap.Y(), gap.Z(), HeightAt(end, point)};
        };
        if (!Solve(at, miss)) return false;
        corners_[end].push_back(at);
      }
    }
    return true;
  }

  // Splines as close to the moved sides as they have to be
  bool Span(std::vector<Band>& bands) {
    // Finer splines are tried when the coarser ones stray too far, the last try being finer just
    // along the tube. A lost side ends the tries at once.
    for (const auto& [across, along] : {std::pair{8, 8}, {16, 16}, {16, 64}}) {
      bands.clear();
      for (std::size_t side = 0; side < sides_.size() && !isLost_; ++side) bands.push_back(BandOf(side, across, along));
      if (isLost_) return false;
      if (AreClose(bands)) return true;
    }
    return false;
  }

 private:
  // On the sides before and behind an edge
  struct Meeting {
    gp_XY before, after;
  };
  template <std::size_t Count>
  static Meeting Places(const std::array<double, Count>& at, double along) {
    // The two sides may count differently along their common edge, so one goes further by as much
    // as the other stays behind: at 0.5 with a shift of 0.01 they are at 0.51 and 0.49. This
    // leaves three unknowns for the three coordinates of a gap.
    return {{at[0], along + at[2]}, {at[1], along - at[2]}};
  }
  const MovedSide& Behind(std::size_t edge) const { return sides_[(edge + 1) % sides_.size()]; }
  double HeightAt(std::size_t end, const gp_Pnt& point) const {
    return gp_Vec(ends_[end].Location(), point).Dot(ends_[end].Axis().Direction());
  }

  // Needs the corners of both ends, so FindCorners has to come first. The key is the exact share:
  // a value that differs in its last digit is solved again. The reference stays valid because a
  // map doesn't move its entries.
  const Meeting& MeetingAt(std::size_t edge, double share) {
    const auto [known, isNew] = meetings_.try_emplace({edge, share});
    if (!isNew) return known->second;
    const std::array<double, 4>&first = corners_[0][edge], &last = corners_[1][edge];
    // A straight guess between the two corners. How far along is fixed by it: from 0.02 to 0.98, a
    // share of 0.25 is at 0.26. At shares 0 and 1 the guess is the corner, so the edge ends there.
    const auto between = [&](std::size_t i) { return first[i] + share * (last[i] - first[i]); };
    const double along = between(3);
    std::array at{between(0), between(1), between(2)};
    const auto miss = [&](const std::array<double, 3>& there) {
      const auto [before, after] = Places(there, along);
      const gp_XYZ gap = sides_[edge].At(before).XYZ() - Behind(edge).At(after).XYZ();
      return std::array{gap.X(), gap.Y(), gap.Z()};
    };
    if (!Solve(at, miss)) isLost_ = true;
    return known->second = Places(at, along);
  }

  // On a side, from edge to edge and from end to end
  gp_XY PlaceAt(std::size_t side, double round, double share) {
    const auto between = [&](double on) {
      // An edge has the number of the side before it, so a side starts at the edge of the previous
      // one; for side 0 that is the last.
      const gp_XY from = MeetingAt((side + sides_.size() - 1) % sides_.size(), on).after,
                  to = MeetingAt(side, on).before;
      if (to.X() - from.X() < kNear) isLost_ = true;  // nothing is left of it
      return from * (1 - round) + to * round;
    };
    gp_XY place = between(share);
    // On an edge the solved place is used as it is, so that both sides keep to one solution.
    if (round == 0 || round == 1) return place;
    // A straight line of places between two corners may leave the plane of the end. The shift that
    // brings it back is solved at both ends and blended: a share of 0.25 takes 0.75 of the first
    // and 0.25 of the second. At 0 and 1 the point thus lies in the plane.
    for (const std::size_t end : {0, 1}) {
      const gp_XY there = between(static_cast<double>(end));
      std::array<double, 1> shift{0};
      const auto miss = [&](const std::array<double, 1>& by) {
        return std::array{HeightAt(end, sides_[side].At(there + gp_XY(0, by[0])))};
      };
      if (!Solve(shift, miss)) isLost_ = true;
      place += gp_XY(0, shift[0] * (end ? share : 1 - share));
    }
    return place;
  }

  // The end knots stand kDegree + 1 times, so the spline starts and ends at its outermost poles. 8
  // spans give 5 + 9 + 5 = 19 knots, which means 19 - 5 - 1 = 13 poles.
  static std::vector<double> KnotsOf(int spans) {
    std::vector<double> knots(kDegree, 0);
    for (int i = 0; i <= spans; ++i) knots.push_back(static_cast<double>(i) / spans);
    knots.insert(knots.end(), kDegree, 1);
    return knots;
  }

  Band BandOf(std::size_t side, int across, int along) {
    Band band{.degree = kDegree, .knots = KnotsOf(across), .rows = {}, .along = {kDegree, KnotsOf(along), {}}};
    // Finds the poles across at one share, and strings them together as one long point, so that
    // the same function can find the poles along. 13 poles of x, y, z and weight make 52 numbers.
    const auto rowAt = [&](double share) {
      Row all;
      const auto pointAt = [&](double round) {
        const gp_Pnt point = sides_[side].At(PlaceAt(side, round, share));
        return Row{point.X(), point.Y(), point.Z(), 1};
      };
      for (const Row& pole : PolesFor(kDegree, band.knots, pointAt)) all.insert(all.end(), pole.begin(), pole.end());
      return all;
    };
    band.along.poles = PolesFor(kDegree, band.along.knots, rowAt);
    // Because of the repeated end knots, the outermost poles along are the rows at the two ends.
    band.rows = {band.along.poles.front(), band.along.poles.back()};
    return band;
  }

  bool AreClose(const std::vector<Band>& bands) {
    for (std::size_t side = 0; side < bands.size(); ++side) {
      // Nine places a side, close to its borders and near the middle. None falls on a knot, where
      // the spline may fit best: 0.47 is 3.76 spans of 8 and 30.08 of 64.
      for (const double share : {0.03, 0.47, 0.97}) {
        const RowSpline row = bands[side].CurveOf(bands[side].along.At(share));
        for (const double round : {0.03, 0.47, 0.97}) {
          const gp_Pnt point = sides_[side].At(PlaceAt(side, round, share));
          if (point.Distance(PointOf(row.At(round).data())) > kClose) return false;
        }
      }
    }
    return true;
  }

  std::vector<MovedSide> sides_;
  std::array<gp_Pln, 2> ends_;
  // Where the edges reach the ends: the places round the sides before and behind them, how much further along the first
  // one, and how far along both
  std::array<std::vector<std::array<double, 4>>, 2> corners_;
  std::map<std::pair<std::size_t, double>, Meeting> meetings_;
  // Marks a failure from deep inside the functions that give points, which have no other way to
  // report it. It isn't reset, so the tube can't be used after it.
  bool isLost_ = false;
};

}  // namespace

// Searches with FindRing as OffsetTube does, so a body that passes here has its ring there, too.
bool IsTube(const Topology& body, std::span<const double> distances) {
  return body.Shells().size() == 1 && FindRing(body) && MovesSharpSplines(body, distances);
}

HWxResult OffsetTube(FeatureId feature, const Topology& body, std::span<const double> distances, EOffset ids,
                     TopologyPtr& offset) {
  const std::optional<Ring> ring = FindRing(body);
  if (!ring) return Fail(E_BadInput, 271);
  const auto shapeOf = [&](std::uint32_t face) { return body.Kernel().faces[face]; };
  std::vector<MovedSide> sides;
  for (std::size_t i = 0; i < ring->sides.size(); ++i) {
    const std::uint32_t face = ring->sides[i];
    // Distances go by the face's index in the body, not by its place in the ring.
    const std::optional<MovedSide> side = MovedSide::Make(shapeOf(face), ring->corners[i], distances[face]);
    if (!side) return Fail(E_EdgeRunsOut, 277);  // its surface is larger
    sides.push_back(*side);
  }
  std::array<gp_Pln, 2> ends;
  for (const std::size_t end : {0, 1}) {
    const auto [point, normal] = MiddleOf(shapeOf(ring->ends[end]));
    // An end stays flat, so moving its plane is enough. Its new border comes from the sides.
    ends[end] = gp_Pln(point.Translated(normal * distances[ring->ends[end]]), normal);
  }
  Tube tube(std::move(sides), ends);
  std::vector<Band> bands;
  if (!tube.FindCorners() || !tube.Span(bands)) return Fail(E_InvalidResult, 287);
  // Tested on the splines, before a body is built from them.
  if (CrossesItself(bands, true, ESidesEnd::Flat)) return Fail(E_InvalidResult, 288);

  std::vector<LoftSide> splines;
  for (const Band& band : bands) splines.push_back({band.Surface(), {0, 1}});
  const Skin skin(splines, {}, true, false);
  Naming naming(feature);
  const BRep_Builder builder;
  TopoDS_Shell shell;
  builder.MakeShell(shell);
  const auto add = [&](const TopoDS_Face& made, std::uint32_t face) {
    const EntityId id = body.Faces()[face].id;
    builder.Add(shell, made);
    // A face that doesn't move keeps its id, even where the moved ones get derived ids.
    ids == EOffset::Moved || distances[face] == 0 ? naming.Keep(made, id) : naming.Derive(made, id, EntityKind::Face);
  };
  for (std::size_t i = 0; i < splines.size(); ++i) add(skin.Sides()[i], ring->sides[i]);
  for (const int end : {0, 1}) {
    const auto at = static_cast<std::size_t>(end);
    // The border of the skin fits into the moved plane, because the outermost rows were solved to
    // lie in it.
    add(BRepBuilderAPI_MakeFace(ends[at], skin.BorderAt(end)), ring->ends[at]);
  }
  // This makes the faces agree with each other, but may leave the whole shell inside out. Its
  // volume is then below 0, and the shell is turned.
  BOPTools_AlgoTools::OrientFacesOnShell(shell);
  GProp_GProps volume;
  BRepGProp::VolumeProperties(shell, volume);
  if (volume.Mass() < 0) shell.Reverse();
  // Adding faces to a shell doesn't mark it as closed.
  shell.Closed(true);
  naming.FollowImages(body, [](const TopoDS_Shape&) { return TopoDS_Shape(); });  // for its marks
  return naming.Publish(BRepBuilderAPI_MakeSolid(shell).Solid(), offset);
}

}  // namespace zox
