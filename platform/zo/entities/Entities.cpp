/*
 * Answers how the parts of a body hang together, by handles. A Spot finds the entity's place in
 * the present shape; its methods go up to face, shell and lump by single indices, and down by
 * ranges in the shape's lists or by walking coedges. The functions turn the indices found into
 * handles of the same body. An entity that is gone gives null handles, empty lists or false.
 */
#include "zo/entities/Entities.h"

#include <BRep_Tool.hxx>
#include <algorithm>
#include <unordered_set>

#include "zo/body/Kernel.h"
#include "zo/body/Moments.h"
#include "zo/handles/BodyRecord.h"
#include "zo/handles/UloKernelEntityWrapper.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Entities"};

// The range of the parts from the first entity's to the last one's: the entities of a larger one follow each other.
template <class List, class Part>
IndexRange Span(const List& list, IndexRange range, Part part) {
  // An empty range has no last entity to read.
  if (!range.count) return {};
  const std::uint32_t first = (list[range.first].*part).first;
  // Faces 2 and 3 with the loops {5, 1} and {6, 2} give {5, 3}: the last range ends at 8, and 8 -
  // 5 is 3.
  return {first, (list[range.End() - 1].*part).End() - first};
}

// An entity at its place in the present shape of its body
struct Spot {
  // A Spot holds a reference to the handle and a plain pointer to the shape, so use it only while
  // the handle lives and the body isn't changed.
  const ZOxENTITY& entity;
  const Topology* body = nullptr;
  std::uint32_t index = kNoIndex;
  EntityKind kind = EntityKind::None;

  explicit Spot(const ZOxENTITY& entity) : entity(entity), index(entity.Index()) {
    // For an entity that is gone, `body` stays null and `kind` None, so a test of the kind is
    // enough to turn it away.
    if (index == kNoIndex) return;
    body = entity.Topology().get();
    kind = entity.Kind();
  }
  explicit operator bool() const { return body; }

  template <class Entity>
  Entity Make(std::uint32_t at) const {
    // Passes a missing part on as a null handle, so callers can give it the result of a search
    // unchecked.
    return at == kNoIndex ? Entity() : Entity(entity, at);
  }
  template <class Entity>
  std::vector<Entity> MakeAll(IndexRange range) const {
    std::vector<Entity> all;
    all.reserve(range.count);
    for (std::uint32_t i = range.first; i < range.End(); ++i) all.emplace_back(entity, i);
    return all;
  }

  // The one face that an entity leads to; an edge answers that of its first coedge. Shells, lumps,
  // bodies, wires and vertices have no single one.
  std::uint32_t Face() const {
    switch (kind) {
      case EntityKind::Face:
        return index;
      case EntityKind::Loop:
        return body->Loops()[index].face;
      case EntityKind::Coedge:
        return body->Links()->FaceOf(body->Coedges()[index]);
      case EntityKind::Edge:
        return body->Links()->FaceOf(body->Coedges()[body->Edges()[index].coedge]);
      default:
        return kNoIndex;
    }
  }
  // A lump or body answers its first shell, and smaller entities go by their face. Without a face,
  // as for a vertex, there is no shell either.
  std::uint32_t Shell() const {
    if (kind == EntityKind::Shell) return index;
    if (kind == EntityKind::Lump) return body->Lumps()[index].shells.first;
    if (kind == EntityKind::Body) return body->Shells().empty() ? kNoIndex : 0;
    const std::uint32_t face = Face();
    return face == kNoIndex ? kNoIndex : body->Faces()[face].shell;
  }
  std::uint32_t Lump() const {
    if (kind == EntityKind::Lump) return index;
    const std::uint32_t shell = Shell();
    return shell == kNoIndex ? kNoIndex : body->Shells()[shell].lump;
  }

  IndexRange Shells() const {
    if (kind == EntityKind::Lump) return body->Lumps()[index].shells;
    if (kind == EntityKind::Body) return {0, static_cast<std::uint32_t>(body->Shells().size())};
    return {};
  }
  IndexRange Faces() const {
    if (kind == EntityKind::Shell) return body->Shells()[index].faces;
    if (kind == EntityKind::Face) return {index, 1};
    // For kinds below a face, and for wires, Shells is empty and so is this. get_all_faces takes
    // that as the sign to go by coedges.
    return Span(body->Shells(), Shells(), &zox::Shell::faces);
  }
  // The coedges of the entity: all kinds but edges and vertices have them in one range.
  IndexRange Coedges() const {
    switch (kind) {
      case EntityKind::Body:
        // The whole list, since a way down through faces and loops would miss the coedges of
        // wires.
        return {0, static_cast<std::uint32_t>(body->Coedges().size())};
      case EntityKind::Loop:
        return body->Loops()[index].coedges;
      case EntityKind::Wire:
        return body->Wires()[index].coedges;
      case EntityKind::Coedge:
        return {index, 1};
      default:
        // Two steps down, from faces to loops and from loops to coedges. A vertex has no faces
        // here, so its range is empty.
        return Span(body->Loops(), Span(body->Faces(), Faces(), &zox::Face::loops), &zox::Loop::coedges);
    }
  }
  template <class Visit>
  void ForEachCoedge(Visit visit) const {
    if (kind == EntityKind::Edge) {
      const std::uint32_t first = body->Edges()[index].coedge;
      // The partners of an edge's coedges form a ring, or end at a boundary. If 4 and 9 are
      // partners, the walk visits 4, then 9, and stops on meeting 4 again; a coedge without a
      // partner ends it at kNoIndex.
      for (std::uint32_t i = first; i != kNoIndex;) {
        visit(i);
        i = body->Coedges()[i].partner;
        if (i == first) break;
      }
    } else {
      const IndexRange range = Coedges();
      for (std::uint32_t i = range.first; i < range.End(); ++i) visit(i);
    }
  }
  // Visits what the coedges lead to, each once, in order.
  template <class To, class Visit>
  void ForEachOver(To to, Visit visit) const {
    std::unordered_set<std::uint32_t> seen;
    ForEachCoedge([&](std::uint32_t coedge) {
      // Several coedges may lead to one face, loop or edge, and some to none; `seen` lets the
      // first through and keeps the order of the walk.
      const std::uint32_t at = to(body->Coedges()[coedge]);
      if (at != kNoIndex && seen.insert(at).second) visit(at);
    });
  }
};

ZOxVERTEX EndVertex(const ZOxENTITY& edgeOrCoedge, bool start) {
  const Spot at(edgeOrCoedge);
  if (at.kind == EntityKind::Edge) {
    const Edge& edge = at.body->Edges()[at.index];
    return at.Make<ZOxVERTEX>(start ? edge.start : edge.end);
  }
  if (at.kind != EntityKind::Coedge) return {};
  const Coedge& coedge = at.body->Coedges()[at.index];
  // A coedge can be reversed against its edge, so its ends are asked for by coedge and not read
  // from the edge.
  return at.Make<ZOxVERTEX>(start ? at.body->Links()->StartOf(coedge) : at.body->Links()->EndOf(coedge));
}

}  // namespace

ZOxBODY get_body(const ZOxENTITY& entity) { return entity.IsNull() ? ZOxBODY() : ZOxBODY(ZOxENTITY(entity.Record())); }

std::uint32_t find_node_id(const ZOxENTITY& entity) {
  // 0 stands for no record or no wrapper.
  const UloKernelEntityWrapper* wrapper = entity.Record() ? entity.Record()->Wrapper().Get() : nullptr;
  return wrapper ? wrapper->BodyId() : 0;
}

ZOxLUMP get_lump(const ZOxENTITY& entity) {
  const Spot at(entity);
  return at ? at.Make<ZOxLUMP>(at.Lump()) : ZOxLUMP();
}

std::vector<ZOxLUMP> get_all_lumps(const ZOxENTITY& body) {
  const Spot at(body);
  if (!at) return {};
  return at.MakeAll<ZOxLUMP>({0, static_cast<std::uint32_t>(at.body->Lumps().size())});
}

ZOxSHELL get_shell(const ZOxENTITY& entity) {
  const Spot at(entity);
  return at ? at.Make<ZOxSHELL>(at.Shell()) : ZOxSHELL();
}

std::vector<ZOxSHELL> get_all_shells(const ZOxENTITY& bodyOrLump) {
  const Spot at(bodyOrLump);
  return at ? at.MakeAll<ZOxSHELL>(at.Shells()) : std::vector<ZOxSHELL>();
}

bool is_shell_external(const ZOxSHELL& shell) {
  const Spot at(shell);
  if (!at) return false;
  // A lump's only shell must be its outer one, which saves measuring. Among several, the outer one
  // has a positive volume, while a hollow's faces look the other way and make it negative. A
  // failed measurement answers false.
  if (at.body->Lumps()[at.Lump()].shells.count == 1) return true;
  double volume = 0;
  const HWxResult measured = KernelCall([&]() -> HWxResult {
    volume = VolumeIn(ShapeOf(*at.body, EntityKind::Shell, at.index));
    return {};
  });
  return measured.IsOk() && volume > 0;
}

std::vector<ZOxFACE> get_all_faces(const ZOxENTITY& entity) {
  const Spot at(entity);
  if (!at) return {};
  const IndexRange within = at.Faces();
  // Bodies, lumps, shells and faces have their faces in one range. From a loop, coedge, edge or
  // wire the way leads over the coedges, and a face met twice, as at a seam, is listed once.
  if (within.count) return at.MakeAll<ZOxFACE>(within);
  std::vector<ZOxFACE> faces;
  at.ForEachOver([&](const Coedge& coedge) { return at.body->Links()->FaceOf(coedge); },
                 [&](std::uint32_t face) { faces.emplace_back(entity, face); });
  return faces;
}

ZOxFACE get_face(const ZOxENTITY& coedgeOrLoop) {
  const Spot at(coedgeOrLoop);
  return at ? at.Make<ZOxFACE>(at.Face()) : ZOxFACE();
}

std::vector<ZOxLOOP> get_all_loops(const ZOxENTITY& entity) {
  const Spot at(entity);
  if (!at) return {};
  // Only edges need the walk. A loop or coedge has no range of faces, so it gets an empty list.
  if (at.kind != EntityKind::Edge) return at.MakeAll<ZOxLOOP>(Span(at.body->Faces(), at.Faces(), &Face::loops));
  std::vector<ZOxLOOP> loops;
  at.ForEachOver([](const Coedge& coedge) { return coedge.loop; },
                 [&](std::uint32_t loop) { loops.emplace_back(entity, loop); });
  return loops;
}

bool is_loop_external(const ZOxLOOP& loop) {
  const Spot at(loop);
  return at && at.body->Loops()[at.index].external;
}

std::vector<ZOxCOEDGE> get_all_coedges(const ZOxENTITY& entity) {
  const Spot at(entity);
  if (!at) return {};
  std::vector<ZOxCOEDGE> coedges;
  at.ForEachCoedge([&](std::uint32_t coedge) { coedges.emplace_back(entity, coedge); });
  return coedges;
}

ZOxCOEDGE get_coedge(const ZOxEDGE& edge) {
  const Spot at(edge);
  return at ? at.Make<ZOxCOEDGE>(at.body->Edges()[at.index].coedge) : ZOxCOEDGE();
}

ZOxCOEDGE get_partner_coedge(const ZOxCOEDGE& coedge) {
  const Spot at(coedge);
  return at ? at.Make<ZOxCOEDGE>(at.body->Coedges()[at.index].partner) : ZOxCOEDGE();
}

ZOxCOEDGE find_coedge(const ZOxEDGE& edge, const ZOxFACE& face) {
  const Spot at(edge), on(face);
  std::uint32_t found = kNoIndex;
  // An index means something only in its own shape, so edge and face must belong to the same one.
  if (!at || !on || at.body != on.body) return {};
  at.ForEachCoedge([&](std::uint32_t coedge) {
    // At a seam two coedges lie on the same face, and the first one met is kept.
    if (found == kNoIndex && at.body->Links()->FaceOf(at.body->Coedges()[coedge]) == on.index) found = coedge;
  });
  return at.Make<ZOxCOEDGE>(found);
}

bool is_ReverseCoedge(const ZOxCOEDGE& coedge) {
  const Spot at(coedge);
  return at && at.body->Coedges()[at.index].reversed;
}

std::vector<ZOxEDGE> get_all_edges(const ZOxENTITY& entity) {
  const Spot at(entity);
  if (!at) return {};
  // The body's list has each edge once already, so no walk is needed; other entities list theirs
  // in the order of their coedges.
  if (at.kind == EntityKind::Body) {
    return at.MakeAll<ZOxEDGE>({0, static_cast<std::uint32_t>(at.body->Edges().size())});
  }
  std::vector<ZOxEDGE> edges;
  at.ForEachOver([](const Coedge& coedge) { return coedge.edge; },
                 [&](std::uint32_t edge) { edges.emplace_back(entity, edge); });
  return edges;
}

ZOxEDGE get_edge(const ZOxCOEDGE& coedge) {
  const Spot at(coedge);
  return at ? at.Make<ZOxEDGE>(at.body->Coedges()[at.index].edge) : ZOxEDGE();
}

bool is_boundary_edge(const ZOxEDGE& edge) {
  const Spot at(edge);
  return at && at.body->Coedges()[at.body->Edges()[at.index].coedge].partner == kNoIndex;
}

void get_manifold_adjacent_faces(const ZOxEDGE& edge, ZOxFACE& first, ZOxFACE& second) {
  // Null handles pass through these calls: an edge that is gone gives two null faces, and one at a
  // boundary a null second. At a seam both are the same face. Where more than two faces meet, only
  // those of the first two coedges are answered.
  const ZOxCOEDGE coedge = get_coedge(edge);
  first = get_face(coedge);
  second = get_face(get_partner_coedge(coedge));
}

bool get_ordered_faces_on_edge(const ZOxEDGE& edge, std::vector<ZOxFACE>& faces) {
  faces = get_all_faces(edge);
  // True also for an edge with a single face; only a null handle makes it false.
  return !edge.IsNull();
}

std::vector<ZOxVERTEX> get_all_vertices(const ZOxENTITY& entity) {
  const Spot at(entity);
  if (!at) return {};
  if (at.kind == EntityKind::Body) {
    return at.MakeAll<ZOxVERTEX>({0, static_cast<std::uint32_t>(at.body->Vertices().size())});
  }
  std::vector<std::uint32_t> found;
  std::unordered_set<std::uint32_t> seen;
  // ForEachOver won't do here, since a coedge leads to two vertices. A face with four sides offers
  // eight, and `seen` leaves four.
  const auto add = [&](std::uint32_t vertex) {
    if (vertex != kNoIndex && seen.insert(vertex).second) found.push_back(vertex);
  };
  at.ForEachCoedge([&](std::uint32_t i) {
    add(at.body->Links()->StartOf(at.body->Coedges()[i]));
    add(at.body->Links()->EndOf(at.body->Coedges()[i]));
  });
  std::vector<ZOxVERTEX> vertices;
  for (const std::uint32_t vertex : found) vertices.emplace_back(entity, vertex);
  return vertices;
}

ZOxVERTEX get_start_vertex(const ZOxENTITY& edgeOrCoedge) { return EndVertex(edgeOrCoedge, true); }
ZOxVERTEX get_end_vertex(const ZOxENTITY& edgeOrCoedge) { return EndVertex(edgeOrCoedge, false); }

WrgPoint3d get_position(const ZOxVERTEX& vertex) {
  const Spot at(vertex);
  if (!at) return {};
  const gp_Pnt point = BRep_Tool::Pnt(at.body->Kernel().vertices[at.index]);
  return {point.X(), point.Y(), point.Z()};
}

ZOxWIRE get_wire(const ZOxENTITY& body) {
  const Spot at(body);
  // Only the first wire of the body.
  return at && !at.body->Wires().empty() ? at.Make<ZOxWIRE>(0) : ZOxWIRE();
}

bool is_closed_wire(const ZOxENTITY& body) {
  const Spot at(body);
  // all_of is true for an empty list, so a body without wires is ruled out first.
  return at && !at.body->Wires().empty() && std::ranges::all_of(at.body->Wires(), &Wire::closed);
}

HWxResult find_wire_start_end(const ZOxENTITY& body, WrgPoint3d& start, WrgPoint3d& end) {
  // The first wire's coedges come in the order of its range, so the first and last hold its ends.
  // Without a wire, `start` and `end` keep their values.
  const std::vector<ZOxCOEDGE> coedges = get_all_coedges(get_wire(body));
  if (coedges.empty()) return Fail(E_BadInput, 319);
  start = get_position(get_start_vertex(coedges.front()));
  end = get_position(get_end_vertex(coedges.back()));
  return {};
}

bool is_WireBody(const ZOxENTITY& entity) {
  // The shape answers for the whole body, so an edge or face of a wire body gives true as well.
  const TopologyPtr& body = entity.Topology();
  return body && body->IsWire();
}

bool is_solid_body_comprehensive_test(const ZOxENTITY& body) {
  const TopologyPtr& shape = body.Topology();
  return shape && shape->IsSolid();
}

}  // namespace zox
