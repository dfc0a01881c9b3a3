/*
 * Keeps the inputs of mixed and summed names while somebody on the thread listens, so that a name
 * can be traced back to them. ListenToNames sets the thread's log, MixAloud and SumOfNames write
 * to it, and NameOfNode marks node ids for it. Without a log they only compute.
 */
#include "zo/body/NameLog.h"

#include <numeric>

#include "zo/body/Topology.h"

namespace zox {
namespace {

thread_local NameLog* log = nullptr;

// Marks the ids of nodes while somebody listens: neither a number nor an entity's name looks so.
constexpr std::uint64_t kNode = 0xFFFFFFFF00000000u;

// Mixed names must not depend on whether somebody listens: node 5 then comes as 0xFFFFFFFF00000005
// and is mixed as 5 again.
std::uint64_t Unmarked(std::uint64_t name) { return (name & kNode) == kNode ? name & ~kNode : name; }

template <class Map>
auto Find(const Map& map, std::uint64_t name) {
  const auto found = map.find(name);
  return found == map.end() ? nullptr : &found->second;
}

}  // namespace

// Counts the listeners of all threads, so it can be above zero while this thread has no log.
constinit std::atomic<int> nameLogs = 0;

EntityName MixAloud(std::uint64_t a, std::uint64_t b) {
  if (!log) return MixSilently(a, b);
  const EntityName name = MixSilently(Unmarked(a), Unmarked(b));
  log->AddMixed(name, a, b);
  return name;
}

std::uint64_t NameOfNode(std::uint32_t id) { return log ? kNode | id : id; }

std::uint64_t SumOfNames(const NameLog::Names& names) {
  if (log) log->AddSum(names);
  return std::accumulate(names.begin(), names.end(), std::uint64_t{0});
}

// Listeners may nest: each puts back the log it found, so they must end in reverse order, on their
// own thread.
ListenToNames::ListenToNames(NameLog& names) : before_(std::exchange(log, &names)) { ++nameLogs; }
ListenToNames::~ListenToNames() {
  log = before_;
  --nameLogs;
}
NameLog* NameLog::Listening() { return log; }

const std::pair<std::uint64_t, std::uint64_t>* NameLog::FindMixed(std::uint64_t name) const {
  return Find(mixed_, name);
}
const NameLog::Names* NameLog::FindSum(std::uint64_t name) const { return Find(sums_, name); }
const NameLog::Names* NameLog::FindRing(std::uint64_t name) const { return Find(rings_, name); }

std::optional<std::uint32_t> NameLog::NodeOf(std::uint64_t name) {
  if ((name & kNode) != kNode) return {};
  return static_cast<std::uint32_t>(name);
}

void NameLog::AddSum(Names names) {
  const std::uint64_t sum = std::accumulate(names.begin(), names.end(), std::uint64_t{0});
  // A single name is its own sum and needs no entry.
  if (names.size() > 1) sums_.try_emplace(sum, std::move(names));
}

void NameLog::AddSums(const TopologyLinks& links) {
  std::vector<Names> edges(links.edges.size()), vertices(links.vertices.size());
  for (const Coedge& coedge : links.coedges) {
    if (coedge.loop == kNoIndex) continue;
    const EntityName face = links.faces[links.FaceOf(coedge)].name;
    edges[coedge.edge].push_back(face);
    if (links.StartOf(coedge) != kNoIndex) vertices[links.StartOf(coedge)].push_back(face);
  }
  // Must run before the loop below, which moves the lists away. Faces found at both ends stay in
  // twice: {A, B, C} and {A, B, D} give six terms.
  for (const Edge& edge : links.edges) {
    if (edge.start == kNoIndex) continue;
    Names ends = vertices[edge.start];
    ends.insert(ends.end(), vertices[edge.end].begin(), vertices[edge.end].end());
    AddSum(std::move(ends));
  }
  for (std::vector<Names>* all : {&edges, &vertices}) {
    for (Names& faces : *all) AddSum(std::move(faces));
  }
}

}  // namespace zox
