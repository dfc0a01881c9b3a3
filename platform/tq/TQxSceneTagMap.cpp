#include "tq/TQxSceneTagMap.h"

#include "qn/node/QNxNode.h"
#include "tq/TQxTextStyleManager.h"
#include "ulo/Ulo.h"
#include "ulo/UloNotifier.h"
#include "ulo/UloObjectObserver.h"

namespace {
// Takes the nodes of deleted objects out of the scenes.
class DeletionObserver final : public UloObjectObserver {
 public:
  DeletionObserver() {
    UloNotifier::NotifyOnEventTo(UloObserveKey{&QNxNode::Meta},
                                 UloEventSet::Of({UloEvent::kDeleted}, UloNotifier::kPre), this);
  }
  bool OnEvent(const UloEvent* event) override {
    if (event->Event() == UloEvent::kDeleted) TQxDataUtil::GetSceneTagMap()->DeleteNodesOf(event->SubjectRef());
    return false;
  }
};
}  // namespace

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

void TQxSceneTagMap::DeleteNodesOf(const UloRefBase& object) {
  std::vector<UloRef<TQxSceneNode>> nodes;
  for (auto [at, end] = nodes_.equal_range(object); at != end; ++at) {
    if (at->second && at->second->SceneObject() == object) nodes.push_back(at->second);
  }
  for (const UloRef<TQxSceneNode>& node : nodes) Ulo::Delete(node);
}

TQxSceneTagMap* TQxDataUtil::GetSceneTagMap() {
  static auto* map = new TQxSceneTagMap;  // nodes of documents that close last still leave it
  [[maybe_unused]] static auto* observer = new DeletionObserver;
  return map;
}

TQxSceneManager* TQxDataUtil::GetSceneManager() {
  static auto* manager = new TQxSceneManager;
  return manager;
}
