/*
 * Turns a kernel shape into flat lists of lumps, shells, faces, loops, coedges, edges, vertices
 * and wires that refer to each other by index, and keeps the kernel's own shapes in lists parallel
 * to them. Parts first sorts the shape into solids, sheets, wires and points. Link hands these to
 * a Linker in that order and ends with Finish, which needs all coedges in place to tell what is
 * closed. While a face is added, LoopInParameters decides which of its loops are external. When a
 * solid proves open, LinkShape turns it into sheets and links everything again from empty lists.
 */
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom2d_Line.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <GeomLib_IsPlanarSurface.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Wire.hxx>
#include <algorithm>
#include <cmath>
#include <gp_Pln.hxx>
#include <optional>

#include "zo/body/Kernel.h"
#include "zo/body/LinkShape.h"

namespace zox {
namespace {

// The surface is read without its location, which has no bearing on its kind. A face without a
// surface counts as Spline.
SurfaceKind KindOf(const TopoDS_Face& face) {
  TopLoc_Location location;
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(face, location);
  if (surface.IsNull()) return SurfaceKind::Spline;
  switch (GeomAdaptor_Surface(surface).GetType()) {
    case GeomAbs_Plane:
      return SurfaceKind::Plane;
    case GeomAbs_Cylinder:
      return SurfaceKind::Cylinder;
    case GeomAbs_Cone:
      return SurfaceKind::Cone;
    case GeomAbs_Sphere:
      return SurfaceKind::Sphere;
    case GeomAbs_Torus:
      return SurfaceKind::Torus;
    case GeomAbs_SurfaceOfRevolution:
      return SurfaceKind::Revolution;
    default:  // lofts between polygons consist of flat splines
      return GeomLib_IsPlanarSurface(surface).IsPlanar() ? SurfaceKind::Plane : SurfaceKind::Spline;
  }
}

CurveKind KindOf(const TopoDS_Edge& edge) {
  TopLoc_Location location;
  double first, last;
  const Handle(Geom_Curve)& curve = BRep_Tool::Curve(edge, location, first, last);
  if (curve.IsNull()) return CurveKind::Spline;
  if (curve->IsKind(STANDARD_TYPE(Geom_Line))) return CurveKind::Line;
  if (curve->IsKind(STANDARD_TYPE(Geom_Circle))) return CurveKind::Circle;
  // The adaptor looks through a trimmed curve at the one below it, so an arc stored as a trimmed
  // circle still counts as Circle.
  switch (GeomAdaptor_Curve(curve).GetType()) {
    case GeomAbs_Line:
      return CurveKind::Line;
    case GeomAbs_Circle:
      return CurveKind::Circle;
    case GeomAbs_Ellipse:
      return CurveKind::Ellipse;
    default:
      return CurveKind::Spline;
  }
}

struct UV {
  double u = 0, v = 0;
};

// The plane of a face, when its surface is one by its kind: then it has no seam.
std::optional<gp_Pln> PlaneOf(const TopoDS_Face& face) {
  TopLoc_Location location;
  // A plane inside a trimmed surface fails this cast. AddFace then asks KindOf, which still
  // answers Plane, but the loops are followed by their curves on the surface.
  const auto plane = Handle(Geom_Plane)::DownCast(BRep_Tool::Surface(face, location));
  if (plane.IsNull()) return std::nullopt;
  return location.IsIdentity() ? plane->Pln() : plane->Pln().Transformed(location);
}

// The way of a loop through the parameter space of its face, without the jumps over seams.
class LoopInParameters {
 public:
  LoopInParameters(const TopoDS_Face& face, const std::optional<gp_Pln>& plane) : face_(face), plane_(plane) {
    if (plane_) return;
    TopLoc_Location location;
    const GeomAdaptor_Surface surface(BRep_Tool::Surface(face, location));
    // A period of 0 means that there is no seam to jump in that direction. The side of a cylinder
    // gets 2 pi in u and 0 in v; a spline that is closed but not periodic gets the width of its
    // range.
    if (surface.IsUPeriodic() || surface.IsUClosed()) uPeriod_ = surface.LastUParameter() - surface.FirstUParameter();
    if (surface.IsVPeriodic() || surface.IsVClosed()) vPeriod_ = surface.LastVParameter() - surface.FirstVParameter();
  }

  // Edges must come in the order in which the loop passes them and with the orientation of their
  // coedges, since each is joined to the end of the path so far. An edge that has no curve on the
  // face adds no points.
  void Add(const TopoDS_Edge& edge) {
    double first, last;
    TopLoc_Location location;
    const Handle(Geom_Curve) inSpace = plane_ ? BRep_Tool::Curve(edge, location, first, last) : nullptr;
    if (!inSpace.IsNull()) {  // the kernel would make the other curve for each question
      return Add(edge, first, last, inSpace->IsKind(STANDARD_TYPE(Geom_Line)), [&](double t) {
        UV at;
        ElSLib::Parameters(*plane_, inSpace->Value(t).Transformed(location), at.u, at.v);
        return at;
      });
    }
    const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(edge, face_, first, last);
    if (curve.IsNull()) return;
    Add(edge, first, last, curve->IsKind(STANDARD_TYPE(Geom2d_Line)), [&](double t) {
      const gp_Pnt2d p = curve->Value(t);
      return UV{p.X(), p.Y()};
    });
  }
  void Clear() { path_.clear(); }

  // Whether the loop encloses the face, or winds once round it.
  bool IsExternal() const {
    if (path_.empty()) return true;
    const UV &from = path_.front(), &to = path_.back();
    // A path that ends a whole period away from its start has no inside in the parameter space: a
    // circle round a cylinder runs from u = 0 to 2 pi. The area below would say nothing about it.
    if (Turns(to.u - from.u, uPeriod_) != 0 || Turns(to.v - from.v, vPeriod_) != 0) return true;
    double area = 0;
    for (std::size_t i = 0; i < path_.size(); ++i) {
      const UV &a = path_[i], &b = path_[(i + 1) % path_.size()];
      // Sums up twice the signed area, measured from the first point. The square (0,0), (1,0),
      // (1,1), (0,1) gives 0 + 1 + 1 + 0 = 2, and the same square passed the other way gives -2,
      // as a hole does.
      area += (a.u - from.u) * (b.v - from.v) - (b.u - from.u) * (a.v - from.v);
    }
    // The iterator over a face passes the face's orientation on to its wires, so in a reversed
    // face an outer loop runs clockwise in the parameters and its sign has to be turned.
    return (face_.Orientation() == TopAbs_REVERSED ? -area : area) > 0;
  }

 private:
  template <class PointAt>
  void Add(const TopoDS_Edge& edge, double first, double last, bool isStraight, PointAt pointAt) {
    // The ends are enough for a straight edge. A curved one needs points between them: a full
    // circle that is a loop by itself would otherwise have no area.
    const int steps = isStraight ? 1 : 8;
    const bool reversed = edge.Orientation() == TopAbs_REVERSED;
    UV shift;
    for (int i = 0; i <= steps; ++i) {
      const double t = static_cast<double>(reversed ? steps - i : i) / steps;
      const UV at = pointAt(first + (last - first) * t);
      if (i == 0 && !path_.empty()) {
        // Found at the first point and kept for the whole edge, so that the edge stays in one
        // piece. If the path ends at u = 6.28 and the edge starts at 0, all its points move by
        // 6.28.
        shift = {Turns(path_.back().u - at.u, uPeriod_), Turns(path_.back().v - at.v, vPeriod_)};
      }
      path_.push_back({at.u + shift.u, at.v + shift.v});
    }
  }

  // The multiple of the period nearest to the distance, not a count: with a period of 6.28, a
  // distance of 6.1 gives 6.28 and one of 0.4 gives 0.
  static double Turns(double distance, double period) {
    return period > 0 ? std::round(distance / period) * period : 0;
  }

  TopoDS_Face face_;
  std::optional<gp_Pln> plane_;
  double uPeriod_ = 0, vPeriod_ = 0;
  std::vector<UV> path_;
};

// Fills the lists from the top down, but appends a lump, shell or face after its children. Until
// then the size of its list is the index that the children store as their parent. One Linker
// serves one run, on lists that start empty.
class Linker {
 public:
  Linker(TopologyLinks& links, KernelBody& kernel) : links_(links), kernel_(kernel) {}

  void AddLump(const TopoDS_Shape& solidOrShell);
  void AddWire(const TopoDS_Shape& wire);
  void AddPoint(const TopoDS_Shape& vertex);
  void Finish();

 private:
  struct Use {  // of an edge by a wire of the kernel
    std::uint32_t edge;
    bool reversed;
    std::uint32_t start, end;
    bool used = false;
  };

  void AddShell(const TopoDS_Shape& shell);
  void AddFace(const TopoDS_Face& face);
  void AddUses(const TopoDS_Shape& wire, const TopoDS_Face* mayHaveSeam);
  // Chains the uses head to tail; calls begin() and end() around each chain of coedges.
  template <class Begin, class End>
  void Chain(Begin begin, End end);
  void AddCoedge(const Use& use, std::uint32_t loop);
  std::uint32_t EdgeOf(const TopoDS_Edge& shape);
  std::uint32_t VertexOf(const TopoDS_Vertex& vertex);

  TopologyLinks& links_;
  KernelBody& kernel_;
  // They compare shapes by geometry and location but not by orientation, so an edge that two faces
  // pass in opposite directions is one entry. They count from 1, the links from 0.
  TopTools_IndexedMapOfShape edges_, vertices_;
  // The newest coedge of each edge, to which AddCoedge ties the next one and from which Finish
  // closes the ring.
  std::vector<std::uint32_t> lastCoedge_;  // by edge
  std::vector<Use> uses_;
  // {start vertex, index in uses_}, filled by Chain when the uses of a wire do not follow each
  // other.
  std::vector<std::pair<std::uint32_t, std::uint32_t>> byStart_;
};

void Linker::AddLump(const TopoDS_Shape& solidOrShell) {
  Lump lump;
  lump.shells.first = static_cast<std::uint32_t>(links_.shells.size());
  if (solidOrShell.ShapeType() == TopAbs_SHELL) {
    AddShell(solidOrShell);
  } else {
    for (TopoDS_Iterator shell(solidOrShell); shell.More(); shell.Next()) {
      if (shell.Value().ShapeType() == TopAbs_SHELL) AddShell(shell.Value());
    }
  }
  lump.shells.count = static_cast<std::uint32_t>(links_.shells.size()) - lump.shells.first;
  links_.lumps.push_back(lump);
}

void Linker::AddShell(const TopoDS_Shape& shape) {
  Shell shell;
  shell.lump = static_cast<std::uint32_t>(links_.lumps.size());
  shell.faces.first = static_cast<std::uint32_t>(links_.faces.size());
  for (TopoDS_Iterator face(shape); face.More(); face.Next()) {
    if (face.Value().ShapeType() == TopAbs_FACE) AddFace(TopoDS::Face(face.Value()));
  }
  shell.faces.count = static_cast<std::uint32_t>(links_.faces.size()) - shell.faces.first;
  links_.shells.push_back(shell);
}

void Linker::AddFace(const TopoDS_Face& shape) {
  Face face;
  face.shell = static_cast<std::uint32_t>(links_.shells.size());
  const std::optional<gp_Pln> plane = PlaneOf(shape);
  face.kind = plane ? SurfaceKind::Plane : KindOf(shape);
  face.loops.first = static_cast<std::uint32_t>(links_.loops.size());
  const auto index = static_cast<std::uint32_t>(links_.faces.size());
  for (TopoDS_Iterator wire(shape); wire.More(); wire.Next()) {
    if (wire.Value().ShapeType() != TopAbs_WIRE) continue;
    // A plane has no seam, so the search for one is spared.
    AddUses(wire.Value(), plane ? nullptr : &shape);
    Chain(
        [&] {
          Loop loop;
          loop.face = index;
          loop.coedges.first = static_cast<std::uint32_t>(links_.coedges.size());
          links_.loops.push_back(loop);
          return static_cast<std::uint32_t>(links_.loops.size() - 1);
        },
        [&] {
          Loop& loop = links_.loops.back();
          loop.coedges.count = static_cast<std::uint32_t>(links_.coedges.size()) - loop.coedges.first;
        });
  }
  face.loops.count = static_cast<std::uint32_t>(links_.loops.size()) - face.loops.first;
  links_.faces.push_back(face);
  kernel_.faces.push_back(shape);
  // The question of inside or outside arises between several loops; a single one keeps the value
  // that Loop starts with.
  if (face.loops.count < 2) return;
  LoopInParameters path(shape, plane);
  for (std::uint32_t i = face.loops.first; i < face.loops.End(); ++i) {
    Loop& loop = links_.loops[i];
    path.Clear();
    for (std::uint32_t c = loop.coedges.first; c < loop.coedges.End(); ++c) {
      const Coedge& coedge = links_.coedges[c];
      const TopoDS_Edge& edge = kernel_.edges[coedge.edge];
      // kernel_.edges holds each edge forward, so the direction comes from the coedge. The coedges
      // are in the order of the chain, which a wire of the kernel need not be.
      path.Add(TopoDS::Edge(edge.Oriented(coedge.reversed ? TopAbs_REVERSED : TopAbs_FORWARD)));
    }
    loop.external = path.IsExternal();
  }
}

void Linker::AddUses(const TopoDS_Shape& wire, const TopoDS_Face* mayHaveSeam) {
  uses_.clear();
  std::vector<const void*> edges;
  // Without a face the list stays empty, and isSeam then answers false before it would follow the
  // null pointer.
  for (TopoDS_Iterator it(wire); mayHaveSeam && it.More(); it.Next()) edges.push_back(it.Value().TShape().get());
  const auto isSeam = [&](const TopoDS_Edge& edge) {  // passed on both sides; few are, and the kernel is slow to tell
    return std::ranges::count(edges, edge.TShape().get()) > 1 && BRepTools::IsReallyClosed(edge, *mayHaveSeam);
  };
  for (TopoDS_Iterator it(wire); it.More(); it.Next()) {
    const TopoDS_Edge& edge = TopoDS::Edge(it.Value());
    // A degenerated edge has no length, as at the pole of a sphere. Without its seam, the wire
    // round the side of a cylinder falls into two circles, which Chain makes two loops.
    if (BRep_Tool::Degenerated(edge) || isSeam(edge)) continue;
    const std::uint32_t at = EdgeOf(edge);
    const Edge& ends = links_.edges[at];
    const TopAbs_Orientation orientation = edge.Orientation();
    // An edge inside a face is passed on both sides.
    if (orientation != TopAbs_REVERSED) uses_.push_back({at, false, ends.start, ends.end});
    if (orientation != TopAbs_FORWARD) uses_.push_back({at, true, ends.end, ends.start});
  }
}

// A chain ends as soon as it is back at its first vertex, so a wire that touches itself there is
// split. Uses from 0 to 1, 1 to 0, 0 to 2 and 2 to 0 give two chains of two. Each use lands in
// exactly one chain.
template <class Begin, class End>
void Linker::Chain(Begin begin, End end) {
  const auto count = static_cast<std::uint32_t>(uses_.size());
  bool indexed = false;
  // Finds the next use that starts at the vertex; in most wires it is simply the next one.
  const auto next = [&](std::uint32_t after, std::uint32_t vertex) {
    const std::uint32_t follower = (after + 1) % count;
    if (!uses_[follower].used && uses_[follower].start == vertex) return follower;
    if (!indexed) {
      byStart_.clear();
      for (std::uint32_t i = 0; i < count; ++i) byStart_.emplace_back(uses_[i].start, i);
      std::ranges::sort(byStart_);
      indexed = true;
    }
    // The index 0 makes this the first entry of the vertex, so among several unused followers the
    // earliest in the wire is taken.
    auto found = std::ranges::lower_bound(byStart_, std::pair(vertex, 0u));
    while (found != byStart_.end() && found->first == vertex && uses_[found->second].used) ++found;
    return found != byStart_.end() && found->first == vertex ? found->second : kNoIndex;
  };
  for (std::uint32_t i = 0; i < count; ++i) {
    if (uses_[i].used) continue;
    const std::uint32_t loop = begin();
    const std::uint32_t start = uses_[i].start;
    for (std::uint32_t at = i; at != kNoIndex;) {
      uses_[at].used = true;
      AddCoedge(uses_[at], loop);
      // An edge without vertices has kNoIndex at both ends. They are equal, so it forms a chain by
      // itself.
      at = uses_[at].end == start ? kNoIndex : next(at, uses_[at].end);
    }
    end();
  }
}

// The coedges of an edge form a list through `partner` that begins at the edge's `coedge`. If
// coedges 4 and 9 use an edge, it stores 4, and 4 gets 9 as its partner; Finish leads 9 back to 4.
void Linker::AddCoedge(const Use& use, std::uint32_t loop) {
  const auto index = static_cast<std::uint32_t>(links_.coedges.size());
  std::uint32_t& last = lastCoedge_[use.edge];
  (last == kNoIndex ? links_.edges[use.edge].coedge : links_.coedges[last].partner) = index;
  last = index;
  links_.coedges.push_back({0, loop, use.edge, kNoIndex, use.reversed});
}

std::uint32_t Linker::EdgeOf(const TopoDS_Edge& shape) {
  const int known = edges_.Extent();
  const auto at = static_cast<std::uint32_t>(edges_.Add(shape) - 1);
  if (edges_.Extent() == known) return at;
  TopoDS_Vertex first, last;
  // The ends are those of the forward edge, whatever the orientation of the shape, and null where
  // it has none. AddUses swaps them for a reversed use.
  TopExp::Vertices(shape, first, last);
  links_.edges.push_back({0, kNoIndex, VertexOf(first), VertexOf(last), KindOf(shape)});
  kernel_.edges.push_back(TopoDS::Edge(shape.Oriented(TopAbs_FORWARD)));
  lastCoedge_.push_back(kNoIndex);
  return at;
}

std::uint32_t Linker::VertexOf(const TopoDS_Vertex& vertex) {
  if (vertex.IsNull()) return kNoIndex;
  const int known = vertices_.Extent();
  const auto at = static_cast<std::uint32_t>(vertices_.Add(vertex) - 1);
  if (vertices_.Extent() > known) {
    links_.vertices.emplace_back();
    kernel_.vertices.push_back(TopoDS::Vertex(vertex.Oriented(TopAbs_FORWARD)));
  }
  return at;
}

void Linker::AddWire(const TopoDS_Shape& shape) {
  AddUses(shape, nullptr);
  Chain(
      [&] {
        Wire wire;
        wire.coedges.first = static_cast<std::uint32_t>(links_.coedges.size());
        links_.wires.push_back(wire);
        return kNoIndex;
      },
      [&] {
        Wire& wire = links_.wires.back();
        wire.coedges.count = static_cast<std::uint32_t>(links_.coedges.size()) - wire.coedges.first;
        // Runs right after the chain's last coedge was added, so that is the back of the list. A
        // chain has at least one coedge.
        wire.closed = links_.StartOf(links_.coedges[wire.coedges.first]) == links_.EndOf(links_.coedges.back());
      });
}

// Makes a wire of one coedge whose edge leads from the vertex to itself. This edge bypasses
// edges_: with 5 edges known it becomes number 5, which EdgeOf would give to the next new edge as
// well. So no AddLump or AddWire may follow.
void Linker::AddPoint(const TopoDS_Shape& vertex) {
  const auto coedge = static_cast<std::uint32_t>(links_.coedges.size());
  const auto edge = static_cast<std::uint32_t>(links_.edges.size());
  const std::uint32_t at = VertexOf(TopoDS::Vertex(vertex));
  links_.wires.push_back({0, {coedge, 1}, true});
  links_.coedges.push_back({0, kNoIndex, edge, kNoIndex, false});
  links_.edges.push_back({0, coedge, at, at, CurveKind::None});
  kernel_.edges.emplace_back();
  lastCoedge_.push_back(coedge);
}

void Linker::Finish() {
  for (std::uint32_t i = 0; i < links_.edges.size(); ++i) {
    const std::uint32_t first = links_.edges[i].coedge, last = lastCoedge_[i];
    // An edge with a single coedge is left without a partner, which is how the loop below knows a
    // free edge.
    if (first != last) links_.coedges[last].partner = first;
  }
  for (Lump& lump : links_.lumps) lump.closed = true;
  for (const Coedge& coedge : links_.coedges) {
    // Coedges of wires belong to no lump. A cube has 24 coedges on 12 edges, all with partners;
    // without one face, 4 of the remaining 20 have none and the lump is open.
    if (coedge.partner != kNoIndex || coedge.loop == kNoIndex) continue;
    const Face& face = links_.faces[links_.FaceOf(coedge)];
    links_.lumps[links_.shells[face.shell].lump].closed = false;
  }
}

// The parts of a shape by kind. A solid that lost a face counts as a sheet.
struct Parts {
  std::vector<TopoDS_Shape> solids, sheets, wires, points;

  explicit Parts(const TopoDS_Shape& shape) {
    BRep_Builder builder;
    Collect(shape, TopAbs_SOLID, TopAbs_SHAPE, solids);
    // Nothing below a whole solid counts as a part of its own, so the other searches are spared.
    if (HasOnlySolids(shape)) return;
    Collect(shape, TopAbs_SHELL, TopAbs_SOLID, sheets);
    // AddLump takes solids and shells, so each loose face gets a shell to itself. Loose edges get
    // a wire below for the same reason.
    Collect(shape, TopAbs_FACE, TopAbs_SHELL, sheets, [&](const TopoDS_Shape& face) {
      TopoDS_Shell shell;
      builder.MakeShell(shell);
      builder.Add(shell, face);
      return shell;
    });
    Collect(shape, TopAbs_WIRE, TopAbs_FACE, wires);
    Collect(shape, TopAbs_EDGE, TopAbs_WIRE, wires, [&](const TopoDS_Shape& edge) {
      TopoDS_Wire wire;
      builder.MakeWire(wire);
      builder.Add(wire, edge);
      return wire;
    });
    Collect(shape, TopAbs_VERTEX, TopAbs_EDGE, points);
  }

  // The lumps must come from a Link of these same parts: it adds the solids first, so lump i is
  // solid i. The shells of open solids go behind the sheets already there.
  void OpenSolids(const std::vector<Lump>& lumps) {
    std::vector<TopoDS_Shape> closed;
    for (std::size_t i = 0; i < solids.size(); ++i) {
      if (lumps[i].closed) {
        closed.push_back(solids[i]);
      } else {
        Collect(solids[i], TopAbs_SHELL, TopAbs_SHAPE, sheets);
      }
    }
    solids = std::move(closed);
  }

  TopoDS_Shape Together() const {
    // A lone part is returned as it is, without a compound around it; no parts at all give an
    // empty compound.
    if (solids.size() + sheets.size() + wires.size() + points.size() == 1) {
      for (const auto* parts : {&solids, &sheets, &wires, &points}) {
        if (!parts->empty()) return parts->front();
      }
    }
    BRep_Builder builder;
    TopoDS_Compound compound;
    builder.MakeCompound(compound);
    for (const auto* parts : {&solids, &sheets, &wires, &points}) {
      for (const TopoDS_Shape& part : *parts) builder.Add(compound, part);
    }
    return compound;
  }

 private:
  static bool HasOnlySolids(const TopoDS_Shape& shape) {
    // The kernel numbers its kinds from compound down to vertex, so this accepts solids and
    // compounds of solids joined by faces. An empty compound passes too.
    if (shape.ShapeType() != TopAbs_COMPOUND) return shape.ShapeType() <= TopAbs_SOLID;
    for (TopoDS_Iterator part(shape); part.More(); part.Next()) {
      if (!HasOnlySolids(part.Value())) return false;
    }
    return true;
  }
  static void Collect(const TopoDS_Shape& shape, TopAbs_ShapeEnum kind, TopAbs_ShapeEnum outside,
                      std::vector<TopoDS_Shape>& parts) {
    Collect(shape, kind, outside, parts, [](const TopoDS_Shape& part) { return part; });
  }
  template <class Wrap>
  static void Collect(const TopoDS_Shape& shape, TopAbs_ShapeEnum kind, TopAbs_ShapeEnum outside,
                      std::vector<TopoDS_Shape>& parts, Wrap wrap) {
    for (TopExp_Explorer it(shape, kind, outside); it.More(); it.Next()) {
      TopoDS_Shape part = it.Current();
      // A chain of moves is stored with every shape below it.
      const TopLoc_Location& location = part.Location();
      // A location of one move is kept as it is, while a longer chain is multiplied out into a
      // single one.
      if (!location.IsIdentity() && !location.NextLocation().IsIdentity()) {
        part.Location(TopLoc_Location(location.Transformation()));
      }
      parts.push_back(wrap(part));
    }
  }
};

void Link(const Parts& parts, TopologyLinks& links, KernelBody& kernel) {
  Linker linker(links, kernel);
  for (const TopoDS_Shape& solid : parts.solids) linker.AddLump(solid);
  for (const TopoDS_Shape& sheet : parts.sheets) linker.AddLump(sheet);
  for (const TopoDS_Shape& wire : parts.wires) linker.AddWire(wire);
  for (const TopoDS_Shape& point : parts.points) linker.AddPoint(point);  // their edges are not the kernel's: last
  linker.Finish();
  kernel.shape = parts.Together();
}

}  // namespace

void LinkShape(const TopoDS_Shape& shape, TopologyLinks& links, KernelBody& kernel) {
  Parts parts(shape);
  Link(parts, links, kernel);
  const auto solids = std::span(links.lumps).first(parts.solids.size());
  if (std::ranges::all_of(solids, &Lump::closed)) return;
  parts.OpenSolids(links.lumps);
  // The second run numbers everything anew. Its maps start empty, so leftovers in the lists would
  // shift their sizes against the indices that the maps give out.
  links = {};
  kernel = {};
  Link(parts, links, kernel);
}

}  // namespace zox
