/*
 * Keeps the marks of a body in one vector sorted by entity kind, index, mark and key, with at most
 * one record in each such place. The constructor establishes this order and Set preserves it,
 * which lets both Set and Find search by halves. A constant table says which kinds of entity may
 * carry a mark, and records that it does not allow are dropped or refused.
 */
#include "zo/body/Marks.h"

#include <algorithm>
#include <tuple>

namespace zox {
namespace {

constexpr unsigned Bit(EntityKind kind) { return 1u << static_cast<unsigned>(kind); }
constexpr unsigned kBody = Bit(EntityKind::Body), kFace = Bit(EntityKind::Face), kEdge = Bit(EntityKind::Edge),
                   kVertex = Bit(EntityKind::Vertex), kAny = ~Bit(EntityKind::None);

struct MarkFacts {
  Mark mark;
  unsigned kinds;
  bool copied;  // goes along when the body is copied
};

// Facts uses the number of a mark as an index, so the rows must stand in the order of the enum. A
// row with kinds 0 keeps its place but allows no entity.
constexpr MarkFacts kFacts[] = {
    {Mark::EntityQuality, kAny, true},
    {Mark::Render, kBody, true},
    {Mark::UvInconsistent, 0, false},  // keeps its number only: it is computed (get_uv_inconsistent_faces)
    {Mark::SingleSided, kFace, true},
    {Mark::NoMerge, kFace | kEdge, true},
    {Mark::Blend, kFace, true},
    {Mark::Chamfer, kFace, true},
    {Mark::HoleTag, kFace, true},
    {Mark::FlatPatternFront, kFace, true},
    {Mark::FlatPatternBack, kFace, true},
    {Mark::FlatPatternVisibility, kAny, true},
    {Mark::TandelShare, kBody, true},
    {Mark::Decal, kBody | kFace, true},
    {Mark::Analysis, kAny, false},
    {Mark::NamedInteger, kAny, true},
    {Mark::Name, kFace | kEdge | kVertex, true},
    {Mark::Colour, kBody | kFace, true},
};

// Null for a number beyond the table, which Allows turns into a refusal.
const MarkFacts* Facts(Mark mark) {
  const auto at = static_cast<std::size_t>(mark);
  return at < std::size(kFacts) ? &kFacts[at] : nullptr;
}

constexpr bool InOrder() {
  for (std::size_t i = 0; i < std::size(kFacts); ++i) {
    if (kFacts[i].mark != static_cast<Mark>(i)) return false;
  }
  return true;
}
// Checks the rows that are there; a mark added at the end of the enum without a row still compiles
// and is then refused by Allows.
static_assert(InOrder());

}  // namespace

Marks::Marks(std::vector<MarkRecord> records) : records_(std::move(records)) {
  std::erase_if(records_, [](const MarkRecord& record) { return !Allows(record.mark, record.kind); });
  // The sort must be stable, because unique keeps the first record of each run and that has to be
  // the first one given.
  std::ranges::stable_sort(records_, {}, &MarkRecord::Place);
  const auto repeated = std::ranges::unique(records_, {}, &MarkRecord::Place);
  records_.erase(repeated.begin(), repeated.end());
}

bool Marks::Allows(Mark mark, EntityKind kind) {
  const MarkFacts* facts = Facts(mark);
  return facts && facts->kinds & Bit(kind);
}

// The mark must have a row in the table.
bool Marks::IsCopiedWithBody(Mark mark) { return Facts(mark)->copied; }

const MarkValue* Marks::Find(EntityKind kind, std::uint32_t index, Mark mark, const std::wstring& key) const {
  const auto place = std::tie(kind, index, mark, key);
  const auto found = std::ranges::lower_bound(records_, place, {}, &MarkRecord::Place);
  return found != records_.end() && found->Place() == place ? &found->value : nullptr;
}

// The order starts with the entity, so the records of one mark are scattered and all have to be
// looked through.
bool Marks::Has(Mark mark) const { return std::ranges::find(records_, mark, &MarkRecord::mark) != records_.end(); }

bool Marks::Set(MarkRecord record) {
  if (!Allows(record.mark, record.kind)) return false;
  // Either the record in this place or the spot where a new one keeps the order.
  const auto found = std::ranges::lower_bound(records_, record.Place(), {}, &MarkRecord::Place);
  if (found != records_.end() && found->Place() == record.Place()) {
    found->value = std::move(record.value);
  } else {
    records_.insert(found, std::move(record));
  }
  return true;
}

bool Marks::Remove(EntityKind kind, std::uint32_t index, Mark mark, const std::wstring& key) {
  const auto place = std::tie(kind, index, mark, key);
  return std::erase_if(records_, [&](const MarkRecord& record) { return record.Place() == place; }) > 0;
}

bool Marks::RemoveAll(Mark mark) {
  return std::erase_if(records_, [&](const MarkRecord& record) { return record.mark == mark; }) > 0;
}

bool Marks::RemoveAll(Mark mark, const std::wstring& key) {
  return std::erase_if(records_, [&](const MarkRecord& r) { return r.mark == mark && r.key == key; }) > 0;
}

}  // namespace zox
