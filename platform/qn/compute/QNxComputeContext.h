#pragma once

#include <vector>

#include "qn/node/QNxNodeSet.h"
#include "ulo/UloIDed.h"

class QNxBody;

// Something that a computation is told, or that it tells. Lives in a transient segment.
class QNxComputeContextAttribute : public UloIDed {
  ULO_PERSISTENT(QNxComputeContextAttribute, UloIDed, 0)
 public:
  virtual void NodesCreated(const QNxNodes& nodes) {}  // by the update that it is given to
};

// The notes of one computation of nodes: what it is told, and what it leaves behind. Made on the stack.
class QNxComputeContext {
 public:
  explicit QNxComputeContext(bool = true) {}
  QNxComputeContext(const QNxComputeContext&) = delete;
  QNxComputeContext& operator=(const QNxComputeContext&) = delete;

  void AddAttribute(const UloRef<QNxComputeContextAttribute>& attribute) { attributes_.push_back(attribute); }
  template <class T>
  UloRef<T> FindAttribute() const {
    for (const auto& attribute : attributes_) {
      if (UloRef<T> found(attribute); found) return found;
    }
    return {};
  }
  const std::vector<UloRef<QNxComputeContextAttribute>>& GetAttributes() const { return attributes_; }

  // The nodes in the order in which they were computed
  const QNxNodes& ComputedNodes() const { return computed_; }
  void AddComputedNode(const UloRef<QNxNode>& node) { computed_.push_back(node); }
  // The nodes that were due but are suppressed. Features among them have left their bodies.
  const QNxNodes& SuppressedNodes() const { return suppressed_; }
  void AddSuppressedNode(const UloRef<QNxNode>& node) { suppressed_.push_back(node); }
  // The bodies whose shapes are no longer those of the last update, in the order of their making. Known when all is
  // computed.
  const std::vector<UloRef<QNxBody>>& ChangedBodies() const { return changedBodies_; }
  void SetChangedBodies(std::vector<UloRef<QNxBody>> bodies) { changedBodies_ = std::move(bodies); }

 private:
  std::vector<UloRef<QNxComputeContextAttribute>> attributes_;
  QNxNodes computed_;
  QNxNodes suppressed_;
  std::vector<UloRef<QNxBody>> changedBodies_;
};

// Collects the nodes that the update makes.
class QNxRegisterTranscriptNodesCcAttribute : public QNxComputeContextAttribute {
  ULO_PERSISTENT(QNxRegisterTranscriptNodesCcAttribute, QNxComputeContextAttribute, 0)
 public:
  explicit QNxRegisterTranscriptNodesCcAttribute(QNxNodeSet* nodes) : nodes_(nodes) {}
  void NodesCreated(const QNxNodes& nodes) override;

 private:
  QNxRegisterTranscriptNodesCcAttribute() = default;

  QNxNodeSet* nodes_ = nullptr;
};
