/*
 * Answers questions about the entities of a body by name: where one stands in its list, which face
 * it was split from, and whether the body is solid. The links don't change, so the name index over
 * them is built on the first search that needs it, under once-flags, as several threads may ask at
 * the same time. Topologies made from one another share links and index, and differ in kernel
 * shapes or marks.
 */
#include "zo/body/Topology.h"

#include <algorithm>
#include <array>
#include <mutex>

#include "zo/body/Kernel.h"
#include "zo/body/Parts.h"

namespace zox {
namespace {

// Calls visit(kind, list) for every kind of entity with a list of its own.
template <class Visit>
void ForEachKind(const TopologyLinks& links, Visit visit) {
  visit(EntityKind::Lump, links.lumps);
  visit(EntityKind::Shell, links.shells);
  visit(EntityKind::Face, links.faces);
  visit(EntityKind::Loop, links.loops);
  visit(EntityKind::Coedge, links.coedges);
  visit(EntityKind::Edge, links.edges);
  visit(EntityKind::Vertex, links.vertices);
  visit(EntityKind::Wire, links.wires);
}

EntityName SecondOf(const std::vector<std::pair<EntityName, EntityName>>& sorted, EntityName first) {
  // The list must be sorted by first names. With {5, 2} and {7, 2}, 7 gives 2; 6 lands on the
  // entry of 7, whose name differs, and gives 0.
  const auto found = std::ranges::lower_bound(sorted, first, {}, &std::pair<EntityName, EntityName>::first);
  return found != sorted.end() && found->first == first ? found->second : 0;
}

// Puts one shared empty object in place of null, so that GetMarks can dereference without a test.
std::shared_ptr<const Marks> OrNone(std::shared_ptr<const Marks> marks) {
  static const auto none = std::make_shared<const Marks>();
  return marks ? std::move(marks) : none;
}

}  // namespace

// Finds entities by their names. Built when one is first looked for by its name alone.
struct Topology::NameIndex {
  using Entry = std::pair<EntityName, std::uint32_t>;

  std::once_flag built;
  std::array<std::vector<Entry>, kEntityKinds> byKind;  // sorted by id
  // The names of parts and of places beside them, built when one is looked for: edges may have many.
  std::array<std::once_flag, kEntityKinds> hasByPart;
  // Find searches these by halving, so NamesOfParts has to deliver them sorted by name.
  std::array<std::vector<Entry>, kEntityKinds> byPart;

  static std::uint32_t Find(const std::vector<Entry>& index, EntityName id) {
    const auto found = std::ranges::lower_bound(index, id, {}, &Entry::first);
    return found != index.end() && found->first == id ? found->second : kNoIndex;
  }
  void Build(const TopologyLinks& links) {
    ForEachKind(links, [this](EntityKind kind, const auto& list) {
      std::vector<Entry>& index = byKind[static_cast<std::size_t>(kind)];
      index.reserve(list.size());
      for (std::uint32_t i = 0; i < list.size(); ++i) index.emplace_back(list[i].name, i);
      // Pairs sort by name, then by place: if two entities had the same name, Find would give the
      // one that stands first.
      std::ranges::sort(index);
    });
  }
};

Topology::Topology(std::shared_ptr<const TopologyLinks> links, std::shared_ptr<const KernelBody> kernel,
                   std::shared_ptr<const Marks> marks)
    : links_(std::move(links)),
      kernel_(std::move(kernel)),
      marks_(OrNone(std::move(marks))),
      index_(std::make_shared<NameIndex>()) {}

// The index holds places in the lists of links, so it serves both topologies, whichever builds it.
// The new kernel body must keep its shapes in the order of these lists, as the same index is used
// for both.
Topology::Topology(const Topology& like, std::shared_ptr<const KernelBody> kernel, std::shared_ptr<const Marks> marks)
    : links_(like.links_), kernel_(std::move(kernel)), marks_(OrNone(std::move(marks))), index_(like.index_) {}

Topology::~Topology() = default;

EntityName Topology::Name(EntityKind kind, std::uint32_t index) const {
  EntityName name = 0;
  ForEachKind(*links_, [&](EntityKind of, const auto& list) {
    if (of == kind && index < list.size()) name = list[index].name;
  });
  return name;
}

std::uint32_t Topology::Find(EntityKind kind, EntityName name, std::uint32_t hint) const {
  if (kind == EntityKind::Body) return 0;
  if (name == 0 || kind == EntityKind::None) return kNoIndex;
  // A hint that is out of date costs nothing but this comparison, as the search below doesn't rely
  // on it.
  if (hint != kNoIndex && Name(kind, hint) == name) return hint;
  std::call_once(index_->built, [this] { index_->Build(*links_); });
  const auto at = static_cast<std::size_t>(kind);
  const std::uint32_t own = NameIndex::Find(index_->byKind[at], name);
  const bool mayBePart = kind == EntityKind::Face || kind == EntityKind::Loop || kind == EntityKind::Edge;
  // An entity's own name goes before that of a part. Parts have an index for each kind, so a
  // search for a face doesn't gather the names of edges.
  if (own != kNoIndex || links_->joined.empty() || !mayBePart) return own;
  std::call_once(index_->hasByPart[at], [&] { index_->byPart[at] = NamesOfParts(*this, kind); });
  return NameIndex::Find(index_->byPart[at], name);
}

EntityName Topology::Origin(EntityName piece) const { return SecondOf(links_->origins, piece); }

// Climbs from piece to origin until it meets the ancestor or runs out. If 9 was split from 7 and 7
// from 3, then 9 comes from 3, but 3 ends at 0 and doesn't come from 9.
bool Topology::ComesFrom(EntityName face, EntityName ancestor) const {
  while (face && face != ancestor) face = Origin(face);
  return face != 0;
}

// Without the first test a body with no lumps would pass, since all_of is true of an empty list.
bool Topology::IsSolid() const { return !Lumps().empty() && std::ranges::all_of(Lumps(), &Lump::closed); }

TopologyPtr Topology::WithMarks(Marks marks) const {
  return std::make_shared<const Topology>(*this, kernel_, std::make_shared<const Marks>(std::move(marks)));
}

}  // namespace zox
