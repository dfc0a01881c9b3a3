/*
 * Builds scene paths, searches them from the end and cuts them at the front.
 */
#include "tq/TQxScenePath.h"

#include <algorithm>

#include "tq/YLxComponentNode.h"

// Climbs by first parents, so C under B under A is gathered as C, B, A and then reversed.
TQxScenePath TQxScenePath::To(const UloRef<TQxSceneNode>& node) {
  Nodes upwards;
  for (UloRef<TQxSceneNode> at = node; at;) {
    upwards.push_back(at);
    at = at->GetParents().empty() ? UloRef<TQxSceneNode>() : at->GetParents().front();
  }
  return TQxScenePath({upwards.rbegin(), upwards.rend()});
}

UloRef<YLxComponentNode> TQxScenePath::LastComponent() const {
  for (size_t i = nodes_.size(); i-- > 0;) {
    if (UloRef<YLxComponentNode> component(nodes_[i]); component) return component;
  }
  return {};
}

void TQxScenePath::MakeRelativeTo(const UloRef<TQxSceneNode>& node) {
  auto found = std::find(nodes_.begin(), nodes_.end(), node);
  // A, B, C relative to B leaves C; relative to C it leaves an empty, invalid path.
  if (found != nodes_.end()) nodes_.erase(nodes_.begin(), found + 1);
}
