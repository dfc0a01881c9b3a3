/*
 * Derives the names in a body from those of its faces, and carries them from the sources of a step
 * to its result. Keep, Derive, DeriveFrom and Copied record what the made shapes come from;
 * Publish then links the shape and names faces, wire edges, parts and what lies beyond free edges,
 * before DeriveNames works out the rest. The functions that give a finished body new face names
 * copy its links, change them, prune the origins and derive again, with the edge numbers read from
 * the body as it was.
 */
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <tuple>
#include <unordered_map>
#include <unordered_set>

#include "zo/body/Kernel.h"
#include "zo/body/LinkShape.h"
#include "zo/body/NameLog.h"
#include "zo/body/Parts.h"
#include "zo/body/Reach.h"
#include "zo/body/Settle.h"
#include "zo/names/Names.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Naming"};

// These numbers are mixed into names, so one put in between would change the names that are made
// with those after it.
enum Salt : std::uint64_t { kUnnamedFace = 1, kUnnamedEdge, kLump, kShell, kLoop, kWire, kStart, kEnd };

// Tells entities with equal names apart by their order.
template <class Entity>
void MakeDistinct(std::vector<Entity>& entities) {
  std::vector<std::pair<EntityName, std::uint32_t>> sorted;
  sorted.reserve(entities.size());
  for (std::uint32_t i = 0; i < entities.size(); ++i) sorted.emplace_back(entities[i].name, i);
  std::ranges::sort(sorted);
  // The first of several keeps its name: of a, b, a, a the third becomes Mix(a, 1) and the fourth
  // Mix(a, 2). The comparison uses the sorted copy, so names written here do not disturb it.
  for (std::size_t i = 1, same = 0; i < sorted.size(); ++i) {
    same = sorted[i].first == sorted[i - 1].first ? same + 1 : 0;
    if (same) entities[sorted[i].second].name = Mix(sorted[i].first, same);
  }
}

// The numbers from which the names of vertices and edges derive
struct Surroundings {
  std::vector<std::uint64_t> vertices;
  std::vector<EntityName> edges;  // the name that an edge shares with others; 0 for those of wires

  // The sums wrap around and come out the same in whatever order the coedges are stored. A face
  // adds to a vertex where one of its coedges starts, so once for each of its corners there; an
  // edge of a wire adds to both ends, with a different salt for each.
  explicit Surroundings(const TopologyLinks& links) : vertices(links.vertices.size()), edges(links.edges.size()) {
    const auto note = [&](std::uint32_t vertex, std::uint64_t what) {
      if (vertex != kNoIndex) vertices[vertex] += what;
    };
    for (const Coedge& coedge : links.coedges) {
      if (coedge.loop == kNoIndex) {
        note(links.StartOf(coedge), Mix(links.edges[coedge.edge].name, kStart));
        note(links.EndOf(coedge), Mix(links.edges[coedge.edge].name, kEnd));
      } else {
        const EntityName face = links.faces[links.FaceOf(coedge)].name;
        note(links.StartOf(coedge), face);
        edges[coedge.edge] += face;
      }
    }
    // A second pass, because the ends need the finished sums of their vertices. They tell edges
    // between the same two faces apart when other faces meet at their ends. An edge without
    // vertices adds 0.
    for (std::size_t i = 0; i < edges.size(); ++i) {
      const Edge& edge = links.edges[i];
      const std::uint64_t ends = edge.start == kNoIndex ? 0 : vertices[edge.start] + vertices[edge.end];
      // Edges of wires have no faces to be named after. The 0 makes NumberEdges pass them by, so
      // they keep the names they have.
      edges[i] = links.coedges[edge.coedge].loop == kNoIndex ? 0 : Mix(edges[i], ends);
    }
  }
};

// Numbers edges that share a name. Numbers stay; of several pieces of an edge the first one has it.
void NumberEdges(std::vector<Edge>& edges, const std::vector<EntityName>& names, const EdgeNumbers& numbers) {
  std::vector<std::tuple<EntityName, std::uint32_t, std::uint32_t>> sorted;  // name, number, edge
  for (std::uint32_t i = 0; i < edges.size(); ++i) {
    if (names[i]) sorted.emplace_back(names[i], i < numbers.known.size() ? numbers.known[i] : kNoIndex, i);
  }
  std::ranges::sort(sorted);
  std::vector<std::uint32_t> without;
  for (std::size_t i = 0; i < sorted.size();) {
    const EntityName name = std::get<0>(sorted[i]);
    const auto setId = [&](std::uint32_t edge, std::uint32_t number) {
      // Number 0 leaves the name as it is, and NumbersOf relies on this when it reads the numbers
      // back.
      edges[edge].name = number ? Mix(name, number) : name;
    };
    const auto unused = numbers.unused.find(name);
    // Starts above the numbers that the sources have used, so that the number of an edge that is
    // gone does not pass to another one.
    std::uint32_t next = unused == numbers.unused.end() ? 0 : unused->second, last = kNoIndex;
    without.clear();
    const bool hasTwins = i + 1 < sorted.size() && std::get<0>(sorted[i + 1]) == name;
    for (; i < sorted.size() && std::get<0>(sorted[i]) == name; ++i) {
      const auto [_, number, edge] = sorted[i];
      edges[edge].hasTwins = hasTwins;
      // After the sort, pieces of one edge follow each other with the same number. With 2, 2 and
      // none, and nothing noted as used, the first keeps 2 and the others get 3 and 4.
      if (number == last || number == kNoIndex) {
        without.push_back(edge);
      } else {
        setId(edge, last = number);
        next = std::max(next, number + 1);
      }
    }
    for (const std::uint32_t edge : without) setId(edge, next++);
  }
}

// An edge by its curve, which what is left of it keeps.
struct Stretch {
  explicit Stretch(const TopoDS_Edge& edge) {
    TopLoc_Location location;
    // This overload returns the curve as it is stored and the location apart, so that pieces of
    // one edge can be known by the same handle.
    curve = BRep_Tool::Curve(edge, location, first, last);
  }
  double CommonWith(const Stretch& other) const {
    // Measured in the parameter of the curve: 0 to 10 and 4 to 12 have 6 in common. Ranges that
    // lie apart give a negative number, so callers test for more than 0.
    return curve == other.curve ? std::min(last, other.last) - std::max(first, other.first) : 0;
  }

  Handle(Geom_Curve) curve;
  double first = 0, last = 0;
  std::uint32_t number = 0;
};

// The numbers that edges had in the sources of a step: of those that only these tell from others, and of the free ones,
// for where one goes, a cut leaves another that has the same faces around it.
class OldNumbers {
 public:
  explicit OldNumbers(std::span<const Topology* const> sources) {
    for (const Topology* source : sources) {
      const Surroundings around(*source->Links());
      const std::vector<std::uint32_t> numbers = NumbersOf(*source->Links());
      std::unordered_set<EntityName> shared;
      for (std::size_t i = 0; i < numbers.size(); ++i) {
        // A number above 0 shows that the name needs numbers. All edges with this name are then
        // kept below, the one with 0 as well.
        if (numbers[i] && numbers[i] != kNoIndex) shared.insert(around.edges[i]);
      }
      for (std::size_t i = 0; i < numbers.size(); ++i) {
        const EntityName name = around.edges[i];
        const bool isFree = source->Coedges()[source->Edges()[i].coedge].partner == kNoIndex;
        if (numbers[i] == kNoIndex || (!isFree && !shared.contains(name))) continue;
        Stretch edge(source->Kernel().edges[i]);
        edge.number = numbers[i];
        std::uint32_t& next = unused_[name];
        // One above the highest number in all the sources: after 0 and 1 it is 2, even if the edge
        // with 1 is cut away in this step.
        next = std::max(next, numbers[i] + 1);
        edges_[name].push_back(std::move(edge));
      }
    }
  }

  // The faces and wire edges in `links` must have their names already, for the old edges are
  // looked up by the shared name that Surroundings makes of them. `kernel.edges` must be parallel
  // to `links.edges`.
  EdgeNumbers For(const TopologyLinks& links, const KernelBody& kernel) const {
    if (edges_.empty()) return {};
    EdgeNumbers numbers{std::vector<std::uint32_t>(links.edges.size(), kNoIndex), unused_};
    const Surroundings around(links);
    for (std::size_t i = 0; i < links.edges.size(); ++i) {
      const auto old = edges_.find(around.edges[i]);
      if (old == edges_.end()) continue;
      const Stretch edge(kernel.edges[i]);
      double most = 0;
      for (const Stretch& before : old->second) {
        const double common = before.CommonWith(edge);
        // The old edge with the longest common stretch gives its number. Edges that only touch
        // have 0 in common and give none.
        if (common > most) numbers.known[i] = before.number, most = common;
      }
    }
    return numbers;
  }

 private:
  std::unordered_map<EntityName, std::vector<Stretch>> edges_;  // by name
  std::unordered_map<EntityName, std::uint32_t> unused_;
};

// Keeps of the known origins those that lead up from a face that is there, from a part, or from the edge of a wire. No
// face is a piece of itself.
void Prune(Origins& origins, const TopologyLinks& links) {
  std::ranges::sort(origins);
  Origins needed;
  std::unordered_map<EntityName, EntityName> reached;  // {name, the face from which it was reached first}
  const auto keep = [&](EntityName face) {
    // Each climb stops at a name that was reached before, since the way up from there is already
    // kept. A name has only one way up: of several origins the first in the sorted list is
    // followed.
    for (EntityName name = face; reached.emplace(name, face).second;) {
      const auto found = std::ranges::lower_bound(origins, name, {}, &Origins::value_type::first);
      if (found == origins.end() || found->first != name) break;
      const auto known = reached.find(found->second);
      // An origin that was reached in this same climb would close a ring. With P from T and T from
      // P, the face P keeps only its link to T. An origin reached from another face is no ring,
      // and the link to it is still needed.
      if (known != reached.end() && known->second == face) break;
      needed.push_back(*found);
      name = found->second;
    }
  };
  for (const Face& face : links.faces) keep(face.name);
  for (const auto& [part, whole] : links.joined) keep(part);
  for (const Edge& edge : links.wires.empty() ? std::vector<Edge>() : links.edges) keep(edge.name);
  std::ranges::sort(needed);
  origins = std::move(needed);
}

// Whether two faces of one surface may have more in common than an edge.
bool MayOverlap(const TopoDS_Face& a, const TopoDS_Face& b) {
  Bnd_Box first, second;
  BRepBndLib::Add(a, first);
  BRepBndLib::Add(b, second);
  if (first.IsOut(second)) return false;
  const gp_XYZ from = first.CornerMin().XYZ(), to = first.CornerMax().XYZ();
  const gp_XYZ otherFrom = second.CornerMin().XYZ(), otherTo = second.CornerMax().XYZ();
  int wide = 0;
  for (int i = 1; i <= 3; ++i) {
    // Boxes must overlap along two axes. A square from 0 to 10 in x and its neighbour from 10 to
    // 20, both from 0 to 10 in y, overlap only in y, so they count 1. As boxes are coarse, true
    // means no more than that a closer look is worth it.
    wide += std::min(to.Coord(i), otherTo.Coord(i)) - std::max(from.Coord(i), otherFrom.Coord(i)) > kNearest;
  }
  return wide > 1;
}

// `left` must come in holding the face itself, as it is written only when the cut has changed or
// removed the face. A face that is wholly covered leaves an empty list.
HWxResult CutOff(const TopoDS_Face& face, const TopTools_ListOfShape& others, std::vector<TopoDS_Face>& left) {
  TopTools_ListOfShape whole;
  whole.Append(face);
  BRepAlgoAPI_Cut cut;
  cut.SetArguments(whole);
  cut.SetTools(others);
  // The faces belong to bodies that are used elsewhere, so the algorithm must not alter them in
  // place.
  cut.SetNonDestructive(true);
  cut.Build();
  if (!cut.IsDone()) return Fail(E_KernelFailed, 161);
  if (cut.Modified(face).IsEmpty() && !cut.IsDeleted(face)) return {};
  left.clear();
  for (TopExp_Explorer one(cut.Shape(), TopAbs_FACE); one.More(); one.Next()) {
    left.push_back(TopoDS::Face(one.Current()));
  }
  return {};
}

}  // namespace

// A face that meets itself along a seam is listed twice, just as Surroundings adds it twice.
std::vector<EntityName> FacesBeside(const Topology& body, std::uint32_t edge) {
  std::vector<EntityName> faces;
  for (const Coedge& coedge : body.Coedges()) {
    if (coedge.edge == edge && coedge.loop != kNoIndex)
      faces.push_back(body.Faces()[body.Links()->FaceOf(coedge)].name);
  }
  return faces;
}

std::vector<EntityName> FacesRound(const Topology& body, std::uint32_t vertex) {
  std::vector<EntityName> faces;
  const TopologyLinks& links = *body.Links();
  for (const Coedge& coedge : body.Coedges()) {
    // Only coedges that start here count, so a face is listed once for each of its corners at the
    // vertex. The sum of this list is what Surroundings has for the vertex of a face.
    if (coedge.loop != kNoIndex && links.StartOf(coedge) == vertex) {
      faces.push_back(body.Faces()[links.FaceOf(coedge)].name);
    }
  }
  return faces;
}

EntityName NameOfVertex(std::uint64_t faces) { return Mix(faces, kStart); }
EntityName NameOfLoop(EntityName face, std::uint64_t edges) { return Mix(face, edges, kLoop); }

std::vector<EntityName> Neighbours(const TopologyLinks& links, const Face& face) {
  std::vector<EntityName> names;
  for (std::uint32_t l = face.loops.first; l < face.loops.End(); ++l) {
    const IndexRange coedges = links.loops[l].coedges;
    for (std::uint32_t c = coedges.first; c < coedges.End(); ++c) {
      const std::uint32_t partner = links.coedges[c].partner;
      // Free edges have no partner and add nothing. Along a seam the face counts as its own
      // neighbour.
      if (partner != kNoIndex) names.push_back(links.faces[links.FaceOf(links.coedges[partner])].name);
    }
  }
  std::ranges::sort(names);
  names.erase(std::ranges::unique(names).begin(), names.end());
  return names;
}

std::uint64_t NameOfRing(std::vector<EntityName> faces) {
  // Chained mixing depends on the order, so the names are sorted first and the same faces give the
  // same number however they are listed. No faces give 0.
  std::ranges::sort(faces);
  std::uint64_t sum = 0;
  for (const EntityName name : faces) sum = Mix(sum, name);
  if (NameLog* log = NameLog::Listening()) log->AddRing(sum, std::move(faces));
  return sum;
}

// The names of the edges must have been derived from the present names of the faces. Once faces
// are renamed without deriving again, the shared names no longer fit and the numbers can't be
// read.
std::vector<std::uint32_t> NumbersOf(const TopologyLinks& links) {
  const Surroundings around(links);
  std::vector<std::uint32_t> numbers(links.edges.size(), kNoIndex);
  std::unordered_map<EntityName, std::vector<std::uint32_t>> others;  // by name
  for (std::uint32_t i = 0; i < numbers.size(); ++i) {
    if (!around.edges[i]) continue;
    if (links.edges[i].name == around.edges[i]) {
      numbers[i] = 0;
    } else {
      others[around.edges[i]].push_back(i);
    }
  }
  for (auto& [name, edges] : others) {
    std::unordered_map<EntityName, std::uint32_t> byName;
    for (const std::uint32_t edge : edges) byName.emplace(links.edges[edge].name, edge);
    constexpr std::uint32_t kMost = 1 << 20;
    // A mixed name can't be taken apart, so numbers are tried in turn until each edge of this name
    // is found. Those not found below the limit keep kNoIndex, and NumberEdges gives them a new
    // number.
    for (std::uint32_t number = 1; !byName.empty() && number < kMost; ++number) {
      const auto found = byName.find(Mix(name, number));
      if (found == byName.end()) continue;
      numbers[found->second] = number;
      byName.erase(found);
    }
  }
  return numbers;
}

void DeriveNames(TopologyLinks& links) { DeriveNames(links, {}); }

// Faces and the edges of wires must have their names before. The order of the steps is fixed, as
// each uses the one before: loops take the final names of edges, coedges those of loops, lumps
// those of shells. Surroundings is taken at the start, before any name changes.
void DeriveNames(TopologyLinks& links, const EdgeNumbers& numbers) {
  if (NameLog* log = NameLog::Listening()) log->AddSums(links);
  const Surroundings around(links);
  for (std::size_t i = 0; i < links.vertices.size(); ++i) links.vertices[i].name = NameOfVertex(around.vertices[i]);
  NumberEdges(links.edges, around.edges, numbers);
  MakeDistinct(links.vertices);
  // NumberEdges passes by the edges of wires, so two of them with one name are told apart here.
  MakeDistinct(links.edges);
  for (Loop& loop : links.loops) {
    std::uint64_t edges = 0;
    for (std::uint32_t c = loop.coedges.first; c < loop.coedges.End(); ++c) {
      edges += links.edges[links.coedges[c].edge].name;
    }
    loop.name = NameOfLoop(links.faces[loop.face].name, edges);
  }
  for (Coedge& coedge : links.coedges) {
    const EntityName loop = coedge.loop == kNoIndex ? 0 : links.loops[coedge.loop].name;
    // At a seam both coedges have the same loop and edge; only their direction makes the names
    // differ.
    coedge.name = Mix(loop, links.edges[coedge.edge].name, coedge.reversed ? kEnd : kStart);
  }
  for (Shell& shell : links.shells) {
    shell.name = Mix(shell.faces.count ? links.faces[shell.faces.first].name : 0, kShell);
  }
  for (Lump& lump : links.lumps) lump.name = Mix(lump.shells.count ? links.shells[lump.shells.first].name : 0, kLump);
  for (Wire& wire : links.wires) wire.name = Mix(links.edges[links.coedges[wire.coedges.first].edge].name, kWire);
}

static HWxResult Relink(const Topology& body, const TopoDS_Shape& shape, std::vector<TopoDS_Face> parts,
                        TopologyPtr& made) {
  auto links = std::make_shared<TopologyLinks>();
  auto kernel = std::make_shared<KernelBody>();
  LinkShape(shape, *links, *kernel);
  const TopologyLinks& before = *body.Links();
  // Names, numbers and `beyond` are carried over by index, so the new shape must list the same
  // entities in the same order. Only the counts are compared here; if they differ the call fails
  // and `made` is left alone.
  if (links->faces.size() != before.faces.size() || links->edges.size() != before.edges.size() ||
      links->vertices.size() != before.vertices.size()) {
    return Fail(E_InvalidResult, 160);
  }
  for (std::size_t i = 0; i < before.faces.size(); ++i) links->faces[i].name = before.faces[i].name;
  // This matters for edges of wires; DeriveNames replaces the names of the others.
  for (std::size_t i = 0; i < before.edges.size(); ++i) links->edges[i].name = before.edges[i].name;
  links->origins = before.origins;
  links->joined = before.joined;
  kernel->parts = std::move(parts);
  kernel->beyond = body.Kernel().beyond;
  DeriveNames(*links, {NumbersOf(before), {}});
  for (const TopoDS_Face& face : kernel->faces) Settle(face);
  made = std::make_shared<const Topology>(std::move(links), std::move(kernel), body.SharedMarks());
  return {};
}

HWxResult Reshaped(const Topology& body, const std::function<TopoDS_Shape(const TopoDS_Shape&)>& reshape,
                   TopologyPtr& reshaped) {
  std::vector<TopoDS_Face> parts;
  // The outlines of parts are shapes of their own, so each goes through the same change as the
  // body to stay in its place.
  for (const TopoDS_Face& part : body.Kernel().parts) parts.push_back(TopoDS::Face(reshape(part)));
  return Relink(body, reshape(body.Kernel().shape), std::move(parts), reshaped);
}

HWxResult WritableCopy(const Topology& body, TopologyPtr& copy, bool changesGeometry) {
  // The last argument leaves the mesh out. Without `changesGeometry` the copy has its own faces
  // and edges but shares their surfaces and curves with the source.
  const TopoDS_Shape shape = BRepBuilderAPI_Copy(body.Kernel().shape, changesGeometry, false).Shape();
  return Relink(body, shape, body.Kernel().parts, copy);
}

static TopologyPtr WithEachName(const Topology& body, const std::function<EntityName(EntityName)>& nameNow) {
  auto links = std::make_shared<TopologyLinks>(*body.Links());
  for (Face& face : links->faces) face.name = nameNow(face.name);
  for (Edge& edge : links->edges) edge.name = nameNow(edge.name);
  // Both ends of each link are renamed, so the ancestry as a whole goes over to the new names.
  for (Origins* all : {&links->origins, &links->joined}) {
    for (auto& [face, whole] : *all) {
      face = nameNow(face);
      whole = nameNow(whole);
    }
  }
  Prune(links->origins, *links);  // a piece may have the name of the whole now
  // The numbers are read from the source body: in `links` the faces have new names by now, while
  // the edges still have those made from the old ones.
  DeriveNames(*links, {NumbersOf(*body.Links()), {}});
  return std::make_shared<const Topology>(std::move(links), body.SharedKernel(), body.SharedMarks());
}

TopologyPtr Renamed(const Topology& body, FeatureName feature) {
  // Mixing can't be undone, so NameBefore finds the way back by trying the old names.
  return WithEachName(body, [feature](EntityName name) { return Mix(feature, name); });
}

TopologyPtr Renamed(const Topology& body, const NewNames& names) {
  return WithEachName(body, [&names](EntityName name) {
    const auto found = names.find(name);
    return found == names.end() ? name : found->second;
  });
}

TopologyPtr WithNames(const Topology& body, const NewNames& names) {
  auto links = std::make_shared<TopologyLinks>(*body.Links());
  const auto nameNow = [&](EntityName name) {
    const auto found = names.find(name);
    return found != names.end() ? found->second : name;
  };
  for (Face& face : links->faces) face.name = nameNow(face.name);
  // Walks the links of the source while it adds to those of the copy. The old links stay, and a
  // renamed piece gets one for its new name. If P comes from Q and Q from T, and P is now called
  // T, a link from T to Q would close a ring, so none is added.
  for (const auto& [piece, origin] : body.Links()->origins) {
    if (!names.contains(piece) || nameNow(piece) == nameNow(origin)) continue;
    const bool isAncestor = body.ComesFrom(origin, nameNow(piece));  // it has origins of its own
    if (!isAncestor) links->origins.emplace_back(nameNow(piece), nameNow(origin));
  }
  for (auto& [part, whole] : links->joined) {
    part = nameNow(part);
    whole = nameNow(whole);
  }
  Prune(links->origins, *links);
  DeriveNames(*links, {NumbersOf(*body.Links()), {}});
  return std::make_shared<const Topology>(std::move(links), body.SharedKernel(), body.SharedMarks());
}

TopologyPtr WithPieces(const Topology& body, const NewNames& names) {
  auto links = std::make_shared<TopologyLinks>(*body.Links());
  for (Face& face : links->faces) {
    const auto found = names.find(face.name);
    if (found == names.end()) continue;
    // The old name becomes the origin of the new one, so a search for the old name still leads to
    // this face.
    links->origins.emplace_back(found->second, face.name);
    face.name = found->second;
  }
  Prune(links->origins, *links);
  DeriveNames(*links, {NumbersOf(*body.Links()), {}});
  return std::make_shared<const Topology>(std::move(links), body.SharedKernel(), body.SharedMarks());
}

TopologyPtr WithOrigins(const Topology& body, const Origins& origins) {
  auto links = std::make_shared<TopologyLinks>(*body.Links());
  links->origins.insert(links->origins.end(), origins.begin(), origins.end());
  // Prune drops those of the new origins to which nothing in the body leads. Names need not be
  // derived again, as origins do not enter into them.
  Prune(links->origins, *links);
  return std::make_shared<const Topology>(std::move(links), body.SharedKernel(), body.SharedMarks());
}

TopologyPtr WithOwnParts(const Topology& body) {
  auto links = std::make_shared<TopologyLinks>(*body.Links());
  auto kernel = std::make_shared<KernelBody>(body.Kernel());
  links->joined.clear();
  kernel->parts.clear();
  for (std::size_t i = 0; i < body.Links()->joined.size(); ++i) {
    // `joined` and `parts` are parallel, so an entry goes into both lists or into neither.
    const TopoDS_Face& outline = body.Kernel().parts[i];
    const auto reaches = [&](const TopoDS_Face& face) { return MayOverlap(face, outline); };
    if (std::ranges::none_of(kernel->faces, reaches)) continue;
    links->joined.push_back(body.Links()->joined[i]);
    kernel->parts.push_back(outline);
  }
  return std::make_shared<const Topology>(std::move(links), std::move(kernel), body.SharedMarks());
}

NewNames LastPieces(const Topology& body) {
  std::unordered_map<EntityName, std::uint32_t> pieces;
  for (const Face& face : body.Faces()) {
    // Counts for each name the faces that have it or come from it. Let T be split into P and Q,
    // then P into P1 and P2, and let P2 be cut away: P has 1 and T has 2. P1 therefore becomes P
    // again, but not T.
    for (EntityName name = face.name; name; name = body.Origin(name)) ++pieces[name];
  }
  NewNames names;
  for (const Face& face : body.Faces()) {
    for (EntityName whole = body.Origin(face.name); whole && pieces[whole] == 1; whole = body.Origin(whole)) {
      // Overwritten at each step up, so the highest origin that has this face alone remains.
      names[face.name] = whole;
    }
  }
  return names;
}

EntityName NameBefore(const Topology& body, FeatureName feature, EntityName face) {
  for (const Face& one : body.Faces()) {
    for (EntityName name = one.name; name; name = body.Origin(name)) {
      // Each name the face may have had is mixed with the feature and compared. Faces and their
      // origins are tried before parts.
      if (Mix(feature, name) == face) return name;
    }
  }
  for (const auto& [joined, whole] : body.Links()->joined) {
    if (Mix(feature, joined) == face) return joined;
  }
  return 0;
}

std::vector<NewNames> DistinctNames(FeatureName feature, const Topology& blank, std::span<const TopologyPtr> tools) {
  std::vector<NewNames> distinct;
  std::unordered_set<EntityName> taken;
  for (const Face& face : blank.Faces()) taken.insert(face.name);
  std::uint64_t copies = 0;
  for (const TopologyPtr& tool : tools) {
    NewNames& names = distinct.emplace_back();
    const auto nameNow = [&](EntityName name) {
      const auto found = names.find(name);
      return found != names.end() ? found->second : name;
    };
    const auto isTaken = [&](const Face& face) { return taken.contains(nameNow(face.name)); };
    // Repeats in case a fresh name is taken as well. The count runs on over all tools: if the
    // blank has no F, three equal tools with a face F get F, Mix(Mix(feature, 1), F) and
    // Mix(Mix(feature, 2), F).
    while (std::ranges::any_of(tool->Faces(), isTaken)) {
      const FeatureName copy = Mix(feature, ++copies);
      // Gathered apart, so that nameNow still answers with the names of the round before. An
      // origin that two faces share would otherwise be mixed twice.
      NewNames others = names;
      for (const Face& face : tool->Faces()) {
        if (!isTaken(face)) continue;
        // The origins of a face are renamed with it, so that its pieces lead to the whole of their
        // own copy and not to that of another tool.
        for (EntityName name = face.name; name; name = tool->Origin(name)) others[name] = Mix(copy, nameNow(name));
      }
      names = std::move(others);
    }
    for (const Face& face : tool->Faces()) taken.insert(nameNow(face.name));
  }
  return distinct;
}

std::vector<TopologyPtr> WithDistinctNames(FeatureName feature, const Topology& blank,
                                           std::span<const TopologyPtr> tools) {
  std::vector<TopologyPtr> distinct(tools.begin(), tools.end());
  const std::vector<NewNames> names = DistinctNames(feature, blank, tools);
  for (std::size_t i = 0; i < distinct.size(); ++i) {
    // A tool without a clash is handed back as the same object.
    if (!names[i].empty()) distinct[i] = WithNames(*distinct[i], names[i]);
  }
  return distinct;
}

TopologyPtr WithNumbers(const Topology& body, std::vector<std::uint32_t> numbers) {
  auto links = std::make_shared<TopologyLinks>(*body.Links());
  DeriveNames(*links, {std::move(numbers), {}});
  return std::make_shared<const Topology>(std::move(links), body.SharedKernel(), body.SharedMarks());
}

std::vector<std::uint32_t> find_pieces(const Topology& body, EntityKind kind, EntityName name) {
  std::vector<std::uint32_t> pieces;
  // Goes from the narrowest meaning to the widest and stops at the first that yields something:
  // the entity that has this name itself, faces that stem from it, whatever Find gives, and for
  // edges EdgesBetween.
  if (const std::uint32_t whole = FindOwn(body, kind, name); whole != kNoIndex) return {whole};
  // Without origins and parts no face can stem from another one, which spares the walk over all of
  // them.
  const bool mayBeParted = kind == EntityKind::Face && !(body.Links()->origins.empty() && body.Links()->joined.empty());
  for (std::uint32_t i = 0; mayBeParted && i < body.Faces().size(); ++i) {
    if (IsFrom(body, i, name)) pieces.push_back(i);
  }
  if (!pieces.empty()) return pieces;
  if (const std::uint32_t place = body.Find(kind, name); place != kNoIndex) return {place};
  return kind == EntityKind::Edge && name ? EdgesBetween(body, name) : pieces;
}

void Naming::Keep(const TopoDS_Shape& shape, EntityName name) { names_.Add(shape, name); }

void Naming::KeepNameOf(const TopoDS_Shape& face, const TopoDS_Shape& now) {
  // If the face has no name, `now` gets none here either.
  if (const EntityName* name = names_.Seek(face)) Keep(now, EntityName(*name));
}

void Naming::Copied(const Topology& source, std::uint32_t edge, std::uint32_t face, const TopoDS_Shape& made) {
  // Notes what lies on the other side of an edge that was copied with only one of its faces: the
  // other faces around it, under the names of their wholes. What the source itself has noted
  // beyond this edge is passed on.
  std::vector<std::uint32_t> others = FacesAround(source, EntityKind::Edge, edge);
  std::erase(others, face);
  for (const EntityName other : WholesOf(source, others)) beyond_.emplace_back(made, other);
  for (const auto& [copied, other] : source.Kernel().beyond) {
    if (copied == edge) beyond_.emplace_back(made, other);
  }
}

void Naming::LeftOut(const FarParts& far, std::function<TopTools_ListOfShape(const TopoDS_Shape& face)> images) {
  // Only the address is kept, so `far` has to live as long as it is used through this object.
  far_ = &far;
  images_ = std::move(images);
}

void Naming::Derive(const TopoDS_Shape& made, EntityName from, EntityKind kind) {
  // The kind is mixed in, so that a face and an edge made from the same name differ. NameOfMade
  // has to follow the same formula for faces, since origins are built with it.
  Keep(made, Mix(feature_, from, static_cast<std::uint64_t>(kind)));
}

void Naming::DeriveFrom(const Topology& source, EntityKind kind, EntityName from, const TopoDS_Shape& made,
                        std::uint64_t role) {
  const auto nameAfter = [&](EntityName name) {
    // Role 0 is left out, which gives the same name as Derive.
    return Mix(feature_, role ? Mix(name, role) : name, static_cast<std::uint64_t>(kind));
  };
  // An edge may be asked for by a name other than its own, so its own is looked up first.
  const EntityName own = kind == EntityKind::Edge ? source.Name(kind, source.Find(kind, from)) : from;
  Keep(made, nameAfter(own));
  const std::vector<EntityName> known = KnownFaces(source, kind, from);
  const EntityName origin = known.empty()              ? source.Origin(own)  // the edge of a wire
                            : kind == EntityKind::Face ? known.front()
                                                       : NameBetween(known);
  // What is made of a piece comes from what would be made of its whole in the same role. So the
  // things made of two pieces of one whole lead to one common origin.
  if (origin && origin != own) origins_.emplace_back(nameAfter(own), nameAfter(origin));
}

EntityName Naming::NameOfMade(EntityName face) const {
  return Mix(feature_, face, static_cast<std::uint64_t>(EntityKind::Face));
}

void Naming::NameFaces(TopologyLinks& links, const KernelBody& kernel) const {
  std::unordered_map<EntityName, std::uint32_t> uses;
  std::uint64_t unnamed = 0;
  for (std::size_t i = 0; i < links.faces.size(); ++i) {
    const EntityName* name = names_.Seek(kernel.faces[i]);
    // Counted in the order of the faces in the result, so such a name lasts only as long as that
    // order.
    links.faces[i].name = name ? *name : Mix(feature_, kUnnamedFace, ++unnamed);
    ++uses[links.faces[i].name];
  }
  links.origins = origins_;
  for (const Topology* source : sources_) {
    for (const auto& [piece, whole] : source->Links()->origins) {
      links.origins.emplace_back(piece, whole);
      // What is made of a piece is one of what is made of the whole, unless a part of that was picked.
      const bool isKnown =
          std::ranges::find(origins_, NameOfMade(piece), &Origins::value_type::first) != origins_.end();
      if (!isKnown) links.origins.emplace_back(NameOfMade(piece), NameOfMade(whole));
    }
  }
  // Fewer names than faces means that some faces share one, as pieces of a split face do.
  if (uses.size() < links.faces.size()) {
    std::vector<std::pair<std::size_t, EntityName>> pieces;
    for (std::size_t i = 0; i < links.faces.size(); ++i) {
      // All rings are worked out before any face is renamed, because a new name would change the
      // rings of the faces beside it.
      if (uses[links.faces[i].name] > 1) pieces.emplace_back(i, NameOfRing(Neighbours(links, links.faces[i])));
    }
    std::vector<EntityName> whole;
    for (auto [face, neighbours] : pieces) {
      whole.push_back(links.faces[face].name);
      links.faces[face].name = Mix(whole.back(), neighbours);
    }
    // Pieces with the same neighbours still have equal names here. Their origins are added only
    // afterwards, when the names are final.
    MakeDistinct(links.faces);
    for (std::size_t i = 0; i < pieces.size(); ++i) {
      links.origins.emplace_back(links.faces[pieces[i].first].name, whole[i]);
    }
  }
}

// The faces that have what was a part of this one: itself as long as there is any of it, and those that took in it or
// pieces of it.
std::vector<EntityName> Naming::WholesNow(EntityName face) const {
  std::vector<EntityName> wholes{face};
  for (const Part& part : parts_) {
    if (IsPieceOf(part.face, face) && std::ranges::find(wholes, part.whole) == wholes.end()) {
      wholes.push_back(part.whole);
    }
  }
  return wholes;
}

bool Naming::IsPieceOf(EntityName face, EntityName ancestor) const {
  return std::ranges::any_of(sources_, [&](const Topology* source) { return source->ComesFrom(face, ancestor); });
}

// What is left of the outline of a part since others were put flush into cut-outs of its face
std::vector<TopoDS_Face> Naming::LeftOf(const TopoDS_Face& outline, EntityName face,
                                        const std::vector<EntityName>& wholes) const {
  TopTools_ListOfShape others;
  for (const Part& part : parts_) {
    // Only a part of an unrelated face that is now in one of the same wholes can have filled a
    // cut-out of this one. Comparing boxes first spares needless cuts.
    const bool isOther = !IsPieceOf(part.face, face) && !IsPieceOf(face, part.face);
    const bool isBeside = std::ranges::find(wholes, part.whole) != wholes.end();
    if (isOther && isBeside && MayOverlap(part.outline, outline)) others.Append(part.outline);
  }
  std::vector<TopoDS_Face> left{outline};
  // When the kernel reports that the cut failed, CutOff has not touched `left`, so the full
  // outline stands and the result can be ignored.
  if (!others.IsEmpty()) (void)Attempt([&] { return CutOff(outline, others, left); });
  return left;
}

// Parts of the sources stay, whatever has become of the faces that have them: a face may be part of another one now,
// and what was made of it has its parts, too.
void Naming::NameParts(TopologyLinks& links, KernelBody& kernel) const {
  const auto hasNone = [](const Topology* source) { return source->Links()->joined.empty(); };
  const bool areNone = parts_.empty() && std::ranges::all_of(sources_, hasNone);
  // Set aside because the Prune below runs before any part is listed, and so drops origins to
  // which only parts lead. They are restored at the end, when the parts are known.
  const Origins origins = areNone ? Origins() : links.origins;
  if (!links.origins.empty()) Prune(links.origins, links);
  if (areNone) return;
  std::unordered_set<EntityName> present, parted;
  for (const Face& face : links.faces) present.insert(face.name);
  for (const auto& [piece, origin] : links.origins) present.insert(origin);
  const auto add = [&](EntityName part, EntityName whole, const TopoDS_Face& outline) {
    // A part is listed only if its whole is a face of the result or an origin of one.
    if (!present.contains(whole)) return;
    links.joined.emplace_back(part, whole);
    kernel.parts.push_back(outline);
  };
  for (const Topology* source : sources_) {
    for (std::size_t i = 0; i < source->Links()->joined.size(); ++i) {
      const auto [part, before] = source->Links()->joined[i];
      const std::vector<EntityName> wholes = WholesNow(before);
      for (const TopoDS_Face& outline : LeftOf(source->Kernel().parts[i], before, wholes)) {
        for (const EntityName whole : wholes) add(part, whole, outline);
        // What this step has made of the face gets the same parts under their made names; if there
        // is no such face, `add` drops them.
        add(NameOfMade(part), NameOfMade(before), outline);
      }
      parted.insert(before);
    }
  }
  for (const Part& part : parts_) {
    const auto isFrom = [&](EntityName whole) { return IsPieceOf(part.face, whole); };
    // If the face had parts in its source, these were listed above under each of its wholes.
    // Adding the face itself as one more part would cover the same area twice.
    if (std::ranges::none_of(parted, isFrom)) add(part.part, part.whole, part.outline);
  }
  if (links.joined.empty()) return;
  links.origins = origins;  // parts may be pieces, too
  Prune(links.origins, links);
}

void Naming::NameWireEdges(TopologyLinks& links, const KernelBody& kernel) const {
  std::uint64_t unnamed = 0;
  for (const Wire& wire : links.wires) {
    for (std::uint32_t c = wire.coedges.first; c < wire.coedges.End(); ++c) {
      const std::uint32_t edge = links.coedges[c].edge;
      // An edge that comes up twice is named the first time. One that bounds a face is skipped,
      // since DeriveNames names it after its faces.
      if (links.edges[edge].name || links.coedges[links.edges[edge].coedge].loop != kNoIndex) continue;
      const EntityName* name = kernel.edges[edge].IsNull() ? nullptr : names_.Seek(kernel.edges[edge]);
      links.edges[edge].name = name ? *name : Mix(feature_, kUnnamedEdge, ++unnamed);
    }
  }
}

void Naming::NameBeyond(const TopologyLinks& links, KernelBody& kernel) const {
  std::vector<std::pair<Stretch, EntityName>> known;
  for (const Topology* source : sources_) {
    for (const auto& [edge, face] : source->Kernel().beyond) known.emplace_back(source->Kernel().edges[edge], face);
  }
  if (known.empty() && beyond_.empty()) return;
  for (std::uint32_t i = 0; i < links.edges.size(); ++i) {
    const Coedge& coedge = links.coedges[links.edges[i].coedge];
    // Only a free edge of a face has nothing on its other side within the body; wires and edges
    // between two faces are passed over.
    if (coedge.loop == kNoIndex || coedge.partner != kNoIndex) continue;
    for (const auto& [edge, face] : beyond_) {
      // IsSame ignores the orientation, so the edge is found even if the result uses it reversed.
      if (edge.IsSame(kernel.edges[i])) kernel.beyond.emplace_back(i, face);
    }
    const Stretch stretch(kernel.edges[i]);
    for (const auto& [before, face] : known) {
      // Edges of the sources are known by a common stretch of their curve, so each piece of a cut
      // edge takes over what lay beyond the whole one.
      if (before.CommonWith(stretch) > 0) kernel.beyond.emplace_back(i, face);
    }
  }
  std::ranges::sort(kernel.beyond);
  // An edge may be found in both ways, or in several sources, so equal entries are dropped.
  kernel.beyond.erase(std::ranges::unique(kernel.beyond).begin(), kernel.beyond.end());
}

std::shared_ptr<const Marks> Naming::CarryMarks(const Topology& result) const {
  // Every face stands under the names of all the faces it was once part of.
  Origins pieces;
  if (!result.Links()->origins.empty()) {
    for (std::uint32_t i = 0; i < result.Faces().size(); ++i) {
      for (EntityName name = result.Origin(result.Faces()[i].name); name; name = result.Origin(name))
        pieces.emplace_back(name, i);
    }
    // Sorted so that all pieces of one name stand together for the search below. The second member
    // is the index of a face here, not a name.
    std::ranges::sort(pieces);
  }
  std::vector<MarkRecord> marks;
  for (const Topology* source : sources_) {
    for (const MarkRecord& record : source->GetMarks().Records()) {
      // The marks of a body as a whole are taken only from the first source.
      if (record.kind == EntityKind::Body && source != sources_.front()) continue;
      const auto carry = [&](std::uint32_t index) {
        marks.push_back(record);
        marks.back().index = index;
      };
      const EntityName name = source->Name(record.kind, record.index);
      const std::uint32_t same = FindOwn(result, record.kind, name);
      // If an entity still has the name, it alone gets the mark. Otherwise each piece of a face
      // gets a copy, and marks on other kinds are dropped.
      if (same != kNoIndex) {
        carry(same);
      } else if (record.kind == EntityKind::Face) {
        for (auto piece = std::ranges::lower_bound(pieces, name, {}, &Origins::value_type::first);
             piece != pieces.end() && piece->first == name; ++piece) {
          carry(static_cast<std::uint32_t>(piece->second));
        }
      }
    }
  }
  return marks.empty() ? nullptr : std::make_shared<const Marks>(std::move(marks));
}

HWxResult Naming::Publish(const TopoDS_Shape& result, TopologyPtr& body) const {
  auto links = std::make_shared<TopologyLinks>();
  auto kernel = std::make_shared<KernelBody>();
  const auto isSolid = [](const Topology* source) { return source->IsSolid(); };
  const TopoDS_Shape upright = Upright(result);
  LinkShape(std::ranges::any_of(sources_, isSolid) ? upright : Outward(upright), *links, *kernel);
  // An empty result is an error unless the step has been told that nothing may be left.
  if (links->faces.empty() && links->wires.empty() && !mayLeaveNothing_) return Fail(E_InvalidResult, 220);
  HWX_TRY(Check(*links, *kernel));
  NameFaces(*links, *kernel);
  NameWireEdges(*links, *kernel);
  // Needs the names and origins that NameFaces has set. The edges of wires are named before as
  // well, since Prune climbs from them, too.
  NameParts(*links, *kernel);
  NameBeyond(*links, *kernel);
  DeriveNames(*links, OldNumbers(sources_).For(*links, *kernel));
  auto topology = std::make_shared<const Topology>(std::move(links), kernel, nullptr);
  // Marks are carried over by name, so this needs a finished body. If there are marks, a second
  // one is made with them around the same kernel, which is why `kernel` is not moved above.
  auto marks = CarryMarks(*topology);
  body = marks ? std::make_shared<const Topology>(*topology, kernel, std::move(marks)) : std::move(topology);
  return {};
}

}  // namespace zox
