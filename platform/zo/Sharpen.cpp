/*
 * Takes rounds, chamfers and cuts off a solid body by dropping their faces and closing the gap
 * with the faces around it. WithoutFeatures fills the cuts first and then takes off the blends.
 * RemoveDirectly builds new topology for these: Rings handles those round a cylinder, and Flats
 * gets what Rings refused. What fails there is tried again in connected groups, and small groups
 * may still go through RemoveByKernel. Faces are followed from body to body by their ids, because
 * their indices hold for one Topology only. A step hands on its new body only after the checks on
 * it have passed, so a failure leaves the last good one in place.
 */
#include "zo/Sharpen.h"

#include <BOPAlgo_ArgumentAnalyzer.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRepGProp.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <ElCLib.hxx>
#include <ElSLib.hxx>
#include <GProp_GProps.hxx>
#include <Geom2d_Line.hxx>
#include <Geom_Circle.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Solid.hxx>
#include <TopoDS_Wire.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <unordered_map>

#include "zo/Kernel.h"
#include "zo/Measure.h"
#include "zo/RemoveFaces.h"
#include "zo/WireOfLoop.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Sharpen"};

// A round or chamfer by the names of its faces, which stay while others go.
struct Blend {
  EntityId face = 0;
  // The order doesn't matter: Rings swaps them if the plane comes second, and Flats looks from
  // whichever side it starts.
  EntityId sides[2] = {};
  // True if the blend took material away, so that removing it must not make the volume smaller.
  bool isCut = true;
  // The larger of the two sizes of the feature; it only serves to limit the change of volume in
  // MostVolumeBehind.
  double size = 0;
};
using Blends = std::vector<Blend>;

// Faces between blends on nearly all sides, which go with them. None is a side of one: that is the top of a boss.
std::vector<std::uint32_t> CornersBetween(const Topology& body, const Blends& blends) {
  std::vector<bool> goes(body.Faces().size()), isSide(goes);
  for (const Blend& blend : blends) {
    // A name that the body doesn't have gives kNoIndex and marks nothing.
    const auto mark = [&](EntityId id, std::vector<bool>& marks) {
      if (const std::uint32_t face = body.Find(EntityKind::Face, id); face != kNoIndex) marks[face] = true;
    };
    mark(blend.face, goes), mark(blend.sides[0], isSide), mark(blend.sides[1], isSide);
  }
  std::vector<std::uint32_t> corners;
  for (std::uint32_t face = 0; face < body.Faces().size(); ++face) {
    const Face& at = body.Faces()[face];
    if (goes[face] || isSide[face] || at.loops.count != 1) continue;
    const IndexRange coedges = body.Loops()[at.loops.first].coedges;
    // A flat face counts only as a triangle, while a curved one may have more edges.
    if (coedges.count < 3 || (at.kind == SurfaceKind::Plane && coedges.count > 3)) continue;
    std::uint32_t beside = 0;
    // Only the blends themselves count here, not corners already found, so the order of the faces
    // has no influence on the result.
    for (std::uint32_t c = coedges.first; c < coedges.End(); ++c) {
      const std::uint32_t partner = body.Coedges()[c].partner;
      beside += partner != kNoIndex && goes[body.Links()->FaceOf(body.Coedges()[partner])];
    }
    // One edge may border on something else. A triangle needs two blends beside it (2 + 1 >= 3), a
    // curved face with four edges needs three.
    if (beside + 1 >= coedges.count) corners.push_back(face);
  }
  return corners;
}

// Makes the shape of a body anew with other faces in the place of some.
HWxResult WithFaces(FeatureId feature, const Topology& body, const std::vector<TopoDS_Face>& faces, TopologyPtr& made) {
  BRep_Builder builder;
  TopoDS_Compound solids;
  builder.MakeCompound(solids);
  for (const Lump& lump : body.Lumps()) {
    TopoDS_Solid solid;
    builder.MakeSolid(solid);
    for (std::uint32_t s = lump.shells.first; s < lump.shells.End(); ++s) {
      TopoDS_Shell shell;
      builder.MakeShell(shell);
      const IndexRange range = body.Shells()[s].faces;
      for (std::uint32_t face = range.first; face < range.End(); ++face) {
        if (!faces[face].IsNull()) builder.Add(shell, faces[face]);
      }
      // This only sets the flag and tests nothing. The faces have to share their edges already,
      // which is why Rings and Flats put the same edge into both neighbours.
      shell.Closed(true);
      builder.Add(solid, shell);
    }
    builder.Add(solids, solid);
  }
  Naming naming(feature);
  NCollection_DataMap<TopoDS_Shape, TopoDS_Shape, TopTools_ShapeMapHasher> images;
  // Faces that went are bound too, with a null image, since Find throws for a key that isn't in
  // the map.
  for (std::size_t i = 0; i < faces.size(); ++i) images.Bind(body.Kernel().faces[i], faces[i]);
  naming.FollowImages(body, [&](const TopoDS_Shape& face) { return images.Find(face); });
  TopologyPtr whole;
  HWX_TRY(naming.Publish(solids, whole));
  if (!whole->IsSolid() || whole->Lumps().size() != body.Lumps().size()) return Fail(E_InvalidResult, 71);
  // This must stay the last step: the caller may hold the old body in the same pointer, and Flats
  // and the references here read from it until now.
  made = std::move(whole);
  return {};
}

// A face on the same surface with other wires. The wires must be oriented as they are stored in a
// forward face, not as they look from a reversed one.
TopoDS_Face WithWires(const TopoDS_Face& like, std::span<const TopoDS_Wire> wires) {
  BRep_Builder builder;
  TopoDS_Face face = TopoDS::Face(like.EmptyCopied());
  // The builder turns what it adds to a reversed shape, so the face is forward while it gets its
  // wires and is turned back afterwards.
  face.Orientation(TopAbs_FORWARD);
  for (const TopoDS_Wire& wire : wires) builder.Add(face, wire);
  face.Orientation(like.Orientation());
  return face;
}

// Rounds and chamfers round a whole circle, between a flat face and a cylinder on one axis: the cylinder grows up to
// the plane. All other edges stay as they are.
class Rings {
 public:
  explicit Rings(const Topology& body) : body_(body), faces_(body.Kernel().faces) {}

  // Gives false if the blend is no such ring. The faces are changed only after the last test, so a
  // refused blend leaves nothing half done and can go on to Flats.
  bool Remove(const Blend& blend);
  HWxResult Publish(FeatureId feature, TopologyPtr& made) const { return WithFaces(feature, body_, faces_, made); }

 private:
  std::uint32_t IndexOf(EntityId face) const { return body_.Find(EntityKind::Face, face); }
  // The circle in which two faces meet; null when they do otherwise.
  TopoDS_Edge CircleBetween(std::uint32_t face, std::uint32_t other) const;
  static void Replace(TopoDS_Face& face, const TopoDS_Edge& old, const TopoDS_Edge& circle, const TopoDS_Edge& seam,
                      const TopoDS_Edge& longer);

  const Topology& body_;
  // Working copy by face index, null where a ring went. Several rings may change the same cylinder
  // one after another, as each starts from what the last one left here.
  std::vector<TopoDS_Face> faces_;
};

// Looks for a loop of the first face that is a single circle with the other face behind it. The
// edge comes from the body and not from the working copy, but it is still the one in there as long
// as this ring hasn't been removed.
TopoDS_Edge Rings::CircleBetween(std::uint32_t face, std::uint32_t other) const {
  const IndexRange loops = body_.Faces()[face].loops;
  for (std::uint32_t l = loops.first; l < loops.End(); ++l) {
    const IndexRange coedges = body_.Loops()[l].coedges;
    const Coedge& coedge = body_.Coedges()[coedges.first];
    if (coedges.count != 1 || coedge.partner == kNoIndex || body_.Edges()[coedge.edge].kind != CurveKind::Circle)
      continue;
    if (body_.Links()->FaceOf(body_.Coedges()[coedge.partner]) == other) return body_.Kernel().edges[coedge.edge];
  }
  return {};
}

// Rebuilds the wires of a face with the new circle in the place of the old one. On the cylinder
// the seam is exchanged as well, at both places where the wire runs along it; on the plane the
// seam is null and only the circle changes.
void Rings::Replace(TopoDS_Face& face, const TopoDS_Edge& old, const TopoDS_Edge& circle, const TopoDS_Edge& seam,
                    const TopoDS_Edge& longer) {
  // Circles about opposite axes run in opposite directions. The new one must then be used the
  // other way round, or the wire would no longer run on from edge to edge.
  const bool turned =
      BRepAdaptor_Curve(old).Circle().Axis().Direction().Dot(BRepAdaptor_Curve(circle).Circle().Axis().Direction()) < 0;
  BRep_Builder builder;
  std::vector<TopoDS_Wire> wires;
  // Orientations are read as stored, without that of the face, which is what WithWires expects.
  for (TopoDS_Iterator wire(face, false); wire.More(); wire.Next()) {
    TopoDS_Wire copy = TopoDS::Wire(wire.Value().EmptyCopied());
    copy.Orientation(TopAbs_FORWARD);
    for (TopoDS_Iterator edge(wire.Value(), false); edge.More(); edge.Next()) {
      const TopAbs_Orientation way = edge.Value().Orientation();
      const bool isOld = edge.Value().IsSame(old);
      const TopoDS_Shape& now = isOld ? circle : !seam.IsNull() && edge.Value().IsSame(seam) ? longer : edge.Value();
      builder.Add(copy, now.Oriented(isOld && turned ? TopAbs::Reverse(way) : way));
    }
    copy.Closed(true);
    copy.Orientation(wire.Value().Orientation());
    wires.push_back(copy);
  }
  face = WithWires(face, wires);
}

bool Rings::Remove(const Blend& blend) {
  const std::uint32_t ring = IndexOf(blend.face);
  std::uint32_t flat = IndexOf(blend.sides[0]), round = IndexOf(blend.sides[1]);
  // One loop lies towards the plane and one towards the cylinder, so a ring has exactly two.
  if (ring == kNoIndex || flat == kNoIndex || round == kNoIndex || body_.Faces()[ring].loops.count != 2) return false;
  if (body_.Faces()[flat].kind != SurfaceKind::Plane) std::swap(flat, round);
  if (body_.Faces()[flat].kind != SurfaceKind::Plane || body_.Faces()[round].kind != SurfaceKind::Cylinder)
    return false;
  const TopoDS_Edge flatEdge = CircleBetween(ring, flat), roundEdge = CircleBetween(ring, round);
  if (flatEdge.IsNull() || roundEdge.IsNull()) return false;
  const gp_Cylinder cylinder = BRepAdaptor_Surface(faces_[round]).Cylinder();
  const gp_Pln plane = BRepAdaptor_Surface(faces_[flat]).Plane();
  // The plane must stand square to the cylinder, otherwise they would meet in an ellipse. Axes
  // that point in opposite directions pass, too.
  if (!plane.Axis().IsParallel(cylinder.Axis(), 1e-7)) return false;

  TopoDS_Edge seam;
  for (TopoDS_Iterator wire(faces_[round]); wire.More(); wire.Next()) {
    for (TopoDS_Iterator edge(wire.Value()); edge.More(); edge.Next()) {
      // The seam is the edge that the cylinder's wire uses twice. Made forward, its first vertex
      // belongs to the start of its range, on which the use of one index for ends and range below
      // relies.
      if (BRepTools::IsReallyClosed(TopoDS::Edge(edge.Value()), faces_[round]))
        seam = TopoDS::Edge(edge.Value().Oriented(TopAbs_FORWARD));
    }
  }
  if (seam.IsNull()) return false;
  // Which end of the seam lies on the circle that goes, by the vertex or, after another ring went, by its place.
  TopoDS_Vertex ends[2];
  TopExp::Vertices(seam, ends[0], ends[1]);
  double range[2];
  const Handle(Geom_Curve) line = BRep_Tool::Curve(seam, range[0], range[1]);
  const BRepAdaptor_Curve seamCurve(seam);
  if (seamCurve.GetType() != GeomAbs_Line) return false;
  // The circle is closed, so its first vertex is its only one, and the seam ends there.
  const TopoDS_Vertex meeting = TopExp::FirstVertex(roundEdge);
  const int end = ends[0].IsSame(meeting) ? 0 : ends[1].IsSame(meeting) ? 1 : 2;
  if (end == 2) return false;

  // The point of the seam line level with the origin of the cylinder. Moved along the axis by the
  // height of the plane, it becomes the new corner. With the origin at 0, the plane at 10 and a
  // seam that ran from 0 to 8, the seam now ends at 10.
  const gp_Pnt foot = ElCLib::Value(ElCLib::Parameter(seamCurve.Line(), cylinder.Location()), seamCurve.Line());
  const gp_Vec along(cylinder.Axis().Direction());
  const double height = gp_Vec(cylinder.Location(), plane.Location()).Dot(along);
  const gp_Pnt centre = cylinder.Location().Translated(along * height), corner = foot.Translated(along * height);
  range[end] = ElCLib::Parameter(seamCurve.Line(), corner);
  // The plane may lie at or beyond the other end of the seam, and then nothing would be left of
  // the cylinder.
  if (range[1] - range[0] < Precision::Confusion()) return false;

  BRep_Builder builder;
  TopoDS_Vertex vertex;
  builder.MakeVertex(vertex, corner, Precision::Confusion());
  // The circle runs with the parameter of the cylinder, which turns the other way round in a mirrored one.
  const gp_Dir axis = cylinder.Direct() ? cylinder.Axis().Direction() : cylinder.Axis().Direction().Reversed();
  // The x direction points to the corner, so the circle starts and ends at the vertex on the seam.
  const gp_Ax2 place(centre, axis, gp_Vec(centre, corner));
  TopoDS_Edge circle = BRepBuilderAPI_MakeEdge(new Geom_Circle(place, cylinder.Radius()), vertex, vertex, 0, 2 * M_PI);
  double u, v;
  ElSLib::Parameters(cylinder, corner, u, v);
  double first, last;
  const Handle(Geom2d_Curve) one = BRep_Tool::CurveOnSurface(seam, faces_[round], first, last);
  const Handle(Geom2d_Curve) two = BRep_Tool::CurveOnSurface(TopoDS::Edge(seam.Reversed()), faces_[round], first, last);
  // The seam has two curves in the parameters of the cylinder, one period apart, such as at u = 0
  // and u = 2 pi. The circle's own curve starts at the lower one and runs towards greater u, so
  // that it spans the face from one to the other.
  const double from = std::min(one->Value(first).X(), two->Value(first).X());
  // The curve is kept under the surface of the face, which WithWires passes on, so it still holds
  // for the rebuilt face. The plane needs no such curve.
  builder.UpdateEdge(circle, new Geom2d_Line(gp_Pnt2d(from, v), gp_Dir2d(1, 0)), faces_[round], Precision::Confusion());
  // The copy keeps the curves of the seam but has no vertices. It gets the one that stays and the
  // new one, first forward and last reversed, and then the new range for its curves.
  TopoDS_Edge longer = TopoDS::Edge(seam.EmptyCopied());
  ends[end] = vertex;
  builder.Add(longer, ends[0].Oriented(TopAbs_FORWARD));
  builder.Add(longer, ends[1].Oriented(TopAbs_REVERSED));
  builder.Range(longer, range[0], range[1]);

  Replace(faces_[round], roundEdge, circle, seam, longer);
  // The same circle goes into both faces, and by this shared edge the shell is closed again
  // without the ring.
  Replace(faces_[flat], flatEdge, circle, {}, {});
  faces_[ring].Nullify();
  return true;
}

// Rounds and chamfers between flat faces: these grow until they meet.
class Flats {
 public:
  Flats(const Topology& body, const Blends& blends);

  HWxResult Remove(FeatureId feature, TopologyPtr& made);

 private:
  struct Side {  // of a loop: the face beside it, and the edge if it stays
    std::uint32_t face;
    // Index of an edge of the body that can be used again unchanged, or kNoIndex if a new one must
    // be made.
    std::uint32_t edge = kNoIndex;
    bool reversed = false;
    std::uint32_t start = kNoIndex;  // vertex of the body at which it begins, if that stays
  };

  bool Goes(std::uint32_t face) const { return goes_[face]; }
  std::uint32_t Beyond(std::uint32_t from, std::uint32_t blend) const;
  std::optional<TopoDS_Face> Grown(std::uint32_t face);
  std::optional<TopoDS_Wire> Grown(std::uint32_t face, const Loop& loop);
  TopoDS_Vertex CornerOf(std::uint32_t a, std::uint32_t b, std::uint32_t c);
  TopoDS_Edge EdgeBetween(const TopoDS_Vertex& from, const TopoDS_Vertex& to, std::uint32_t a, std::uint32_t b);

  const Topology& body_;
  const TopologyLinks& links_;
  const KernelBody& kernel_;
  // By face index. Corners have no entry, so Beyond stops at them.
  std::unordered_map<std::uint32_t, std::array<std::uint32_t, 2>> sides_;  // of each blend
  // A face goes if it is a blend or a corner between blends; a vertex moves if it lies on such a
  // face.
  std::vector<bool> goes_, moves_;                                         // faces; vertices
  // Shared by the faces, so that those meeting at a point get the same vertex. Without that their
  // edges couldn't be shared either.
  std::vector<TopoDS_Vertex> corners_;
  struct NewEdge {
    TopoDS_Edge edge;
    TopoDS_Vertex from, to;
    std::pair<std::uint32_t, std::uint32_t> faces;
  };
  // An edge is asked for twice, once by each face beside it, and the second one gets it reversed
  // from here.
  std::vector<NewEdge> edges_;
};

Flats::Flats(const Topology& body, const Blends& blends)
    : body_(body),
      links_(*body.Links()),
      kernel_(body.Kernel()),
      goes_(body.Faces().size()),
      moves_(body.Vertices().size()) {
  for (const Blend& blend : blends) {
    const std::uint32_t face = body.Find(EntityKind::Face, blend.face);
    if (face == kNoIndex) continue;
    goes_[face] = true;
    for (int i = 0; i < 2; ++i) sides_[face][i] = body.Find(EntityKind::Face, blend.sides[i]);
  }
  for (const std::uint32_t corner : CornersBetween(body, blends)) goes_[corner] = true;
  for (const Coedge& coedge : links_.coedges) {
    if (coedge.loop != kNoIndex && goes_[links_.FaceOf(coedge)])
      moves_[links_.StartOf(coedge)] = moves_[links_.EndOf(coedge)] = true;
  }
}

// The face that is met when the blend is gone, which may have lain behind another one; none when the face only touched
// its end.
std::uint32_t Flats::Beyond(std::uint32_t from, std::uint32_t blend) const {
  // More steps than there are blends mean that they run in a circle, and the limit ends the
  // search.
  for (std::size_t steps = 0; steps <= sides_.size(); ++steps) {
    const auto sides = sides_.find(blend);
    if (sides == sides_.end()) return kNoIndex;
    const auto& [one, other] = sides->second;
    const std::uint32_t next = one == from ? other : other == from ? one : kNoIndex;
    // The test for kNoIndex must come first, as it is no valid index into goes_.
    if (next == kNoIndex || !goes_[next]) return next;
    from = blend, blend = next;
  }
  return kNoIndex;
}

// Solves for the point that lies on three planes, each given by its normal and its height along
// it. The planes x = 1, y = 2 and z = 3 give a volume of 1 and the point (1, 2, 3). A null vertex
// means that a face isn't flat or that there is no single point.
TopoDS_Vertex Flats::CornerOf(std::uint32_t a, std::uint32_t b, std::uint32_t c) {
  gp_XYZ normals[3];
  double heights[3];
  const std::uint32_t faces[] = {a, b, c};
  for (int i = 0; i < 3; ++i) {
    const BRepAdaptor_Surface surface(kernel_.faces[faces[i]], false);
    if (surface.GetType() != GeomAbs_Plane) return {};
    normals[i] = surface.Plane().Axis().Direction().XYZ();
    heights[i] = surface.Plane().Location().XYZ().Dot(normals[i]);
  }
  const double volume = normals[0].Dot(normals[1].Crossed(normals[2]));
  // The normals are unit vectors, so the volume is near zero when two planes are parallel or all
  // three run along one direction.
  if (std::abs(volume) < 1e-6) return {};
  const gp_Pnt point = (normals[1].Crossed(normals[2]) * heights[0] + normals[2].Crossed(normals[0]) * heights[1] +
                        normals[0].Crossed(normals[1]) * heights[2]) /
                       volume;
  // The neighbours work out the same point from the planes in another order and may get slightly
  // different digits, so it is compared by distance.
  for (const TopoDS_Vertex& corner : corners_) {
    if (BRep_Tool::Pnt(corner).Distance(point) < Precision::Confusion()) return corner;
  }
  TopoDS_Vertex corner;
  BRep_Builder().MakeVertex(corner, point, Precision::Confusion());
  corners_.push_back(corner);
  return corner;
}

TopoDS_Edge Flats::EdgeBetween(const TopoDS_Vertex& from, const TopoDS_Vertex& to, std::uint32_t a, std::uint32_t b) {
  // The faces are sorted, because the neighbour names them the other way round. The vertices are
  // compared as well, since two faces can meet in more than one edge.
  const std::pair faces = std::minmax(a, b);
  for (const NewEdge& known : edges_) {
    if (known.faces != std::pair<std::uint32_t, std::uint32_t>(faces)) continue;
    if (known.from.IsSame(from) && known.to.IsSame(to)) return known.edge;
    if (known.from.IsSame(to) && known.to.IsSame(from)) return TopoDS::Edge(known.edge.Reversed());
  }
  // Only between two planes is the straight line between the corners the true edge.
  for (const std::uint32_t face : {a, b}) {
    if (BRepAdaptor_Surface(kernel_.faces[face], false).GetType() != GeomAbs_Plane) return {};
  }
  BRepBuilderAPI_MakeEdge line(TopoDS::Vertex(from.Oriented(TopAbs_FORWARD)),
                               TopoDS::Vertex(to.Oriented(TopAbs_FORWARD)));
  // It fails when both vertices lie at the same point, for example.
  if (!line.IsDone()) return {};
  edges_.push_back({line.Edge(), from, to, faces});
  return edges_.back().edge;
}

// Lists the faces round the loop as they will be without the blends, and then works out corners
// and edges from that list. On a box with one rounded edge, the end face has four straight edges
// and an arc. The blend only touches it with its end, so the arc drops out, and the two edges
// beside it run on to the corner of their planes.
std::optional<TopoDS_Wire> Flats::Grown(std::uint32_t face, const Loop& loop) {
  std::vector<Side> sides;
  bool changes = false;
  for (std::uint32_t c = loop.coedges.first; c < loop.coedges.End(); ++c) {
    const Coedge& coedge = links_.coedges[c];
    const std::uint32_t next = links_.FaceOf(links_.coedges[coedge.partner]);
    const std::uint32_t start = links_.StartOf(coedge), end = links_.EndOf(coedge);
    changes |= moves_[start];
    if (goes_[next]) {
      const std::uint32_t beyond = Beyond(face, next);
      if (beyond != kNoIndex) sides.push_back({beyond});
    } else {
      // An edge with one moved end is made anew, but its start is still taken from the body if
      // that didn't move.
      const bool stays = !moves_[start] && !moves_[end];
      sides.push_back({next, stays ? coedge.edge : kNoIndex, coedge.reversed, moves_[start] ? kNoIndex : start});
    }
  }
  BRep_Builder builder;
  TopoDS_Wire wire;
  builder.MakeWire(wire);
  wire.Closed(true);
  const auto add = [&](const TopoDS_Edge& edge) { builder.Add(wire, edge); };
  // If no start moves, no end does either, as it is the start of the next coedge. So no neighbour
  // goes and each side has its edge.
  if (!changes) {
    for (const Side& side : sides)
      add(TopoDS::Edge(kernel_.edges[side.edge].Oriented(side.reversed ? TopAbs_REVERSED : TopAbs_FORWARD)));
    return wire;
  }
  // What lay on both sides of something that went becomes one.
  for (std::size_t i = 0; i < sides.size() && sides.size() > 1;) {
    const std::size_t next = (i + 1) % sides.size();
    if (sides[i].face == sides[next].face && sides[next].start == kNoIndex && sides[i].edge == kNoIndex) {
      sides.erase(sides.begin() + next);
      // After the last side comes the first one. If that is erased, the others move down by one
      // and the index must follow. It isn't raised after a merge, since the side after that may
      // have the same face, too.
      if (next < i) --i;
    } else {
      ++i;
    }
  }
  if (sides.size() < 3) return std::nullopt;
  std::vector<TopoDS_Vertex> starts;
  for (std::size_t i = 0; i < sides.size(); ++i) {
    const Side& before = sides[(i + sides.size() - 1) % sides.size()];
    // A new corner is where this face meets the faces of the side before and of this side.
    starts.push_back(sides[i].start != kNoIndex ? kernel_.vertices[sides[i].start]
                                                : CornerOf(face, before.face, sides[i].face));
    if (starts.back().IsNull()) return std::nullopt;
  }
  for (std::size_t i = 0; i < sides.size(); ++i) {
    const TopoDS_Edge edge =
        sides[i].edge != kNoIndex
            ? TopoDS::Edge(kernel_.edges[sides[i].edge].Oriented(sides[i].reversed ? TopAbs_REVERSED : TopAbs_FORWARD))
            : EdgeBetween(starts[i], starts[(i + 1) % starts.size()], face, sides[i].face);
    if (edge.IsNull()) return std::nullopt;
    add(edge);
  }
  return wire;
}

// Gives the old face if none of its vertices move, whatever its surface, so curved faces elsewhere
// on the body do no harm. Only a flat face can grow; for another one that is touched the result is
// empty.
std::optional<TopoDS_Face> Flats::Grown(std::uint32_t face) {
  const TopoDS_Face& old = kernel_.faces[face];
  const IndexRange loops = links_.faces[face].loops;
  bool touched = false;
  for (std::uint32_t l = loops.first; l < loops.End(); ++l) {
    const IndexRange coedges = links_.loops[l].coedges;
    for (std::uint32_t c = coedges.first; c < coedges.End(); ++c) touched |= moves_[links_.StartOf(links_.coedges[c])];
  }
  if (!touched) return old;
  if (BRepAdaptor_Surface(old, false).GetType() != GeomAbs_Plane) return std::nullopt;
  std::vector<TopoDS_Wire> wires;
  for (std::uint32_t l = loops.first; l < loops.End(); ++l) {
    const std::optional<TopoDS_Wire> wire = Grown(face, links_.loops[l]);
    if (!wire) return std::nullopt;
    // The edges were put in as they run on the oriented face. For a reversed face the wire is
    // marked reversed, too, and both cancel out when it is read through the face.
    wires.push_back(TopoDS::Wire(wire->Oriented(old.Orientation())));
  }
  return WithWires(old, wires);
}

HWxResult Flats::Remove(FeatureId feature, TopologyPtr& made) {
  std::vector<TopoDS_Face> faces(links_.faces.size());
  for (std::uint32_t face = 0; face < faces.size(); ++face) {
    // The entry stays null, which tells WithFaces to leave the face out.
    if (goes_[face]) continue;
    const std::optional<TopoDS_Face> grown = Grown(face);
    // One face that can't grow fails them all, because its neighbours may already count on the new
    // corners and edges.
    if (!grown) return Fail(E_NoEffect, 331);
    faces[face] = *grown;
  }
  return WithFaces(feature, body_, faces, made);
}

// Of a face; for a torus the exact one takes longer than all the rest.
BBox QuickBoxOf(const Topology& body, std::uint32_t face) {
  if (body.Faces()[face].kind != SurfaceKind::Torus) return BoxOf(body, EntityKind::Face, face);
  Bnd_Box box;
  // The last argument keeps a triangulation out of it. The box may be somewhat larger than the
  // face.
  BRepBndLib::Add(body.Kernel().faces[face], box, false);
  double x0, y0, z0, x1, y1, z1;
  box.Get(x0, y0, z0, x1, y1, z1);
  return BBox({x0, y0, z0}, {x1, y1, z1});
}

// Whether a face gets into a space, and doesn't only border on it.
bool Reaches(const BBox& face, const BBox& space) {
  constexpr double kInside = 1e-5;
  const auto reach = [&](double WrgPoint3d::*at) {
    return face.Max().*at > space.Min().*at + kInside && face.Min().*at < space.Max().*at - kInside;
  };
  return reach(&WrgPoint3d::x) && reach(&WrgPoint3d::y) && reach(&WrgPoint3d::z);
}

// Whether something lies within a solid that it is no part of.
bool LiesInOther(const Topology& body, const TopoDS_Face& face) {
  for (TopExp_Explorer solid(body.Kernel().shape, TopAbs_SOLID); solid.More(); solid.Next()) {
    bool isPart = false;
    for (TopExp_Explorer own(solid.Current(), TopAbs_FACE); own.More(); own.Next())
      isPart |= own.Current().IsSame(face);
    if (!isPart && BRepClass3d_SolidClassifier(solid.Current(), MiddleOf(face).point, 1e-7).State() == TopAbs_IN)
      return true;
  }
  return false;
}

// A closed solid can still be wrong: a corner that became sharp may poke out through a face behind it, and a pocket
// that was filled may have had something hanging in it. This tells for one detail.
class Soundness {
 public:
  explicit Soundness(const Topology& after) : after_(after) {
    for (std::uint32_t face = 0; face < after.Faces().size(); ++face) boxes_.push_back(QuickBoxOf(after, face));
  }

  // No face but those beside it reaches into the space where it was, or the faces around it are examined.
  bool IsGiven(const BBox& space, const std::vector<bool>& beside) const;

 private:
  const Topology& after_;
  // Taken once for the whole body, as the same faces are compared with the space of each detail.
  std::vector<BBox> boxes_;
};

// Tries the cheap test first. If no strange face reaches into the space, the answer is yes at
// once; otherwise the faces in it and beside it are put together and searched for intersections.
bool Soundness::IsGiven(const BBox& space, const std::vector<bool>& beside) const {
  BRep_Builder builder;
  TopoDS_Compound around;
  builder.MakeCompound(around);
  bool isClear = true, hasSpline = false;
  for (std::uint32_t face = 0; face < boxes_.size(); ++face) {
    const bool reaches = Reaches(boxes_[face], space);
    if (reaches && !beside[face]) isClear = false;
    if (!reaches && !beside[face]) continue;
    // A solid wholly inside another one crosses none of its faces, so the search for intersections
    // wouldn't find it.
    if (after_.Lumps().size() > 1 && LiesInOther(after_, after_.Kernel().faces[face])) return false;
    builder.Add(around, after_.Kernel().faces[face]);
    hasSpline |= after_.Faces()[face].kind == SurfaceKind::Spline;
  }
  if (isClear) return true;
  // Splines are refused here without a search for crossings.
  if (hasSpline || !BRepCheck_Analyzer(around).IsValid()) return false;
  BOPAlgo_ArgumentAnalyzer crossings;
  crossings.SetShape1(around);
  crossings.SelfInterMode() = true;
  crossings.Perform();
  return !crossings.HasFaulty();
}

// The space of a blend is that of the new edges between its sides, too.
bool IsSound(const Topology& before, const Topology& after, const Blends& blends) {
  const Soundness soundness(after);
  return std::ranges::all_of(blends, [&](const Blend& blend) {
    // The blends must still be in the body before, since their faces are looked up there without a
    // test.
    BBox space = QuickBoxOf(before, before.Find(EntityKind::Face, blend.face));
    const std::uint32_t sides[] = {after.Find(EntityKind::Face, blend.sides[0]),
                                   after.Find(EntityKind::Face, blend.sides[1])};
    std::vector<bool> beside(after.Faces().size());
    for (const Coedge& coedge : after.Coedges()) {
      if (coedge.partner == kNoIndex) continue;
      const std::uint32_t face = after.Links()->FaceOf(coedge),
                          other = after.Links()->FaceOf(after.Coedges()[coedge.partner]);
      // The new edge can be longer than the blend was, as where it now runs on to a sharp corner.
      // An edge turns up once from each side, and this order of the faces takes it just once.
      if (face == sides[0] && other == sides[1]) space.AddBox(BoxOf(after, EntityKind::Edge, coedge.edge));
      // The neighbours of the sides count as beside, too, as they have grown or shrunk along with
      // them.
      if (face == sides[0] || face == sides[1]) beside[face] = beside[other] = true;
    }
    return soundness.IsGiven(space, beside);
  });
}

BBox SpaceOf(const Topology& body, const SmallFeature& cut) {
  BBox space;
  for (const std::uint32_t face : cut.faces) space.AddBox(QuickBoxOf(body, face));
  return space;
}

// Beside a cut lie the faces that have its rims. What hangs in it comes in through a rim, or is another solid.
bool IsSound(const Topology& before, const Topology& after, std::span<const SmallFeature* const> cuts) {
  const Soundness soundness(after);
  return std::ranges::all_of(cuts, [&](const SmallFeature* cut) {
    std::vector<BBox> spaces;
    std::vector<bool> beside(after.Faces().size());
    for (const std::uint32_t rim : cut->rims) {
      // Each rim is a space of its own. If its box runs from 10 to 10 in z, only a face that gets
      // both above and below 10 reaches into it, and so passes through the opening.
      spaces.push_back(BoxOf(before, EntityKind::Loop, rim));
      const std::uint32_t face = after.Find(EntityKind::Face, before.Faces()[before.Loops()[rim].face].id);
      if (face != kNoIndex) beside[face] = true;
    }
    // Another solid can lie in the cut without passing a rim, so with several solids the whole
    // space is tested as well.
    if (after.Lumps().size() > 1) spaces.push_back(SpaceOf(before, *cut));
    return std::ranges::all_of(spaces, [&](const BBox& space) { return soundness.IsGiven(space, beside); });
  });
}

// First without the kernel's healing, which takes a hundred times as long.
bool RemoveDirectly(FeatureId feature, TopologyPtr& body, const Blends& blends) {
  // Starts as the body itself, so that Flats has something to work on when no ring went.
  TopologyPtr made = body;
  const bool removed = Attempt([&]() -> HWxResult {
    Rings rings(*body);
    Blends others;
    for (const Blend& blend : blends) {
      if (!rings.Remove(blend)) others.push_back(blend);
    }
    if (others.size() < blends.size()) HWX_TRY(rings.Publish(feature, made));
    // Works on the body that the rings left. Face indices may differ there, which is why Flats
    // looks up the names again.
    if (!others.empty()) HWX_TRY(Flats(*made, others).Remove(feature, made));
    return IsSound(*body, *made, blends) ? HWxResult() : Fail(E_InvalidResult, 381);
  });
  if (removed) body = std::move(made);
  return removed;
}

// Of each face of the body whether it is one of these or lies beside one.
std::vector<bool> FacesAround(const Topology& body, const std::vector<EntityId>& faces) {
  std::vector<bool> around(body.Faces().size());
  for (const Coedge& coedge : body.Coedges()) {
    if (coedge.partner == kNoIndex) continue;
    const std::uint32_t face = body.Links()->FaceOf(coedge),
                        other = body.Links()->FaceOf(body.Coedges()[coedge.partner]);
    if (std::ranges::find(faces, body.Faces()[face].id) != faces.end()) around[face] = around[other] = true;
  }
  return around;
}

// What blends can take off a sharp edge or fill into one; it is half of that at the usual angles.
double MostVolumeBehind(const Topology& body, const std::vector<EntityId>& faces, const Blends& blends) {
  GProp_GProps area;
  for (const EntityId face : faces) {
    // The properties add up in one object over the calls. Faces with a total area of 30 and a
    // largest size of 2 give a limit of 120.
    BRepGProp::SurfaceProperties(body.Kernel().faces[body.Find(EntityKind::Face, face)], area);
  }
  return 2 * area.Mass() * std::ranges::max(blends, {}, &Blend::size).size;
}

// The kernel cuts away what pokes out and reports success: faces that were not beside those removed must all be there
// as they were.
bool KeepsTheRest(const Topology& body, const Topology& made, const std::vector<EntityId>& removed) {
  const auto countEdges = [](const Topology& of, const Face& face) {
    std::uint32_t edges = 0;
    for (std::uint32_t l = face.loops.first; l < face.loops.End(); ++l) edges += of.Loops()[l].coedges.count;
    return edges;
  };
  const std::vector<bool> around = FacesAround(body, removed);
  for (std::uint32_t i = 0; i < around.size(); ++i) {
    if (around[i]) continue;
    const Face& face = body.Faces()[i];
    const std::uint32_t now = made.Find(EntityKind::Face, face.id);
    if (now == kNoIndex || made.Faces()[now].loops.count != face.loops.count ||
        countEdges(made, made.Faces()[now]) != countEdges(body, face)) {
      return false;
    }
  }
  return std::ranges::none_of(removed, [&](EntityId face) { return made.Find(EntityKind::Face, face) != kNoIndex; });
}

// A cut that was filled takes no more than its space.
HWxResult CheckFilling(const Topology& before, const Topology& after, const BBox& space) {
  Measures was, is;
  HWX_TRY(Measure(before, was));
  HWX_TRY(Measure(after, is));
  const WrgVector3d size = space.Max() - space.Min();
  const double filled = is.volume - was.volume;
  return filled >= 0 && filled <= size.x * size.y * size.z ? HWxResult() : Fail(E_InvalidResult, 617);
}

bool RemoveByKernel(FeatureId feature, TopologyPtr& body, const Blends& blends) {
  std::vector<EntityId> faces;
  for (const Blend& blend : blends) faces.push_back(blend.face);
  // The corners have to be named as well, since the kernel removes just the faces it is given.
  for (const std::uint32_t corner : CornersBetween(*body, blends)) faces.push_back(body->Faces()[corner].id);
  const std::vector<bool> around = FacesAround(*body, faces);
  // Where splines had to grow it takes seconds, mostly in vain.
  for (std::uint32_t i = 0; i < around.size(); ++i) {
    const Face& face = body->Faces()[i];
    if (around[i] && face.kind == SurfaceKind::Spline && std::ranges::find(faces, face.id) == faces.end()) return false;
  }
  TopologyPtr made;
  const bool removed = Attempt([&]() -> HWxResult {
    HWX_TRY(RemoveFaces(feature, *body, faces, made));
    if (!KeepsTheRest(*body, *made, faces)) return Fail(E_InvalidResult, 412);
    Measures before, after;
    HWX_TRY(Measure(*body, before));
    HWX_TRY(Measure(*made, after));
    // Catches a result that passes as a solid but has grown or shrunk far beyond the blends.
    if (std::abs(after.volume - before.volume) > MostVolumeBehind(*body, faces, blends))
      return Fail(E_InvalidResult, 418);
    const auto isCut = [](const Blend& blend) { return blend.isCut; };
    // Without cuts the volume of a cut blend can only grow, and that of a filled edge only shrink.
    // A mixed group may do either, so for it only the limit above holds.
    if (std::ranges::all_of(blends, isCut) && after.volume < before.volume) return Fail(E_InvalidResult, 419);
    if (std::ranges::none_of(blends, isCut) && after.volume > before.volume) return Fail(E_InvalidResult, 420);
    return IsSound(*body, *made, blends) ? HWxResult() : Fail(E_InvalidResult, 415);
  });
  if (removed) body = std::move(made);
  return removed;
}

// Those that hang together, by themselves or by the corners between them.
std::vector<Blends> GroupsOf(const Topology& body, const Blends& blends) {
  std::vector<std::uint32_t> parent(body.Faces().size());
  for (std::uint32_t i = 0; i < parent.size(); ++i) parent[i] = i;
  // Each step also lets a face point to its grandparent, which keeps the chains short for later
  // calls.
  const auto root = [&](std::uint32_t face) {
    while (parent[face] != face) face = parent[face] = parent[parent[face]];
    return face;
  };
  std::vector<bool> goes(parent.size());
  for (const Blend& blend : blends) goes[body.Find(EntityKind::Face, blend.face)] = true;
  for (const std::uint32_t corner : CornersBetween(body, blends)) goes[corner] = true;
  for (const Coedge& coedge : body.Coedges()) {
    if (coedge.partner == kNoIndex) continue;
    const std::uint32_t face = body.Links()->FaceOf(coedge),
                        other = body.Links()->FaceOf(body.Coedges()[coedge.partner]);
    if (goes[face] && goes[other]) parent[root(face)] = root(other);
  }
  std::map<std::uint32_t, Blends> groups;
  for (const Blend& blend : blends) groups[root(body.Find(EntityKind::Face, blend.face))].push_back(blend);
  std::vector<Blends> all;
  for (auto& [_, members] : groups) all.push_back(std::move(members));
  return all;
}

}  // namespace

// Success doesn't mean that everything went: the features that stayed are counted in left, and the
// result has the rest removed. If the body is refused, neither output is touched.
HWxResult WithoutFeatures(FeatureId feature, const TopologyPtr& body, std::span<const SmallFeature> features,
                          TopologyPtr& simplified, std::size_t& left) {
  constexpr std::size_t kMostByKernel = 3;  // larger groups never came out
  if (!body || !body->IsSolid()) return Fail(E_BadInput, 456);
  left = 0;
  TopologyPtr made = body;
  std::vector<const SmallFeature*> cuts;
  Blends blends;
  // The features hold face indices of the body passed in. Turned into names, they can be found in
  // the bodies made from it.
  const auto id = [&](std::uint32_t face) { return body->Id(EntityKind::Face, face); };
  for (const SmallFeature& small : features) {
    if (small.IsBlend()) {
      blends.push_back({id(small.faces.front()),
                        {id(small.sides[0]), id(small.sides[1])},
                        small.isCut,
                        std::max(small.size, small.other)});
    } else {
      cuts.push_back(&small);
    }
  }
  // Fills the chosen cuts in one go and tells whether they are gone. The current body is replaced
  // only after the checks.
  const auto fill = [&](std::span<const SmallFeature* const> chosen, bool isHealed) {
    std::vector<EntityId> faces;
    for (const SmallFeature* cut : chosen) {
      for (const std::uint32_t face : cut->faces) {
        // A face may have gone with a cut filled before. If none is left, there is nothing to do
        // and it counts as done.
        if (made->Find(EntityKind::Face, id(face)) != kNoIndex) faces.push_back(id(face));
      }
    }
    return faces.empty() || Attempt([&]() -> HWxResult {
             TopologyPtr filled;
             HWX_TRY(RemoveFaces(feature, *made, faces, filled));
             if (isHealed && !KeepsTheRest(*made, *filled, faces)) return Fail(E_InvalidResult, 583);
             // Compared with the first body, because the faces and rims of the cuts are indices
             // into that one.
             if (!IsSound(*body, *filled, chosen)) return Fail(E_InvalidResult, 584);
             // The volume is compared with the current body, so that cuts filled before don't
             // count. The space is that of the first cut only, so healing must be asked for one
             // cut at a time.
             if (isHealed) HWX_TRY(CheckFilling(*made, *filled, SpaceOf(*body, *chosen.front())));
             made = std::move(filled);
             return {};
           });
  };
  // Those over a seam take the kernel's healing, and longer with each face that goes along.
  const auto overSeam = std::ranges::partition(cuts, [&](const SmallFeature* cut) {
    return std::ranges::all_of(cut->rims, [&](auto rim) { return !WireOfLoop(*body, body->Loops()[rim]).IsNull(); });
  });
  const auto end = overSeam.begin();
  // If they don't go together, each is tried alone, so that one bad cut doesn't keep the others.
  if (!fill({cuts.begin(), end}, false)) {
    for (auto cut = cuts.begin(); cut != end; ++cut) left += !fill({&*cut, 1}, false);
  }
  for (const SmallFeature* const& cut : overSeam) left += !fill({&cut, 1}, true);
  // Blends on the wall or rim of a cut may have gone with it. They are dropped here and don't
  // count as left.
  std::erase_if(blends, [&](const Blend& blend) { return made->Find(EntityKind::Face, blend.face) == kNoIndex; });
  if (!blends.empty() && !RemoveDirectly(feature, made, blends)) {
    // The groups hold names and are found once, before the body changes. A group that fails leaves
    // the body to the next one as it was.
    for (const Blends& group : GroupsOf(*made, blends)) {
      if (RemoveDirectly(feature, made, group)) continue;
      if (group.size() > kMostByKernel || !RemoveByKernel(feature, made, group)) left += group.size();
    }
  }
  simplified = std::move(made);
  return {};
}

}  // namespace zox
