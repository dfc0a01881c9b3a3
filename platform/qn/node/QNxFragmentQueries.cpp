/*
 * Answers questions about the graph of nodes: what a node is computed from, what is computed from
 * it, and in which order a group can be computed. The walking queries pass a direction, kUp or
 * kDown, to shared helpers, which reach neighbours through Way::ForEach, so that filters and stop
 * nodes are treated alike. Sorting goes its own way and counts plain inputs. Only
 * GetAllNodesSorted reads the nodes of this fragment; the other queries start from what the caller
 * hands in.
 */
#include <algorithm>
#include <queue>
#include <tuple>
#include <unordered_map>

#include "qn/browser/QNxBrowserUtil.h"
#include "qn/node/QNxAttributes.h"
#include "qn/node/QNxFragment.h"
#include "qn/node/QNxNode.h"

namespace {
using Nodes = QNxNodes;

// A direction of the connections: from users to inputs or back
struct Way {
  bool down;  // towards the users

  // The nodes below a stop node: they depend on it.
  Nodes BelowStopNode(const UloRef<QNxNode>& node) const {
    Nodes below;
    if (!down || !UloRef<QNxStopNode>(node)) return below;
    QNxBrowserUtil::GetTopLevelBrowserNodes(node->GetFragment(), below);
    // The list holds the top level of the browser; cutting it up to and including the stop node
    // leaves what follows. In a list A, Stop, B, C that leaves B and C.
    below.erase(below.begin(), std::find(below.begin(), below.end(), node) + 1);
    return below;
  }
  bool Passes(QNxFragment::Filter filter, const UloRef<QNxNode>& from, const UloRef<QNxNode>& to) const {
    // The filter gets the pair in the same order both ways, input first and user second, so one
    // filter serves kUp and kDown.
    return !filter || (down ? filter(from, to) : filter(to, from));
  }
  // Calls visit with each neighbour that the filter lets pass, until it answers true.
  template <class Visit>
  bool ForEach(const UloRef<QNxNode>& node, QNxFragment::Filter filter, Visit visit) const {
    if (!node) return false;
    // Null entries and filtered ones don't reach visit. A node that is both a user and below the
    // stop node can be visited twice, so visitors must bear repeats.
    const auto accept = [&](const UloRef<QNxNode>& next) { return next && Passes(filter, node, next) && visit(next); };
    // A reference into the node's own list, so visit must not connect or disconnect this node.
    const Nodes& connected = down ? node->Users() : node->Inputs();
    const Nodes below = BelowStopNode(node);
    return std::any_of(connected.begin(), connected.end(), accept) || std::any_of(below.begin(), below.end(), accept);
  }
};
constexpr Way kUp{false}, kDown{true};

template <class Accept>
UloRef<QNxNode> First(Way way, const UloRef<QNxNode>& node, QNxFragment::Filter filter, Accept accept) {
  UloRef<QNxNode> found;
  way.ForEach(node, filter, [&](const UloRef<QNxNode>& next) {
    // A found node ends the walk, so list order decides among several matches.
    if (accept(next)) found = next;
    return !found.IsNull();
  });
  return found;
}

void Neighbourhood(Way way, const UloRef<QNxNode>& node, QNxNodeOutput& out, QNxFragment::Filter filter) {
  way.ForEach(node, filter, [&](const UloRef<QNxNode>& next) {
    out.Add(next);
    return false;
  });
}

// Walks breadth first, with the growing set as its queue: the index runs on until no step adds a
// node. The starting nodes are in seen from the outset, so they are not put into out, even when
// one is reached from another.
void Reach(Way way, const QNxNodeInput& from, QNxNodeSet& out, QNxFragment::Filter filter) {
  QNxNodeSet seen;
  for (const UloRef<QNxNode>& node : from) seen.Add(node);
  for (size_t i = 0; i < seen.Count(); ++i) {
    // A copy, because seen.Add() can move the list that Nodes() refers to.
    const UloRef<QNxNode> node = seen.Nodes()[i];
    way.ForEach(node, filter, [&](const UloRef<QNxNode>& next) {
      // What counts is seen, not out: nodes that out held before are still walked through.
      if (seen.Add(next)) out.Add(next);
      return false;
    });
  }
}

// Goes breadth first, so a match with the fewest steps wins. Types must be equal; a derived one
// doesn't count. When nothing matches or from is null, found is left as it was.
bool Nearest(Way way, const UloRef<QNxNode>& from, const UloMetaType* type, UloRef<QNxNode>& found,
             QNxFragment::Filter filter) {
  QNxNodeSet seen{from};
  for (size_t i = 0; i < seen.Count(); ++i) {
    const UloRef<QNxNode> node = seen.Nodes()[i];
    if (way.ForEach(node, filter, [&](const UloRef<QNxNode>& next) {
          if (next.TypeOf() == type) found = next;
          seen.Add(next);
          return next.TypeOf() == type;
        })) {
      return true;
    }
  }
  return false;
}

// Sorts nodes, inputs first; of those that could both come next, the one that stands first in the order.
Nodes Sorted(const QNxNodeInput& given) {
  using Rank = std::tuple<uint32_t, bool, uint32_t, UloRef<QNxNode>>;
  // The smallest rank comes first. As false sorts before true, the attribute wins among equal
  // chrono ids: with chrono id 4 for both, node 9 with the attribute goes before node 7 without
  // it. The reference at the end carries the node itself.
  const auto rank = [](const UloRef<QNxNode>& node) {
    return Rank{node->GetChronoId(), !node->FindAttribute<QNxComputeFirstAttr>(), node->GetNodeId(), node};
  };
  std::unordered_map<UloRef<QNxNode>, size_t> missing;  // inputs that are still to come
  for (const UloRef<QNxNode>& node : given) {
    if (node) missing.emplace(node, 0);
  }
  for (auto& [node, count] : missing) {
    // Inputs outside the given nodes don't count, or their users would wait for ever.
    for (const UloRef<QNxNode>& input : node->Inputs()) count += missing.contains(input);
  }
  // std::greater turns the queue round, so top() is the smallest rank.
  std::priority_queue<Rank, std::vector<Rank>, std::greater<>> ready;
  for (const auto& [node, count] : missing) {
    if (count == 0) ready.push(rank(node));
  }
  Nodes sorted;
  while (!ready.empty()) {
    const UloRef<QNxNode> node = std::get<3>(ready.top());
    ready.pop();
    sorted.push_back(node);
    for (const UloRef<QNxNode>& user : node->Users()) {
      const auto found = missing.find(user);
      if (found != missing.end() && --found->second == 0) ready.push(rank(user));
    }
    // What is left in missing after the loop could not be ordered: the nodes of a circle and those
    // that depend on one.
    missing.erase(node);
  }
  // Nodes that hang in a circle keep the order in which they were given.
  for (const UloRef<QNxNode>& node : given) {
    // For a node, erase answers 1 just once, so duplicates and nulls are dropped.
    if (missing.erase(node)) sorted.push_back(node);
  }
  return sorted;
}
}  // namespace

HWxResult QNxFragment::GetAllNodesSorted(QNxNodes& sorted) const {
  const Nodes all = Sorted(GetNodes());
  // Appends; what the caller had in sorted stays in front.
  sorted.insert(sorted.end(), all.begin(), all.end());
  return {};
}

// The result is a list of its own before it replaces the old one, which Sorted reads to its end.
// Nulls and duplicates are lost.
void QNxFragment::SortNodesComputeOrder(QNxNodes& nodes) const { nodes = Sorted(nodes); }
void QNxFragment::SortNodesComputeOrder(QNxNodeSet& nodes) const { nodes = QNxNodeSet(Sorted(nodes)); }

HWxResult QNxFragment::GetImmediateDependencies(const UloRef<QNxNode>& node, QNxNodeOutput out, Filter filter,
                                                bool) const {
  Neighbourhood(kUp, node, out, filter);
  return {};
}

HWxResult QNxFragment::GetImmediateDependents(const UloRef<QNxNode>& node, QNxNodeOutput out, Filter filter,
                                              bool) const {
  Neighbourhood(kDown, node, out, filter);
  return {};
}

UloRef<QNxNode> QNxFragment::GetImmediateTypePredecessor(const UloRef<QNxNode>& node, const UloMetaType* type,
                                                         Filter filter, bool) const {
  return First(kUp, node, filter, [type](const UloRef<QNxNode>& next) { return next.TypeOf() == type; });
}

QNxNodes QNxFragment::GetImmediateTypePredecessors(const UloRef<QNxNode>& node, const UloMetaType* type, bool) const {
  Nodes found;
  kUp.ForEach(node, nullptr, [&](const UloRef<QNxNode>& next) {
    if (next.TypeOf() == type) found.push_back(next);
    return false;
  });
  return found;
}

UloRef<QNxNode> QNxFragment::GetImmediateTypeSuccessor(const UloRef<QNxNode>& node, const UloMetaType* type) const {
  return First(kDown, node, nullptr, [type](const UloRef<QNxNode>& next) { return next.TypeOf() == type; });
}

void QNxFragment::GetImmediateKindOfPredecessors(const UloRef<QNxNode>& node, const UloMetaType* type,
                                                 QNxNodeOutput out, Filter filter, bool) const {
  kUp.ForEach(node, filter, [&](const UloRef<QNxNode>& next) {
    // Derived types match here, unlike in the Type queries, which ask for the very type.
    if (type->IsMetaBaseOf(next.TypeOf())) out.Add(next);
    return false;
  });
}

UloRef<QNxNode> QNxFragment::GetImmediateKindOfSuccessor(const UloRef<QNxNode>& node, const UloMetaType* type) const {
  return First(kDown, node, nullptr, [type](const UloRef<QNxNode>& next) { return type->IsMetaBaseOf(next.TypeOf()); });
}

HWxResult QNxFragment::GetAllDependencies(const QNxNodeInput& nodes, QNxNodeSet& out, Filter filter) const {
  Reach(kUp, nodes, out, filter);
  return {};
}

HWxResult QNxFragment::GetAllDependents(const QNxNodeInput& nodes, QNxNodeSet& out, Filter filter) const {
  Reach(kDown, nodes, out, filter);
  return {};
}

bool QNxFragment::GetFirstTypePredecessor(const UloRef<QNxNode>& node, const UloMetaType* type, UloRef<QNxNode>& found,
                                          Filter filter, bool) const {
  return Nearest(kUp, node, type, found, filter);
}

bool QNxFragment::GetFirstTypeSuccessor(const UloRef<QNxNode>& node, const UloMetaType* type, UloRef<QNxNode>& found,
                                        Filter filter, bool) const {
  return Nearest(kDown, node, type, found, filter);
}
