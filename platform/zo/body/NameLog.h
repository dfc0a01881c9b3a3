#pragma once

#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "zo/body/Entity.h"

namespace zox {

struct TopologyLinks;

// A log of what names are made from. They can't be read backwards: who wants to know how a feature came to its names
// computes it once more and listens.
class NameLog {
 public:
  using Names = std::vector<std::uint64_t>;

  // The two numbers that were mixed into a name; null when it was not made so. Either may stand for a node, see
  // NameOfNode.
  const std::pair<std::uint64_t, std::uint64_t>* FindMixed(std::uint64_t name) const;
  const Names* FindSum(std::uint64_t name) const;
  const Names* FindRing(std::uint64_t name) const;  // NameOfRing
  static std::optional<std::uint32_t> NodeOf(std::uint64_t name);

  void AddMixed(std::uint64_t name, std::uint64_t a, std::uint64_t b) { mixed_.try_emplace(name, a, b); }
  void AddSum(Names names);
  void AddSums(const TopologyLinks& links);  // the names of edges and vertices derive from these
  void AddRing(std::uint64_t ring, Names faces) { rings_.try_emplace(ring, std::move(faces)); }

  static NameLog* Listening();  // on this thread

 private:
  std::unordered_map<std::uint64_t, std::pair<std::uint64_t, std::uint64_t>> mixed_;
  std::unordered_map<std::uint64_t, Names> sums_, rings_;
};

// Has the log hear of all names that this thread gives as long as it lives.
class ListenToNames {
 public:
  explicit ListenToNames(NameLog& log);
  ListenToNames(const ListenToNames&) = delete;
  ListenToNames& operator=(const ListenToNames&) = delete;
  ~ListenToNames();

 private:
  NameLog* before_;
};

// The number by which a node gives its name to what it makes. In a copy of the feature it is another one, which a log
// has to tell from plain numbers.
std::uint64_t NameOfNode(std::uint32_t id);

std::uint64_t SumOfNames(const NameLog::Names& names);

}  // namespace zox
