#pragma once

#include <vector>

#include "hwx/HWxHierPath.h"
#include "ulo/UloRef.h"

class TQxSceneNode;
class YLxComponentNode;

// Scene nodes from the root on. Attributes hold it relative to the node that carries them.
class TQxScenePath : public HWxHierPath {
 public:
  using Nodes = std::vector<UloRef<TQxSceneNode>>;

  TQxScenePath() = default;
  explicit TQxScenePath(Nodes nodes) : nodes_(std::move(nodes)) {}
  // The path from the root down to the node, by the first parent of each.
  static TQxScenePath To(const UloRef<TQxSceneNode>& node);

  bool IsValid() const { return !nodes_.empty(); }
  size_t Length() const { return nodes_.size(); }
  const Nodes& GetNodes() const { return nodes_; }
  UloRef<TQxSceneNode> Root() const { return nodes_.empty() ? nullptr : nodes_.front(); }
  UloRef<TQxSceneNode> Last() const { return nodes_.empty() ? nullptr : nodes_.back(); }
  UloRef<YLxComponentNode> LastComponent() const;

  void Push(const UloRef<TQxSceneNode>& node) { nodes_.push_back(node); }
  void Pop() {
    if (!nodes_.empty()) nodes_.pop_back();
  }
  void SetLast(const UloRef<TQxSceneNode>& node) {
    Pop();
    Push(node);
  }
  // Drops everything up to the node and the node itself; a path without it stays as it is.
  void MakeRelativeTo(const UloRef<TQxSceneNode>& node);

  bool operator==(const TQxScenePath& other) const { return nodes_ == other.nodes_; }

  template <class Visit>
  void Members(Visit visit) {
    visit(nodes_);
  }

 private:
  Nodes nodes_;
};
