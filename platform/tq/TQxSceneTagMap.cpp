#include "tq/TQxSceneTagMap.h"

#include "tq/TQxTextStyleManager.h"

// A node that was bound to its object after it was made stays listed when that is undone, so each one is asked.
UloRef<TQxSceneNode> TQxSceneTagMap::GetScene(const UloRefBase& object, const UloMetaType* type) const {
  if (object.IsNull()) return {};
  auto [at, end] = nodes_.equal_range(object);
  for (; at != end; ++at) {
    const UloRef<TQxSceneNode>& node = at->second;
    if (node && type->IsMetaBaseOf(node.TypeOf()) && node->SceneObject() == object) return node;
  }
  return {};
}

void TQxSceneTagMap::Add(const UloRefBase& object, const TQxSceneNode* node) {
  if (object.IsNull()) return;
  Remove(object, node);
  nodes_.emplace(object, node);
}

void TQxSceneTagMap::Remove(const UloRefBase& object, const TQxSceneNode* node) {
  auto [at, end] = nodes_.equal_range(object);
  for (; at != end; ++at) {
    if (at->second == UloRef<TQxSceneNode>(node)) {
      nodes_.erase(at);
      return;
    }
  }
}

TQxSceneTagMap* TQxDataUtil::GetSceneTagMap() {
  static auto* map = new TQxSceneTagMap;  // nodes of documents that close last still leave it
  return map;
}

TQxSceneManager* TQxDataUtil::GetSceneManager() {
  static auto* manager = new TQxSceneManager;
  return manager;
}
