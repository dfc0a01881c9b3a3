/*
 * Tells whether a point was passed over by faces that move along their normals. The constructor
 * takes the distances, then the faces, the edges and the corners, in this order, as each step
 * reads what the one before left. Holds then joins three kinds of space: straight over a face,
 * beside an edge and before a corner. For a cube of side 2 moved out by 1 these are six slabs,
 * twelve bars and eight small cubes: 24 + 24 + 8 around the old 8 make the new 64.
 */
#include "zo/offset/cells/SweptSpace.h"

#include <BRepBndLib.hxx>
#include <BRep_Tool.hxx>
#include <Extrema_ExtPC.hxx>
#include <Standard_ConstructionError.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <gp_Mat.hxx>
#include <optional>

#include "zo/body/Kernel.h"

namespace zox {
namespace {

constexpr double kNear = 1e-7;
constexpr double kSmooth = 2e-3;   // radians
constexpr double kSharpest = 100;  // how many times its way the point of a sharp edge may go

bool IsBetween(double value, double least, double most) { return value >= least && value <= most; }

}  // namespace

SweptSpace::SweptSpace(const Topology& body, IndexRange faces, std::span<const double> distances)
    : first_(faces.first), distances_(distances) {
  for (std::uint32_t i = faces.first; i < faces.End(); ++i) {
    // Keeps its sign during the loop, so that the farthest move sets the direction for the whole
    // lump. If nothing moves, that is outwards.
    if (std::abs(distances[i]) > std::abs(farthest_)) farthest_ = distances[i];
  }
  way_ = farthest_ < 0 ? -1 : 1;
  farthest_ = std::abs(farthest_);
  for (std::uint32_t i = faces.first; i < faces.End(); ++i) {
    const TopoDS_Face& face = body.Kernel().faces[i];
    const std::optional<PlainSurface> surface = PlainSurface::Of(face);
    // Needs way_, so it comes after the first loop. Moves of -3 and 2 in one lump are refused.
    if (!surface || GrowthOf(i) < 0) throw Standard_ConstructionError("not all faces are plain, or move one way");
    Face& moved = faces_.emplace_back(*surface, std::make_unique<BRepTopAdaptor_FClass2d>(face, kNear));
    BRepBndLib::Add(face, moved.around);
    moved.around.Enlarge(GrowthOf(i) + kNear);
    moved.tip = surface->TipOf(face, distances[i]);
    if (moved.tip) moved.around.Add(*moved.tip);
  }
  AddEdges(body, faces);
  AddCorners(body);
}

SweptSpace::Side SweptSpace::SideAt(const Edge& edge, bool second, double share, gp_Pnt& point) const {
  Side side = second ? edge.second : edge.first;
  gp_Vec along;
  edge.curve.D1(edge.curve.FirstParameter() + share * (edge.curve.LastParameter() - edge.curve.FirstParameter()), point,
                along);
  if (!(along.Magnitude() > 0)) throw Standard_ConstructionError("an edge stands still");
  along.Normalize();
  // Two faces run along their common edge in opposite directions, so the second is reversed just
  // when the first is not.
  const bool isReversed = edge.isFirstReversed != second;
  side.along = isReversed ? -along : along;
  side.up = SurfaceOf(side.face).UpAt(point);
  // Points away from the face: for one that looks along z and lies where y is above 0, with the
  // edge running along x, it is -y.
  side.out = side.along.Crossed(side.up);
  return side;
}

void SweptSpace::AddEdges(const Topology& body, IndexRange faces) {
  for (const Coedge& coedge : body.Coedges()) {
    // Takes an edge at one of its two coedges, so that it is not added twice. Those without a
    // partner have no second face, and are left out.
    if (coedge.partner == kNoIndex ||
        body.Edges()[coedge.edge].coedge != static_cast<std::uint32_t>(&coedge - body.Coedges().data()))
      continue;
    const std::uint32_t a = body.Links()->FaceOf(coedge), b = body.Links()->FaceOf(body.Coedges()[coedge.partner]);
    if (a < faces.first || a >= faces.End()) continue;
    Edge edge;
    edge.index = coedge.edge;
    edge.first.face = a, edge.second.face = b;
    edge.isFirstReversed = coedge.reversed;
    edge.curve.Initialize(body.Kernel().edges[coedge.edge]);
    gp_Pnt middle;
    // SideAt reads the face, the direction and the curve, so these are set before. The middle of
    // the edge speaks for all of it.
    edge.first = SideAt(edge, false, 0.5, middle);
    edge.second = SideAt(edge, true, 0.5, middle);
    edge.isSmooth = edge.first.up.Angle(edge.second.up) < kSmooth;
    // At a ridge, moving opens a gap. For the top edge of a box, the way out of the top and the
    // normal of the side agree, which gives 1: a ridge when moving outwards, none when moving
    // inwards.
    edge.isRidge = !edge.isSmooth && way_ * edge.first.out.Dot(edge.second.up) > 0;
    gp_Pnt meeting = middle;
    // Works on a copy of the middle, as Meet moves the point. When there is no meeting within
    // kSharpest times the way, a tube has to close the gap.
    edge.isRound = edge.isRidge && !Vanishes(a) && !Vanishes(b) && !Meet(std::array{a, b}, meeting);
    if (edge.isSmooth) {
      faces_[a - first_].smooth.push_back(b);
      faces_[b - first_].smooth.push_back(a);
    }
    if (edge.isRidge) {
      // The index that this edge gets when it is pushed below; no other may be pushed in between.
      faces_[a - first_].ridges.push_back({b, edges_.size()});
      faces_[b - first_].ridges.push_back({a, edges_.size()});
    }
    BRepBndLib::Add(body.Kernel().edges[coedge.edge], edge.around);
    // Room for the point where the moved faces meet, which lies further out the sharper the edge:
    // normals at a right angle give 2, a sine of 0.1 gives 20, and 100 is the limit.
    const double sharp = edge.isRound || edge.isSmooth
                             ? 2
                             : 2 / std::max(edge.first.up.Crossed(edge.second.up).Magnitude(), 2 / kSharpest);
    edge.around.Enlarge(farthest_ * sharp + kNear);
    edges_.push_back(std::move(edge));
  }
}

void SweptSpace::AddCorners(const Topology& body) {
  std::vector<Corner> all(body.Vertices().size());
  const TopologyLinks& links = *body.Links();
  for (const Edge& edge : edges_) {
    for (const bool isEnd : {false, true}) {
      const std::uint32_t vertex = isEnd ? links.edges[edge.index].end : links.edges[edge.index].start;
      if (vertex == kNoIndex) continue;
      Corner& corner = all[vertex];
      gp_Vec way;
      edge.curve.D1(isEnd ? edge.curve.LastParameter() : edge.curve.FirstParameter(), corner.point, way);
      // These lead from the corner into the edge, as LiesBefore needs it. For rounds and smooth
      // edges the sign does not matter, so it stays as the curve has it.
      corner.ways.push_back(isEnd ? -way : way);
      for (const std::uint32_t face : {edge.first.face, edge.second.face}) {
        if (std::ranges::find(corner.faces, face) == corner.faces.end()) corner.faces.push_back(face);
      }
      corner.isBend |= !edge.isSmooth;
      if (edge.isRound) corner.rounds.push_back({way.Normalized(), {edge.first.face, edge.second.face}});
      if (edge.isSmooth) corner.smooth.push_back({way.Normalized(), {edge.first.face, edge.second.face}});
    }
  }
  for (Edge& edge : edges_) {
    const zox::Edge& link = links.edges[edge.index];
    if (link.start == link.end) continue;
    // A wall or tube may run past an end only where some edge that is not smooth arrives.
    edge.goesOn = {all[link.start].isBend, all[link.end].isBend};
  }
  for (Corner& corner : all) {
    if (corner.faces.size() < 3) continue;
    AddMeetings(corner);
    corners_.push_back(std::move(corner));
  }
}

void SweptSpace::AddMeetings(Corner& corner) const {
  const auto add = [&](const gp_Pnt& point) {
    corner.meetings.push_back(point);
    corner.reach = std::max(corner.reach, point.Distance(corner.point));
  };
  const std::vector<std::uint32_t>& all = corner.faces;
  const auto up = [&](std::size_t face) { return SurfaceOf(all[face]).UpAt(corner.point); };
  // The farthest move at least; a cube corner moved by 2 raises it to 3.46, the distance of its
  // new point.
  corner.reach = farthest_;
  for (std::size_t i = 0; i < all.size(); ++i) {
    for (std::size_t j = i + 1; j < all.size(); ++j) {
      for (std::size_t k = j + 1; k < all.size(); ++k) {
        gp_Pnt point = corner.point;
        if (std::abs(up(i).Crossed(up(j)).Dot(up(k))) < 0.05) continue;
        if (!Meet(std::array{all[i], all[j], all[k]}, point)) continue;
        add(point);
      }
    }
  }
  for (const auto& [way, sides] : corner.smooth) {  // it ends where the face across it now is
    for (const std::uint32_t end : all) {
      // Skips faces that the edge runs along instead of into.
      if (end == sides[0] || end == sides[1] || std::abs(SurfaceOf(end).UpAt(corner.point).Dot(way)) < 0.05) continue;
      for (const std::uint32_t side : sides) {
        gp_Pnt point = corner.point;
        // Lies in the side, square to the edge, and so keeps Meet in the plane through the edge
        // and the normal.
        const gp_Vec across = way.Crossed(SurfaceOf(side).UpAt(corner.point));
        if (Meet(std::array{side, end}, point, across)) {
          add(point);
        } else {
          corner.passed.emplace_back(side, end);
        }
      }
    }
  }
}

bool SweptSpace::Meet(std::span<const std::uint32_t> faces, gp_Pnt& point, const gp_Vec& across) const {
  // Newton's method: each step solves for the move that brings the surfaces to their distances,
  // with normals taken afresh. Flat faces are there after one step, and the second confirms it. On
  // false, the point may have been moved and is of no use.
  const gp_Pnt start = point;
  for (int step = 0; step < 30; ++step) {
    std::array<gp_Vec, 3> up;
    std::array<double, 3> off{};
    for (std::size_t i = 0; i < faces.size(); ++i) {
      up[i] = SurfaceOf(faces[i]).UpAt(point);
      off[i] = distances_[faces[i]] - SurfaceOf(faces[i]).HeightOf(point);
    }
    // Two faces leave the direction along their common line open; this one holds the point there,
    // as its offset stays 0.
    if (faces.size() == 2) up[2] = up[0].Crossed(up[1]);
    if (across.SquareMagnitude() > 0) up[2] = across, off[2] = gp_Vec(point, start).Dot(across);
    const gp_Mat normals(up[0].X(), up[0].Y(), up[0].Z(), up[1].X(), up[1].Y(), up[1].Z(), up[2].X(), up[2].Y(),
                         up[2].Z());
    if (!(std::abs(normals.Determinant()) > 1e-5)) return false;
    const gp_Vec by = gp_XYZ(off[0], off[1], off[2]).Multiplied(normals.Inverted());
    point.Translate(by);
    if (by.Magnitude() < 1e-9) return true;
    if (!(point.Distance(start) < kSharpest * farthest_ + kNear)) return false;
  }
  return false;
}

bool SweptSpace::IsCutOff(const Ridge& by, const gp_Pnt& foot, const gp_Pnt& point) const {
  const double growth = GrowthOf(by.next), from = HeightOver(by.next, foot), to = HeightOver(by.next, point);
  // Cuts only a way that starts no higher than the old neighbour and ends above the moved one.
  if (to <= growth || from >= kNear) return false;
  // From -1 to 5 over the neighbour, with a growth of 2, the cut is half way.
  const gp_Pnt cut = foot.Translated(gp_Vec(foot, point) * ((growth - from) / (to - from)));
  const Extrema_ExtPC nearest(cut, edges_[by.edge].curve);
  // There is an extremum only if the cut lies square to some point of the edge; past its ends the
  // neighbour does not cut.
  return nearest.IsDone() && nearest.NbExt() > 0;
}

bool SweptSpace::LiesOver(std::uint32_t face, const gp_Pnt& point) const {
  const Face& moved = faces_[face - first_];
  const double growth = GrowthOf(face), height = HeightOver(face, point);
  if (moved.around.IsOut(point) || !IsBetween(height, 0, growth)) return false;
  if (moved.inside->Perform(moved.surface.FootOf(point)) == TopAbs_OUT) return false;
  const gp_Pnt foot = point.Translated(moved.surface.UpAt(point) * (-way_ * height));
  // With normals 60 degrees apart, a point 8 straight over the ridge is 4 over the neighbour; if
  // that moves by just 1, its moved face cuts the point off.
  return std::ranges::none_of(
      moved.ridges, [&](const Ridge& ridge) { return GrowthOf(ridge.next) < growth && IsCutOff(ridge, foot, point); });
}

// Where on an edge the nearest point to another one lies; none when that is an end
static std::optional<double> ShareOf(const SweptSpace::Edge& edge, const gp_Pnt& point) {
  const Extrema_ExtPC nearest(point, edge.curve);
  if (!nearest.IsDone() || nearest.NbExt() == 0) return {};
  int best = 1;
  for (int i = 2; i <= nearest.NbExt(); ++i) {
    if (nearest.SquareDistance(i) < nearest.SquareDistance(best)) best = i;
  }
  const double first = edge.curve.FirstParameter(), last = edge.curve.LastParameter();
  return (nearest.Point(best).Parameter() - first) / (last - first);
}

bool SweptSpace::LiesPast(const Edge& edge, const gp_Pnt& point) const {
  const bool isSecond = Vanishes(edge.first.face);
  const std::uint32_t gone = (isSecond ? edge.first : edge.second).face;
  if (isSecond == Vanishes(edge.second.face) || edge.around.IsOut(point)) return false;
  const std::optional<double> share = ShareOf(edge, point);
  if (!share || faces_[gone - first_].around.IsOut(point)) return false;
  gp_Pnt foot;
  const Side side = SideAt(edge, isSecond, *share, foot);
  return gp_Vec(foot, point).Dot(side.out) >= 0 && IsBetween(HeightOver(side.face, point), 0, GrowthOf(side.face));
}

bool SweptSpace::LiesBeside(const Edge& edge, const gp_Pnt& point) const {
  if (edge.isSmooth) return LiesPast(edge, point);
  const std::uint32_t a = edge.first.face, b = edge.second.face;
  const double growthA = GrowthOf(a), growthB = GrowthOf(b);
  // In a hollow whose sides move alike, the spaces over the two faces already fill it.
  if ((!edge.isRidge && growthA == growthB) || edge.around.IsOut(point)) return false;
  const std::optional<double> nearest = ShareOf(edge, point);
  if (!nearest) return false;
  const double share = *nearest;
  gp_Pnt foot;
  const Side sideA = SideAt(edge, false, share, foot), sideB = SideAt(edge, true, share, foot);
  const gp_Vec way(foot, point);
  const double heightA = HeightOver(a, point), heightB = HeightOver(b, point);
  const bool isBeyondA = way.Dot(sideA.out) >= 0, isBeyondB = way.Dot(sideB.out) >= 0;
  if (!edge.isRidge) {  // the one that goes further is continued up to the other
    const double sine = sideA.up.Crossed(sideB.up).Magnitude();
    const bool isA = growthA > growthB;
    const double height = isA ? heightA : heightB, growth = isA ? growthA : growthB;
    // Goes no further from the edge than where the moved face meets the other's old surface: at a
    // growth of 5 and a sine of 0.5, that is 10.
    return (isA ? isBeyondA : isBeyondB) && IsBetween(height, 0, growth) && (isA ? heightB : heightA) >= 0 &&
           way.Magnitude() * sine <= growth * (1 + 1e-6);
  }
  if (!isBeyondA || !isBeyondB) return false;
  if (edge.isRound) return way.Magnitude() <= std::min(growthA, growthB);
  if (heightA > growthA || heightB > growthB) return false;
  // Near an end of the edge, a third face may cut off the wedge between these two.
  for (const std::uint32_t side : {a, b}) {
    for (const Ridge& ridge : faces_[side - first_].ridges) {
      if (ridge.next != a && ridge.next != b && IsCutOff(ridge, foot, point)) return false;
    }
  }
  return true;
}

bool SweptSpace::LiesBefore(const Corner& corner, const gp_Pnt& point) const {
  const gp_Vec way(corner.point, point);
  if (way.Magnitude() > corner.reach) return false;
  // A point that lies forward along some edge is left to that edge and its faces.
  if (std::ranges::any_of(corner.ways, [&](const gp_Vec& edge) { return way.Dot(edge) > 0; })) return false;
  // Several tubes meet in a ball about the corner. With one, the point has to lie within its
  // cylinder, and the two faces beside it set no limit.
  if (corner.rounds.size() > 1) return way.Magnitude() <= farthest_;
  if (!corner.rounds.empty() && way.Crossed(corner.rounds.front().first).Magnitude() > farthest_) return false;
  const auto isOver = [&](std::uint32_t face) { return HeightOver(face, point) > 0; };
  if (std::ranges::none_of(corner.faces, isOver)) return false;  // it lies behind all of them: nothing came past there
  return std::ranges::all_of(corner.faces, [&](std::uint32_t face) {
    const bool isRound = !corner.rounds.empty() && std::ranges::count(corner.rounds.front().second, face) > 0;
    return isRound || HeightOver(face, point) <= GrowthOf(face);
  });
}

bool SweptSpace::Holds(const gp_Pnt& point) const {
  for (std::uint32_t i = 0; i < faces_.size(); ++i) {
    if (LiesOver(first_ + i, point)) return true;
  }
  return std::ranges::any_of(edges_, [&](const Edge& edge) { return LiesBeside(edge, point); }) ||
         std::ranges::any_of(corners_, [&](const Corner& corner) { return LiesBefore(corner, point); });
}

}  // namespace zox
