/*
 * Judges by sample points whether breaking edges changed a body where it should and nowhere else.
 * HasOnlyBroken first looks at a section of each broken edge and at corners that may lack a patch,
 * then sets points closely on both sides of new faces and of edges that went or came, and compares
 * the bodies before and after there. Room says where a change is expected, Material whether a
 * point is in a body, and Middles which edges differ. One line decides at first; votes of several
 * are asked for where the two bodies seem to disagree outside that room.
 */
#include "zo/edges/OnlyEdges.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepTools.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <Standard_Failure.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <set>
#include <vector>

#include "zo/body/Crossings.h"
#include "zo/body/EdgeFrame.h"
#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/body/Moments.h"
#include "zo/body/Reach.h"
#include "zo/body/Touch.h"
#include "zo/offset/PlainSurface.h"

namespace zox {
namespace {

// Tells whether points lie in a solid.
class Material {
 public:
  explicit Material(const Topology& body) : crossings_(body.Kernel().shape) {}

  // Asks along a single line. Where that gives no answer the point counts as out.
  bool IsLikelyAt(const gp_Pnt& point) { return Cross(point, kWays[0]) == 1; }
  // Whether nearly all lines from there agree that the point is in, or that it isn't.
  bool IsSurely(bool isIn, const gp_Pnt& point) {
    int votes = 0, voters = 0;
    for (const gp_Dir& way : kWays) {
      const int answer = Cross(point, way);
      // A line without an answer is no voter, so it doesn't count against the others.
      voters += answer >= 0, votes += answer == (isIn ? 1 : 0);
    }
    // At least three lines must agree and at most one may differ: four of five, three of four, or
    // three of three. With fewer than three answers nothing is sure, neither in nor out.
    return votes > 2 && votes + 1 >= voters;
  }

 private:
  // Askew to the axes, as a line along a face or through an edge makes the count of crossings
  // doubtful. The first is also the one that IsLikelyAt uses.
  static inline const gp_Dir kWays[] = {
      {0.31, 0.52, 0.79}, {-0.83, 0.21, 0.36}, {0.17, -0.91, -0.28}, {-0.47, -0.38, 0.8}, {0.62, 0.26, -0.74}};

  int Cross(const gp_Pnt& point, const gp_Dir& way) {  // 1: the point is in, 0: out, -1: nobody knows
    try {
      // A line from inside a solid leaves it once more than it enters, so an odd count means in.
      return crossings_.Count({point, way}) % 2;
    } catch (const Standard_Failure&) {
      return -1;  // the line passes a pole
    }
  }

  Crossings crossings_;
};

// The edges of a body by the places of their middles
class Middles {
 public:
  explicit Middles(const Topology& body) : body_(body) {
    for (std::uint32_t edge = 0; edge < body.Edges().size(); ++edge) {
      const BRepAdaptor_Curve curve(body.Kernel().edges[edge]);
      all_.push_back({curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2), edge});
    }
    // The copy is sorted by X for a quick search, while `all_` stays in the order of the edges, so
    // that Without gives ascending places.
    sorted_ = all_;
    std::ranges::sort(sorted_, {}, [](const Middle& middle) { return middle.point.X(); });
  }

  // The edges that another body doesn't have
  std::vector<std::uint32_t> Without(const Middles& other) const {
    std::vector<std::uint32_t> own;
    for (const Middle& middle : all_) {
      if (!other.Has(middle, body_)) own.push_back(middle.edge);
    }
    return own;
  }

 private:
  struct Middle {
    gp_Pnt point;
    std::uint32_t edge;
  };

  bool Has(const Middle& middle, const Topology& body) const {
    const auto ends = [](const Topology& of, std::uint32_t edge) {
      const Edge& one = of.Edges()[edge];
      const std::vector<TopoDS_Vertex>& vertices = of.Kernel().vertices;
      return std::pair(BRep_Tool::Pnt(vertices[one.start]), BRep_Tool::Pnt(vertices[one.end]));
    };
    const auto isOne = [](const gp_Pnt& a, const gp_Pnt& b) { return a.Distance(b) < kNearest; };
    const auto x = [](const Middle& one) { return one.point.X(); };
    const auto [start, end] = ends(body, middle.edge);
    // Starts at the first middle that can be near enough in X and stops after the last, so few
    // edges are compared in full.
    for (auto it = std::ranges::lower_bound(sorted_, middle.point.X() - kNearest, {}, x);
         it != sorted_.end() && x(*it) < middle.point.X() + kNearest; ++it) {
      if (!isOne(it->point, middle.point)) continue;
      const auto [first, last] = ends(body_, it->edge);
      // A common middle is not enough, since edges can cross there. The ends must agree too, in
      // either order, as an edge may run the other way in the other body.
      if ((isOne(first, start) && isOne(last, end)) || (isOne(first, end) && isOne(last, start))) return true;
    }
    return false;
  }

  const Topology& body_;
  std::vector<Middle> all_, sorted_;
};

// Where a body may change: between the edges and their new faces, and a little farther round the ends of those
class Room {
 public:
  Room(const Topology& body, std::span<const BrokenEdge> broken) {
    for (const BrokenEdge& edge : broken) {
      // Such an edge gets no line, so it excuses no change near it.
      if (edge.kind == EMeeting::Smooth) continue;
      const BRepAdaptor_Curve curve(body.Kernel().edges[edge.edge]);
      // A straight edge is told by its two ends, a curved one by 32 chords.
      const int steps = curve.GetType() == GeomAbs_Line ? 1 : 32;
      const double first = curve.FirstParameter(), step = (curve.LastParameter() - first) / steps;
      Line& line = lines_.emplace_back();
      line.isConvex = edge.kind == EMeeting::Convex, line.reach = edge.reach;
      for (int i = 0; i <= steps; ++i) {
        line.points.push_back(curve.Value(first + i * step));
        line.around.Add(line.points.back());
      }
      // Grown by the larger of the two distances used in MayChange, so the box doesn't turn away a
      // point near an end. With a reach of 2 it grows by 5, while along the edge a point may be up
      // to 3 away.
      line.around.Enlarge(kRoundEnds * line.reach);
      // The edge must lie between two faces: its partner is used to find the second.
      const Coedge& use = body.Coedges()[body.Edges()[edge.edge].coedge];
      for (const std::size_t side : {0, 1}) {
        const std::uint32_t face = body.Links()->FaceOf(side == 0 ? use : body.Coedges()[use.partner]);
        line.sides[side] = PlainSurface::Of(body.Kernel().faces[face]);
      }
      least_ = std::min(least_, edge.reach);
      isMixed_ = isMixed_ || line.isConvex != lines_.front().isConvex;
    }
  }

  double Least() const { return least_; }
  // `isAdded` tells whether material came at the point or went. A convex edge loses some and a
  // concave one gains, so a change of the wrong kind is not excused by that edge.
  bool MayChange(const gp_Pnt& point, bool isAdded) const {
    return std::ranges::any_of(lines_, [&](const Line& line) {
      if (line.around.IsOut(point)) return false;
      const double off = std::min(point.Distance(line.points.front()), point.Distance(line.points.back()));
      const bool isAtEnd = off < kRoundEnds * line.reach;
      // Where edges of both kinds are broken, material may come or go round their ends, on either
      // side of the faces.
      if (isMixed_ && isAtEnd) return true;
      const bool isNear = isAtEnd || DistanceTo(line.points, point) < kSlack * line.reach;
      return line.isConvex != isAdded && isNear && IsBetweenSides(line, point);
    });
  }

 private:
  static constexpr double kRoundEnds = 2.5, kSlack = 1.5;
  struct Line {
    bool isConvex;
    double reach;
    std::vector<gp_Pnt> points;
    Bnd_Box around;
    std::optional<PlainSurface> sides[2]{};
  };

  // A pocket or a boss beside the edge lies behind or before the faces that meet there.
  static bool IsBetweenSides(const Line& line, const gp_Pnt& point) {
    return std::ranges::all_of(line.sides, [&](const std::optional<PlainSurface>& side) {
      // Between the sides means below both faces at a convex edge and above both at a concave one;
      // the sign turns the second case into the first. A side without a plain surface sets no
      // limit.
      return !side || (line.isConvex ? 1 : -1) * side->HeightOf(point) < kNearest;
    });
  }

  static double DistanceTo(const std::vector<gp_Pnt>& line, const gp_Pnt& point) {
    double least = kFarthest;
    for (std::size_t i = 0; i + 1 < line.size(); ++i) {
      const gp_Vec way(line[i], line[i + 1]), off(line[i], point);
      const double length = way.SquareMagnitude();
      // The share is kept within the piece, so beyond its end the distance is that to the end. A
      // piece without length counts as its first point.
      const double share = length > 0 ? std::clamp(off.Dot(way) / length, 0.0, 1.0) : 0;
      least = std::min(least, (off - way * share).Magnitude());
    }
    return least;
  }

  std::vector<Line> lines_;
  double least_ = kFarthest;
  // Whether convex and concave edges were both broken
  bool isMixed_ = false;
};

using Places = std::vector<std::pair<gp_Pnt, bool>>;  // {point, whether it should be in}

// Places on both sides of the faces beside an edge
Places PlacesBeside(const Topology& body, std::uint32_t edge, double away) {
  Places places;
  const Coedge* use = &body.Coedges()[body.Edges()[edge].coedge];
  if (use->partner == kNoIndex) return places;
  // Goes to the partner after the first side, so both faces at the edge are seen.
  for (int side = 0; side < 2; ++side, use = &body.Coedges()[use->partner]) {
    const std::uint32_t face = body.Links()->FaceOf(*use);
    for (const double share : {0.23, 0.5, 0.81}) {
      const EdgeFrame frame(EdgeInFace(body, edge, face), body.Kernel().faces[face], share);
      // Steps back into the face by twice the height of the places above and below it. With 0.01
      // for `away` they are 0.02 in from the edge, and 0.01 out of the body and 0.01 in it.
      const gp_Pnt on = frame.point.Translated(frame.out * (-2 * away));
      places.emplace_back(on.Translated(frame.normal * away), false);
      places.emplace_back(on.Translated(frame.normal * -away), true);
    }
  }
  return places;
}

// Places on both sides of a face
Places PlacesOn(const TopoDS_Face& face, double away) {
  Places places;
  double firstU, lastU, firstV, lastV;
  BRepTools::UVBounds(face, firstU, lastU, firstV, lastV);
  BRepTopAdaptor_FClass2d outline(face, kNearest);
  for (const double shareU : {0.04, 0.37, 0.61, 0.95}) {
    for (const double shareV : {0.05, 0.39, 0.63, 0.96}) {
      const double u = std::lerp(firstU, lastU, shareU), v = std::lerp(firstV, lastV, shareV);
      // The grid covers the bounds in u and v, which can be larger than the face. Points in holes,
      // outside or on the outline are dropped, so a narrow face may give fewer than 32 places, or
      // none.
      if (outline.Perform({u, v}) != TopAbs_IN) continue;
      const PointAndNormal at = NormalAt(face, u, v);
      places.emplace_back(at.point.Translated(at.normal * away), false);
      places.emplace_back(at.point.Translated(at.normal * -away), true);
    }
  }
  return places;
}

// Whether new faces run into others: a hole behind one must open into it.
bool CrossOthers(const Topology& body, const std::vector<std::uint32_t>& made) {
  std::vector<Bnd_Box> boxes(body.Faces().size());
  for (std::uint32_t face = 0; face < boxes.size(); ++face) AddAround(body, face, boxes[face]);
  // Holding the face itself, not a flag, saves clearing the list for each new face.
  std::vector<std::uint32_t> metBy(body.Vertices().size(), kNoIndex);  // the last new face that has a vertex
  const auto visit = [&](std::uint32_t face, const auto& see) {
    return std::ranges::any_of(BordersOf(body, face), [&](const Border& border) {
      return see(body.Edges()[border.edge].start) || see(body.Edges()[border.edge].end);
    });
  };
  return std::ranges::any_of(made, [&](std::uint32_t face) {
    // Marks the vertices of the new face. The answer is false each time so that the search goes on
    // through the borders instead of stopping at the first.
    visit(face, [&](std::uint32_t vertex) { return metBy[vertex] = face, false; });
    for (std::uint32_t other = 0; other < boxes.size(); ++other) {
      if (other == face || boxes[face].IsOut(boxes[other])) continue;
      // Faces with a common vertex are neighbours and touch by right, so the pair is passed over.
      if (visit(other, [&](std::uint32_t vertex) { return metBy[vertex] == face; })) continue;
      if (Touch(body.Kernel().faces[face], body.Kernel().faces[other], kNearest)) return true;
    }
    return false;
  });
}

// The triangle between an edge and the ends of its new face, at one place along it
class Corner {
 public:
  // Needs a section: the caller must have seen that there is one.
  Corner(const Topology& body, const BrokenEdge& broken, double share) : kind_(broken.kind), section_(*broken.section) {
    const Coedge& use = body.Coedges()[body.Edges()[broken.edge].coedge];
    for (const int side : {0, 1}) {
      const std::uint32_t face = body.Links()->FaceOf(side == 0 ? use : body.Coedges()[use.partner]);
      const TopoDS_Face& shape = body.Kernel().faces[face];
      // The partner runs the other way along the edge, so its share counts from the other end:
      // 0.31 on one side is 0.69 on the other, at the same place.
      const EdgeFrame frame(EdgeInFace(body, broken.edge, face), shape, side == 0 ? share : 1 - share);
      edge_ = frame.point, normals_[side] = frame.normal;
      ends_[side] = edge_.Translated(frame.out * -section_.reach[side]);
      const auto surface = PlainSurface::Of(shape);
      // The end was found by going straight from the edge. If it has left the surface, the face
      // bends and the triangle doesn't fit.
      isPlain_ = isPlain_ && surface && std::abs(surface->HeightOf(ends_[side])) < kNearest;
    }
  }

  bool IsPlain() const { return isPlain_; }  // its sides are straight

  // Whether the new face can end on those beside the edge. Below a boss these may go on.
  bool HasSides(Material& body, double away) const {
    // Looks just short of each end, at 9.9 for a reach of 10. The body must have material under
    // the face there and, at a concave edge, none above it. A hole or boss in the way fails this,
    // and another place along the edge must tell.
    return std::ranges::all_of(std::array{0, 1}, [&](int side) {
      const gp_Pnt end = edge_.Translated(gp_Vec(edge_, ends_[side]) * 0.99);
      return body.IsLikelyAt(end.Translated(normals_[side] * -away)) &&
             (kind_ == EMeeting::Convex || !body.IsLikelyAt(end.Translated(normals_[side] * away)));
    });
  }
  // Whether all between the edge and the new face has gone, or was filled.
  bool IsBroken(Material& body) const {
    // Three places across the section: at a concave edge each must be in the new body, at a convex
    // one each must be out.
    return std::ranges::all_of(std::array{0.1, 0.5, 0.9}, [&](double share) {
      return body.IsLikelyAt(BesideNewFace(share)) == (kind_ == EMeeting::Concave);
    });
  }

 private:
  gp_Pnt BesideNewFace(double share) const {
    const gp_Vec chord(ends_[0], ends_[1]);
    gp_Pnt on = ends_[0].Translated(chord * share);
    // A radius of 0 means a straight cut, for which the point on the chord is enough. Otherwise it
    // is raised to the arc. With radius 10 at a right angle half the chord is 7.071, so the middle
    // rises by 10 - 7.071 = 2.929, and the ends by nothing.
    if (section_.radius > 0) {
      const gp_Vec up(on, edge_);
      const double half = chord.Magnitude() / 2, off = (2 * share - 1) * half,
                   height = std::sqrt(std::max(0.0, section_.radius * section_.radius - off * off)) -
                            std::sqrt(std::max(0.0, section_.radius * section_.radius - half * half));
      const gp_Vec middle(ends_[0].Translated(chord / 2), edge_);
      on.Translate(middle.Normalized() * height);
    }
    // Moved a little towards the edge, off the new face, into what should have gone or been
    // filled.
    return on.Translated(gp_Vec(on, edge_) * 0.02);
  }

  EMeeting kind_;
  EdgeBreaker::Section section_;
  gp_Pnt edge_, ends_[2];
  gp_Vec normals_[2];
  bool isPlain_ = true;
};

// Holes and bosses may be in the way, but not all along the edge.
bool IsBroken(const Topology& cleared, const BrokenEdge& broken, Material& before, Material& after, double away) {
  // Without a section there is nothing to measure here, and the edge passes.
  if (broken.kind == EMeeting::Smooth || !broken.section) return true;
  // One good place is enough. The middle comes first, as it is farthest from the ends.
  return std::ranges::any_of(std::array{0.5, 0.31, 0.72, 0.15, 0.87, 0.41, 0.62}, [&](double share) {
    const Corner corner(cleared, broken, share);
    // Where the sides aren't straight the triangle says nothing, so the edge counts as broken.
    return !corner.IsPlain() || (corner.HasSides(before, away) && corner.IsBroken(after));
  });
}

// Whether a face has gone whole that had a corner where convex and concave edges were broken. The kernel's patch there
// needs some of the face: without, it overlaps the others or is missing. Only fillets of all edges there still meet.
bool LacksCorner(const Topology& cleared, std::span<const BrokenEdge> broken, const Topology& after) {
  std::map<std::uint32_t, EMeeting> kinds;  // by edge
  std::set<std::uint32_t> beside;
  bool isConvex = false, isConcave = false, isFlat = false;
  for (const BrokenEdge& one : broken) {
    kinds[one.edge] = one.kind;
    isConvex = isConvex || one.kind == EMeeting::Convex, isConcave = isConcave || one.kind == EMeeting::Concave;
    // One straight cut anywhere in the call sets this, not just at the corner looked at later.
    isFlat = isFlat || (one.section && one.section->radius == 0);
    const Coedge& use = cleared.Coedges()[cleared.Edges()[one.edge].coedge];
    beside.insert({cleared.Links()->FaceOf(use), cleared.Links()->FaceOf(cleared.Coedges()[use.partner])});
  }
  // The trouble needs both kinds of edges; with one kind the faces aren't looked at.
  if (!isConvex || !isConcave) return false;
  const auto isGone = [&](std::uint32_t face) {  // or no wider than the kernel's precision
    const std::uint32_t now = after.Find(EntityKind::Face, cleared.Faces()[face].name);
    if (now == kNoIndex) return true;
    const BBox box = BoxOf(after, EntityKind::Face, now);
    // Area over length is about the width of a narrow face. One whose box has a diagonal of 50 is
    // gone below 50 * kNearest.
    return AreaOf(after.Kernel().faces[now]) < kNearest * (box.Max() - box.Min()).length();
  };
  const auto isAt = [&](std::uint32_t edge, std::uint32_t vertex) {
    return cleared.Edges()[edge].start == vertex || cleared.Edges()[edge].end == vertex;
  };
  // Whether every edge that ends at the vertex is among the broken ones
  const auto isWhole = [&](std::uint32_t vertex) {
    for (std::uint32_t edge = 0; edge < cleared.Edges().size(); ++edge) {
      if (isAt(edge, vertex) && !kinds.contains(edge)) return false;
    }
    return true;
  };
  return std::ranges::any_of(beside, [&](std::uint32_t face) {
    if (!isGone(face)) return false;
    const std::vector<Border> borders = BordersOf(cleared, face);
    const auto has = [&](EMeeting kind, std::uint32_t vertex) {
      return std::ranges::any_of(borders, [&](const Border& border) {
        const auto found = kinds.find(border.edge);
        return found != kinds.end() && found->second == kind && isAt(border.edge, vertex);
      });
    };
    const auto lacksPatch = [&](std::uint32_t vertex) {
      // The vertex needs a convex and a concave broken edge on the face that went. It is then
      // excused if the edges at it are all broken and no straight cut is among the broken ones.
      return has(EMeeting::Convex, vertex) && has(EMeeting::Concave, vertex) && (isFlat || !isWhole(vertex));
    };
    return std::ranges::any_of(borders, [&](const Border& border) {
      return lacksPatch(cleared.Edges()[border.edge].start) || lacksPatch(cleared.Edges()[border.edge].end);
    });
  });
}

}  // namespace

// The places in `broken` are those of edges in `cleared`, and sections are measured there. Faces
// and edges are compared between `before` and `after`.
bool HasOnlyBroken(const Topology& before, const Topology& cleared, std::span<const BrokenEdge> broken,
                   const Topology& after) {
  const Room room(cleared, broken);
  Material was(before), is(after);
  // The least reach sets how far off a surface the points lie: 0.01 for a reach of 5. The lower
  // limit keeps them clear of the kernel's tolerance.
  const double away = std::max(room.Least() / 500, 10 * kNearest);
  const auto isBroken = [&](const BrokenEdge& edge) { return IsBroken(cleared, edge, was, is, away); };
  if (!std::ranges::all_of(broken, isBroken) || LacksCorner(cleared, broken, after)) return false;
  const auto areRight = [&](const Places& places, Material& own, Material& other) {
    return std::ranges::all_of(places, [&](const auto& place) {
      const auto& [point, isIn] = place;
      // `own` is the body the places were taken from, and `other` should agree with it. A point in
      // the new body but not in the old was added; for places of the old body it is the reverse,
      // hence the turned sign. A difference counts against the result only if no edge excuses it
      // and both bodies are sure of their answers.
      return room.MayChange(point, &own == &is ? isIn : !isIn) || other.IsLikelyAt(point) == isIn ||
             !own.IsSurely(isIn, point) || !other.IsSurely(!isIn, point);
    });
  };
  std::vector<std::uint32_t> made;
  for (std::uint32_t face = 0; face < after.Faces().size(); ++face) {
    // New faces are told by name: one whose name the old body has is not sampled here, though its
    // changed edges are below.
    if (before.Find(EntityKind::Face, after.Faces()[face].name) == kNoIndex) made.push_back(face);
  }
  const auto isPlaced = [&](std::uint32_t face) {
    return areRight(PlacesOn(after.Kernel().faces[face], away), is, was);
  };
  if (CrossOthers(after, made) || !std::ranges::all_of(made, isPlaced)) return false;
  const Middles old(before), fresh(after);
  const auto isGone = [&](std::uint32_t edge) { return areRight(PlacesBeside(before, edge, away), was, is); };
  const auto isMade = [&](std::uint32_t edge) { return areRight(PlacesBeside(after, edge, away), is, was); };
  // Old edges that went are tried against the new body, and new ones against the old. This also
  // finds changes that made no new face, such as a hole that was lost.
  return std::ranges::all_of(old.Without(fresh), isGone) && std::ranges::all_of(fresh.Without(old), isMade);
}

}  // namespace zox
