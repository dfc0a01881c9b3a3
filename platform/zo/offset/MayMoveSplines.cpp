/*
 * Judges from the body alone, before anything is moved, whether its free-form faces can stand an
 * offset. MayMoveSplines first looks along the edges for splines that fold against a face that is
 * held, or that would tear from a smooth neighbour, and then has MovedShell test whether a moved
 * spline vanishes between other faces. MovesEdgeThatRunsOut looks for edges between moved splines
 * that are smooth along a part only. In both, faces holds indices into the body and distances is
 * indexed by the same numbers, not by the place in faces.
 */
#include "zo/offset/MayMoveSplines.h"

#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepTools.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>
#include <algorithm>
#include <cmath>
#include <map>

#include "zo/body/EdgeFrame.h"
#include "zo/body/Kernel.h"
#include "zo/body/Reach.h"
#include "zo/offset/skins/MovedSurface.h"

namespace zox {
namespace {

// Distances that differ by less count as equal, and a face that moves less counts as held.
constexpr double kNear = 1e-4;

bool Contain(std::span<const std::uint32_t> faces, std::uint32_t face) {
  return std::ranges::find(faces, face) != faces.end();
}

class MovedShell {
 public:
  MovedShell(const Topology& body, std::span<const std::uint32_t> faces, std::span<const double> distances)
      : body_(body), distances_(distances) {
    for (const std::uint32_t face : faces) {
      BRepBndLib::Add(body.Kernel().faces[face], boxes_[face]);
      // A point outside the enlarged box is further from the face than this moves, so RoomAt can
      // skip the costly distance without missing a collision.
      boxes_[face].Enlarge(std::abs(distances[face]));
    }
  }

  // Whether a face vanishes: each of its points would come nearer to another face than that one moves.
  bool Vanishes(std::uint32_t face) const {
    // Looks for the point with the most room; a single one that has enough proves that the face
    // survives. A grid of 25 points comes first, since it mostly settles the matter, then a search
    // uphill from the best of them.
    const Moved moved(*this, face);
    gp_Pnt2d best;
    double most = -1e100;
    const auto improves = [&](double u, double v) {
      const double room = moved.RoomAt(u, v);
      if (room <= most) return false;
      most = room, best = {u, v};
      return true;
    };
    for (const double u : {0.5, 0.3, 0.7, 0.1, 0.9}) {
      for (const double v : {0.5, 0.3, 0.7, 0.1, 0.9}) {
        improves(u, v);
        if (most > -kNear) return false;
      }
    }
    // Tries four neighbours of the best point and halves the step when none is better, from 0.1 of
    // the parameter range down to about 0.0016.
    for (double step = 0.1; step > 1e-3 && most < -kNear;) {
      const double u = best.X(), v = best.Y();
      bool isBetter = false;
      for (const double by : {-step, step}) {
        isBetter |= improves(u + by, v);
        isBetter |= improves(u, v + by);
      }
      if (!isBetter) step /= 2;
    }
    // If no point inside the face was found, most is still -1e100: that is no proof, so the face
    // does not count as vanished.
    return most < -kNear && most > -1e99;
  }

 private:
  // A face on its way, with its points by their shares of its parameters
  struct Moved {
    Moved(const MovedShell& shell, std::uint32_t face)
        : shell(shell), face(face), inside(FaceOf(), 1e-7), surface(FaceOf()) {
      BRepTools::UVBounds(FaceOf(), u0, u1, v0, v1);
    }
    const TopoDS_Face& FaceOf() const { return shell.body_.Kernel().faces[face]; }

    // How much further than the point moves any other face is away
    double RoomAt(double u, double v) const {
      const gp_Pnt2d at(u0 + u * (u1 - u0), v0 + v * (v1 - v0));
      gp_Pnt point;
      gp_Vec normal;
      // Points in holes or beyond the trimmed border are worth less than any real one, so the
      // search never settles on them, even when a step leaves the range from 0 to 1.
      if (inside.Perform(at) != TopAbs_IN) return -1e100;
      surface.Normal(at.X(), at.Y(), point, normal);
      // Where the surface has no normal, as at a pole, there is no direction to move in. Written
      // this way the test catches NaN too.
      if (!(normal.Magnitude() > 0)) return -1e100;
      return shell.RoomAt(point.Translated(normal.Normalized() * shell.distances_[face]), face);
    }

    // The shell and the face must stay declared before the classifier and the surface: members are
    // initialised in this order, and FaceOf reads the first two for the others.
    const MovedShell& shell;
    std::uint32_t face;
    BRepTopAdaptor_FClass2d inside;
    BRepGProp_Face surface;
    double u0 = 0, u1 = 0, v0 = 0, v1 = 0;
  };

  // The distance from a moved point to another face where that lies now, less the way this one
  // moves. In a slab 3 thick whose sides both move in by 2, the point ends 1 from the far side, so
  // the room is 1 - 2 = -1; in one 5 thick it is 3 - 2 = 1.
  double RoomAt(const gp_Pnt& point, std::uint32_t of) const {
    const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(point);
    double least = 1e100;
    for (const auto& [face, box] : boxes_) {
      // Faces that are held or move with the opposite sign don't count, nor does the face itself.
      if (face == of || distances_[face] * distances_[of] <= 0 || box.IsOut(point)) continue;
      const BRepExtrema_DistShapeShape distance(vertex, body_.Kernel().faces[face]);
      if (distance.IsDone()) least = std::min(least, distance.Value() - std::abs(distances_[face]));
    }
    return least;
  }

  const Topology& body_;
  std::span<const double> distances_;
  std::map<std::uint32_t, Bnd_Box> boxes_;
};

// The direction that leads out of a face over one of its edges, at a share of the way along this
gp_Vec WayOut(const Topology& body, const Coedge& coedge, double share) {
  // Both faces share the edge, so it needs the direction of this use for the frame to belong to
  // the right side.
  const TopoDS_Shape edge =
      body.Kernel().edges[coedge.edge].Oriented(coedge.reversed ? TopAbs_REVERSED : TopAbs_FORWARD);
  return EdgeFrame(TopoDS::Edge(edge), body.Kernel().faces[body.Links()->FaceOf(coedge)], share).out;
}

// The partner runs the other way, so the same point is at 1 - share there: 0.25 here is 0.75 on
// the partner. Faces go on smoothly where their ways out are opposite.
bool IsSmoothAt(const Topology& body, const Coedge& coedge, const Coedge& partner, double share) {
  return WayOut(body, coedge, share).Angle(-WayOut(body, partner, 1 - share)) < kSmoothFaces;
}

// Whether a spline moves past the centre of its bends all along an edge where the other face holds it.
bool IsTooTight(const Topology& body, const Coedge& coedge, double distance) {
  const TopoDS_Face& face = body.Kernel().faces[body.Links()->FaceOf(coedge)];
  const TopoDS_Edge& edge = body.Kernel().edges[coedge.edge];
  if (BRep_Tool::Degenerated(edge)) return false;
  const MovedSurface moved(face, distance);
  constexpr double kWays[] = {0.1, 0.5, 0.9};
  // One spot that does not fold is enough to let the face pass.
  return std::ranges::all_of(kWays, [&](double way) { return moved.IsFoldedOn(edge, face, way); });
}

}  // namespace

bool MayMoveSplines(const Topology& body, std::span<const std::uint32_t> faces, std::span<const double> distances) {
  const auto isSpline = [&](std::uint32_t face) { return body.Faces()[face].kind == SurfaceKind::Spline; };
  for (const Coedge& coedge : body.Coedges()) {
    if (coedge.partner == kNoIndex) continue;
    const Coedge& partner = body.Coedges()[coedge.partner];
    const std::uint32_t face = body.Links()->FaceOf(coedge), other = body.Links()->FaceOf(partner);
    // This differs between the two sides of an edge, so it has to be tested for both uses, before
    // the reversed ones are skipped.
    const bool isHeld = Contain(faces, face) && Contain(faces, other) && std::abs(distances[other]) < kNear;
    if (isHeld && isSpline(face) && std::abs(distances[face]) > kNear && IsTooTight(body, coedge, distances[face])) {
      return false;
    }
    // From here on both faces are treated alike, so one use for each edge is enough.
    if (coedge.reversed) continue;
    if (!isSpline(face) || !isSpline(other) || !Contain(faces, face) || !Contain(faces, other)) continue;
    // Smooth neighbours that move equally far stay together. With 1 and 3 they would part by a
    // step that no extension of either closes.
    if (std::abs(distances[face] - distances[other]) < kNear) continue;
    if (IsSmoothAt(body, coedge, partner, 0.5)) return false;
  }
  std::vector<std::uint32_t> moved;
  for (const std::uint32_t face : faces) {
    if (isSpline(face) && std::abs(distances[face]) > kNear) moved.push_back(face);
  }
  if (moved.empty()) return true;
  // Gets all the faces, not just the moved splines, since a plain face can use up the room of a
  // spline as well.
  const MovedShell shell(body, faces, distances);
  return std::ranges::none_of(moved, [&](std::uint32_t face) { return shell.Vanishes(face); });
}

bool MovesEdgeThatRunsOut(const Topology& body, std::span<const std::uint32_t> faces,
                          std::span<const double> distances) {
  return std::ranges::any_of(body.Coedges(), [&](const Coedge& coedge) {
    if (coedge.partner == kNoIndex || coedge.reversed) return false;
    const Coedge& partner = body.Coedges()[coedge.partner];
    for (const std::uint32_t face : {body.Links()->FaceOf(coedge), body.Links()->FaceOf(partner)}) {
      // Reads the distance before looking the face up in faces, so distances needs a value for
      // splines that are not listed too.
      if (body.Faces()[face].kind != SurfaceKind::Spline || std::abs(distances[face]) < kNear) return false;
      if (!Contain(faces, face)) return false;
    }
    const auto isSmoothAt = [&](double share) { return IsSmoothAt(body, coedge, partner, share); };
    constexpr double kShares[] = {0, 0.25, 0.5, 0.75, 1};
    // True for an edge that is smooth at 0 and 0.25 but sharp from 0.5 on; one that is smooth, or
    // sharp, at all five places gives false.
    return std::ranges::any_of(kShares, isSmoothAt) && !std::ranges::all_of(kShares, isSmoothAt);
  });
}

}  // namespace zox
