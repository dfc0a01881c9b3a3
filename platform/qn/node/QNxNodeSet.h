#pragma once

#include <cstddef>
#include <initializer_list>
#include <unordered_set>
#include <vector>

#include "ulo/UloRef.h"

class QNxNode;

using QNxNodes = std::vector<UloRef<QNxNode>>;

// Nodes in the order in which they were added, each once.
class QNxNodeSet {
 public:
  QNxNodeSet() = default;
  QNxNodeSet(std::initializer_list<UloRef<QNxNode>> nodes) { Add(nodes); }
  explicit QNxNodeSet(const QNxNodes& nodes) { Add(nodes); }

  // Adds a node. False for null and for one that is there, which keeps its place.
  bool Add(const UloRef<QNxNode>& node);
  template <class Nodes>
  void Add(const Nodes& nodes) requires requires {
    nodes.begin();
  }
  {
    for (const auto& node : nodes) Add(UloRef<QNxNode>(node));
  }
  bool Remove(const UloRef<QNxNode>& node);
  void Clear();

  bool Contains(const UloRef<QNxNode>& node) const;
  size_t Count() const { return nodes_.size(); }
  bool IsEmpty() const { return nodes_.empty(); }
  UloRef<QNxNode> First() const { return nodes_.empty() ? UloRef<QNxNode>() : nodes_.front(); }
  const QNxNodes& Nodes() const { return nodes_; }
  auto begin() const { return nodes_.begin(); }
  auto end() const { return nodes_.end(); }
  size_t size() const { return nodes_.size(); }
  bool empty() const { return nodes_.empty(); }

 private:
  QNxNodes nodes_;
  std::unordered_set<UloRef<QNxNode>> known_;
};

// The place where a query puts the nodes that it finds: behind those of a list or into a set.
class QNxNodeOutput {
 public:
  QNxNodeOutput(QNxNodes& list) : list_(&list) {}
  QNxNodeOutput(QNxNodeSet& set) : set_(&set) {}
  void Add(const UloRef<QNxNode>& node) {
    if (list_) {
      list_->push_back(node);
    } else {
      set_->Add(node);
    }
  }

 private:
  QNxNodes* list_ = nullptr;
  QNxNodeSet* set_ = nullptr;
};

// Nodes handed in as one, a list or a set.
class QNxNodeInput {
 public:
  QNxNodeInput(const UloRef<QNxNode>& node) : one_(node), first_(&one_), count_(1) {}
  template <class T>
  QNxNodeInput(const UloRef<T>& node) : QNxNodeInput(UloRef<QNxNode>(node)) {}
  QNxNodeInput(const QNxNodes& list) : first_(list.data()), count_(list.size()) {}
  QNxNodeInput(const QNxNodeSet& set) : QNxNodeInput(set.Nodes()) {}
  QNxNodeInput(const QNxNodeInput&) = delete;
  QNxNodeInput& operator=(const QNxNodeInput&) = delete;

  const UloRef<QNxNode>* begin() const { return first_; }
  const UloRef<QNxNode>* end() const { return first_ + count_; }
  size_t size() const { return count_; }

 private:
  UloRef<QNxNode> one_;
  const UloRef<QNxNode>* first_;
  size_t count_;
};
