#include "tq/TQxScenePath.h"

#include <algorithm>

#include "tq/YLxComponentNode.h"

UloRef<YLxComponentNode> TQxScenePath::LastComponent() const {
  for (size_t i = nodes_.size(); i-- > 0;) {
    if (UloRef<YLxComponentNode> component(nodes_[i]); component) return component;
  }
  return {};
}

void TQxScenePath::MakeRelativeTo(const UloRef<TQxSceneNode>& node) {
  auto found = std::find(nodes_.begin(), nodes_.end(), node);
  if (found != nodes_.end()) nodes_.erase(nodes_.begin(), found + 1);
}
