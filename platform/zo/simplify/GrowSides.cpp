/*
 * Takes small blends out of a body by stretching the faces beside them until those meet. GrowSides
 * offers each blend to Rings, which handles a closed ring between a plane and a cylinder, and
 * gives the refused ones to Flats in one batch. Both fill a list of faces that has the indices of
 * the body and is null where a face goes; WithFaces builds solids from it and carries the names
 * over. Flats works on what Rings has published, so it looks its blends up by name again. Nothing
 * is sewn, so neighbouring faces must share the very same edges and vertices.
 */
#include "zo/simplify/GrowSides.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <ElSLib.hxx>
#include <Geom2d_Line.hxx>
#include <Geom_Circle.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Solid.hxx>
#include <TopoDS_Wire.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <span>
#include <unordered_map>

#include "zo/body/Kernel.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\GrowSides"};

// Makes the shape of a body anew with other faces in the place of some.
HWxResult WithFaces(FeatureName feature, const Topology& body, const std::vector<TopoDS_Face>& faces,
                    TopologyPtr& made) {
  BRep_Builder builder;
  TopoDS_Compound solids;
  builder.MakeCompound(solids);
  // Lumps and shells are copied one for one, and faces[i] stands for face i of the body. A null
  // entry is left out, and its grown neighbours have to fill the gap.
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
      // The builder takes this flag as told and does not test whether the faces really join.
      shell.Closed(true);
      builder.Add(solid, shell);
    }
    builder.Add(solids, solid);
  }
  Naming naming(feature);
  NCollection_DataMap<TopoDS_Shape, TopoDS_Shape, TopTools_ShapeMapHasher> images;
  // Faces that go are bound too, to a null face, because Find throws for a key that is missing.
  for (std::size_t i = 0; i < faces.size(); ++i) images.Bind(body.Kernel().faces[i], faces[i]);
  naming.FollowImages(body, [&](const TopoDS_Shape& face) { return images.Find(face); });
  TopologyPtr whole;
  HWX_TRY(naming.Publish(solids, whole));
  if (!whole->IsSolid() || whole->Lumps().size() != body.Lumps().size()) return Fail(E_InvalidResult, 71);
  // In GrowSides the body may be the very topology that made still holds, so it must not be read
  // after this. On failure made keeps what it had.
  made = std::move(whole);
  return {};
}

// Copies the surface, location and tolerance of a face but takes its bounds from the wires. These
// are added while the face is forward, because the builder turns whatever it adds to a reversed
// shape; the orientation is put back last.
TopoDS_Face WithWires(const TopoDS_Face& like, std::span<const TopoDS_Wire> wires) {
  BRep_Builder builder;
  TopoDS_Face face = TopoDS::Face(like.EmptyCopied());
  face.Orientation(TopAbs_FORWARD);
  for (const TopoDS_Wire& wire : wires) builder.Add(face, wire);
  face.Orientation(like.Orientation());
  return face;
}

// Removes rounds and chamfers round a whole circle, between a flat face and a cylinder on one axis: the cylinder grows
// up to the plane. All other edges stay as they are.
class Rings {
 public:
  explicit Rings(const Topology& body) : body_(body), faces_(body.Kernel().faces) {}

  // Returns false, with the faces as they were, when the blend is not such a ring. Changes add up
  // over several calls until Publish.
  bool Remove(const SmallBlend& blend);
  HWxResult Publish(FeatureName feature, TopologyPtr& made) const { return WithFaces(feature, body_, faces_, made); }

 private:
  std::uint32_t IndexOf(EntityName face) const { return body_.Find(EntityKind::Face, face); }
  // The circle in which two faces meet; null when they do otherwise.
  TopoDS_Edge CircleBetween(std::uint32_t face, std::uint32_t other) const;
  static void Replace(TopoDS_Face& face, const TopoDS_Edge& old, const TopoDS_Edge& circle, const TopoDS_Edge& seam,
                      const TopoDS_Edge& longer);

  const Topology& body_;
  // Starts as the faces of the body and changes with each ring removed, while body_ still
  // describes the state before. A cylinder with a ring at both ends thus grows twice, the second
  // time from its already longer face.
  std::vector<TopoDS_Face> faces_;
};

TopoDS_Edge Rings::CircleBetween(std::uint32_t face, std::uint32_t other) const {
  const IndexRange loops = body_.Faces()[face].loops;
  for (std::uint32_t l = loops.first; l < loops.End(); ++l) {
    const IndexRange coedges = body_.Loops()[l].coedges;
    // A whole circle is a loop of a single coedge; a circle cut into arcs is passed over.
    const Coedge& coedge = body_.Coedges()[coedges.first];
    if (coedges.count != 1 || coedge.partner == kNoIndex || body_.Edges()[coedge.edge].kind != CurveKind::Circle)
      continue;
    if (body_.Links()->FaceOf(body_.Coedges()[coedge.partner]) == other) return body_.Kernel().edges[coedge.edge];
  }
  return {};
}

void Rings::Replace(TopoDS_Face& face, const TopoDS_Edge& old, const TopoDS_Edge& circle, const TopoDS_Edge& seam,
                    const TopoDS_Edge& longer) {
  // The new circle may run against the old one. With axes (0,0,1) and (0,0,-1) the product is -1,
  // and a forward edge then goes in reversed, so that the wire still runs the same way round.
  const bool turned =
      BRepAdaptor_Curve(old).Circle().Axis().Direction().Dot(BRepAdaptor_Curve(circle).Circle().Axis().Direction()) < 0;
  BRep_Builder builder;
  std::vector<TopoDS_Wire> wires;
  // The iterators do not mix in the orientation of the parent, so what is read here can be added
  // unchanged to a forward copy.
  for (TopoDS_Iterator wire(face, false); wire.More(); wire.Next()) {
    TopoDS_Wire copy = TopoDS::Wire(wire.Value().EmptyCopied());
    copy.Orientation(TopAbs_FORWARD);
    for (TopoDS_Iterator edge(wire.Value(), false); edge.More(); edge.Next()) {
      const TopAbs_Orientation way = edge.Value().Orientation();
      const bool isOld = edge.Value().IsSame(old);
      // The seam occurs twice in the wire of a cylinder, once each way; both are replaced and each
      // keeps its own orientation. A flat face has none and passes a null seam.
      const TopoDS_Shape& now = isOld ? circle : !seam.IsNull() && edge.Value().IsSame(seam) ? longer : edge.Value();
      builder.Add(copy, now.Oriented(isOld && turned ? TopAbs::Reverse(way) : way));
    }
    copy.Closed(true);
    copy.Orientation(wire.Value().Orientation());
    wires.push_back(copy);
  }
  face = WithWires(face, wires);
}

bool Rings::Remove(const SmallBlend& blend) {
  const std::uint32_t ring = IndexOf(blend.face);
  std::uint32_t flat = IndexOf(blend.sides[0]), round = IndexOf(blend.sides[1]);
  if (ring == kNoIndex || flat == kNoIndex || round == kNoIndex || body_.Faces()[ring].loops.count != 2) return false;
  // The sides may come in either order; from here on flat is the plane.
  if (body_.Faces()[flat].kind != SurfaceKind::Plane) std::swap(flat, round);
  if (body_.Faces()[flat].kind != SurfaceKind::Plane || body_.Faces()[round].kind != SurfaceKind::Cylinder)
    return false;
  const TopoDS_Edge flatEdge = CircleBetween(ring, flat), roundEdge = CircleBetween(ring, round);
  if (flatEdge.IsNull() || roundEdge.IsNull()) return false;
  const gp_Cylinder cylinder = BRepAdaptor_Surface(faces_[round]).Cylinder();
  const gp_Pln plane = BRepAdaptor_Surface(faces_[flat]).Plane();
  // Parallel axes, in the same or opposite directions, mean that the plane cuts the cylinder
  // square, in a circle and not an ellipse.
  if (!plane.Axis().IsParallel(cylinder.Axis(), 1e-7)) return false;

  TopoDS_Edge seam;
  for (TopoDS_Iterator wire(faces_[round]); wire.More(); wire.Next()) {
    for (TopoDS_Iterator edge(wire.Value()); edge.More(); edge.Next()) {
      // The seam is the edge that bounds the face on both sides. Made forward, it yields its
      // vertices in the order of its parameters, and its reversed copy below yields the other of
      // its two curves on the surface.
      if (BRepTools::IsReallyClosed(TopoDS::Edge(edge.Value()), faces_[round]))
        seam = TopoDS::Edge(edge.Value().Oriented(TopAbs_FORWARD));
    }
  }
  if (seam.IsNull()) return false;
  // The end of the seam that lies on the circle that goes is told by the vertex or, after another ring went, by its
  // place.
  TopoDS_Vertex ends[2];
  TopExp::Vertices(seam, ends[0], ends[1]);
  double range[2];
  const Handle(Geom_Curve) line = BRep_Tool::Curve(seam, range[0], range[1]);
  const BRepAdaptor_Curve seamCurve(seam);
  if (seamCurve.GetType() != GeomAbs_Line) return false;
  // The circle is closed, so its first vertex is also its last. The index found says which end of
  // the seam, and so which end of its range, has to move; 2 means neither.
  const TopoDS_Vertex meeting = TopExp::FirstVertex(roundEdge);
  const int end = ends[0].IsSame(meeting) ? 0 : ends[1].IsSame(meeting) ? 1 : 2;
  if (end == 2) return false;

  // Any point of the plane gives the same height, as the plane is square to the axis. With a
  // cylinder of radius 5 at the origin along Z, its seam at (5,0,0) and the plane at z = 10, the
  // foot is (5,0,0), the corner (5,0,10) and the centre (0,0,10).
  const gp_Pnt foot = ElCLib::Value(ElCLib::Parameter(seamCurve.Line(), cylinder.Location()), seamCurve.Line());
  const gp_Vec along(cylinder.Axis().Direction());
  const double height = gp_Vec(cylinder.Location(), plane.Location()).Dot(along);
  const gp_Pnt centre = cylinder.Location().Translated(along * height), corner = foot.Translated(along * height);
  range[end] = ElCLib::Parameter(seamCurve.Line(), corner);
  // If the plane lies at or beyond the other end of the seam, nothing of the cylinder would be
  // left. A range from 3 to 9 whose upper end moves to 2 is refused here, before any face has
  // changed.
  if (range[1] - range[0] < Precision::Confusion()) return false;

  BRep_Builder builder;
  TopoDS_Vertex vertex;
  builder.MakeVertex(vertex, corner, Precision::Confusion());
  // The circle runs with the parameter of the cylinder, which turns the other way round in a mirrored one.
  const gp_Dir axis = cylinder.Direct() ? cylinder.Axis().Direction() : cylinder.Axis().Direction().Reversed();
  const gp_Ax2 place(centre, axis, gp_Vec(centre, corner));
  // The X direction of the circle points to the corner, so parameters 0 and 2 pi both fall on the
  // one vertex, which is also the new end of the seam.
  TopoDS_Edge circle = BRepBuilderAPI_MakeEdge(new Geom_Circle(place, cylinder.Radius()), vertex, vertex, 0, 2 * M_PI);
  double u, v;
  ElSLib::Parameters(cylinder, corner, u, v);
  double first, last;
  const Handle(Geom2d_Curve) one = BRep_Tool::CurveOnSurface(seam, faces_[round], first, last);
  const Handle(Geom2d_Curve) two = BRep_Tool::CurveOnSurface(TopoDS::Edge(seam.Reversed()), faces_[round], first, last);
  // The curve on the cylinder must start at the lower side of the seam as this face has it. With
  // the seam at u = 0 and 2 pi it starts at (0, v), and parameter t of the circle lies at u = t.
  // The plane needs no such curve.
  const double from = std::min(one->Value(first).X(), two->Value(first).X());
  builder.UpdateEdge(circle, new Geom2d_Line(gp_Pnt2d(from, v), gp_Dir2d(1, 0)), faces_[round], Precision::Confusion());
  // A copy, since the old seam still belongs to the body. The line itself has no end, so a new
  // vertex and a wider range are enough to lengthen it.
  TopoDS_Edge longer = TopoDS::Edge(seam.EmptyCopied());
  ends[end] = vertex;
  builder.Add(longer, ends[0].Oriented(TopAbs_FORWARD));
  builder.Add(longer, ends[1].Oriented(TopAbs_REVERSED));
  builder.Range(longer, range[0], range[1]);

  // Both faces get the same circle, which joins them without the ring.
  Replace(faces_[round], roundEdge, circle, seam, longer);
  Replace(faces_[flat], flatEdge, circle, {}, {});
  faces_[ring].Nullify();
  return true;
}

// Removes rounds and chamfers between flat faces: these grow until they meet.
class Flats {
 public:
  Flats(const Topology& body, const SmallBlends& blends);

  HWxResult Remove(FeatureName feature, TopologyPtr& made);

 private:
  struct Side {  // of a loop: the face beside it, and the edge if it stays
    std::uint32_t face;
    std::uint32_t edge = kNoIndex;
    bool reversed = false;
    std::uint32_t start = kNoIndex;  // vertex of the body at which it begins, if that stays
  };

  std::uint32_t Beyond(std::uint32_t from, std::uint32_t blend) const;
  std::optional<TopoDS_Face> Grown(std::uint32_t face);
  std::optional<TopoDS_Wire> Grown(std::uint32_t face, const Loop& loop);
  TopoDS_Vertex CornerOf(std::uint32_t a, std::uint32_t b, std::uint32_t c);
  TopoDS_Edge EdgeBetween(const TopoDS_Vertex& from, const TopoDS_Vertex& to, std::uint32_t a, std::uint32_t b);

  const Topology& body_;
  const TopologyLinks& links_;
  const KernelBody& kernel_;
  std::unordered_map<std::uint32_t, std::array<std::uint32_t, 2>> sides_;  // of each blend
  std::vector<bool> goes_, moves_;                                         // faces; vertices
  // Corners made so far, shared by all faces that meet there. Vertices of the body are not in it.
  std::vector<TopoDS_Vertex> corners_;
  struct NewEdge {
    TopoDS_Edge edge;
    TopoDS_Vertex from, to;
    // The smaller index comes first, so that both faces look for the same pair.
    std::pair<std::uint32_t, std::uint32_t> faces;
  };
  std::vector<NewEdge> edges_;
};

Flats::Flats(const Topology& body, const SmallBlends& blends)
    : body_(body),
      links_(*body.Links()),
      kernel_(body.Kernel()),
      goes_(body.Faces().size()),
      moves_(body.Vertices().size()) {
  for (const SmallBlend& blend : blends) {
    const std::uint32_t face = body.Find(EntityKind::Face, blend.face);
    if (face == kNoIndex) continue;
    goes_[face] = true;
    for (int i = 0; i < 2; ++i) sides_[face][i] = body.Find(EntityKind::Face, blend.sides[i]);
  }
  // Corner faces go as well but get no entry in sides_, so Beyond finds nothing behind them.
  for (const std::uint32_t corner : CornersBetween(body, blends)) goes_[corner] = true;
  for (const Coedge& coedge : links_.coedges) {
    // Each vertex of a face that goes is given up, even where a face that stays also uses it; that
    // face then gets a new corner in its place.
    if (coedge.loop != kNoIndex && goes_[links_.FaceOf(coedge)])
      moves_[links_.StartOf(coedge)] = moves_[links_.EndOf(coedge)] = true;
  }
}

// The face that is met when the blend is gone, which may have lain behind another one; none when the face only touched
// its end.
std::uint32_t Flats::Beyond(std::uint32_t from, std::uint32_t blend) const {
  // Steps from blend to blend: if 7 lies between 3 and 8, and 8 is itself a blend between 7 and 5,
  // then going from 3 over 7 leads to 5. The count of steps ends the walk should blends lead round
  // in a circle.
  for (std::size_t steps = 0; steps <= sides_.size(); ++steps) {
    const auto sides = sides_.find(blend);
    if (sides == sides_.end()) return kNoIndex;
    const auto& [one, other] = sides->second;
    const std::uint32_t next = one == from ? other : other == from ? one : kNoIndex;
    if (next == kNoIndex || !goes_[next]) return next;
    from = blend, blend = next;
  }
  return kNoIndex;
}

// Solves for the point in which three planes meet, each given as normal times point = height. For
// x = 2, y = 3 and z = 4 the volume is 1 and the point (2,3,4). Null when a face is not flat or
// the normals come too close to lying in one plane.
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
  if (std::abs(volume) < 1e-6) return {};
  const gp_Pnt point = (normals[1].Crossed(normals[2]) * heights[0] + normals[2].Crossed(normals[0]) * heights[1] +
                        normals[0].Crossed(normals[1]) * heights[2]) /
                       volume;
  // Where more than three faces meet, other triples lead to the same point and must get the same
  // vertex.
  for (const TopoDS_Vertex& corner : corners_) {
    if (BRep_Tool::Pnt(corner).Distance(point) < Precision::Confusion()) return corner;
  }
  TopoDS_Vertex corner;
  BRep_Builder().MakeVertex(corner, point, Precision::Confusion());
  corners_.push_back(corner);
  return corner;
}

TopoDS_Edge Flats::EdgeBetween(const TopoDS_Vertex& from, const TopoDS_Vertex& to, std::uint32_t a, std::uint32_t b) {
  const std::pair faces = std::minmax(a, b);
  for (const NewEdge& known : edges_) {
    if (known.faces != std::pair<std::uint32_t, std::uint32_t>(faces)) continue;
    // The neighbour usually walks the edge the other way and then gets it reversed, but still as
    // the same edge.
    if (known.from.IsSame(from) && known.to.IsSame(to)) return known.edge;
    if (known.from.IsSame(to) && known.to.IsSame(from)) return TopoDS::Edge(known.edge.Reversed());
  }
  // Only two planes are sure to meet in a straight line. Known edges have passed this test
  // already.
  for (const std::uint32_t face : {a, b}) {
    if (BRepAdaptor_Surface(kernel_.faces[face], false).GetType() != GeomAbs_Plane) return {};
  }
  BRepBuilderAPI_MakeEdge line(TopoDS::Vertex(from.Oriented(TopAbs_FORWARD)),
                               TopoDS::Vertex(to.Oriented(TopAbs_FORWARD)));
  if (!line.IsDone()) return {};
  edges_.push_back({line.Edge(), from, to, faces});
  return edges_.back().edge;
}

std::optional<TopoDS_Wire> Flats::Grown(std::uint32_t face, const Loop& loop) {
  std::vector<Side> sides;
  bool changes = false;
  for (std::uint32_t c = loop.coedges.first; c < loop.coedges.End(); ++c) {
    const Coedge& coedge = links_.coedges[c];
    const std::uint32_t next = links_.FaceOf(links_.coedges[coedge.partner]);
    const std::uint32_t start = links_.StartOf(coedge), end = links_.EndOf(coedge);
    changes |= moves_[start];
    if (goes_[next]) {
      // The edge to a blend becomes an edge to the face behind it. If there is none, the face only
      // touched the end of the blend, and this side is dropped so that its neighbours close up.
      const std::uint32_t beyond = Beyond(face, next);
      if (beyond != kNoIndex) sides.push_back({beyond});
    } else {
      // An edge with one moved end is made anew, yet keeps its start vertex if that is the one
      // that stays.
      const bool stays = !moves_[start] && !moves_[end];
      sides.push_back({next, stays ? coedge.edge : kNoIndex, coedge.reversed, moves_[start] ? kNoIndex : start});
    }
  }
  BRep_Builder builder;
  TopoDS_Wire wire;
  builder.MakeWire(wire);
  wire.Closed(true);
  const auto add = [&](const TopoDS_Edge& edge) { builder.Add(wire, edge); };
  // Each vertex of a loop is the start of one of its coedges, so here no end moves either and each
  // side still has its old edge.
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
      // The last side is compared with the first; erasing the first moves the others down by one.
      if (next < i) --i;
    } else {
      ++i;
    }
  }
  if (sides.size() < 3) return std::nullopt;
  std::vector<TopoDS_Vertex> starts;
  for (std::size_t i = 0; i < sides.size(); ++i) {
    const Side& before = sides[(i + sides.size() - 1) % sides.size()];
    // A side begins where this face, the one beside the previous side and the one beside this side
    // meet.
    starts.push_back(sides[i].start != kNoIndex ? kernel_.vertices[sides[i].start]
                                                : CornerOf(face, before.face, sides[i].face));
    if (starts.back().IsNull()) return std::nullopt;
  }
  for (std::size_t i = 0; i < sides.size(); ++i) {
    // A new edge ends where the next side starts, and the last one closes the loop at the first.
    const TopoDS_Edge edge =
        sides[i].edge != kNoIndex
            ? TopoDS::Edge(kernel_.edges[sides[i].edge].Oriented(sides[i].reversed ? TopAbs_REVERSED : TopAbs_FORWARD))
            : EdgeBetween(starts[i], starts[(i + 1) % starts.size()], face, sides[i].face);
    if (edge.IsNull()) return std::nullopt;
    add(edge);
  }
  return wire;
}

std::optional<TopoDS_Face> Flats::Grown(std::uint32_t face) {
  const TopoDS_Face& old = kernel_.faces[face];
  const IndexRange loops = links_.faces[face].loops;
  bool touched = false;
  for (std::uint32_t l = loops.first; l < loops.End(); ++l) {
    const IndexRange coedges = links_.loops[l].coedges;
    for (std::uint32_t c = coedges.first; c < coedges.End(); ++c) touched |= moves_[links_.StartOf(links_.coedges[c])];
  }
  // A face without a moved vertex is used as it is, whatever its surface; only those that must
  // change have to be flat.
  if (!touched) return old;
  if (BRepAdaptor_Surface(old, false).GetType() != GeomAbs_Plane) return std::nullopt;
  std::vector<TopoDS_Wire> wires;
  for (std::uint32_t l = loops.first; l < loops.End(); ++l) {
    const std::optional<TopoDS_Wire> wire = Grown(face, links_.loops[l]);
    if (!wire) return std::nullopt;
    // The wire was put together as it runs round the face with its orientation. For a reversed
    // face it is reversed here, and turning the face back in WithWires cancels that.
    wires.push_back(TopoDS::Wire(wire->Oriented(old.Orientation())));
  }
  return WithWires(old, wires);
}

HWxResult Flats::Remove(FeatureName feature, TopologyPtr& made) {
  std::vector<TopoDS_Face> faces(links_.faces.size());
  for (std::uint32_t face = 0; face < faces.size(); ++face) {
    if (goes_[face]) continue;
    const std::optional<TopoDS_Face> grown = Grown(face);
    // One face that can't grow stops the whole batch, since its neighbours would no longer fit it.
    if (!grown) return Fail(E_NoEffect, 331);
    faces[face] = *grown;
  }
  return WithFaces(feature, body_, faces, made);
}

}  // namespace

std::vector<std::uint32_t> CornersBetween(const Topology& body, const SmallBlends& blends) {
  std::vector<bool> goes(body.Faces().size()), isSide(goes);
  for (const SmallBlend& blend : blends) {
    const auto mark = [&](EntityName name, std::vector<bool>& marks) {
      if (const std::uint32_t face = body.Find(EntityKind::Face, name); face != kNoIndex) marks[face] = true;
    };
    mark(blend.face, goes), mark(blend.sides[0], isSide), mark(blend.sides[1], isSide);
  }
  std::vector<std::uint32_t> corners;
  for (std::uint32_t face = 0; face < body.Faces().size(); ++face) {
    const Face& at = body.Faces()[face];
    if (goes[face] || isSide[face] || at.loops.count != 1) continue;
    const IndexRange coedges = body.Loops()[at.loops.first].coedges;
    // A flat face with four or more edges counts as a face in its own right, not as a corner.
    if (coedges.count < 3 || (at.kind == SurfaceKind::Plane && coedges.count > 3)) continue;
    std::uint32_t beside = 0;
    for (std::uint32_t c = coedges.first; c < coedges.End(); ++c) {
      const std::uint32_t partner = body.Coedges()[c].partner;
      beside += partner != kNoIndex && goes[body.Links()->FaceOf(body.Coedges()[partner])];
    }
    // One edge at most may border on something other than a blend. A triangle passes with two or
    // three blends beside it, a curved face with five edges needs four.
    if (beside + 1 >= coedges.count) corners.push_back(face);
  }
  return corners;
}

HWxResult GrowSides(FeatureName feature, const TopologyPtr& body, const SmallBlends& blends, TopologyPtr& made) {
  // Gives Flats a body to work on even if no ring is removed, and with no blends at all the body
  // comes back as it is.
  made = body;
  Rings rings(*body);
  SmallBlends others;
  for (const SmallBlend& blend : blends) {
    if (!rings.Remove(blend)) others.push_back(blend);
  }
  if (others.size() < blends.size()) HWX_TRY(rings.Publish(feature, made));
  // If Flats fails, made still holds the body without the rings.
  return others.empty() ? HWxResult() : Flats(*made, others).Remove(feature, made);
}

}  // namespace zox
