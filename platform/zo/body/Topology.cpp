#include "zo/body/Topology.h"

#include <algorithm>
#include <array>
#include <mutex>

#include "zo/body/Kernel.h"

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

EntityId SecondOf(const std::vector<std::pair<EntityId, EntityId>>& sorted, EntityId first) {
  const auto found = std::ranges::lower_bound(sorted, first, {}, &std::pair<EntityId, EntityId>::first);
  return found != sorted.end() && found->first == first ? found->second : 0;
}

std::shared_ptr<const Marks> OrNone(std::shared_ptr<const Marks> marks) {
  static const auto none = std::make_shared<const Marks>();
  return marks ? std::move(marks) : none;
}

}  // namespace

// Built when an entity is first looked for by its id alone.
struct Topology::IdIndex {
  using Entry = std::pair<EntityId, std::uint32_t>;

  std::once_flag built;
  std::array<std::vector<Entry>, kEntityKinds> byKind;  // sorted by id

  void Build(const TopologyLinks& links) {
    ForEachKind(links, [this](EntityKind kind, const auto& list) {
      std::vector<Entry>& index = byKind[static_cast<std::size_t>(kind)];
      index.reserve(list.size());
      for (std::uint32_t i = 0; i < list.size(); ++i) index.emplace_back(list[i].id, i);
      std::ranges::sort(index);
    });
  }
};

Topology::Topology(std::shared_ptr<const TopologyLinks> links, std::shared_ptr<const KernelBody> kernel,
                   std::shared_ptr<const Marks> marks)
    : links_(std::move(links)),
      kernel_(std::move(kernel)),
      marks_(OrNone(std::move(marks))),
      index_(std::make_shared<IdIndex>()) {}

Topology::Topology(const Topology& like, std::shared_ptr<const KernelBody> kernel, std::shared_ptr<const Marks> marks)
    : links_(like.links_), kernel_(std::move(kernel)), marks_(OrNone(std::move(marks))), index_(like.index_) {}

Topology::~Topology() = default;

EntityId Topology::Id(EntityKind kind, std::uint32_t index) const {
  EntityId id = 0;
  ForEachKind(*links_, [&](EntityKind of, const auto& list) {
    if (of == kind && index < list.size()) id = list[index].id;
  });
  return id;
}

std::uint32_t Topology::Find(EntityKind kind, EntityId id, std::uint32_t hint) const {
  if (kind == EntityKind::Body) return 0;
  if (id == 0 || kind == EntityKind::None) return kNoIndex;
  if (hint != kNoIndex && Id(kind, hint) == id) return hint;
  std::call_once(index_->built, [this] { index_->Build(*links_); });
  const std::vector<IdIndex::Entry>& index = index_->byKind[static_cast<std::size_t>(kind)];
  const auto found = std::ranges::lower_bound(index, id, {}, &IdIndex::Entry::first);
  return found != index.end() && found->first == id ? found->second : kNoIndex;
}

EntityId Topology::Origin(EntityId piece) const { return SecondOf(links_->origins, piece); }

EntityId Topology::Joined(EntityId face) const {
  EntityId whole = 0;
  while (const EntityId next = SecondOf(links_->joined, whole ? whole : face)) whole = next;
  return whole;
}

std::uint32_t Topology::FindJoined(EntityId face) const {
  const EntityId whole = Joined(face);
  if (!whole) return kNoIndex;
  const auto piece = std::ranges::find_if(Faces(), [&](const Face& one) { return ComesFrom(one.id, whole); });
  return piece == Faces().end() ? kNoIndex : static_cast<std::uint32_t>(piece - Faces().begin());
}

bool Topology::ComesFrom(EntityId face, EntityId ancestor) const {
  while (face && face != ancestor) face = Origin(face);
  return face != 0;
}

bool Topology::IsSolid() const { return !Lumps().empty() && std::ranges::all_of(Lumps(), &Lump::closed); }

TopologyPtr Topology::WithMarks(Marks marks) const {
  return std::make_shared<const Topology>(*this, kernel_, std::make_shared<const Marks>(std::move(marks)));
}

}  // namespace zox
