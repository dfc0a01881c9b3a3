/*
 * Remembers, for entity names noted lately, the body each was named in and whether it is foreign.
 * NoteBody writes to the later of two maps, and both lookups go through Find, which gives an empty
 * note for a name it does not know.
 */
#include "zo/EntityNames.h"

#include <array>
#include <functional>
#include <unordered_map>
#include <utility>

#include "zo/GeomId.h"

namespace {
constexpr std::size_t kMost = 1 << 14;  // more than are picked for one request

struct Hash {
  std::size_t operator()(const _GeomId& id) const {
    std::size_t hash = id.Id() + id.kind;
    for (const double value : {id.point.x, id.point.y, id.point.z}) hash = hash * 31 + std::hash<double>()(value);
    return hash;
  }
};
// Ids are looked up as they were given out, bit by bit.
struct IsSame {
  bool operator()(const _GeomId& a, const _GeomId& b) const {
    return a.Id() == b.Id() && a.kind == b.kind && a.point.x == b.point.x && a.point.y == b.point.y &&
           a.point.z == b.point.z;
  }
};
struct Note {
  UloRef<UloKernelEntityWrapper> body;
  bool isForeign = false;
};
using Notes = std::unordered_map<_GeomId, Note, Hash, IsSame>;

// When the later half is full, the earlier one goes.
std::array<Notes, 2>& Halves() {
  static auto* halves = new std::array<Notes, 2>;
  return *halves;
}

Note Find(const _GeomId& id) {
  // The later half comes first, so a newer note wins over an old one for the same id.
  for (const Notes& notes : Halves()) {
    if (const auto found = notes.find(id); found != notes.end()) return found->second;
  }
  return {};
}
}  // namespace

bool zox::HasPoint(const _GeomId& id) { return id.point.x != kNowhere; }

void zox::NoteBody(const _GeomId& id, const UloRef<UloKernelEntityWrapper>& body, bool isForeign) {
  auto& [later, earlier] = Halves();
  // Moves 16384 notes to the earlier half and drops what was there. So at least the last 16384
  // different names stay known, and never more than twice as many.
  if (later.size() >= kMost) earlier = std::exchange(later, {});
  later[id] = {body, isForeign};
}

UloRef<UloKernelEntityWrapper> zox::BodyNamedWith(const _GeomId& id) { return Find(id).body; }

bool zox::IsForeign(const _GeomId& id) { return Find(id).isForeign; }
