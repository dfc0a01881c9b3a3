/*
 * Keeps a list for the order and a hash set for quick lookup in step; Remove() searches the whole
 * list, so it costs more than Add().
 */
#include "qn/node/QNxNodeSet.h"

bool QNxNodeSet::Add(const UloRef<QNxNode>& node) {
  if (node.IsNull() || !known_.insert(node).second) return false;
  nodes_.push_back(node);
  return true;
}

bool QNxNodeSet::Remove(const UloRef<QNxNode>& node) {
  if (!known_.erase(node)) return false;
  std::erase(nodes_, node);
  return true;
}

void QNxNodeSet::Clear() {
  nodes_.clear();
  known_.clear();
}

bool QNxNodeSet::Contains(const UloRef<QNxNode>& node) const { return known_.contains(node); }
