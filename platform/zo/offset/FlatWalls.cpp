/*
 * Unites the walls of moved flat faces into one body and fills the spaces that open between them.
 * Gaps collects the edges at which two moved faces part; a prism goes along each of these, and a
 * six-sided block at a corner where three such faces part from each other. JoinFlatWalls makes the
 * walls first, then the fillings, and unites them all. Distances are signed along the face
 * normals, and the geometry holds only for planes, which AreFlat tells.
 */
#include "zo/offset/FlatWalls.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepLib.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Solid.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <gp_Mat.hxx>
#include <vector>

#include "zo/body/EdgeFrame.h"
#include "zo/body/Kernel.h"
#include "zo/body/Meeting.h"
#include "zo/body/Parts.h"
#include "zo/cut/Operations.h"
#include "zo/names/Naming.h"
#include "zo/offset/PlainSurface.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\FlatWalls"};

// An edge at which two faces part when they move
struct Gap {
  std::uint32_t edge;
  std::array<std::uint32_t, 2> faces;
};

// Corners go in order round the outline and must lie in one plane, as `true` admits no other
// surface.
TopoDS_Face Area(const std::vector<gp_Pnt>& corners) {
  BRepBuilderAPI_MakePolygon outline;
  for (const gp_Pnt& corner : corners) outline.Add(corner);
  outline.Close();
  return BRepBuilderAPI_MakeFace(outline.Wire(), true);
}

class Gaps {
 public:
  Gaps(const Topology& body, std::span<const FaceDistance> faces) : body_(body), distances_(body.Faces().size()) {
    for (const FaceDistance& face : faces) distances_[body.Find(EntityKind::Face, face.face)] = face.distance;
    for (std::uint32_t face = 0; face < distances_.size(); ++face) {
      if (distances_[face] == 0) continue;
      for (const Border& border : BordersOf(body, face)) {
        // The higher index is asked for so that a shared edge is listed once. The product is above
        // zero only if both faces move, and the same way: 2 and 3 can part, 2 and -3 cannot.
        if (border.face > face && distances_[border.face] * distances_[face] > 0 && Parts(border.edge, face)) {
          gaps_.push_back({border.edge, {face, border.face}});
        }
      }
    }
  }

  const std::vector<Gap>& All() const { return gaps_; }
  const TopoDS_Face& FaceOf(std::uint32_t face) const { return body_.Kernel().faces[face]; }
  gp_Pnt PointAt(std::uint32_t vertex) const { return BRep_Tool::Pnt(body_.Kernel().vertices[vertex]); }
  // One normal stands for the whole face, which is right only for a flat one.
  gp_Vec NormalOf(std::uint32_t face) const { return MiddleOf(FaceOf(face)).normal; }

  // The space between two walls: square to the edge, like the ends of the walls
  HWxResult Fill(const Gap& gap, FeatureName feature, TopologyPtr& made) const {
    const Edge& edge = body_.Edges()[gap.edge];
    const gp_Pnt start = PointAt(edge.start);
    const gp_Vec along(start, PointAt(edge.end)), first = Way(gap.faces[0]), second = Way(gap.faces[1]);
    const gp_Vec meeting = Meet({gap.faces[0], gap.faces[1]}, along.Normalized());
    // With faces at right angles that both move by 2, the corners are (0,0), (2,0), (2,2) and
    // (0,2): a square that fills what the two walls leave open.
    const TopoDS_Face profile =
        Area({start, start.Translated(first), start.Translated(meeting), start.Translated(second)});
    BRepPrimAPI_MakePrism prism(profile, along);
    Naming naming(feature);
    std::uint64_t role = 1;
    const auto name = [&](const TopoDS_Shape& face) {
      // Role numbers follow the order of the calls, both ends before the sides and starting at 2,
      // so another order would give the faces other names.
      naming.DeriveFrom(body_, EntityKind::Edge, edge.name, face, ++role);
    };
    name(prism.FirstShape());
    name(prism.LastShape());
    for (TopExp_Explorer side(profile, TopAbs_EDGE); side.More(); side.Next()) {
      for (const TopoDS_Shape& face : prism.Generated(side.Current())) name(face);
    }
    TopoDS_Solid solid = TopoDS::Solid(prism.Shape());
    // The prism may come out inside out, depending on the way the faces move; this turns it so
    // that its matter is inside.
    if (!BRepLib::OrientClosedSolid(solid)) return Fail(E_KernelFailed, 1);
    return naming.Publish(solid, made);
  }

  // The three faces at a corner all of which part from each other; false at other corners
  bool FindCorner(std::uint32_t vertex, std::array<std::uint32_t, 3>& faces) const {
    // At such a corner each of the three faces borders two gaps and so turns up twice: gaps 1-4,
    // 4-7 and 1-7 sort to 1, 1, 4, 4, 7, 7.
    std::vector<std::uint32_t> around;
    for (const Gap& gap : gaps_) {
      const Edge& edge = body_.Edges()[gap.edge];
      if (edge.start == vertex || edge.end == vertex) around.insert(around.end(), gap.faces.begin(), gap.faces.end());
    }
    std::ranges::sort(around);
    if (around.size() != 6 || around[0] != around[1] || around[2] != around[3] || around[4] != around[5]) return false;
    faces = {around[0], around[2], around[4]};
    return faces[0] != faces[1] && faces[1] != faces[2];
  }

  // Builds a block from the corner out to where the three moved planes meet. Each round adds one
  // side in a moved plane and one that faces the end of a gap's prism, six in all. At the corner
  // of a cube moved by 2 it is a cube of side 2.
  HWxResult FillCorner(std::uint32_t vertex, const std::array<std::uint32_t, 3>& faces, FeatureName feature,
                       TopologyPtr& made) const {
    const gp_Pnt corner = PointAt(vertex);
    const gp_Pnt top = corner.Translated(Meet({faces[0], faces[1]}, {}, faces[2]));
    BRepBuilderAPI_Sewing sewing(1e-6);
    for (std::size_t i = 0; i < 3; ++i) {
      const std::uint32_t face = faces[i], next = faces[(i + 1) % 3], last = faces[(i + 2) % 3];
      const gp_Pnt own = corner.Translated(Way(face));
      const auto over = [&](std::uint32_t one, std::uint32_t other) {
        // The sign of the cross product does not matter, as Meet goes no way along it. So both
        // orders of two faces give the same point and the sides can be sewn.
        return corner.Translated(Meet({one, other}, NormalOf(one).Crossed(NormalOf(other)).Normalized()));
      };
      sewing.Add(Area({own, over(face, next), top, over(face, last)}));
      sewing.Add(Area({corner, own, over(face, next), corner.Translated(Way(next))}));
    }
    sewing.Perform();
    const std::vector<TopoDS_Shell> shells = ShellsOf(sewing.SewedShape());
    // Anything but one closed shell would not bound a solid.
    if (shells.size() != 1 || !BRep_Tool::IsClosed(shells.front())) return Fail(E_KernelFailed, 2);
    TopoDS_Solid solid;
    BRep_Builder().MakeSolid(solid);
    BRep_Builder().Add(solid, shells.front());
    if (!BRepLib::OrientClosedSolid(solid)) return Fail(E_KernelFailed, 3);
    Naming naming(feature);
    std::uint64_t role = 0;
    for (TopExp_Explorer face(solid, TopAbs_FACE); face.More(); face.Next()) {
      // Names come from the vertex's name and the place of the face in the solid, counted from 1.
      naming.Derive(face.Current(), Mix(body_.Vertices()[vertex].name, ++role), EntityKind::Vertex);
    }
    return naming.Publish(solid, made);
  }

 private:
  gp_Vec Way(std::uint32_t face) const { return NormalOf(face) * distances_[face]; }

  // Faces moved outwards part at convex edges, those moved inwards at concave ones. One face is
  // enough to ask, since the other is known to move the same way.
  bool Parts(std::uint32_t edge, std::uint32_t face) const {
    const EMeeting kind = MeetingAt(body_, edge).kind;
    return kind == (distances_[face] > 0 ? EMeeting::Convex : EMeeting::Concave);
  }

  // The way from an edge to where two moved faces meet, square to it; or from a corner to where three do
  gp_Vec Meet(const std::array<std::uint32_t, 2>& faces, const gp_Vec& along, std::uint32_t third = kNoIndex) const {
    const gp_Vec a = NormalOf(faces[0]), b = NormalOf(faces[1]), c = third == kNoIndex ? along : NormalOf(third);
    const gp_Mat normals(a.X(), a.Y(), a.Z(), b.X(), b.Y(), b.Z(), c.X(), c.Y(), c.Z());
    // Zero along the edge keeps the result square to it.
    const gp_XYZ off(distances_[faces[0]], distances_[faces[1]], third == kNoIndex ? 0 : distances_[third]);
    return off.Multiplied(normals.Inverted());
  }

  const Topology& body_;
  std::vector<double> distances_;  // of all faces of the body
  std::vector<Gap> gaps_;
};

}  // namespace

bool AreFlat(const Topology& body, std::span<const FaceDistance> faces) {
  return std::ranges::all_of(faces, [&](const FaceDistance& face) {
    return body.Faces()[body.Find(EntityKind::Face, face.face)].kind == SurfaceKind::Plane;
  });
}

// Looks a small step past both ends of a gap's edge for more of either face. An edge from 0 to 10
// is tried at -0.0001 and 10.0001.
bool WallsTouch(const Topology& body, std::span<const FaceDistance> faces) {
  constexpr double kStep = 1e-4;
  const Gaps gaps(body, faces);
  return std::ranges::any_of(gaps.All(), [&](const Gap& gap) {
    const Edge& edge = body.Edges()[gap.edge];
    const gp_Pnt start = gaps.PointAt(edge.start), end = gaps.PointAt(edge.end);
    const gp_Vec step = gp_Vec(start, end).Normalized() * kStep;
    return std::ranges::any_of(gap.faces, [&](std::uint32_t face) {
      const auto surface = PlainSurface::Of(gaps.FaceOf(face));
      // The tolerance is a hundredth of the step, so that a point one step out is not taken to be
      // on the border.
      const BRepTopAdaptor_FClass2d inside(gaps.FaceOf(face), kStep / 100);
      const auto goesOnAt = [&](const gp_Pnt& point) {
        // Past a corner of a rectangle the point is outside; at the inner corner of an L it is
        // inside, as the face goes on there.
        return inside.Perform(surface->ParametersOf(point)) == TopAbs_IN;
      };
      return goesOnAt(start.Translated(-step)) || goesOnAt(end.Translated(step));
    });
  });
}

// Needs at least one face, as the first wall is what the other parts are united with.
HWxResult JoinFlatWalls(FeatureName feature, const Topology& body, std::span<const FaceDistance> faces,
                        const std::function<HWxResult(const FaceDistance& face, TopologyPtr& made)>& wall,
                        TopologyPtr& made) {
  std::vector<TopologyPtr> parts;
  for (const FaceDistance& face : faces) HWX_TRY(wall(face, parts.emplace_back()));
  const Gaps gaps(body, faces);
  for (const Gap& gap : gaps.All()) HWX_TRY(gaps.Fill(gap, feature, parts.emplace_back()));
  // Prisms end square to their edges, so where three meet at a corner a space is left that none of
  // them reaches.
  for (std::uint32_t vertex = 0; vertex < body.Vertices().size(); ++vertex) {
    std::array<std::uint32_t, 3> around;
    if (gaps.FindCorner(vertex, around)) HWX_TRY(gaps.FillCorner(vertex, around, feature, parts.emplace_back()));
  }
  const TopologyPtr first = parts.front();
  return Combine(feature, EBoolean::Unite, *first, std::span(parts).subspan(1), made);
}

}  // namespace zox
